#include "core/errors/error.h"
#include "tests/images/images_test.h"
#include "tests/picture.h"

using namespace DOCDRV;
using testing::ContainsRegex;
using testing::HasSubstr;
using InsertedFiles = ImagesTest;

namespace {

const std::string kProfiles = "/usr/share/color/icc/ghostscript/";
const std::string kHalfClear = "\\( +clone -colorspace gray \\) -alpha off -compose copy-opacity -composite ";

} // namespace

TEST_F(InsertedFiles, KeepThePixelsOfJPEGUnlessTheQualityIsNegative)
{
    const std::string files[] = {Rose("-sampling-factor 2x2 jpg"), Rose("-sampling-factor 1x2 jpg"),
                                 Rose("-interlace plane jpg"), Rose("-colorspace gray jpg")};
    for (const std::string& image : files) EXPECT_GE(Insert(image), 0);
    pdfSetCompressionFilter(pdf, PDF_FILTER_JPEG);
    pdfSetJPEGQuality(pdf, -90);
    EXPECT_EQ(Insert(files[0], 40), 4);
    Finish();
    const auto images = Extract("-all");
    ASSERT_EQ(images.size(), 5u);
    for (size_t i = 0; i < 4; ++i) EXPECT_EQ(MeanDifference(PixelsOf(images[i]), PixelsOf(files[i])), 0) << i;
    EXPECT_THAT(MeanDifference(PixelsOf(images[4]), PixelsOf(files[0])),
                testing::AllOf(testing::Gt(0), testing::Lt(6)));
}

TEST_F(InsertedFiles, LoseNothingOfOtherFormats)
{
    const char* const forms[] = {"png24",
                                 "-colorspace gray -depth 2 png",
                                 "-colorspace gray -depth 4 png",
                                 "png48",
                                 "png8",
                                 "-colors 4 -define png:bit-depth=2 png8",
                                 "-interlace png png24",
                                 "-monochrome png",
                                 "bmp3",
                                 "-colors 16 bmp2",
                                 "-colors 200 -compress rle bmp3",
                                 "-monochrome bmp",
                                 "jp2",
                                 "-colorspace gray j2k"};
    std::vector<std::string> files;
    for (const char* const form : forms) EXPECT_GE(Insert(files.emplace_back(Rose(form))), 0) << form;
    Finish();
    const auto images = Extract();
    ASSERT_EQ(images.size(), files.size());
    for (size_t i = 0; i < files.size(); ++i)
        EXPECT_EQ(MeanDifference(PixelsOf(images[i]), PixelsOf(files[i])), 0) << forms[i];
    EXPECT_THAT(file.Bytes(), HasSubstr("/FlateDecode")) << "also when the rest isn't compressed";
}

TEST_F(InsertedFiles, GetASoftMaskForTheirAlphaChannel)
{
    const std::string png = Rose(kHalfClear + "png32");
    EXPECT_EQ(Insert(png), 0);
    EXPECT_EQ(Insert(Rose(kHalfClear + "bmp")), 2);
    pdfSetExtFillColorSpace(pdf, RedInk());
    EXPECT_EQ(Insert(png, 40), Error::InvalidBaseColorSpace);
    EXPECT_EQ(pdfGetImageObjCount(pdf), 4);
    Finish();
    const auto images = Extract();
    ASSERT_EQ(images.size(), 4u);
    for (const size_t i : {0, 2}) {
        EXPECT_EQ(MeanDifference(PixelsOf(images[i]), PixelsOf(png)), 0);
        EXPECT_EQ(MeanDifference(PixelsOf(images[i + 1], "gray"), PixelsOf(png, "-alpha extract gray")), 0);
    }
}

