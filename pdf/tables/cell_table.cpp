#include "pdf/tables/cell_table.h"

#include "pdf/tables/table.h"
#include "pdf/tables/table_canvas.h"

#include <unordered_set>
#include <vector>

namespace Corvane {

using DOCDRV::Restore;

namespace {

constexpr int32_t kMostTablesAround = 100; // each takes some of the thread's stack

bool IsTooDeep(CTableCanvas& canvas)
{
    if (canvas.Depth <= kMostTablesAround) return false;
    LogTableProblem(canvas.Core(), "Too many nested tables!");
    return true;
}

} // namespace

TCellSize CCellTable::Size(CTableCanvas& canvas)
{
    Table.Document = &canvas.Core();
    if (m_size) return *m_size;
    const Restore depth(canvas.Depth);
    ++canvas.Depth;
    if (IsTooDeep(canvas)) return m_size.emplace();
    return m_size.emplace(Table.Size(canvas));
}

bool CCellTable::IsIncomplete() const
{
    return Table.IsIncomplete();
}

void CCellTable::Draw(CTableCanvas& canvas, const TCellState&, const TCellRect& rect)
{
    const TCellSize size = Size(canvas);
    const Restore depth(canvas.Depth);
    ++canvas.Depth;
    if (IsTooDeep(canvas)) return;
    const double x = rect.X + (m_alignment.Horizontal == PDF_CELL_OBJECT_RIGHT ? rect.Width - size.Width : 0);
    const double y = rect.Y - (m_alignment.Vertical == PDF_CELL_TEMPLATE_BOTTOM ? rect.Height - size.Height : 0);
    Table.Draw(canvas, x, y, 0);
}

bool Contains(const CTable& table, const CTable& other)
{
    std::unordered_set<const CTable*> seen{&table};
    for (std::vector<const CTable*> waiting{&table}; !waiting.empty();) {
        const CTable& outer = *waiting.back();
        waiting.pop_back();
        outer.ForEachContent([&](ICellContent& content) {
            const auto* const nested = dynamic_cast<const CCellTable*>(&content);
            if (nested && seen.insert(&nested->Table).second) waiting.push_back(&nested->Table);
        });
    }
    return seen.contains(&other);
}

} // namespace Corvane
