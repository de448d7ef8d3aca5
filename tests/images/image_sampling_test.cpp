#include "pdf/color/colors.h"
#include "pdf/content/drawing.h"
#include "pdf/images/image_sampling.h"
#include "pdf/images/images.h"
#include "tests/document_test.h"
#include "tests/picture.h"

#include <vector>

using namespace Corvane;
using namespace DOCDRV;

namespace {

constexpr uint32_t kWidth = 40, kHeight = 10;

// On white paper.
TPixel Shown(const CRasImage& image, uint32_t place)
{
    const uint32_t x = place * image.Width / kWidth;
    const uint8_t* const pixel = image.Row(0) + x * image.PixelSize;
    const int alpha = image.HasAlpha ? pixel[3] : image.MaskImage ? image.MaskImage->Row(0)[x] : 255;
    const auto blend = [&](int i) { return 255 - (255 - pixel[i]) * alpha / 255; };
    return {blend(0), blend(1), blend(2)};
}

struct SampledImages : DocumentTest {
    SampledImages()
    {
        Create();
        pdfAppend(pdf);
        pdfSetFillColor(pdf, PackRGB(255, 0, 0));
    }

    // Of one row; without a colour space it's an image mask.
    CPDFImage& Add(uint32_t width, uint32_t bits, IPDFColorSpace* space, Bytes samples, std::vector<float> decode = {})
    {
        CPDFImage& image = core.In<CPDFImages>().Add(std::make_unique<CPDFImage>());
        image.Width = width;
        image.Height = 1;
        image.BitsPerComponent = bits;
        image.ColorSpace = space;
        image.IsImageMask = !space;
        image.Decode = std::move(decode);
        image.Stream = CComprStream(std::move(samples));
        return image;
    }
    // Above those before it.
    void Show(CPDFImage& image)
    {
        const double bottom = static_cast<double>(kHeight * sampled.size());
        core.In<CPDFDrawing>().Stack().PlaceXObject({kWidth, 0, 0, kHeight, 0, bottom}, image);
        const TImageTarget target{.Width = kWidth, .Height = kHeight, .FillColor = PackRGB(255, 0, 0)};
        sampled.push_back(DecodeToRasImage(image, target, colors.Context()).value());
    }
    void ExpectTheSameInAnotherProgram()
    {
        pdfEndPage(pdf);
        Close();
        const Picture picture(file);
        for (size_t i = 0; i < sampled.size(); ++i) {
            for (const int x : {2, 12, 22, 32})
                EXPECT_EQ(Shown(sampled[i], x), picture.At(x, static_cast<int>(kHeight * i) + 5)) << i << " at " << x;
        }
    }

    CPDFCore& core = static_cast<CPDFCore&>(*pdf);
    CPDFColors& colors = core.In<CPDFColors>();
    IPDFColorSpace* gray = &colors.Device(ColorModel::Gray);
    std::vector<CRasImage> sampled;
};

TEST_F(SampledImages, HaveTheirMasks)
{
    CPDFImage& shallow = Add(4, 4, gray, {0x24, 0x59}, {1, 0});
    shallow.ColorKeyRanges = {3, 5};
    Show(shallow);
    CPDFImage& deep = Add(4, 8, &colors.Device(ColorModel::RGB), {16, 32, 128, 17, 32, 128, 16, 32, 127, 0, 0, 0});
    deep.ColorKeyRanges = {0, 16, 0, 255, 128, 255};
    Show(deep);

    Show(Add(4, 1, nullptr, {0xA0}));
    Show(Add(4, 1, nullptr, {0xA0}, {1, 0}));

    for (CPDFImage* mask : {&Add(1, 8, gray, {64}, {1, 0}), &Add(8, 8, gray, {255, 255, 128, 128, 0, 0, 64, 64}),
                            &Add(8, 1, nullptr, {0x3C})}) {
        CPDFImage& image = Add(4, 8, gray, {0, 32, 64, 96});
        (mask->IsImageMask ? image.MaskImage : image.SoftMask) = mask;
        mask->SetUsed();
        Show(image);
    }
    ExpectTheSameInAnotherProgram();
}

TEST_F(SampledImages, MixTheirInks)
{
    const char* const inks[] = {"One", "Two"};
    for (const auto& [alternate, program] :
         {std::pair(ColorModel::CMYK, "{ 0 exch 0 }"), {ColorModel::RGB, "{ 1 exch sub exch 1 exch sub 1 }"}}) {
        const int32_t space = pdfCreateDeviceNColorSpace(pdf, inks, 2, program, static_cast<int32_t>(alternate), -1);
        colors.Space(space).SetUsed();
        Show(Add(4, 8, &colors.Space(space), {255, 0, 0, 255, 255, 255, 128, 64}));
    }
    ExpectTheSameInAnotherProgram();
}

} // namespace
