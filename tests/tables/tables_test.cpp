#include "tests/pages_test.h"
#include "tests/picture.h"

#include <cstring>
#include <regex>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

// In the coordinates of the page.
struct TWord {
    std::string Text;
    double Left, Bottom, Right, Top;
};

struct Tables : PagesTest {
    ~Tables() override
    {
        for (ITable*& table : tables) tblDeleteTable(&table);
    }

    ITable* Table(int32_t rows, int32_t columns, float width, float rowHeight)
    {
        tables.push_back(tblCreateTable(pdf, 10, columns, width, rowHeight));
        EXPECT_EQ(tblAddRows(tables.back(), rows, -1), rows);
        return tables.back();
    }
    static int32_t SetText(ITable* table, int32_t row, int32_t column, const std::string& text, int32_t horizontal = 0,
                           int32_t vertical = 0)
    {
        return tblSetCellTextA(table, row, column, horizontal, vertical, text.data(),
                               static_cast<uint32_t>(text.size()));
    }
    void Finish()
    {
        if (pdfHaveOpenPage(pdf)) pdfEndPage(pdf);
        Close();
    }
    std::vector<TWord> Words() const
    {
        const std::string boxes = file.Text("-bbox");
        const std::regex word("xMin=\"(.+)\" yMin=\"(.+)\" xMax=\"(.+)\" yMax=\"(.+)\">(.*)</word>");
        std::vector<TWord> words;
        for (std::sregex_iterator match(boxes.begin(), boxes.end(), word), end; match != end; ++match) {
            const auto at = [&](size_t i) { return std::stod((*match)[i]); };
            words.push_back({(*match)[5], at(1), 842 - at(4), at(3), 842 - at(2)});
        }
        return words;
    }
    std::vector<std::string> Log() const
    {
        std::vector<std::string> messages;
        TErrLogRecord record{.StructSize = sizeof(TErrLogRecord)};
        for (int32_t i = 0; i < pdfGetErrLogMessageCount(pdf) && pdfGetErrLogMessage(pdf, i, &record); ++i)
            messages.emplace_back(record.Message);
        return messages;
    }
    // Where the lines between the columns of a table of two rows stand.
    std::vector<int> ColumnLines(ITable* table)
    {
        pdfAppend(pdf);
        tblSetGridWidth(table, 0, 1);
        tblDrawTable(table, 0, 800, 0);
        const std::string content = Content();
        pdfEndPage(pdf);
        std::vector<int> lines;
        const std::regex line("(\\d+) 800 m");
        for (std::sregex_iterator match(content.begin(), content.end(), line), end; match != end; ++match)
            lines.push_back(std::stoi((*match)[1]));
        return lines;
    }
    // Of 30 by 15 units: red, with a blue quarter at the upper left.
    int32_t Template()
    {
        const int32_t handle = pdfBeginTemplate(pdf, 30, 15);
        pdfSetFillColor(pdf, 0x0000FF);
        pdfRectangle(pdf, 0, 0, 30, 15, PDF_PAINT_FILL);
        pdfSetFillColor(pdf, 0xFF0000);
        pdfRectangle(pdf, 0, 7.5, 15, 7.5, PDF_PAINT_FILL);
        pdfEndTemplate(pdf);
        return handle;
    }

    std::vector<ITable*> tables;
};

// A BMP file of 2 by 1 green pixels.
constexpr uint8_t kImage[] = {'B', 'M', 62, 0, 0, 0, 0, 0,  0, 0, 54, 0, 0, 0,   40, 0, 0,   0, 2, 0, 0,
                              0,   1,   0,  0, 0, 1, 0, 24, 0, 0, 0,  0, 0, 8,   0,  0, 0,   0, 0, 0, 0,
                              0,   0,   0,  0, 0, 0, 0, 0,  0, 0, 0,  0, 0, 255, 0,  0, 255, 0, 0, 0};

} // namespace

