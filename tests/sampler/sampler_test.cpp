/*
 * Checks how image samples become pixels: unpacking, /Decode, colour keys, scaling, masks, matte
 * colours and errors. The fixture's Image puts raw bytes into a stream and describes them, Sample
 * decodes that for a target model and size, and PixelsOf gives the bytes to compare with a list
 * worked out by hand or with a second decoding. All of it shares one colour context, whose
 * messages go to the log that LastMessage reads.
 */
#include "core/objects/compr_stream.h"
#include "pdf/color/cie_color_spaces.h"
#include "pdf/color/color_context.h"
#include "pdf/color/device_n_color_space.h"
#include "pdf/color/indexed_color_space.h"
#include "pdf/color/pattern_color_space.h"
#include "pdf/color/postscript_function.h"
#include "pdf/sampler/sampler.h"
#include "tests/image_files.h"
#include "tests/texts.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <list>
#include <random>
#include <string>

using namespace Corvane;
using namespace DOCDRV;
using enum ColorModel;

namespace {

Bytes PixelsOf(const CRasImage& image)
{
    return {image.Pixels(), image.Pixels() + image.RowBytes * image.Height};
}

struct Sampler : testing::Test {
    TImageSource Image(uint32_t width, uint32_t height, uint32_t bits, IPDFColorSpace* space, Bytes data,
                       CFilterChain filters = {})
    {
        // A list, unlike a vector, leaves its elements in place as it grows, so the address that
        // goes into the image stays good for the whole test.
        return {&streams.emplace_back(std::move(data), std::move(filters)), width, height, bits, space};
    }
    CRasImage Sample(const TImageSource& image, const TImageTarget& target)
    {
        // value() throws where there is no picture, so the checks for failure call DecodeImage
        // themselves.
        return DecodeImage(image, target, colors).value();
    }
    std::string LastMessage() const { return log.Count() > 0 ? log.Find(log.Count() - 1)->Text : ""; }

