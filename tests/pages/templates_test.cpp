/*
 * Checks where templates land, how they nest and when they are refused. Placement is tested twice:
 * as the matrix in the page content, and as the first black pixel of a picture drawn by pdftoppm.
 * Templates open on top of a page or of another template and have to be ended in reverse order,
 * which brings back what was open before. The later tests guard the document against circles and
 * against changes to templates that are already written.
 */
#include "tests/matches.h"
#include "tests/pages_test.h"

#include <array>
#include <iterator>

using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

struct TemplatesTest : PagesTest {
    // The default content is a black square in the lower left corner, which fills a template of 10
    // by 10 completely.
    int32_t MakeTemplate(double width, double height, std::string_view content = "0 0 10 10 re f")
    {
        const int32_t handle = pdfBeginTemplate(pdf, width, height);
        SetContent(content);
        EXPECT_EQ(pdfEndTemplate(pdf), 1);
        return handle;
    }
    // Where the black pixels of the first page begin, and how large the picture is.
    std::array<size_t, 4> FindInk()
    {
        // At 72 dots per inch one unit is one pixel, and without smoothing the ink is exactly 0.
        std::istringstream picture(
            OutputOf(std::string("pdftoppm -r 72 -gray -aa no -cropbox -singlefile ") + file.Path()));
        std::string format;
        size_t width = 0, height = 0, maximum = 0;
        picture >> format >> width >> height >> maximum;
        // Skips the single white space behind the header; otherwise all pixels would be shifted by
        // one.
        picture.get();
        const std::string pixels(std::istreambuf_iterator<char>(picture), {});
        // Pixels come row by row from the top, so this finds the topmost ink and, in that row, the
        // leftmost.
        const size_t ink = pixels.find('\0');
        // In a picture 595 wide, index 119100 is column 100 of row 200.
        return {ink % width, ink / width, width, height};
    }
};

} // namespace

TEST_F(TemplatesTest, FillsItsPlace)
{
    const int32_t handle = MakeTemplate(100, 50);
    // A side of 0 follows the other one: width 200 for a template 100 wide doubles both. Sizes as
    // small as 0.5 or -1 count as not given, but the sign still mirrors. A mirrored template is
    // shifted to stay in its place: width -100 at x 10 starts at 110. From the top, y 20 becomes
    // 842 - 20 - 50 = 772.
    const struct {
        int32_t coords;
        double x, y, width, height;
        const char* matrix;
    } cases[] = {
        {PDF_COORDS_BOTTOM_UP, 10, 20, 0, 0, "1 0 0 1 10 20"},
        {PDF_COORDS_BOTTOM_UP, 10, 20, 0.5, 0, "1 0 0 1 10 20"},
        {PDF_COORDS_BOTTOM_UP, 10, 20, 200, 0, "2 0 0 2 10 20"},
        {PDF_COORDS_BOTTOM_UP, 10, 20, 0, -100, "2 0 0 -2 10 120"},
        {PDF_COORDS_BOTTOM_UP, 10, 20, -100, 100, "-1 0 0 2 110 20"},
        {PDF_COORDS_BOTTOM_UP, 10, 20, -1, 50, "-1 0 0 1 110 20"},
        {PDF_COORDS_TOP_DOWN, 10, 20, 0, 0, "1 0 0 1 10 772"},
        {PDF_COORDS_TOP_DOWN, 10, 20, 50, -50, ".5 0 0 -1 10 822"},
    };
    pdfAppend(pdf);
    for (const auto& c : cases) {
        pdfSetPageCoords(pdf, c.coords);
        // Emptied each time, so that the content begins with the matrix of this placing.
        SetContent("");
        EXPECT_EQ(pdfPlaceTemplate(pdf, handle, c.x, c.y, c.width, c.height), 1);
        EXPECT_THAT(Content(), testing::StartsWith(std::string("q\n") + c.matrix + " cm\n"));
    }
    pdfSetPageCoords(pdf, PDF_COORDS_TOP_DOWN);
    SetContent("");
    pdfPlaceTemplByMatrix(pdf, handle);
    EXPECT_THAT(Content(), testing::StartsWith("q\n1 0 0 1 0 792 cm\n"));

    pdfSetBBox(pdf, PDF_BOX_CROP, 50, 100, 150, 400);
    pdfSetUseVisibleCoords(pdf, 1);
    pdfScaleCoords(pdf, 2, 2);
    SetContent("");
    pdfPlaceTemplByMatrix(pdf, handle);
    // The origin is now the lower left corner of the crop box, 50 100, and the scale of the
    // coordinates goes into the matrix.
    EXPECT_THAT(Content(), testing::StartsWith("q\n2 0 0 2 50 100 cm\n"));
}

