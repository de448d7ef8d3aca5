/*
 * Holds the information entries of a document and writes them twice, as the information dictionary
 * and as XMP metadata. Imported entries arrive through Put directly, those of the host through
 * SetByHost, which also rules out a kept XMP packet. PrepareFile has to come before Write, because
 * it settles the texts and the two dates that the dictionary and a new packet share.
 */
#include "pdf/document/doc_info.h"

#include "core/text/xml_text.h"
#include "pdf/document/xmp_packet.h"
#include "pdf/ground/pdf_standard.h"
#include "pdf/writer/output.h"

#include <algorithm>
#include <ctime>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr struct {
    int32_t Kind;
    std::string_view Key;
} kKeys[] = {
    {PDF_INFO_AUTHOR, "/Author"},     {PDF_INFO_CREATOR, "/Creator"},
    {PDF_INFO_KEYWORDS, "/Keywords"}, {PDF_INFO_PRODUCER, "/Producer"},
    {PDF_INFO_SUBJECT, "/Subject"},   {PDF_INFO_TITLE, "/Title"},
    {PDF_INFO_COMPANY, "/Company"},   {CPDFDocInfo::kCreationDate, "/CreationDate"},
};

// The key under which an entry is written. For a custom entry the view points into the entry
// itself and lasts only as long as its Key does. A kind without a key gives an empty view, and
// Write skips such an entry.
std::string_view KeyOf(const CPDFDocInfo::TEntry& entry)
{
    if (entry.Kind == PDF_INFO_CUSTOM) return entry.Key.Text();
    const auto* const known = std::ranges::find(kKeys, entry.Kind, [](const auto& key) { return key.Kind; });
    return known == std::end(kKeys) ? std::string_view() : known->Key;
}

} // namespace

CPDFDocInfo::CPDFDocInfo(CPDFCore& core) : CPDFArea(core)
{
    SetUsed();
    m_metadata.SetUsed();
}

// A dictionary can't hold the same key twice, so one that has a kind is never custom.
CPDFDocInfo::TEntry CPDFDocInfo::EntryFor(std::string_view key, CString value)
{
    // "/Title" becomes an entry of the kind PDF_INFO_TITLE with an empty Key, so that it replaces
    // a title set by kind instead of standing beside it.
    const auto* const known = std::ranges::find(kKeys, key, [](const auto& entry) { return entry.Key; });
    if (known == std::end(kKeys)) return {PDF_INFO_CUSTOM, TNameValue(key), std::move(value)};
    return {known->Kind, {}, std::move(value)};
}

bool CPDFDocInfo::Has(std::string_view key) const
{
    return FindEntry(key) || std::ranges::find(m_entries, key, KeyOf) != m_entries.end();
}

void CPDFDocInfo::SetByHost(TEntry entry)
{
    // Set even when the value is empty: deleting an entry also makes the kept packet out of date.
    m_isSetByHost = true;
    // A kept entry with the same key would put the key into the dictionary twice. This comes
    // before the move, since KeyOf may return a view into the entry.
    RemoveEntry(KeyOf(entry));
    Put(std::move(entry));
}

void CPDFDocInfo::Put(TEntry entry)
{
    // Kind and Key must both match, because custom entries all share one kind and differ only in
    // their keys.
    const auto old =
        std::ranges::find_if(m_entries, [&](const TEntry& e) { return e.Kind == entry.Kind && e.Key == entry.Key; });
    if (entry.Value.IsEmpty()) {
        if (old != m_entries.end()) m_entries.erase(old);
    } else if (old != m_entries.end()) {
        old->Value = std::move(entry.Value);
    } else {
        m_entries.push_back(std::move(entry));
    }
}

void CPDFDocInfo::KeepPacket(Bytes packet)
{
    // The trapping setting is stored as it is at this moment, so an import has to apply its own
    // /Trapped first. Otherwise MakeMetadata sees a difference and builds a new packet.
    m_keptPacket = {std::move(packet), m_core.Settings.Document.Trapped};
}

const CPDFDocInfo::TEntry* CPDFDocInfo::Find(int32_t kind) const
{
    const auto entry = std::ranges::find(m_entries, kind, &TEntry::Kind);
    return entry == m_entries.end() ? nullptr : &*entry;
}

void CPDFDocInfo::BeginDocument()
{
    // Goes through Put and not SetByHost, so that naming the default producer doesn't displace the
    // packet of an imported file.
    if (!Find(PDF_INFO_PRODUCER)) Put({PDF_INFO_PRODUCER, {}, CString(Format("Corvane %s", pdfGetCorvaneVersion()))});
}

std::span<const uint8_t> CPDFDocInfo::ReadMetadata()
{
    // Before the metadata is written, each call builds it anew from the current entries.
    // Afterwards it stays as the file has it.
    if (!m_metadata.IsWritten()) MakeMetadata();
    return m_metadata.Stream.Decode();
}

