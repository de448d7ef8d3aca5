/*
 * Selects fonts through the C interface and checks which face answers, which handle or error comes
 * back and what ends up in the written file. The fixture reaches through the handle into the core,
 * so a test can compare the result of a call with the font in the drawing state. Create() comes
 * first and pdfAppend() opens the page that selecting a font needs. The document keeps the fonts
 * in a list, and their handles still work on later pages until pdfFreePDF() empties it.
 */
#include "pdf/content/drawing.h"
#include "pdf/fonts/fonts.h"
#include "tests/document_test.h"

#include <gmock/gmock.h>

using namespace Corvane;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

struct Fonts : DocumentTest {
    CPDFCore& Core() { return static_cast<CPDFCore&>(*pdf); }
    const TTextFont& Active() { return Core().In<CPDFDrawing>().State().Font; }
    // Without an active font this is empty, so a table can say "" for a selection that has to
    // fail.
    std::string ActiveName() { return Active().Font ? Active().Font->Info().Name : ""; }
};

} // namespace

TEST_F(Fonts, ShowTheStandardFontsWithoutFontFiles)
{
    const char* const names[] = {
        "Courier",     "Courier-Bold",   "Courier-Oblique",   "Courier-BoldOblique",
        "Helvetica",   "Helvetica-Bold", "Helvetica-Oblique", "Helvetica-BoldOblique",
        "Times-Roman", "Times-Bold",     "Times-Italic",      "Times-BoldItalic",
        "Symbol",      "ZapfDingbats",
    };
    Create();
    pdfAppend(pdf);
    double y = 800;
    for (const char* const name : names) {
        EXPECT_GE(pdfSetFontExA(pdf, name, 0, 12, 0, PDF_CP_1252), 0) << name;
        pdfWriteTextA(pdf, 50, y -= 20, "abc");
    }
    pdfEndPage(pdf);
    Close();
    EXPECT_THAT(errors, IsEmpty());

    const std::string fonts = OutputOf(std::string("pdffonts ") + file.Path());
    // pdffonts prints a row for each font. The line break before the name and the spaces after it
    // keep "Courier" from matching the row of "Courier-Bold". The three "no" say that the font is
    // neither embedded nor a subset and has no map to Unicode.
    for (const char* const name : names)
        EXPECT_THAT(fonts, testing::ContainsRegex("\n" + std::string(name) + " +Type 1 +[A-Za-z]+ +no  no  no "))
            << fonts;
    std::string text;
    // Twelve of the fonts have Latin letters. Symbol and ZapfDingbats show the same three codes as
    // Greek letters and ornaments.
    for (int i = 0; i < 12; i++) text += "abc\n";
    EXPECT_EQ(file.Text(), text + "\u03B1\u03B2\u03C7\n\u2741\u2742\u2743\n\n\f");
}

