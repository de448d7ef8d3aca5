#include "core/codecs/flate.h"
#include "pdf/color/colors.h"
#include "pdf/color/indexed_color_space.h"
#include "pdf/color/pattern_color_space.h"
#include "pdf/images/image_conversion.h"
#include "pdf/images/image_sampling.h"
#include "pdf/images/images.h"
#include "tests/images/images_test.h"
#include "tests/picture.h"

using namespace Corvane;
using namespace DOCDRV;
using testing::HasSubstr;

namespace {

constexpr int32_t kDecoded = PDF_PARSE_DECOMPRESS_ALL_IMAGES;
constexpr int32_t kAsRGB = kDecoded | PDF_IMAGE_TO_RGB;

struct ReadImages : ImagesTest {
    CPDFCore& core = static_cast<CPDFCore&>(*pdf);
    CPDFColors& colors = core.In<CPDFColors>();

    // A row of two pixels, such as only a file brings.
    CPDFImage& Add(Bytes data, uint32_t bits, IPDFColorSpace& space, std::vector<float> decode = {})
    {
        CPDFImage& image = core.In<CPDFImages>().Add(std::make_unique<CPDFImage>());
        image.Width = 2;
        image.Height = 1;
        image.BitsPerComponent = bits;
        image.ColorSpace = &space;
        image.Decode = std::move(decode);
        image.Stream = CComprStream(std::move(data));
        space.SetUsed();
        pdfPlaceImage(pdf, image.Handle, NextX(), 0, 50, 50);
        return image;
    }
    IPDFColorSpace& Palette(int32_t base, const Bytes& entries)
    {
        return colors.Space(pdfCreateIndexedColorSpace(pdf, base, -1, entries.data(), 2));
    }

    TImageObjRecord Get(int32_t image, int32_t flags)
    {
        TImageObjRecord record;
        EXPECT_EQ(pdfGetImageObj(pdf, image, flags, &record), 1) << testing::PrintToString(errors);
        return record;
    }
    static Bytes Buffer(const TImageObjRecord& record) { return {record.Buffer, record.Buffer + record.BufSize}; }

    std::string Saved(TImageObjRecord record, int32_t format, int32_t filter = PDF_IMAGE_FILE_AS_IS)
    {
        EXPECT_EQ(pdfCreateImageA(pdf, nullptr, format) & pdfAddImage(pdf, filter, 0, &record) & pdfCloseImage(pdf), 1);
        uint32_t size = 0;
        const uint8_t* const bytes = pdfGetImageBuffer(pdf, &size);
        return AsString({bytes, size});
    }

    void AddOneOfEachKind()
    {
        const auto pair = [](const char* left, const char* right, const char* format) {
            return OutputOf("convert -size 16x16 xc:"s + left + " xc:" + right + " +append " + format + ":-");
        };
        Insert(TBitmap{2, 1, 1, 0, 0, TBitmap::Words({0xFFFFFF, 0}), "\x80\0\0\0"s}.File());
        Insert(pair("red", "blue", "png8"));
        Insert(pair("red", "blue", "jpg"));
        pdfSetCompressionFilter(pdf, PDF_FILTER_JPEG2000);
        Insert(pair("blue", "lime", "png24"));
        const int32_t ink = RedInk();
        pdfSetExtFillColorSpace(pdf, ink);
        Insert(pair("black", "white", "jpg"));
        Add({0x40}, 1, colors.Space(ink));
        Add({0x10}, 4, Palette(PDF_COLOR_SPACE_GRAY, {50, 200}));
        Add({0x40, 0x40, 0xC0, 0xC0}, 16, colors.Device(ColorModel::Gray));
        Add({0xF0, 0x01, 0x2F}, 4, colors.Device(ColorModel::RGB));
        Add({0, 255}, 8, colors.Device(ColorModel::Gray), {0.8f, 0.2f});
    }
    void ExpectOnPage(const std::vector<TPixel>& halves)
    {
        Finish();
        const Picture page = QuietPicture();
        for (int i = 0; i < 2 * count; ++i) EXPECT_EQ(halves.at(i), page.At(i / 2 * 50 + (i % 2 ? 47 : 2), 20)) << i;
    }
};

TPixel PixelAt(const uint8_t* rgb)
{
    return {rgb[0], rgb[1], rgb[2]};
}

} // namespace

