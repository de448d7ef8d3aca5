/*
 * Tests colours without a document: a lock, an error log and a colour context are enough to build
 * the Lab space and the palette on. A colour is set from a packed number or from components and is
 * then converted, written as an operator or classified. The last tests turn to lookup tables and
 * rows of pixels, and to the limit on calculations that the context carries. Packed RGB has red in
 * the lowest byte, packed CMYK has cyan in the highest.
 */
#include "core/base/lock_record.h"
#include "pdf/color/cie_color_spaces.h"
#include "pdf/color/classify_color.h"
#include "pdf/color/color.h"
#include "pdf/color/color_context.h"
#include "pdf/color/device_n_color_space.h"
#include "pdf/color/indexed_color_space.h"
#include "pdf/color/lookup_table.h"
#include "pdf/color/postscript_function.h"
#include "tests/error_of.h"

#include <gmock/gmock.h>
#include <vector>

using namespace Corvane;
using namespace DOCDRV;
using testing::ElementsAre;
using testing::FloatEq;
using testing::Pointwise;

namespace {

struct Colors : testing::Test {
    std::string FillOp(const TPDFColor& color)
    {
        CStream out;
        WriteFillColorOp(color, out);
        return std::string(out.Text());
    }

    // The order of these members matters: each is built from one before it, log from lock, context
    // from log and the colour spaces from context, and must be destroyed before it.
    TLockRecord lock;
    CErrorLog log{lock};
    CColorContext context{log};
    CLabColorSpace lab{context};
    // 2 is the highest index, not the count: the nine bytes are red, green and blue.
    CIndexedColorSpace palette{context, context.Device(ColorModel::RGB), 2,
                               CComprStream({255, 0, 0, 0, 255, 0, 0, 0, 255})};
};

} // namespace

TEST_F(Colors, ReadPackedColoursAsTheirColourSpaceHasThem)
{
    // Values out of range are cut off, so gray 300 becomes 1. In the Lab value 0xF064C8, L is 0xC8
    // = 200 and limited to 100, a is 0x64 = 100, and b is the signed byte 0xF0, 240 - 256 = -16.
    const struct {
        TPDFColor Color;
        uint32_t Packed;
        std::vector<float> Components;
        const char* Operator;
    } cases[] = {
        {TPDFColor(ColorModel::RGB), 0x0000FF, {1, 0, 0}, "1 0 0 rg\n"},
        {TPDFColor(ColorModel::CMYK), 0xFF000000, {1, 0, 0, 0}, "1 0 0 0 k\n"},
        {TPDFColor(ColorModel::Gray), 300, {1}, "1 g\n"},
        {TPDFColor(lab), 0xF064C8, {100, 100, -16}, "100 100 -16 sc\n"},
        {TPDFColor(palette), 2, {2}, "2 sc\n"},
    };
    for (auto [color, packed, components, op] : cases) {
        color.SetPacked(packed);
        EXPECT_THAT(color.Components(), Pointwise(FloatEq(), components)) << op;
        EXPECT_EQ(FillOp(color), op);
        const TPDFColor copy = color;
        // What GetPacked returns must set the same colour again, also where the first value was
        // cut off.
        color.SetPacked(color.GetPacked());
        EXPECT_EQ(color, copy) << op;
    }
}

TEST_F(Colors, AreWrittenAsGrayWhenTheyAreBlackOrWhite)
{
    TPDFColor color(ColorModel::RGB);
    // A new RGB colour is black. Black and white are written with the shorter gray operator, while
    // 1 1 .5 has unequal channels and stays RGB.
    EXPECT_EQ(FillOp(color), "0 g\n");
    color.SetPacked(0xFFFFFF);
    EXPECT_EQ(FillOp(color), "1 g\n");
    CStream out;
    WriteStrokeColorOp(color, out);
    color.SetComponents(std::vector<float>{1, 1, 0.5f});
    WriteStrokeColorOp(color, out);
    color.WriteArray(out, "/C");
    EXPECT_EQ(out.Text(), "1 G\n1 1 .5 RG\n/C[1 1 .5]");
}

