#include "tests/pages_test.h"

#include <cmath>
#include <functional>
#include <iterator>
#include <map>
#include <numeric>
#include <regex>

using testing::ElementsAre;
using testing::ElementsAreArray;
using testing::IsEmpty;

namespace {

// Text in Courier, with letters 6 units wide, in a frame that has room for 16 of them and a bit.
struct FormattedTextTest : PagesTest {
    FormattedTextTest()
    {
        EXPECT_EQ(pdfAppend(pdf), 1);
        SetFont();
    }
    void SetFont() { EXPECT_GE(pdfSetFontA(pdf, "Courier", PDF_FONT_STYLE_REGULAR, 10, 0, PDF_CP_1252), 0); }

    void Finish()
    {
        if (pdfHaveOpenPage(pdf)) pdfEndPage(pdf);
        Close();
    }
    // The lines as another program finds them: how far they reach, their baselines and their words.
    std::vector<std::string> Lines(int page = 1)
    {
        constexpr double kAscent = 0.8; // of the height of a word
        const std::string number = std::to_string(page);
        const std::string words = file.Text("-bbox -f " + number + " -l " + number);
        const std::regex word("xMin=\"(.+)\" yMin=\"(.+)\" xMax=\"(.+)\" yMax=\"(.+)\">(.*)</word>");
        std::map<long, std::map<double, std::pair<double, std::string>>, std::greater<>> lines;
        for (std::sregex_iterator match(words.begin(), words.end(), word), end; match != end; ++match) {
            const auto at = [&](size_t i) { return std::stod((*match)[i]); };
            const double baseline = 842 - at(2) - kAscent * (at(4) - at(2));
            lines[std::lround(baseline)][at(1)] = {at(3), (*match)[5]};
        }
        std::vector<std::string> texts;
        for (const auto& [baseline, line] : lines) {
            const double right = line.rbegin()->second.first;
            texts.push_back(std::to_string(std::lround(line.begin()->first)) + '-' +
                            std::to_string(std::lround(right)) + ' ' + std::to_string(baseline));
            for (const auto& [left, found] : line) texts.back() += ' ' + found.second;
        }
        return texts;
    }
};

struct TCase {
    const char* Name;
    int32_t Alignment;
    const char* Text;
    std::vector<std::string> Lines;
};

struct FormattedLines : FormattedTextTest, testing::WithParamInterface<TCase> {};

const TCase kCases[] = {
    {"Left",
     PDF_FTEXT_LEFT,
     "one two three four\r\n\nfive ",
     {"100-178 690 one two three", "100-124 680 four", "100-124 660 five"}},
    {"Centred", PDF_FTEXT_CENTER, "one two three  four", {"111-189 690 one two three", "138-162 680 four"}},
    {"Right", PDF_FTEXT_RIGHT, "one two three four ", {"122-200 690 one two three", "176-200 680 four"}},
    {"SpacesHoldATextOffTheEdge", PDF_FTEXT_RIGHT, "12.50   \n\\ce#two   ", {"158-188 690 12.50", "135-153 680 two"}},
    {"JustifiedButForTheLastLine",
     PDF_FTEXT_JUSTIFY,
     "  one two three four five",
     {"112-200 690 one two three", "100-154 680 four five"}},
    {"AlignmentsChangeWithTheLine",
     PDF_FTEXT_LEFT,
     "\\le#a\\ce#b\\re#c\n\\ju#d",
     {"100-106 690 a", "147-153 680 b", "194-200 670 c", "100-106 660 d"}},
    {"WordsBreakBehindHyphens",
     PDF_FTEXT_LEFT,
     "many words well-known or -5",
     {"100-196 690 many words well-", "100-166 680 known or -5"}},
    {"LongWordsBreakAnywhere",
     PDF_FTEXT_LEFT,
     "a abcdefghijklmnopqrstuvwxyz",
     {"100-106 690 a", "100-196 680 abcdefghijklmnop", "100-160 670 qrstuvwxyz"}},
    {"WordsStayWholeWhenTheirStyleChanges",
     PDF_FTEXT_LEFT,
     "onexx two \\ul#three.\\ul#, four",
     {"100-154 690 onexx two", "100-172 680 three., four"}},
    {"TabsHaveTheirWidth", PDF_FTEXT_LEFT, "a\tb\\TL[6]\tc\td", {"100-172 690 a b c", "136-142 680 d"}},
    {"SpacingChanges", PDF_FTEXT_LEFT, "ab\\CS[1]ab\\CS[0]\\TS[50] ab\\TS[100]", {"100-135 690 abab ab"}},
    {"SizeSetsTheLeading",
     PDF_FTEXT_LEFT,
     "a\n\\FS[20]b\n\\FS[5]\\FS[10]\\LD[15]c\nd",
     {"100-106 690 a", "100-112 670 b", "100-106 660 c", "100-106 645 d"}},
    {"LeadingCanBeTight",
     PDF_FTEXT_LEFT,
     "\\LD[8]a\nb\\EL#b\n\\TR[5]c",
     {"100-106 690 a", "100-112 682 bb", "100-106 672 c"}},
    {"ListItemsHangFromTheirBullets",
     PDF_FTEXT_LEFT,
     "\\LI[10,1001,5]one two three\\LI[5,1012,0]a\\EL#\\EL#\\LI[0,1002]b\\EL#end",
     {"110-169 690 1. one two", "127-157 680 three", "132-156 670 12.a", "100-128 660 2. b", "100-118 650 end"}},
    {"LinesWithoutRoomTakeALetter",
     PDF_FTEXT_LEFT,
     "\\LI[80,1001,5]ab\\FS[20]cd\\FS[10]\\EL#cd",
     {"178-196 690 1.a", "190-196 680 b", "190-202 660 c", "190-202 640 d", "100-112 630 cd"}},
    {"OtherBackslashesAreText",
     PDF_FTEXT_LEFT,
     "\\TL[0]\\CS[100]\n\\\\ul#a\\\n\\ux#\\FT[x",
     {"100-184 690 \\TL[0]\\CS[100]", "100-136 680 \\ul#a\\", "100-154 670 \\ux#\\FT[x"}},
    {"ControlCharactersDisappear",
     PDF_FTEXT_LEFT,
     "abcdefghijklmnop\x01\nq\x02",
     {"100-196 690 abcdefghijklmnop", "100-106 680 q"}},
    {"CommandsCanBeSwitchedOff", PDF_FTEXT_RIGHT | PDF_FTEXT_NO_COMMANDS, "\\ul#", {"176-200 690 \\ul#"}},
};

} // namespace

