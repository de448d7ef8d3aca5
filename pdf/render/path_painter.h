#pragma once

#include "pdf/interpreter/base_adaptor.h"
#include "pdf/render/canvas.h"
#include "pdf/render/tiling_painter.h"

namespace Corvane {

// Fills and strokes paths, with colours or patterns.
class CPathPainter
{
public:
    explicit CPathPainter(CCanvas& canvas) : m_canvas(canvas), m_tilings(canvas) {}

    void PaintPath(const ras::CPath& path, const TPathPainting& painting, const TContentState& state);
    // Fills the whole clip with an ink that has a pattern.
    void PaintPattern(const CInk& ink, const TContentState& state);

    // Whether the ink has a pattern that can be painted. Otherwise its colour stands in.
    bool HasPattern(const CInk& ink) const;

private:
    void Fill(const ras::CPath& path, ras::TFillRule rule, const TContentState& state);
    // On the pixels from before, if they are given, and not on what has been painted since.
    void Stroke(const ras::CPath& path, const TContentState& state, const ras::CBitmap* before = nullptr);
    void StrokeInPlaceOfFill(const ras::CPath& path, ras::TFillRule rule, const TContentState& state);
    void FillWithPattern(const ras::CPath& path, ras::TFillRule rule, const CInk& ink, const TContentState& state);

    CCanvas& m_canvas;
    CTilingPainter m_tilings;
    std::vector<uint8_t> m_pixels; // to copy to
};

} // namespace Corvane
