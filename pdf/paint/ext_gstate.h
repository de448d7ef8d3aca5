#pragma once

#include "core/graphics/blend_mode.h"
#include "core/graphics/rendering_intent.h"
#include "core/objects/base_resource.h"

#include <corvane.h>
#include <cstdint>
#include <optional>
#include <utility>
#include <vector>

namespace Corvane {

class CPDFSoftMask;

// Settings that the operator "gs" makes all at once. What has no value here stays as it was.
struct TExtGState {
    std::vector<DOCDRV::TBlendMode> BlendModes; // the first one that a reader knows counts
    std::optional<float> FillAlpha;
    std::optional<float> StrokeAlpha;
    std::optional<bool> AlphaIsShape;
    std::optional<bool> TextKnockout;
    CPDFSoftMask* SoftMask = nullptr;
    bool EndsSoftMask = false;

    std::optional<bool> FillOverprint;
    std::optional<bool> StrokeOverprint;
    std::optional<int32_t> OverprintMode;
    std::optional<DOCDRV::TRenderingIntent> Intent;

    std::optional<bool> StrokeAdjust;
    std::optional<float> Flatness;
    std::optional<float> Smoothness;

    std::optional<float> LineWidth;
    std::optional<int32_t> LineCap;
    std::optional<int32_t> LineJoin;
    std::optional<float> MiterLimit;
    std::optional<std::vector<float>> Dash;
    int32_t DashPhase = 0;

    IFont* Font = nullptr;
    float FontSize = 0;

    bool UsesTransparency() const;
    friend bool operator==(const TExtGState&, const TExtGState&) = default;
};

// An extended graphics state of the document. Imported ones may say more, such as how a printer makes its halftones:
// those are kept entries.
class CPDFExtGState : public DOCDRV::CBaseResource
{
public:
    TExtGState Settings;

    explicit CPDFExtGState(TExtGState settings = {})
        : CBaseResource(DOCDRV::TResourceKind::ExtGState), Settings(std::move(settings))
    {}

    void ForEachChild(const Visitor& visit) const override;
    void Write(CPDFWriter& writer) override;
};

} // namespace Corvane