TEST_F(ReadImages, HaveTheColorsThatAViewerShows)
{
    AddOneOfEachKind();
    std::vector<TPixel> halves;
    for (int32_t i = 0; i < count; ++i) {
        for (const auto& [flag, components] : {std::pair(PDF_IMAGE_TO_GRAY, 1u), {PDF_IMAGE_TO_CMYK, 4u}}) {
            const TImageObjRecord record = Get(i, kDecoded | flag);
            EXPECT_EQ(record.BitsPerPixel, 8 * components);
            EXPECT_EQ(record.BufSize, record.Width * record.Height * components);
        }
        const TImageObjRecord record = Get(i, kAsRGB);
        ASSERT_EQ(record.ScanLineLength, 3 * record.Width);
        halves.insert(halves.end(), {PixelAt(record.Buffer), PixelAt(record.Buffer + record.BufSize - 3)});
    }
    ExpectOnPage(halves);
}

TEST_F(ReadImages, AreDrawnAsAViewerShowsThem)
{
    AddOneOfEachKind();
    std::vector<TPixel> halves;
    for (int32_t i = 0; i < count; ++i) {
        const auto pixels =
            DecodeToRasImage(core.In<CPDFImages>().Image(i), {ColorModel::RGB, 99, 99}, colors.Context());
        ASSERT_TRUE(pixels);
        halves.insert(halves.end(), {PixelAt(pixels->Row(0)), PixelAt(pixels->Row(0) + pixels->RowBytes - 3)});
    }
    ExpectOnPage(halves);
}

TEST_F(ReadImages, ComeAsTheyAreUnlessAFlagSaysOtherwise)
{
    const std::string jpeg = Rose("jpg");
    const TImageObjRecord photo = Get(Insert(jpeg), PDF_IMAGE_TO_RGB);
    EXPECT_EQ(photo.RemainingFilter, PDF_ENCODING_JPEG);
    EXPECT_EQ(PixelsOf(AsString(Buffer(photo))), PixelsOf(jpeg));
    EXPECT_EQ(Get(0, kAsRGB | PDF_IMAGE_TO_BILEVEL).ScanLineLength, 9u);

    const Bytes memory{1, 2, 3, 255, 255, 255, 0x10};
    pdfSetUseTransparency(pdf, 1);
    pdfInsertRawImage(pdf, memory.data(), 4, 2 | PDF_RAW_IMAGE_RGB | PDF_RAW_IMAGE_BYTE_ALIGNED, 2, 1, 0, 0, 1, 1);
    const TImageObjRecord indexed = Get(1, 0);
    EXPECT_EQ(Buffer(indexed), Bytes{0x10});
    EXPECT_EQ(Bytes(indexed.ColorTable, indexed.ColorTable + 3 * indexed.ColorCount), (Bytes{1, 2, 3, 255, 255, 255}));
    EXPECT_EQ(Bytes(indexed.ColorKeyPairs, indexed.ColorKeyPairs + 2), (Bytes{1, 1}));
    const TImageObjRecord stored = Get(1, PDF_IMAGE_KEEP_ENCODED);
    EXPECT_EQ(stored.RemainingFilter, PDF_ENCODING_FLATE);
    WorkBudget bytesLeft(1);
    EXPECT_EQ(FlateDecode(Buffer(stored), bytesLeft), Bytes{0x10});

    EXPECT_EQ(Buffer(Get(Add({7}, 8, colors.Device(ColorModel::RGB)).Handle, 0)), (Bytes{7, 0, 0, 0, 0, 0}));
    pdfFlushPages(pdf, PDF_FLUSH_IMAGES);
    TImageObjRecord record;
    EXPECT_EQ(pdfGetImageObj(pdf, 0, 0, &record), 0) << "its data is in the file";
}

