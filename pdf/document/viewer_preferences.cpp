/*
 * Translates viewer preferences between the names in a PDF file and the bits and numbers of
 * TViewerPreferences. Set takes in one entry at a time and Write puts out the whole dictionary,
 * both by the same tables, so a name added to a table is read and written alike. A choice needs
 * two parts: a bit in Flags says that the preference is present, and a bit in Values says which
 * name it has.
 */
#include "pdf/document/viewer_preferences.h"

#include "pdf/writer/write_array.h"

#include <algorithm>
#include <corvane.h>
#include <iterator>
#include <span>
#include <string_view>

namespace Corvane {

using DOCDRV::CStream;

namespace {

struct TName {
    uint32_t Bit;
    std::string_view Text;
};

constexpr TName kSwitches[] = {
    {PDF_VIEWER_HIDE_TOOLBAR, "/HideToolbar"},    {PDF_VIEWER_HIDE_MENU_BAR, "/HideMenubar"},
    {PDF_VIEWER_HIDE_WINDOW_UI, "/HideWindowUI"}, {PDF_VIEWER_FIT_WINDOW, "/FitWindow"},
    {PDF_VIEWER_CENTER_WINDOW, "/CenterWindow"},  {PDF_VIEWER_SHOW_TITLE, "/DisplayDocTitle"},
};

constexpr TName kPageModes[] = {
    {PDF_VIEWER_VALUE_USE_NONE, "/UseNone"},
    {PDF_VIEWER_VALUE_USE_BOOKMARKS, "/UseOutlines"},
    {PDF_VIEWER_VALUE_USE_THUMBNAILS, "/UseThumbs"},
    {PDF_VIEWER_VALUE_USE_LAYERS, "/UseOC"},
};

constexpr TName kDirections[] = {{PDF_VIEWER_VALUE_LEFT_TO_RIGHT, "/L2R"}};

constexpr TName kBoxes[] = {
    {PDF_VIEWER_VALUE_ART_BOX, "/ArtBox"},   {PDF_VIEWER_VALUE_BLEED_BOX, "/BleedBox"},
    {PDF_VIEWER_VALUE_CROP_BOX, "/CropBox"}, {PDF_VIEWER_VALUE_MEDIA_BOX, "/MediaBox"},
    {PDF_VIEWER_VALUE_TRIM_BOX, "/TrimBox"},
};

// Flags whose preference takes one of several names.
constexpr struct {
    TName Preference;
    std::span<const TName> Choices;
    // The name to write when no bit of Choices is set. Empty means that the preference is then
    // left out.
    std::string_view Otherwise = {};
} kChoices[] = {
    {{PDF_VIEWER_PAGE_MODE, "/NonFullScreenPageMode"}, kPageModes},
    {{PDF_VIEWER_DIRECTION, "/Direction"}, kDirections, "/R2L"},
    {{PDF_VIEWER_VIEW_AREA, "/ViewArea"}, kBoxes},
    {{PDF_VIEWER_VIEW_CLIP, "/ViewClip"}, kBoxes},
    {{PDF_VIEWER_PRINT_AREA, "/PrintArea"}, kBoxes},
    {{PDF_VIEWER_PRINT_CLIP, "/PrintClip"}, kBoxes},
};

// The index is the DuplexMode; 0 stands for no entry.
constexpr std::string_view kDuplexModes[] = {"", "/Simplex", "/DuplexFlipShortEdge", "/DuplexFlipLongEdge"};

// The order of the table decides when several bits are set: the earlier name wins.
std::string_view FirstSet(std::span<const TName> names, uint32_t bits, std::string_view otherwise)
{
    const auto name = std::ranges::find_if(names, [&](const TName& choice) { return (bits & choice.Bit) != 0; });
    return name == names.end() ? otherwise : name->Text;
}

uint32_t BitOf(std::span<const TName> names, std::string_view text)
{
    const auto name = std::ranges::find(names, text, &TName::Text);
    return name == names.end() ? 0 : name->Bit;
}

} // namespace

// Only adds bits and never clears any, so entries can come in any order. An unknown key changes
// nothing.
void TViewerPreferences::Set(std::string_view key, std::string_view name)
{
    Flags |= BitOf(kSwitches, key);
    for (const auto& choice : kChoices) {
        if (choice.Preference.Text != key) continue;
        Flags |= choice.Preference.Bit;
        // A name that isn't in the table adds no bit. "/Direction" with "/R2L" sets only the flag,
        // and Write then gets "/R2L" back from Otherwise.
        Values |= BitOf(choice.Choices, name);
    }
    const auto duplex = std::ranges::find(kDuplexModes, name);
    if (key == "/Duplex" && duplex != std::end(kDuplexModes)) DuplexMode = static_cast<int32_t>(duplex - kDuplexModes);
    if (key == "/PrintScaling" && name == "/None") PrintScaling = PDF_PRINT_SCALING_NONE;
}

void TViewerPreferences::Write(CStream& out) const
{
    // Collected apart from the output, so that a dictionary without entries isn't written at all.
    CStream entries;
    if (!Enforce.empty()) {
        entries.Write("/Enforce[");
        for (const std::string& name : Enforce) entries.Printf("%n", name);
        entries.Put(']');
    }
    for (const auto& [flag, key] : kSwitches) {
        if (Flags & flag) entries.Printf("%s true", key);
    }
    for (const auto& [preference, choices, otherwise] : kChoices) {
        const std::string_view value = FirstSet(choices, Values, otherwise);
        if (Flags & preference.Bit && !value.empty()) entries.Printf("%s%s", preference.Text, value);
    }
    // Modes outside the table are dropped, so the index stays in range. Mode 2 gives
    // "/Duplex/DuplexFlipShortEdge".
    if (DuplexMode > 0 && DuplexMode < std::ssize(kDuplexModes)) entries.Printf("/Duplex%s", kDuplexModes[DuplexMode]);
    // The default of -1 falls outside the range and leaves the entry out.
    if (NumCopies >= 1 && NumCopies <= 5) entries.Printf("/NumCopies %d", NumCopies);
    // Both 0 and 1 are written, since an explicit false differs from the default of -1, which
    // writes nothing.
    if (PickTrayByPDFSize == 0) entries.Write("/PickTrayByPDFSize false");
    if (PickTrayByPDFSize == 1) entries.Write("/PickTrayByPDFSize true");
    // A single number makes no pair of pages.
    if (PrintRanges.size() > 1) WriteArray(entries, "/PrintPageRange", PrintRanges);
    if (PrintScaling == PDF_PRINT_SCALING_NONE) entries.Write("/PrintScaling/None");
    if (entries.Tell() != 0) out.Printf("/ViewerPreferences<<%s>>", entries.Text());
}

} // namespace Corvane
