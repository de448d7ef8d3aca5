#pragma once

#include "core/graphics/color_space_type.h"
#include "core/graphics/packed_color.h"
#include "core/graphics/rendering_intent.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>

namespace DOCDRV {
class CStream;
}

namespace Corvane {

class IPDFColorSpace;

// A colour of any colour space, as operators of page content set it: 0 to 1 for most components, but the numbers of Lab
// and the index of a palette as they are.
class TPDFColor
{
public:
    static constexpr size_t kMaxComponents = 32;

    // Black, or a packed colour. A device colour needs no colour space of the document.
    explicit TPDFColor(DOCDRV::ColorModel model = DOCDRV::ColorModel::Gray);
    TPDFColor(DOCDRV::ColorModel model, uint32_t packed);
    // The colour that the colour space begins with.
    explicit TPDFColor(IPDFColorSpace& space);

    DOCDRV::TColorSpaceType Type() const { return m_type; }
    IPDFColorSpace* Space() const { return m_space; } // null for a device colour without one
    std::span<const float> Components() const { return std::span(m_components).first(m_count); }

    // These change the colour within its colour space. What a packed colour can't tell, as a pattern or five colorants,
    // stays unchanged, and so do components that aren't given.
    void SetPacked(uint32_t packed);
    void SetBytes(std::span<const uint8_t> bytes);
    void SetComponents(std::span<const float> components);
    void SetComponents(std::span<const double> components);
    void SetBlack();

    // What SetPacked reads, but for colorants: three of them count as RGB, two as the first one alone.
    uint32_t GetPacked() const;
    // The model of a device colour. Throws for any other colour.
    DOCDRV::ColorModel DeviceModel() const;
    // The packed colour for a device of that model.
    uint32_t ConvertToDevice(DOCDRV::ColorModel model,
                             DOCDRV::TRenderingIntent intent = DOCDRV::TRenderingIntent::RelativeColorimetric) const;

    // The same as numbers from 0 to 1. Returns how many there are: none for a pattern without a colour of its own.
    size_t ConvertToDeviceF(DOCDRV::ColorModel model, std::span<float, 4> out) const;

    // Whether it's painted with an ink of its own or with a pattern.
    bool IsSpotOrPattern() const;
    // Whether it's a device colour of one of these models, also in a palette or under a pattern.
    bool IsCMYKOrGray() const;

    // Writes the key and an array of the components.
    void WriteArray(DOCDRV::CStream& out, std::string_view key) const;

    friend bool operator==(const TPDFColor& a, const TPDFColor& b);

private:
    DOCDRV::TColorSpaceType TypeOfColors() const;

    IPDFColorSpace* m_space = nullptr;
    std::array<float, kMaxComponents> m_components{}; // 0 behind those in use
    DOCDRV::TColorSpaceType m_type;
    uint8_t m_count;
};

// Write the operator of page content that sets the colour; the one that chooses its colour space comes before. Black
// and white of RGB are written as gray, which is shorter.
void WriteFillColorOp(const TPDFColor& color, DOCDRV::CStream& out);
void WriteStrokeColorOp(const TPDFColor& color, DOCDRV::CStream& out);

} // namespace Corvane
