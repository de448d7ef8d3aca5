/*
 * Builds the XMP packet that describes a document, from its information entries, its dates, the
 * settings and the file ID. WriteXMPPacket opens the RDF description, declares the name spaces as
 * attributes of that still open tag, and then writes the properties as elements. The prefixes that
 * WriteStandard uses must be declared by WriteNameSpaces for the same version, or the XML is not
 * well formed in its name spaces.
 */
#include "pdf/document/xmp_packet.h"

#include "core/bytes/hex.h"
#include "core/crypto/md5.h"
#include "core/text/xml_text.h"
#include "pdf/document/doc_info.h"
#include "pdf/ground/pdf_standard.h"

#include <corvane.h>
#include <cstdlib>
#include <string>
#include <string_view>

namespace Corvane {

using namespace DOCDRV;

namespace {

std::string FormatXMPDate(const TPDFDate& date)
{
    const std::string time =
        Format("%.4l-%.2l-%lT%l:%l:%l", date.Year, date.Month, date.Day, date.Hour, date.Minute, date.Second);
    // The sign is taken off both parts and written once in front. An offset of -12600 seconds
    // gives -3 hours and a rest of -1800 seconds, so 3 hours and 30 minutes after a "-".
    const int32_t hours = std::abs(date.UTCOffset / 3600);
    const int32_t minutes = std::abs(date.UTCOffset % 3600) / 60;
    if (hours == 0) return time + "Z"; // as in FormatPDFDate: both must tell the same moment
    return time + (date.UTCOffset < 0 ? "-" : "+") + Format("%l:%l", hours, minutes);
}

// The UUID of a name, by RFC 4122, version 3, in the name space of domain names.
std::string NameUUID(std::string_view name)
{
    constexpr uint8_t nameSpace[] = {0x6B, 0xA7, 0xB8, 0x10, 0x9D, 0xAD, 0x11, 0xD1,
                                     0x80, 0xB4, 0x00, 0xC0, 0x4F, 0xD4, 0x30, 0xC8};
    MD5 md5;
    md5.Update(nameSpace);
    md5.Update(BytesOf(name));
    auto uuid = md5.Final();
    // The upper four bits of byte 6 hold the version, 3, and the upper two bits of byte 8 the
    // variant, binary 10. A byte 0xFF becomes 0x3F in the first place and 0xBF in the second.
    uuid[6] = (uuid[6] & 0x0F) | 0x30;
    uuid[8] = (uuid[8] & 0x3F) | 0x80;

    std::string text;
    for (size_t i = 0; i < uuid.size(); ++i) {
        // Splits the 16 bytes into groups of 4, 2, 2, 2 and 6.
        if (i == 4 || i == 6 || i == 8 || i == 10) text += '-';
        text += Format("%x", uuid[i]);
    }
    return text;
}

class CPacketWriter
{
public:
    CPacketWriter(CStream& out, const CPDFDocInfo& info) : m_out(out), m_info(info) {}

    void NameSpace(std::string_view prefix, std::string_view uri) { m_out.Printf("\txmlns:%s=\"%s\"\n", prefix, uri); }