TEST_F(Colors, ConvertToEveryDeviceModel)
{
    const auto all = [](const TPDFColor& color) {
        return std::vector{color.ConvertToDevice(ColorModel::RGB), color.ConvertToDevice(ColorModel::CMYK),
                           color.ConvertToDevice(ColorModel::Gray)};
    };
    const auto with = [](TPDFColor color, std::vector<float> components) {
        color.SetComponents(components);
        return color;
    };
    // Without a colour space, each channel of CMYK just loses light.
    EXPECT_THAT(all(TPDFColor(ColorModel::RGB, 0x0000FF)), ElementsAre(0x0000FF, 0x00FFFF00, 77));
    // A new CMYK colour is pure black ink. Gray weighs red with 0.3, so red gives 76.5, rounded to
    // 77, and cyan the remaining 0.7, which is 178.5, rounded to 179.
    EXPECT_THAT(all(TPDFColor(ColorModel::CMYK)), ElementsAre(0, 0x000000FF, 0));
    EXPECT_THAT(all(TPDFColor(ColorModel::CMYK, 0xFF000000)), ElementsAre(0xFFFF00, 0xFF000000, 179));
    // 0.5 rounds up to level 128, and black ink makes up the rest, 255 - 128 = 127.
    EXPECT_THAT(all(with(TPDFColor(ColorModel::Gray), {0.5f})), ElementsAre(0x808080, 127, 128));
    // Out of range, they're cut off.
    EXPECT_THAT(all(with(TPDFColor(ColorModel::RGB), {1.5f, -1, 0})), ElementsAre(0x0000FF, 0x00FFFF00, testing::_));

    // In the context's CMYK space, a new colour comes out with all four inks full instead of black
    // alone.
    EXPECT_THAT(all(TPDFColor(context.Device(ColorModel::CMYK))), ElementsAre(0, 0xFFFFFFFF, 0));
    // Entry 1 is green, and 0.59 * 255 = 150.45 gives its gray.
    EXPECT_THAT(all(with(TPDFColor(palette), {1})), ElementsAre(0x00FF00, 0xFF00FF00, 150));
    EXPECT_EQ(with(TPDFColor(palette), {7}).ConvertToDevice(ColorModel::RGB), 0xFF0000); // the last colour
}

TEST_F(Colors, BecomeNumbersForEveryDeviceModel)
{
    // In the CMYK row, K is added to each ink: green is 1 - 0 - 0.2 = 0.8 and blue 1 - 0.2 - 0.2 =
    // 0.6. Gray is taken from the inks and not from that RGB: 1 - (0.3 + 0.11 * 0.2 + 0.2) =
    // 0.478.
    const struct {
        TPDFColor Color;
        std::vector<float> RGB, CMYK, Gray;
        bool IsCMYKOrGray;
    } cases[] = {
        {TPDFColor(ColorModel::Gray, 51), {0.2f, 0.2f, 0.2f}, {0, 0, 0, 0.8f}, {0.2f}, true},
        {TPDFColor(ColorModel::RGB, 0x0033FF), {1, 0.2f, 0}, {0, 0.8f, 1, 0}, {0.418f}, false},
        {TPDFColor(ColorModel::CMYK, 0xFF003333), {0, 0.8f, 0.6f}, {1, 0, 0.2f, 0.2f}, {0.478f}, true},
        {TPDFColor(palette), {1, 0, 0}, {0, 1, 1, 0}, {0.302f}, false},
    };
    for (const auto& c : cases) {
        const auto converted = [&](ColorModel model) {
            std::array<float, 4> values{};
            // ConvertToDeviceF returns how many values it has written, here 3, 4 or 1, so a wrong
            // count fails the comparison as well.
            return std::vector(values.begin(), values.begin() + c.Color.ConvertToDeviceF(model, values));
        };
        EXPECT_THAT(converted(ColorModel::RGB), Pointwise(testing::FloatNear(0.005f), c.RGB));
        EXPECT_THAT(converted(ColorModel::CMYK), Pointwise(testing::FloatNear(0.005f), c.CMYK));
        EXPECT_THAT(converted(ColorModel::Gray), Pointwise(testing::FloatNear(0.005f), c.Gray));
        EXPECT_EQ(c.Color.IsCMYKOrGray(), c.IsCMYKOrGray);
        EXPECT_FALSE(c.Color.IsSpotOrPattern());
    }
}

