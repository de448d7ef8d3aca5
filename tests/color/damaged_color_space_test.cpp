#include "core/bytes/read_file.h"
#include "pdf/color/color.h"
#include "pdf/color/color_context.h"
#include "pdf/color/device_n_color_space.h"
#include "pdf/color/icc_color_space.h"
#include "pdf/color/indexed_color_space.h"
#include "pdf/color/pattern_color_space.h"
#include "pdf/color/sampled_function.h"
#include "pdf/color/separation_color_space.h"
#include "tests/error_of.h"

#include <gmock/gmock.h>
#include <vector>

using namespace Corvane;
using namespace DOCDRV;
using testing::ElementsAre;

// Colour spaces as damaged or hostile files have them.
namespace {

struct DamagedColorSpaces : testing::Test {
    DamagedColorSpaces() { context.Management.SwitchOn({.Device = CLR::CColorProfile::SRGB()}, {}); }

    uint32_t ToRGB(IPDFColorSpace& space, std::vector<float> components)
    {
        TPDFColor color(space);
        color.SetComponents(components);
        return color.ConvertToDevice(ColorModel::RGB);
    }

    TLockRecord lock;
    CErrorLog log{lock};
    CColorContext context{log};
    IPDFColorSpace& cmyk = context.Device(ColorModel::CMYK);
    CSampledFunction tint; // without its entries
};

} // namespace

TEST_F(DamagedColorSpaces, UseNoProfileThatDoesntFit)
{
    CICCProfStream stream;
    stream.SetProfile(ReadFile("/usr/share/color/icc/ghostscript/default_cmyk.icc"));
    stream.Alternate = &cmyk;
    stream.Components = 1; // as /N says
    CICCBasedColorSpace space(context, stream);
    EXPECT_EQ(ToRGB(space, {0.2f}), 0x333333);
    EXPECT_EQ(ToRGB(space, {1}), 0xFFFFFF);
    EXPECT_EQ(log.Count(), 1u);

    CICCProfStream damaged;
    damaged.Stream = CComprStream({1, 2, 3}, {{TFilterKind::DCT}});
    damaged.Components = 3;
    CICCBasedColorSpace unusable(context, damaged);
    EXPECT_EQ(ToRGB(unusable, {0, 0, 1}), 0xFF0000);

    damaged.Components = 2;
    CICCBasedColorSpace impossible(context, damaged);
    EXPECT_EQ(ErrorOf([&] { impossible.Converter(ColorModel::RGB, {}); }), Error::InvalidBaseColorSpace);
}

TEST_F(DamagedColorSpaces, HavePalettesOfAnySize)
{
    IPDFColorSpace& rgb = context.Device(ColorModel::RGB);
    CIndexedColorSpace negative(context, rgb, -1, CComprStream({1, 2, 3, 4}));
    EXPECT_EQ(ToRGB(negative, {0}), 0x030201);
    EXPECT_EQ(ToRGB(negative, {200}), 0x030201);
    CIndexedColorSpace tooShort(context, rgb, 1'000'000, CComprStream({1, 2, 3, 4}));
    EXPECT_EQ(tooShort.MaxIndex(), 255);
    EXPECT_EQ(ToRGB(tooShort, {1}), 0x000004);
    EXPECT_EQ(ToRGB(tooShort, {-7}), 0x030201);
    EXPECT_EQ(ToRGB(tooShort, {1e30f}), 0);
}

TEST_F(DamagedColorSpaces, PaintWithInkThatNothingStandsFor)
{
    CSeparationColorSpace spot(context, TNameValue("Spot"), cmyk, tint);
    EXPECT_EQ(ErrorOf([&] { spot.Converter(ColorModel::RGB, {}); }), Error::ErrorReadingPDFFunction);
    EXPECT_EQ(ToRGB(spot, {0.2f}), 0xCCCCCC);
    EXPECT_EQ(ToRGB(spot, {1}), 0);
    CPatternColorSpace pattern(context, nullptr);
    EXPECT_EQ(ToRGB(pattern, {}), 0);
}

TEST_F(DamagedColorSpaces, ArentBuiltOnThoseThatCantBeTheirBase)
{
    CSeparationColorSpace spot(context, TNameValue("Spot"), cmyk, tint);
    CIndexedColorSpace palette(context, cmyk, 0, {});
    const auto deviceN = [&](size_t count, IPDFColorSpace& alternate) {
        return ErrorOf([&] { CDeviceNColorSpace(context, std::vector<TNameValue>(count), alternate, tint); });
    };
    EXPECT_EQ(deviceN(0, cmyk), Error::InvalidBaseColorSpace);
    EXPECT_EQ(deviceN(1, spot), Error::InvalidBaseColorSpace);
    EXPECT_EQ(deviceN(33, cmyk), Error::TooManyColorants);
    EXPECT_EQ(deviceN(32, cmyk), 0);
    EXPECT_EQ(ErrorOf([&] { CSeparationColorSpace(context, {}, palette, tint); }), Error::InvalidBaseColorSpace);
    EXPECT_EQ(ErrorOf([&] { CIndexedColorSpace(context, palette, 0, {}); }), Error::InvalidBaseColorSpace);
}