TEST_F(InsertedFiles, OfCMYKAreNoNegativesOnAnyWay)
{
    const std::string make = "convert -size 16x16 'xc:cmyk(0,255,255,0)' ";
    const std::string plain = OutputOf(make + "jpg:-");
    const std::string described = OutputOf(make + "-profile " + kProfiles + "default_cmyk.icc jpg:-");
    Insert(plain, 45); // becomes RGB
    pdfSetFillColorSpace(pdf, PDF_COLOR_SPACE_CMYK);
    Insert(plain);
    pdfSetGStateFlags(pdf, PDF_GSTATE_IMAGE_COLORS, 0);
    Insert(plain);
    Insert(described);
    pdfSetCompressionFilter(pdf, PDF_FILTER_JPEG);
    pdfSetJPEGQuality(pdf, -90);
    Insert(plain, 49);
    Insert(described, 49);
    Finish();
    EXPECT_THAT(List(), ContainsRegex("rgb.*cmyk.*cmyk.*icc.*cmyk.*icc"));
    const Picture page(file);
    for (int i = 0; i < count; ++i) {
        const TPixel pixel = page.At(50 * i + 20, 20);
        EXPECT_TRUE(pixel.Red > 220 && pixel.Green < 60 && pixel.Blue < 60) << i << ": " << pixel;
    }
}

TEST_F(InsertedFiles, LeaveOutWhiteWhateverTheirColorsAre)
{
    const auto pair = [](const char* white, const char* black, const char* format) {
        return OutputOf("convert -size 16x16 'xc:"s + white + "' 'xc:" + black + "' +append " + format + ":-");
    };
    const std::string rgb = pair("white", "black", "png24");
    const std::string cmyk = pair("cmyk(0,0,0,0)", "cmyk(255,255,255,255)", "-type ColorSeparation jpg");
    pdfSetUseTransparency(pdf, 1);
    pdfSetFillColor(pdf, 0x00FF00);
    pdfRectangle(pdf, 0, 0, 595, 50, PDF_PAINT_FILL);

    pdfSaveGraphicState(pdf);
    pdfSetFillColorSpace(pdf, PDF_COLOR_SPACE_CMYK);
    Insert(cmyk);
    pdfRestoreGraphicState(pdf);
    Insert(rgb);
    pdfSetFillColorSpace(pdf, PDF_COLOR_SPACE_GRAY);
    pdfSetGStateFlags(pdf, PDF_GSTATE_IMAGE_COLORS, 0);
    Insert(rgb);
    Finish();
    const Picture page(file);
    for (int i = 0; i < count; ++i) {
        EXPECT_EQ(page.At(50 * i + 10, 20), kGreen) << i;
        EXPECT_LT(page.At(50 * i + 40, 20).Green, 40) << i;
    }
}

TEST_F(InsertedFiles, KeepTheirOwnTwoColors)
{
    pdfSetGStateFlags(pdf, PDF_GSTATE_IMAGE_COLORS, 0);
    Insert(OutputOf("convert -size 16x16 xc:lime xc:white +append -colors 2 -define png:bit-depth=1 "
                    "-define png:color-type=3 png:-"));
    Finish();
    EXPECT_EQ(Picture(file).At(10, 20), kGreen);
}

TEST_F(InsertedFiles, DoWithoutAProfileThatDoesNotFitThem)
{
    pdfSetGStateFlags(pdf, PDF_GSTATE_IMAGE_COLORS, 0);
    const std::string profile = "-profile " + kProfiles + "default_rgb.icc ";
    Insert(Rose(profile + "png"));
    Insert(Rose(profile + "-colors 20 -define png:color-type=3 png"));
    pdfSetGStateFlags(pdf, PDF_GSTATE_IGNORE_PROFILES, 0);
    Insert(Rose(profile + "jpg"));
    Finish();
    EXPECT_THAT(List(), ContainsRegex("icc.*index.*rgb"));
}

TEST_F(InsertedFiles, CountInkInASeparation)
{
    pdfSetExtFillColorSpace(pdf, RedInk());
    for (const char* const format : {"jpg", "png", "-define png:bit-depth=8 -define png:color-type=0 png"})
        EXPECT_GE(Insert(OutputOf("convert -size 8x8 xc:black "s + format + ":-")), 0);
    Finish();
    const Picture page(file);
    for (int i = 0; i < count; ++i) EXPECT_EQ(page.At(50 * i + 20, 20), kRed) << i;
}

TEST_F(InsertedFiles, KeepTheColorSpaceOfTheFirstTime)
{
    const std::string red = OutputOf("convert -size 8x8 xc:red png24:-");
    const auto insert = [&] {
        return std::pair(Insert(red), pdfInsertRawImage(pdf, "\0\0\xFF", 24, 0, 1, 1, NextX(), 0, 50, 50));
    };
    const auto first = insert();
    pdfSetFillColorSpace(pdf, PDF_COLOR_SPACE_GRAY);
    EXPECT_EQ(insert(), first);
    pdfSetExtFillColorSpace(pdf, RedInk());
    EXPECT_EQ(insert(), first);
}