TEST_F(TemplatesTest, StandsUprightOnTurnedPages)
{
    for (const int32_t degrees : {0, 90, 180, 270, -90, 450}) {
        for (const bool isVisible : {false, true}) {
            SCOPED_TRACE(testing::Message() << degrees << isVisible);
            const int32_t handle = MakeTemplate(10, 10);
            pdfSetUseVisibleCoords(pdf, isVisible);
            pdfAppend(pdf);
            if (isVisible) pdfSetBBox(pdf, PDF_BOX_CROP, 50, 100, 150, 400);
            // Turning the page first makes sure that the next call sets the orientation anew,
            // whatever it was before.
            pdfSetOrientationEx(pdf, 90);
            EXPECT_EQ(pdfSetOrientationEx(pdf, degrees), 1);
            // Read after the turn, since the picture must have the sides of the turned page.
            const auto width = static_cast<size_t>(pdfGetPageWidth(pdf));
            const auto height = static_cast<size_t>(pdfGetPageHeight(pdf));
            pdfSetPageCoords(pdf, PDF_COORDS_TOP_DOWN);
            pdfPlaceTemplate(pdf, handle, 20, 30, 0, 0);
            pdfSetPageCoords(pdf, PDF_COORDS_BOTTOM_UP);
            // This one lies lower in the picture. Even on the lowest page, 100 high, its top row
            // is 100 - 50 - 10 = 40, below row 30, so FindInk still meets the first template
            // unless one is misplaced.
            pdfPlaceTemplate(pdf, handle, 40, 50, 0, 0);
            pdfEndPage(pdf);
            pdfCloseFile(pdf);
            EXPECT_THAT(FindInk(), ElementsAre(20, 30, width, height));
            Create();
        }
    }
}

TEST_F(TemplatesTest, ShowsOnlyItsCropBoxTurnedAsAViewerShowsIt)
{
    for (const int32_t coords : {PDF_COORDS_BOTTOM_UP, PDF_COORDS_TOP_DOWN}) {
        // The first mark is in the lower left corner of the crop box, the second one outside.
        const int32_t handle = pdfBeginTemplate(pdf, 100, 50);
        SetContent("20 10 10 10 re f 0 0 5 50 re f");
        pdfSetBBox(pdf, PDF_BOX_CROP, 20, 10, 60, 40);
        pdfSetOrientation(pdf, 90);
        pdfEndTemplate(pdf);
        // Both settings would otherwise pass to the page, which is expected to be a plain 595 by
        // 842.
        pdfSetBBox(pdf, PDF_BOX_CROP, 0, 0, 0, 0);
        pdfSetOrientation(pdf, 0);

        pdfSetPageCoords(pdf, coords);
        pdfAppend(pdf);
        // The crop box is 40 by 30 and, turned, 30 by 40, so a width of 60 gives a height of 80.
        // The turn brings its lower left corner to the upper left, where the first mark must
        // appear.
        EXPECT_EQ(pdfPlaceTemplateEx(pdf, handle, 100, 200, 60, 0), 1);
        pdfEndPage(pdf);
        Close();
        const size_t top = coords == PDF_COORDS_TOP_DOWN ? 200 : 842 - 200 - 80;
        EXPECT_THAT(FindInk(), ElementsAre(100, top, 595, 842));
        Create();
    }
}

