/*
 * Checks how text is measured and turned into the codes of a font, both with the standard fonts
 * and with a made-up font of two-byte codes. Text comes as bytes or as UTF-16, and WriteText()
 * takes either. Writing marks codes as used and measuring doesn't, while the characters a font
 * lacks collect in its MissingGlyphs until they are taken.
 */
#include "core/errors/error.h"
#include "font/encodings/wide_code_pages.h"
#include "font/font_text.h"
#include "pdf/fonts/std_font.h"

#include <corvane.h>
#include <gmock/gmock.h>

using namespace Corvane;
using namespace DRV_FONT;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

const TStdFontRecord& Record(std::string_view name)
{
    // The name must stand in the table, as the iterator is dereferenced at once.
    return *std::ranges::find(kStdFonts, name, &TStdFontRecord::Name);
}

struct TSizedFont : CPDFStdFont {
    explicit TSizedFont(std::string_view name, int32_t codePage = PDF_CP_1252, double size = 10)
        : CPDFStdFont(Record(name), codePage)
    {
        SetSize(size);
    }
};

template <class Text>
std::string Written(IFont& font, const Text& text, const TTextSpacing& spacing = {})
{
    DOCDRV::CStream out;
    WriteText(font, out, text, spacing);
    return std::string(out.Text());
}

std::vector<uint32_t> TakeMissing(IFont& font)
{
    font.MissingGlyphs.TakeNewMissingGlyphs();
    const auto missing = font.MissingGlyphs.Reported();
    return {missing.begin(), missing.end()};
}

// A font with codes of two bytes. Its glyph for a character is the character's value + 1, and it has 1000 of them.
struct TTwoByteFont : IFont {
    explicit TTwoByteFont(TEncodingMode mode)
    {
        m_info.EncodingMode = mode;
        m_info.FirstChar = ' ';
        FillCodeTable(m_codes, PDF_CP_1252);
        SetSize(10);
    }
    TFontChar Encode(char32_t character, TTextUse use) override
    {
        // Recording only the use for writing lets the tests tell it from measuring.
        if (use == TTextUse::Writing) used.push_back(character);
        if (character >= 1000) MissingGlyphs.Add(character);
        // The character 'a' (97) gets code 98, which is 'b', and 999 gets 1000. From 1000 on the
        // code is 0.
        return {500, static_cast<uint16_t>(character < 1000 ? character + 1 : 0), character == ' '};
    }
    void AppendOutline(uint32_t, const TGlyphMatrix&, TGlyphOutline&) const override {}
    void Write(CPDFWriter&) override {}

    std::vector<char32_t> used;
};

} // namespace

TEST(Text, HasThePublishedWidths)
{
    const struct {
        const char* font;
        std::string text;
        double width;
        int32_t codePage = PDF_CP_1252;
    } cases[] = {
        {"Helvetica", "Hello", 22.78},
        {"Symbol", "\"", 7.13},
        {"ZapfDingbats", "!", 9.74},
        {"Courier-Bold", "iW", 12},
        {"Helvetica", "\xA0", 2.78},
        {"Helvetica", "\x81", 3.5},
        {"Helvetica", "\xAD", 3.33},
        {"Helvetica", "\n", 0},
        {"Helvetica", "", 0},
        {"Times-Roman", "\x80", 7.22, PDF_CP_MAC_ROMAN},
        {"Helvetica", "W", 9.44, PDF_CP_SYMBOL},
    };
    // Code page 1252 leaves 0x81 undefined, and it still takes 3.5. A soft hyphen is as wide as a
    // hyphen, while a line break takes nothing. Writing must return the same width as measuring.
    for (const auto& c : cases) {
        TSizedFont font(c.font, c.codePage);
        EXPECT_NEAR(GetTextWidth(font, c.text), c.width, 1e-9) << c.font << ' ' << c.text;
        DOCDRV::CStream out;
        EXPECT_NEAR(WriteText(font, out, c.text), c.width, 1e-9) << c.font << ' ' << c.text;
    }
}

