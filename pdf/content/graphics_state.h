#pragma once

#include "core/graphics/matrix.h"
#include "font/font_text.h"
#include "pdf/color/color.h"
#include "pdf/fonts/text_font.h"

#include <corvane.h>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

namespace DOCDRV {
class CBaseResource;
}

namespace Corvane {

class CPDFPattern;

// What is filled or stroked with: a colour, or a pattern in its place.
struct TPaint {
    TPDFColor Color{DOCDRV::ColorModel::RGB};
    CPDFPattern* Pattern = nullptr;
    uint32_t PatternColor = 0; // packed, for a pattern that is only a shape

    void SetPattern(CPDFPattern& pattern, uint32_t color)
    {
        Pattern = &pattern;
        PatternColor = color;
    }
    // These take a pattern away. They throw when the colour space has another number of components, and for packed
    // colours more than four.
    void SetPacked(uint32_t packed);
    void SetComponents(std::span<const uint8_t> components);
    void SetComponents(std::span<const float> components);

    friend bool operator==(const TPaint&, const TPaint&) = default;
};

struct TDash {
    std::vector<float> Lengths; // of dashes and gaps in turn, in the units of the content
    int32_t Phase = 0;

    friend bool operator==(const TDash&, const TDash&) = default;
};

struct TLineState {
    float LineWidth = 1; // in the host's units
    int32_t LineCap = PDF_LINE_CAP_BUTT;
    int32_t LineJoin = PDF_LINE_JOIN_MITER;
    float MiterLimit = 10;
    TDash Dash;
};

struct TTextState {
    TTextFont Font; // the active font
    float CharacterSpacing = 0;
    float WordSpacing = 0;
    float TextScaling = 100; // percent
    float TextRise = 0;
    float Leading = 0;
    int32_t TextDrawMode = PDF_TEXT_MODE_FILL;

    DRV_FONT::TTextSpacing TextSpacing() const { return {CharacterSpacing, WordSpacing, TextScaling}; }
};

// What the host sets for its next drawing operations. Nothing of it is written before an operation needs it.
struct TGraphicsState : TLineState, TTextState {
    TPaint Fill, Stroke;
    DOCDRV::CBaseResource* ExtGState = nullptr; // the one in effect

    int32_t FontWeight = 1000; // from which on a bold is never imitated
    int32_t FontOrigin = PDF_FONT_ORIGIN_BASELINE;

    int32_t PageCoords = PDF_COORDS_BOTTOM_UP;
    DOCDRV::CMatrix Matrix;   // the host's own transformation
    DOCDRV::CMatrix PageTurn; // what SetOrientation has added to it
    // Leads to the content in place of the page coordinates and the transformation, until either is set again.
    std::optional<DOCDRV::CMatrix> DirectMatrix;
    int32_t DrawDirection = PDF_DIRECTION_COUNTERCLOCKWISE;
    float Opacity = 1; // of new annotations

    void SetPageCoords(int32_t mode);
    // Where coordinates begin stays when everything else changes.
    void KeepCoords(const TGraphicsState& before);
    // Without lengths lines are solid.
    void SetDash(std::span<const double> lengths, int32_t phase);
};

} // namespace Corvane