    // Writes the text as it is, so it has to be valid inside an XML element already. The overload
    // for a kind converts the value of the entry first, and writes nothing when there is no such
    // entry.
    void Property(std::string_view name, std::string_view text) { m_out.Printf("<%s>%s</%s>\n", name, text, name); }
    void Property(std::string_view name, int32_t kind)
    {
        if (const auto* const entry = m_info.Find(kind)) Property(name, ToXMLUTF8(entry->Value));
    }
    // A property that is a list, of authors or of translations.
    void ListProperty(std::string_view name, std::string_view list, int32_t kind)
    {
        const auto* const entry = m_info.Find(kind);
        if (!entry) return;
        // The list argument names the RDF container, "Seq" for an ordered list or "Alt" for
        // alternatives by language. The whole value goes into a single item, even if it names
        // several authors.
        m_out.Printf("<%s><rdf:%s><rdf:li xml:lang=\"x-default\">%s</rdf:li></rdf:%s></%s>\n", name, list,
                     ToXMLUTF8(entry->Value), list, name);
    }

private:
    CStream& m_out;
    const CPDFDocInfo& m_info;
};

void WriteNameSpaces(CPacketWriter& packet, int32_t version)
{
    packet.NameSpace("pdf", "http://ns.adobe.com/pdf/1.3/");
    packet.NameSpace("dc", "http://purl.org/dc/elements/1.1/");
    packet.NameSpace("xmp", "http://ns.adobe.com/xap/1.0/");
    packet.NameSpace("xmpMM", "http://ns.adobe.com/xap/1.0/mm/");
    if (version >= PDF_VERSION_X && version <= PDF_VERSION_X3_2003)
        packet.NameSpace("pdfx", "http://ns.adobe.com/pdfx/1.3/");
    // PDF/X-4 has a name space of its own, so its version is written with another prefix than that
    // of the earlier PDF/X standards.
    if (version == PDF_VERSION_X4) packet.NameSpace("pdfxid", "http://www.npes.org/pdfx/ns/id/");
    if (PDFAName(version).Part != 0) {
        packet.NameSpace("pdfaid", "http://www.aiim.org/pdfa/ns/id/");
        packet.NameSpace("pdfaSchema", "http://www.aiim.org/pdfa/ns/schema#");
    }
}

void WriteStandard(CPacketWriter& packet, int32_t version)
{
    if (version == PDF_VERSION_X4) {
        packet.Property("pdfxid:GTS_PDFXVersion", PDFXName(version).Version);
    } else if (const auto [name, conformance] = PDFXName(version); !name.empty()) {
        packet.Property("pdfx:GTS_PDFXVersion", name);
        // The PDF/X-3 versions have no conformance name, so only PDF/X-1a gets this property.
        if (!conformance.empty()) packet.Property("pdfx:GTS_PDFXConformance", conformance);
    }
    if (const auto [part, conformance] = PDFAName(version); part != 0) {
        packet.Property("pdfaid:part", Format("%d", part));
        packet.Property("pdfaid:conformance", conformance);
    }
}

} // namespace

void WriteXMPPacket(CStream& out, const CPDFDocInfo& info, const TSettings::TOfDocument& settings,
                    std::span<const uint8_t> fileID)
{
    CPacketWriter packet(out, info);
    // The bytes in the begin attribute are the byte order mark in UTF-8, by which a reader can
    // tell the encoding. The last tag is left open for the name spaces.
    out.Printf("<?xpacket begin=\"\xEF\xBB\xBF\" id=\"W5M0MpCehiHzreSzNTczkc9d\"?>\n"
               "<x:xmpmeta xmlns:x=\"adobe:ns:meta/\" x:xmptk=\"Corvane %s, https://corvane.example\">\n"
               "<rdf:RDF xmlns:rdf=\"http://www.w3.org/1999/02/22-rdf-syntax-ns#\">\n"
               "<rdf:Description rdf:about=\"\"\n",
               pdfGetCorvaneVersion());
    WriteNameSpaces(packet, settings.PDFVersion);
    // Ends the tag of rdf:Description; a name space written after this would be text, not an
    // attribute.
    out.Write(">\n");

    packet.Property("pdf:Keywords", PDF_INFO_KEYWORDS);
    packet.Property("pdf:Producer", PDF_INFO_PRODUCER);
    const bool isPDFX = !PDFXName(settings.PDFVersion).Version.empty();
    // PDF/X files state trapping whether it was set or not. Others state it only if it was set,
    // and PDF/A files leave it out.
    if (isPDFX || (settings.TrappedIsSet && PDFAName(settings.PDFVersion).Part == 0))
        packet.Property("pdf:Trapped", settings.Trapped ? "True" : "False");
    packet.Property("xmp:CreateDate", FormatXMPDate(info.Created()));
    packet.Property("xmp:CreatorTool", PDF_INFO_CREATOR);
    packet.Property("xmp:MetadataDate", FormatXMPDate(info.Modified()));
    packet.Property("xmp:ModifyDate", FormatXMPDate(info.Modified()));
    packet.ListProperty("dc:creator", "Seq", PDF_INFO_AUTHOR);
    packet.ListProperty("dc:description", "Alt", PDF_INFO_SUBJECT);
    packet.ListProperty("dc:title", "Alt", PDF_INFO_TITLE);
    WriteStandard(packet, settings.PDFVersion);
    // The UUID is a hash of the file ID in hexadecimal, so the same ID gives the same document ID
    // each time the packet is built.
    packet.Property("xmpMM:DocumentID", "uuid:" + NameUUID(BinToHex(fileID)));
    packet.Property("xmpMM:VersionID", "1");
    packet.Property("xmpMM:RenditionClass", "default");
    out.Write("</rdf:Description>\n</rdf:RDF>\n</x:xmpmeta>\n<?xpacket end=\"w\"?>");
}

} // namespace Corvane
