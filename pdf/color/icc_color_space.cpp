#include "pdf/color/icc_color_space.h"

#include "core/errors/error.h"
#include "pdf/color/cie_color_spaces.h"
#include "pdf/color/color_context.h"
#include "pdf/color/transform_converter.h"
#include "pdf/writer/writer.h"

#include <array>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

CICCBasedColorSpace::CICCBasedColorSpace(CColorContext& context, CICCProfStream& stream)
    : IPDFColorSpace(context, TColorSpaceType::ICCBased), m_stream(stream)
{}

CICCBasedColorSpace::~CICCBasedColorSpace() = default;

bool CICCBasedColorSpace::IsLab() const
{
    return Components() == 3 && m_stream.Info().ColorSpace == TColorSpaceType::Lab;
}

TConverterPtr CICCBasedColorSpace::MakeConverter(ColorModel target, TRenderingIntent intent)
{
    if (m_context.Management.HasTarget(target)) {
        if (auto converter = ManagedConverter(target, intent)) return converter;
        if (!std::exchange(m_isReported, true))
            m_context.ErrorLog.Add("main/drv_color_management", "Invalid or damaged ICC profile!", Reference().Number);
    }
    return Substitute().Converter(target, intent);
}

TConverterPtr CICCBasedColorSpace::ManagedConverter(ColorModel target, TRenderingIntent intent) const
{
    const CLR::TProfilePtr profile = Profile();
    CLR::TTransformPtr transform = profile ? m_context.Management.FromProfile(*profile, target, intent) : nullptr;
    if (!transform) return nullptr;
    if (!IsLab()) return TransformConverter(std::move(transform), Components(), target);

    std::array<TInterval, 2> ranges{TInterval{-128, 127}, TInterval{-128, 127}};
    const auto& range = m_stream.Range;
    if (range.size() == 6) ranges = {TInterval{range[2], range[3]}, TInterval{range[4], range[5]}};
    return LabTransformConverter(std::move(transform), ranges, target);
}

// An alternate colour space that is based on others might lead back here.
IPDFColorSpace& CICCBasedColorSpace::Substitute()
{
    IPDFColorSpace* const alternate = m_stream.Alternate;
    // No device colour space has the range of these colours.
    if (IsLab() && (!alternate || alternate->IsDevice())) {
        if (!m_lab) {
            m_lab = CLabColorSpace::OfProfiles(m_context);
            const auto& range = m_stream.Range;
            if (range.size() == 6) m_lab->Range = {range[2], range[3], range[4], range[5]};
        }
        return *m_lab;
    }
    const bool fits =
        alternate && alternate->Type() < TColorSpaceType::ICCBased && alternate->Components() == Components();
    return fits ? *alternate : m_context.DeviceWith(Components());
}

bool CICCBasedColorSpace::IsEqual(const IPDFColorSpace& other) const
{
    const auto* const same = dynamic_cast<const CICCBasedColorSpace*>(&other);
    if (!same) return false;
    const auto& own = m_stream.Stream;
    const auto& profile = same->m_stream.Stream;
    return &own == &profile || (own.Length() == profile.Length() && own.Decoded() == profile.Decoded());
}

void CICCBasedColorSpace::ForEachChild(const Visitor& visit) const
{
    visit(m_stream);
    VisitKeptObjects(visit);
}

void CICCBasedColorSpace::Write(CPDFWriter& writer)
{
    writer.BeginValue(*this);
    // Only these have always ended with line feeds.
    writer.Out().Printf("[/ICCBased %R]\nendobj\n", m_stream.Reference());
}

} // namespace Corvane