TEST_F(ReadImages, HaveTheirIndexesDecoded)
{
    const CPDFImage& image = Add({0, 255}, 8, Palette(PDF_COLOR_SPACE_RGB, {1, 2, 3, 4, 5, 6}), {1, 0});
    EXPECT_EQ(Buffer(Get(image.Handle, kAsRGB)), (Bytes{4, 5, 6, 1, 2, 3}));
    const CPDFImage& stretched = Add({0x1E}, 4, *image.ColorSpace, {0, 1});
    EXPECT_EQ(Buffer(Get(stretched.Handle, kAsRGB)), (Bytes{1, 2, 3, 4, 5, 6}));
}

TEST_F(ReadImages, AreNotFilledUpToGigabytes)
{
    CPDFImage& image = Add({1, 2}, 8, colors.Device(ColorModel::Gray));
    image.Width = image.Height = 40000;
    TImageObjRecord record;
    EXPECT_EQ(pdfGetImageObj(pdf, image.Handle, 0, &record), 0);

    CPDFImage& blank = Add({0}, 1, colors.Device(ColorModel::Gray));
    blank.Width = blank.Height = 20000;
    EXPECT_EQ(Get(blank.Handle, 0).ScanLineLength, 2500u);
    EXPECT_EQ(pdfGetImageObj(pdf, blank.Handle, kAsRGB, &record), 0);
}

TEST_F(ReadImages, TellTransparentValuesAsLongAsThePixelsHaveThem)
{
    CPDFImage& gray = Add({0, 255}, 8, colors.Device(ColorModel::Gray));
    CPDFImage& indexed = Add({0, 1}, 8, Palette(PDF_COLOR_SPACE_RGB, {255, 255, 255, 0, 0, 0}));
    gray.ColorKeyRanges = {0, 9};
    indexed.ColorKeyRanges = {0, 0};
    EXPECT_NE(Get(gray.Handle, PDF_IMAGE_TO_GRAY).ColorKeyPairs, nullptr);
    EXPECT_NE(Get(indexed.Handle, 0).ColorKeyPairs, nullptr);
    for (const CPDFImage* const image : {&gray, &indexed}) {
        for (const int32_t flags : {kAsRGB, int32_t{PDF_IMAGE_TO_BILEVEL}})
            EXPECT_EQ(Get(image->Handle, flags).ColorKeyPairs, nullptr);
    }
    EXPECT_EQ(Get(indexed.Handle, PDF_IMAGE_TO_GRAY).ColorKeyPairs, nullptr);
}

TEST_F(ReadImages, FailWhenTheyHaveNoComponents)
{
    CPDFImage& image = Add({1, 2}, 8, colors.Add(std::make_unique<CPatternColorSpace>(colors.Context(), nullptr)));
    TImageObjRecord record;
    for (const int32_t flags : {0, int32_t{PDF_IMAGE_KEEP_ENCODED}})
        EXPECT_EQ(pdfGetImageObj(pdf, image.Handle, flags, &record), 0);
}

TEST_F(ReadImages, StayIntactInTheSwapFile)
{
    pdfSetUseSwapFile(pdf, 1, 1);
    std::vector<std::string> files;
    for (int i = 0; i < 3; ++i) {
        Insert(files.emplace_back(Rose("-roll +" + std::to_string(9 * i) + "+0 png")));
        EXPECT_EQ(AsString(Buffer(Get(0, kAsRGB))), PixelsOf(files[0]));
        EXPECT_EQ(pdfFreeImageObj(pdf, 0), 1);
    }
    Finish();
    const auto images = Extract();
    for (size_t i = 0; i < files.size(); ++i) EXPECT_EQ(PixelsOf(images.at(i)), PixelsOf(files[i]));
}

