/*
 * Writes text through the C interface and compares the outcome with operators of the content
 * stream, words and boxes extracted from the file, rendered pixels, or returned values and
 * recorded messages. The fixture opens a page and sets Helvetica at 12 points first, so a test can
 * write at once, and a test that needs another state changes it itself. Tests that look at the
 * file or at a picture close the document before they do. Expected positions follow from the glyph
 * widths of the standard fonts and a page height of 842.
 */
#include "tests/pages_test.h"
#include "tests/picture.h"

#include <functional>
#include <regex>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

struct TextTest : PagesTest {
    TextTest()
    {
        // The page comes first because a font is active only while its page is open.
        EXPECT_EQ(pdfAppend(pdf), 1);
        EXPECT_GE(SetFont("Helvetica", 12), 0);
    }
    int32_t SetFont(const char* name, double size, int32_t style = PDF_FONT_STYLE_REGULAR)
    {
        return pdfSetFontA(pdf, name, style, size, 0, PDF_CP_1252);
    }
    // With the same name for every font.
    std::string NamedContent() { return std::regex_replace(Content(), std::regex("/FT\\w+"), "/F"); }
};

struct TCase {
    const char* Name;
    std::function<void(IPDF*)> Write;
    // The whole content stream, with each font name already shortened to /F.
    const char* Content;
};

struct TextOperators : TextTest, testing::WithParamInterface<TCase> {};

const TCase kCases[] = {
    {"TextThatGoesOnIsOneArray",
     [](IPDF* pdf) {
         // "ab" is 13.344 wide and "(c)" 13.992, so the text ends at 37.336. The gap to 60 is
         // 22.664, which is 1889 thousandths of 12 points; TJ moves forward by a negative number.
         pdfWriteTextA(pdf, 10, 700, "ab");
         pdfWriteTextA(pdf, pdfGetLastTextPosX(pdf), 700, "(c)");
         pdfWriteTextA(pdf, 60, 700, "d");
         pdfWriteTextA(pdf, 10, 690, "e");
     },
     "BT\n0 g\n/F 12 Tf\n1 0 0 1 10 700 Tm\n[(ab\\(c\\))-1889(d)]TJ\n1 0 0 1 10 690 Tm\n[(e)]TJ\nET\n"},
    {"SettingsAreWrittenWhenTheyChange",
     [](IPDF* pdf) {
         pdfWriteTextA(pdf, 10, 700, "a");
         pdfSetCharacterSpacing(pdf, 1);
         pdfSetWordSpacing(pdf, 2);
         pdfSetTextScaling(pdf, 50);
         pdfWriteTextA(pdf, 20, 700, "b ");
         // The widths of "b" and the space, two character spacings of 1 and one word spacing of 2
         // are halved by the scaling of 50. The "c" starts exactly there and therefore joins the
         // string before it.
         pdfWriteTextA(pdf, 20 + (6.672 + 3.336 + 4) / 2, 700, "c");
     },
     "BT\n0 g\n/F 12 Tf\n1 0 0 1 10 700 Tm\n[(a)]TJ\n1 Tc\n2 Tw\n50 Tz\n1 0 0 1 20 700 Tm\n[(b c)]TJ\nET\n"},
    {"TopDownTextHangsFromItsPlace",
     [](IPDF* pdf) {
         pdfSetPageCoords(pdf, PDF_COORDS_TOP_DOWN);
         // 842 - 100 is 742, and the text hangs one font size of 12 below that, at 730.
         pdfWriteTextA(pdf, 100, 100, "Top");
         pdfSetFontOrigin(pdf, PDF_FONT_ORIGIN_BASELINE);
         pdfSetTextRise(pdf, 5);
         // With the baseline as origin the 12 points are no longer taken off, and the rise of 5 is
         // added: 742 + 5 = 747.
         pdfWriteTextA(pdf, 100, 100, "Up");
     },
     "BT\n0 g\n/F 12 Tf\n1 0 0 1 100 730 Tm\n[(Top)]TJ\n1 0 0 1 100 747 Tm\n[(Up)]TJ\nET\n"},
    {"MissingStylesAreImitated",
     [](IPDF* pdf) {
         pdfSetFontA(pdf, "Symbol", PDF_FONT_STYLE_BOLD | PDF_FONT_STYLE_ITALIC, 10, 0, PDF_CP_SYMBOL);
         // The lowest byte is red. Boldness comes from filling and stroking (2 Tr) in this one
         // colour with a line of 3 percent of the font size, slant from the tangent of 15 degrees,
         // .26795.
         pdfSetFillColor(pdf, 0x0000FF);
         pdfWriteTextA(pdf, 10, 700, "a");
     },
     "BT\n1 0 0 rg\n1 0 0 RG\n.3 w\n2 Tr\n/F 10 Tf\n1 0 .26795 1 10 700 Tm\n[(a)]TJ\nET\n"},
    {"OutlinesKeepTheirWidthInScaledCoordinates",
     [](IPDF* pdf) {
         pdfScaleCoords(pdf, 3, 3);
         pdfSetTextDrawMode(pdf, PDF_TEXT_MODE_STROKE);
         pdfSetLineWidth(pdf, 2);
         // The scale goes into the text matrix, which turns 10, 100 into 30, 300, while the line
         // width stays 2 instead of becoming 6.
         pdfWriteTextA(pdf, 10, 100, "a");
     },
     "BT\n0 G\n2 w\n1 Tr\n/F 12 Tf\n3 0 0 3 30 300 Tm\n[(a)]TJ\nET\n"},
    {"LinesFollowTheText",
     [](IPDF* pdf) {
         pdfSetFontA(pdf, "Courier", PDF_FONT_STYLE_UNDERLINE, 10, 0, PDF_CP_1252);
         pdfSetFillColor(pdf, 0xFF0000);
         // A Courier glyph is 6 wide at 10 points, so "ab" ends at 22, where "c" goes on. Both
         // calls share one underline from 10 to 28, drawn behind ET because a path can't be built
         // inside a text object.
         pdfWriteTextA(pdf, 10, 700, "ab");
         pdfWriteTextA(pdf, 22, 700, "c");
     },
     "BT\n0 0 1 rg\n/F 10 Tf\n1 0 0 1 10 700 Tm\n[(abc)]TJ\nET\n0 0 1 RG\n.5 w\n10 699 m\n28 699 l\nS\n"},
};

} // namespace

