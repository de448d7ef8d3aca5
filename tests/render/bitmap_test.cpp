#include "tests/render/test_page.h"

#include <chrono>
#include <gmock/gmock.h>
#include <thread>

using testing::HasSubstr;
using TColor = TRendering::TColor;

namespace {

// A little of everything.
const TTestPage kMixed{
    "q 10 10 m 95 20 l 50 97 l W n /S sh Q /Pattern cs /P scn 60 5 30 30 re f 0 .5 0 RG [4 2] 0 d 5 90 m 40 10 60 120 "
    "95 40 c S "
    "q /A gs /G Do Q q 31 9 -9 22 15 55 cm BI/W 2/H 2/BPC 8/CS/G ID 0Ez! EI Q 0 g BT/F 14 Tf 8 40 Td(Quay)Tj ET",
    "/Font<</F<</Type/Font/Subtype/Type1/BaseFont/Times-Roman>>>>/XObject<</G 5 0 R>>/Pattern<</P 6 0 R>>"
    "/ExtGState<</A<</ca .6/BM/Multiply>>>>/Shading<</S<</ShadingType 2/ColorSpace/DeviceRGB/Coords[0 0 90 60]"
    "/Function<</FunctionType 2/N 1/Domain[0 1]/C0[1 .2 0]/C1[0 .6 1]>>>>>>",
    {FormObject("/Group<</S/Transparency>>", "1 1 0 rg 20.5 30.5 60 30 re f"),
     StreamOf("0 0 1 rg 1 1 3 3 re f",
              "/PatternType 1/PaintType 1/TilingType 1/BBox[0 0 5.3 5.3]/XStep 5.3/YStep 5.3/Resources<<>>")}};

} // namespace

TEST(RenderedPixels, AreExact)
{
    const TRendering square = Render({"1 0 0 rg 10 20 30 40 re f"});
    for (int y = 0; y < 100; ++y) {
        for (int x = 0; x < 100; ++x) {
            const int others = x >= 10 && x < 40 && y >= 40 && y < 80 ? 0 : 255;
            ASSERT_EQ(square.At(x, y), (TColor{255, others, others})) << x << " " << y;
        }
    }
    const std::string states = "/ExtGState<</H<</ca .5>>/M<</BM/Multiply>>>>";
    EXPECT_EQ(Render({"/H gs 0 0 100 100 re f", states}).At(5, 5), (TColor{127, 127, 127}));
    EXPECT_EQ(Render({"1 1 0 rg 0 0 100 100 re f /M gs 0 1 1 rg 0 0 100 100 re f", states}).At(5, 5),
              (TColor{0, 255, 0}));
}

TEST(RenderedPixels, AreAlikeInAllFormats)
{
    ImportedPage page(kMixed, 2);
    const TRendering rgb = page.Render();
    EXPECT_LT(rgb.Unlike(page.ByMuPDF()), 0.02);
    for (int32_t format = PDF_PIXEL_BGR; format <= PDF_PIXEL_ABGR; ++format) {
        const TRendering other = page.Render(format);
        for (size_t i = 0; i < rgb.Pixels.size(); ++i)
            ASSERT_NEAR(other.Pixels[i], rgb.Pixels[i], 2) << format << " at " << i;
    }
    const double gray = page.Render(PDF_PIXEL_GRAY).Ink();
    EXPECT_NEAR(gray, rgb.Ink(), 0.15 * gray);
    EXPECT_NEAR(page.Render(PDF_PIXEL_BILEVEL).Ink(), gray, 0.1 * gray);
}

TEST(RenderedPixels, AreTheSameInPartsOfAWindowUpsideDown)
{
    ImportedPage page(kMixed, 2);
    const TRendering whole = page.Render();
    constexpr int32_t kMargin = 5, kRow = 600 + 2 * kMargin;
    std::vector<uint8_t> memory(kRow * 200, 77);
    IRasterizer* rasterizer = rasCreateRasterizer(page.Pdf, nullptr, &memory[kMargin], 200, 200, -kRow, PDF_PIXEL_RGB);
    for (int32_t y = -10; y < 200; y += 37) {
        for (int32_t x = -10; x < 200; x += 83) {
            page.Params.ClipRect = {x, y, x + 82, y + 36};
            ASSERT_EQ(pdfRenderPage(page.Pdf, page.Page, rasterizer, &page.Params), 1);
        }
    }
    rasDeleteRasterizer(&rasterizer);
    EXPECT_EQ(rasterizer, nullptr);
    for (int32_t y = 0; y < 200; ++y) {
        for (int32_t i = -kMargin; i < 600 + kMargin; ++i)
            ASSERT_EQ(memory[(199 - y) * kRow + kMargin + i], i >= 0 && i < 600 ? whole.Pixels[y * 600 + i] : 77)
                << i / 3 << " " << y;
    }
}

