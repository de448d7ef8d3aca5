#pragma once

#include "core/graphics/matrix.h"
#include "font/glyphs/glyph_outline.h"

namespace DRV_FONT {

// What the charstrings of Type 1 and CFF fonts draw with: steps in the font's own units become points of an outline.
class CGlyphPen
{
public:
    // The font's matrix leads to an em of 1, the glyph's from 1/1000 em to the device.
    CGlyphPen(const DOCDRV::CMatrix& fontMatrix, const TGlyphMatrix& glyphMatrix, TGlyphOutline& outline)
        : m_fontMatrix(fontMatrix), m_glyphMatrix(glyphMatrix), m_outline(outline)
    {}

    // Goes to a place without drawing. The next line or curve begins a contour there.
    void MoveTo(double x, double y)
    {
        m_x = x;
        m_y = y;
        m_isDown = false;
    }
    void Move(double dx, double dy) { MoveTo(m_x + dx, m_y + dy); }

    void Line(double dx, double dy) { Step(dx, dy, TPointKind::LineTo); }
    void Curve(double dx1, double dy1, double dx2, double dy2, double dx3, double dy3)
    {
        Step(dx1, dy1, TPointKind::Cubic);
        Step(dx2, dy2, TPointKind::Cubic);
        Step(dx3, dy3, TPointKind::Cubic);
    }

private:
    void Step(double dx, double dy, TPointKind kind)
    {
        if (!m_isDown) Append(TPointKind::MoveTo);
        m_isDown = true;
        m_x += dx;
        m_y += dy;
        Append(kind);
    }
    void Append(TPointKind kind)
    {
        constexpr double kStepsPerEm = 1000 * 64;
        double x = m_x;
        double y = m_y;
        m_fontMatrix.transform(x, y);
        m_outline.push_back(m_glyphMatrix.Transform(
            {DOCDRV::SaturateRound<int32_t>(x * kStepsPerEm), DOCDRV::SaturateRound<int32_t>(y * kStepsPerEm), kind}));
    }

    DOCDRV::CMatrix m_fontMatrix;
    TGlyphMatrix m_glyphMatrix;
    TGlyphOutline& m_outline;
    double m_x = 0;
    double m_y = 0;
    bool m_isDown = false;
};

} // namespace DRV_FONT