TEST_F(Fonts, AreFoundByTheirNamesAndStyles)
{
    // The weight of a style stands from bit 20 upwards, the flags below it. A weight of 600 still
    // gets Times-Roman. Loose names such as "times roman" are found by pdfSetFontExA() and not by
    // pdfSetFontA(), and there a full name wins over the style: bold "TIMES-ROMAN" stays
    // Times-Roman.
    const struct {
        const char* name;
        int32_t style;
        const char* exact; // by family name
        const char* any;
        int32_t codePage = PDF_CP_1252;
    } cases[] = {
        {"Helvetica", 0, "Helvetica", "Helvetica"},
        {"Helvetica", PDF_FONT_STYLE_BOLD, "Helvetica-Bold", "Helvetica-Bold"},
        {"Helvetica", 900 << 20 | PDF_FONT_STYLE_ITALIC, "Helvetica-BoldOblique", "Helvetica-BoldOblique"},
        {"Times", 600 << 20, "Times-Roman", "Times-Roman"},
        {"Symbol", PDF_FONT_STYLE_BOLD, "Symbol", "Symbol"},
        {"times roman", 0, "", "Times-Roman"},
        {"TIMES-ROMAN", PDF_FONT_STYLE_BOLD, "", "Times-Roman"},
        {"ITC Zapf Dingbats", 0, "", "ZapfDingbats"},
        {"Helvetica", 0, "Helvetica", "Helvetica", PDF_CP_MAC_ROMAN},
        {"Helvetica", 0, "", "", PDF_CP_1250},
        {"Comic Sans", 0, "", ""},
    };
    Create();
    pdfAppend(pdf);
    for (const auto& c : cases) {
        // The empty name deselects the font. Otherwise a failed selection could leave the font of
        // the previous case active, and the check of the name would look at that one.
        pdfSetFontA(pdf, "", 0, 10, 0, 0);
        const int32_t handle = pdfSetFontA(pdf, c.name, c.style, 10, 0, c.codePage);
        EXPECT_EQ(ActiveName(), c.exact) << c.name;
        EXPECT_EQ(pdfGetActiveFont(pdf), *c.exact ? handle : -1);
        const int32_t count = pdfGetFontCount(pdf);
        if (*c.exact) {
            // The same name, style and code page lead back to the same font, though the text is
            // wide and the size now 12. The list must not grow by it.
            EXPECT_EQ(
                pdfSetFontW(pdf, std::u16string(c.name, c.name + strlen(c.name)).c_str(), c.style, 12, 0, c.codePage),
                handle);
            EXPECT_EQ(pdfGetFontCount(pdf), count);
        }
        pdfSetFontA(pdf, "", 0, 10, 0, 0);
        pdfSetFontExA(pdf, c.name, c.style, 10, 0, c.codePage);
        EXPECT_EQ(ActiveName(), c.any) << c.name;
    }
    pdfSetFontSelMode(pdf, PDF_FONT_SELECT_POSTSCRIPT_NAME);
    pdfSetFontA(pdf, "Symbol", PDF_FONT_STYLE_BOLD, 10, 0, PDF_CP_1252);
    EXPECT_FALSE(Active().ImitatesBold);
    // By PostScript name the face is found with style 0, as the name already says bold and italic.
    pdfSetFontA(pdf, "Times-BoldItalic", 0, 10, 0, PDF_CP_1252);
    EXPECT_EQ(ActiveName(), "Times-BoldItalic");

    // The next best takes the place of a font that isn't there.
    pdfSetFontSelMode(pdf, PDF_FONT_SELECT_FAMILY_NAME);
    pdfSetUseStdFonts(pdf, 0);
    // The steps above loaded Times-Roman and Times-BoldItalic but no Times-Italic. The one that
    // shares the slant is taken, although its weight differs.
    EXPECT_GE(pdfSetFontA(pdf, "Times", PDF_FONT_STYLE_ITALIC, 10, 0, PDF_CP_1252), 0);
    EXPECT_EQ(ActiveName(), "Times-BoldItalic");
}

TEST_F(Fonts, TellWhyTheyCannotBeSelected)
{
    Create();
    EXPECT_EQ(pdfSetFontA(pdf, "Helvetica", 0, 10, 0, PDF_CP_1252), Error::NoOpenPage);
    pdfAppend(pdf);
    // An empty name returns -1 without a message, so the list of errors below has none for it.
    EXPECT_EQ(pdfSetFontA(pdf, "", 0, 10, 0, PDF_CP_1252), -1);
    EXPECT_EQ(pdfSetFontA(pdf, "Helvetica", 0, 0.05, 0, PDF_CP_1252), static_cast<int32_t>(0xF7FFFF90));
    EXPECT_EQ(pdfSetFontA(pdf, "Helvetica", 0, 10, 0, 63), static_cast<int32_t>(0xF7FFFF73));
    // Code page 63 is unknown, whereas 1250 is known but can't be used with these fonts, so the
    // two errors differ.
    EXPECT_EQ(pdfSetFontA(pdf, "Helvetica", 0, 10, 0, PDF_CP_1250), static_cast<int32_t>(0xF7FFFF5D));
    EXPECT_EQ(pdfSetFontA(pdf, "X", 0, 10, 0, PDF_CP_1252), static_cast<int32_t>(0xFDFFFE3C));
    EXPECT_EQ(pdfSetFontExW(pdf, u"\u20AC", 0, 10, 0, PDF_CP_1252), static_cast<int32_t>(0xFDFFFE3B));
    // No selection has succeeded so far, so even handle 0 is invalid.
    EXPECT_EQ(pdfChangeFont(pdf, 0), 0);
    EXPECT_EQ(pdfGetAscent(pdf), Error::NoActiveFont);
    EXPECT_THAT(errors, ElementsAre("SetFont: No open page!", "SetFont: Font size must be greater zero!",
                                    "SetFont: Code page is not supported!",
                                    "SetFont: Unicode is not supported with Type1 fonts!",
                                    "SetFont: Font \"X\" not found!", "SetFontEx: Font \"\x80\" not found!",
                                    "ChangeFont: Invalid handle!", "GetAscent: No active font!"));
}