TEST_F(Tables, ShowEveryRowOnceAndTheHeaderOnEveryPage)
{
    ITable* const table = Table(50, 2, 400, 20);
    for (int32_t row = 0; row < 50; ++row) SetText(table, row, 0, "R" + std::to_string(row));
    tblSetFlags(table, 0, -1, PDF_CELL_FLAG_HEADER);
    std::string expected;
    for (const bool asksFirst : {false, true}) {
        std::vector<float> heights;
        std::vector<int32_t> firstRows;
        do {
            pdfAppend(pdf);
            // What is chosen for another limit isn't lost.
            if (asksFirst && !heights.empty()) tblGetNextHeight(table, 500, nullptr);
            const float told = asksFirst && !heights.empty() ? tblGetNextHeight(table, 300, nullptr) : 0;
            heights.push_back(tblDrawTable(table, 50, 800, 300));
            EXPECT_TRUE(told == 0 || told == heights.back());
            firstRows.push_back(tblGetFirstRow(table));
            pdfEndPage(pdf);
        } while (tblHaveMore(table) && heights.size() < 9);
        EXPECT_THAT(heights, ElementsAre(300, 300, 300, 160));
        EXPECT_THAT(firstRows, ElementsAre(0, 15, 29, 43));
        for (int row = 1; row < 50; ++row) expected += (row % 14 == 1 ? "R0R" : "R") + std::to_string(row);
    }
    Finish();
    EXPECT_EQ(std::regex_replace(file.Text(), std::regex("\\s"), ""), expected);
}

TEST_F(Tables, LoseNoRowWhenOneThatIsDrawnIsDeleted)
{
    ITable* const table = Table(4, 1, 100, 20);
    for (int32_t row = 0; row < 4; ++row) SetText(table, row, 0, "R" + std::to_string(row));
    pdfAppend(pdf);
    tblDrawTable(table, 50, 800, 40);
    tblDeleteRow(table, 0);
    EXPECT_EQ(tblGetNextRow(table), 1);
    tblDeleteRow(table, 2);
    tblDrawTable(table, 50, 700, 40);
    EXPECT_EQ(tblHaveMore(table), 0);

    // After the end, what takes the place of a deleted row isn't drawn, but all behind it.
    tblDeleteRow(table, 1);
    for (int32_t row = 1; row < 3; ++row) SetText(table, tblAddRow(table, -1), 0, "New" + std::to_string(row));
    EXPECT_EQ(tblHaveMore(table), 1);
    tblDrawTable(table, 50, 600, 60);

    // Once it's empty, the next list is another one.
    while (tblGetNumRows(table) > 0) tblDeleteRow(table, 0);
    tblSetFlags(table, tblAddRow(table, -1), -1, PDF_CELL_FLAG_HEADER);
    tblDeleteRow(table, tblAddRow(table, -1));
    EXPECT_EQ(tblHaveMore(table), 1) << "a heading without a list";
    tblDeleteRow(table, 0);
    for (int32_t row = 0; row < 4; ++row) SetText(table, tblAddRow(table, -1), 0, "Other" + std::to_string(row));
    tblDrawTable(table, 50, 500, 100);
    Finish();
    EXPECT_THAT(file.Text("-raw"), testing::StartsWith("R0\nR1\nR2\nNew2\nOther0\nOther1\nOther2\nOther3\n"));
}

TEST_F(Tables, ComeToAnEndWhateverTheirRows)
{
    pdfAppend(pdf);
    ITable* const flat = Table(5, 1, 100, 0);
    EXPECT_EQ(tblDrawTable(flat, 50, 800, 300), 0);
    EXPECT_FALSE(tblHaveMore(flat));

    tblSetRowHeight(flat, 3, 500);
    EXPECT_EQ(tblDrawTable(flat, 50, 800, 300), 0);
    EXPECT_EQ(tblDrawTable(flat, 50, 800, 300), 500); // alone, as it's too high
    EXPECT_EQ(tblGetNextRow(flat), 4);
    tblDeleteRows(flat);
    tblAddRows(flat, 2, 20);
    EXPECT_EQ(tblDrawTable(flat, 50, 800, 300), 40);
}

