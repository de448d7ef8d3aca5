/*
 * Writes documents with titles, dates and PDF/X or PDF/A versions and compares two places that
 * have to agree: the information dictionary, as pdfinfo shows it, and the XMP metadata, after
 * xmllint has parsed it. DocInfo::Close finishes the file and fetches both texts, so Info and XMP
 * describe the file closed last. Other tests ask the getters directly, for single entries by index
 * or kind and for the metadata of the document and its pages.
 */
#include "core/objects/stream_obj.h"
#include "pdf/pages/pages.h"
#include "tests/document_test.h"
#include "tests/matches.h"

#include <cstdlib>
#include <gmock/gmock.h>
#include <string>
#include <string_view>

using namespace Corvane;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

namespace {

struct DocInfo : DocumentTest {
    // Hides the Close of the base. A test that ends its document with pdfCloseFile instead leaves
    // both texts as they were, and Info and XMP would search old content.
    void Close()
    {
        DocumentTest::Close();
        // With these options pdfinfo also lists entries of the caller's own and prints dates as
        // they stand in the file, such as D:2001..., instead of a readable form.
        info = file.Info("-custom -rawdates");
        metadata = OutputOf("pdfinfo -meta " + std::string(file.Path()) + " | xmllint --encode UTF-8 -");
    }
    // An entry of the information dictionary.
    std::string Info(const std::string& key) const { return FindGroup(info, "(?:^|\n)" + key + ": *([^\n]*)"); }
    // A property of the XMP metadata, which an XML parser has read and written again.
    std::string XMP(const std::string& name) const { return FindGroup(metadata, ":" + name + ">(?:<[^>]*>)*([^<]*)<"); }

    std::string info, metadata;
};

} // namespace

TEST_F(DocInfo, SaysTheSameInTheInformationDictionaryAndInTheMetadata)
{
    // The bar at the beginning protects the spaces behind it, because Info skips spaces after the
    // colon. The three characters with a meaning in XML are left out: pdfinfo prints them plainly,
    // but in the XML they stay escaped, and the comparison would fail.
    std::string characters = "|";
    for (int c = 1; c < 256; ++c) {
        if (c != '&' && c != '<' && c != '>') characters += static_cast<char>(c);
    }
    for (const int32_t version : {PDF_VERSION_1_4, PDF_VERSION_X4, PDF_VERSION_A1B, PDF_VERSION_A3A}) {
        SCOPED_TRACE(version);
        pdfSetPDFVersion(pdf, version);
        Create();
        pdfSetDocInfoA(pdf, PDF_INFO_TITLE, "Fish & <Chips>");
        pdfSetDocInfoW(pdf, PDF_INFO_AUTHOR, u"\u0416\u0443\u043A");
        pdfSetDocInfoA(pdf, PDF_INFO_CREATOR, "a test");
        pdfSetDocInfoA(pdf, PDF_INFO_SUBJECT, characters.c_str());
        // A standard key given as a custom one must still arrive in its usual places, the metadata
        // included.
        pdfSetDocInfoExA(pdf, PDF_INFO_CUSTOM, "Keywords", "one, two");
        pdfSetDocInfoExA(pdf, PDF_INFO_CUSTOM, "My key", "mine");
        Close();

        EXPECT_EQ(Info("Title"), "Fish & <Chips>");
        // XMP steps over the tags between the property and its text and returns the text as it
        // stands in the XML, so the escapes remain.
        EXPECT_EQ(XMP("title"), "Fish &amp; &lt;Chips&gt;");
        EXPECT_EQ(Info("Author"), "\xD0\x96\xD1\x83\xD0\xBA");
        EXPECT_EQ(XMP("creator"), Info("Author"));
        EXPECT_EQ(Info("Creator"), "a test");
        EXPECT_EQ(XMP("CreatorTool"), Info("Creator"));
        EXPECT_EQ(Info("Keywords"), "one, two");
        EXPECT_EQ(XMP("Keywords"), Info("Keywords"));
        EXPECT_EQ(Info("Producer"), "Corvane 3.0.33.94");
        EXPECT_EQ(XMP("Producer"), Info("Producer"));
        EXPECT_EQ(Info("My key"), "mine");
        // XML can't hold all characters. Archives do without them in the dictionary too.
        if (version == PDF_VERSION_A1B || version == PDF_VERSION_A3A) {
            // Codes 1 to 31 become spaces and code 32 is one already, which makes 32 spaces before
            // the exclamation mark, code 33.
            EXPECT_THAT(XMP("description"), StartsWith("|" + std::string(32, ' ') + "!"));
            EXPECT_EQ(XMP("description"), Info("Subject"));
        }
    }
    EXPECT_THAT(errors, IsEmpty());
}