TEST_F(Fonts, KeepTheirMeasuresAndStyles)
{
    Create();
    pdfAppend(pdf);
    pdfSetFontA(pdf, "Helvetica", 0, 10, 0, PDF_CP_1252);
    EXPECT_NEAR(pdfGetAscent(pdf), 7.18, 1e-9);
    EXPECT_NEAR(pdfGetDescent(pdf), 2.07, 1e-9);
    EXPECT_EQ(pdfChangeFontSize(pdf, 20), 1);
    EXPECT_EQ(pdfChangeFontSize(pdf, 0), 0);
    // The refused size 0 has left 20 in place: 0.718 * 20 = 14.36.
    EXPECT_NEAR(pdfGetCapHeight(pdf), 14.36, 1e-9);
    EXPECT_EQ(pdfGetIsFixedPitch(pdf), 0);

    const int32_t regular = pdfSetFontA(pdf, "Symbol", 0, 10, 0, PDF_CP_1252);
    // Symbol has a single face, so both styles are imitated. This selection has a handle of its
    // own, and changing back to it restores the imitation.
    const int32_t bold = pdfSetFontA(pdf, "Symbol", PDF_FONT_STYLE_BOLD | PDF_FONT_STYLE_ITALIC, 10, 0, PDF_CP_1252);
    EXPECT_TRUE(Active().ImitatesBold && Active().ImitatesItalic);
    pdfSetFontA(pdf, "Courier", PDF_FONT_STYLE_UNDERLINE, 8, 0, PDF_CP_1252);
    EXPECT_FALSE(Active().ImitatesBold || Active().ImitatesItalic);
    EXPECT_TRUE(Active().Style.Underline);
    EXPECT_EQ(pdfGetIsFixedPitch(pdf), 1);
    EXPECT_EQ(pdfChangeFont(pdf, regular), 1);
    EXPECT_FALSE(Active().ImitatesBold || Active().ImitatesItalic);
    EXPECT_EQ(pdfChangeFont(pdf, bold), 1);
    EXPECT_TRUE(Active().ImitatesBold && Active().ImitatesItalic);
    // Symbol was selected at size 10 but takes over the 8 that Courier left.
    EXPECT_EQ(Active().Get().Size(), 8);

    pdfChangeFontStyle(pdf, 0);
    EXPECT_TRUE(Active().ImitatesBold) << "only the other function changes what is imitated";
    pdfChangeFontStyleEx(pdf, 600 << 20);
    EXPECT_FALSE(Active().ImitatesBold || Active().ImitatesItalic) << "a little more weight is hard to see";
}

TEST_F(Fonts, DescribeThemselvesToTheHost)
{
    Create();
    pdfAppend(pdf);
    pdfSetFontA(pdf, "Helvetica", 0, 10, 0, PDF_CP_1252);
    pdfSetFontA(pdf, "Times", PDF_FONT_STYLE_BOLD, 10, 0, PDF_CP_1252);
    EXPECT_EQ(pdfEnumDocFonts(pdf, nullptr, nullptr), 0) << "fonts without text aren't part of the document";
    pdfWriteTextA(pdf, 50, 700, "x");
    Core().In<CPDFFonts>().SetFormFont("ZapfDingbats").SetUsed();
    // A second request for the same form font adds no second entry to the enumeration.
    Core().In<CPDFFonts>().SetFormFont("ZapfDingbats");

    using Names = std::vector<std::string>;
    Names names;
    const auto collect = [](void* data, IFont* font, int32_t kind, const char* name, const char*, int32_t embedded,
                            int32_t isFormFont, int32_t flags) {
        char family[128];
        int32_t style = 0;
        fntBuildFamilyNameAndStyle(font, family, &style);
        EXPECT_EQ(kind, PDF_FONT_KIND_TYPE1);
        EXPECT_EQ(embedded, 0);
        static_cast<Names*>(data)->push_back(std::string(name) + ' ' + family + ' ' + std::to_string(style >> 20) +
                                             ' ' + std::to_string(isFormFont) + ' ' + std::to_string(flags));
        return 0;
    };
    EXPECT_EQ(pdfEnumDocFonts(pdf, &names, collect), 2);
    EXPECT_THAT(names, ElementsAre("Times-Bold Times 700 0 262176", "ZapfDingbats ZapfDingbats 400 1 4"));

    TFontRecord record{sizeof(record)};
    // Index 0 is the Helvetica selected first. It can be read although it has no text and wasn't
    // enumerated.
    ASSERT_EQ(pdfGetFontEx(pdf, 0, &record), 1);
    EXPECT_STREQ(record.BaseFontName, "Helvetica");
    EXPECT_EQ(record.Encoding[0x80], u'\u20AC');
    EXPECT_EQ(record.Widths['A'], 667);
    EXPECT_EQ(pdfGetFontEx(pdf, -1, &record), 0);
    EXPECT_EQ(pdfGetFontEx(pdf, 0, nullptr), 0);
    // The caller states the size of its structure, and 0 is refused.
    record.StructSize = 0;
    EXPECT_EQ(pdfGetFontEx(pdf, 0, &record), 0);
    EXPECT_EQ(fntGetFont(nullptr, &record), 0);
}

