#pragma once

#include "pdf/ground/core.h"
#include "pdf/paint/shading.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace Corvane {

// A line or a pair of circles along which a shading runs from one packed colour to another.
struct TColorRun {
    struct TEnd {
        double X, Y, Radius;
        uint32_t Color;
        bool Extends; // the colour goes on behind it
    };
    TEnd Start, End;
    double Exponent; // 1 for an even run
};

// The shadings of the document, known by their handles.
class CPDFShadings : public CPDFArea
{
public:
    explicit CPDFShadings(CPDFCore& core) : CPDFArea(core) {}

    CPDFShading& Shading(int32_t handle) const;
    int32_t Add(std::unique_ptr<CPDFShading> shading);
    // Makes an axial or radial shading in the coordinates and the fill colour space of the open object, and answers its
    // handle.
    int32_t Create(TShadingType type, const TColorRun& run);

    void PrepareFile() override;
    void Free() noexcept override { m_shadings.clear(); }

private:
    std::vector<std::unique_ptr<CPDFShading>> m_shadings;
};

} // namespace Corvane
