/*
 * Creates small documents, sets viewer, print, language and encryption options through the public
 * functions and looks for them in the catalog that mutool prints. The order is create, set, close
 * and then Read, because mutool works on the finished file. The last test does without a file and
 * reads the settings back through the getters.
 */
#include "tests/document_test.h"

#include <gmock/gmock.h>
#include <string>

using testing::HasSubstr;
using testing::Not;

namespace {

struct Catalog : DocumentTest {
    // With -g mutool prints the object on one line, so a single substring can cover neighbouring
    // entries and their order.
    std::string Read() const { return OutputOf("mutool show -g " + std::string(file.Path()) + " trailer/Root"); }
};

} // namespace

TEST_F(Catalog, TellsViewersHowToShowAndPrintTheDocument)
{
    // Ranges are pairs of first and last page, and the count is in pairs: 2 stands for pages 1 to
    // 2 and 4 to 5. With a count of 0 the array is ignored.
    const int32_t ranges[] = {1, 2, 4, 5};
    // A null in the last column means that no preferences may be written at all. That holds for -1
    // as tray and copies, for six copies, and for a flag whose value is missing; five copies are
    // written.
    const struct {
        uint32_t flags, values;
        int32_t duplex, tray, copies, scaling, rangeCount;
        const char* preferences;
    } cases[] = {
        {0, 0, 0, -1, -1, 0, 0, nullptr},
        {PDF_VIEWER_VIEW_AREA, 0, 0, -1, 6, 0, 0, nullptr},
        {PDF_VIEWER_HIDE_TOOLBAR | PDF_VIEWER_PAGE_MODE, PDF_VIEWER_VALUE_USE_BOOKMARKS, 0, -1, -1, 0, 0,
         "<</HideToolbar true/NonFullScreenPageMode/UseOutlines>>"},
        {PDF_VIEWER_DIRECTION | PDF_VIEWER_PRINT_CLIP, PDF_VIEWER_VALUE_CROP_BOX, 0, -1, -1, 0, 0,
         "<</Direction/R2L/PrintClip/CropBox>>"},
        {0, 0, PDF_DUPLEX_LONG_EDGE, 0, 5, PDF_PRINT_SCALING_NONE, 2,
         "<</Duplex/DuplexFlipLongEdge/NumCopies 5/PickTrayByPDFSize false/PrintPageRange[1 2 4 "
         "5]/PrintScaling/None>>"},
    };
    for (const auto& c : cases) {
        Create();
        // Calls add up, so this one without values must not get in the way of the next.
        pdfSetViewerPreferences(pdf, c.flags, 0);
        pdfSetViewerPreferences(pdf, c.flags, c.values);
        pdfSetPrintSettings(pdf, c.duplex, c.tray, c.copies, c.scaling, ranges, c.rangeCount);
        Close();
        if (c.preferences)
            EXPECT_THAT(Read(), HasSubstr(std::string("/ViewerPreferences") + c.preferences));
        else
            EXPECT_THAT(Read(), Not(HasSubstr("ViewerPreferences")));
    }
}

TEST_F(Catalog, HoldsTheLanguageAndWhatTheViewerBeginsWith)
{
    Create();
    pdfSetPageLayout(pdf, PDF_PAGE_LAYOUT_TWO_COLUMNS_LEFT);
    pdfSetPageMode(pdf, PDF_PAGE_MODE_LAYERS);
    pdfSetLanguage(pdf, "de-AT");
    EXPECT_STREQ(pdfGetLanguage(pdf), "de-AT");
    Close();
    EXPECT_THAT(Read(), AllOf(HasSubstr("/Lang(de-AT)"), HasSubstr("/PageLayout/TwoColumnLeft/PageMode/UseOC")));
    EXPECT_EQ(pdfGetLanguage(pdf), nullptr) << "the next document starts anew";

    // Nothing set for the document before may show up in this one.
    Create();
    Close();
    EXPECT_THAT(Read(), Not(AnyOf(HasSubstr("/Lang"), HasSubstr("/PageLayout"), HasSubstr("/PageMode"))));
}

TEST_F(Catalog, DeclaresTheExtensionThatStrongEncryptionNeeds)
{
    for (const int32_t cipher : {PDF_CIPHER_AES_128, PDF_CIPHER_AES_256}) {
        Create();
        // The password for opening is empty, so mutool can read the file without one.
        ASSERT_EQ(pdfCloseFileEx(pdf, "", "owner", cipher, 0), 1);
        const auto extension = HasSubstr("/Extensions<</ADBE<</BaseVersion/1.7/ExtensionLevel 3>>>>");
        // Value turns the match into a bool, so one line demands the extension for AES-256 and
        // forbids it for AES-128.
        EXPECT_EQ(testing::Value(Read(), extension), cipher == PDF_CIPHER_AES_256);
    }
}

TEST_F(Catalog, ReadsBackPreferences)
{
    // Before anything is set, -1 marks copies and tray as not chosen, which differs from 0, an
    // explicit false for the tray.
    TPrintSettingsRecord record;
    ASSERT_EQ(pdfGetPrintSettings(pdf, &record), 1);
    EXPECT_EQ(record.NumCopies, -1);
    EXPECT_EQ(record.PickTrayByPDFSize, -1);
    EXPECT_EQ(record.PrintRanges, nullptr);

    const int32_t ranges[] = {1, 2, 4, 5};
    pdfSetPrintSettings(pdf, 3, 1, 2, 1, ranges, 2);
    ASSERT_EQ(pdfGetPrintSettings(pdf, &record), 1);
    EXPECT_EQ(record.DuplexMode, 3);
    EXPECT_EQ(record.NumCopies, 2);
    ASSERT_EQ(record.PrintRangeCount, 2);
    // Two ranges take four numbers, so index 3 is the last one.
    EXPECT_EQ(record.PrintRanges[3], 5);

    uint32_t flags, values;
    // Flags and values collect over the calls: 1 | 4 is 5 and 2 | 8 is 10. A call with flags 0
    // clears both, even though it passes a value.
    pdfSetViewerPreferences(pdf, 1, 2);
    pdfSetViewerPreferences(pdf, 4, 8);
    pdfGetViewerPrefrences(pdf, &flags, &values);
    EXPECT_EQ(flags, 5u);
    EXPECT_EQ(values, 10u);
    pdfSetViewerPreferences(pdf, 0, 8);
    pdfGetViewerPrefrences(pdf, &flags, &values);
    EXPECT_EQ(flags | values, 0u);
}