TEST_F(Tables, KeepTextInItsCellHoweverItIsTurned)
{
    // A row for each orientation and form, a column for each pair of alignments. Each word names its cell.
    ITable* const table = Table(8, 12, 540, 60);
    for (int32_t row = 0; row < 8; ++row) {
        tblSetCellOrientation(table, row, -1, row % 4 * -90);
        if (row >= 4) tblSetFlags(table, row, -1, PDF_CELL_FLAG_SINGLE_LINE);
        for (int32_t column = 0; column < 12; ++column)
            SetText(table, row, column, {static_cast<char>('A' + row), static_cast<char>('a' + column)}, column % 4,
                    column / 4);
    }
    tblSetBoxProperty(table, -1, -1, PDF_CELL_BOX_PADDING, 5, 5, 5, 5);
    pdfAppend(pdf);
    EXPECT_EQ(tblDrawTable(table, 20, 490, 0), 480);
    Finish();

    const auto words = Words();
    EXPECT_EQ(words.size(), 96u);
    for (const TWord& word : words) {
        const int row = word.Text[0] - 'A', column = word.Text[1] - 'a';
        const double left = 25 + 45 * column, top = 485 - 60 * row;
        // What is free around it, clockwise from its own top on.
        double free[] = {top - word.Top, left + 35 - word.Right, word.Bottom - (top - 50), word.Left - left};
        std::ranges::rotate(free, free + row % 4);
        const double before[] = {free[3], free[3] - free[1], free[1], free[3]};
        const double above[] = {free[0] - 2.8, free[2], free[0] - 2.8 - free[2]};
        EXPECT_NEAR(before[column % 4], 0, 0.5) << word.Text;
        EXPECT_NEAR(above[column / 4], 0, 0.5) << word.Text;
    }
}

TEST_F(Tables, WidenColumnsForTurnedTextAndWhatElseIsInThem)
{
    ITable* const table = Table(2, 1, 20, 60);
    SetText(table, 0, 0, "Delivery date");
    tblSetCellOrientation(table, 0, 0, 90);
    tblSetBoxProperty(table, -1, -1, PDF_CELL_BOX_PADDING, 4, 4, 4, 4);
    tblSetCellTemplate(table, 1, 0, 1, 0, PDF_CELL_TEMPLATE_TOP, Template(), 0, 0);
    pdfAppend(pdf);
    tblDrawTable(table, 50, 800, 0);
    const double right = 50 + tblGetTableWidth(table);

    // The cell beside it makes this row high enough.
    ITable* const high = Table(1, 2, 100, 20);
    SetText(high, 0, 1, "Quantity");
    tblSetCellOrientation(high, 0, 1, 90);
    tblSetBoxProperty(high, -1, -1, PDF_CELL_BOX_PADDING, 6, 6, 6, 6);
    SetText(high, 0, 0, "1\n2\n3\n4\n5");
    EXPECT_EQ(tblGetTableWidth(high), 100);
    Finish();
    const auto words = Words();
    ASSERT_EQ(words.size(), 2u);
    for (const TWord& word : words) EXPECT_LT(word.Right, right - 3) << word.Text;
    EXPECT_EQ(Picture(file).At(static_cast<int>(right) - 6, 735), kRed);
}

TEST_F(Tables, LoseNoLineOfTurnedTextAtTheFootOfThePage)
{
    ITable* const table = Table(1, 1, 100, 100);
    SetText(table, 0, 0, "AAA\nBBB\nCCC");
    tblSetCellOrientation(table, 0, 0, 90);
    pdfAppend(pdf);
    tblDrawTable(table, 50, 110, 0);
    Finish();
    EXPECT_EQ(Words().size(), 3u);
}

