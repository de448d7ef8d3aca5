/*
 * Tests the standard fonts, the reading of font names, font descriptors and the glyph cache
 * directly, without the C interface. Written() leads from an object to text: it numbers the root,
 * writes it with the objects it refers to and returns the output for comparison. The name tests
 * tell the strict look-up of a standard font from the mapping that also finds a replacement for
 * foreign names.
 */
#include "core/crypto/encrypt.h"
#include "core/errors/error.h"
#include "core/text/utf.h"
#include "font/font_text.h"
#include "pdf/fonts/font_descriptor.h"
#include "pdf/fonts/font_family.h"
#include "pdf/fonts/std_font.h"
#include "pdf/fonts/std_font_names.h"
#include "pdf/writer/writer.h"

#include <gmock/gmock.h>

using namespace Corvane;
using namespace DOCDRV;
using namespace DRV_FONT;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace {

constexpr size_t kCourierOblique = 2;
constexpr size_t kHelvetica = 4;
constexpr size_t kSymbol = 12;

// The objects of a file, each ended by "endobj".
std::string Written(CBaseObject& root)
{
    CStream out(Bytes{'%'}); // no object stands at offset 0
    const CEncrypt security;
    const TFileFormat format{.CompressionLevel = 0};
    CPDFWriter writer(out, security, format);
    writer.CompleteObjects();
    root.SetUsed();
    // The root is numbered before it is written and gets 1, so the objects it refers to start at
    // 2, as the expected references show.
    writer.Number(root);
    writer.Write(root);
    EXPECT_FALSE(writer.LacksObjects());
    return std::string(out.Text());
}

std::string Text(const IFont& font, std::string_view codes)
{
    return ConvUTF16ToUTF8(TranslateString(font, BytesOf(codes)));
}

} // namespace

TEST(StdFont, WritesItsDictionary)
{
    // The Encoding entry is left out where the font's own encoding applies: for the symbol code
    // page, and for Symbol itself even with 1252.
    const struct {
        size_t font;
        int32_t codePage;
        const char* dictionary;
    } cases[] = {
        {kHelvetica, PDF_CP_1252, "<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>"},
        {kHelvetica, PDF_CP_MAC_ROMAN, "<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/MacRomanEncoding>>"},
        {kHelvetica, PDF_CP_SYMBOL, "<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>"},
        {kSymbol, PDF_CP_1252, "<</Type/Font/Subtype/Type1/BaseFont/Symbol>>"},
    };
    for (const auto& c : cases) {
        CPDFStdFont font(kStdFonts[c.font], c.codePage);
        EXPECT_THAT(Written(font), HasSubstr(c.dictionary));
    }
    EXPECT_THROW(CPDFStdFont(kStdFonts[kHelvetica], PDF_CP_1250), CDrvException);
}

TEST(StdFont, ShowsSoftHyphens)
{
    const CPDFStdFont font(kStdFonts[kHelvetica], PDF_CP_1252);
    TGlyphOutline soft, plain;
    font.AppendOutline(0xAD, {}, soft);
    font.AppendOutline('-', {}, plain);
    // Two empty outlines would be equal as well, so the first has to contain something.
    EXPECT_TRUE(!soft.empty() && soft == plain);
}

TEST(StdFont, HasTheEncodingOfFieldValuesInForms)
{
    CPDFEncoding encoding;
    encoding.Differences = PDFDocDifferences();
    CPDFStdFont font(kStdFonts[kHelvetica], encoding);
    const std::string file = Written(font);
    EXPECT_THAT(file, HasSubstr("/Name/Helv/BaseFont/Helvetica/Encoding 2 0 R"));
    // In this encoding 0x18 is the breve and 0xA0 the euro sign, whereas code page 1252 has a
    // no-break space at 0xA0.
    EXPECT_EQ(Text(font, "\x18\xA0"), "\u02D8\u20AC");

    // The 10 skips "2 0 obj", the carriage return and "<<": 7 + 1 + 2.
    const std::string object = file.substr(file.find("2 0 obj\r<<") + 10);
    EXPECT_EQ(object.size(), 1181u);
    EXPECT_TRUE(object.starts_with("/Type/Encoding/Differences[24/breve/caron")) << object;
    EXPECT_THAT(object, HasSubstr("/tilde 39/quotesingle 96/grave 128/bullet"));
    // Code 173 has no character. The .notdef keeps the run going, so that registered falls on 174
    // without a new number.
    EXPECT_THAT(object, HasSubstr(" 172/logicalnot/.notdef/registered"));
    EXPECT_TRUE(object.ends_with("/yacute/thorn/ydieresis]>>\rendobj\r")) << object;
}

