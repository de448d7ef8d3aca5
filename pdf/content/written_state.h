#pragma once

#include "core/syntax/stream.h"
#include "pdf/content/graphics_state.h"
#include "pdf/pages/template.h"

#include <cstdint>
#include <optional>

namespace Corvane {

// The graphics state that the content has reached. Everything that operators of the content set is compared with it and
// written from here, so that only changes are written. The object is the one that the content belongs to.
class CWrittenState
{
public:
    // Content begins in the state of a new page.
    CWrittenState() = default;

    // For content that begins in an unknown state, but without transparency or clips of its own.
    void Forget();

    void SetFill(DOCDRV::CStream& out, CPDFTemplate& object, const TPaint& wanted);
    // The scale is that of the content for the width of the line.
    void SetStroke(DOCDRV::CStream& out, CPDFTemplate& object, const TPaint& wanted, const TLineState& line,
                   double scale);
    // The mode is the way in which glyphs are painted.
    void SetText(DOCDRV::CStream& out, CPDFTemplate& object, const TTextState& wanted, int32_t mode);
    void SetExtGState(DOCDRV::CStream& out, CPDFTemplate& object, DOCDRV::CBaseResource& state);
    bool Has(const DOCDRV::CBaseResource* extGState) const { return m_extGState == extGState; }

    // Writes what takes a template back to the state in which its drawing began.
    void WriteDefaults(DOCDRV::CStream& out, const CPDFTemplate& object) const;

private:
    // What isn't known is unlike everything.
    std::optional<TPaint> m_fill = TPaint{TPDFColor()}, m_stroke = m_fill;
    std::optional<TDash> m_dash = TDash{};
    std::optional<int32_t> m_lineCap = PDF_LINE_CAP_BUTT;
    std::optional<int32_t> m_lineJoin = PDF_LINE_JOIN_MITER;
    std::optional<float> m_lineWidth = 1.0f;
    std::optional<float> m_miterLimit = 10.0f;
    std::optional<float> m_characterSpacing = 0.0f;
    std::optional<float> m_wordSpacing = 0.0f;
    std::optional<float> m_textScaling = 100.0f;
    std::optional<int32_t> m_textDrawMode = PDF_TEXT_MODE_FILL;
    const IFont* m_font = nullptr;
    double m_fontSize = 0;
    DOCDRV::CBaseResource* m_extGState = nullptr;
};

} // namespace Corvane
