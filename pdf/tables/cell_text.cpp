#include "pdf/tables/cell_text.h"

#include "pdf/fonts/fonts.h"
#include "pdf/text/text.h"

#include <algorithm>

namespace Corvane {

using namespace DOCDRV;

namespace {

bool IsSingleLine(const TCellState& state)
{
    return (state.Flags & PDF_CELL_FLAG_SINGLE_LINE) != 0;
}

// From the page to the reader of the text, and back.
TCellSize Turned(TCellSize size, const TCellState& state)
{
    return state.IsSideways() ? TCellSize{size.Height, size.Width} : size;
}

// Turned text is as long as its row is high, unless the boxes around it leave less.
TCellSize WithoutBoxes(TCellSize room, const TCellState& state)
{
    return {room.Width, std::min(room.Height, state.RowHeight - state.AllBoxes().Height())};
}

// Turns the coordinates as the text is turned, and answers the rectangle in them.
TCellRect TurnTo(CTableCanvas& canvas, const TCellState& state, const TCellRect& rect)
{
    if (state.Orientation == 0) return rect;
    const bool beginsRight = state.Orientation >= 180;
    const bool beginsBelow = state.Orientation <= 180;
    canvas.Turn(state.Orientation, rect.X + (beginsRight ? rect.Width : 0), beginsBelow ? rect.Bottom() : rect.Y);
    const auto [width, height] = Turned({rect.Width, rect.Height}, state);
    return {0, 0, width, height};
}

} // namespace

int32_t CCellText::FormattedAlignment() const
{
    return m_alignment.LowBitsOfHorizontal() | PDF_FTEXT_NO_PAGE_BREAK | kTextInBox;
}

TCellSize CCellText::Size(CTableCanvas& canvas, const TCellState& state, TCellSize room)
{
    if (m_size) return *m_size;
    auto& text = canvas.Core().In<CPDFText>();
    const double descent = Descent(canvas.SelectFont(state));
    m_setting = canvas.TextSetting();
    const double size = state.FontSize;
    const double length = state.IsSideways() ? std::max(size, room.Height) : room.Width;
    // Wrapped text needs no more than the room of one character.
    const TCellSize upright =
        IsSingleLine(state) ? TCellSize{text.GetTextWidth(m_text), size + descent}
                            : TCellSize{size, text.GetFTextHeightEx(length, FormattedAlignment(), m_text) + descent};
    return m_size.emplace(Turned(upright, state));
}

double CCellText::GetWidth(CTableCanvas& canvas, const TCellState& state, TCellSize room)
{
    // How such text is wrapped is known only when the columns have their widths.
    if (!IsSingleLine(state) && !state.IsSideways()) return state.FontSize;
    return Size(canvas, state, WithoutBoxes(room, state)).Width;
}

double CCellText::GetHeight(CTableCanvas& canvas, const TCellState& state, TCellSize room)
{
    return Size(canvas, state, WithoutBoxes(room, state)).Height;
}

void CCellText::Draw(CTableCanvas& canvas, const TCellState& state, const TCellRect& rect)
{
    TGraphicsState& graphics = canvas.Stack().State;
    const Restore coordinates(graphics.DirectMatrix);
    // The commands of one cell don't reach the next.
    const Restore<TTextState> look(graphics);
    const Restore tabLength(canvas.Core().Settings.TabLen);
    const TCellSize size = Turned(Size(canvas, state, {rect.Width, rect.Height}), state);
    canvas.SelectFont(state);
    canvas.SetTextSetting(m_setting);
    canvas.SetFill(state.Colors[PDF_CELL_COLOR_TEXT]);

    auto [x, y, width, height] = TurnTo(canvas, state, rect);
    if (m_alignment.Vertical == PDF_CELL_TEXT_BOTTOM) y -= height - size.Height;
    if (m_alignment.Vertical == PDF_CELL_TEXT_MIDDLE) y -= (height - size.Height) / 2;

    auto& text = canvas.Core().In<CPDFText>();
    if (!IsSingleLine(state)) return text.WriteFTextEx(x, y, width, 0, FormattedAlignment(), m_text);
    if (m_alignment.LowBitsOfHorizontal() == PDF_CELL_TEXT_RIGHT) x += width - size.Width;
    if (m_alignment.LowBitsOfHorizontal() == PDF_CELL_TEXT_CENTER) x += (width - size.Width) / 2;
    text.WriteText(x, y, m_text);
}

} // namespace Corvane
