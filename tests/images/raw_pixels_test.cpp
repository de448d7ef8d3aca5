#include "core/errors/error.h"
#include "tests/images/images_test.h"
#include "tests/picture.h"

using namespace DOCDRV;
using testing::ContainsRegex;
using testing::HasSubstr;

namespace {

struct RawPixels : ImagesTest {
    void PaintGreenBelow()
    {
        pdfSetFillColor(pdf, 0x00FF00);
        pdfRectangle(pdf, 0, 0, 595, 50, PDF_PAINT_FILL);
    }
    int32_t InsertBitmap(const Bytes& memory, int32_t bits, int32_t flags, int32_t width, int32_t height = 1)
    {
        return pdfInsertRawImage(pdf, memory.data(), bits, flags, width, height, NextX(), 0, 50, 50);
    }
    // The left and the right half of each image.
    std::vector<TPixel> Halves()
    {
        Finish();
        const Picture page(file);
        std::vector<TPixel> halves;
        for (int i = 0; i < count; ++i)
            halves.insert(halves.end(), {page.At(50 * i + 2, 20), page.At(50 * i + 47, 20)});
        return halves;
    }
};

// For these pixels the palette would be learnt with 254 for white.
TEST_F(RawPixels, KeepTheirTransparentColorWhenTheyAreReduced)
{
    uint32_t state = 20;
    const auto random = [&] { return (state = state * 1103515245 + 12345) >> 16; };
    Bytes memory(768, 255);
    for (size_t i = 0; i < 765; ++i) memory[i] = static_cast<uint8_t>(random());
    random();
    for (int y = 0; y < 64; ++y) {
        for (int x = 0; x < 64; ++x) memory.push_back(x < 5 && y < 32 ? 255 : static_cast<uint8_t>(random() % 255));
    }
    pdfSetUseTransparency(pdf, 1);
    pdfSetSaveNewImageFormat(pdf, 1);
    pdfSetResolution(pdf, 72);
    const int32_t image = pdfInsertRawImage(pdf, memory.data(), 8, 256 | PDF_RAW_IMAGE_RGB | PDF_RAW_IMAGE_BYTE_ALIGNED,
                                            64, -64, 0, 0, 32, 32);
    TImageObjRecord record;
    EXPECT_EQ(pdfGetImageObj(pdf, image, 0, &record), 1);
    EXPECT_EQ(record.ColorCount, 256);
    EXPECT_NE(record.ColorKeyPairs, nullptr);
}

} // namespace

TEST_F(RawPixels, ComeInEitherOrderOfRowsAndSamples)
{
    PaintGreenBelow();
    const Bytes rows{255, 0, 0, 255, 9, 9, 255, 0, 0, 0}; // opaque below, with a gap between the rows
    TRawImageRecord image = Raw(rows, 1, 4, PDF_COLOR_SPACE_RGB);
    image.Height = 2;
    image.ScanLineLength = -6;
    image.HasAlpha = 1;
    EXPECT_EQ(Insert(image), 0);
    image.BGROrder = 1;
    EXPECT_EQ(Insert(image), 2);
    Finish();
    const Picture page(file);
    EXPECT_EQ(page.At(20, 2), kRed);
    EXPECT_EQ(page.At(70, 2), kBlue);
    EXPECT_EQ(page.At(20, 47), kGreen);
}

TEST_F(RawPixels, OfBitmapsHaveEveryDepth)
{
    PaintGreenBelow();
    InsertBitmap({255, 0, 0, 9, 0, 0, 255, 9, 0x10, 0, 0, 0}, 4, 2, 2);
    InsertBitmap({255, 0, 0, 0, 0, 255, 0, 1}, 8, 2 | PDF_RAW_IMAGE_RGB | PDF_RAW_IMAGE_BYTE_ALIGNED, 2);
    InsertBitmap({0, 0x7C, 0x1F, 0}, 16, 0, 2);
    InsertBitmap({0, 0, 255, 255, 0, 0, 0, 0}, 24, 0, -2);
    InsertBitmap({0, 0, 255, 255, 255, 0, 0, 0}, 32, 0, 2, -1);
    InsertBitmap({0, 255, 255, 0, 0, 0, 255, 255}, 32, PDF_RAW_IMAGE_CMYK, 2); // black comes first
    EXPECT_EQ(Halves(),
              (std::vector<TPixel>{
                  kRed, kBlue, kRed, kBlue, {248, 0, 0}, {0, 0, 248}, kRed, kBlue, kRed, kGreen, kRed, kBlue}));
}