TEST_P(FormattedLines, StandWhereTheTextSays)
{
    EXPECT_EQ(pdfWriteFTextExA(pdf, 100, 700, 100, 0, GetParam().Alignment, GetParam().Text), 1);
    Finish();
    EXPECT_THAT(Lines(), ElementsAreArray(GetParam().Lines));
    EXPECT_THAT(errors, IsEmpty());
}
INSTANTIATE_TEST_SUITE_P(, FormattedLines, testing::ValuesIn(kCases), [](const auto& info) { return info.param.Name; });

TEST_F(FormattedTextTest, FlowsOverPages)
{
    std::vector<int> numbers(5000);
    std::iota(numbers.begin(), numbers.end(), 1);
    std::string words;
    for (const int number : numbers) words += std::to_string(number) + ' ';
    for (const double height : {700.0, 5.0}) {
        EXPECT_EQ(pdfWriteFTextExA(pdf, 50, 800, 200, height, PDF_FTEXT_JUSTIFY, words.c_str()), 1);
        const int32_t pages = pdfGetPageCount(pdf);
        EXPECT_GT(pages, 5);
        Finish();
        // The first page has no room for a line of 10 units where only 5 are left.
        EXPECT_EQ(Lines(1).size(), height == 5 ? 0 : 70);
        for (const int32_t page : {2, pages}) EXPECT_FALSE(Lines(page).empty());
        std::istringstream found(file.Text("-raw"));
        EXPECT_EQ(std::vector(std::istream_iterator<int>(found), {}), numbers);

        Create();
        pdfAppend(pdf);
        SetFont();
    }
}

