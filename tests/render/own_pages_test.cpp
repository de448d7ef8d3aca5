/*
 * Draws pages through the library's own calls, renders them in gray into memory and measures how
 * much black they hold. The fixture owns the pixels and one rasterizer over them; Ink() fills that
 * buffer from the last page, so a measurement belongs to the page drawn just before it. The last
 * test also writes image files and looks at their header bytes.
 */
#include "tests/font_files.h"
#include "tests/pages_test.h"

#include <filesystem>
#include <numeric>

using testing::HasSubstr;

namespace {

// Pages that the library has drawn itself.
struct OwnPages : PagesTest {
    static constexpr int32_t kSize = 100;

    OwnPages()
    {
        pdfSetPageWidth(pdf, kSize);
        pdfSetPageHeight(pdf, kSize);
    }
    ~OwnPages() override { rasDeleteRasterizer(&rasterizer); }

    // Of the last page, in black pixels.
    double Ink()
    {
        TRasterParams params{.StructSize = sizeof params, .FitMode = PDF_FIT_FRAME, .FillBackground = 1};
        EXPECT_EQ(pdfRenderPage(pdf, pdfGetPageObject(pdf, pdfGetPageCount(pdf)), rasterizer, &params), 1);
        // White counts 255 and black 0, so the sum divided by 255 is the white area: a page half
        // black gives 10,000 - 5,000 = 5,000.
        return kSize * kSize - std::accumulate(pixels.begin(), pixels.end(), 0.0) / 255;
    }

    // Declared before the rasterizer, whose initializer takes the address of the data; the vector
    // must keep its size from then on.
    std::vector<uint8_t> pixels = std::vector<uint8_t>(kSize * kSize);
    IRasterizer* rasterizer = rasCreateRasterizer(pdf, nullptr, pixels.data(), kSize, kSize, kSize, PDF_PIXEL_GRAY);
};

std::string TakeFile(const std::string& path)
{
    const DOCDRV::Bytes bytes = DOCDRV::ReadFile(path);
    std::filesystem::remove(path);
    return {bytes.begin(), bytes.end()};
}

} // namespace

TEST_F(OwnPages, ShowTextInEveryModeWithEveryKindOfFont)
{
    for (const std::string& font :
         {kDejaVuSans, kURWOpenType + "NimbusSans-Regular.otf", kURWType1 + "NimbusRoman-Regular.t1"}) {
        const auto ink = [&](int32_t mode, bool coversPage = false) {
            pdfAppend(pdf);
            EXPECT_GE(pdfLoadFontExA(pdf, font.c_str(), 0, 0, 60, 1, PDF_CP_1252), 0);
            pdfSetLineWidth(pdf, 2);
            pdfSetTextDrawMode(pdf, mode);
            pdfWriteTextA(pdf, 5, 20, "Ho");
            pdfEndPage(pdf);
            if (coversPage) {
                pdfEditPage(pdf, pdfGetPageCount(pdf));
                std::string content = Content();
                // The offset of 2 lands right behind the last ET, where the clip made by the text
                // is in force, so the rectangle shows only inside the letters.
                SetContent(content.insert(content.rfind("ET\n") + 2, " 0 0 100 100 re f "));
                pdfEndPage(pdf);
            }
            return Ink();
        };
        const double filled = ink(PDF_TEXT_MODE_FILL), stroked = ink(PDF_TEXT_MODE_STROKE);
        EXPECT_GT(filled, 400) << font;
        // Half of a stroke lies inside the outline, on the fill: 1000 filled and 400 stroked give
        // 1200, give or take 20.
        EXPECT_NEAR(ink(PDF_TEXT_MODE_FILL_STROKE), filled + stroked / 2, 0.05 * stroked) << font;
        EXPECT_EQ(ink(PDF_TEXT_MODE_INVISIBLE), 0) << font;
        // Modes 4 to 7 paint as 0 to 3 do and clip in addition, so 4 less gives the mode with the
        // same ink.
        for (int32_t mode = PDF_TEXT_MODE_FILL_CLIP; mode <= PDF_TEXT_MODE_CLIP; ++mode)
            EXPECT_EQ(ink(mode), ink(mode - 4)) << font;
        EXPECT_NEAR(ink(PDF_TEXT_MODE_CLIP, true), filled, 0.02 * filled) << font;
    }
}

TEST_F(OwnPages, ShowTheirLastTextWhileTheyAreOpen)
{
    pdfAppend(pdf);
    pdfSetFontA(pdf, "Helvetica", PDF_FONT_STYLE_REGULAR, 40, 0, PDF_CP_1252);
    pdfWriteTextA(pdf, 5, 20, "Ho");
    const double open = Ink();
    EXPECT_GT(open, 100);
    pdfEndPage(pdf);
    EXPECT_EQ(Ink(), open);
}

TEST_F(OwnPages, BecomeImageFiles)
{
    AddPage(100);
    AddPage(50);
    const std::string base = file.Path();
    const TColorProfiles profiles{};
    pdfInitColorManagement(pdf, &profiles, PDF_COLOR_SPACE_RGB, 0);
    ASSERT_EQ(pdfRenderPDFFileA(pdf, (base + ".png").c_str(), PDF_IMAGE_FILE_PNG, PDF_PIXEL_BGRA, 144, nullptr), 1);
    const std::string first = TakeFile(base + "-1.png"), second = TakeFile(base + "-2.png");
    // PNG stores width and height as big-endian 32-bit numbers: 100 points at 144 dpi are 200
    // pixels, 0xC8. The length of 12 is given because the literal holds zero bytes.
    EXPECT_THAT(first, HasSubstr(std::string("IHDR\0\0\0\xC8\0\0\0\xC8", 12)));
    EXPECT_THAT(second, HasSubstr(std::string("IHDR\0\0\0\x64\0\0\0\xC8", 12)));
    EXPECT_THAT(first, HasSubstr("iCCP"));

    Ink();
    uint32_t size = 0;
    EXPECT_EQ(pdfAddRasImage(pdf, rasterizer, PDF_FILTER_FLATE), 0) << "no image file is open";
    pdfCreateImageA(pdf, nullptr, PDF_IMAGE_FILE_BMP);
    EXPECT_EQ(pdfAddRasImage(pdf, rasterizer, PDF_FILTER_FAX_G4), 1);
    pdfCloseImage(pdf);
    // The 14-byte file header and 14 bytes of the info header come before this field of a BMP.
    EXPECT_EQ(pdfGetImageBuffer(pdf, &size)[28], 1) << "bits of a pixel";

    EXPECT_EQ(pdfRenderPageToImageA(pdf, 3, base.c_str(), PDF_IMAGE_FILE_PNG, PDF_PIXEL_RGB, 72, nullptr), 0);
    EXPECT_EQ(pdfRenderPageToImageA(pdf, 1, base.c_str(), PDF_IMAGE_FILE_PNG, PDF_PIXEL_RGB, 1'000'000, nullptr), 0);
    Close();
}
