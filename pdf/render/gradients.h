#pragma once

#include "orbitel/paint/color_source.h"
#include "pdf/paint/shading.h"

#include <cstdint>
#include <vector>

// The colours of the shadings that are no meshes. Each pixel's centre is mapped back into the shading, and gets the
// flat colour of the cell, strip or ring that it lies in.
namespace Corvane {

inline ras::TPoint CenterOf(int32_t x, int32_t y)
{
    return {x + 0.5, y + 0.5};
}

// A shading that is ready to be painted.
struct TPlacedShading {
    const CPDFShading& Shading;
    const CPDFShading::TPaint& Paint;
    DOCDRV::CMatrix ToDevice;
    DOCDRV::CMatrix FromDevice;
    ras::TBox Area; // of the device, on which the steps are spent

    // Of one of the functions' inputs.
    TInterval DomainOf(size_t index, size_t inputs) const
    {
        return Shading.Domain.size() >= inputs ? Shading.Domain[index] : TInterval{0, 1};
    }
};

// The colours along an axial or radial shading, which runs from 0 to 1. They are calculated when they are first seen.
class CColorSteps
{
public:
    // The steps are spent on a part of it. Each has the colour of its far edge.
    CColorSteps(const TPlacedShading& placed, double begin, double end, size_t count);

    bool Reaches(double s) const { return (s >= 0 || m_extendsStart) && (s <= 1 || m_extendsEnd); }
    ras::TRgba At(double s)
    {
        const double step = std::min(m_lastStep, std::max(0.0, (s - m_begin) * m_stepsPerUnit));
        const uint32_t index = s < 0 ? 0 : 1 + DOCDRV::Saturate<uint32_t>(step);
        if (m_colors[index].Alpha == 0) Calculate(index);
        return m_colors[index];
    }
    uint64_t Evaluations() const { return m_evaluations; }

private:
    void Calculate(uint32_t index);

    const CShadingColors& m_source;
    TInterval m_domain;
    bool m_extendsStart, m_extendsEnd;
    double m_begin, m_end, m_stepsPerUnit, m_lastStep;
    std::vector<ras::TRgba> m_colors; // the first one is for all before the start; those that are known are opaque
    uint64_t m_evaluations = 0;
};

class CAxialSpans final : public ras::IColorSource
{
public:
    explicit CAxialSpans(const TPlacedShading& placed);

    void Generate(int32_t x, int32_t y, std::span<ras::TRgba> colors) override;
    uint64_t Evaluations() const { return m_steps.Evaluations(); }

private:
    DOCDRV::CMatrix m_deviceToAxis; // x runs from 0 to 1 along it
    CColorSteps m_steps;
};

class CRadialSpans final : public ras::IColorSource
{
public:
    explicit CRadialSpans(const TPlacedShading& placed);

    void Generate(int32_t x, int32_t y, std::span<ras::TRgba> colors) override;
    uint64_t Evaluations() const { return m_steps.Evaluations(); }

private:
    ras::TRgba ColorAt(ras::TPoint point);

    DOCDRV::CMatrix m_fromDevice;
    ras::TPoint m_center, m_way; // of the first circle, and from there to that of the last
    double m_radius, m_growth;
    double m_opening; // negative when one circle lies in the other
    CColorSteps m_steps;
};

} // namespace Corvane
