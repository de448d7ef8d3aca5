/*
 * Builds converters between device models without profiles. DeviceConverter picks one by source
 * and target: RGB and CMYK sources get a formula wrapped in CFormulaConverter, any other source a
 * table with an entry for each of the 256 gray levels. The formulas hold no state, so the wrapper
 * calls them statically, both for a single colour given as floats and for runs of pixels given as
 * bytes.
 */
#include "pdf/color/device_converter.h"

#include "core/base/saturate.h"

#include <algorithm>
#include <array>

namespace Corvane {

using namespace DOCDRV;

namespace {

// The lowest byte comes first: 0x112233 is written as 0x33, 0x22, 0x11.
void WriteRGB(uint32_t packed, uint8_t* out)
{
    for (int i = 0; i < 3; ++i) out[i] = static_cast<uint8_t>(packed >> 8 * i);
}

// A formula takes the bytes of a colour, or its floats where that makes a difference.
template <size_t Components>
struct TSame {
    static constexpr size_t kComponents = Components;
    static void Convert(const uint8_t* in, uint8_t* out) { std::copy_n(in, Components, out); }
};

struct TRGBToCMYK {
    static constexpr size_t kComponents = 3;
    static void Convert(const uint8_t* in, uint8_t* out)
    {
        // The darkness that all three share becomes black and is taken off each ink. None can fall
        // below zero, as black is the smallest of the three. RGB 200, 100, 50 gives black 55 and
        // the inks 0, 100, 150.
        const uint8_t black = 255 - std::max({in[0], in[1], in[2]});
        for (int i = 0; i < 3; ++i) out[i] = 255 - in[i] - black;
        out[3] = black;
    }
};

struct TRGBToGray {
    static constexpr size_t kComponents = 3;
    static void Convert(const uint8_t* in, uint8_t* out) { *out = GrayOf(in[0], in[1], in[2]); }
};

struct TCMYKToRGB {
    static constexpr size_t kComponents = 4;
    static void Convert(const float* in, uint8_t* out) { WriteRGB(CMYKToRGB(in[0], in[1], in[2], in[3]), out); }
    static void Convert(const uint8_t* in, uint8_t* out)
    {
        const float inks[] = {in[0] / 255.0f, in[1] / 255.0f, in[2] / 255.0f, in[3] / 255.0f};
        Convert(inks, out);
    }
};

struct TCMYKToGray {
    static constexpr size_t kComponents = 4;
    static void Convert(const float* in, uint8_t* out)
    {
        *out = ToByte(1 - (0.3f * in[0] + 0.59f * in[1] + 0.11f * in[2] + in[3]));
    }
    // The inks can add up to more than 255, hence the limit: black 200 with 100 from the other
    // three would be -45 and becomes 0.
    static void Convert(const uint8_t* in, uint8_t* out)
    {
        *out = std::max(255 - in[3] - GrayOf(in[0], in[1], in[2]), 0);
    }
};

template <class Formula>
class CFormulaConverter : public CColorConverter
{
public:
    explicit CFormulaConverter(ColorModel target) : CColorConverter(Formula::kComponents, target) {}

protected:
    void Compute(const float* color, uint8_t* out) const override
    {
        // A formula with an overload for floats gets the colour unrounded. For the others it's
        // brought to bytes first, so that a single colour comes out like a pixel of the same
        // bytes.
        if constexpr (requires { Formula::Convert(color, out); }) {
            Formula::Convert(color, out);
        } else {
            std::array<uint8_t, Formula::kComponents> bytes;
            std::transform(color, color + bytes.size(), bytes.begin(), ToByte);
            Formula::Convert(bytes.data(), out);
        }
    }
    void ComputePixels(const uint8_t* in, uint8_t* out, size_t count) const override
    {
        // Source and target have the same model here, so a run of pixels is a single copy.
        if constexpr (std::is_same_v<Formula, TSame<Formula::kComponents>>) {
            std::copy_n(in, count * Formula::kComponents, out);
        } else {
            const size_t outputs = Outputs();
            for (; count > 0; --count, in += Formula::kComponents, out += outputs) Formula::Convert(in, out);
        }
    }
};

template <class Formula>
TConverterPtr Make(ColorModel target)
{
    return std::make_shared<const CFormulaConverter<Formula>>(target);
}

TConverterPtr GrayConverter(ColorModel target)
{
    Bytes table;
    for (int gray = 0; gray < 256; ++gray) {
        const auto byte = static_cast<uint8_t>(gray);
        // In CMYK gray is made with black alone: level 200 gives 0, 0, 0, 55. Other targets repeat
        // the level for each component.
        if (target == ColorModel::CMYK)
            table.insert(table.end(), {0, 0, 0, static_cast<uint8_t>(255 - byte)});
        else
            table.insert(table.end(), ComponentsOf(target), byte);
    }
    return std::make_shared<const CTableConverter>(std::move(table), target);
}

} // namespace

TConverterPtr DeviceConverter(ColorModel source, ColorModel target)
{
    switch (source) {
    case ColorModel::RGB:
        if (target == ColorModel::CMYK) return Make<TRGBToCMYK>(target);
        if (target == ColorModel::Gray) return Make<TRGBToGray>(target);
        return Make<TSame<3>>(target);
    case ColorModel::CMYK:
        if (target == ColorModel::RGB) return Make<TCMYKToRGB>(target);
        if (target == ColorModel::Gray) return Make<TCMYKToGray>(target);
        return Make<TSame<4>>(target);
    default: return GrayConverter(target);
    }
}

} // namespace Corvane