TEST_F(InsertedFiles, OfJPEG2000GiveTheirIndexesWhenTheyAreAskedFor)
{
    const std::string gray = Rose("-colorspace gray jp2");
    // The boxes of a palette with one colour, at the end of those that describe the image.
    const std::string palette = "\0\0\0\x11pclr\0\1\3\7\7\7abc\0\0\0\x14"s + "cmap\0\0\1\0\0\0\1\1\0\0\1\2"s;
    std::string indexed = std::string(gray).insert(gray.find("jp2c") - 4, palette);
    indexed[gray.find("jp2h") - 1] += static_cast<char>(palette.size());
    indexed[gray.find("colr") + 10] = 16; // sRGB
    const auto insert = [&](int32_t index) {
        return pdfInsertImageFromBuffer(pdf, 0, 0, 50, 50, indexed.data(), uint32_t(indexed.size()), index);
    };
    insert(1);
    insert(65535);
    Finish();
    const auto images = Extract();
    EXPECT_EQ(PixelsOf(images.at(0)).substr(0, 6), "abcabc");
    EXPECT_EQ(PixelsOf(images.at(1)), PixelsOf(gray));
}

TEST_F(InsertedFiles, CanBeStoredAsJPEG2000)
{
    pdfSetCompressionFilter(pdf, PDF_FILTER_JPEG2000);
    const std::string files[] = {Rose("-resize '4x4!' png24"), Rose("-resize '600x400!' png24"),
                                 Rose("-colorspace gray png")};
    for (const std::string& image : files) Insert(image);
    pdfSetFillColorSpace(pdf, PDF_COLOR_SPACE_CMYK);
    pdfSetCompressionLevel(pdf, PDF_COMPRESSION_BEST);
    Insert(OutputOf("convert -size 40x40 xc:yellow png24:-"));
    Finish();
    EXPECT_THAT(List(), ContainsRegex("rgb.*jpx.*rgb.*jpx.*gray.*jpx.*cmyk.*jpx"));
    const auto images = Extract();
    for (size_t i = 0; i < 3; ++i) EXPECT_EQ(MeanDifference(PixelsOf(images.at(i)), PixelsOf(files[i])), 0) << i;
    EXPECT_EQ(QuietPicture().At(170, 20), (TPixel{255, 242, 0}));
}

TEST_F(InsertedFiles, AreReducedToTheResolutionOfTheirPlace)
{
    pdfSetSaveNewImageFormat(pdf, 1);
    const auto widthAt = [&](const std::string& image, double width) {
        return pdfGetImageWidth(pdf, Insert(image, width, 0));
    };
    EXPECT_EQ(widthAt(Rose("-resize '1000x1000!' jpg"), 72), 150);
    EXPECT_EQ(widthAt(Rose("-resize '177x177!' jpg"), 72), 177);
    EXPECT_EQ(widthAt(Rose("-resize '178x178!' png8"), -72), 150);
    EXPECT_EQ(widthAt(Rose("-resize '600x6!' -colorspace gray -depth 2 png"), 72), 150);
    EXPECT_EQ(widthAt(Rose("-resize '600x6!' -monochrome png"), 72), 600);
    pdfScaleCoords(pdf, 2, 2);
    EXPECT_EQ(widthAt(Rose("-resize '600x6!' " + kHalfClear + "png32"), 72), 300);
    Finish();
    EXPECT_THAT(List(), ContainsRegex("150 +150 +rgb.*150 +150 +index.*gray.*smask +300"));
    EXPECT_LT(MeanDifference(PixelsOf(Extract().at(0)), Rose("-resize '150x150!' -depth 8 rgb")), 6);
}