TEST(Text, AddsTheSpacingsOfTheGraphicsState)
{
    TSizedFont font("Courier");
    const TTextSpacing spacing{.Character = 1, .Word = 5, .Scaling = 50};
    DOCDRV::CStream out;
    // Measuring leaves out the character spacing after the last character and gives 12.5. Writing
    // and the advance include it and give 13.
    EXPECT_DOUBLE_EQ(GetTextWidth(font, std::string_view("a b"), spacing), (18 + 5 + 2) * 0.5);
    EXPECT_DOUBLE_EQ(WriteText(font, out, std::string_view("a b"), spacing), (18 + 5 + 3) * 0.5);
    EXPECT_DOUBLE_EQ(GetAdvance(font, DOCDRV::BytesOf("a b"), spacing), (18 + 5 + 3) * 0.5);
}

TEST(Text, BecomesTheCodesOfTheFont)
{
    const struct {
        const char* font;
        int32_t codePage;
        std::u16string text;
        std::string codes;
        std::vector<uint32_t> missing;
    } cases[] = {
        {"Helvetica", PDF_CP_1252, u"\u20AC(\\)\r\xE9\u2022", "\x80\\(\\\\\\)\xE9\x95"},
        {"Helvetica", PDF_CP_1252, u"\u0416x\u0416", "?x?", {0x416}},
        {"Helvetica", PDF_CP_1252, u"a\U0001F600b", "a?b", {0x1F600}},
        {"Helvetica", PDF_CP_1252, u"a\xA0\xAD", "a -"},
        {"Helvetica", PDF_CP_MAC_ROMAN, u"\u2122", "\xAA"},
        {"Symbol", PDF_CP_1252, u"a\xF061\xAD\u03B1", "aa\xAD?", {0x3B1}},
    };
    // The carriage return vanishes, and brackets and backslashes are escaped. A character without
    // a code becomes one question mark, even a surrogate pair, and is reported once however often
    // it occurs. In Symbol U+F061 stands for code 0x61, but the Greek alpha itself isn't found.
    for (const auto& c : cases) {
        TSizedFont font(c.font, c.codePage);
        EXPECT_EQ(Written(font, c.text), c.codes);
        EXPECT_EQ(TakeMissing(font), c.missing);
        EXPECT_EQ(font.MissingGlyphs.TakeNewMissingGlyphs(), 0u);
    }
}

TEST(Text, IsKnownToLackGlyphsBeforeItIsWritten)
{
    TSizedFont font("Courier");
    EXPECT_TRUE(HasGlyphs(font, u"a\u20AC"));
    EXPECT_FALSE(HasGlyphs(font, u"a\u0416"));
    EXPECT_THAT(TakeMissing(font), IsEmpty());
}

TEST(Text, TellsTheFontWhichCodesItTakes)
{
    TSizedFont font("Helvetica");
    GetTextWidth(font, "x");
    for (const char* text : {"ab(", "\xAD"}) Written(font, std::string(text));
    std::string used;
    for (size_t code = 0; code < 256; ++code)
        if (font.UsedCodes[code]) used.push_back(static_cast<char>(code));
    EXPECT_EQ(used, "(-ab") << "a soft hyphen is shown as a hyphen";
}

TEST(Text, OfAnyLengthIsWrittenInStringsThatReadersMustTake)
{
    TSizedFont font("Courier");
    const std::string text(40000, 'x');
    const std::string written = Written(font, text);
    // The text is cut after 32767 bytes, and closing one string and opening the next adds two.
    EXPECT_EQ(written.size(), text.size() + 2);
    EXPECT_EQ(written.substr(32767, 2), ")(");
}