TEST_F(Tables, PaintBackgroundsBordersAndFrames)
{
    ITable* const table = Table(2, 2, 208, 40);
    tblSetBoxProperty(table, -1, -1, PDF_CELL_BOX_BORDER, 4, 4, 4, 4);
    tblSetColor(table, -1, 0, PDF_CELL_COLOR_BACKGROUND, PDF_COLOR_SPACE_RGB, 0x0000FF);
    const float green[] = {0, 1, 0};
    EXPECT_EQ(tblSetColorEx(table, 1, -1, PDF_CELL_COLOR_BACKGROUND, green, 3, PDF_COLOR_SPACE_RGB, -1), 1);
    tblSetColor(table, 0, 0, PDF_CELL_COLOR_BORDER, PDF_COLOR_SPACE_RGB, 0xFF0000);
    tblSetBoxProperty(table, 0, 0, PDF_CELL_BOX_BORDER, 6, 0, 0, 0);
    tblSetBoxProperty(table, 1, 1, PDF_CELL_BOX_BORDER, 0, 0, 0, 0);
    tblSetBoxProperty(table, 1, 1, PDF_CELL_BOX_MARGIN, 10, 10, 10, 10);
    pdfAppend(pdf);
    EXPECT_EQ(tblDrawTable(table, 50, 800, 0), 88);
    Finish();

    const Picture picture(file);
    const std::vector<TPixel> upper{picture.At(48, 780), picture.At(52, 780), picture.At(57, 780), picture.At(100, 780),
                                    picture.At(200, 780)};
    EXPECT_THAT(upper, ElementsAre(kWhite, kBlack, kBlue, kRed, kWhite));
    const std::vector<TPixel> lower{picture.At(100, 735), picture.At(163, 735), picture.At(164, 735)};
    EXPECT_THAT(lower, ElementsAre(kGreen, kWhite, kGreen));
}

TEST_F(Tables, ShareTheirWidthAmongTheColumns)
{
    const struct {
        void (*Change)(ITable*);
        std::vector<int> Lines;
        float Width;
    } cases[] = {
        {[](ITable* t) { tblSetColWidth(t, 0, 150, 0); }, {150, 200}, 300},
        {[](ITable* t) { tblSetColWidth(t, 2, 40, 0); }, {100, 260}, 300},
        {[](ITable* t) { tblSetColWidth(t, 1, 250, 0); }, {50, 300}, 301}, // the last one needs room for its line
        {[](ITable* t) { tblSetColWidth(t, 0, 150, 1); }, {150, 250}, 350},
        {[](ITable* t) { tblSetTableWidth(t, 350, PDF_TABLE_WIDTH_FIRST, 0); }, {150, 250}, 350},
        {[](ITable* t) { tblSetTableWidth(t, 180, PDF_TABLE_WIDTH_LAST, 30); }, {100, 150}, 180},
        {[](ITable* t) { tblSetTableWidth(t, 100, PDF_TABLE_WIDTH_FIRST, 40); }, {40, 80}, 100},
        {[](ITable* t) { tblAddColumn(t, 1, 20), tblDeleteCol(t, 2); }, {20, 120}, 220},
        {[](ITable* t) { tblSetBoxProperty(t, 0, 0, PDF_CELL_BOX_PADDING, 150, 0.5f, 0, 0); }, {151, 200}, 300},
    };
    for (const auto& [change, lines, width] : cases) {
        ITable* const table = Table(2, 3, 300, 20);
        change(table);
        EXPECT_EQ(ColumnLines(table), lines);
        pdfAppend(pdf);
        EXPECT_NEAR(tblGetTableWidth(table), width, 0.5);
        pdfEndPage(pdf);
    }
    EXPECT_THAT(Log(), ElementsAre("Table width is too small!", "Table width is too small!"));
}

TEST_F(Tables, ShowImagesTemplatesAndOtherTables)
{
    ITable* const table = Table(2, 3, 300, 40);
    tblSetCellImageEx(table, 0, 0, 0, 0, 0, 0, 0, kImage, sizeof kImage, 1); // higher than its cell
    tblSetCellImageEx(table, 1, 0, 1, PDF_CELL_OBJECT_RIGHT, 0, 0, 30, kImage, sizeof kImage, 1);
    tblSetCellTemplate(table, 0, 1, 1, PDF_CELL_OBJECT_CENTER, PDF_CELL_TEMPLATE_TOP, Template(), 0, 40);
    tblSetCellOrientation(table, 0, 1, 90);
    ITable* const inner = Table(1, 1, 50, 10);
    tblSetColor(inner, -1, -1, PDF_CELL_COLOR_BACKGROUND, PDF_COLOR_SPACE_GRAY, 0);
    EXPECT_EQ(tblSetCellTable(table, 1, 2, PDF_CELL_OBJECT_RIGHT, PDF_CELL_TEMPLATE_BOTTOM, inner), 1);
    EXPECT_EQ(tblSetCellTable(inner, 0, 0, 0, 0, table), 0);
    tblSetCellImageA(table, 0, 2, 1, 0, 0, 0, 0, "/nowhere.png", 1);
    pdfAppend(pdf);
    EXPECT_EQ(tblDrawTable(table, 0, 800, 0), 80);
    Finish();

    const Picture picture(file);
    const std::vector<TPixel> images{picture.At(50, 805), picture.At(50, 795), picture.At(35, 735),
                                     picture.At(45, 735)};
    EXPECT_THAT(images, ElementsAre(kWhite, kGreen, kWhite, kGreen));
    const std::vector<TPixel> turned{picture.At(137, 770), picture.At(145, 770), picture.At(145, 790),
                                     picture.At(155, 770)};
    EXPECT_THAT(turned, ElementsAre(kWhite, kBlue, kRed, kRed));
    const std::vector<TPixel> nested{picture.At(245, 725), picture.At(255, 725), picture.At(255, 735)};
    EXPECT_THAT(nested, ElementsAre(kWhite, kBlack, kWhite));
    EXPECT_THAT(Log(), ElementsAre("You cannot insert a table into itself!", HasSubstr("open")));
    EXPECT_THAT(errors, IsEmpty());
}