TEST_F(TemplatesTest, CanBeBegunOnPagesAndInsideEachOther)
{
    pdfAppend(pdf);
    SetContent("% page\n");
    const int32_t outer = pdfBeginTemplate(pdf, 100, 50);
    const int32_t inner = MakeTemplate(10, 10, "% inner");
    EXPECT_EQ(pdfGetTemplHandle(pdf), outer);
    EXPECT_EQ(pdfPlaceTemplate(pdf, inner, 0, 0, 0, 0), 1);
    EXPECT_EQ(pdfPlaceTemplate(pdf, inner, 50, 0, 0, 0), 1);
    // The inner template was placed twice but counts once.
    EXPECT_EQ(pdfGetTemplCount(pdf), 1);
    EXPECT_EQ(pdfPlaceTemplate(pdf, outer, 0, 0, 0, 0), 0) << "it's open";
    EXPECT_EQ(pdfEndTemplate(pdf), 1);
    EXPECT_EQ(pdfGetPageNum(pdf), 1);
    EXPECT_EQ(pdfPlaceTemplate(pdf, outer, 0, 0, 0, 0), 1);

    // Takes an index among the templates of the open page, not a handle; the outer one is the
    // first there.
    EXPECT_EQ(pdfEditTemplate(pdf, 0), 1);
    EXPECT_EQ(pdfGetTemplHandle(pdf), outer);
    EXPECT_EQ(pdfGetTemplWidth(pdf, outer) + pdfGetTemplHeight(pdf, inner), 110);
    EXPECT_EQ(pdfDeleteTemplateEx(pdf, 0), 1) << "the inner one";
    // The outer template is still open and is ended together with the page.
    EXPECT_EQ(pdfEndPage(pdf), 1) << "with the template on it";
    Close();
    EXPECT_EQ(OutputOf(std::string("grep -aoc /Subtype/Form ") + file.Path()), "2\n");
    EXPECT_THAT(file.Bytes(), AllOf(HasSubstr("% page\n"), testing::Not(HasSubstr("% inner"))));
}

TEST_F(TemplatesTest, StandsOnEveryNewPageOnceItIsAnAutoTemplate)
{
    const int32_t handle = MakeTemplate(10, 10);
    EXPECT_EQ(pdfAutoTemplate(pdf, handle, 20, 30, 0, 0), 1);
    // Accepted without effect: the page below has the template at 20 30.
    EXPECT_EQ(pdfAutoTemplate(pdf, handle, 99, 99, 0, 0), 1) << "it has its place already";
    pdfAppend(pdf);
    EXPECT_THAT(Content(), HasSubstr("1 0 0 1 20 30 cm\n"));
    pdfEndPage(pdf);
    pdfClearAutoTemplates(pdf);
    pdfAppend(pdf);
    EXPECT_EQ(Content(), "");
}

TEST_F(TemplatesTest, CanBeHiddenPagesThatHaveNames)
{
    const int32_t handle = MakeTemplate(10, 10);
    pdfAutoTemplate(pdf, handle, 0, 0, 0, 0);
    EXPECT_EQ(pdfBeginPageTemplate(pdf, "", 0), 0);
    EXPECT_EQ(pdfBeginPageTemplate(pdf, "Form", 1), 1);
    EXPECT_EQ(pdfEndTemplate(pdf), 0) << "it's a page";
    EXPECT_EQ(pdfEndPage(pdf), 1);
    // The same name opens the existing hidden page again, so the file holds one template page and
    // the automatic template is drawn on it once.
    EXPECT_EQ(pdfBeginPageTemplate(pdf, "Form", 1), 1);
    EXPECT_EQ(FindMatches(Content(), " Do\n").size(), 1u);
    pdfEndPage(pdf);
    Close();
    EXPECT_EQ(OutputOf(std::string("grep -aoc /Type/Template ") + file.Path()), "1\n");
    EXPECT_THAT(file.Bytes(), HasSubstr("(Form)"));
    // Hidden pages don't count as pages, so closing adds the usual empty one.
    EXPECT_THAT(Widths(), ElementsAre(595));
}

TEST_F(TemplatesTest, SharesTheGroupsOfTransparency)
{
    pdfAppend(pdf);
    pdfSetPageCoords(pdf, PDF_COORDS_TOP_DOWN);
    // Three groups, of which the first two are alike: the file must hold just two group
    // dictionaries.
    for (const int32_t knockout : {0, 0, 1}) {
        const int32_t handle = pdfBeginTransparencyGroup(pdf, 10, 20, 110, 70, 1, knockout, PDF_COLOR_SPACE_CMYK, -1);
        pdfEndTemplate(pdf);
        EXPECT_EQ(pdfPlaceTemplate(pdf, handle, 0, 0, 0, 0), 1);
    }
    pdfEndPage(pdf);
    Close();
    EXPECT_EQ(OutputOf(std::string("grep -ao '/S/Transparency[^>]*' ") + file.Path()),
              "/S/Transparency/CS/DeviceCMYK/I true/K false\n/S/Transparency/CS/DeviceCMYK/I true/K true\n");
    // The corners were given from the top: 842 - 70 = 772 and 842 - 20 = 822.
    EXPECT_THAT(file.Bytes(), HasSubstr("/BBox[10 772 110 822]"));
}

