/*
 * Checks how text passes between UTF-8, UTF-16, UTF-32 and the 8-bit encodings, and how names are
 * written, compared, hashed and cut. CString is the centre: FromPdf takes the bytes of a file,
 * FromRaw takes bytes that are written as they are, and the constructors take the caller's text as
 * WinAnsi or UTF-16. Two rules recur: bytes read from a file come back unchanged from PdfBytes,
 * while comparison goes by characters, whatever form a text came in.
 */
#include "core/bytes/file_name.h"
#include "core/syntax/name_value.h"
#include "core/syntax/stream.h"
#include "core/text/encodings.h"
#include "core/text/letter_forms.h"
#include "core/text/name_hash.h"
#include "core/text/text_string.h"
#include "core/text/utf.h"
#include "core/text/xml_text.h"
#include "font/font_name.h"

#include <algorithm>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace DOCDRV;
using namespace std::literals;

namespace {

// The length comes from the view, so a text with zero bytes needs an sv literal; a plain one would
// end at the first zero.
Bytes AsBytes(std::string_view text)
{
    return {text.begin(), text.end()};
}

} // namespace

TEST(Utf, ComesBackFromEveryForm)
{
    // The characters take one, two, three and four bytes in UTF-8, up to the last code point,
    // U+10FFFF.
    const std::u16string text = u"A\u00E9\u20AC\uFFFD\U0001F600\U0010FFFF";
    EXPECT_EQ(ConvUTF16ToUTF8(text), "A\xC3\xA9\xE2\x82\xAC\xEF\xBF\xBD\xF0\x9F\x98\x80\xF4\x8F\xBF\xBF");
    EXPECT_EQ(ConvUTF8ToUTF16(ConvUTF16ToUTF8(text)), text);
    EXPECT_EQ(ConvUTF32ToUTF16(ConvUTF16ToUTF32(text)), text);
    EXPECT_EQ(ConvUTF16ToUTF8(u"\xD800"s + u"A" + u'\xDC00' + u"B" + u'\xD800'), "AB");
    // Of the two illegal values a single replacement character remains.
    EXPECT_EQ(ConvUTF32ToUTF16(std::u32string{'A', 0xD800, 0x110000}), u"A\uFFFD");
}

TEST(Utf, EndsAtTheFirstIllegalSequence)
{
    // Besides stray and missing continuation bytes there are overlong forms such as C0 80, the
    // encoded surrogate ED A0 80, and F4 90 80 80, which would be U+110000, one past the last code
    // point.
    const std::string_view sequences[] = {"\x80",
                                          "\xC3",
                                          "\xC0\x80",
                                          "\xC1\xBF",
                                          "\xE2\x82",
                                          "\xE2\x28\xA1",
                                          "\xE0\x9F\xBF",
                                          "\xED\xA0\x80",
                                          "\xF0\x9F\x98",
                                          "\xFF",
                                          "\xF0\x8F\xBF\xBF",
                                          "\xF4\x90\x80\x80",
                                          "\xF5\x80\x80",
                                          "\xFE",
                                          "\xF8\x88\x80\x80\x80"};
    for (const std::string_view sequence : sequences) {
        bool illegal = false;
        // The byte order mark is dropped, and what was read before the illegal sequence is kept.
        EXPECT_EQ(ConvUTF8ToUTF16("\xEF\xBB\xBFok" + std::string(sequence), &illegal), u"ok");
        EXPECT_TRUE(illegal);
    }
}

TEST(Utf, TellsWhenAPasswordLosesCharacters)
{
    // Starts as true, so the first call has to clear it. PDFDocEncoding has the Polish letter at
    // 0x9B and the euro at 0xA0, but no Cyrillic, which becomes a question mark.
    bool lossy = true;
    EXPECT_EQ(UTF8ToPDFDoc("\xC5\x82\xE2\x82\xAC", &lossy), AsBytes("\x9B\xA0"));
    EXPECT_FALSE(lossy);
    EXPECT_EQ(UTF8ToPDFDoc("a\xD0\x96", &lossy), AsBytes("a?"));
    EXPECT_TRUE(lossy);
}

