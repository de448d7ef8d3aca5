#pragma once

#include "pdf/tables/table_node.h"

#include <cstddef>
#include <span>
#include <vector>

namespace Corvane {

class CTableCanvas;

// The columns and rows of a table with their geometry. The node itself holds what is set for the whole table.
struct TTableGrid : CTableNode {
    std::vector<CTableCol> Columns;
    std::vector<CTableRow> Rows;
    double Width = 0;
    double RowLineWidth = 0, ColumnLineWidth = 0;

    TCellState State() const { return ApplyProperties({}); }
    // What the table hands down. Its border and its background are its own.
    TCellState StateOfCells() const;

    // The room that lines take from a place: half of those to its neighbours, or the table's whole frame.
    TCellBox ColumnSpacing(size_t column) const;
    TCellBox RowSpacing(size_t position, size_t count) const;
    double FullHeight(const CTableRow& row, size_t position, size_t count) const;
    // Of these rows, drawn together.
    double HeightOf(std::span<const size_t> rows) const;

    // These take the flags of tblClearContent. The first passes over the columns that are to be kept.
    void ClearCells(uint32_t flags);
    void ClearColumn(size_t column, uint32_t flags);

    // The table becomes wider, or the neighbours of the column give way.
    void SetColumnWidth(size_t column, double width, bool extendsTable);
    // The adjustment is one of PDF_TABLE_WIDTH_...
    void SetWidth(double width, int32_t adjustment, double minColumnWidth);

    // Widens the columns that are too narrow for their contents.
    void MeasureColumns(CTableCanvas& canvas);
    void ComputeRowHeights(CTableCanvas& canvas);
    // Tries again what couldn't be measured, and tells whether the row has too little room for it.
    bool HasOutgrown(CTableCanvas& canvas, CTableRow& row) const;

private:
    // Turned text with boxes around it is measured before the rows have their heights, and depends on what the cells
    // beside it make of them.
    void EstimateRowHeights(CTableCanvas& canvas);
};

} // namespace Corvane
