#include "bench/ratio.h"

#include <corvane.h>
#include <string>

// What a table costs beside measuring and writing its texts directly. Ten times the rows should take ten times as long.

namespace {

constexpr int kColumns = 4, kRowsOnPage = 50;
constexpr float kColumnWidth = 120, kRowHeight = 14;

std::string TextOf(int row, int column)
{
    return column % 2 ? std::to_string(row * 7919 % 100'000) + ".95" : "Article number " + std::to_string(row + column);
}

template <class Pages>
void WriteDocument(const Pages& pages)
{
    IPDF* const pdf = pdfNewPDF();
    pdfCreateNewPDFA(pdf, "/dev/null");
    pages(pdf);
    if (!pdfCloseFile(pdf)) std::exit(EXIT_FAILURE);
    pdfDeletePDF(pdf);
}

void WriteTable(IPDF* pdf, int rows)
{
    ITable* table = tblCreateTable(pdf, rows, kColumns, kColumns * kColumnWidth, kRowHeight);
    for (int row = 0; row < rows; ++row) {
        tblAddRow(table, -1);
        for (int column = 0; column < kColumns; ++column) {
            const std::string text = TextOf(row, column);
            tblSetCellTextA(table, row, column, 0, 0, text.data(), static_cast<uint32_t>(text.size()));
        }
    }
    do {
        pdfAppend(pdf);
        tblDrawTable(table, 50, 800, kRowsOnPage * kRowHeight);
        pdfEndPage(pdf);
    } while (tblHaveMore(table));
    tblDeleteTable(&table);
}

void WriteDirectly(IPDF* pdf, int rows)
{
    for (int first = 0; first < rows; first += kRowsOnPage) {
        pdfAppend(pdf);
        pdfSetFontA(pdf, "Helvetica", PDF_FONT_STYLE_REGULAR, 10, 0, PDF_CP_1252);
        for (int row = 0; row < kRowsOnPage; ++row) {
            for (int column = 0; column < kColumns; ++column) {
                const std::string text = TextOf(first + row, column);
                pdfGetFTextHeightExA(pdf, kColumnWidth, 0, text.c_str());
                pdfWriteFTextExA(pdf, 50 + column * kColumnWidth, 800 - row * kRowHeight, kColumnWidth, 0, 0,
                                 text.c_str());
            }
        }
        pdfEndPage(pdf);
    }
}

} // namespace

int main()
{
    for (const int rows : {4'000, 40'000}) {
        PrintRatios("a table of " + std::to_string(rows) + " rows",
                    [&] { WriteDocument([&](IPDF* pdf) { WriteTable(pdf, rows); }); },
                    {{"its texts alone", [&] { WriteDocument([&](IPDF* pdf) { WriteDirectly(pdf, rows); }); }}});
    }
}