TEST(Letters, StandInPlaceOfTheirForms)
{
    // "office" with a ligature, an Arabic name whose letters are joined, with one of two letters, and a duplicate.
    EXPECT_EQ(WithPlainLetters(u"o\uFB03ce \uFECB\uFEFC\uFEEB \uF9E1"), u"office \u0639\u0644\u0627\u0647 李");
}

TEST(String, WritesTheBytesThatItWasReadFrom)
{
    // Each byte is tried beside neighbours that need different handling: PDFDocEncoding has the
    // dotless i at 0x9A and the breve at 0x18, which WinAnsi lacks, and leaves 0x7F undefined. The
    // x in between keeps the byte from becoming part of a byte order mark.
    for (const std::string_view around : {""sv, "\x9A"sv, "\x7F"sv, "\x18"sv}) {
        for (int code = 0; code < 256; ++code) {
            Bytes bytes = AsBytes(around);
            bytes.push_back('x');
            bytes.push_back(static_cast<uint8_t>(code));
            EXPECT_EQ(CString::FromPdf(bytes).PdfBytes(), bytes) << code;
        }
    }
    // UTF-16 that ends in half a surrogate pair must also come back byte for byte.
    const Bytes marked = AsBytes("\xFE\xFF\0A\xD8\0"sv);
    EXPECT_EQ(CString::FromPdf(marked).PdfBytes(), marked);
    // Little-endian UTF-16 is understood too. The literal is split because the A would otherwise
    // count as a further digit of the hex escape.
    EXPECT_EQ(CString::FromPdf(AsBytes("\xFF\xFE"
                                       "A\0"sv)),
              CString("A"));
    EXPECT_EQ(CString::FromPdf(AsBytes("\xEF\xBB\xBF\xE4\xB8\x80")), CString(u"\u4E00"));
}

TEST(String, NarrowsToWinAnsi)
{
    // A no-break space becomes a question mark and a soft hyphen a plain one, so a text with
    // either doesn't come back from WinAnsi as it was.
    EXPECT_EQ(CString(u"A\u20AC\u00A0\u00AD\u4E00").Ansi(), "A\x80?-?");
    EXPECT_TRUE(CString(u"A\u20AC").IsAnsiCompatible());
    EXPECT_FALSE(CString(u"\u00A0").IsAnsiCompatible());
}

TEST(String, GivesTheFileTheTextOfTheCaller)
{
    // The column "written" is for PdfBytes, "shortest" for ShortestPdfBytes. The caller's 8-bit
    // euro, 0x80, turns into 0xA0 of PDFDocEncoding. UTF-16 stays UTF-16 behind a mark unless the
    // shortest form is asked for, which is then one byte instead of four.
    const struct {
        CString text;
        std::string_view written;
        std::string_view shortest;
    } cases[] = {
        {CString("\x80 10"), "\xA0 10", "\xA0 10"},
        {CString(u"\u20AC"), "\xFE\xFF\x20\xAC", "\xA0"},
        {CString(u"\u4E00"), "\xFE\xFF\x4E\0"sv, "\xFE\xFF\x4E\0"sv},
        {CString("\xFE\xFF"), "\xFE\xFF\0\xFE\0\xFF"sv, "\xFE\xFF\0\xFE\0\xFF"sv}, // no mark, but two letters
        {CString::FromRaw(AsBytes("\xFE\x80")), "\xFE\x80", "\xFE\x80"},
        {CString(u""), "", ""},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(c.text.PdfBytes(), AsBytes(c.written));
        EXPECT_EQ(c.text.ShortestPdfBytes(), AsBytes(c.shortest));
    }
}