TEST(StdFont, IsRecognisedByTheNamesThatFilesHave)
{
    EXPECT_EQ(StdFontFromName("Arial,Bold")->Name, "Helvetica-Bold");
    EXPECT_EQ(StdFontFromName("TimesNewRoman,BoldItalic")->Name, "Times-BoldItalic");
    EXPECT_EQ(StdFontFromName("ZapfDingbats")->Name, "ZapfDingbats");
    EXPECT_EQ(StdFontFromName("Arial-Bold"), nullptr);

    const struct {
        const char* name;
        uint32_t flags;
        float weight;
        const char* font;
    } cases[] = {
        {"ABCDEF+Arial,BoldItalic", 0, 0, "Helvetica-BoldOblique"},
        {"TimesNewRoman,Bold", 0, 0, "Times-Bold"},
        {"times new roman,Italic", 0, 0, "Times-Italic"},
        {"Verdana,Bold", 0, 0, "Helvetica-Bold"},
        {"Helvetica-Bold", 0, 0, "Helvetica-Bold"},
        {"TimesNewRoman", 2, 0, "Times-Roman"},
        {"Garamond", 2, 700, "Times-Bold"},
        {"Monaco", 1 | 64, 0, "Courier-Oblique"},
        {"Zapf Dingbats,Bold", 0, 0, "ZapfDingbats"},
        {"", 0, 0, "Helvetica"},
    };
    // The mapping returns a reference, so it needs an answer even for foreign names. Garamond
    // becomes Times-Bold by its flags and weight, Monaco becomes Courier-Oblique by its flags, and
    // an empty name gives Helvetica. The prefix "ABCDEF+" is ignored.
    for (const auto& c : cases) {
        CPDFFontDescriptor descriptor;
        descriptor.Flags = c.flags;
        descriptor.FontWeight = c.weight;
        EXPECT_EQ(MapStdFontName(&descriptor, c.name).Name, c.font) << c.name;
    }
    EXPECT_EQ(MapStdFontName(nullptr, "Courier-Bold").Name, "Courier-Bold");
}

TEST(FontFamily, IsReadFromTheNameOfAFont)
{
    // Where isFamily is false the name is kept whole although a style was read from it, as with
    // Arial-Bold. "Bold" alone isn't cut, which would leave nothing. A weight in the descriptor
    // wins over the word in the name: Foo-Bold with 600 stays at 600 and doesn't become 700.
    const struct {
        const char* name;
        const char* family;
        bool isFamily;
        TFontStyle style;
        float weight = 0;
    } cases[] = {
        {"ABCDEF+Arial,BoldItalic", "Arial", true, {700, true}},
        {"Arial-Bold", "Arial-Bold", false, {700}},
        {"Arial-Italic", "Arial", true, {400, true}},
        {"Times-BoldItalic", "Times-BoldItalic", false, {700, true}},
        {"TimesNewRomanPS-BoldItalicMT", "TimesNewRomanPS-BoldItalicMT", false, {700, true}},
        {"Foo-Bold", "Foo-Bold", false, {600}, 600},
        {"FooExtraBlack", "Foo", true, {900}},
        {"FooUltraLightOblique", "Foo", true, {200, true}},
        {"Bold", "Bold", false, {700}},
        {"", "", false, {}},
    };
    for (const auto& c : cases) {
        CPDFFontDescriptor descriptor;
        descriptor.FontWeight = c.weight;
        const TFontFamily family = BuildFamilyNameAndStyle(&descriptor, c.name);
        EXPECT_EQ(family.Name, c.family);
        EXPECT_EQ(family.IsFamily, c.isFamily) << c.name;
        EXPECT_EQ(family.Style, c.style) << c.name;
    }
    CPDFFontDescriptor named;
    named.FontName = TNameValue("Verdana,Italic");
    // The name in the descriptor wins over the one passed in.
    EXPECT_EQ(BuildFamilyNameAndStyle(&named, "F1").Name, "Verdana");
}

TEST(FontDescriptor, IsWrittenWithItsFontFile)
{
    CPDFFontDescriptor descriptor;
    EXPECT_THAT(Written(descriptor), HasSubstr("<</Type/FontDescriptor/Flags 0/FontBBox[0 0 0 0]/Ascent 0/CapHeight 0"
                                               "/Descent 0/StemV 0/ItalicAngle 0>>"));

    // The descriptor refers to the file and the CIDSet by address, so both are declared before it
    // and outlive it. Type1C data is written under the key FontFile3.
    CPDFFontFile file(CPDFFontFile::TKind::Other);
    file.Subtype = CPDFFontFile::TSubtype::Type1C;
    CStreamObj cidSet;
    cidSet.SetUsed();
    CPDFFontDescriptor full;
    full.FontName = TNameValue("Arial");
    full.FontFamily = CString("Arial");
    full.FontWeight = 700;
    full.XHeight = 519.5;
    full.CIDSet = &cidSet;
    full.FontFile = &file;
    const std::string text = Written(full);
    EXPECT_THAT(text, HasSubstr("/FontName/Arial/FontFamily(Arial)/FontWeight 700"));
    EXPECT_THAT(text, HasSubstr("/XHeight 519.5/CIDSet 2 0 R/FontFile3 3 0 R>>"));
    EXPECT_THAT(text, HasSubstr("3 0 obj\r<</Subtype/Type1C/Length 0>>"));
}

TEST(GlyphCache, DropsWhatWasUnusedForLongest)
{
    CGlyphCache cache;
    // Select() sets the size that Find() and Add() then work on, so it comes first. The result
    // tells whether the glyph had to be added.
    const auto draw = [&](float size) {
        cache.Select({{size, 0, 0, size}});
        const bool isNew = !cache.Find('a');
        if (isNew) cache.Add('a', Bytes(1'000'000));
        return isNew;
    };
    for (const bool isNew : {true, false}) {
        for (float size = 1; size <= 8; ++size) EXPECT_EQ(draw(size), isNew);
    }
    // Drawing size 1 again leaves 2 as the one unused for longest. Size 9 no longer fits beside
    // the eight glyphs of a million bytes each, so 2 is dropped and 1 is still there.
    EXPECT_FALSE(draw(1));
    EXPECT_TRUE(draw(9));
    EXPECT_FALSE(draw(1));
    EXPECT_TRUE(draw(2));
}