TEST_F(Colors, AreToldFromGray)
{
    // Near-black such as 0x030303 counts as black, and so does full K with other inks beneath it.
    // Half-strength K alone is neutral, whereas a middle value of the gray model has a look of its
    // own.
    const struct {
        TPDFColor Color;
        TColorLook Look;
    } cases[] = {
        {TPDFColor(ColorModel::RGB, 0x030303), TColorLook::Black},
        {TPDFColor(ColorModel::RGB, 0x808080), TColorLook::Neutral},
        {TPDFColor(ColorModel::RGB, 0x0000FF), TColorLook::Chromatic},
        {TPDFColor(ColorModel::CMYK, 0x00000000), TColorLook::White},
        {TPDFColor(ColorModel::CMYK, 0x10FF10FF), TColorLook::Black},
        {TPDFColor(ColorModel::CMYK, 0x00000080), TColorLook::Neutral},
        {TPDFColor(ColorModel::Gray, 128), TColorLook::Gray},
        {TPDFColor(palette), TColorLook::Chromatic}, // red
        {TPDFColor(lab), TColorLook::Black},
    };
    for (const auto& [color, look] : cases) EXPECT_EQ(Classify(color), look) << FillOp(color);
}

TEST_F(Colors, OfImagesAreLookedUpInOneTable)
{
    constexpr auto kIntent = TRenderingIntent::Perceptual;
    const Bytes levels = BuildLookupTable(context.Device(ColorModel::Gray), ColorModel::RGB, kIntent);
    // There is one entry for each value of a byte, so entry 9 starts at byte 27.
    ASSERT_EQ(levels.size(), 3 * 256u);
    EXPECT_THAT(Bytes(&levels[3 * 9], &levels[3 * 10]), ElementsAre(9, 9, 9));

    const Bytes inks = BuildLookupTable(palette, ColorModel::CMYK, kIntent);
    ASSERT_EQ(inks.size(), 4 * 256u);
    // The palette fills three entries and the fourth stays zero. A single colour with an index
    // that is too high gets the last colour instead.
    EXPECT_THAT(Bytes(&inks[0], &inks[16]), ElementsAre(0, 255, 255, 0, 255, 0, 255, 0, 255, 255, 0, 0, 0, 0, 0, 0));
}

// The inks of a pixel are printed over each other where CMYK stands for them.
TEST_F(Colors, OfSeveralInksMixInPixels)
{
    for (const auto model : {ColorModel::CMYK, ColorModel::RGB}) {
        // Both programs describe the same inks. The one for RGB turns the tints a and b into 1 -
        // a, 1 - b, 1: the first ink takes away red, the second green.
        const bool isCMYK = model == ColorModel::CMYK;
        // The first ink is cyan and the second magenta, as light in RGB.
        CPostScriptFunction tint(isCMYK ? "{ 0 0 }" : "{ 1 exch sub exch 1 exch sub exch 1 }", 2, isCMYK ? 4 : 3,
                                 false);
        CDeviceNColorSpace space(context, {TNameValue("One"), TNameValue("Two")}, context.Device(model), tint);
        // Two bytes a pixel, one for each ink: none, the first, the second, then both twice. The
        // CMYK expected is the same for either alternate space.
        const uint8_t pixels[] = {0, 0, 255, 0, 0, 255, 255, 255, 255, 255};
        Bytes inks(20);
        space.Converter(ColorModel::CMYK, TRenderingIntent::Perceptual)->ConvertPixels(pixels, inks);
        EXPECT_THAT(inks, ElementsAre(0, 0, 0, 0, 255, 0, 0, 0, 0, 255, 0, 0, 255, 255, 0, 0, 255, 255, 0, 0));
    }
}

TEST_F(Colors, AreCalculatedAsLongAsThatIsAllowed)
{
    CPostScriptFunction tint("{ add 2 div }", 2, 1, false);
    CDeviceNColorSpace space(context, {TNameValue("One"), TNameValue("Two")}, context.Device(ColorModel::Gray), tint);
    const uint8_t pixels[] = {0, 0, 0, 0, 0, 0, 255, 255};
    Bytes grays(4);
    const auto convert = [&] {
        space.Converter(ColorModel::Gray, TRenderingIntent::Perceptual)->ConvertPixels(pixels, grays);
    };
    // The budget belongs to the context, not to the converter, which is fetched anew for each
    // call. It lasts for the first conversion, and what that has used is missing in the second,
    // which therefore fails.
    context.Calculations = WorkBudget(6);
    convert();
    EXPECT_THAT(grays, ElementsAre(0, 0, 0, 255));
    EXPECT_EQ(ErrorOf(convert), Error::RecursionTooDeep);
}