// Demands the exact stream, so a superfluous operator fails just like a missing one, and no
// message may have been recorded.
TEST_P(TextOperators, AreThoseThatTheTextNeeds)
{
    GetParam().Write(pdf);
    EXPECT_EQ(NamedContent(), GetParam().Content);
    EXPECT_THAT(errors, IsEmpty());
}
INSTANTIATE_TEST_SUITE_P(, TextOperators, testing::ValuesIn(kCases), [](const auto& info) { return info.param.Name; });

TEST_F(TextTest, StandsWhereOtherProgramsFindIt)
{
    EXPECT_NEAR(pdfGetTextWidthA(pdf, "Hello"), 27.336, 1e-6);
    pdfWriteTextA(pdf, 72, 700, "Hello");
    EXPECT_NEAR(pdfGetLastTextPosX(pdf), 99.336, 1e-3);
    SetFont("Courier", 10, PDF_FONT_STYLE_BOLD);
    pdfWriteAngleTextA(pdf, "turned", 90, 300, 500, 20, 0);
    // Six Courier letters of 6 points run upwards, beginning 20 above the origin: 500 + 20 + 36 =
    // 556.
    EXPECT_NEAR(pdfGetLastTextPosY(pdf), 500 + 20 + 36, 1e-3);
    SetFont("Times", 1);
    // The font has size 1 and the matrix enlarges it to 20 points.
    const TMatrix matrix{20, 0, 0, 20, 72, 300};
    const char16_t euro[] = u"\u20ACuro";
    pdfWriteTextMatrixW(pdf, &matrix, euro);
    pdfEndPage(pdf);
    Close();

    const std::string words = file.Text("-bbox");
    // The boxes count y from the top: the baseline is at 842 - 700 = 142, with the ascent above it
    // and the descent below.
    EXPECT_THAT(words, HasSubstr(R"(xMin="72.000000" yMin="133.384000" xMax="99.336000" yMax="144.484000">Hello<)"));
    EXPECT_THAT(words, HasSubstr("\u20ACuro<"));
    // The turned word reaches from 520 to 556, which is 322 to 286 counted from the top.
    const std::regex turned(R"(yMin="286\.0.* yMax="322\.0.*>turned<)");
    EXPECT_TRUE(std::regex_search(words, turned)) << words;
}

TEST_F(TextTest, LimitsDrawingUntilTheGraphicsStateComesBack)
{
    SetFont("Helvetica", 200);
    pdfSaveGraphicState(pdf);
    // Both letters have to share one text object. The clips of two objects would be intersected,
    // and nothing could be painted inside either letter.
    pdfSetTextDrawMode(pdf, PDF_TEXT_MODE_CLIP);
    pdfWriteTextA(pdf, 100, 600, "I");
    pdfWriteTextA(pdf, 300, 600, "I");
    pdfSetTextDrawMode(pdf, PDF_TEXT_MODE_FILL);
    pdfSetFillColor(pdf, 0x0000FF);
    // Covers the whole page, yet shows up only inside the two letters, since going back to the
    // fill mode doesn't lift the clip.
    pdfRectangle(pdf, 0, 0, 595, 842, PDF_PAINT_CLOSE_FILL);
    pdfRestoreGraphicState(pdf);
    // Lies between the letters and is black, which proves that both the clip and the red colour
    // ended with the restored state.
    pdfRectangle(pdf, 200, 600, 50, 50, PDF_PAINT_CLOSE_FILL);
    pdfEndPage(pdf);
    Close();
    const Picture picture(file);
    EXPECT_EQ(picture.At(127, 650), kRed);
    EXPECT_EQ(picture.At(327, 650), kRed);
    EXPECT_EQ(picture.At(50, 650), kWhite);
    EXPECT_EQ(picture.At(220, 620), kBlack);
}

