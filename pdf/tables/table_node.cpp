#include "pdf/tables/table_node.h"

#include <algorithm>

namespace Corvane {

TCellProperties& CTableNode::Properties()
{
    if (!m_properties) m_properties = std::make_unique<TCellProperties>();
    return *m_properties;
}

TCellState CTableNode::ApplyProperties(TCellState state) const
{
    state.Flags |= Flags;
    if (m_properties) state.Apply(*m_properties);
    return state;
}

ICellContent* CTableNode::FirstContent(bool isForeground) const
{
    const auto found = std::ranges::find(Contents, isForeground, &ICellContent::IsForeground);
    return found == Contents.end() ? nullptr : found->get();
}

void CTableNode::RemoveFirst(uint32_t flags)
{
    const auto found =
        std::ranges::find_if(Contents, [&](const auto& content) { return content->IsSelectedBy(flags); });
    if (found != Contents.end()) Contents.erase(found);
}

void CTableNode::Clear(uint32_t flags)
{
    if (!IsKept()) std::erase_if(Contents, [&](const auto& content) { return content->IsSelectedBy(flags); });
}

void CTableRow::ClearCells(uint32_t flags)
{
    if (IsKept()) return;
    for (CTableCell& cell : Cells) cell.Clear(flags);
}

} // namespace Corvane
