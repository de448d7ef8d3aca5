#pragma once

#include "core/graphics/blend_mode.h"
#include "core/graphics/matrix.h"
#include "core/graphics/rendering_intent.h"
#include "orbitel/geometry/pen.h"
#include "pdf/color/color.h"

#include <corvane.h>
#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

namespace Corvane {

class CPDFPattern;
struct TExtGState;

// What content fills or strokes with.
class CInk
{
public:
    float Alpha = 1;

    const TPDFColor& Color() const { return m_color; }
    // Null for a plain colour. An uncoloured one is painted in the colour.
    CPDFPattern* Pattern() const { return m_pattern; }
    void Set(const TPDFColor& color, CPDFPattern* pattern = nullptr)
    {
        m_color = color;
        m_pattern = pattern;
        m_device.reset();
    }

    // The colour in the space that lies under that of patterns; any other as it is.
    TPDFColor ShapeColor() const;

    // The colour space of patterns is chosen, but no pattern.
    bool IsBlank() const { return m_color.Type() == DOCDRV::TColorSpaceType::Pattern && !m_pattern; }

    // The colour packed for a device. It's converted once, however often it's asked for.
    uint32_t DeviceColor(DOCDRV::ColorModel model, DOCDRV::TRenderingIntent intent) const
    {
        if (!m_device || m_device->Model != model || m_device->Intent != intent)
            m_device = {model, intent, m_color.ConvertToDevice(model, intent)};
        return m_device->Color;
    }

private:
    struct TConverted {
        DOCDRV::ColorModel Model;
        DOCDRV::TRenderingIntent Intent;
        uint32_t Color;
    };

    TPDFColor m_color;
    CPDFPattern* m_pattern = nullptr;
    mutable std::optional<TConverted> m_device;
};

// The modes of the operator "Tr".
struct TTextMode {
    int32_t Number = 0;

    bool Fills() const { return Number % 2 == 0; }
    bool Strokes() const { return Number % 4 == 1 || Number % 4 == 2; }
    bool Clips() const { return Number >= 4; }
};

// The graphics state while content runs, but for the clip and the soft mask, which adaptors keep in the form that they
// need. The device is whatever the first matrix of the run leads to.
struct TContentState {
    DOCDRV::CMatrix CTM;
    DOCDRV::CMatrix BaseMatrix; // what the page, form or cell began with: the space of its patterns

    CInk Fill, Stroke;
    bool KeepsColors = false; // content that is only a shape can't set them
    DOCDRV::TBlendMode BlendMode = DOCDRV::TBlendMode::Normal;
    DOCDRV::TRenderingIntent Intent = DOCDRV::TRenderingIntent::RelativeColorimetric;

    double LineWidth = 1;
    double MiterLimit = 10;
    ras::TLineCap LineCap = ras::TLineCap::Butt;
    ras::TLineJoin LineJoin = ras::TLineJoin::Miter;
    std::shared_ptr<const std::vector<double>> Dash; // null for solid lines
    double DashPhase = 0;

    IFont* Font = nullptr;
    double FontSize = 1;
    double CharSpacing = 0;
    double WordSpacing = 0;
    double HorizontalScaling = 1;
    double Leading = 0;
    double TextRise = 0;
    TTextMode TextMode;

    // What content begins with under a matrix.
    static TContentState Under(const DOCDRV::CMatrix& matrix) { return {.CTM = matrix, .BaseMatrix = matrix}; }

    // These take what a file says, and make the best of it.
    void SetLineCap(double number);
    void SetLineJoin(double number);
    void SetMiterLimit(double limit);
    void SetDash(std::vector<double> lengths, double phase);
    void Apply(const TExtGState& settings);
};

} // namespace Corvane
