/*
 * Sets type and opens pages for the whole document. BeginPage leaves its page open and the caption
 * type in force, so callers set their own type next and end the page themselves.
 */
#include "style.h"

#include <string>

void SetType(IPDF* pdf, const TType& type)
{
    pdfSetFontA(pdf, type.Font, PDF_FONT_STYLE_REGULAR, type.Size, 0, PDF_CP_1252);
    pdfSetLeading(pdf, 1.5 * type.Size);
    pdfSetFillColor(pdf, type.Color);
}

void BeginPage(IPDF* pdf, const char* title, const char* sourceFile)
{
    constexpr double kFoot = 42;
    pdfAppend(pdf);
    // The page must exist before its number can be the target. A title may be empty but not null.
    if (*title) pdfAddBookmarkA(pdf, title, -1, pdfGetPageNum(pdf), 0);
    SetType(pdf, kTitle);
    pdfWriteTextA(pdf, Column(0), 738, title);

    SetType(pdf, kCaption);
    pdfWriteTextA(pdf, Column(0), kFoot, sourceFile);
    const std::string number = std::to_string(pdfGetPageNum(pdf));
    pdfWriteTextA(pdf, Column(10) - pdfGetTextWidthA(pdf, number.c_str()), kFoot, number.c_str());
}
