#include "pdf/images/image_builder.h"
#include "pdf/images/images.h"
#include "pdf/images/spot_images.h"
#include "tests/images/images_test.h"

using namespace Corvane;
using namespace DOCDRV;
using SpotImages = ImagesTest;

TEST_F(SpotImages, PaintWithInksBesideCMYK)
{
    EXPECT_EQ(BuildTintTransformCode(std::array<TInkWeights, 2>{{{1, 0, 0, 0}, {0, 0.5f, 0, 0}}}),
              "{1 index 0 add 0 2 index .5 mul add 0 0 add 0 0 add 6 4 roll pop pop}");

    auto& core = static_cast<CPDFCore&>(*pdf);
    TImageSettings settings;
    settings.SpotColors = {{TNameValue("Gold"), 0x0000FF}};
    const auto load = [&](ColorModel model) {
        return CImageBuilder(core, settings, {}, core.In<CPDFColors>().Device(model))
            .LoadPixels({CRasterImage({1, 1, 8, 5}, {0, 0, 0, 0, 255})});
    };
    CPDFImage& image = core.In<CPDFImages>().Add(std::move(load(ColorModel::CMYK).Image));
    EXPECT_EQ(pdfPlaceImage(pdf, image.Handle, 0, 0, 50, 50), 1);
    EXPECT_THROW(load(ColorModel::RGB), CDrvException);
    Finish();
    const TPixel pixel = Picture(file).At(20, 20);
    EXPECT_TRUE(pixel.Red > 200 && pixel.Green < 60 && pixel.Blue < 60) << pixel;
}