void CPDFDocInfo::PrepareFile()
{
    // Has to precede MakeMetadata, which copies the texts of the entries into the packet.
    if (m_core.Settings.IsPDFAMode()) MatchMetadata();
    // What else an imported file said about itself may contradict the standards for archives and printing.
    if (m_core.Settings.Document.PDFVersion >= PDF_VERSION_X1A_2001) KeptEntries().clear();
    MakeMetadata();
}

// PDF/A wants the same texts in the dictionary and in the metadata. XML can't hold every character, and not all
// programs read PDFDocEncoding alike.
void CPDFDocInfo::MatchMetadata()
{
    for (TEntry& entry : m_entries) {
        const bool isPlain = std::ranges::all_of(entry.Value.UTF16(), [](char16_t c) { return c >= ' ' && c <= '~'; });
        if (!isPlain) entry.Value = CString(XMLCharacters(entry.Value));
    }
    // A text may have had nothing but characters that XML can't hold. An empty value means no
    // entry, as in Put.
    std::erase_if(m_entries, [](const TEntry& entry) { return entry.Value.IsEmpty(); });
}

void CPDFDocInfo::MakeMetadata()
{
    // Both dates are set before the kept packet can end this method early, because Write needs
    // them in either case. The year 1900 stands in when the local time can't be had.
    m_modified = LocalTimeWithOffset(std::time(nullptr)).value_or(TPDFDate{.Year = 1900});
    const TEntry* const created = Find(kCreationDate);
    m_created = m_modified;
    // For PDF/A the imported creation date is passed over and both dates are the present one.
    // Elsewhere a date that can't be parsed falls back to the same value.
    if (created && !m_core.Settings.IsPDFAMode()) m_created = ParsePDFDate(created->Value).value_or(m_modified);

    const auto& settings = m_core.Settings.Document;
    // The kept packet is used only while it still agrees with the document: the host has set no
    // information, trapping is as it was at the import, and the version lies no higher than
    // PDF_VERSION_2_0.
    if (m_keptPacket && !m_isSetByHost && m_keptPacket->Trapped == settings.Trapped &&
        settings.PDFVersion <= PDF_VERSION_2_0) {
        m_metadata.Stream = CComprStream(m_keptPacket->Data);
        return;
    }
    CStream packet;
    const auto& output = m_core.In<CPDFOutput>();
    constexpr std::array<uint8_t, 16> kNoFileID{}; // the host may ask before it begins the document
    WriteXMPPacket(packet, *this, settings, output.IsOpen() ? output.FileID() : kNoFileID);
    m_metadata.Stream = CComprStream(packet.TakeData());
}

void CPDFDocInfo::ForEachRoot(TFileSection section, const Visitor& visit)
{
    if (section == TFileSection::Info) visit(*this);
    if (section == TFileSection::Metadata) visit(m_metadata);
}

void CPDFDocInfo::WriteCatalogEntries(CPDFWriter& writer) const
{
    writer.WriteReference("/Metadata", &m_metadata);
}

void CPDFDocInfo::Write(CPDFWriter& writer)
{
    const auto& settings = m_core.Settings.Document;
    const auto [pdfx, pdfxConformance] = PDFXName(settings.PDFVersion);
    const bool tellsTrapping = settings.TrappedIsSet || !pdfx.empty();
    // Picks out the keys that this method writes itself, so that an imported entry, such as a
    // custom "/ModDate", doesn't repeat them. "/Trapped" counts only if it will be written;
    // otherwise an entry of that name goes through the loop.
    const auto isWrittenAnyway = [&, hasVersion = !pdfx.empty(), hasLevel = !pdfxConformance.empty()](auto key) {
        return key == "/CreationDate" || key == "/ModDate" || (key == "/Trapped" && tellsTrapping) ||
               (key == "/GTS_PDFXVersion" && hasVersion) || (key == "/GTS_PDFXConformance" && hasLevel);
    };

    writer.BeginDictionary(*this);
    writer.WriteText("/GTS_PDFXVersion", CString(pdfx), *this);
    writer.WriteText("/GTS_PDFXConformance", CString(pdfxConformance), *this);
    for (const TEntry& entry : m_entries) {
        const std::string_view key = KeyOf(entry);
        if (key.empty() || isWrittenAnyway(key)) continue;
        writer.Out().Printf("%n", key);
        writer.WriteText({}, entry.Value, *this);
    }
    writer.WriteText("/CreationDate", CString(FormatPDFDate(m_created)), *this);
    writer.WriteText("/ModDate", CString(FormatPDFDate(m_modified)), *this);
    if (tellsTrapping) writer.Out().Write(settings.Trapped ? "/Trapped/True" : "/Trapped/False");
    writer.EndDictionary(*this);
}

void CPDFDocInfo::Free() noexcept
{
    m_entries.clear();
    m_keptPacket.reset();
    m_isSetByHost = false;
    m_created = {};
    m_modified = {};
    // Stream, kept entries and the used mark are all put back to how the constructor left them, so
    // that the object can serve the next document.
    m_metadata.Stream = {};
    m_metadata.Reset();
    m_metadata.SetUsed();
    Reset();
    SetUsed();
}

} // namespace Corvane
