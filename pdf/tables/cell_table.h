#pragma once

#include "pdf/tables/cell_content.h"

namespace Corvane {

class CTable;

// A table in a cell of another one. It belongs to the host, and is drawn whole.
class CCellTable : public ICellContent
{
public:
    CTable& Table;

    CCellTable(CTable& table, TCellAlignment alignment)
        : ICellContent(PDF_TABLE_CLEAR_TABLES, true, alignment), Table(table)
    {}

    double GetWidth(CTableCanvas& canvas, const TCellState&, TCellSize) override { return Size(canvas).Width; }
    double GetHeight(CTableCanvas& canvas, const TCellState&, TCellSize) override { return Size(canvas).Height; }
    void Draw(CTableCanvas& canvas, const TCellState& state, const TCellRect& rect) override;
    bool IsIncomplete() const override;

private:
    TCellSize Size(CTableCanvas& canvas);
};

// Whether a table is the other one, or shows it at whatever depth.
bool Contains(const CTable& table, const CTable& other);

} // namespace Corvane
