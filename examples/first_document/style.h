#pragma once

#include <corvane.h>

// The look of the document: one grid, a few colours, a few kinds of type.

// An A4 page in units of 1/72 inch. Ten columns lie between the margins.
constexpr double kPageWidth = 595, kPageHeight = 842;
constexpr double kMargin = 60, kColumn = 47.5;
constexpr double Column(double number)
{
    return kMargin + number * kColumn;
}

constexpr uint32_t Rgb(uint32_t red, uint32_t green, uint32_t blue)
{
    return red | green << 8 | blue << 16;
}
constexpr uint32_t kInk = Rgb(29, 42, 53), kPaper = Rgb(246, 241, 231), kSignal = Rgb(214, 72, 40);
constexpr uint32_t kGray = Rgb(104, 112, 118), kShadow = Rgb(214, 217, 219);

struct TType {
    const char* Font;
    double Size;
    uint32_t Color;
};
constexpr TType kDisplay{"Times-Roman", 72, kInk};
constexpr TType kTitle{"Times-Roman", 36, kInk};
constexpr TType kLead{"Times-Italic", 18, kInk};
constexpr TType kText{"Times-Roman", 12, kInk};
constexpr TType kCaption{"Helvetica", 8, kGray};

// Text that follows on the page gets this type.
void SetType(IPDF* pdf, const TType& type);

// Appends a page. Its title, if any, also becomes a bookmark. Its foot tells its number and which file of this folder
// draws it.
void BeginPage(IPDF* pdf, const char* title, const char* sourceFile);