TEST(String, GoesIntoXml)
{
    EXPECT_EQ(ToXMLUTF8(CString("a<b>&'\"\x80")), "a&lt;b&gt;&amp;&apos;&quot;\xE2\x82\xAC");
    // The line break becomes a space. U+FFFE, U+FFFF and the lone surrogate are not allowed in XML
    // and are left out.
    EXPECT_EQ(ToXMLUTF8(CString(u"1\n2\uFFFE\uFFFF"s + u'\xD800')), "1 2");
}

TEST(String, HandsOutOnePointerThatShowsAllCharacters)
{
    // At most one of the two pointers is set: the 8-bit one if WinAnsi can show the whole text,
    // otherwise the UTF-16 one. An empty string sets neither.
    const char* ansi = nullptr;
    const char16_t* utf16 = nullptr;
    EXPECT_EQ(CString().GetText(ansi, utf16), 0u);
    EXPECT_TRUE(!ansi && !utf16);

    const CString euro = CString::FromPdf(AsBytes("\xA0"));
    // The file has the euro at 0xA0, but the caller gets it in WinAnsi, at 0x80.
    EXPECT_EQ(euro.GetText(ansi, utf16), 1u);
    EXPECT_STREQ(ansi, "\x80");
    EXPECT_FALSE(utf16);

    const CString software = CString::FromPdf(AsBytes("Yaz\x9Al\x9Am")); // WinAnsi has no dotless i
    EXPECT_EQ(software.GetText(ansi, utf16), 7u);
    EXPECT_FALSE(ansi);
    EXPECT_EQ(utf16, u"Yaz\u0131l\u0131m"sv);
    EXPECT_EQ(CString::FromPdf(AsBytes("\x95ukasz")).GetText(ansi, utf16), 6u); // nor an L with a stroke
    EXPECT_FALSE(ansi);
}

TEST(String, OrdersMixedTextsByTheirCharacters)
{
    std::vector<CString> texts;
    // Each code gives four strings: WinAnsi, the same text as UTF-16, PDFDocEncoding and raw
    // bytes. The first two must be equal, although they are held differently.
    for (int code = 1; code < 256; ++code) {
        const Bytes byte{static_cast<uint8_t>(code)};
        texts.push_back(CString(std::string_view(reinterpret_cast<const char*>(byte.data()), 1)));
        texts.push_back(CString(texts.back().UTF16()));
        texts.push_back(CString::FromPdf(byte));
        texts.push_back(CString::FromRaw(byte));
        EXPECT_EQ(texts[texts.size() - 4], texts[texts.size() - 3]) << code;
    }
    texts.push_back(CString("ab"));
    texts.push_back(CString());
    std::sort(texts.begin(), texts.end());
    for (size_t i = 0; i < texts.size(); ++i) {
        // Comparing all pairs, not just neighbours, shows an order that contradicts itself between
        // the forms; std::sort relies on a consistent one.
        for (size_t j = 0; j < i; ++j) ASSERT_TRUE(texts[j] <= texts[i]);
    }
}

TEST(String, FindsAndCutsText)
{
    // The match begins at the second character. A search that went on behind the failed first
    // attempt, instead of stepping back, would miss it.
    EXPECT_TRUE(CString("aaab").ContainsNoCase(CString(u"AAB")));
    EXPECT_FALSE(CString("aaab").ContainsNoCase(CString("aba")));
    CString text(u"a \u00A0\U0001F600");
    text.RemoveSpaces();
    // Without both spaces the text is the letter and a surrogate pair, three units. A cut at two
    // would split the pair, so the pair goes as a whole.
    text.Truncate(2);
    EXPECT_EQ(text, CString("a"));
}