TEST_F(FormattedTextTest, IsMeasuredWithoutATrace)
{
    const char* const text = "one\\FT[Helvetica]\\FC[255]\\TL[9]\\FS[20]\\CS[1]\\LD[5]\n\\LI[10]two";
    pdfSetTextRect(pdf, 100, 700, 100, 0);
    EXPECT_NEAR(pdfGetFTextHeightA(pdf, PDF_FTEXT_LEFT, text), 10 + 5, 0.01);
    EXPECT_NEAR(pdfGetFTextHeightExA(pdf, 50, PDF_FTEXT_LEFT, "one two three"), 20, 0.01);
    EXPECT_EQ(pdfGetFTextHeightExA(pdf, 100, PDF_FTEXT_LEFT, ""), 0);
    EXPECT_NEAR(pdfGetFTextHeightExA(pdf, pdfGetTextWidthA(pdf, "one two"), PDF_FTEXT_LEFT, "one two"), 10, 0.01);
    EXPECT_EQ(Content(), "");
    EXPECT_EQ(pdfGetActiveFont(pdf), 0);
    EXPECT_EQ(pdfGetFillColor(pdf), 0u);
    EXPECT_EQ(pdfGetTabLen(pdf), 3);
    EXPECT_EQ(pdfGetCharacterSpacing(pdf), 0);

    EXPECT_EQ(pdfWriteFTextA(pdf, PDF_FTEXT_LEFT, text), 1);
    EXPECT_EQ(pdfGetFillColor(pdf), 255u);
    EXPECT_EQ(pdfGetTabLen(pdf), 9);
    EXPECT_NEAR(pdfGetLastTextPosY(pdf), 685, 0.01);
    double left, bottom, right, top;
    EXPECT_EQ(pdfGetTextRect(pdf, &left, &bottom, &right, &top), 1);
    EXPECT_THAT((std::vector{left, right, top}), ElementsAre(100, 200, 700));
    EXPECT_LT(bottom, -3e30);
}

// As a database returns an empty field.
TEST_F(FormattedTextTest, TakesALineForSpaces)
{
    double y = 700;
    for (const int32_t alignment : {PDF_FTEXT_LEFT, PDF_FTEXT_CENTER, PDF_FTEXT_RIGHT, PDF_FTEXT_JUSTIFY}) {
        EXPECT_EQ(pdfWriteFTextExA(pdf, 100, y, 100, 0, alignment, "          "), 1);
        EXPECT_NEAR(pdfGetLastTextPosY(pdf), y -= 10, 0.01) << alignment;
    }
}

TEST_F(FormattedTextTest, UnderlinesWhatIsLeftToFillIn)
{
    EXPECT_EQ(pdfWriteFTextExA(pdf, 100, 700, 100, 0, PDF_FTEXT_LEFT, "\\ul#\t\t"), 1);
    EXPECT_THAT(Content(), testing::EndsWith("100 689 m\n136 689 l\nS\n"));
}

TEST_F(FormattedTextTest, TakesOnlyItsLookFromPageToPage)
{
    pdfTranslateCoords(pdf, 100, 0);
    pdfSetFillColor(pdf, 0x0000FF);
    EXPECT_EQ(pdfWriteFTextExA(pdf, 0, 700, 100, 15, PDF_FTEXT_LEFT, "one\ntwo\\np#three"), 1);
    EXPECT_EQ(pdfGetPageCount(pdf), 3);
    EXPECT_EQ(Content().substr(0, 12), "BT\n1 0 0 rg\n");
    Finish();
    EXPECT_THAT(Lines(3), ElementsAre("0-30 690 three"));
}

TEST_F(FormattedTextTest, BreaksPagesOnlyForWhatItDraws)
{
    EXPECT_EQ(pdfWriteFTextA(pdf, PDF_FTEXT_LEFT, "no frame"), 1);
    EXPECT_EQ(pdfWriteFTextExA(pdf, 100, 700, 5, 30, PDF_FTEXT_LEFT, "no room"), 1);
    EXPECT_EQ(pdfGetErrLogMessageCount(pdf), 2);
    EXPECT_EQ(pdfWriteFTextExA(pdf, 100, 700, 100, 30, PDF_FTEXT_LEFT, "a\nb\nc\n\n\nd\n\n"), 1);
    EXPECT_EQ(pdfGetPageCount(pdf), 2);
    Finish();
    EXPECT_THAT(Lines(2), ElementsAre("100-106 670 d"));
}

TEST_F(FormattedTextTest, LetsTheHostBreakThePage)
{
    struct THost {
        IPDF* Pdf;
        std::vector<std::string> Calls;
    } host{pdf, {}};
    // Each page has two columns.
    pdfSetOnPageBreakProc(pdf, &host, [](void* data, double x, double y, int32_t isForced) -> int32_t {
        auto& [pdf, calls] = *static_cast<THost*>(data);
        calls.push_back(std::to_string(std::lround(x)) + ' ' + std::to_string(std::lround(y)) +
                        (isForced ? " forced" : ""));
        if (calls.size() % 2 == 1) return pdfSetTextRect(pdf, 300, 700, 100, 20) - 1;
        if (calls.size() == 4) return PDF_PAGE_BREAK_CANCEL;
        pdfEndPage(pdf);
        pdfAppend(pdf);
        pdfSetTextRect(pdf, 100, 700, 100, 20);
        return PDF_PAGE_BREAK_RIGHT;
    });
    pdfSetTextRect(pdf, 100, 700, 100, 20);
    EXPECT_EQ(pdfWriteFTextA(pdf, PDF_FTEXT_LEFT, "1\n2\n3\n4\n5\\np#6\n7\n8"), 0);
    Finish();
    EXPECT_THAT(host.Calls, ElementsAre("106 680", "306 680", "200 690 forced", "400 680"));
    EXPECT_THAT(Lines(1), ElementsAre("100-306 690 1 3", "100-306 680 2 4"));
    EXPECT_THAT(Lines(2), ElementsAre("194-400 690 5 6", "394-400 680 7"));
    EXPECT_THAT(errors, ElementsAre("WriteFText: Operation canceled!"));
}