TEST_F(TextTest, RunsFromRightToLeft)
{
    const char16_t text[] = u"ab \u202E1cd\u202C ef";
    // The result is the index of the character that needs reordering, here the override behind "ab
    // ", or -1 when there is none.
    EXPECT_EQ(pdfIsBidiText(pdf, text), 3);
    EXPECT_EQ(pdfIsBidiText(pdf, u"abc"), -1);
    pdfWriteTextW(pdf, 10, 700, u"ab");
    TestFont(pdf).CodePage = PDF_CP_UNICODE;
    pdfSetBidiMode(pdf, PDF_BIDI_LEFT_TO_RIGHT);
    pdfWriteTextW(pdf, 10, 680, text);
    // The override turns "1cd" around, and the two control characters themselves aren't written.
    EXPECT_THAT(Content(), HasSubstr("[(ab dc1 ef)]TJ"));

    // The letters of the Hebrew code pages have codes of one byte.
    TestFont(pdf).CodePage = PDF_CP_1255;
    pdfWriteTextA(pdf, 10, 660, "ab (c)");
    pdfSetBidiMode(pdf, PDF_BIDI_RIGHT_TO_LEFT);
    pdfWriteTextA(pdf, 10, 640, "ab (c)");
    // From right to left, "ab (c" stays a run from left to right, while the last parenthesis moves
    // to the left end and is mirrored. The backslashes only escape parentheses in the PDF string.
    EXPECT_THAT(Content(), testing::AllOf(HasSubstr("[(ab \\(c\\))]TJ"), HasSubstr("[(\\(ab \\(c)]TJ")));
}

TEST_F(TextTest, GoesOnBelow)
{
    for (const int32_t coords : {PDF_COORDS_BOTTOM_UP, PDF_COORDS_TOP_DOWN}) {
        pdfSetPageCoords(pdf, coords);
        pdfSetLeading(pdf, 0);
        pdfBeginContinueText(pdf, 50, 142);
        // A leading of 0 is replaced by the font size when the text begins.
        EXPECT_EQ(pdfGetLeading(pdf), 12);
        for (const char* line : {"one", "", "three"}) EXPECT_EQ(pdfAddContinueTextA(pdf, line), 1);
    }
    // The empty line draws nothing but takes its leading, so "three" stands 24 below "one". From
    // the top, the first line is at 842 - 142 - 12 = 688.
    EXPECT_THAT(Content(), HasSubstr("50 142 Tm\n[(one)]TJ\n1 0 0 1 50 118 Tm\n[(three)]TJ\n"
                                     "1 0 0 1 50 688 Tm\n[(one)]TJ\n1 0 0 1 50 664 Tm\n[(three)]TJ\n"));
}

TEST_F(TextTest, TakesUTF8)
{
    pdfSetGStateFlags(pdf, PDF_GSTATE_UTF8, 0);
    EXPECT_NEAR(pdfGetTextWidthA(pdf, "\u20AC"), 6.672, 1e-6);
    pdfWriteTextA(pdf, 10, 700, "\u20AC");
    // The three UTF-8 bytes of the euro become one byte, its code in code page 1252.
    EXPECT_THAT(Content(), HasSubstr("[(\x80)]TJ"));
}