TEST_F(ReadImages, BecomeFilesOfEveryFormat)
{
    pdfSetJPEGQuality(pdf, 100);
    const std::string png = Rose("-blur 0x3 png8"), pixels = PixelsOf(png);
    Insert(png);
    for (const int32_t flags : {0, int32_t{PDF_IMAGE_TO_RGB}, int32_t{PDF_IMAGE_TO_CMYK}}) {
        const TImageObjRecord record = Get(0, flags);
        const Bytes before = Buffer(record);
        for (const int32_t format : {PDF_IMAGE_FILE_JPEG, PDF_IMAGE_FILE_PNG, PDF_IMAGE_FILE_BMP}) {
            const double tolerance = flags == PDF_IMAGE_TO_CMYK ? 30 : format == PDF_IMAGE_FILE_JPEG ? 3 : 0;
            EXPECT_LE(MeanDifference(PixelsOf(Saved(record, format)), pixels), tolerance) << flags << " " << format;
        }
        EXPECT_EQ(Buffer(record), before);
    }
    const TImageObjRecord record = Get(0, 0);
    EXPECT_LT(MeanDifference(PixelsOf(Saved(record, PDF_IMAGE_FILE_JPEG2000)), pixels), 1);
    for (const int32_t format : {PDF_IMAGE_FILE_PNG, PDF_IMAGE_FILE_BMP})
        EXPECT_EQ(OutputFor(Saved(record, format, PDF_IMAGE_FILE_BILEVEL), "identify -format %k {}"), "2");
    pdfFreeImageBuffer(pdf);
    uint32_t size = 0;
    EXPECT_EQ(pdfGetImageBuffer(pdf, &size), nullptr);
}

TEST_F(ReadImages, DoNotCostTheDocumentWhenTheirFileCannotBeWritten)
{
    TImageObjRecord record = Get(Insert(Rose("png")), 0);
    EXPECT_EQ(pdfAddImage(pdf, 0, 0, &record), 0);
    const PdfFile saved;
    EXPECT_EQ(pdfCreateImageA(pdf, saved.Path(), 2) & pdfAddImage(pdf, 0, 0, &record) & pdfCloseImage(pdf), 1);
    EXPECT_EQ(saved.Bytes(), Saved(record, PDF_IMAGE_FILE_PNG));

    // Large enough to fail in the middle of a codec's work.
    pdfSetJPEGQuality(pdf, 100);
    record = Get(Insert(OutputOf("convert -size 600x600 xc:gray +noise random bmp3:-")), 0);
    for (const int32_t format : {1, 2, 4}) {
        pdfCreateImageA(pdf, "/dev/full", format);
        EXPECT_EQ(pdfAddImage(pdf, 0, 0, &record), 0);
        EXPECT_THAT(errors.back(), HasSubstr("Cannot write data to output file!"));
        EXPECT_EQ(pdfCloseImage(pdf), 0);
    }
    Finish();
}

TEST_F(ReadImages, ChangeTheirColorSpaceInPlace)
{
    CPDFImage& keyed = Add({255, 0, 0, 0, 0, 255}, 8, colors.Device(ColorModel::RGB));
    keyed.ColorKeyRanges = {0, 0, 0, 0, 255, 255};
    CPDFImage& indexed = Add({0x40}, 1, Palette(PDF_COLOR_SPACE_RGB, {0, 255, 0, 255, 0, 0}));
    CPDFImage& inked = Add({0, 255}, 8, colors.Space(RedInk()), {1, 0});
    for (CPDFImage* const image : {&keyed, &indexed, &inked, &indexed})
        EXPECT_TRUE(ConvertColorSpace(core, *image, ColorModel::Gray));
    EXPECT_EQ(indexed.BitsPerComponent, 1u);
    ExpectOnPage({{77, 77, 77}, kWhite, {150, 150, 150}, {77, 77, 77}, {77, 77, 77}, kWhite});
}

TEST_F(ReadImages, OfFaxDataCanBeCompressedAnew)
{
    CPDFImage& image = Add({}, 1, colors.Device(ColorModel::Gray));
    // One white and one black pixel, which is a set bit.
    image.Stream = CComprStream({0x1D, 0x00}, {{TFilterKind::CCITTFax, TCCITTParams{.Columns = 2, .BlackIs1 = true}}});
    RecompressCCITT(image);
    EXPECT_EQ(Get(0, 0).Filter, PDF_ENCODING_FLATE);
    ExpectOnPage({kBlack, kWhite});
}