TEST(RenderedPage, BlendsWithWhatTheHostHasPaintedAndTakesItsWhiteForBarePaper)
{
    ImportedPage page({"/S gs 1 0 0 rg 0 0 100 100 re f", "/ExtGState<</S<</BM/Screen>>>>"});
    for (const int32_t format : {PDF_PIXEL_RGB, PDF_PIXEL_RGBA}) {
        const int32_t size = format == PDF_PIXEL_RGB ? 3 : 4;
        std::vector<uint8_t> bitmap(100 * 100 * size, 255);
        bitmap[size] = bitmap[size + 1] = 0; // a blue pixel beside the white ones
        IRasterizer* rasterizer = rasCreateRasterizer(page.Pdf, nullptr, bitmap.data(), 100, 100, 100 * size, format);
        page.Params.FillBackground = 0;
        EXPECT_EQ(pdfRenderPage(page.Pdf, page.Page, rasterizer, &page.Params), 1);
        rasDeleteRasterizer(&rasterizer);
        EXPECT_EQ(TColor({bitmap[0], bitmap[1], bitmap[2]}), TColor({255, 0, 0})) << format;
        EXPECT_EQ(TColor({bitmap[size], bitmap[size + 1], bitmap[size + 2]}), TColor({255, 0, 255})) << format;
    }
}

TEST(RenderedPage, FillsItsSizeInEveryWayOfFitting)
{
    ImportedPage page({"0 0 200 200 re f 1 0 0 rg 0 0 30 30 re f",
                       "",
                       {},
                       "/MediaBox[0 0 200 200]/CropBox[10 10 110.6 60.6]/Rotate 90"});
    const struct {
        int32_t Fit, Flags;
        bool IsRedLeft, IsRedOnTop;
    } kCases[] = {{PDF_FIT_SCALE, 0, true, true},
                  {PDF_FIT_WIDTH, PDF_RENDER_ROTATE_90, true, false},
                  {PDF_FIT_HEIGHT, PDF_RENDER_ROTATE_180, false, false},
                  {PDF_FIT_FRAME, PDF_RENDER_MEDIA_BOX | PDF_RENDER_ROTATE_270, false, true}};
    for (const auto& [fit, flags, isLeft, isOnTop] : kCases) {
        rasCalcPagePixelSize(page.Page, fit, 1, 77, 93, flags, &page.Width, &page.Height);
        page.Params.FitMode = fit;
        page.Params.Flags = flags;
        const TRendering picture = page.Render();
        const int32_t x = isLeft ? 0 : page.Width - 1, y = isOnTop ? 0 : page.Height - 1;
        EXPECT_EQ(picture.At(x, y), (TColor{255, 0, 0})) << fit;
        EXPECT_EQ(picture.At(page.Width - 1 - x, page.Height - 1 - y), (TColor{0, 0, 0})) << fit;
    }

    page.Params = {.StructSize = sizeof page.Params,
                   .FitMode = PDF_FIT_SCALE,
                   .FillBackground = 1,
                   .Matrix = {1, 0, 0, 1, 9, 0},
                   .DrawMargin = 1,
                   .MarginColor = 0xFF0000};
    EXPECT_EQ(page.Render().At(8, 0), (TColor{0, 0, 255}));
}

TEST(Rasterizer, RefusesWhatIsNoBitmap)
{
    ImportedPage page({});
    uint8_t pixels[400];
    EXPECT_EQ(rasCreateRasterizer(page.Pdf, nullptr, pixels, 10, 10, 29, PDF_PIXEL_RGB), nullptr);
    EXPECT_EQ(rasCreateRasterizer(page.Pdf, nullptr, pixels, 10, 10, 20, PDF_PIXEL_GRAY_ALPHA), nullptr);
    EXPECT_EQ(rasCreateRasterizerEx(page.Pdf, pixels, 10, 10, PDF_PIXEL_RGB), nullptr);
    EXPECT_EQ(
        page.Log(),
        "Scanline length is too short for the specified pixel format!\nUnknown error code\nPointer cannot be NULL!\n");

    IRasterizer* rasterizer = rasCreateRasterizer(page.Pdf, nullptr, pixels, 10, 10, -30, PDF_PIXEL_RGB);
    EXPECT_EQ(rasAttachImageBuffer(rasterizer, nullptr, pixels, 11, 10, 32), 0);
    EXPECT_EQ(rasAttachImageBuffer(rasterizer, nullptr, pixels, 0x55555556, 1, 2), 0);
    EXPECT_EQ(rasAttachImageBuffer(rasterizer, nullptr, pixels, 10, 0, 30), 0);
    EXPECT_EQ(rasResizeBitmap(rasterizer, nullptr, 5, 5), 0);
    EXPECT_THAT(page.Log(), HasSubstr("This function is supported on Windows only!"));
    EXPECT_EQ(pdfRenderPage(page.Pdf, page.Page, rasterizer, &page.Params), 1) << "the bitmap that it had";
    page.Params.StructSize = 0;
    EXPECT_EQ(pdfRenderPage(page.Pdf, page.Page, rasterizer, &page.Params), 0);
    rasDeleteRasterizer(&rasterizer);
}