TEST_F(InsertedFiles, KeepTheirFlatColorsWhenTheyAreReducedToAPalette)
{
    pdfSetSaveNewImageFormat(pdf, 1);
    pdfSetUseTransparency(pdf, 1);
    pdfSetFillColor(pdf, 0x00FF00);
    pdfRectangle(pdf, 0, 0, 595, 50, PDF_PAINT_FILL);
    const std::string chart = OutputOf("convert -size 100x400 xc:white xc:red xc:yellow xc:blue +append png8:-");
    Insert(chart);
    Insert(chart, 45);
    pdfSetExtFillColorSpace(pdf, pdfCreateICCBasedColorSpaceA(pdf, (kProfiles + "sgray.icc").c_str()));
    Insert(chart);
    Finish();
    const Picture page(file);
    for (const int x : {0, 50}) {
        EXPECT_EQ(page.At(x + 5, 20), kGreen) << "through the white ground";
        EXPECT_EQ(page.At(x + 17, 20), kRed);
        EXPECT_EQ(page.At(x + 28, 20), (TPixel{255, 255, 0}));
        EXPECT_EQ(page.At(x + 40, 20), kBlue);
    }
    EXPECT_EQ(page.At(105, 20), kWhite);
    EXPECT_NEAR(page.At(117, 20).Red, 90, 20);
}

TEST_F(InsertedFiles, LookTheSameAtEverySize)
{
    const char* const ink = "Ink";
    pdfSetSaveNewImageFormat(pdf, 1);
    pdfSetExtFillColorSpace(pdf, pdfCreateDeviceNColorSpace(pdf, &ink, 1, "{ 1 exch sub }", PDF_COLOR_SPACE_GRAY, -1));
    const std::string gray = OutputOf("convert -size 100x100 'xc:gray(90%)' -colorspace gray jpg:-");
    Insert(gray);
    Insert(gray, 40, 40);
    Finish();
    const Picture page(file);
    for (const int x : {20, 70}) EXPECT_EQ(page.At(x, 20), (TPixel{25, 25, 25}));
}

TEST_F(InsertedFiles, NeverCostTheDocumentHoweverDamaged)
{
    const std::string jpeg = Rose("jpg");
    const size_t frame = jpeg.find("\xFF\xC0");
    const std::string hostile[] = {
        TBitmap{0x08000001, 1, 32, 0, 0, "", "abcd"}.File(),
        TBitmap{INT32_MIN, INT32_MIN, 8, 1, 0, "", "abcd"}.File(),
        TBitmap{1, 1, 8, 0, 0x40000001, "abcd", "abcd"}.File(),
        TBitmap{40000, 40000, 8, 1, 1, "abcd", "abcd"}.File(), // runs for two pixels of them
        TBitmap{1, 1, 13, 0, 0, "", "abcd"}.File(),
        std::string(jpeg).replace(frame + 5, 4, "\xFF\xDC\xFF\xDC"),
        std::string(jpeg).replace(frame + 5, 4, "\x60\x60\x60\x60"),
        std::string(jpeg).replace(frame + 3, 7, "\x17\x08\0\1\0\1\5\x08\x11\0\x09\x11\0"s),
        Rose("j2k").replace(46, 2, "\2\2"), // a plane with fewer samples
        "PG ML +8 2000000000 2000000000\nabc",
    };
    for (const std::string& image : hostile) EXPECT_LT(Insert(image), 0) << count;

    for (const char* const form :
         {"jpg", "-interlace plane jpg", "png", "bmp", "-colors 99 -compress rle bmp3", "jp2"}) {
        const std::string whole = Rose(form);
        for (size_t i = 0; i < 20; ++i) {
            Insert(whole.substr(0, whole.size() * i / 20));
            Insert(std::string(whole).replace(2 + 7 * i, 1, "\x7F"));
        }
    }
    EXPECT_EQ(pdfHaveOpenDoc(pdf), 1);
    Finish();
}

