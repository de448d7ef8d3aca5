#include "pdf/import/properties.h"

#include "core/parser/pdf_file.h"
#include "pdf/document/catalog.h"
#include "pdf/import/catalog.h"
#include "pdf/import/choice.h"

#include <algorithm>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr int32_t kFirstVersion = 10;
constexpr int32_t kSecondEdition = 20;

// What only the document can say about itself.
constexpr std::string_view kOwnInfoKeys[] = {"/Producer", "/ModDate", "/Trapped", "/GTS_PDFXVersion",
                                             "/GTS_PDFXConformance"};
// By which metadata claim a standard for archives or printing.
constexpr std::string_view kClaims[] = {"pdfa/ns/id", "pdfx/ns/id", "GTS_PDFXVersion"};

bool IsOwnInfoKey(std::string_view key)
{
    return std::ranges::find(kOwnInfoKeys, key) != std::end(kOwnInfoKeys);
}

void TakeChoice(int32_t& setting, int32_t unset, std::span<const std::string_view> names, const CFileValue& value)
{
    if (setting == unset) setting = ReadChoice(value, names).value_or(unset);
}

} // namespace

std::list<CPDFDocInfo::TEntry> ReadInfoEntries(const CPDFFile& file)
{
    std::list<CPDFDocInfo::TEntry> entries;
    for (const auto& [key, value] : file.Trailer()["/Info"].Entries()) {
        if (value.IsString() && !value.Text().IsEmpty()) entries.push_back(CPDFDocInfo::EntryFor(key, value.Text()));
    }
    return entries;
}

std::optional<bool> ReadTrapped(const CPDFFile& file)
{
    const CFileValue value = file.Trailer()["/Info"]["/Trapped"];
    const std::string word = value.IsName() ? value.Name().substr(1) : value.Text().Ansi();
    return word == "True" || word == "False" ? word == "True" : value.Bool();
}

TViewerPreferences ReadViewerPreferences(const CPDFFile& file)
{
    const CFileValue dictionary = file.Catalog()["/ViewerPreferences"];
    TViewerPreferences preferences;
    for (const auto& [key, value] : dictionary.Entries()) {
        if (value.IsName() || value.Bool() == true) preferences.Set(key, value.Name());
    }
    preferences.NumCopies = dictionary["/NumCopies"].Int().value_or(preferences.NumCopies);
    if (const auto picks = dictionary["/PickTrayByPDFSize"].Bool()) preferences.PickTrayByPDFSize = *picks;
    preferences.PrintRanges = dictionary["/PrintPageRange"].Ints();
    preferences.PrintRanges.resize(preferences.PrintRanges.size() / 2 * 2);
    for (const CFileValue& name : dictionary["/Enforce"].Items()) {
        if (name.IsName()) preferences.Enforce.push_back(name.Name());
    }
    return preferences;
}

int32_t ReadVersion(const CPDFFile& file)
{
    if (file.Version() >= kSecondEdition) return PDF_VERSION_2_0;
    return std::clamp<int32_t>(file.Version() - kFirstVersion, PDF_VERSION_1_0, PDF_VERSION_1_7);
}

void ImportDocInfo(CImporter& importer)
{
    auto& info = importer.In<CPDFDocInfo>();
    for (const auto& [key, value] : importer.File().Trailer()["/Info"].Entries()) {
        if (IsOwnInfoKey(key) || !value || info.Has(key)) continue;
        if (value.IsString())
            info.Import(key, value.Text());
        else if (key != "/CreationDate")
            info.KeptEntries().push_back({key, importer.Keep(value)});
    }

    auto& settings = importer.Core().Settings.Document;
    if (const auto isTrapped = ReadTrapped(importer.File()); isTrapped && !settings.TrappedIsSet) {
        settings.Trapped = *isTrapped;
        settings.TrappedIsSet = true;
    }
}

void ImportViewerSettings(CImporter& importer)
{
    const CFileValue& source = importer.Catalog();
    auto& settings = importer.Core().Settings.Document;
    TakeChoice(settings.PageLayout, PDF_PAGE_LAYOUT_DEFAULT, CPDFCatalog::kPageLayouts, source["/PageLayout"]);
    TakeChoice(settings.PageMode, PDF_PAGE_MODE_DEFAULT, CPDFCatalog::kPageModes, source["/PageMode"]);

    auto& catalog = importer.In<CPDFCatalog>();
    if (catalog.Language.empty()) catalog.Language = source["/Lang"].Text().Ansi();
    // The flags can't tell all that a file may prefer, so its dictionary is kept until the host changes them.
    if (catalog.ViewerPreferences == TViewerPreferences() && !catalog.FindEntry("/ViewerPreferences")) {
        catalog.ViewerPreferences = ReadViewerPreferences(importer.File());
        KeepInCatalog(importer, "/ViewerPreferences");
    }
}

void ImportMetadata(CImporter& importer)
{
    const CFileValue value = importer.Catalog()["/Metadata"];
    if (!value.IsStream()) return;
    try {
        Bytes packet = value.Stream().Decoded();
        const auto isClaimed = [&](std::string_view claim) {
            return !std::ranges::search(packet, BytesOf(claim)).empty();
        };
        // Nobody has checked the new file against the standard.
        if (!packet.empty() && std::ranges::none_of(kClaims, isClaimed))
            importer.In<CPDFDocInfo>().KeepPacket(std::move(packet));
    } catch (const CDrvException& error) {
        if (!IsDamage(error)) throw;
        importer.Log(error.Code(), value);
    }
}

} // namespace Corvane