TEST(Rasterizer, IsAbortedFromAnotherThreadAndThenRendersAgain)
{
    std::string groups;
    for (int i = 0; i < 100000; ++i) groups += "/G Do ";
    ImportedPage heavy(
        {groups, "/XObject<</G 5 0 R>>", {FormObject("/Group<</S/Transparency/I true>>", "0 0 100 100 re f")}}, 4);
    ImportedPage light(kMixed, 4);
    TRendering picture{400, 400, std::vector<uint8_t>(400 * 1200)};
    IRasterizer* rasterizer =
        rasCreateRasterizer(heavy.Pdf, nullptr, picture.Pixels.data(), 400, 400, 1200, PDF_PIXEL_RGB);
    {
        const std::jthread other([&](std::stop_token token) {
            for (; !token.stop_requested(); rasAbort(rasterizer))
                std::this_thread::sleep_for(std::chrono::milliseconds(20));
        });
        EXPECT_EQ(pdfRenderPage(heavy.Pdf, heavy.Page, rasterizer, &heavy.Params), 0);
    }
    EXPECT_EQ(pdfRenderPage(light.Pdf, light.Page, rasterizer, &light.Params), 1);
    rasDeleteRasterizer(&rasterizer);
    EXPECT_TRUE(picture == light.Render());
}

TEST(Rasterizer, ReportsAllThatItPaintsAndCountsIt)
{
    struct THost {
        ImportedPage Page{kMixed};
        std::vector<TPixelRect> Areas;
    } host;
    TRasterParams& params = host.Page.Params;
    params.Flags = PDF_RENDER_NO_FIRST_UPDATE;
    params.UpdateThreshold = 1;
    params.UserData = &host;
    params.OnUpdate = [](void* data, const TPixelRect* area) {
        auto& self = *static_cast<THost*>(data);
        self.Areas.push_back(*area);
        EXPECT_LT(pdfDeletePage(self.Page.Pdf, 1), 0);
        return 0;
    };
    const TRendering picture = host.Page.Render();
    EXPECT_GT(host.Areas.size(), 2u);
    for (int y = 0; y < 100; ++y) {
        for (int x = 0; x < 100; ++x) {
            const auto holds = [&](const TPixelRect& area) {
                return area.x1 <= x && x <= area.x2 && area.y1 <= y && y <= area.y2;
            };
            ASSERT_TRUE(picture.At(x, y) == (TColor{255, 255, 255}) || std::ranges::any_of(host.Areas, holds));
        }
    }
    EXPECT_THAT(
        (std::array{params.RectangleCount, params.LineCount, params.CurveCount, params.ImageCount, params.GlyphCount,
                    params.TextCount, params.ShadingCount, params.PatternCount, params.ClipCount}),
        testing::ElementsAre(12, 2, 1, 1, 4, 1, 1, 1, 1));
}

TEST(RenderedPage, LeavesAnnotationsUprightThatDontTurnWithIt)
{
    const TRendering picture =
        Render({"",
                "",
                {FormObject("", "0 50 100 50 re f")}, // the upper half
                "/MediaBox[0 0 100 100]/Rotate 90/Annots[<</Subtype/Text/F 28/Rect[10 10 30 50]/AP<</N 5 0 R>>>>]"});
    EXPECT_EQ(picture.At(51, 11), (TColor{0, 0, 0}));
    EXPECT_EQ(picture.At(68, 28), (TColor{0, 0, 0}));
    EXPECT_DOUBLE_EQ(picture.Ink(), 400);
}

TEST(RenderedPage, ShowsTheAnnotationsThatAViewerShows)
{
    const auto annot = [](const std::string& entries) {
        return "<</Type/Annot/Subtype/Stamp" + entries + "/AP<</N<</On 5 0 R>>>>>>";
    };
    ImportedPage page({"0 0 1 1 re W n 1 0 0 rg",
                       "",
                       {FormObject("/Matrix[0 1 -1 0 0 0]", "0 0 100 50 re f")},
                       "/MediaBox[0 0 100 100]/Annots[" + annot("/Rect[10 10 30 20]/AS/On") +
                           annot("/Rect[50 50 70 70]/AS/On/F 32") + annot("/Rect[50 50 70 70]/AS/Off") + "]"});
    const TRendering picture = page.Render();
    EXPECT_EQ(picture.At(25, 85), (TColor{0, 0, 0}));
    EXPECT_DOUBLE_EQ(picture.Ink(), 100);
    EXPECT_EQ(page.Params.AnnotCount, 1);
}