TEST_F(FormattedTextTest, EndsWhereItMayNotGoOn)
{
    EXPECT_EQ(pdfWriteFTextExA(pdf, 100, 700, 100, 20, PDF_FTEXT_NO_PAGE_BREAK, "1\n2\n3"), 1);
    const int32_t templ = pdfBeginTemplate(pdf, 100, 25);
    SetFont();
    EXPECT_EQ(pdfWriteFTextExA(pdf, 0, 25, 100, 25, PDF_FTEXT_LEFT, "4\n5\n6"), 1);
    EXPECT_EQ(pdfEndTemplate(pdf), 1);
    pdfPlaceTemplate(pdf, templ, 100, 600, 100, 25);
    EXPECT_EQ(pdfWriteFTextExA(pdf, 100, 500, 3, 0, PDF_FTEXT_LEFT, "too wide"), 1);
    EXPECT_EQ(
        pdfWriteFTextExA(pdf, 100, 500, 100, 0, PDF_FTEXT_LEFT, "\\LI[1]\\LI[1]\\LI[1]\\LI[1]\\LI[1]\\LI[1]\\LI[1]"),
        0);
    Finish();
    EXPECT_THAT(Lines(), testing::IsSupersetOf({"100-106 690 1", "100-106 680 2", "100-106 615 4", "100-106 605 5"}));
    EXPECT_THAT(errors, ElementsAre("WriteFTextEx: Number of nested list levels exceeded"));
}

TEST_F(FormattedTextTest, FollowsTopDownCoordinates)
{
    pdfSetPageCoords(pdf, PDF_COORDS_TOP_DOWN);
    EXPECT_EQ(pdfWriteFTextExA(pdf, 100, 42, 100, 0, PDF_FTEXT_LEFT, "one\ntwo"), 1);
    EXPECT_EQ(pdfGetPageCoords(pdf), PDF_COORDS_TOP_DOWN);
    Finish();
    EXPECT_THAT(Lines(), ElementsAre("100-118 790 one", "100-118 780 two"));
}

// Lines are filled in the order in which the text is read, and only then turned round.
TEST_F(FormattedTextTest, RunsFromRightToLeft)
{
    EXPECT_EQ(pdfWriteTextA(pdf, 100, 710, "*"), 1);
    TestFont(pdf).CodePage = PDF_CP_UNICODE;
    pdfSetBidiMode(pdf, PDF_BIDI_RIGHT_TO_LEFT);
    const char16_t text[] = u"abc \\ul#def\\ul# ghi jkl,\u200F (mno).";
    EXPECT_EQ(pdfWriteFTextExW(pdf, 100, 700, 100, 0, PDF_FTEXT_RIGHT, text), 1);
    // In Arabic a range begins at the right, also when its line does.
    EXPECT_EQ(pdfWriteFTextExW(pdf, 100, 650, 100, 0, PDF_FTEXT_RIGHT, u"abc def ghi jkl\u0627 \\CS[0]10-20"), 1);
    EXPECT_EQ(pdfWriteFTextExW(pdf, 100, 600, 100, 0, PDF_FTEXT_JUSTIFY, u"abc def ghi jkl mno pqr"), 1);
    EXPECT_EQ(pdfWriteFTextExW(pdf, 100, 500, 100, 0, PDF_FTEXT_JUSTIFY, u"\\LI[10,1001,5]abc\\EL#"), 1);
    const std::u16string padded = u"abc" + std::u16string(30, ' ');
    EXPECT_EQ(pdfWriteFTextExW(pdf, 100, 450, 100, 0, PDF_FTEXT_LEFT, padded.c_str()), 1);
    Finish();
    EXPECT_THAT(Lines(), ElementsAre("100-106 710 *", "104-200 690 ,abc def ghi jkl", "164-200 680 .(mno)",
                                     "104-200 640 ?abc def ghi jkl", "170-200 630 20-10", "100-200 590 abc def ghi jkl",
                                     "158-200 580 mno pqr", "155-190 490 abc .1", "182-200 440 abc"));
}