TEST_F(DocInfo, TellsWhenTheDocumentWasCreatedAndWhenModified)
{
    const char* const created = "D:20010203040506-08'15'";
    // The sign in a POSIX zone is reversed: IST-5:30 lies east of Greenwich and gives +05'30',
    // while BRT3 gives -03'00'.
    const struct {
        const char* zone;
        int32_t version;
        const char *offset, *xmpOffset;
        bool isArchive;
    } cases[] = {
        {"IST-5:30", PDF_VERSION_1_4, "+05'30'", "+05:30", false},
        {"BRT3", PDF_VERSION_2_0, "-03'00'", "-03:00", false},
        {"UTC0", PDF_VERSION_A2B, "Z", "Z", true},
    };
    const char* const zone = std::getenv("TZ");
    // Kept as a copy, because setenv may invalidate the pointer from getenv.
    const std::string hostZone = zone ? zone : "";
    for (const auto& c : cases) {
        SCOPED_TRACE(c.zone);
        setenv("TZ", c.zone, 1);
        pdfSetPDFVersion(pdf, c.version);
        Create();
        pdfSetDocInfoExA(pdf, PDF_INFO_CUSTOM, "CreationDate", created);
        pdfSetDocInfoExA(pdf, PDF_INFO_CUSTOM, "ModDate", created);
        Close();
        // The caller's ModDate ends in -08'15', so the local offset here shows that it was
        // replaced by the time of writing.
        EXPECT_THAT(Info("ModDate"), EndsWith(c.offset));
        EXPECT_THAT(XMP("ModifyDate"), EndsWith(c.xmpOffset));
        EXPECT_EQ(XMP("ModifyDate"), XMP("MetadataDate"));
        // An ordinary document keeps the caller's creation date, with its own offset. An archive
        // gets the time of writing for both dates. The next line expects the same of the metadata,
        // where the date has the ISO form.
        EXPECT_EQ(Info("CreationDate"), c.isArchive ? Info("ModDate") : created);
        EXPECT_EQ(XMP("CreateDate"), c.isArchive ? XMP("ModifyDate") : "2001-02-03T04:05:06-08:15");
    }
    zone ? setenv("TZ", hostZone.c_str(), 1) : unsetenv("TZ");
}

TEST_F(DocInfo, NamesTheStandardThatTheFileFollows)
{
    const struct {
        int32_t version;
        const char *xName, *xConformance, *aPart, *aConformance, *trapped;
    } cases[] = {
        {PDF_VERSION_1_7, "", "", "", "", ""},
        {PDF_VERSION_X1A_2003, "PDF/X-1:2003", "PDF/X-1a:2003", "", "", "False"},
        {PDF_VERSION_X4, "PDF/X-4", "", "", "", "False"},
        {PDF_VERSION_A1B, "", "", "1", "B", ""},
        {PDF_VERSION_A3U, "", "", "3", "U", ""},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.version);
        pdfSetPDFVersion(pdf, c.version);
        Create();
        Close();
        EXPECT_EQ(Info("GTS_PDFXVersion"), c.xName);
        EXPECT_EQ(XMP("GTS_PDFXVersion"), c.xName);
        EXPECT_EQ(XMP("GTS_PDFXConformance"), c.xConformance);
        EXPECT_EQ(XMP("part"), c.aPart);
        EXPECT_EQ(XMP("conformance"), c.aConformance);
        // Searches the bytes of the file, since the value has to be a name and not a string. The
        // comparison needs the std::string: two plain pointers would compare addresses.
        EXPECT_EQ(file.Bytes().find("/Trapped/False") != std::string::npos, c.trapped == std::string("False"));
        EXPECT_EQ(XMP("Trapped"), c.trapped);
    }
}