TEST_F(InsertedFiles, AreStoredOnceAndPlacedAsOftenAsWanted)
{
    const PdfFile image;
    const std::string png = Rose("-resize '200x100!' png");
    image.Write(png.data(), png.size());
    EXPECT_EQ(pdfInsertImage(pdf, 1, 2, 0, -100, image.Path()), 0);
    EXPECT_EQ(pdfInsertImageEx(pdf, 3, 4, 0, -100, image.Path(), 1), 0);
    pdfPlaceImage(pdf, 0, 10, 100, -100, 50);
    pdfPlaceImage(pdf, 0, 0, 0, 0, 0);
    pdfPlaceImage(pdf, 0, 0, 0, 0, 50);
    pdfSetPageCoords(pdf, PDF_COORDS_TOP_DOWN);
    pdfPlaceImage(pdf, 0, 10, 100, -100, 50);
    EXPECT_THAT(Content(), ContainsRegex("200 0 0 -100 1 102 cm.*200 0 0 -100 3 104 cm.*-100 0 0 50 110 100 cm.*"
                                         "200 0 0 100 0 0 cm.*100 0 0 50 0 0 cm.*-100 0 0 50 110 692 cm"));
    EXPECT_EQ(pdfGetImageObjCount(pdf), 1);
    EXPECT_EQ(pdfPlaceImage(pdf, 1, 0, 0, 0, 0), 0);
    EXPECT_EQ(pdfInsertImage(pdf, 0, 0, 0, 0, ""), Error::CannotOpenFile);
    EXPECT_EQ(pdfInsertBMPFromBuffer(pdf, 0, 0, 0, 0, png.data()), Error::UnsupportedImageFile);
    EXPECT_EQ(pdfInsertBMPFromBuffer(pdf, 0, 0, 0, 0, Rose("bmp").data()), 1);
    EXPECT_EQ(pdfCalcWidthHeight(pdf, 200, 100, 0, -50), -100);
    pdfEndPage(pdf);
    EXPECT_EQ(pdfConvertColors(pdf, PDF_COLOR_SPACE_GRAY), 1);
    pdfAppend(pdf);
    EXPECT_EQ(pdfInsertImage(pdf, 1, 2, 0, -100, image.Path()), 2) << "in its own colours";
    pdfEndPage(pdf);
    EXPECT_EQ(pdfInsertImage(pdf, 0, 0, 0, 0, image.Path()), Error::NoOpenPage);
    Close();
}

TEST_F(InsertedFiles, AreReadAnewWhenTheirFileHasChanged)
{
    const PdfFile chart;
    for (const char red : {'\0', '\xFF', '\xFF'}) {
        const std::string bmp = TBitmap{1, 1, 24, 0, 0, "", {0, 0, red, 0}}.File();
        chart.Write(bmp.data(), bmp.size());
        for (int i = 0; i < 2; ++i) pdfInsertImage(pdf, NextX(), 0, 50, 50, chart.Path());
    }
    EXPECT_EQ(pdfGetImageObjCount(pdf), 2);
    Finish();
    EXPECT_EQ(Picture(file).At(70, 20), kBlack);
    EXPECT_EQ(Picture(file).At(120, 20), kRed);
}

TEST_F(InsertedFiles, AreFineEnoughWhereverTheyAreDrawn)
{
    pdfSetSaveNewImageFormat(pdf, 1);
    const std::string large = Rose("-resize '600x600!' png"), small = Rose("-resize '60x60!' png");
    const auto insert = [&](const std::string& image, double scale) {
        pdfSaveGraphicState(pdf);
        pdfScaleCoords(pdf, scale, scale);
        const int32_t handle = Insert(image, 144, 144);
        pdfRestoreGraphicState(pdf);
        return handle;
    };
    EXPECT_EQ(pdfGetImageWidth(pdf, insert(large, 0.1)), 30); // a thumbnail
    const int32_t whole = insert(large, 1);
    EXPECT_EQ(pdfGetImageWidth(pdf, whole), 300);
    EXPECT_EQ(insert(large, 0.1), whole);
    EXPECT_EQ(insert(small, 0.5), insert(small, 2)) << "it has all its pixels";
    pdfSetUserUnit(pdf, 2);
    EXPECT_EQ(pdfGetImageWidth(pdf, insert(large, 1)), 600);
}

TEST_F(InsertedFiles, OfJPEGAreTakenIncompleteWithAWordInTheLog)
{
    const auto insertBoth = [&](const std::string& jpeg) {
        const int32_t before = pdfGetErrLogMessageCount(pdf);
        EXPECT_GE(Insert(jpeg), 0);
        EXPECT_EQ(pdfGetErrLogMessageCount(pdf), before);
        EXPECT_GE(Insert(jpeg.substr(0, jpeg.size() / 2)), 0);
        EXPECT_EQ(pdfGetErrLogMessageCount(pdf), before + 1);
    };
    const std::string large = Rose("-resize '600x600!' jpg");
    insertBoth(large); // copied
    insertBoth(Rose("-interlace plane jpg"));
    pdfSetJPEGQuality(pdf, -90);
    insertBoth(Rose("jpg")); // decoded
    pdfSetSaveNewImageFormat(pdf, 1);
    insertBoth(Rose("-resize '601x601!' jpg")); // reduced
}

