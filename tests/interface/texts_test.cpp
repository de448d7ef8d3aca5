/*
 * Checks how long a converted text stays valid and which conversions are refused.
 */
#include <corvane.h>
#include <gtest/gtest.h>
#include <string_view>

using namespace std::literals;

TEST(Texts, FromCodePagesStayValidForFiveMore)
{
    IPDF* const pdf = pdfNewPDF();
    const char16_t* const euro = pdfConvToUnicode(pdf, "\x80", PDF_CP_1252);
    // These four and the conversion below make five, after which the first text must still be
    // intact.
    for (int i = 0; i < 4; ++i) pdfConvToUnicode(pdf, "another", PDF_CP_1252);
    EXPECT_EQ(pdfConvToUnicode(pdf, "\x80\x81", PDF_CP_862), u"\u05D1\u05D0"sv); // in the order of the glyphs
    EXPECT_EQ(euro, u"\u20AC"sv);

    // An unsupported code page, an empty text and a null pointer all give null.
    EXPECT_FALSE(pdfConvToUnicode(pdf, "A", 50));
    EXPECT_FALSE(pdfConvToUnicode(pdf, "", PDF_CP_1252));
    EXPECT_FALSE(pdfConvToUnicode(pdf, nullptr, PDF_CP_1252));
    pdfDeletePDF(pdf);
}
