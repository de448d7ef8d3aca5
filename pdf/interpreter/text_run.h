#pragma once

#include "core/graphics/matrix.h"
#include "font/font.h"
#include "pdf/interpreter/content_state.h"

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

namespace Corvane {

// What one operator shows, with the place of every glyph.
//
// Places are distances in text space from where the text stood before the operator: along x, or along y for a vertical
// font. They include the size, the spacings, the horizontal scaling and the numbers of "TJ".
class CTextRun
{
public:
    struct TGlyph {
        DRV_FONT::TRawCode Code;
        double Place;
    };
    // One string.
    struct TPiece {
        std::span<const uint8_t> Text;
        double Begin, End; // behind the number in front of it, and behind its last glyph
        size_t FirstGlyph, GlyphCount;
    };

    // The state has a font, and must stay as it is while the run is in use.
    void Begin(const TContentState& state, const DOCDRV::CMatrix& textMatrix);
    void AddString(std::span<const uint8_t> text);
    // By a number of "TJ".
    void Adjust(double thousandths);

    IFont& Font() const { return *m_state->Font; }
    std::span<const TPiece> Pieces() const { return m_pieces; }
    std::span<const TGlyph> Glyphs() const { return m_glyphs; }
    // The place behind all of it.
    double Advance() const { return m_advance; }

    // From text space to user space, without the rise, at a place of the line.
    DOCDRV::CMatrix TextMatrixAt(double place) const;

    // From 1/1000 em to the device. Only the origin differs from glyph to glyph.
    const DOCDRV::CMatrix& GlyphMatrix() const { return m_glyphMatrix; }
    DOCDRV::CMatrix GlyphMatrix(const TGlyph& glyph) const;
    ras::TPoint Origin(const TGlyph& glyph) const
    {
        const ras::TPoint corner = m_isVertical ? ras::TPoint{-glyph.Code.OriginX, -glyph.Code.OriginY} : ras::TPoint{};
        return ras::Transform(corner, m_glyphMatrix) + m_direction * glyph.Place;
    }

private:
    const TContentState* m_state = nullptr;
    DOCDRV::CMatrix m_textMatrix;
    DOCDRV::CMatrix m_glyphMatrix;
    ras::TPoint m_direction; // of writing, on the device
    bool m_isVertical = false;
    double m_scaling = 1; // along that direction
    double m_advance = 0;
    std::vector<TPiece> m_pieces;
    std::vector<TGlyph> m_glyphs;
};

} // namespace Corvane
