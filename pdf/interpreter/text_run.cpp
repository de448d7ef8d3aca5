/*
 * Lays out the strings of one showing operator before anything is drawn. Begin fixes the matrices
 * and empties the lists, then AddString and Adjust move a single running advance in the order of
 * the operands. Glyphs store only their place along the line, from which their device matrices are
 * worked out on demand.
 */
#include "pdf/interpreter/text_run.h"

#include <algorithm>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr double kEm = 1000;

} // namespace

void CTextRun::Begin(const TContentState& state, const CMatrix& textMatrix)
{
    m_state = &state;
    m_textMatrix = textMatrix;
    m_isVertical = state.Font->Info().IsVertical;
    // Horizontal scaling doesn't affect the advance of vertical text, though it still narrows the
    // glyphs.
    m_scaling = m_isVertical ? 1 : state.HorizontalScaling;
    m_advance = 0;
    m_pieces.clear();
    m_glyphs.clear();

    const CMatrix toDevice = CMatrix::Product(textMatrix, state.CTM);
    const double size = state.FontSize / kEm;
    m_glyphMatrix = CMatrix::Product({size * state.HorizontalScaling, 0, 0, size, 0, state.TextRise}, toDevice);
    // Leaves out the scaling, which the places contain already; it would count twice otherwise.
    m_direction = m_isVertical ? ras::TPoint{toDevice.c, toDevice.d} : ras::TPoint{toDevice.a, toDevice.b};
}

void CTextRun::AddString(std::span<const uint8_t> text)
{
    TPiece piece{text, m_advance, 0, m_glyphs.size(), 0};
    const double size = m_state->FontSize / kEm;
    while (!text.empty()) {
        const DRV_FONT::TRawCode code = m_state->Font->ReadCode(text);
        // At least one byte is taken so that the loop ends, and at most what's left so that the
        // span stays in range.
        text = text.subspan(std::clamp<size_t>(code.Length, 1, text.size()));
        m_glyphs.push_back({code, m_advance});
        const double spacing = m_state->CharSpacing + (code.IsSpace() ? m_state->WordSpacing : 0);
        // A width of 500 at size 12, with a spacing of 1 and a scaling of 0.5, adds (6 + 1) * 0.5
        // = 3.5.
        m_advance += ((m_isVertical ? code.VerticalAdvance : code.Width) * size + spacing) * m_scaling;
    }
    piece.End = m_advance;
    piece.GlyphCount = m_glyphs.size() - piece.FirstGlyph;
    m_pieces.push_back(piece);
}

void CTextRun::Adjust(double thousandths)
{
    // Positive numbers go back: 200 at size 10 takes 2 off, unscaled.
    m_advance -= thousandths / kEm * m_state->FontSize * m_scaling;
}

CMatrix CTextRun::TextMatrixAt(double place) const
{
    CMatrix matrix = m_textMatrix;
    matrix.e += place * (m_isVertical ? matrix.c : matrix.a);
    matrix.f += place * (m_isVertical ? matrix.d : matrix.b);
    return matrix;
}

CMatrix CTextRun::GlyphMatrix(const TGlyph& glyph) const
{
    const ras::TPoint origin = Origin(glyph);
    return {m_glyphMatrix.a, m_glyphMatrix.b, m_glyphMatrix.c, m_glyphMatrix.d, origin.X, origin.Y};
}

} // namespace Corvane
