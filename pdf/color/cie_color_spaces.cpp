/*
 * Compares, converts and writes the PDF colour spaces CalGray, CalRGB and Lab. MakeConverter first
 * tries colour management with a profile made from the numbers of the space. Where that isn't
 * possible, PlainConverter treats the colours as device colours or computes them by way of RGB.
 * The base class holds the common course of comparing, converting and writing, and the derived
 * spaces fill in their profile, their entries and their exceptions.
 */
#include "pdf/color/cie_color_spaces.h"

#include "pdf/color/color_context.h"
#include "pdf/color/device_converter.h"
#include "pdf/color/lab.h"
#include "pdf/color/transform_converter.h"
#include "pdf/writer/write_array.h"
#include "pdf/writer/writer.h"

#include <algorithm>
#include <cmath>

namespace Corvane {

using namespace DOCDRV;
using CLR::CColorProfile;
using CLR::TProfilePtr;
using CLR::TTransformPtr;

namespace {

constexpr std::array<float, 3> kLinear{1, 1, 1};                  // the gamma that isn't told
constexpr std::array<float, 4> kPlainRange{-100, 100, -100, 100}; // and the range
constexpr float kLeastDeviceGamma = 1.7f, kMostDeviceGamma = 2.7f;

// For Lab colours that no profile manages.
class CLabConverter : public CColorConverter
{
public:
    CLabConverter(const std::array<TInterval, 2>& ranges, ColorModel target)
        : CColorConverter(3, target),
          m_a(ranges[0]),
          m_b(ranges[1]),
          m_fromRGB(DeviceConverter(ColorModel::RGB, target))
    {}

protected:
    void Compute(const float* color, uint8_t* out) const override
    {
        // Only a and b are limited to the ranges of the space, while L is passed on as it is.
        const auto rgb = LabToRGB({color[0], m_a.Limit(color[1]), m_b.Limit(color[2])});
        m_fromRGB->ConvertPixels(rgb, {out, Outputs()});
    }
    void ComputePixels(const uint8_t* in, uint8_t* out, size_t count) const override
    {
        // Spreads the 256 byte values evenly over the range: for -100 to 100, byte 0 gives -100,
        // 51 gives -60 and 255 gives 100.
        const auto component = [](uint8_t byte, TInterval range) { return range.Min + range.Length() * byte / 255; };
        for (; count > 0; --count, in += 3, out += Outputs()) {
            // L has no range in the colour space, it always goes from 0 to 100.
            const float lab[] = {component(in[0], {0, 100}), component(in[1], m_a), component(in[2], m_b)};
            Compute(lab, out);
        }
    }

private:
    TInterval m_a, m_b;
    TConverterPtr m_fromRGB;
};

// For calibrated colours that no profile manages and whose curve is too far from a device's to pass for one.
class CCalRGBConverter : public CColorConverter
{
public:
    using TNumbers = std::array<float, 3>;

