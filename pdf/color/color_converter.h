#pragma once

#include "core/base/bytes.h"
#include "core/graphics/packed_color.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>

namespace Corvane {

// Converts colours of one colour space into those of a device model, a byte for each component.
class CColorConverter
{
public:
    using TDeviceColor = std::array<uint8_t, 4>;

    CColorConverter(size_t components, DOCDRV::ColorModel target);
    virtual ~CColorConverter() = default;

    // One colour. Components that are missing are 0.
    TDeviceColor Convert(std::span<const float> color) const;
    uint32_t ConvertToPacked(std::span<const float> color) const;
    // Pixels of an image, as many as both ends hold. A byte runs through the whole range of its component; only an
    // index of a palette is taken as it is.
    void ConvertPixels(std::span<const uint8_t> in, std::span<uint8_t> out) const;
    // The same for the few colours of a palette, for which no shortcut is taken.
    virtual void ConvertPalette(std::span<const uint8_t> in, std::span<uint8_t> out) const { ConvertPixels(in, out); }

    // How many components a colour has before and after.
    size_t Inputs() const { return m_inputs; }
    size_t Outputs() const { return m_outputs; }

protected:
    virtual void Compute(const float* color, uint8_t* out) const = 0;
    virtual void ComputePixels(const uint8_t* in, uint8_t* out, size_t count) const = 0;

private:
    size_t m_inputs;
    size_t m_outputs;
};

using TConverterPtr = std::shared_ptr<const CColorConverter>;

// How many components the colours of a device model have.
constexpr size_t ComponentsOf(DOCDRV::ColorModel model)
{
    return model == DOCDRV::ColorModel::RGB ? 3 : model == DOCDRV::ColorModel::CMYK ? 4 : 1;
}

// The nearest byte for a component from 0 to 1.
uint8_t ToByte(float component);

// Looks each colour of a single component up in a table of 256 device colours.
class CTableConverter : public CColorConverter
{
public:
    enum class TInput { Tint, Index };

    CTableConverter(DOCDRV::Bytes table, DOCDRV::ColorModel target, TInput input = TInput::Tint);

protected:
    void Compute(const float* color, uint8_t* out) const override;
    void ComputePixels(const uint8_t* in, uint8_t* out, size_t count) const override;

private:
    DOCDRV::Bytes m_table;
    TInput m_input;
};

} // namespace Corvane