    // The order matters: the log takes the lock, the colour context the log, and the palette the
    // context and its gray, so each has to be made before the next.
    TLockRecord lock;
    CErrorLog log{lock};
    CColorContext colors{log};
    IPDFColorSpace *gray = &colors.Device(Gray), *rgb = &colors.Device(RGB);
    CIndexedColorSpace palette{colors, *gray, 3, CComprStream(Bytes{10, 20, 30, 40})};
    std::list<CComprStream> streams;
};

TEST_F(Sampler, UnpacksDecodesAndKeysSamples)
{
    CLabColorSpace lab(colors);
    const struct {
        const char* Name;
        uint32_t Bits;
        IPDFColorSpace* Space;
        Bytes Data;
        // Empty for the default. With {0.8, 0.2} a bit of 1 becomes 0.2 * 255 = 51 and a 0 becomes
        // 204.
        std::vector<float> Decode;
        // Lowest and highest sample for a component, compared before /Decode: in the inverted case
        // it is the raw 200 that falls into 200 to 255. Each range has to match: of the pixels 1 2
        // 3 and 1 2 4, the last range, 0 to 3, takes only the first.
        std::vector<uint16_t> Key;
        ColorModel Model;
        // With a key, an opacity follows each pixel's colour; a keyed pixel is white with opacity
        // 0.
        Bytes Pixels;
    } kCases[] = {
        {"1 bit", 1, gray, {0x80}, {}, {}, RGB, {255, 255, 255, 0, 0, 0}},
        {"1 bit, decoded", 1, gray, {0x80}, {0.8f, 0.2f}, {}, Gray, {51, 204}},
        {"1 bit, keyed", 1, gray, {0x80}, {}, {1, 1}, Gray, {255, 0, 0, 255}},
        {"2 bits", 2, gray, {0x60}, {}, {}, Gray, {85, 170}},
        {"4 bits, keyed", 4, gray, {0x35}, {}, {2, 3}, Gray, {255, 0, 85, 255}},
        {"8 bits, inverted and keyed", 8, gray, {1, 200}, {1, 0}, {200, 255}, Gray, {254, 255, 255, 0}},
        {"16 bits, keyed", 16, gray, {1, 2, 3, 4}, {}, {0x300, 0x3FF}, Gray, {1, 255, 255, 0}},
        {"indexes of 1 bit", 1, &palette, {0x80}, {}, {}, Gray, {20, 10}},
        {"indexes, turned round", 2, &palette, {0x10}, {3, 0}, {}, Gray, {40, 30}},
        {"an index beyond the palette", 8, &palette, {3, 4}, {0, 255}, {}, Gray, {40, 255}},
        {"RGB of 4 bits, keyed",
         4,
         rgb,
         {0x12, 0x31, 0x24},
         {},
         {1, 1, 2, 2, 0, 3},
         RGB,
         {255, 255, 255, 0, 17, 34, 68, 255}},
        {"RGB, decoded", 8, rgb, {0, 1, 2, 3, 4, 5}, {1, 0, 0, 1, 1, 1}, {}, RGB, {255, 1, 255, 252, 4, 255}},
        {"RGB to CMYK, keyed",
         8,
         rgb,
         {9, 255, 255, 255, 0, 0},
         {},
         {9, 9},
         CMYK,
         {0, 0, 0, 0, 0, 0, 255, 255, 0, 255}},
    };
    for (const auto& [name, bits, space, data, decode, key, model, pixels] : kCases) {
        TImageSource image = Image(2, 1, bits, space, data);
        image.Decode = decode;
        image.ColorKey = key;
        EXPECT_EQ(PixelsOf(Sample(image, {model, 2, 1})), pixels) << name;
    }

    // /Decode counts in the units of the colour space.
    TImageSource plain = Image(1, 1, 8, &lab, {153, 255, 0}), halved = Image(1, 1, 8, &lab, {255, 255, 0});
    const float decode[] = {0, 60, -50, 100, -100, 0};
    halved.Decode = decode;
    EXPECT_EQ(PixelsOf(Sample(halved, {RGB, 1, 1})), PixelsOf(Sample(plain, {RGB, 1, 1})));
}

TEST_F(Sampler, ImageMasksPaintTheFillColor)
{
    // 0x70 starts with 0111, and a 0 paints. One of four samples gives an opacity of 255 / 4, cut
    // to 63. With {1, 0} the ones paint, so the halves 01 and 11 give 127 and 255.
    TImageSource image = Image(4, 1, 1, nullptr, {0x70});
    image.IsImageMask = true;
    EXPECT_EQ(PixelsOf(Sample(image, {.Model = CMYK, .Width = 1, .Height = 1, .FillColor = PackCMYK(1, 2, 3, 4)})),
              (Bytes{1, 2, 3, 4, 63}));
    const float onesPaint[] = {1, 0};
    image.Decode = onesPaint;
    EXPECT_EQ(PixelsOf(Sample(image, {.Width = 2, .Height = 1, .FillColor = PackRGB(1, 2, 3)})),
              (Bytes{1, 2, 3, 127, 1, 2, 3, 255}));
}

TEST_F(Sampler, ReducesToMeansAndRepeatsWhereItEnlarges)
{
    // Ten rows are split at 0, 3, 6 and 10, and means are cut to whole numbers: (20 + 20 + 20 +
    // 27) / 4 = 21.75 gives 21.
    const TImageSource column = Image(1, 10, 8, gray, {0, 0, 3, 10, 10, 10, 20, 20, 20, 27});
    const CRasImage reduced = Sample(column, {Gray, 1, 3});
    EXPECT_EQ(PixelsOf(reduced), (Bytes{1, 10, 21}));
    // Row counts from the bottom, while Pixels starts at the top.
    EXPECT_EQ(*reduced.Row(0), 21);
    // The width is averaged to 5 and 25, and the three rows take the source rows 0, 0 and 1.
    EXPECT_EQ(PixelsOf(Sample(Image(2, 2, 8, gray, {0, 10, 20, 30}), {Gray, 1, 3})), (Bytes{5, 5, 25}));
}

TEST_F(Sampler, BitsAreReducedLikeOtherSamples)
{
    // 333 bits need 42 bytes, so three bits at the end of each row are padding that must not get
    // into the means.
    constexpr uint32_t kWidth = 333, kHeight = 600, kStride = 42;
    std::mt19937 random;
    Bytes bits(kStride * kHeight), bytes;
    for (uint8_t& byte : bits) byte = random() % 9 == 0 ? random() : &byte < &bits[10000] ? 0xFF : 0;
    for (uint32_t y = 0; y < kHeight; ++y) {
        for (uint32_t x = 0; x < kWidth; ++x) bytes.push_back(bits[y * kStride + x / 8] >> (7 - x % 8) & 1);
    }
    for (const auto& [width, height] : {std::pair(1u, 1u), {3, 2}, {100, 77}, {332, 601}, {1000, 50}}) {
        EXPECT_TRUE(PixelsOf(Sample(Image(kWidth, kHeight, 1, &palette, bits), {RGB, width, height})) ==
                    PixelsOf(Sample(Image(kWidth, kHeight, 8, &palette, bytes), {RGB, width, height})))
            << width << " x " << height;
    }
}

TEST_F(Sampler, PartsHaveThePixelsOfTheWhole)
{
    constexpr uint32_t kWidth = 333, kHeight = 100;
    std::mt19937 random;
    Bytes data(3 * kWidth * kHeight);
    for (uint8_t& byte : data) byte = random() % 5 == 0 ? random() : 0;
    const TImageSource mask = Image(kWidth / 3, kHeight, 4, gray, data);
    for (TImageSource image : {Image(kWidth, kHeight, 1, &palette, data), Image(kWidth, kHeight, 4, rgb, data),
                               Image(kWidth, 9, 8, rgb, data)}) {
        image.Mask = &mask;
        for (const auto& [width, height] : {std::pair(kWidth, kHeight), {40, 33}, {400, 50}, {1000, 1000}}) {
            const CRasImage whole = Sample(image, {RGB, width, height});
            // Seen is left, bottom, right and top as shares of the whole, with the height counted
            // from below: 0.5 to 0.55 are the rows from 0.45 to 0.5 when counted from the top. The
            // part may be larger than that, but must stay under 30% of the area.
            const CRasImage part = Sample(image, {.Width = width, .Height = height, .Seen = {0.3, 0.5, 0.6, 0.55}});
            EXPECT_EQ(std::pair(part.WholeWidth, part.WholeHeight), std::pair(whole.Width, whole.Height));
            EXPECT_LE(part.Left, 0.3 * whole.Width);
            EXPECT_GE(part.Left + part.Width, 0.6 * whole.Width);
            EXPECT_LE(part.Top, 0.45 * whole.Height);
            EXPECT_GE(part.Top + part.Height, 0.5 * whole.Height);
            EXPECT_LT(part.Width * part.Height, 0.3 * whole.Width * whole.Height);
            // The mask is cut at the same place as the image, so the same offsets have to fit
            // both.
            for (const auto& [cut, all] : {std::pair(&part, &whole), {part.MaskImage.get(), whole.MaskImage.get()}}) {
                for (uint32_t y = 0; y < part.Height; ++y) {
                    const uint8_t* const row = all->Pixels() + (y + part.Top) * all->RowBytes;
                    ASSERT_TRUE(std::equal(cut->Pixels() + y * cut->RowBytes, cut->Pixels() + (y + 1) * cut->RowBytes,
                                           row + part.Left * all->PixelSize))
                        << width << " x " << height << " row " << y;
                }
            }
        }
    }
}

TEST_F(Sampler, ChoosesTheSizeOfThePixels)
{
    const TImageSource coarse = Image(2, 2, 8, gray, {0}), fine = Image(40, 5, 8, gray, {0});
    const struct {
        const TImageSource* Mask;
        // With a mask, a huge device size ends at the larger of image and mask in each direction:
        // 40 is the mask's width, 10 the image's height.
        std::pair<uint32_t, uint32_t> Device, Result;
    } kCases[] = {
        {nullptr, {9, 30}, {9, 30}},   {nullptr, {10, 11}, {10, 10}}, {nullptr, {5, 100'000'000}, {5, 10}},
        {&coarse, {20, 20}, {10, 10}}, {&fine, {20, 20}, {20, 20}},   {&fine, {90'000, 90'000}, {40, 10}},
    };
    for (const auto& [mask, device, size] : kCases) {
        TImageSource image = Image(10, 10, 8, gray, {0});
        image.Mask = mask;
        const CRasImage result = Sample(image, {RGB, device.first, device.second});
        EXPECT_EQ(std::pair(result.Width, result.Height), size);
        // Counted from the 10 columns of the source, even where the result has another width.
        EXPECT_EQ(result.ScaleX, device.first / 10.0);
        if (!mask) continue;
        EXPECT_EQ(std::pair(result.MaskImage->Width, result.MaskImage->Height), size);
    }
}

TEST_F(Sampler, MasksBecomeOpacities)
{
    TImageSource stencil = Image(2, 1, 1, nullptr, {0x80}), inverted = Image(1, 1, 4, gray, {0x30});
    stencil.IsImageMask = true;
    const float decode[] = {1, 0};
    inverted.Decode = decode;
    // A stencil's 1 hides, so 0x80 gives 0 and 255. Inverted, 3 of 15 is 1 - 0.2 = 0.8, or 204,
    // and is repeated for the second pixel. A coloured mask counts by its gray: 0.3 * 255 gives
    // 77.
    const std::pair<TImageSource, Bytes> kCases[] = {
        {stencil, {0, 255}}, {inverted, {204, 204}}, {Image(2, 1, 8, rgb, {9, 9, 9, 255, 0, 0}), {9, 77}}};
    TImageSource image = Image(2, 1, 8, gray, {1, 2});
    for (const auto& [mask, opacities] : kCases) {
        image.Mask = &mask;
        EXPECT_EQ(PixelsOf(*Sample(image, {RGB, 2, 1}).MaskImage), opacities);
    }

    // A mask with an impossible depth is left out and the image still drawn; one with the wrong
    // colour space is reported but used.
    const TImageSource useless = Image(2, 1, 3, gray, {0});
    image.Mask = &useless;
    EXPECT_FALSE(Sample(image, {RGB, 2, 1}).MaskImage);
    EXPECT_EQ(LastMessage(), "Image mask with invalid bits per component!");
    const TImageSource photo = Image(70, 46, 8, gray, ToBytes(Rose("jpg")), {{TFilterKind::DCT}});
    image.Mask = &photo;
    EXPECT_TRUE(Sample(image, {RGB, 2, 1}).MaskImage);
    EXPECT_EQ(LastMessage(), "Wrong soft mask color space!");
}

TEST_F(Sampler, TakesTheMatteOutOfColors)
{
    IPDFColorSpace* const cmyk = &colors.Device(CMYK);
    // The matte m is taken out by m + (c - m) / opacity. With 51 / 255 = 0.2, black turns 40 into
    // 200, and white turns 230 into 255 - 25 / 0.2 = 130. Results are clamped, as 80 / 0.2 = 400
    // becomes 255. A pixel of opacity 0 stays as it is, and so does an image whose matte has
    // another number of components.
    const struct {
        const char* Name;
        IPDFColorSpace* Space;
        Bytes Mixed;
        std::vector<float> Matte, Decode;
        Bytes Opacities;
        ColorModel Model;
        Bytes Pixels;
    } kCases[] = {
        {"black", rgb, {40, 20, 0, 9, 8, 7}, {0, 0, 0}, {}, {51, 255}, RGB, {200, 100, 0, 9, 8, 7}},
        {"white", gray, {230, 255}, {1}, {}, {51, 51}, Gray, {130, 255}},
        {"a colour with each ink",
         cmyk,
         {51, 0, 0, 51, 51, 51, 51, 0},
         {.2f, 0, 0, 0},
         {},
         {51, 51},
         CMYK,
         {51, 0, 0, 255, 51, 255, 255, 0}},
        {"decoded before", gray, {235, 255}, {0}, {1, 0}, {51, 51}, Gray, {100, 0}},
        {"more than there can be", gray, {80, 10}, {0}, {}, {51, 0}, Gray, {255, 10}},
        {"one opacity for two pixels", gray, {40, 20}, {0}, {}, {51}, Gray, {200, 100}},
        {"of another colour space", rgb, {40, 20, 0, 9, 8, 7}, {0}, {}, {51, 51}, RGB, {40, 20, 0, 9, 8, 7}},
    };
    for (const auto& [name, space, mixed, matte, decode, opacities, model, pixels] : kCases) {
        TImageSource mask = Image(static_cast<uint32_t>(opacities.size()), 1, 8, gray, opacities);
        mask.Matte = matte;
        TImageSource image = Image(2, 1, 8, space, mixed);
        image.Decode = decode;
        image.Mask = &mask;
        EXPECT_EQ(PixelsOf(Sample(image, {model, 2, 1})), pixels) << name;
    }

    // A pixel that nobody sees doesn't darken its neighbour.
    TImageSource mask = Image(2, 1, 8, gray, {0, 255}), image = Image(2, 1, 8, gray, {0, 200});
    const float black[] = {0};
    mask.Matte = black;
    image.Mask = &mask;
    EXPECT_NEAR(PixelsOf(Sample(image, {Gray, 1, 1})).front(), 200, 1);
}

TEST_F(Sampler, MixesInksOnlyForThePixelsThatAreWanted)
{
    CPostScriptFunction tint("{ 1 exch sub exch 1 exch sub exch 1 }", 2, 3, false);
    CDeviceNColorSpace inks(colors, {TNameValue("One"), TNameValue("Two")}, *rgb, tint);
    Bytes samples(2 * 100 * 100);
    // The function gives (1 - One, 1 - Two, 1). The first ink alternates between 100 and 0, with
    // the mean 50, and the second is 255 throughout, so a pixel becomes 255 - 50 = 205, 0 and 255.
    for (size_t i = 0; i < samples.size(); ++i) samples[i] = i % 4 == 0 ? 100 : i % 2 == 0 ? 0 : 255;
    const TImageSource image = Image(100, 100, 8, &inks, samples);
    const uint64_t before = colors.Calculations.Left();
    EXPECT_EQ(PixelsOf(Sample(image, {RGB, 1, 2})), (Bytes{205, 0, 255, 205, 0, 255}));
    // Left goes down as functions are calculated. Two runs are allowed for 10,000 source pixels,
    // so the inks have to be averaged first and mixed only then.
    EXPECT_LE(before - colors.Calculations.Left(), 2 * tint.Work());
}

TEST_F(Sampler, SaysWhyAnImageCantBeDrawn)
{
    CPatternColorSpace pattern(colors, nullptr);
    // 65536 * 65536 is 2^32, which would be 0 in 32 bits, and the row of the next image has more
    // bytes than 32 bits can count. The DCT and CCITT filters get a single byte that is no
    // picture.
    const std::pair<TImageSource, const char*> kCases[] = {
        {Image(1, 1, 12, gray, {0, 0}), "Invalid bits per component!"},
        {Image(1, 1, 8, &pattern, {0}), "Invalid image color space!"},
        {Image(65536, 65536, 8, rgb, {0}), "Error decompressing image!"},
        {Image(UINT32_MAX, 1, 16, rgb, {0}), "Error decompressing image!"},
        {Image(1, 1, 8, rgb, {0}, {{TFilterKind::DCT}}), "Error decompressing image!"},
        {Image(8, 1, 1, gray, {0}, {{TFilterKind::CCITTFax, TCCITTParams{}}}), "Error decompressing image!"},
    };
    for (const auto& [image, message] : kCases) {
        log.Clear();
        EXPECT_FALSE(DecodeImage(image, {RGB, 1, 1}, colors));
        EXPECT_EQ(LastMessage(), message);
    }
    EXPECT_THROW(Sample(Image(1, 1, 8, gray, {0}, {{TFilterKind::Other}}), {RGB, 1, 1}), CDrvException);

    // A flag that isn't 0 stops the decoding, though the image itself could be drawn.
    const std::atomic<int32_t> abort = -1;
    EXPECT_FALSE(DecodeImage(Image(1, 1, 8, gray, {0}), {.Width = 1, .Height = 1, .AbortFlag = &abort}, colors));
}

} // namespace