TEST_F(RawPixels, FitTheirColorSpace)
{
    pdfSetCompressionFilter(pdf, PDF_FILTER_JPEG);
    const Bytes colors{255, 0, 0, 0, 0, 255}, indexes{1, 0}, bit{0x40}, deep{255, 0, 0, 255}, tints{0x0F};
    const int32_t palette = pdfCreateIndexedColorSpace(pdf, PDF_COLOR_SPACE_RGB, -1, colors.data(), 2);
    Insert(Raw(indexes, 2, 1, PDF_COLOR_SPACE_INDEXED, palette));
    Insert(Raw(tints, 2, 1, PDF_COLOR_SPACE_SEPARATION, RedInk(), 4));
    EXPECT_EQ(tints, Bytes{0x0F});
    TRawImageRecord inverted = Raw(bit, 2, 1, PDF_COLOR_SPACE_GRAY, -1, 1);
    inverted.MinIsWhite = 1;
    Insert(inverted);
    pdfSetCompressionFilter(pdf, PDF_FILTER_FLATE);
    Insert(Raw(deep, 2, 1, PDF_COLOR_SPACE_GRAY, -1, 16));
    EXPECT_EQ(Halves(), (std::vector{kBlue, kRed, kRed, kWhite, kWhite, kBlack, kWhite, kBlack}));
}

TEST_F(RawPixels, AreRefusedWhenTheirDescriptionIsWrong)
{
    const Bytes row(6);
    const std::pair<void (*)(TRawImageRecord&), int32_t> cases[] = {
        {[](auto& image) { image.BufSize = 5; }, Error::BufferTooShort},
        {[](auto& image) { image.Height = 3, image.ScanLineLength = INT32_MIN; }, Error::BufferTooShort},
        {[](auto& image) { image.ScanLineLength = -5; }, Error::ScanlineTooShort},
        {[](auto& image) { image.Width = 0x55555556; }, Error::InvalidValue},
        {[](auto& image) { image.BitsPerComponent = 12; }, Error::InvalidBitsPerPixel},
        {[](auto& image) { image.BitsPerComponent = 4; }, Error::InvalidBaseColorSpace},
        {[](auto& image) { image.NumComponents = 33; }, Error::UnsupportedColorDepth},
        {[](auto& image) { image.ColorSpace = PDF_COLOR_SPACE_CMYK; }, Error::WrongComponentCount},
        {[](auto& image) { image.ColorSpace = PDF_COLOR_SPACE_LAB; }, Error::InvalidHandle},
    };
    for (const auto& [change, failure] : cases) {
        TRawImageRecord image = Raw(row, 2, 3, PDF_COLOR_SPACE_RGB);
        change(image);
        EXPECT_EQ(Insert(image), failure) << count;
    }
    EXPECT_EQ(InsertBitmap(row, 8, 257, 1), Error::WrongColorCount);
    EXPECT_EQ(InsertBitmap(row, 24, PDF_RAW_IMAGE_CMYK, 1), Error::WrongColorCount);
    EXPECT_EQ(InsertBitmap(row, 32, 0, INT32_MIN), Error::InvalidValue);
    EXPECT_EQ(pdfGetImageObjCount(pdf), 0);
}

