#include "pdf/images/spot_images.h"

#include "core/syntax/stream.h"
#include "pdf/color/spot_colors.h"

#include <string_view>
#include <vector>

namespace Corvane {

using namespace DOCDRV;

namespace {

CPDFColors::TSpaceName NameOf(const CPDFColors& colors, const IPDFColorSpace& space)
{
    const auto type = static_cast<int32_t>(space.Type());
    if (space.IsDevice()) return {type, -1};
    int32_t handle = 0;
    while (&colors.Space(handle) != &space) ++handle;
    return {type, handle};
}

// The tint lies so deep on the stack.
void WriteTintTerm(CStream& out, float weight, size_t depth)
{
    if (weight == 0) return out.Write("0 ");
    if (weight == 1) return out.Printf("%u index ", depth);
    out.Printf("%u index %.2f mul ", depth, weight);
}

} // namespace

IPDFColorSpace& PrepareSpotColors(CPDFColors& colors, std::span<const TSpotColor> spots, IPDFColorSpace& process)
{
    const TColorSpaceType type = process.Type();
    if ((type != TColorSpaceType::CMYK && type != TColorSpaceType::ICCBased) || process.Components() != 4)
        throw CDrvException(Error::UnsupportedColorDepth);

    const CPDFColors::TSpaceName alternate = NameOf(colors, process);
    std::vector<TInkWeights> inks{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};
    std::vector<TNameValue> colorants{TNameValue("Cyan"), TNameValue("Magenta"), TNameValue("Yellow"),
                                      TNameValue("Black")};
    std::vector<TNameValue> names;
    std::vector<int32_t> separations;
    for (const TSpotColor& spot : spots) {
        const uint32_t tint = ConvertPackedColor(ColorModel::RGB, ColorModel::CMYK, spot.Color);
        const auto part = [&](int shift) { return static_cast<uint8_t>(tint >> shift) / 255.0f; };
        inks.push_back({part(24), part(16), part(8), part(0)});
        names.push_back(spot.Name);
        separations.push_back(CreateSeparation(colors, spot.Name, alternate, tint));
    }
    colorants.insert(colorants.end(), names.begin(), names.end());
    const int32_t space = CreateDeviceN(colors, std::move(colorants), BuildTintTransformCode(inks), alternate);
    SetSeparations(colors, space, names, separations);
    return colors.Space(space);
}

std::string BuildTintTransformCode(std::span<const TInkWeights> inks)
{
    CStream out;
    out.Put('{');
    for (size_t component = 0; component < TInkWeights().size(); ++component) {
        // Each term that is pushed moves the tints one place deeper.
        const size_t depth = inks.size() - 1 + component;
        for (const TInkWeights& weights : inks) WriteTintTerm(out, weights[component], depth);
        for (size_t i = 1; i < inks.size(); ++i) out.Write("add ");
    }
    out.Printf("%u 4 roll", inks.size() + 4);
    for (size_t i = 0; i < inks.size(); ++i) out.Write(" pop");
    out.Put('}');
    return std::string(out.Text());
}

} // namespace Corvane