TEST_F(TemplatesTest, AreNeverDrawnInsideThemselves)
{
    const int32_t outer = MakeTemplate(10, 10);
    pdfAppend(pdf);
    const int32_t inner = pdfBeginTemplate(pdf, 10, 10);
    pdfPlaceTemplate(pdf, outer, 0, 0, 0, 0);
    pdfEndTemplate(pdf);
    const int32_t pattern = pdfBeginPattern(pdf, PDF_PATTERN_COLORED, PDF_TILING_CONSTANT_SPACING, 10, 10);
    // The chain is now pattern, inner, outer, so drawing any of them inside outer would lead back
    // to it.
    pdfPlaceTemplByMatrix(pdf, inner);
    pdfEndPattern(pdf);

    pdfEditTemplate2(pdf, outer);
    EXPECT_EQ(pdfPlaceTemplate(pdf, outer, 0, 0, 0, 0), 0);
    EXPECT_EQ(pdfPlaceTemplateEx(pdf, inner, 0, 0, 0, 0), 0);
    EXPECT_EQ(pdfPlaceTemplByMatrix(pdf, inner), 0);
    EXPECT_EQ(pdfApplyPattern(pdf, pattern, PDF_APPLY_FILL, 0), 0);
    pdfEndTemplate(pdf);
    EXPECT_EQ(pdfPlaceTemplate(pdf, outer, 0, 0, 0, 0), 1);

    // Nor when the circle closes between choosing a pattern and painting with it.
    const int32_t last = pdfBeginTemplate(pdf, 10, 10);
    // Allowed, as nothing in the pattern leads to the last template yet. Placing that one in inner
    // closes the circle, and then the rectangle must be refused although its pattern was accepted.
    EXPECT_EQ(pdfApplyPattern(pdf, pattern, PDF_APPLY_FILL, 0), 1);
    pdfEditTemplate2(pdf, inner);
    EXPECT_EQ(pdfPlaceTemplate(pdf, last, 0, 0, 0, 0), 1);
    pdfEndTemplate(pdf);
    EXPECT_EQ(pdfRectangle(pdf, 0, 0, 5, 5, PDF_PAINT_FILL), 0);
    EXPECT_EQ(pdfEndTemplate(pdf), 1);
    EXPECT_THAT(errors, testing::Each(testing::Not(testing::HasSubstr("path"))));
}

TEST_F(TemplatesTest, RefusesWhatWouldLoseDrawing)
{
    const int32_t empty = MakeTemplate(0, 0);
    pdfAppend(pdf);
    const int32_t open = pdfBeginTemplate(pdf, 10, 10);
    const int32_t inner = pdfBeginTemplate(pdf, 10, 10);
    // Both count as open, also the outer one that is hidden below inner.
    for (const int32_t handle : {open, inner}) {
        EXPECT_EQ(pdfEditTemplate2(pdf, handle), 0);
        EXPECT_EQ(pdfDeleteTemplate(pdf, handle), 0);
    }
    EXPECT_LT(pdfDeletePage(pdf, 1), 0);
    EXPECT_EQ(pdfAppend(pdf), 0);
    // Six calls were refused up to here, but one message is all that was reported.
    EXPECT_THAT(errors, ElementsAre("EditTemplate2: Open page detected!"));
    // A template without size can't be scaled to 10 by 10.
    EXPECT_EQ(pdfPlaceTemplate(pdf, empty, 0, 0, 10, 10), 0);
    EXPECT_EQ(pdfPlaceTemplate(pdf, 9, 0, 0, 0, 0), 0);
    EXPECT_EQ(pdfFlushPages(pdf, 0), 1);
    // Closing with a page and two templates open still succeeds and must leave a file without
    // faults.
    EXPECT_EQ(pdfCloseFile(pdf), 1);
    EXPECT_EQ(file.Faults(), "");
    EXPECT_EQ(errors.back(), "CloseFile: Open page detected!");

    // Once a page that uses it is written, a template can't change any more.
    Create();
    const int32_t written = MakeTemplate(10, 10);
    pdfAppend(pdf);
    pdfPlaceTemplate(pdf, written, 0, 0, 0, 0);
    pdfEndPage(pdf);
    EXPECT_EQ(pdfFlushPages(pdf, 0), 1);
    EXPECT_EQ(pdfEditTemplate2(pdf, written), 0);
    AddPage(101);
    pdfEditPage(pdf, 2);
    // Using a written template on further pages is still fine; only its content is fixed.
    EXPECT_EQ(pdfPlaceTemplate(pdf, written, 0, 0, 0, 0), 1);
    pdfEndPage(pdf);
    Close();
}
