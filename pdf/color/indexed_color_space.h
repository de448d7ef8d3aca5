#pragma once

#include "core/base/bytes.h"
#include "core/objects/stream_obj.h"
#include "pdf/color/color_space.h"

#include <cstdint>
#include <memory>
#include <span>

namespace Corvane {

// A palette: colours of another colour space by their index.
class CIndexedColorSpace : public IPDFColorSpace
{
public:
    // Throws when the base can't have a palette. What the colours lack is 0; indexes beyond 255 don't exist.
    CIndexedColorSpace(CColorContext& context, IPDFColorSpace& base, int32_t maxIndex, DOCDRV::CComprStream colors);

    size_t Components() const override { return 1; }
    IPDFColorSpace* Base() const override { return m_base; }
    int32_t MaxIndex() const { return m_maxIndex; }
    // A byte for each component of the base, colour after colour.
    std::span<const uint8_t> Colors() const { return m_colors->Stream.Decode(); }

    bool IsEqual(const IPDFColorSpace& other) const override;

    // Puts colours of another colour space in the place of those that the palette has, as many as before.
    void Recolor(IPDFColorSpace& base, DOCDRV::Bytes colors);

    void ForEachChild(const Visitor& visit) const override;
    void Write(CPDFWriter& writer) override;

protected:
    TConverterPtr MakeConverter(DOCDRV::ColorModel target, DOCDRV::TRenderingIntent intent) override;

private:
    void SetBase(IPDFColorSpace& base);

    IPDFColorSpace* m_base = nullptr;
    int32_t m_maxIndex;
    const std::unique_ptr<DOCDRV::CStreamObj> m_colors = std::make_unique<DOCDRV::CStreamObj>();
};

} // namespace Corvane
