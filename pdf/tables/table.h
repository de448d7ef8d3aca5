#pragma once

#include "pdf/tables/table_grid.h"

#include <cstddef>
#include <cstdint>
#include <functional>
#include <limits>
#include <optional>
#include <span>
#include <vector>

// What the host program holds is the table.
struct ITable {};

namespace Corvane {

class CPDFCore;

// A table that flows from page to page. It belongs to the host, outlives the documents that it's drawn in and has no
// pointer into them. Its sizes are measured when they are needed, and kept until it's edited.
class CTable : public ITable
{
public:
    CPDFCore* Document;
    const double DefaultRowHeight;

    CTable(CPDFCore& document, size_t columns, double width, double defaultRowHeight);

    const TTableGrid& Grid() const { return m_grid; }
    // For a change after which the table is measured again.
    TTableGrid& Edit();
    // For one that touches no size, such as a colour.
    TTableGrid& Decorate() { return m_grid; }
    // For one after which drawing begins with the first row again.
    TTableGrid& Restart();
    // The row that is to be drawn next stays the same. After the end it's the number that stays, as callers count on.
    void DeleteRow(size_t row);

    void ForEachContent(const std::function<void(ICellContent&)>& visit) const;

    // Of the whole table.
    TCellSize Size(CTableCanvas& canvas);
    // Whether something in it couldn't be measured, say for lack of a font. That is tried again whenever it's needed.
    bool IsIncomplete() const { return m_isIncomplete; }

    // A page holds the header rows and as many others as fit into the limit, one at least. A limit of 0 or below means
    // the whole table. Asking for the height of the next page chooses its rows, which then wait to be drawn.
    static bool IsLimit(double limit) { return limit > std::numeric_limits<float>::epsilon(); }
    double GetNextHeight(CTableCanvas& canvas, double limit);
    double Draw(CTableCanvas& canvas, double x, double y, double limit);
    // After a failure no rows are left: a host that draws while there is more must come to an end.
    void GiveUp();

    size_t FirstRow() const { return m_firstRow; }
    // The first one that is neither drawn nor waiting.
    size_t NextRow() const { return m_waiting ? m_waiting->NextRow : m_nextRow; }
    bool HaveMore() const { return NextRow() < m_grid.Rows.size(); }

private:
    enum class TMeasured : uint8_t { Nothing, Partly, All };

    struct TPage {
        std::vector<size_t> Rows;
        double Limit = 0;
        size_t NextRow = 0; // once it's drawn
    };

    void Measure(CTableCanvas& canvas);
    bool MeasureAgain(CTableCanvas& canvas, std::span<const size_t> rows);
    TPage WholeTable() const;
    TPage ChoosePage(CTableCanvas& canvas, double limit);
    const TPage& CollectPageRows(double limit);
    double DrawPage(CTableCanvas& canvas, double x, double y, double limit);

    TTableGrid m_grid;

    TMeasured m_measured = TMeasured::Nothing;
    bool m_isIncomplete = false;
    double m_height = 0;
    std::vector<size_t> m_headerRows;

    size_t m_firstRow = 0; // of the page drawn last
    size_t m_nextRow = 0;  // the first one that isn't drawn
    std::optional<TPage> m_waiting;
};

} // namespace Corvane