TEST_F(RawPixels, HaveATransparentColorAtFirst)
{
    PaintGreenBelow();
    pdfSetUseTransparency(pdf, 1);
    pdfSetFillColor(pdf, 0xFF0000);
    InsertBitmap({0x40, 0, 0, 0}, 1, 0, 2); // a stencil
    InsertBitmap({0, 0, 255, 252, 253, 255, 0, 0}, 24, 0, 2);
    InsertBitmap({0x0F, 0, 0, 0}, 4, 0, 2);
    InsertBitmap({0, 0, 255, 0, 255, 255, 255, 0, 0, 1, 0, 0}, 8, 2, 2);
    pdfSetFillColorSpace(pdf, PDF_COLOR_SPACE_CMYK);
    pdfSetTransparentColor(pdf, 0xFD000000);
    InsertBitmap({0, 0, 0, 0, 255, 0, 0, 0}, 32, PDF_RAW_IMAGE_CMYK | PDF_RAW_IMAGE_RGB, 2);
    EXPECT_EQ(Halves(), (std::vector{kBlue, kGreen, kRed, kGreen, kBlack, kGreen, kRed, kGreen, kWhite, kGreen}));
    EXPECT_THAT(file.Bytes(), HasSubstr("/Mask[253 255 0 3 0 3 0 3]"));
}

TEST_F(RawPixels, LeaveOutTheColorThatWasChosenTheFirstTime)
{
    PaintGreenBelow();
    pdfSetUseTransparency(pdf, 1);
    pdfSetFillColor(pdf, 0xFF0000);
    const TPixel gray{99, 99, 99};
    InsertBitmap({0, 255, 0, 0}, 8, 0, 2);
    pdfSetTransparentColor(pdf, 0);
    InsertBitmap({0, 255, 0, 0}, 8, 0, 2);
    InsertBitmap({99, 0, 0, 0}, 8, 0, 2);
    InsertBitmap({0x40, 0, 0, 0}, 1, 0, 2); // a stencil all the same
    pdfSetTransparentColor(pdf, 0x0000FF);
    InsertBitmap({99, 255, 0, 0}, 8, 0, 2);
    pdfSetFillColorSpace(pdf, PDF_COLOR_SPACE_CMYK);
    pdfSetTransparentColor(pdf, 0); // no ink
    InsertBitmap({255, 99, 0, 0}, 8, 0, 2);
    EXPECT_EQ(Halves(),
              (std::vector{kBlack, kGreen, kBlack, kGreen, gray, kGreen, kBlue, kGreen, gray, kGreen, kGreen, gray}));
}

TEST_F(RawPixels, OfOneBitKeepTheColorsOfTheirPalette)
{
    pdfSetUseTransparency(pdf, 1);
    const Bytes colors{255, 0, 0, 0, 0, 255}, bits{0x40};
    const int32_t palette = pdfCreateIndexedColorSpace(pdf, PDF_COLOR_SPACE_RGB, -1, colors.data(), 2);
    Insert(Raw(bits, 2, 1, PDF_COLOR_SPACE_INDEXED, palette, 1));
    EXPECT_EQ(Halves(), (std::vector{kRed, kBlue}));
}

TEST_F(RawPixels, GetAMaskWithoutThoseThatAreInsertedLater)
{
    PaintGreenBelow();
    const Bytes red{255, 0, 0, 255, 0, 0}, left{255, 0}, right{0, 255};
    const TRawImageRecord icon = Raw(red, 2, 3, PDF_COLOR_SPACE_RGB);
    for (const Bytes& mask : {left, right}) pdfAddMaskImage(pdf, Insert(icon), mask.data(), 2, 2, 8, 2, 1);
    EXPECT_EQ(Insert(icon), Insert(icon));
    const int32_t ranges[] = {255, 255, 0, 0, 0, 0};
    pdfSetColorMask(pdf, Insert(icon), ranges, 6);
    Insert(icon);
    EXPECT_EQ(Halves(),
              (std::vector{kRed, kGreen, kGreen, kRed, kGreen, kGreen, kGreen, kGreen, kGreen, kGreen, kRed, kRed}));
}

