#include "pdf/tables/table.h"

#include "pdf/tables/table_canvas.h"
#include "pdf/tables/table_drawing.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <utility>

namespace Corvane {

namespace {

constexpr double kLeastHeight = 1; // of what is drawn at all

} // namespace

CTable::CTable(CPDFCore& document, size_t columns, double width, double defaultRowHeight)
    : Document(&document), DefaultRowHeight(defaultRowHeight)
{
    m_grid.Columns.resize(columns);
    m_grid.SetWidth(width, PDF_TABLE_WIDTH_ALL, 0);
}

TTableGrid& CTable::Edit()
{
    m_waiting.reset();
    if (std::exchange(m_measured, TMeasured::Nothing) != TMeasured::Nothing) ForEachContent(&ICellContent::DropSize);
    return m_grid;
}

TTableGrid& CTable::Restart()
{
    m_nextRow = 0;
    return Edit();
}

void CTable::DeleteRow(size_t row)
{
    auto& rows = Edit().Rows;
    if (row < m_nextRow && m_nextRow < rows.size()) --m_nextRow;
    rows.erase(rows.begin() + static_cast<std::ptrdiff_t>(row));
    // What comes after headings alone is another list.
    if (std::ranges::all_of(rows, &CTableRow::IsHeader)) m_nextRow = std::min(m_nextRow, rows.size());
}

void CTable::ForEachContent(const std::function<void(ICellContent&)>& visit) const
{
    for (const CTableRow& row : m_grid.Rows)
        for (const CTableCell& cell : row.Cells)
            for (const auto& content : cell.Contents) visit(*content);
}

void CTable::Measure(CTableCanvas& canvas)
{
    if (m_measured == TMeasured::All) return;
    m_measured = TMeasured::Partly;
    m_grid.MeasureColumns(canvas);
    m_grid.ComputeRowHeights(canvas);
    const std::vector<size_t> rows = WholeTable().Rows;
    m_height = m_grid.HeightOf(rows);
    m_isIncomplete = std::ranges::any_of(m_grid.Rows, &CTableRow::IsIncomplete);
    m_headerRows.clear();
    for (const size_t row : rows)
        if (m_grid.Rows[row].IsHeader()) m_headerRows.push_back(row);
    m_measured = TMeasured::All;
}

// Only when the rows need more room by now, as a font may still be missing on each of many pages.
bool CTable::MeasureAgain(CTableCanvas& canvas, std::span<const size_t> rows)
{
    const auto hasOutgrown = [&](size_t row) { return m_grid.HasOutgrown(canvas, m_grid.Rows[row]); };
    if (!m_isIncomplete || std::ranges::none_of(rows, hasOutgrown)) return false;
    Edit();
    Measure(canvas);
    return true;
}

TCellSize CTable::Size(CTableCanvas& canvas)
{
    if (m_grid.Rows.empty()) return {};
    if (m_measured == TMeasured::All && m_isIncomplete) MeasureAgain(canvas, WholeTable().Rows);
    Measure(canvas);
    return {m_grid.Width, m_height};
}

CTable::TPage CTable::WholeTable() const
{
    TPage page{.Rows = std::vector<size_t>(m_grid.Rows.size()), .NextRow = m_grid.Rows.size()};
    std::iota(page.Rows.begin(), page.Rows.end(), 0);
    return page;
}

CTable::TPage CTable::ChoosePage(CTableCanvas& canvas, double limit)
{
    Measure(canvas);
    if (m_height < kLeastHeight) MeasureAgain(canvas, WholeTable().Rows);
    const auto choose = [&] { return IsLimit(limit) ? CollectPageRows(limit) : WholeTable(); };
    TPage page = choose();
    return MeasureAgain(canvas, page.Rows) ? choose() : page;
}

const CTable::TPage& CTable::CollectPageRows(double limit)
{
    if (m_waiting && !IsLimit(std::abs(m_waiting->Limit - limit))) return *m_waiting;
    const size_t count = m_grid.Rows.size();
    if (m_height < kLeastHeight || m_grid.Columns.empty()) return m_waiting.emplace(TPage{{}, limit, count});

    // Rows count with the lines that they have in the whole table, not with the frame that they get on the page.
    const auto fullHeight = [&](size_t row) { return m_grid.FullHeight(m_grid.Rows[row], row, count); };
    TPage page{m_headerRows, limit, m_nextRow};
    double height = 0;
    for (const size_t row : m_headerRows) height += fullHeight(row);
    for (; page.NextRow < count; ++page.NextRow) {
        if (m_grid.Rows[page.NextRow].IsHeader()) continue;
        height += fullHeight(page.NextRow);
        if (height > limit + kFitTolerance && page.Rows.size() > m_headerRows.size()) break;
        page.Rows.push_back(page.NextRow);
    }
    return m_waiting.emplace(std::move(page));
}

double CTable::GetNextHeight(CTableCanvas& canvas, double limit)
{
    if (m_nextRow >= m_grid.Rows.size()) return 0;
    return IsLimit(limit) ? m_grid.HeightOf(ChoosePage(canvas, limit).Rows) : Size(canvas).Height;
}

double CTable::Draw(CTableCanvas& canvas, double x, double y, double limit)
{
    try {
        return m_grid.Rows.empty() ? 0 : DrawPage(canvas, x, y, limit);
    } catch (...) {
        GiveUp();
        throw;
    }
}

void CTable::GiveUp()
{
    m_waiting.reset();
    m_nextRow = m_grid.Rows.size();
}

double CTable::DrawPage(CTableCanvas& canvas, double x, double y, double limit)
{
    if (!IsLimit(limit) || m_nextRow >= m_grid.Rows.size()) m_nextRow = 0;
    const TPage page = ChoosePage(canvas, limit);
    m_waiting.reset();
    m_firstRow = std::exchange(m_nextRow, page.NextRow);

    const double height = m_grid.HeightOf(page.Rows);
    if (height < kLeastHeight || m_grid.Columns.empty()) return 0;
    canvas.WithSavedState([&] {
        CPDFStack& stack = canvas.Stack();
        if (stack.State.PageCoords == PDF_COORDS_TOP_DOWN) {
            // Cells are laid out upwards, wherever the host has moved its coordinates.
            const auto upwards = DOCDRV::CMatrix::Product({1, 0, 0, -1, 0, stack.FlipY(0)}, stack.Matrix());
            stack.State.SetPageCoords(PDF_COORDS_BOTTOM_UP);
            stack.State.DirectMatrix = upwards;
            y = stack.FlipY(y);
        }
        stack.State.FontOrigin = PDF_FONT_ORIGIN_TOP;
        DrawRows(canvas, m_grid, page.Rows, x, y);
    });
    return height;
}

} // namespace Corvane