TEST_F(DocInfo, ReadsBackWhatWasSet)
{
    Create();
    pdfSetDocInfoW(pdf, PDF_INFO_TITLE, u"\u0416, 5 \u20AC");
    pdfSetDocInfoA(pdf, PDF_INFO_AUTHOR, "M\xFCller");
    pdfSetDocInfoExA(pdf, PDF_INFO_CUSTOM, std::string(200, 'k').c_str(), "mine");
    // Title, author and custom entry make three. The title is found at index 1 and the custom
    // entry at 3.
    ASSERT_EQ(pdfGetDocInfoCount(pdf), 4) << "with the producer";

    int32_t kind, isUnicode = 0;
    const char* key;
    const void* value;
    // The return value is the length in characters. This getter narrows the title to WinAnsi, so
    // the Cyrillic letter becomes a question mark and the euro 0x80, six characters in all.
    EXPECT_EQ(pdfGetDocInfoEx(pdf, 1, &kind, &key, &value, &isUnicode), 6);
    EXPECT_EQ(kind, PDF_INFO_TITLE);
    EXPECT_STREQ(static_cast<const char*>(value), "?, 5 \x80");
    EXPECT_EQ(isUnicode, 0);
    EXPECT_EQ(pdfGetDocInfoEx(pdf, 3, &kind, &key, &value, &isUnicode), 4);
    EXPECT_EQ(kind, PDF_INFO_CUSTOM);
    // The key of 200 letters is cut to 127 bytes.
    EXPECT_EQ(key, std::string(127, 'k'));

    const char16_t* text;
    EXPECT_EQ(pdfGetDocInfo(pdf, PDF_INFO_TITLE, &text), 6);
    EXPECT_EQ(text, std::u16string_view(u"\u0416, 5 \u20AC")) << "reading it as 8-bit text changed nothing";
    EXPECT_EQ(pdfGetDocInfo(pdf, PDF_INFO_AUTHOR, &text), 6);
    EXPECT_EQ(text, std::u16string_view(u"M\u00FCller"));
    EXPECT_EQ(pdfGetDocInfo(pdf, PDF_INFO_SUBJECT, &text), 0);
    EXPECT_EQ(text, nullptr);

    // An empty value removes the entry. Three are left, at 0 to 2, so index 3 is invalid further
    // down.
    pdfSetDocInfoA(pdf, PDF_INFO_AUTHOR, "");
    EXPECT_EQ(pdfGetDocInfoCount(pdf), 3);
    // A custom entry needs a key, which this function can't take, so the call fails.
    EXPECT_EQ(pdfSetDocInfoA(pdf, PDF_INFO_CUSTOM, "x"), 0);
    EXPECT_LT(pdfGetDocInfoEx(pdf, 3, &kind, &key, &value, &isUnicode), 0);
    EXPECT_THAT(errors, ElementsAre("SetDocInfo: Enum constant is not defined!", "GetDocInfoEx: Invalid handle!"));

    // The file has keys in UTF-8, where such a letter takes two of the 127 bytes.
    pdfSetDocInfoExA(pdf, PDF_INFO_CUSTOM, std::string(200, '\xFC').c_str(), "a");
    pdfGetDocInfoEx(pdf, 3, &kind, &key, &value, &isUnicode);
    // Each letter takes two bytes, so 63 of them make 126; a 64th would need 128. The cut must not
    // leave half a letter.
    EXPECT_EQ(key, std::string(63, '\xFC'));
    Close();
    EXPECT_THAT(file.Bytes(), HasSubstr("#C3#BC"));
}

