#pragma once

#include "pdf/interpreter/text_run.h"
#include "pdf/render/canvas.h"
#include "pdf/render/path_painter.h"

#include <cstdint>

namespace Corvane {

// Paints text. A glyph is made into a shape once, which its font keeps, and the shape is put on whole pixels.
class CTextPainter
{
public:
    CTextPainter(CCanvas& canvas, CPathPainter& paths) : m_canvas(canvas), m_paths(paths) {}

    void ShowText(const CTextRun& run, const TContentState& state);
    // At the end of a text object: clips to the glyphs that it showed in a mode for that.
    void ApplyTextClip();

private:
    void ShowOutlineFont(const CTextRun& run, const TContentState& state);
    void DrawShapes(const CTextRun& run, ras::TShapeKind kind, const CInk& ink, const TContentState& state);

    void ShowProcedureFont(const CTextRun& run, const TContentState& state);
    DOCDRV::Bytes RecordGlyph(uint32_t code, const DOCDRV::CMatrix& matrix, const TContentState& state);

    CCanvas& m_canvas;
    CPathPainter& m_paths;
    ras::CPath m_glyph;
};

} // namespace Corvane
