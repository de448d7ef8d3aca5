/*
 * Converts colours made of several inks by way of an alternate colour space. The tint transform
 * turns the tints into a colour of the alternate, whose own converter then leads to the target
 * model. MakeConverter prepares the transform and chooses between two converters: CTintConverter
 * evaluates it for colours and pixels alike, while CInkConverter does so for single colours and
 * palettes but mixes the pixels of images from a table. Both keep references to the context and
 * the transform, which must outlive them, and share ownership of the alternate's converter.
 */
#include "pdf/color/device_n_color_space.h"

#include "core/base/saturate.h"
#include "core/errors/error.h"
#include "orbitel/pixels/pixel_format.h"
#include "pdf/color/color.h"
#include "pdf/color/color_context.h"
#include "pdf/writer/writer.h"

#include <algorithm>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

class CTintConverter : public CColorConverter
{
public:
    CTintConverter(CColorContext& context, const IPDFFunction& tintTransform, size_t colorants, TConverterPtr alternate,
                   ColorModel target)
        : CColorConverter(colorants, target),
          m_context(context),
          m_tintTransform(tintTransform),
          m_alternate(std::move(alternate))
    {}

protected:
    void Compute(const float* color, uint8_t* out) const override
    {
        std::array<float, IPDFFunction::kMaxValues> substitute;
        // The transform is prepared for as many outputs as the alternate has components. With a
        // span of another size, Evaluate would fill it with zeros.
        const auto result = std::span(substitute).first(m_alternate->Inputs());
        Transform({color, Inputs()}, result);
        std::ranges::copy_n(m_alternate->Convert(result).begin(), static_cast<std::ptrdiff_t>(Outputs()), out);
    }

    // Neighbours are often equal, and the tint transform may be a program.
    void ComputePixels(const uint8_t* in, uint8_t* out, size_t count) const override
    {
        std::array<float, TPDFColor::kMaxComponents> color;
        for (size_t i = 0; i < count; ++i, in += Inputs(), out += Outputs()) {
            // A pixel equal to the one before takes over its result, which saves the evaluation
            // and what it would spend. The first pixel has none before it, so the index is tested
            // before looking back.
            if (i > 0 && std::equal(in, in + Inputs(), in - Inputs())) {
                std::copy_n(out - Outputs(), Outputs(), out);
                continue;
            }
            std::transform(in, in + Inputs(), color.begin(), [](uint8_t byte) { return byte / 255.0f; });
            Compute(color.data(), out);
        }
    }

    void Transform(std::span<const float> tints, std::span<float> substitute) const
    {
        // Each evaluation is charged to the context before it runs, those for the table of inks
        // included.
        m_context.Calculations.Spend(m_tintTransform.Work());
        m_tintTransform.Evaluate(tints, substitute);
    }

    CColorContext& m_context;
    const IPDFFunction& m_tintTransform;
    const TConverterPtr m_alternate;
};

// For inks that CMYK stands for, images go another way: what the tint transform makes of each ink alone is looked up,
// and the inks of a pixel are printed over each other.
class CInkConverter : public CTintConverter
{
public:
    using CTintConverter::CTintConverter;

    void ConvertPalette(std::span<const uint8_t> in, std::span<uint8_t> out) const override
    {
        // The qualified call passes by the override below, so the entries of a palette get the
        // exact tint transform instead of the mix from the table. The smaller count keeps to whole
        // colours that fit both spans.
        CTintConverter::ComputePixels(in.data(), out.data(), std::min(in.size() / Inputs(), out.size() / Outputs()));
    }

protected:
    void ComputePixels(const uint8_t* in, uint8_t* out, size_t count) const override
    {
        // The table is made with the first pixels and kept, at the cost of 256 evaluations for
        // each colorant.
        if (m_light.empty()) m_light = MakeTable();
        Bytes inks;
        for (const uint8_t* const end = in + count * Inputs(); in != end; in += Inputs()) {
            // Starts with full light, as on blank paper, and each ink lets a part of it through.
            // Two inks that both leave 128 of a component give 128 * 128 / 255, about 64, which is
            // 191 as ink. The row for tint 10 of the second colorant is 256 + 10.
            std::array<uint8_t, kInks> light{255, 255, 255, 255};
            for (size_t i = Inputs(); i-- > 0;)
                for (size_t k = 0; k < kInks; ++k) light[k] = ras::Mul255(light[k] * m_light[i * 256 + in[i]][k]);
            for (const uint8_t part : light) inks.push_back(255 - part);
        }
        m_alternate->ConvertPixels(inks, {out, count * Outputs()});
    }

private:
    static constexpr size_t kInks = 4;