TEST(Text, ReachesFontsWithTwoByteCodesAsTheyWantIt)
{
    const std::string doubleByte = "a\x82\xA0 \x82";
    const struct {
        TEncodingMode mode;
        std::u16string text;
        std::vector<char32_t> characters;
    } cases[] = {
        {TEncodingMode::Unicode, u"a\n\U0001F600" + std::u16string(1, 0xDC00), {'a', 0x1F600}},
        {TEncodingMode::DoubleByte, u"\x82A0", {0x82A0}},
        {TEncodingMode::GlyphIndex, u"\x0003", {3}},
    };
    // In Unicode mode the line feed and the lone surrogate are dropped and the pair becomes one
    // character. The other two modes pass the value on as it is, even the 3, which is a control
    // character in Unicode.
    for (const auto& c : cases) {
        TTwoByteFont font(c.mode);
        GetTextWidth(font, c.text);
        EXPECT_THAT(font.used, IsEmpty());
        Written(font, c.text);
        EXPECT_EQ(font.used, c.characters);
    }
    TTwoByteFont unicode(TEncodingMode::Unicode);
    // Byte 0x80 is read as the euro sign, which lies beyond the 1000 glyphs, so its code is 0 in
    // two bytes.
    EXPECT_EQ(Written(unicode, std::string("\x80")), std::string(2, '\0'));
    EXPECT_THAT(TakeMissing(unicode), ElementsAre(0x20ACu));
    TTwoByteFont chinese(TEncodingMode::DoubleByte);
    Written(chinese, doubleByte);
    EXPECT_THAT(chinese.used, ElementsAre('a', 0x82A0, ' ', 0x82)) << "half a character ends the text";
    TTwoByteFont japanese(TEncodingMode::DoubleByte);
    // The code page decides which bytes begin a pair: here 0xB6 and 0xDE stand alone, while 0xE0
    // takes 0xA1 with it.
    japanese.CodePage = kFirstDoubleByteCodePage;
    Written(japanese, std::string("\xB6\xDE\xE0\xA1"));
    EXPECT_THAT(japanese.used, ElementsAre(0xB6, 0xDE, 0xE0A1)) << "half-width katakana are whole characters";

    // Viewers know no word spacing for such codes.
    EXPECT_EQ(Written(unicode, std::string("a b"), {.Word = 2}), std::string("\0b\0!)-200(\0c", 12));

    TTwoByteFont unsupported(TEncodingMode::CJK);
    // Measuring in an unsupported mode gives 0, but writing throws.
    EXPECT_EQ(GetTextWidth(unsupported, std::string_view("a")), 0);
    EXPECT_THROW(Written(unsupported, doubleByte), DOCDRV::CDrvException);
}

TEST(Text, IsWrittenWithADistanceForEachCharacter)
{
    const struct {
        std::vector<int32_t> Distances; // an "A" is 6.67 wide
        const char* Written;
        double Carry;
    } cases[] = {
        {{}, "AAA", 0},
        {{7, 7}, "A)-33(A)-33(A", 0},
        {{6, 6}, "A)50(A)50(A", 0.34}, // what one gap can't take goes to the next
        {{6, 7}, "A)50(A)-16(A", 0},
    };
    // Gaps are in thousandths of the size. With a distance of 6 the "A" is 67 too wide: the first
    // gap takes 50 and passes 17 on. Another 6 makes it 67 + 17 = 84, of which 34 remain, or 0.34
    // at size 10. A 7 instead makes it 17 - 33 = -16.
    for (const auto& [distances, written, carried] : cases) {
        TSizedFont font("Helvetica");
        DOCDRV::CStream out;
        double carry = 0;
        WriteUnicodeText(font, out, u"AAA", distances, 100, carry);
        EXPECT_EQ(out.Text(), written);
        EXPECT_NEAR(carry, carried, 0.01) << written;
    }
}

TEST(Text, IsReorderedInHebrewCodePagesAndOnDemandInUnicode)
{
    const struct {
        int32_t codePage;
        int32_t mode;
        std::optional<uint8_t> level;
    } cases[] = {
        {PDF_CP_1252, PDF_BIDI_RIGHT_TO_LEFT, std::nullopt}, {PDF_CP_1255, PDF_BIDI_OFF, 0},
        {PDF_CP_8859_8, PDF_BIDI_RIGHT_TO_LEFT, 1},          {PDF_CP_UNICODE, PDF_BIDI_OFF, std::nullopt},
        {PDF_CP_UNICODE, PDF_BIDI_RIGHT_TO_LEFT, 1},
    };
    TTwoByteFont font(TEncodingMode::Unicode);
    // No level means no reordering, which differs from level 0. Code page 1255 gets a level even
    // with the mode off, Unicode only when the mode asks for it, and 1252 none in spite of the
    // mode.
    for (const auto& c : cases) {
        font.CodePage = c.codePage;
        EXPECT_EQ(BidiLevel(font, c.mode), c.level) << c.codePage << ' ' << c.mode;
    }
}