TEST_F(DocInfo, HandsOutTheMetadataThatTheFileHolds)
{
    // Without a file name the document is built in memory and fetched with pdfGetBuffer after
    // closing.
    ASSERT_EQ(pdfCreateNewPDFA(pdf, nullptr), 1);
    pdfSetDocInfoA(pdf, PDF_INFO_TITLE, "Draft");
    const uint8_t* buffer;
    uint32_t size;
    const auto metadata = [&] {
        EXPECT_EQ(pdfGetMetadata(pdf, PDF_METADATA_DOCUMENT, 0, &buffer, &size), 1);
        return std::string(reinterpret_cast<const char*>(buffer), size);
    };
    // The packet can be read while the document is open. The new title has to appear in the next
    // one, so the first must not be kept as final.
    EXPECT_THAT(metadata(), HasSubstr(">Draft<"));
    pdfSetDocInfoA(pdf, PDF_INFO_TITLE, "Final");
    ASSERT_EQ(pdfCloseFile(pdf), 1);
    const std::string written = metadata();
    EXPECT_THAT(written, HasSubstr(">Final<"));
    buffer = pdfGetBuffer(pdf, &size);
    // The packet is found byte for byte in the file, so it is stored there uncompressed and is the
    // same one that the getter returns.
    EXPECT_THAT(std::string(reinterpret_cast<const char*>(buffer), size), HasSubstr(written));
}

TEST_F(DocInfo, HandsOutTheMetadataThatPagesAndTemplatesCameWith)
{
    Create();
    AddPages(2);
    const std::string packet = "<x:xmpmeta/>";
    // The page gets only a pointer to this local object, so the object has to outlive the calls
    // below.
    DOCDRV::CStreamObj metadata;
    metadata.Stream.Edit().Write(packet);
    // The stream is compressed, yet the getter has to return the plain packet.
    metadata.Stream.Compress(1);
    static_cast<CPDFCore&>(*pdf).In<CPDFPages>().Page(2).KeptEntries().push_back({"/Metadata", &metadata});

    const uint8_t* buffer;
    uint32_t size;
    ASSERT_EQ(pdfGetMetadata(pdf, PDF_METADATA_PAGE, 2, &buffer, &size), 1);
    EXPECT_EQ(std::string(reinterpret_cast<const char*>(buffer), size), packet);
    // A page without metadata is no error: the call succeeds and returns a null pointer. Page 3
    // doesn't exist, and there it fails.
    ASSERT_EQ(pdfGetMetadata(pdf, PDF_METADATA_PAGE, 1, &buffer, &size), 1);
    EXPECT_EQ(buffer, nullptr);
    EXPECT_EQ(pdfGetMetadata(pdf, PDF_METADATA_PAGE, 3, &buffer, &size), 0);
    EXPECT_EQ(pdfGetMetadata(pdf, PDF_METADATA_TEMPLATE, 0, &buffer, &size), 0);
    EXPECT_THAT(errors, ElementsAre("GetMetadata: Invalid handle!"));
}

TEST_F(DocInfo, KeepsWhatTheHostSaysUnlessTheDocumentSaysItItself)
{
    // With this flag the 8-bit functions take UTF-8, so the soft hyphen arrives as two bytes. The
    // title is set before Create and must survive it.
    pdfSetGStateFlags(pdf, PDF_GSTATE_UTF8, 0);
    pdfSetDocInfoA(pdf, PDF_INFO_TITLE, "Donau\u00ADdampf");
    const uint8_t* packet = nullptr;
    uint32_t size = 0;
    EXPECT_EQ(pdfGetMetadata(pdf, PDF_METADATA_DOCUMENT, 0, &packet, &size), 1); // before there is a document
    Create();
    // The caller's version entry is kept as it is, but a ModDate of "never" has to give way to a
    // real date.
    pdfSetDocInfoExA(pdf, PDF_INFO_CUSTOM, "GTS_PDFXVersion", "PDF/X-4p");
    pdfSetDocInfoExA(pdf, PDF_INFO_CUSTOM, "ModDate", "never");
    Close();
    EXPECT_EQ(Info("Title"), "Donau\u00ADdampf");
    EXPECT_EQ(Info("GTS_PDFXVersion"), "PDF/X-4p");
    EXPECT_THAT(Info("ModDate"), StartsWith("D:"));
}
