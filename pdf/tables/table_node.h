#pragma once

#include "pdf/tables/cell_content.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace Corvane {

// What a table, its columns, its rows and their cells all have.
class CTableNode
{
public:
    std::vector<std::unique_ptr<ICellContent>> Contents;
    uint32_t Flags = 0; // PDF_CELL_FLAG_...

    // For changing them.
    TCellProperties& Properties();
    // What holds inside this node.
    TCellState ApplyProperties(TCellState state) const;

    // Only that one is drawn. Null when there is none.
    ICellContent* FirstContent(bool isForeground) const;
    // These take the flags of tblClearContent. Clear leaves a node alone that is to be kept.
    void RemoveFirst(uint32_t flags);
    void Clear(uint32_t flags);
    bool IsKept() const { return (Flags & PDF_CELL_FLAG_KEEP) != 0; }

private:
    std::unique_ptr<TCellProperties> m_properties; // most cells have none
};

using CTableCell = CTableNode;

struct CTableCol : CTableNode {
    double Width = 0;
};

struct CTableRow : CTableNode {
    std::vector<CTableCell> Cells; // up to the last one that the host has named
    double MinHeight = 0;
    double Height = 0;         // as measured, without the lines between the rows
    bool IsIncomplete = false; // something in it couldn't be measured

    bool IsHeader() const { return (Flags & PDF_CELL_FLAG_HEADER) != 0; }
    void ClearCells(uint32_t flags);
};

} // namespace Corvane
