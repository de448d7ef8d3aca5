#pragma once

#include "core/errors/error_log.h"
#include "core/graphics/matrix.h"
#include "core/graphics/rendering_intent.h"
#include "core/objects/stream_obj.h"
#include "pdf/color/color_space.h"
#include "pdf/paint/shading_colors.h"
#include "pdf/paint/shading_mesh.h"

#include <corvane.h>
#include <cstdint>
#include <optional>
#include <vector>

namespace Corvane {

// A smooth transition between colours. Its stream holds the mesh of the last four types.
class CPDFShading : public DOCDRV::CStreamRes
{
public:
    // What it takes to paint the shading on a device.
    struct TPaint {
        CShadingColors Colors;
        TShadingMesh Mesh;
    };

    TShadingType Type = TShadingType::Axial;
    IPDFColorSpace* ColorSpace = nullptr;
    std::vector<IPDFFunction*> Functions;
    std::vector<float> Background; // the colour around the shading when it's painted as a pattern
    std::optional<TFloatRect> BBox;
    bool AntiAlias = false;

    std::vector<TInterval> Domain; // of the functions; a mesh has none
    DOCDRV::CMatrix Matrix;        // leads from the domain of a function-based shading to its coordinates
    std::vector<float> Coords;     // axial: x and y of the start and the end; radial: with the radius after each
    bool ExtendsStart = false;
    bool ExtendsEnd = false;
    TMeshFormat MeshFormat;

    CPDFShading() : CStreamRes(DOCDRV::TResourceKind::Shading) {}

    // Gets ready for a device of that model, or answers null after telling the log why that isn't possible. The result
    // is valid until the next call and is kept as long as colours are converted in the same way.
    const TPaint* CheckShading(DOCDRV::CErrorLog& log, DOCDRV::ColorModel target, DOCDRV::TRenderingIntent intent);

    void ForEachChild(const Visitor& visit) const override;
    void Write(CPDFWriter& writer) override;

private:
    TPaint MakePaint(const TConverterPtr& converter) const;

    std::optional<TPaint> m_paint;
    TConverterPtr m_converter; // that the last outcome belongs to
    const char* m_fault = nullptr;
};

} // namespace Corvane
