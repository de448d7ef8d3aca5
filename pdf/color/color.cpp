/*
 * Keeps a colour as floats in the units of its colour space and turns it into packed values,
 * device colours and operators of page content. A colour without a colour space object is
 * converted by the formulas here, while any other asks the converter of its space. Packed RGB has
 * its first component in the lowest byte and packed CMYK in the highest, which the methods that
 * read and write packed values must agree on. The colour space isn't owned, so it has to outlive
 * the colour.
 */
#include "pdf/color/color.h"

#include "core/base/saturate.h"
#include "core/errors/error.h"
#include "pdf/color/color_space.h"
#include "pdf/writer/write_array.h"

#include <algorithm>
#include <initializer_list>

namespace Corvane {

using namespace DOCDRV;

namespace {

bool IsDeviceN(TColorSpaceType type)
{
    return type == TColorSpaceType::DeviceN || type == TColorSpaceType::NChannel;
}

// More of a component is more of an ink.
bool IsInk(TColorSpaceType type)
{
    return type == TColorSpaceType::CMYK || type == TColorSpaceType::Separation || IsDeviceN(type);
}

// Device colours without a colour space have formulas of their own.
uint32_t ConvertPlain(TColorSpaceType type, std::span<const float> color, ColorModel model)
{
    const auto& c = color;
    if (type == TColorSpaceType::CMYK) {
        // Black is added to the ink, and ToByte stops at 0 when both exceed 1: cyan 0.7 with black
        // 0.5 gives -0.2, thus no red.
        const auto light = [&](float ink) { return ToByte(1 - (ink + c[3])); };
        switch (model) {
        case ColorModel::RGB: return PackRGB(light(c[0]), light(c[1]), light(c[2]));
        case ColorModel::CMYK: return PackCMYK(ToByte(c[0]), ToByte(c[1]), ToByte(c[2]), ToByte(c[3]));
        default: return light(0.3f * c[0] + 0.59f * c[1] + 0.11f * c[2]);
        }
    }
    if (type == TColorSpaceType::RGB) {
        if (model == ColorModel::Gray) return ToByte(0.3f * c[0] + 0.59f * c[1] + 0.11f * c[2]);
        return ConvertPackedColor(ColorModel::RGB, model, PackRGB(ToByte(c[0]), ToByte(c[1]), ToByte(c[2])));
    }
    // Reads the first component alone, so the single float that ConvertToDevice passes for a
    // damaged colour space is enough.
    return ConvertPackedColor(ColorModel::Gray, model, ToByte(c[0]));
}

// The names for either filling or stroking. Any serves the types that OperatorFor doesn't list,
// such as spot colours.
struct TColorOps {
    std::string_view RGB, CMYK, Gray, Calibrated, Any;
};

std::string_view OperatorFor(TColorSpaceType type, const TColorOps& ops)
{
    switch (type) {
    case TColorSpaceType::RGB: return ops.RGB;
    case TColorSpaceType::CMYK: return ops.CMYK;
    case TColorSpaceType::Gray: return ops.Gray;
    case TColorSpaceType::CalGray:
    case TColorSpaceType::CalRGB:
    case TColorSpaceType::Lab: return ops.Calibrated;
    default: return ops.Any;
    }
}

void WriteColorOp(const TPDFColor& color, CStream& out, const TColorOps& ops)
{
    const auto components = color.Components();
    switch (color.Type()) {
    // The operator for a pattern needs the pattern's name, which a TPDFColor doesn't hold.
    case TColorSpaceType::Pattern: return;
    case TColorSpaceType::Indexed:
        // A palette's index is written as a whole number, rounded: 2.6 becomes 3.
        return out.Printf("%d %s\n", int{Saturate<uint8_t>(components[0] + 0.5f)}, ops.Calibrated);
    case TColorSpaceType::RGB:
        // The comparison is exact and takes in just the two ends, so 0.5 0.5 0.5 is still written
        // as RGB.
        for (const float gray : {0.0f, 1.0f})
            if (std::ranges::count(components, gray) == 3) return out.Printf("%f %s\n", gray, ops.Gray);
        break;
    default: break;
    }
    for (const float component : components) out.Printf("%f ", component);
    out.Printf("%s\n", OperatorFor(color.Type(), ops));
}

} // namespace

// The cast needs ColorModel and the first three values of TColorSpaceType to be in the same order.
// DeviceModel() casts back on the same ground.
TPDFColor::TPDFColor(ColorModel model)
    : m_type(static_cast<TColorSpaceType>(model)), m_count(static_cast<uint8_t>(ComponentsOf(model)))
{
    SetBlack();
}

TPDFColor::TPDFColor(ColorModel model, uint32_t packed) : TPDFColor(model)
{
    SetPacked(packed);
}

// Components beyond kMaxComponents are cut off, so m_count always fits the array.
TPDFColor::TPDFColor(IPDFColorSpace& space)
    : m_space(&space), m_type(space.Type()), m_count(static_cast<uint8_t>(std::min(space.Components(), kMaxComponents)))
{
    if (IsInk(m_type)) std::fill_n(m_components.begin(), m_count, 1.0f);
}

void TPDFColor::SetPacked(uint32_t packed)
{
    const uint8_t bytes[] = {static_cast<uint8_t>(packed), static_cast<uint8_t>(packed >> 8),
                             static_cast<uint8_t>(packed >> 16), static_cast<uint8_t>(packed >> 24)};
    if (m_type == TColorSpaceType::Pattern || m_count > 4) return;
    if (m_count == 1 && !IsDeviceN(m_type)) {
        // Limited, not cut to its low byte: 256 becomes 255 and not 0.
        const auto byte = static_cast<uint8_t>(std::min<uint32_t>(packed, 255));
        SetBytes({&byte, 1});
    } else if (m_count == 3 && !IsDeviceN(m_type)) {
        SetBytes(std::span(bytes).first(3));
    } else {
        // Colorants lie as in CMYK, the first in the highest byte. SetBytes takes just as many as
        // there are, so 0x80FF0000 gives two colorants 128/255 and 1.
        const uint8_t highFirst[] = {bytes[3], bytes[2], bytes[1], bytes[0]};
        SetBytes(highFirst);
    }
}

void TPDFColor::SetBytes(std::span<const uint8_t> bytes)
{
    const size_t count = std::min<size_t>(bytes.size(), m_count);
    // Lab bytes aren't scaled: an L of 120 is limited to 100, and the byte 200 means -56 for a or
    // b.
    if (m_space && m_space->IsLab()) {
        // a and b are signed.
        for (size_t i = 0; i < count; ++i)
            m_components[i] = i == 0 ? std::min<float>(bytes[i], 100) : static_cast<int8_t>(bytes[i]);
        return;
    }
    const float unit = m_type == TColorSpaceType::Indexed ? 1 : 255;
    for (size_t i = 0; i < count; ++i) m_components[i] = bytes[i] / unit;
}

// Values are stored without limits; the conversions to bytes clamp them later.
void TPDFColor::SetComponents(std::span<const float> components)
{
    std::copy_n(components.begin(), std::min<size_t>(components.size(), m_count), m_components.begin());
}

void TPDFColor::SetComponents(std::span<const double> components)
{
    std::transform(components.begin(), components.begin() + std::min<size_t>(components.size(), m_count),
                   m_components.begin(), [](double component) { return static_cast<float>(component); });
}

void TPDFColor::SetBlack()
{
    std::fill_n(m_components.begin(), m_count, 0.0f);
    // With all inks at 0 the paper would stay white, so black ink, or the one tint of a
    // Separation, is set to full.
    if (m_type == TColorSpaceType::CMYK) m_components[3] = 1;
    if (m_type == TColorSpaceType::Separation) m_components[0] = 1;
}

uint32_t TPDFColor::GetPacked() const
{
    const auto& c = m_components;
    if (m_type == TColorSpaceType::Indexed) return Saturate<uint8_t>(c[0] + 0.5f);
    // The inverse of SetBytes for Lab: an a of -56 goes back into the byte 200.
    if (m_space && m_space->IsLab())
        return PackRGB(Saturate<uint8_t>(c[0] + 0.5f), static_cast<uint8_t>(SaturateRound<int8_t>(c[1])),
                       static_cast<uint8_t>(SaturateRound<int8_t>(c[2])));
    switch (m_count) {
    case 3: return PackRGB(ToByte(c[0]), ToByte(c[1]), ToByte(c[2]));
    case 4: return PackCMYK(ToByte(c[0]), ToByte(c[1]), ToByte(c[2]), ToByte(c[3]));
    default: return ToByte(c[0]);
    }
}

ColorModel TPDFColor::DeviceModel() const
{
    if (m_type > TColorSpaceType::Gray) throw CDrvException(Error::InvalidBaseColorSpace);
    return static_cast<ColorModel>(m_type);
}

// A CDrvException from the colour space doesn't reach the caller. The first component then stands
// for the whole colour, turned round for inks: a tint of 0.8 becomes a gray of 0.2.
uint32_t TPDFColor::ConvertToDevice(ColorModel model, TRenderingIntent intent) const
{
    if (!m_space) return ConvertPlain(m_type, m_components, model);
    try {
        return m_space->Converter(model, intent)->ConvertToPacked(Components());
    } catch (const CDrvException&) { // a damaged colour space still has light or ink
        const float light = IsInk(m_type) ? 1 - m_components[0] : m_components[0];
        return ConvertPlain(TColorSpaceType::Gray, {&light, 1}, model);
    }
}

// Returns 0 and leaves out untouched for a pattern without a base. Colours with a colour space
// pass through packed bytes and so come in steps of 1/255, while the formulas further down keep
// the precision of the floats.
size_t TPDFColor::ConvertToDeviceF(ColorModel model, std::span<float, 4> out) const
{
    if (m_type == TColorSpaceType::Pattern && !(m_space && m_space->Base())) return 0;
    const auto put = [&](std::initializer_list<float> values) {
        std::ranges::copy(values, out.begin());
        return values.size();
    };
    if (m_space) {
        const uint32_t packed = ConvertToDevice(model);
        const auto byte = [&](int shift) { return static_cast<uint8_t>(packed >> shift) / 255.0f; };
        if (model == ColorModel::Gray) return put({byte(0)});
        return model == ColorModel::RGB ? put({byte(0), byte(8), byte(16)})
                                        : put({byte(24), byte(16), byte(8), byte(0)});
    }

    const auto& c = m_components;
    // Reading three components is fine for gray as well, since the array has its full length
    // whatever the count.
    const float mixed = 0.3f * c[0] + 0.59f * c[1] + 0.11f * c[2];
    if (m_type == TColorSpaceType::CMYK) {
        // No ToByte follows here, so the sum of ink and black has to be stopped at 0 by hand.
        const auto light = [&](float ink) { return std::max(1 - (ink + c[3]), 0.0f); };
        if (model == ColorModel::CMYK) return put({c[0], c[1], c[2], c[3]});
        return model == ColorModel::RGB ? put({light(c[0]), light(c[1]), light(c[2])}) : put({light(mixed)});
    }
    if (m_type == TColorSpaceType::RGB) {
        if (model != ColorModel::CMYK) return model == ColorModel::RGB ? put({c[0], c[1], c[2]}) : put({mixed});
        // The ink that all three share moves into black: RGB 0.2 0.5 0.8 has 0.2 of black and
        // leaves 0.6 0.3 0 for the others.
        const float black = 1 - std::max({c[0], c[1], c[2]});
        return put({1 - c[0] - black, 1 - c[1] - black, 1 - c[2] - black, black});
    }
    if (model == ColorModel::Gray) return put({c[0]});
    return model == ColorModel::RGB ? put({c[0], c[0], c[0]}) : put({0, 0, 0, 1 - c[0]});
}

// That of the colours which a palette or a pattern has.
TColorSpaceType TPDFColor::TypeOfColors() const
{
    const bool hasOthers = m_type == TColorSpaceType::Indexed || m_type == TColorSpaceType::Pattern;
    // A pattern or palette without a base is reported as its own type.
    return hasOthers && m_space && m_space->Base() ? m_space->Base()->Type() : m_type;
}

bool TPDFColor::IsSpotOrPattern() const
{
    // A pattern counts whatever colours lie under it, so TypeOfColors is left for the rest: a
    // palette of Separation colours counts as a spot colour.
    const TColorSpaceType type = m_type == TColorSpaceType::Pattern ? m_type : TypeOfColors();
    return type == TColorSpaceType::Pattern || type == TColorSpaceType::Separation || IsDeviceN(type);
}

bool TPDFColor::IsCMYKOrGray() const
{
    return TypeOfColors() == TColorSpaceType::CMYK || TypeOfColors() == TColorSpaceType::Gray;
}

void TPDFColor::WriteArray(CStream& out, std::string_view key) const
{
    // The namespace is needed, as the member of the same name hides the free function.
    Corvane::WriteArray(out, key, Components());
}

bool operator==(const TPDFColor& a, const TPDFColor& b)
{
    // Colour spaces are compared by address. A device colour without one therefore differs from
    // the same numbers in a device colour space of the document.
    return a.m_type == b.m_type && a.m_space == b.m_space && std::ranges::equal(a.Components(), b.Components());
}

void WriteFillColorOp(const TPDFColor& color, CStream& out)
{
    // The names go by position: RGB, CMYK, gray, calibrated, any other.
    WriteColorOp(color, out, {"rg", "k", "g", "sc", "scn"});
}

void WriteStrokeColorOp(const TPDFColor& color, CStream& out)
{
    WriteColorOp(color, out, {"RG", "K", "G", "SC", "SCN"});
}

} // namespace Corvane