TEST(Name, KeepsTheBytesOfFilesAndHoldsTextAsUtf8)
{
    CStream out;
    // A leading slash is optional and not part of the name. The number sign in A#B is an ordinary
    // character, so it is escaped as #23, while FromText converts WinAnsi and UTF-16 to UTF-8
    // first.
    for (const auto& name : {TNameValue("/\xC3\x84"), TNameValue("A#B"), TNameValue::FromText(CString("\xE9 \x80")),
                             TNameValue::FromText(CString(u"\U0001F601")), TNameValue()})
        out.Printf("%n", name.Text());
    EXPECT_EQ(out.Text(), "/#C3#84/A#23B/#C3#A9#20#E2#82#AC/#F0#9F#98#81/");
    EXPECT_TRUE(TNameValue("F1").Is("/F1") && TNameValue("/F1").Is("F1") && !TNameValue("F1").Is("F"));
}

TEST(Names, MatchInTheWaysThatTheirKeysDo)
{
    // The order of "[" and "a" shows that letters are folded to lower case: 0x5B lies before "a"
    // at 0x61, but would come after "A" at 0x41.
    const struct {
        TextView a;
        TextView b;
        TextMatch match;
        int order;
    } cases[] = {
        {"ab", "abc", TextMatch::Exact, -1},
        {"Arial", u"Arial", TextMatch::Exact, 0},
        {"\xE9", u"\u00E8", TextMatch::Exact, 1},
        {"Times New Roman", u"TimesNewRoman", TextMatch::NoSpaces, 0},
        {"TIMES", u"times", TextMatch::NoCase, 0},
        {"[", "a", TextMatch::NoCase, -1},
        {"Times New Roman", "timesnewroman", TextMatch::NoSpacesNoCase, 0},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(CompareStr(c.a, c.b, c.match), c.order);
        EXPECT_EQ(CompareStr(c.b, c.a, c.match), -c.order);
        // Texts that match must have the same hash in the same mode, or a lookup by hash would
        // miss them.
        EXPECT_EQ(CRC32Name(c.a, c.match) == CRC32Name(c.b, c.match), c.order == 0);
    }
    // A space at the end still counts, even where spaces between words don't.
    EXPECT_EQ(CompareStr("Arial ", "Arial", TextMatch::NoSpaces), 1);

    EXPECT_EQ(CRC32Name(CString("Arial")), 0xC8A72768u);
    // The hash of a first part can be passed on as the start for the next, so a joined name needs
    // no buffer of its own.
    EXPECT_EQ(CRC32Name("Identity", TextMatch::Exact, CRC32Name("Adobe-")), CRC32Name("Adobe-Identity"));
}

TEST(Names, LoseExtensionsAndSubsetTags)
{
    // A dot at the beginning of a file name or in a directory starts no extension, and of several
    // extensions the last one counts.
    const std::pair<std::string_view, std::string_view> files[] = {
        {"x.pdf", "pdf"}, {"a/.b", ""}, {".profile", ""}, {"a.b/c", ""}, {"a..b", ""}, {"x", ""}, {"x.tar.gz", "gz"}};
    for (const auto& [path, extension] : files) EXPECT_EQ(GetFileExtension(path), extension) << path;
    const std::pair<std::string_view, std::string_view> parts[] = {{"a", "b"}, {"a/", "b"}, {"a", "/b"}};
    for (const auto& [directory, file] : parts) EXPECT_EQ(JoinPath(directory, file), "a/b");
    EXPECT_EQ(JoinPath("", "b"), "b");

    // A subset tag is six capitals and a plus, and several may follow each other. With just one
    // letter behind it the tag stays. Zero bytes are removed.
    const std::pair<std::string_view, std::u16string_view> fonts[] = {{"ABCDEF+GHIJKL+Arial", u"Arial"},
                                                                      {"ABCDEF+AB", u"AB"},
                                                                      {"ABCDEF+A", u"ABCDEF+A"},
                                                                      {"\0A\0"sv, u"A"},
                                                                      {"", u""}};
    for (const auto& [bytes, name] : fonts) {
        CString stored;
        StoreFontName(0, AsBytes(bytes), stored);
        EXPECT_EQ(stored, CString(name));
    }
}
