#include "pdf/tables/table_grid.h"

#include "pdf/ground/try_or_warn.h"
#include "pdf/tables/table_canvas.h"

#include <algorithm>
#include <ranges>
#include <utility>

namespace Corvane {

namespace {

// Takes an amount from columns, one after the other, down to a least width. Answers what they couldn't give.
template <class Columns>
double TakeFrom(Columns&& columns, double amount, double least = 0)
{
    for (CTableCol& column : columns) {
        const double taken = std::min(amount, std::max(column.Width - least, 0.0));
        column.Width -= taken;
        amount -= taken;
    }
    return amount;
}

// The first of the columns change first.
template <class Columns>
void Resize(Columns&& columns, double oldWidth, double width, double least)
{
    if (width > oldWidth) {
        columns.front().Width += width - oldWidth;
    } else if (TakeFrom(columns, oldWidth - width, least) > 0) {
        for (CTableCol& column : columns) width -= column.Width = std::min(column.Width, width);
    }
}

// The largest answer of a cell's contents. One that can't be measured counts as 0.
template <class Measure>
double Largest(CTableCanvas& canvas, CTableRow& row, size_t column, const Measure& measure)
{
    double largest = 0;
    for (const auto& content : row.Cells[column].Contents) {
        const bool isMeasured = TryOrWarn(canvas.Core(), [&] { largest = std::max(largest, measure(*content)); });
        row.IsIncomplete |= !isMeasured || content->IsIncomplete();
    }
    return largest;
}

double NeededWidth(CTableCanvas& canvas, CTableRow& row, size_t column, TCellState state, double width)
{
    state = row.ApplyProperties(state);
    if (column >= row.Cells.size()) return state.AllBoxes().Width();
    state = row.Cells[column].ApplyProperties(state);
    state.RowHeight = row.Height;
    const double boxes = state.AllBoxes().Width();
    return boxes + Largest(canvas, row, column, [&](ICellContent& content) {
               return content.GetWidth(canvas, state, {width - boxes, row.MinHeight});
           });
}

double NeededHeight(CTableCanvas& canvas, CTableRow& row, size_t column, TCellState state, double width)
{
    state = row.ApplyProperties(state);
    if (column >= row.Cells.size()) {
        const double space = state.Box(PDF_CELL_BOX_MARGIN).Height() + state.Box(PDF_CELL_BOX_PADDING).Height();
        return row.Cells.empty() ? row.MinHeight + space : space;
    }
    state = row.Cells[column].ApplyProperties(state);
    state.RowHeight = row.Height;
    const TCellBox boxes = state.AllBoxes();
    return boxes.Height() + Largest(canvas, row, column, [&](ICellContent& content) {
               return content.GetHeight(canvas, state, {width - boxes.Width(), row.MinHeight});
           });
}

} // namespace

TCellState TTableGrid::StateOfCells() const
{
    TCellState state = State();
    state.Boxes[PDF_CELL_BOX_BORDER] = nullptr;
    state.Colors[PDF_CELL_COLOR_BACKGROUND] = nullptr;
    return state;
}

TCellBox TTableGrid::ColumnSpacing(size_t column) const
{
    const TCellBox frame = State().Box(PDF_CELL_BOX_BORDER);
    return {.Left = column == 0 ? frame.Left : ColumnLineWidth / 2,
            .Right = column + 1 == Columns.size() ? frame.Right : ColumnLineWidth / 2};
}

TCellBox TTableGrid::RowSpacing(size_t position, size_t count) const
{
    const TCellBox frame = State().Box(PDF_CELL_BOX_BORDER);
    return {.Top = position == 0 ? frame.Top : RowLineWidth / 2,
            .Bottom = position + 1 == count ? frame.Bottom : RowLineWidth / 2};
}

double TTableGrid::FullHeight(const CTableRow& row, size_t position, size_t count) const
{
    return row.Height + RowSpacing(position, count).Height();
}

double TTableGrid::HeightOf(std::span<const size_t> rows) const
{
    double height = 0;
    for (size_t i = 0; i < rows.size(); ++i) height += FullHeight(Rows[rows[i]], i, rows.size());
    return height;
}

void TTableGrid::ClearCells(uint32_t flags)
{
    for (size_t i = 0; i < Columns.size(); ++i)
        if (!Columns[i].IsKept()) ClearColumn(i, flags);
}

void TTableGrid::ClearColumn(size_t column, uint32_t flags)
{
    for (CTableRow& row : Rows)
        if (column < row.Cells.size()) row.Cells[column].Clear(flags);
}

void TTableGrid::SetColumnWidth(size_t column, double width, bool extendsTable)
{
    width = width > 0 ? std::min(width, Width) : 0;
    const double growth = width - std::exchange(Columns[column].Width, width);
    const auto before = std::span(Columns).first(column);
    const auto behind = std::span(Columns).subspan(column + 1);
    if (extendsTable)
        Width += growth;
    else if (growth > 0)
        TakeFrom(before | std::views::reverse, TakeFrom(behind, growth));
    else if (Columns.size() > 1)
        (behind.empty() ? before.back() : behind.front()).Width -= growth;
}

void TTableGrid::SetWidth(double width, int32_t adjustment, double minColumnWidth)
{
    width = width > 0 ? width : 0;
    const double oldWidth = std::exchange(Width, width);
    if (width == oldWidth || Columns.empty()) return;
    const double least = minColumnWidth > 0 ? std::min(minColumnWidth, width) : 0;
    if (adjustment == PDF_TABLE_WIDTH_FIRST) Resize(Columns, oldWidth, width, least);
    if (adjustment == PDF_TABLE_WIDTH_LAST) Resize(Columns | std::views::reverse, oldWidth, width, least);
    if (adjustment != PDF_TABLE_WIDTH_ALL) return;
    for (CTableCol& column : Columns) column.Width = width / static_cast<double>(Columns.size());
}

void TTableGrid::EstimateRowHeights(CTableCanvas& canvas)
{
    for (CTableRow& row : Rows) {
        row.Height = row.MinHeight;
        bool isNeeded = false;
        for (size_t i = 0; i < std::min(Columns.size(), row.Cells.size()) && !isNeeded; ++i) {
            const TCellState state = row.ApplyProperties(Columns[i].ApplyProperties(StateOfCells()));
            const TCellState cell = row.Cells[i].ApplyProperties(state);
            isNeeded = cell.IsSideways() && cell.AllBoxes().Height() > 0;
        }
        if (!isNeeded) continue;

        double height = row.MinHeight;
        for (size_t i = 0; i < Columns.size(); ++i) {
            const TCellState state = Columns[i].ApplyProperties(StateOfCells());
            const double width = Columns[i].Width - ColumnSpacing(i).Width();
            height = std::max(height, NeededHeight(canvas, row, i, state, width));
        }
        row.Height = height;
        for (const CTableCell& cell : row.Cells)
            for (const auto& content : cell.Contents) content->DropSize();
    }
}

void TTableGrid::MeasureColumns(CTableCanvas& canvas)
{
    EstimateRowHeights(canvas);
    for (CTableRow& row : Rows) row.IsIncomplete = false;
    for (size_t i = 0; i < Columns.size(); ++i) {
        const TCellState state = Columns[i].ApplyProperties(StateOfCells());
        const double width = Columns[i].Width - ColumnSpacing(i).Width();
        double needed = 0;
        for (CTableRow& row : Rows) needed = std::max(needed, NeededWidth(canvas, row, i, state, width));
        if (!(needed > width + kFitTolerance)) continue;

        LogTableProblem(canvas.Core(), "Table width is too small!");
        Columns[i].Width += needed - width;
        Width += TakeFrom(std::span(Columns).subspan(i + 1), needed - width);
    }
}

void TTableGrid::ComputeRowHeights(CTableCanvas& canvas)
{
    for (CTableRow& row : Rows) row.Height = row.MinHeight;
    for (size_t i = 0; i < Columns.size(); ++i) {
        const TCellState state = Columns[i].ApplyProperties(StateOfCells());
        const double width = Columns[i].Width - ColumnSpacing(i).Width();
        for (CTableRow& row : Rows) row.Height = std::max(row.Height, NeededHeight(canvas, row, i, state, width));
    }
}

bool TTableGrid::HasOutgrown(CTableCanvas& canvas, CTableRow& row) const
{
    if (!std::exchange(row.IsIncomplete, false)) return false;
    for (const CTableCell& cell : row.Cells) {
        for (const auto& content : cell.Contents)
            if (content->IsIncomplete()) content->DropSize();
    }
    for (size_t i = 0; i < Columns.size(); ++i) {
        const TCellState state = Columns[i].ApplyProperties(StateOfCells());
        const double width = Columns[i].Width - ColumnSpacing(i).Width();
        if (NeededWidth(canvas, row, i, state, width) > width + kFitTolerance) return true;
        if (NeededHeight(canvas, row, i, state, width) > row.Height + kFitTolerance) return true;
    }
    return false;
}

} // namespace Corvane