    std::vector<std::array<uint8_t, kInks>> MakeTable() const
    {
        std::vector<std::array<uint8_t, kInks>> table;
        std::vector<float> tints(Inputs());
        for (float& tint : tints) {
            for (int byte = 0; byte < 256; ++byte) {
                // The other tints are zero, so this is the colorant alone. Where the transform
                // answers 0.2 for a component, 255 - 51 = 204 of the light is left.
                tint = static_cast<float>(byte) / 255;
                std::array<float, kInks> inks;
                Transform(tints, inks);
                auto& light = table.emplace_back();
                std::ranges::transform(inks, light.begin(),
                                       [](float ink) { return Saturate<uint8_t>(255 - ink * 255); });
            }
            // Back to zero, or this ink would be mixed into the rows of the next colorant.
            tint = 0;
        }
        return table;
    }

    // What the tints of each colorant, one after the other, leave of the light. Only images need it.
    mutable std::vector<std::array<uint8_t, kInks>> m_light;
};

} // namespace

// The base class is initialised before the members, so its type is read from the attributes while
// they are still here and not yet moved away.
CDeviceNColorSpace::CDeviceNColorSpace(CColorContext& context, std::vector<TNameValue> colorants,
                                       IPDFColorSpace& alternate, IPDFFunction& tintTransform,
                                       std::unique_ptr<CDeviceNOptions> attributes)
    : IPDFColorSpace(context,
                     attributes && attributes->IsNChannel ? TColorSpaceType::NChannel : TColorSpaceType::DeviceN),
      Colorants(std::move(colorants)),
      Attributes(std::move(attributes)),
      m_alternate(alternate),
      m_tintTransform(tintTransform)
{
    if (Colorants.size() > TPDFColor::kMaxComponents) throw CDrvException(Error::TooManyColorants);
    // The comparison relies on the order of TColorSpaceType: whatever comes after ICCBased is
    // refused as an alternate.
    if (Colorants.empty() || alternate.Type() > TColorSpaceType::ICCBased)
        throw CDrvException(Error::InvalidBaseColorSpace);
    // Marked after the checks, so that a colour space that is refused leaves its alternate as it
    // was.
    alternate.SetUsed();
}

TConverterPtr CDeviceNColorSpace::MakeConverter(ColorModel target, TRenderingIntent intent)
{
    const TConverterPtr alternate = m_alternate.Converter(target, intent);
    // Has to come before the converters are used, since an unprepared function evaluates to zeros.
    // It throws when the function doesn't suit these counts.
    m_tintTransform.Prepare(Colorants.size(), m_alternate.Components());
    // The table of inks holds four components and treats them as light taken away, which makes no
    // sense for an additive alternate.
    if (m_alternate.IsAdditive())
        return std::make_shared<const CTintConverter>(m_context, m_tintTransform, Colorants.size(), alternate, target);
    return std::make_shared<const CInkConverter>(m_context, m_tintTransform, Colorants.size(), alternate, target);
}

void CDeviceNColorSpace::ForEachChild(const Visitor& visit) const
{
    // A device colour space isn't reported as a child, though Write still puts a reference to it
    // into the array.
    if (!m_alternate.IsDevice()) visit(m_alternate);
    visit(m_tintTransform);
    if (Attributes) visit(*Attributes);
    VisitKeptObjects(visit);
}

void CDeviceNColorSpace::Write(CPDFWriter& writer)
{
    writer.BeginValue(*this);
    CStream& out = writer.Out();
    out.Write("[/DeviceN[");
    for (const auto& colorant : Colorants) out.Printf("%n", colorant.Text());
    out.Put(']');
    // The order is fixed, as the parts of the array are known by their place: names, alternate,
    // tint transform and, if there are any, attributes.
    m_alternate.WriteReference(out);
    out.Printf(" %R", m_tintTransform.Reference());
    if (Attributes) out.Printf(" %R", Attributes->Reference());
    out.Put(']');
    writer.EndValue();
}

} // namespace Corvane