TEST_F(RawPixels, WithTheSameMaskGetAnotherOneByTheirHandles)
{
    PaintGreenBelow();
    const Bytes red{255, 0, 0, 255, 0, 0}, left{255, 0}, right{0, 255};
    const TRawImageRecord icon = Raw(red, 2, 3, PDF_COLOR_SPACE_RGB);
    const int32_t first = Insert(icon);
    pdfAddMaskImage(pdf, first, left.data(), 2, 2, 8, 2, 1);
    const int32_t second = Insert(icon);
    for (const Bytes& mask : {left, right}) pdfAddMaskImage(pdf, second, mask.data(), 2, 2, 8, 2, 1);
    EXPECT_EQ(Halves(), (std::vector{kRed, kGreen, kGreen, kRed}));
}

TEST_F(RawPixels, WithEqualMasksOnManyPagesAreStoredOnce)
{
    const Bytes red{255, 0, 0, 255, 0, 0}, blue{0, 0, 255}, left{255, 0}, right{0, 255};
    const TRawImageRecord logo = Raw(red, 2, 3, PDF_COLOR_SPACE_RGB), seal = Raw(blue, 1, 3, PDF_COLOR_SPACE_RGB);
    for (const bool writesEarly : {false, true}) {
        Insert(writesEarly ? seal : logo);
        double zoom = 1;
        for (const Bytes& mask : {left, left, right, left}) {
            pdfEndPage(pdf);
            if (writesEarly) pdfFlushPages(pdf, PDF_FLUSH_IMAGES);
            pdfAppend(pdf);
            zoom += 0.001;
            pdfScaleCoords(pdf, zoom, zoom);
            const int32_t masked = Insert(logo);
            Insert(seal);
            pdfAddMaskImage(pdf, masked, mask.data(), 2, 2, 8, 2, 1);
        }
        Finish();
        size_t images = 0;
        const std::string bytes = file.Bytes(), image = "/Subtype/Image";
        for (size_t at = bytes.find(image); at != std::string::npos; at = bytes.find(image, at + 1)) ++images;
        EXPECT_EQ(images, writesEarly ? 5 : 6) << "the seal, two logos with their masks, and one without";
        Create();
        pdfAppend(pdf);
    }
}

TEST_F(RawPixels, TakeMasksLater)
{
    PaintGreenBelow();
    const Bytes redAndBlue{255, 0, 0, 0, 0, 255}, levels{255, 0}, bits{0x40};
    for (int32_t size = 50; size > 46; --size) {
        const TRawImageRecord image = Raw(redAndBlue, 2, 3, PDF_COLOR_SPACE_RGB);
        pdfInsertRawImageEx(pdf, NextX(), 0, 50, size, &image);
    }
    const int32_t red[] = {250, 255, 0, 0, 0, 0};
    EXPECT_EQ(pdfAddMaskImage(pdf, 0, levels.data(), 2, 2, 8, 2, 1), 1);
    EXPECT_EQ(pdfAddMaskImage(pdf, 1, bits.data(), 1, 1, 1, 2, 1), 1);
    for (const int32_t image : {2, 3}) EXPECT_EQ(pdfSetColorMask(pdf, image, red, 6), 1);
    EXPECT_EQ(pdfSetColorMask(pdf, 3, nullptr, 0), 1);

    EXPECT_EQ(pdfAddMaskImage(pdf, 3, levels.data(), 2, 2, 8, 2, 2), 0);
    EXPECT_EQ(pdfAddMaskImage(pdf, -1, levels.data(), 2, 2, 8, 2, 1), 0);
    EXPECT_THAT(errors, testing::IsEmpty());
    EXPECT_EQ(pdfSetColorMask(pdf, 3, red, 4), 0);
    EXPECT_EQ(Halves(), (std::vector{kRed, kGreen, kGreen, kBlue, kGreen, kBlue, kRed, kBlue}));
}
