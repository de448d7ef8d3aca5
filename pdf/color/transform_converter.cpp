/*
 * Makes PDF colour converters out of colour management transforms, which take bytes. A single
 * component becomes a table that is computed once, other colours keep the transform, and Lab needs
 * its a and b brought into the transform's encoding first. In the two converter classes, Compute
 * takes one colour as floats, and ComputePixels takes many as bytes.
 */
#include "pdf/color/transform_converter.h"

#include "core/base/saturate.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace Corvane {

using namespace DOCDRV;
using CLR::TTransformPtr;

namespace {

class CTransformConverter : public CColorConverter
{
public:
    // The base class is initialized before the members, so Inputs() is read while the pointer
    // still holds the transform.
    CTransformConverter(TTransformPtr transform, ColorModel target)
        : CColorConverter(transform->Inputs(), target), m_transform(std::move(transform))
    {}

protected:
    void Compute(const float* color, uint8_t* out) const override
    {
        // Room for four components, so the transform may not have more inputs than that.
        std::array<uint8_t, 4> bytes;
        std::transform(color, color + Inputs(), bytes.begin(), ToByte);
        m_transform->Convert(bytes.data(), out, 1);
    }
    void ComputePixels(const uint8_t* in, uint8_t* out, size_t count) const override
    {
        m_transform->Convert(in, out, count);
    }

private:
    TTransformPtr m_transform;
};

// Bridges two encodings of a and b. In pixels the bytes 0 to 255 run from Min to Max of the range,
// while the transform gets the value plus 128.
class CLabTransformConverter : public CColorConverter
{
public:
    CLabTransformConverter(TTransformPtr transform, const std::array<TInterval, 2>& ranges, ColorModel target)
        : CColorConverter(3, target), m_transform(std::move(transform)), m_ranges(ranges)
    {
        for (size_t i = 0; i < ranges.size(); ++i)
            for (size_t byte = 0; byte < 256; ++byte)
                m_offsetBytes[i][byte] =
                    OffsetByte(ranges[i].Min + ranges[i].Length() * static_cast<float>(byte) / 255);
    }

protected:
    void Compute(const float* color, uint8_t* out) const override
    {
        // L runs from 0 to 100, so 20 becomes 51 and 100 becomes 255. The others are limited to
        // their ranges before the offset, as the pixels are by their table.
        const uint8_t bytes[] = {SaturateRound<uint8_t>(color[0] * 2.55f), OffsetByte(m_ranges[0].Limit(color[1])),
                                 OffsetByte(m_ranges[1].Limit(color[2]))};
        m_transform->Convert(bytes, out, 1);
    }
    void ComputePixels(const uint8_t* in, uint8_t* out, size_t count) const override
    {
        // A copy, since the input is constant. L stays as it is: its byte already covers 0 to 100.
        std::vector<uint8_t> bytes(in, in + count * 3);
        for (size_t i = 0; i < bytes.size(); i += 3) {
            bytes[i + 1] = m_offsetBytes[0][bytes[i + 1]];
            bytes[i + 2] = m_offsetBytes[1][bytes[i + 2]];
        }
        m_transform->Convert(bytes.data(), out, count);
    }

private:
    // -128 becomes 0 and 127 becomes 255; what lies beyond is cut off there.
    static uint8_t OffsetByte(float value) { return SaturateRound<uint8_t>(value + 128); }

    TTransformPtr m_transform;
    std::array<TInterval, 2> m_ranges;
    std::array<std::array<uint8_t, 256>, 2> m_offsetBytes; // of a and b, for the bytes of pixels
};

// A table is faster than a transform. Gray is black ink for a transform that takes CMYK.
Bytes GrayTable(const CLR::CColorTransform& transform, ColorModel target)
{
    Bytes ramp;
    for (int gray = 0; gray < 256; ++gray) {
        // Gray 255 becomes 0 0 0 0, which is no ink, and gray 0 becomes 0 0 0 255. Otherwise the
        // ramp has one byte for each gray, so the transform must have a single input.
        if (transform.Inputs() == 4) ramp.insert(ramp.end(), 3, 0);
        ramp.push_back(static_cast<uint8_t>(transform.Inputs() == 4 ? 255 - gray : gray));
    }
    Bytes table(256 * ComponentsOf(target));
    transform.Convert(ramp.data(), table.data(), 256);
    return table;
}

} // namespace

TConverterPtr TransformConverter(TTransformPtr transform, size_t components, ColorModel target)
{
    // The transform is only used while the table is filled, and the converter doesn't keep it.
    if (components == 1) return std::make_shared<const CTableConverter>(GrayTable(*transform, target), target);
    return std::make_shared<const CTransformConverter>(std::move(transform), target);
}

TConverterPtr LabTransformConverter(TTransformPtr transform, const std::array<TInterval, 2>& ranges, ColorModel target)
{
    return std::make_shared<const CLabTransformConverter>(std::move(transform), ranges, target);
}

} // namespace Corvane
