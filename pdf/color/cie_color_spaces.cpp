#include "pdf/color/cie_color_spaces.h"

#include "pdf/color/color_context.h"
#include "pdf/color/device_converter.h"
#include "pdf/color/lab.h"
#include "pdf/color/transform_converter.h"
#include "pdf/writer/write_array.h"
#include "pdf/writer/writer.h"

#include <algorithm>

namespace Corvane {

using namespace DOCDRV;
using CLR::CColorProfile;
using CLR::TProfilePtr;
using CLR::TTransformPtr;

namespace {

// For Lab colours that no profile manages.
class CLabConverter : public CColorConverter
{
public:
    CLabConverter(const TLabSpace& space, ColorModel target)
        : CColorConverter(3, target), m_space(space), m_fromRGB(DeviceConverter(ColorModel::RGB, target))
    {}

protected:
    void Compute(const float* color, uint8_t* out) const override
    {
        const auto rgb = LabToRGB(m_space, {color[0], color[1], color[2]});
        m_fromRGB->ConvertPixels(rgb, {out, Outputs()});
    }
    void ComputePixels(const uint8_t* in, uint8_t* out, size_t count) const override
    {
        const auto component = [](uint8_t byte, TInterval range) { return range.Min + range.Length() * byte / 255; };
        for (; count > 0; --count, in += 3, out += Outputs()) {
            const float lab[] = {component(in[0], {0, 100}), component(in[1], m_space.RangeA),
                                 component(in[2], m_space.RangeB)};
            Compute(lab, out);
        }
    }

private:
    TLabSpace m_space;
    TConverterPtr m_fromRGB;
};

template <size_t Count>
void WriteOptional(CStream& out, std::string_view key, const std::optional<std::array<float, Count>>& numbers)
{
    if (numbers) WriteArray(out, key, *numbers);
}

} // namespace

bool CBaseCIEColorSpace::IsEqual(const IPDFColorSpace& other) const
{
    const auto* const same = dynamic_cast<const CBaseCIEColorSpace*>(&other);
    return IPDFColorSpace::IsEqual(other) && same && WhitePoint == same->WhitePoint && BlackPoint == same->BlackPoint;
}

bool CCalGrayColorSpace::IsEqual(const IPDFColorSpace& other) const
{
    return CBaseCIEColorSpace::IsEqual(other) && Gamma == static_cast<const CCalGrayColorSpace&>(other).Gamma;
}

bool CCalRGBColorSpace::IsEqual(const IPDFColorSpace& other) const
{
    if (!CBaseCIEColorSpace::IsEqual(other)) return false;
    const auto& same = static_cast<const CCalRGBColorSpace&>(other);
    return Gamma == same.Gamma && Matrix == same.Matrix;
}

bool CLabColorSpace::IsEqual(const IPDFColorSpace& other) const
{
    return CBaseCIEColorSpace::IsEqual(other) && Range == static_cast<const CLabColorSpace&>(other).Range;
}

void CBaseCIEColorSpace::Write(CPDFWriter& writer)
{
    constexpr std::string_view kFamilies[] = {"/CalGray", "/CalRGB", "/Lab"};
    writer.BeginValue(*this);
    CStream& out = writer.Out();
    out.Printf("[%s<<", kFamilies[static_cast<size_t>(Type()) - static_cast<size_t>(TColorSpaceType::CalGray)]);
    WriteArray(out, "/WhitePoint", WhitePoint);
    WriteOptional(out, "/BlackPoint", BlackPoint);
    WriteEntries(out);
    writer.WriteKeptEntries(KeptEntries(), Reference());
    out.Write(">>]");
    writer.EndValue();
}

TConverterPtr CBaseCIEColorSpace::MakeConverter(ColorModel target, TRenderingIntent intent)
{
    const auto& management = m_context.Management;
    const TProfilePtr profile = management.HasTarget(target) ? Profile() : nullptr;
    TTransformPtr transform = profile ? management.FromProfile(*profile, target, intent) : nullptr;
    return transform ? ManagedConverter(std::move(transform), target) : PlainConverter(target);
}

TConverterPtr CBaseCIEColorSpace::ManagedConverter(TTransformPtr transform, ColorModel target) const
{
    return TransformConverter(std::move(transform), Components(), target);
}

// Without a profile they count as device colours.
TConverterPtr CBaseCIEColorSpace::PlainConverter(ColorModel target) const
{
    return DeviceConverter(DeviceModel(), target);
}

TProfilePtr CCalGrayColorSpace::Profile() const
{
    return CColorProfile::Gray(WhitePoint, Gamma ? Gamma->front() : 1);
}

void CCalGrayColorSpace::WriteEntries(CStream& out) const
{
    if (Gamma) out.Printf("/Gamma %f", Gamma->front());
}

TProfilePtr CCalRGBColorSpace::Profile() const
{
    const auto m = Matrix.value_or(std::array<float, 9>{1, 0, 0, 0, 1, 0, 0, 0, 1});
    return CColorProfile::RGB(WhitePoint, Gamma.value_or(std::array<float, 3>{1, 1, 1}),
                              {TXYZ{m[0], m[1], m[2]}, TXYZ{m[3], m[4], m[5]}, TXYZ{m[6], m[7], m[8]}});
}

void CCalRGBColorSpace::WriteEntries(CStream& out) const
{
    WriteOptional(out, "/Gamma", Gamma);
    WriteOptional(out, "/Matrix", Matrix);
}

std::unique_ptr<CLabColorSpace> CLabColorSpace::OfProfiles(CColorContext& context)
{
    auto space = std::make_unique<CLabColorSpace>(context);
    space->WhitePoint = {0.9642f, 1, 0.8249f}; // D50, which profiles refer to
    space->Range = {-128, 127, -128, 127};
    return space;
}

std::array<TInterval, 2> CLabColorSpace::Ranges() const
{
    const auto range = Range.value_or(std::array<float, 4>{-100, 100, -100, 100});
    return {TInterval{range[0], range[1]}, TInterval{range[2], range[3]}};
}

TProfilePtr CLabColorSpace::Profile() const
{
    return CColorProfile::Lab(WhitePoint);
}

TConverterPtr CLabColorSpace::ManagedConverter(TTransformPtr transform, ColorModel target) const
{
    return LabTransformConverter(std::move(transform), Ranges(), target);
}

TConverterPtr CLabColorSpace::PlainConverter(ColorModel target) const
{
    TLabSpace space{.White = WhitePoint, .RangeA = Ranges()[0], .RangeB = Ranges()[1]};
    if (BlackPoint) space.Black = *BlackPoint;
    space.FitWhite();
    return std::make_shared<const CLabConverter>(space, target);
}

void CLabColorSpace::WriteEntries(CStream& out) const
{
    WriteOptional(out, "/Range", Range);
}

} // namespace Corvane
