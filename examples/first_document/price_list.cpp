/*
 * Builds a table of articles, sizes and prices and draws it over as many pages as it takes.
 * CreateTable sets the columns, the general look and the header, which must be row 0; AddArticle
 * then appends one row for each size. AddPriceList draws only when all rows are there, and opens a
 * page for each piece of the table until no rows are left. The table keeps track of the next row
 * between these calls.
 */
#include "pages.h"
#include "style.h"

#include <cstdio>
#include <string>
#include <vector>

namespace {

struct TArticle {
    const char* Name;
    const char* Description;
    // These go from the smallest to the largest, as each costs half as much again as the one
    // before. At least one is needed, because AddArticle writes the description into the first
    // row.
    std::vector<const char*> Sizes;
    double Price; // of the smallest size
};

const TArticle kArticles[] = {
    {"Crow quill",
     "Cut by hand from moulted feathers. Draws the finest line of all, and wants a light hand.",
     {"Single", "Bundle of 3", "Bundle of 6", "Bundle of 12"},
     4.5},
    {"Steel nib",
     "Pointed and supple, for copperplate.",
     {"Extra fine", "Fine", "Medium", "Broad", "Left-handed"},
     1.8},
    {"Iron gall ink",
     "Goes on pale and turns black within the hour.",
     {"30 ml", "60 ml", "125 ml", "250 ml", "1 litre"},
     6.9},
    {"Vermilion ink", "For initials and corrections.", {"15 ml", "30 ml", "60 ml", "125 ml"}, 8.4},
    {"Laid paper",
     "Cotton rag of 120 g, with a deckle on all four edges. Sold in quires of 25 sheets.",
     {"A6", "A5", "A4", "A3", "A2"},
     5.2},
    {"Envelope", "Of the same paper, lined in slate blue.", {"C7", "C6", "DL", "C5", "C4"}, 0.6},
    {"Sealing wax", "Stays supple in the post.", {"1 stick", "3 sticks", "6 sticks", "Box of 20"}, 2.9},
    {"Brass seal", "A crow, or your own initials.", {"15 mm", "20 mm", "25 mm", "30 mm"}, 18},
    {"Notebook", "Sewn, so that it lies flat.", {"48 pages", "96 pages", "144 pages", "192 pages", "288 pages"}, 7.5},
};

// The order is that of the columns on the page and of the titles in CreateTable. The last name is
// their count, 4.
enum { kName, kSize, kNumber, kPrice, kColumns };
// In place of a row or column index, this addresses all of them.
constexpr int32_t kAll = -1;

void SetText(ITable* table, int32_t row, int32_t column, const std::string& text)
{
    const int32_t alignment = column == kPrice ? PDF_CELL_TEXT_RIGHT : PDF_CELL_TEXT_LEFT;
    tblSetCellTextA(table, row, column, alignment, PDF_CELL_TEXT_TOP, text.data(), static_cast<uint32_t>(text.size()));
}

// What is set for a row counts before what is set for its columns, and that before the table.
void SetType(ITable* table, int32_t row, int32_t column, const TType& type)
{
    tblSetFontA(table, row, column, type.Font, PDF_FONT_STYLE_REGULAR, 0, PDF_CP_1252);
    tblSetFontSize(table, row, column, static_cast<float>(type.Size));
    tblSetColor(table, row, column, PDF_CELL_COLOR_TEXT, PDF_COLOR_SPACE_RGB, type.Color);
}

ITable* CreateTable(IPDF* pdf)
{
    ITable* const table = tblCreateTable(pdf, 64, kColumns, 10 * kColumn, 0);
    tblSetColWidth(table, kName, 5 * kColumn, 0);
    tblSetColWidth(table, kSize, 2 * kColumn, 0);
    // The three widths take 8.5 of the 10 grid columns, which leaves 1.5, or 71.25 units, for the
    // price.
    tblSetColWidth(table, kNumber, 1.5 * kColumn, 0);
    tblSetFontSelMode(table, kAll, kAll, PDF_FONT_SELECT_POSTSCRIPT_NAME);
    SetType(table, kAll, kAll, {"Times-Roman", 11, kInk});
    tblSetColor(table, kAll, kNumber, PDF_CELL_COLOR_TEXT, PDF_COLOR_SPACE_RGB, kGray);
    tblSetBoxProperty(table, kAll, kAll, PDF_CELL_BOX_PADDING, 8, 8, 6, 6);
    tblSetGridWidth(table, 0.5f, 0);
    tblSetColor(table, kAll, kAll, PDF_CELL_COLOR_ROW_LINES, PDF_COLOR_SPACE_RGB, kShadow);

    const int32_t header = tblAddRow(table, 0);
    tblSetFlags(table, header, kAll, PDF_CELL_FLAG_HEADER);
    tblSetColor(table, header, kAll, PDF_CELL_COLOR_BACKGROUND, PDF_COLOR_SPACE_RGB, kInk);
    // The header is a row, so its light text wins over the gray of the number column, which would
    // be hard to read on the dark background.
    SetType(table, header, kAll, {"Helvetica", 9, kPaper});
    int32_t column = 0;
    for (const char* const title : {"Article", "Size", "Number", "Price in €"}) SetText(table, header, column++, title);
    return table;
}

void AddArticle(ITable* table, const TArticle& article)
{
    double price = article.Price;
    // The number of rows so far is also the index of the row added next. With the header as row 0,
    // the first article gets 1 and the second, after four sizes, gets 5.
    const int32_t first = tblGetNumRows(table);
    for (const char* const size : article.Sizes) {
        const int32_t row = tblAddRow(table, 0);
        char amount[16];
        std::snprintf(amount, sizeof amount, "%.2f", price);
        SetText(table, row, kName, article.Name);
        SetText(table, row, kSize, size);
        // The first article begins at 1000 + 20 * 1 = 1020 and goes on to 1023; the second begins
        // at 1100. Each earlier row moves the start by 20, so the numbers can't collide, but they
        // change when rows are added above.
        SetText(table, row, kNumber, std::to_string(1000 + 20 * first + row - first));
        SetText(table, row, kPrice, amount);
        // The unrounded price is carried on, so rounding errors don't add up: 4.5 becomes 15.1875
        // at the fourth size and is printed as 15.19.
        price *= 1.5;
    }
    // Cells take formatted text, and their rows grow with it.
    SetText(table, first, kName,
            std::string("\\LD[13.5]\\FT[Times-Bold]") + article.Name + "\n\\FT[Times-Italic]" + article.Description);
    tblSetColor(table, first, kAll, PDF_CELL_COLOR_BACKGROUND, PDF_COLOR_SPACE_RGB, kPaper);
}

} // namespace

void AddPriceList(IPDF* pdf)
{
    ITable* table = CreateTable(pdf);
    for (const TArticle& article : kArticles) AddArticle(table, article);
    do {
        // The question has to come before the drawing, which moves on to later rows.
        const bool isFirst = tblGetNextRow(table) == 0;
        BeginPage(pdf, isFirst ? "Price list" : "", "price_list.cpp");
        // BeginPage has just set a leading of 12 for its caption. It is taken away on each page
        // before the cells are drawn.
        pdfSetLeading(pdf, 0);
        const float top = isFirst ? 710 : 770;
        // The height makes the table end at y = 70 on each page. Pages without a title start 60
        // units higher and so hold more.
        tblDrawTable(table, Column(0), top, top - 70);
        pdfEndPage(pdf);
    } while (tblHaveMore(table));
    tblDeleteTable(&table);
}
