/*
 * Checks which pages a separation lists, and how that list changes when pages lose it again.
 * Separations are added directly to the document's own collection, then assigned and removed by
 * handle through the C interface. The result is read from the closed file with mutool, so the
 * tests also cover lists that gain or lose pages after one of their pages was flushed.
 */
#include "pdf/pages/separations.h"
#include "tests/document_test.h"

#include <gmock/gmock.h>
#include <string>

using namespace Corvane;
using testing::ElementsAre;
using testing::HasSubstr;

struct Separations : DocumentTest {
    // Works only after Close. A page without the entry reads as "null".
    std::string Read(int page) const
    {
        return OutputOf("mutool show -g " + std::string(file.Path()) + " pages/" + std::to_string(page) +
                        "/SeparationInfo");
    }
    CPDFSeparations& separations = static_cast<CPDFCore&>(*pdf).In<CPDFSeparations>();
};

TEST_F(Separations, NameTheirInkAndAllItsPages)
{
    Create();
    // Handles follow the order of adding: Cyan is 0 and Gold is 1.
    for (const char* const ink : {"Cyan", "Gold"}) separations.Add().Colorant = DOCDRV::TNameValue(ink);
    for (const int32_t handle : {1, 0, 1, 0}) {
        pdfAppend(pdf);
        EXPECT_EQ(pdfSetSeparationInfo(pdf, handle), 1);
        pdfEndPage(pdf);
        // Page 1 leaves early, yet Gold must still list page 3, which comes later.
        if (pdfGetPageCount(pdf) == 1) pdfFlushPages(pdf, 0);
    }
    const char* colorant;
    int32_t colorSpace;
    pdfEditPage(pdf, 4);
    EXPECT_EQ(pdfGetSeparationInfo(pdf, &colorant, &colorSpace), 1);
    EXPECT_STREQ(colorant, "Cyan");
    EXPECT_EQ(colorSpace, PDF_COLOR_SPACE_SEPARATION);
    // With 0 only the open page 4 loses its entry; page 2 keeps Cyan.
    EXPECT_EQ(pdfDeleteSeparationInfo(pdf, 0), 1);
    EXPECT_EQ(pdfGetSeparationInfo(pdf, &colorant, &colorSpace), 0);
    EXPECT_EQ(pdfSetSeparationInfo(pdf, 2), 0);
    pdfEndPage(pdf);
    EXPECT_EQ(pdfSetSeparationInfo(pdf, 0), 0);
    EXPECT_THAT(errors, ElementsAre("SetSeparationInfo: Invalid handle!", "SetSeparationInfo: No open page!"));
    Close();
    EXPECT_EQ(Read(1), "3 0 obj <</DeviceColorant/Gold/Pages[2 0 R 6 0 R]>>\n");
    EXPECT_EQ(Read(2), "5 0 obj <</DeviceColorant/Cyan/Pages[4 0 R]>>\n");
    EXPECT_EQ(Read(4), "null\n");
}

TEST_F(Separations, CanBeTakenFromAllPagesThatArentWrittenYet)
{
    Create();
    separations.Add().Colorant = DOCDRV::TNameValue("Cyan");
    separations.Add().Colorant = DOCDRV::TNameValue("Gold");
    for (const int32_t handle : {0, 1}) {
        pdfAppend(pdf);
        pdfSetSeparationInfo(pdf, handle);
        pdfEndPage(pdf);
        if (handle == 0) pdfFlushPages(pdf, 0);
    }
    // With 1 and no page open, page 2 loses its entry, but the flushed page 1 keeps its own.
    EXPECT_EQ(pdfDeleteSeparationInfo(pdf, 1), 1);
    Close();
    EXPECT_THAT(Read(1), HasSubstr("/Cyan/Pages[2 0 R]"));
    EXPECT_EQ(Read(2), "null\n");
}