TEST_F(Fonts, ReadRawTextForTheHost)
{
    Create();
    pdfAppend(pdf);
    pdfSetFontA(pdf, "Helvetica", 0, 10, 0, PDF_CP_1252);
    IFont* const font = &Active().Get();
    EXPECT_NEAR(fntGetSpaceWidth(font, 20), 5.56, 1e-9);
    // The character spacing counts for all three characters here, the last one included: (13.9 + 3
    // + 2) / 2 = 9.45.
    EXPECT_NEAR(fntGetTextWidth(font, "a b", 3, 1, 2, 50), (5.56 + 2.78 + 5.56 + 3 + 2) / 2, 1e-9);

    double width = 0;
    char16_t unicode[32];
    int32_t length = 0, known = 0;
    EXPECT_EQ(fntTranslateRawCode(font, "\x80x", 2, &width, unicode, &length, &known, 0, 0, 100), 1);
    EXPECT_NEAR(width, 5.56, 1e-9);
    EXPECT_EQ(std::u16string(unicode, static_cast<size_t>(length)), u"\u20AC");
    EXPECT_EQ(known, 1);
    EXPECT_EQ(fntTranslateRawCode(font, "", 0, &width, unicode, &length, &known, 0, 0, 100), 0);
    EXPECT_EQ(known, 0);

    // The result is the length of the whole text, even if the buffer of two takes only part of it.
    // A null buffer therefore serves to ask for the length.
    EXPECT_EQ(fntTranslateString2(font, "\x80xyz", 4, unicode, 2), 4);
    EXPECT_EQ(fntTranslateString2(font, "\x80xyz", 4, nullptr, 0), 4);
    EXPECT_EQ(std::u16string(unicode, 2), u"\u20ACx");
}

TEST_F(Fonts, EndWithTheirDocument)
{
    for (int document = 0; document < 2; ++document) {
        Create();
        pdfAppend(pdf);
        EXPECT_EQ(pdfGetActiveFont(pdf), -1);
        for (const char* const family : {"Courier", "Helvetica", "Times"}) {
            // Three families in four styles give the handles 0 to 11, so 12 is the first invalid
            // one.
            for (const int32_t style : {0, 1, 2, 3}) EXPECT_GE(pdfSetFontA(pdf, family, style, 10, 0, PDF_CP_1252), 0);
        }
        EXPECT_EQ(pdfGetFontCount(pdf), 12);
        EXPECT_EQ(pdfSetListFont(pdf, 11), 1);
        EXPECT_EQ(pdfSetListFont(pdf, 12), 0);
        EXPECT_EQ(pdfChangeFont(pdf, 0), 1);
        EXPECT_EQ(ActiveName(), "Courier");
        pdfFreePDF(pdf);
        EXPECT_EQ(pdfGetFontCount(pdf), 0);
        EXPECT_EQ(pdfGetActiveFont(pdf), -1);
    }
}

TEST_F(Fonts, ComeBackInTheirLastSizeAndOwnFace)
{
    Create();
    pdfAppend(pdf);
    pdfSetFontSelMode(pdf, PDF_FONT_SELECT_POSTSCRIPT_NAME);
    const int32_t handle =
        pdfSetFontA(pdf, "Helvetica", PDF_FONT_STYLE_ITALIC | PDF_FONT_STYLE_UNDERLINE, 10, 0, PDF_CP_1252);
    // The name picks the upright face, so the slant has to be imitated.
    EXPECT_TRUE(Active().ImitatesItalic);
    pdfChangeFontSize(pdf, 20);
    EXPECT_DOUBLE_EQ(fntGetTextWidth(Active().Font, "Hello", 5, 0, 0, 100), 45.56);
    pdfEndPage(pdf);
    pdfAppend(pdf);
    // On the new page the handle brings back the last size and the underline, but not the imitated
    // slant.
    pdfChangeFont(pdf, handle);
    EXPECT_EQ(Active().Size, 20);
    EXPECT_FALSE(Active().ImitatesItalic);
    EXPECT_TRUE(Active().Style.Underline);

    EXPECT_EQ(pdfSetFontA(pdf, "Symbol", 0, 10, 0, PDF_CP_1250), Error::Type1WithoutUnicode);
    EXPECT_EQ(pdfSetFontA(pdf, "Courier", 0, 10, 0, PDF_CP_SYMBOL), Error::NamedFontNotFound);
}