TEST_F(Tables, ChangeNothingOfTheHosts)
{
    ITable* const table = Table(1, 2, 200, 20);
    SetText(table, 0, 0, "\\CS[3]cell");
    tblSetCellImageEx(table, 0, 1, 1, 0, 0, 0, 0, kImage, sizeof kImage, 1);
    pdfAppend(pdf);
    pdfSetPageCoords(pdf, PDF_COORDS_TOP_DOWN);
    const int32_t courier = pdfSetFontA(pdf, "Courier", 0, 14, 0, PDF_CP_1252);
    pdfSetFontSelMode(pdf, PDF_FONT_SELECT_FULL_NAME);
    EXPECT_EQ(tblGetTableHeight(table), 50);
    EXPECT_EQ(pdfGetActiveFont(pdf), courier);
    EXPECT_EQ(tblDrawTable(table, 50, 42, 0), 50);

    EXPECT_EQ(pdfGetPageCoords(pdf), PDF_COORDS_TOP_DOWN);
    EXPECT_EQ(pdfGetFontSelMode(pdf), PDF_FONT_SELECT_FULL_NAME);
    EXPECT_EQ(pdfGetUseTransparency(pdf), 1);
    EXPECT_EQ(pdfGetErrorMode(pdf), 0);
    EXPECT_NEAR(pdfGetTextWidthA(pdf, "after"), 5 * 0.6 * 14, 0.01);
    EXPECT_THAT(Content(), HasSubstr("50 790 Tm"));
}

TEST_F(Tables, KeepTextInItsRowsWhateverTheHostSetsMeanwhile)
{
    // After the table was measured its font is found, and the host sets a heading.
    ITable *const table = Table(2, 1, 60, 12), *const inner = Table(1, 1, 60, 12), *const missing = Table(3, 1, 60, 12);
    SetText(table, 0, 0, "one\\TL[30]\ntwo\nthree");
    SetText(inner, 0, 0, "four\nfive");
    tblSetFontA(inner, -1, -1, "DejaVu Sans", 0, 1, PDF_CP_1252);
    tblSetCellTable(table, 1, 0, 0, 0, inner);
    SetText(missing, 0, 0, "lost");
    tblSetFontA(missing, 0, 0, "No such font", 0, 0, PDF_CP_1252);
    pdfAppend(pdf);
    const float before = tblGetTableHeight(table);
    pdfAddFontSearchPathA(pdf, "/usr/share/fonts/truetype/dejavu", 0);
    const float height = tblGetNextHeight(table, 500, nullptr);
    EXPECT_GT(height, before + 5);
    pdfSetLeading(pdf, 40);
    pdfSetCharacterSpacing(pdf, 5);
    EXPECT_EQ(tblDrawTable(table, 50, 800, 500), height);
    EXPECT_EQ(tblDrawTable(missing, 50, 300, 24), 24);
    EXPECT_EQ(pdfGetTabLen(pdf), 3);
    EXPECT_EQ(pdfGetLeading(pdf), 40);
    Finish();
    const auto words = Words();
    ASSERT_EQ(words.size(), 5u);
    for (const TWord& word : words) EXPECT_GT(word.Bottom, 799 - height) << word.Text;
    EXPECT_THAT(Log(), testing::Contains("Font \"No such font\" not found!"));
}