TEST_F(InsertedFiles, CanBeWrittenBeforeTheirPages)
{
    pdfSetGStateFlags(pdf, PDF_GSTATE_IMAGE_COLORS, 0);
    const std::string png = Rose("-profile " + kProfiles + "default_rgb.icc " + kHalfClear + "png");
    Insert(png);
    EXPECT_EQ(pdfFlushPages(pdf, PDF_FLUSH_IMAGES), 1);
    EXPECT_EQ(pdfAddMaskImage(pdf, 0, "a", 1, 1, 8, 1, 1), 0) << "it's too late";
    EXPECT_EQ(Insert(png), 0);
    Finish();
    EXPECT_THAT(List(), ContainsRegex("icc.*smask.*icc.*smask"));
}

TEST_F(InsertedFiles, TellWhatTheyHoldBeforehand)
{
    const auto format = [&](const std::string& image) {
        std::array<int32_t, 6> n{};
        pdfReadImageFormatFromBuffer(pdf, image.data(), uint32_t(image.size()), 1, &n[0], &n[1], &n[2], &n[3]);
        pdfReadImageResolutionEx(pdf, image.data(), uint32_t(image.size()), 1, &n[4], &n[5]);
        return n;
    };
    EXPECT_EQ(format(Rose("-monochrome -units PixelsPerInch -density 300x200 bmp")),
              (std::array{70, 46, 1, 1, 300, 200}));
    EXPECT_EQ(format(Rose("-units PixelsPerInch -density 71x72 jpg")), (std::array{70, 46, 24, 0, 0, 72}));
    EXPECT_EQ(format(Rose("-units PixelsPerCentimeter -density 118 jpg")), (std::array{70, 46, 24, 0, 299, 299}));
    EXPECT_EQ(format(Rose("-units PixelsPerInch -density 96 png32")), (std::array{70, 46, 24, 0, 96, 96}));
    EXPECT_EQ(format(Rose("-colorspace gray -depth 12 jp2")), (std::array{70, 46, 12, 1, 0, 0}));
    EXPECT_EQ(pdfGetImageCountEx(pdf, "BM345678", 8), 1);
    EXPECT_EQ(pdfGetImageCountEx(pdf, "BM34567", 7), Error::UnsupportedImageFormat);
    EXPECT_EQ(pdfGetImageCountEx(pdf, "gif89a..", 8), Error::ThisImageFormatCurrentlyDisabled);
    EXPECT_EQ(pdfGetImageCount(pdf, nullptr), Error::CannotOpenFile);
    // What a file tells of itself may stand behind much else.
    std::string photo = Rose("-units PixelsPerInch -density 300 jpg");
    photo.insert(photo.find("\xFF\xDB"), "\xFF\xFE\xFF\xFF" + std::string(65533, ' '));
    const PdfFile file;
    file.Write(photo.data(), photo.size());
    std::array<int32_t, 6> told{};
    EXPECT_EQ(pdfReadImageFormatA(pdf, file.Path(), &told[0], &told[1], &told[2], &told[3]), 1);
    EXPECT_EQ(pdfReadImageResolutionA(pdf, file.Path(), 1, &told[4], &told[5]), 1);
    EXPECT_EQ(told, (std::array{70, 46, 24, 0, 300, 300}));
    const PdfFile large;
    large.Write("BM345678", 8);
    std::filesystem::resize_file(large.Path(), uint64_t{1} << 40);
    EXPECT_EQ(pdfGetImageCount(pdf, large.Path()), 1) << "reads no more than it needs";
    EXPECT_EQ(pdfInsertMetafile(pdf, 0, 0, 1, 1, "a.emf"), 0);
    EXPECT_THAT(errors.back(), HasSubstr("InsertMetafile: The EMF converter was disabled!"));
}
