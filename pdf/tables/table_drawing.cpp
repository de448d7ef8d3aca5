#include "pdf/tables/table_drawing.h"

#include "pdf/ground/try_or_warn.h"
#include "pdf/tables/table_canvas.h"

namespace Corvane {

namespace {

void Fill(CTableCanvas& canvas, const TCellColor* color, const TCellRect& rect)
{
    if (!color) return;
    canvas.SetFill(color);
    canvas.Rectangle(rect, PDF_PAINT_CLOSE_FILL);
}

// Along the inside of a rectangle, and around a background if there is one.
void DrawBorder(CTableCanvas& canvas, const TCellState& state, const TCellRect& rect, const TCellColor* background)
{
    const TCellBox border = state.Box(PDF_CELL_BOX_BORDER);
    const auto [left, right, top, bottom] = border;
    canvas.SetStroke(state.Colors[PDF_CELL_COLOR_BORDER]);
    if (left > 0 && left == right && left == top && left == bottom) {
        if (background) canvas.SetFill(background);
        canvas.Stack().State.LineWidth = static_cast<float>(left);
        canvas.Rectangle(rect.Inside({left / 2, left / 2, left / 2, left / 2}),
                         background ? PDF_PAINT_CLOSE_FILL_STROKE : PDF_PAINT_CLOSE_STROKE);
        return;
    }
    Fill(canvas, background, rect.Inside(border));
    const double x1 = rect.X, x2 = rect.X + rect.Width, y1 = rect.Y, y2 = rect.Bottom();
    canvas.Line(x1, y1 - top / 2, x2, y1 - top / 2, top);
    canvas.Line(x2 - right / 2, y1 - top, x2 - right / 2, y2, right);
    canvas.Line(x2, y2 + bottom / 2, x1, y2 + bottom / 2, bottom);
    canvas.Line(x1 + left / 2, y2, x1 + left / 2, y1, left);
}

void DrawContents(CTableCanvas& canvas, const CTableNode& node, const TCellState& state, const TCellRect& rect)
{
    Fill(canvas, state.Colors[PDF_CELL_COLOR_BACKGROUND], rect);
    if (ICellContent* const content = node.FirstContent(false))
        TryOrWarn(canvas.Core(), [&] { content->Draw(canvas, state, rect); });
    if (ICellContent* const content = node.FirstContent(true))
        TryOrWarn(canvas.Core(), [&] { content->Draw(canvas, state, rect.Inside(state.Box(PDF_CELL_BOX_PADDING))); });
}

// The frame of a table stands outside of its margin, the border of a cell inside.
enum class TBorderPlace { OutsideMargin, InsideMargin };

void DrawCell(CTableCanvas& canvas, const CTableNode& node, const TCellState& state, const TCellRect& rect,
              TBorderPlace place = TBorderPlace::InsideMargin)
{
    const TCellRect inside = rect.Inside(state.Box(PDF_CELL_BOX_MARGIN));
    const TCellColor* const background = node.Contents.empty() ? state.Colors[PDF_CELL_COLOR_BACKGROUND] : nullptr;
    if (!node.Contents.empty()) DrawContents(canvas, node, state, inside.Inside(state.Box(PDF_CELL_BOX_BORDER)));
    if (state.Boxes[PDF_CELL_BOX_BORDER])
        DrawBorder(canvas, state, place == TBorderPlace::InsideMargin ? inside : rect, background);
    else
        Fill(canvas, background, inside);
}

// The row stands in for the cells that it doesn't have.
void DrawRow(CTableCanvas& canvas, const TTableGrid& table, const CTableRow& row, double x, double y)
{
    const TCellState ofTable = table.StateOfCells();
    for (size_t i = 0; i < table.Columns.size(); x += table.Columns[i++].Width) {
        const TCellState state = row.ApplyProperties(table.Columns[i].ApplyProperties(ofTable));
        const CTableNode& node = i < row.Cells.size() ? row.Cells[i] : row;
        const TCellRect place{x, y, table.Columns[i].Width, row.Height};
        DrawCell(canvas, node, node.ApplyProperties(state), place.Inside(table.ColumnSpacing(i)));
    }
}

void DrawGridLines(CTableCanvas& canvas, const TTableGrid& table, std::span<const size_t> rows, const TCellRect& rect)
{
    const TCellState state = table.State();
    const TCellRect inside = rect.Inside(state.Box(PDF_CELL_BOX_BORDER));
    double y = rect.Y;
    for (size_t i = 0; i + 1 < rows.size(); ++i) {
        const CTableRow& row = table.Rows[rows[i]];
        y -= table.FullHeight(row, i, rows.size());
        canvas.SetStroke(row.ApplyProperties(state).Colors[PDF_CELL_COLOR_ROW_LINES]);
        canvas.Line(inside.X, y, inside.X + inside.Width, y, table.RowLineWidth);
    }
    double x = rect.X;
    for (size_t i = 0; i + 1 < table.Columns.size(); ++i) {
        x += table.Columns[i].Width;
        canvas.SetStroke(table.Columns[i].ApplyProperties(state).Colors[PDF_CELL_COLOR_COLUMN_LINES]);
        canvas.Line(x, inside.Y, x, inside.Bottom(), table.ColumnLineWidth);
    }
}

} // namespace

void DrawRows(CTableCanvas& canvas, const TTableGrid& table, std::span<const size_t> rows, double x, double y)
{
    const TCellState state = table.State();
    const TCellRect rect{x, y, table.Width, table.HeightOf(rows)};
    // A frame with nothing in it comes last, so that no cell paints over its edge.
    const bool hasBackground = !table.Contents.empty() || state.Colors[PDF_CELL_COLOR_BACKGROUND];
    if (hasBackground) DrawCell(canvas, table, state, rect, TBorderPlace::OutsideMargin);
    for (size_t i = 0; i < rows.size(); ++i) {
        const CTableRow& row = table.Rows[rows[i]];
        DrawRow(canvas, table, row, x, y - table.RowSpacing(i, rows.size()).Top);
        y -= table.FullHeight(row, i, rows.size());
    }
    if (!hasBackground) DrawCell(canvas, table, state, rect, TBorderPlace::OutsideMargin);
    DrawGridLines(canvas, table, rows, rect);
}

} // namespace Corvane