TEST_F(Tables, FollowTopDownCoordinatesThatWereMoved)
{
    ITable* const table = Table(1, 1, 100, 20);
    SetText(table, 0, 0, "cell");
    pdfAppend(pdf);
    pdfSetPageCoords(pdf, PDF_COORDS_TOP_DOWN);
    pdfSetGStateFlags(pdf, PDF_GSTATE_DIRECT_COORDS, 0);
    pdfTranslateCoords(pdf, 30, 40);
    tblDrawTable(table, 20, 2, 0);
    EXPECT_THAT(Content(), HasSubstr("50 790 Tm"));
}

TEST_F(Tables, AreMeasuredAgainAfterAChangeAndClearedAsTheFlagsSay)
{
    ITable* const table = Table(2, 2, 200, 0);
    tblSetCellTemplate(table, 0, 0, 0, 0, 0, Template(), 0, 0);
    SetText(table, 0, 0, "one");
    SetText(table, 1, 1, "kept");
    tblSetFlags(table, -1, 1, PDF_CELL_FLAG_KEEP);
    EXPECT_EQ(tblGetTableHeight(table), -1);
    pdfAppend(pdf);
    const float line = tblGetTableHeight(table) / 2;
    tblSetFontSize(table, 0, -1, 20);
    EXPECT_NEAR(tblGetTableHeight(table), 3 * line, 0.01);
    tblClearContent(table, PDF_TABLE_CLEAR_TEXT | PDF_TABLE_CLEAR_FOREGROUND);
    EXPECT_NEAR(tblGetTableHeight(table), line, 0.01);
}

TEST_F(Tables, TellTheLogWhatIsWrong)
{
    EXPECT_EQ(tblCreateTable(pdf, 1, 0, 100, 10), nullptr);
    ITable* const table = Table(2, 2, 200, 20);
    const int32_t answers[] = {SetText(table, 2, 0, "a"),
                               SetText(table, 0, -1, "a"),
                               tblSetCellTemplate(table, 0, 0, 1, 0, 0, -1, 0, 0),
                               tblSetColor(table, 0, 0, -1, 0, 0),
                               tblSetColorEx(table, 0, 0, 0, nullptr, 3, 0, -1),
                               tblSetCellOrientation(table, 0, 0, 45),
                               tblSetFontSize(table, 0, 0, 0.1f),
                               tblSetCellImageA(table, 0, -1, 1, 0, 0, 0, 0, "a.png", 1)};
    EXPECT_THAT(answers, testing::Each(0));
    EXPECT_THAT(Log(), ElementsAre("Invalid row or column index!", "Invalid row or column index!",
                                   "Invalid template handle!", "Enum constant is not defined!", "Invalid orientation!",
                                   "Invalid value!", "Tables and rows do not support foreground objects!"));
    EXPECT_THAT(errors, ElementsAre("CreateTable: Invalid value!"));

    // A font that isn't there costs its own cell only, unless the host lets such errors stop the work.
    tblSetFontA(table, 0, 0, "No such font", 0, 0, PDF_CP_1252);
    SetText(table, 0, 0, "lost");
    SetText(table, 1, 0, "shown");
    pdfAppend(pdf);
    EXPECT_EQ(tblDrawTable(table, 50, 800, 0), 40);
    EXPECT_THAT(Content(), HasSubstr("(shown)"));
    pdfSetErrorMode(pdf, PDF_ERROR_MODE_STOP_WARNING | PDF_ERROR_MODE_STOP_FILE);
    tblSetCellImageA(table, 0, 1, 0, 0, 0, 0, 0, "/nowhere.png", 1);
    tblSetCellTextA(table, 0, 0, 0, 0, nullptr, 4);
    EXPECT_EQ(tblDrawTable(table, 50, 800, 20), -1);
    EXPECT_FALSE(tblHaveMore(table));
    EXPECT_EQ(pdfHaveOpenPage(pdf), 0);
}