    // By the XYZ values of red, green and blue, for XYZToRGB.
    CCalRGBConverter(const TNumbers& gamma, const std::array<TNumbers, 3>& primaries, ColorModel target)
        : CColorConverter(3, target),
          m_gamma(gamma),
          m_primaries(primaries),
          m_fromRGB(DeviceConverter(ColorModel::RGB, target))
    {}

protected:
    void Compute(const float* color, uint8_t* out) const override
    {
        TNumbers xyz{};
        for (size_t i = 0; i < 3; ++i) {
            // The limit also keeps negative numbers from the power, which would be NaN for a
            // broken exponent.
            const float linear = std::pow(TInterval{0, 1}.Limit(color[i]), m_gamma[i]);
            // Adds up the three primaries, each weighted by its linear component. The colour 1, 1,
            // 1 thus gives their plain sum, the white.
            for (size_t k = 0; k < 3; ++k) xyz[k] += linear * m_primaries[i][k];
        }
        m_fromRGB->ConvertPixels(XYZToRGB(xyz), {out, Outputs()});
    }
    void ComputePixels(const uint8_t* in, uint8_t* out, size_t count) const override
    {
        for (; count > 0; --count, in += 3, out += Outputs()) {
            const float color[] = {in[0] / 255.0f, in[1] / 255.0f, in[2] / 255.0f};
            Compute(color, out);
        }
    }

private:
    TNumbers m_gamma;
    std::array<TNumbers, 3> m_primaries;
    TConverterPtr m_fromRGB;
};

template <size_t Count>
void WriteOptional(CStream& out, std::string_view key, const std::optional<std::array<float, Count>>& numbers)
{
    // An entry that wasn't set is left out rather than written with its default.
    if (numbers) WriteArray(out, key, *numbers);
}

} // namespace

bool CBaseCIEColorSpace::IsEqual(const IPDFColorSpace& other) const
{
    // The cast proves just the common base. The derived classes cast statically once this has
    // answered true, so IPDFColorSpace::IsEqual must tell the types apart.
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
    // Compared as they were set: a missing gamma differs from an explicit 1, 1, 1, though both
    // convert alike.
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
    // Works only as long as CalGray, CalRGB and Lab follow each other in this order in
    // TColorSpaceType.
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
    // The profile isn't even made when nothing manages the target. Each of the two steps may
    // answer null, and either way the plain converter takes over.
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
    // A missing gamma counts as 1, which is linear.
    return CColorProfile::Gray(WhitePoint, Gamma ? Gamma->front() : 1);
}

void CCalGrayColorSpace::WriteEntries(CStream& out) const
{
    if (Gamma) out.Printf("/Gamma %f", Gamma->front());
}

std::array<CBaseCIEColorSpace::TXYZ, 3> CCalRGBColorSpace::Primaries() const
{
    // The matrix lists the XYZ values of red, then green, then blue. Without one it's the
    // identity, so the components themselves are X, Y and Z.
    const auto m = Matrix.value_or(std::array<float, 9>{1, 0, 0, 0, 1, 0, 0, 0, 1});
    return {TXYZ{m[0], m[1], m[2]}, TXYZ{m[3], m[4], m[5]}, TXYZ{m[6], m[7], m[8]}};
}

TProfilePtr CCalRGBColorSpace::Profile() const
{
    return CColorProfile::RGB(WhitePoint, Gamma.value_or(kLinear), Primaries());
}

TConverterPtr CCalRGBColorSpace::PlainConverter(ColorModel target) const
{
    const auto gamma = Gamma.value_or(kLinear);
    const auto isLikeDevice = [](float curve) { return curve >= kLeastDeviceGamma && curve <= kMostDeviceGamma; };
    // All three curves have to lie between 1.7 and 2.7. With 2.2 each the colours pass for device
    // RGB, but a single 1.0 among them, or no gamma at all, leads to the computation below.
    if (std::ranges::all_of(gamma, isLikeDevice)) return CBaseCIEColorSpace::PlainConverter(target);

    auto primaries = Primaries();
    // The white point is dealt with here, once for each converter, so that no pixel has to care
    // about it.
    for (TXYZ& color : primaries) color = AdaptWhite(color, WhitePoint);
    return std::make_shared<const CCalRGBConverter>(gamma, primaries, target);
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
    // With this range a byte stands for its value minus 128, without fractions: 0 is -128, 128 is
    // 0 and 255 is 127.
    space->Range = {-128, 127, -128, 127};
    return space;
}

std::array<TInterval, 2> CLabColorSpace::Ranges() const
{
    // The limits of a come first, then those of b, each as minimum and maximum.
    const auto range = Range.value_or(kPlainRange);
    return {TInterval{range[0], range[1]}, TInterval{range[2], range[3]}};
}

TProfilePtr CLabColorSpace::Profile() const
{
    return CColorProfile::Lab(WhitePoint);
}

TConverterPtr CLabColorSpace::ManagedConverter(TTransformPtr transform, ColorModel target) const
{
    // The profile is made from the white point alone, so the ranges have to be handed over
    // separately.
    return LabTransformConverter(std::move(transform), Ranges(), target);
}

TConverterPtr CLabColorSpace::PlainConverter(ColorModel target) const
{
    return std::make_shared<const CLabConverter>(Ranges(), target);
}

void CLabColorSpace::WriteEntries(CStream& out) const
{
    WriteArray(out, "/Range", Range.value_or(kPlainRange)); // some readers show nothing without it
}

} // namespace Corvane