TEST_F(TextTest, TellsWhatIsWrong)
{
    // Three characters are missing, but the message counts the repeated one once. It is a warning,
    // so the call still succeeds.
    EXPECT_EQ(pdfWriteTextW(pdf, 10, 700, u"\u0416\u0416\u0417"), 1);
    pdfMoveTo(pdf, 0, 0);
    pdfLineTo(pdf, 10, 10);
    EXPECT_EQ(pdfWriteTextA(pdf, 10, 700, "text"), 1);
    // Writing the text has discarded the path, so there is nothing left to stroke.
    EXPECT_EQ(pdfStrokePath(pdf), 0);
    EXPECT_EQ(pdfWriteTextMatrixA(pdf, nullptr, "text"), 0);
    TestFont(pdf).CodePage = 45;
    EXPECT_EQ(pdfWriteTextW(pdf, 10, 700, u"text"), 0);
    EXPECT_EQ(pdfWriteTextA(pdf, 10, 700, "text"), 1);

    pdfSetFontA(pdf, "", 0, 0, 0, 0);
    EXPECT_EQ(pdfWriteTextA(pdf, 10, 700, ""), 1);
    EXPECT_EQ(pdfGetTextWidthA(pdf, ""), 0);
    SetFont("Courier", 10);
    pdfEndPage(pdf);
    EXPECT_EQ(pdfWriteTextA(pdf, 10, 700, "text"), 0);
    EXPECT_LT(pdfGetLastTextPosX(pdf), 0);
    // The list is exact and in order: a call above that has no entry here, such as the one that
    // writes after the page has ended, recorded no message.
    EXPECT_THAT(errors,
                ElementsAre("WriteText: Font: \"Helvetica\" 2 Glyphs not found!",
                            "WriteText: Open path found! Text cannot be drawn into an open path; the path is "
                            "discarded!",
                            HasSubstr("StrokePath: No open path found!"), "WriteTextMatrix: Pointer cannot be NULL!",
                            "WriteText: CJK Unicode code pages must be used with the ANSI version of a text "
                            "method!",
                            "GetTextWidth: No active font!", "GetLastTextPosX: No open page!"));
}

TEST_F(TextTest, OfPagesThatAreWrittenEarlyIsComplete)
{
    for (int page = 1; page <= 25; ++page) {
        // The fixture has already opened page 1.
        if (page > 1) pdfAppend(pdf);
        SetFont("Helvetica", 12);
        pdfWriteTextA(pdf, 72, 700, ("Page" + std::to_string(page)).c_str());
        pdfEndPage(pdf);
        if (page % 10 == 0) {
            // Pages 10 and 20 trigger a flush; the last five are left for Close.
            EXPECT_EQ(pdfFlushPages(pdf, 0), 1);
        }
    }
    // A flushed page can't be opened again.
    EXPECT_EQ(pdfEditPage(pdf, 3), 0);
    Close();
    EXPECT_THAT(file.Info(), testing::ContainsRegex("Pages: +25\n"));
    std::istringstream words(file.Text());
    for (int page = 1; page <= 25; ++page) {
        std::string word;
        words >> word;
        EXPECT_EQ(word, "Page" + std::to_string(page));
    }
}

TEST_F(TextTest, KeepsItsPageWhileTheHostHearsOfAWarning)
{
    // The handler gets the document as its data pointer and tries to end and delete the page in
    // the middle of a text call. Both attempts must be refused, and its 0 lets the text call go
    // on.
    pdfSetOnErrorProc(pdf, pdf, [](void* data, int32_t, const char*, int32_t) {
        auto* const document = static_cast<IPDF*>(data);
        EXPECT_EQ(pdfEndPage(document), 0);
        EXPECT_LT(pdfDeletePage(document, 1), 0);
        return 0;
    });
    pdfRectangle(pdf, 0, 0, 5, 5, PDF_PAINT_CLOSE);
    EXPECT_EQ(pdfWriteTextA(pdf, 10, 700, "in an open path"), 1);
    // The missing font is a second occasion for a warning, this time inside formatted text.
    EXPECT_EQ(pdfWriteFTextA(pdf, PDF_FTEXT_LEFT, "\\FT[No such font]text"), 1);
    EXPECT_EQ(pdfEndPage(pdf), 1);
}

TEST_F(TextTest, FailsWhenTheHostAnswersAWarningByTakingTheFontAway)
{
    // Beginning a template from the handler leaves the interrupted call without an active font, so
    // the call has to look at the font again after the warning.
    pdfSetOnErrorProc(pdf, pdf, [](void* data, int32_t, const char*, int32_t) {
        pdfBeginTemplate(static_cast<IPDF*>(data), 500, 500);
        return 0;
    });
    pdfRectangle(pdf, 0, 0, 5, 5, PDF_PAINT_CLOSE);
    EXPECT_EQ(pdfWriteFTextA(pdf, PDF_FTEXT_LEFT, "Hello"), 0);
    EXPECT_STREQ(pdfGetErrorMessage(pdf), "No active font!");
}

TEST_F(TextTest, HasAFontOnlyUntilThePageEnds)
{
    pdfEndPage(pdf);
    EXPECT_EQ(pdfGetActiveFont(pdf), -1);
    EXPECT_EQ(pdfGetTextWidthA(pdf, "Hello"), 0);
    EXPECT_THAT(errors, testing::ElementsAre("GetTextWidth: No active font!"));
    // Stricter error modes don't change the returned 0.
    pdfSetErrorMode(pdf, PDF_ERROR_MODE_STOP_STATE | PDF_ERROR_MODE_STOP_VALUE | PDF_ERROR_MODE_STOP_FONT);
    EXPECT_EQ(pdfGetTextWidthA(pdf, "Hello"), 0);
}
