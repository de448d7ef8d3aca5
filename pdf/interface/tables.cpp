/*
 * Lets callers build, change, measure and draw a table through an opaque handle. Changes to the
 * structure go through Edit(), and the functions that empty cells or drop all rows go through
 * Restart(). The adding, setting and measuring functions run inside TableValue, which logs a
 * failure and turns it into a return value. Measuring and drawing also pass through OnCanvas,
 * which needs an open page or template. tblDrawTable takes a height limit, and tblHaveMore and
 * tblGetNextRow then tell the caller how the table stands.
 */
#include "pdf/content/drawing.h"
#include "pdf/interface/table_guard.h"

#include <algorithm>
#include <iterator>

using namespace Corvane;

namespace {

// The measuring functions answer this both for a failure and for a missing page. A null handle
// still gives 0, because TableValue tests it first.
constexpr float kFailed = -1;
constexpr size_t kMostAtOnce = 1 << 22; // rows or columns: the system promises more memory than it has

// Does not test for null, so the caller must. The cast is right only for handles that
// tblCreateTable made.
CTable& Table(ITable* table)
{
    return static_cast<CTable&>(*table);
}

// The size is taken as a signed number, so -1 fails the first test and is never turned into a huge
// unsigned index. With three nodes 0 to 2 pass; with none nothing does.
template <class Nodes>
bool Has(const Nodes& nodes, int32_t index)
{
    return index >= 0 && index < std::ssize(nodes);
}

// Runs work that makes the table larger. A standard exception becomes a refusal with a fixed log
// text, and the caller gets the OutOfMemory code in place of a count or index.
template <class Work>
int32_t Add(ITable* handle, const Work& work)
{
    return TableValue(handle, Error::OutOfMemory, [&](CTable& table) {
        try {
            return work(table);
        } catch (const std::exception&) {
            // Thrown from inside a handler, so the try block in TableValue catches it, logs the
            // text and returns the failure code.
            throw TTableRefusal{"Out of Memory!"};
        }
    });
}

// Answers the number of rows after the call, not the number added: 2 more on top of 3 gives 5. A
// count of zero or less adds nothing and answers the present number.
size_t AddRows(CTable& table, int32_t count, float height)
{
    // Tested before Edit() and resize, so a refused call leaves the rows as they were. The limit
    // holds for one call, not for the total: 5,000,000 is above 4,194,304 and is refused. Add
    // turns the bad_alloc into its log text.
    if (count > 0 && static_cast<size_t>(count) > kMostAtOnce) throw std::bad_alloc();
    auto& rows = table.Edit().Rows;
    const size_t first = rows.size();
    rows.resize(first + static_cast<size_t>(std::max(count, 0)));
    // Starts at the first new row, so older rows keep their heights. A negative height takes the
    // default of the table, while 0 is kept as 0.
    for (CTableRow& row : std::span(rows).subspan(first)) row.MinHeight = height < 0 ? table.DefaultRowHeight : height;
    return rows.size();
}

// Answers that much when no page or template is open.
template <class Work>
float OnCanvas(ITable* handle, const char* method, float withoutPage, const Work& work)
{
    // The return type is spelled out because the two returns may differ in type. TableValue
    // narrows the double to float.
    return TableValue(handle, kFailed, [&](CTable& table) -> double {
        CPDFCore& core = *table.Document;
        const CPDFCall call(core, method);
        // A plain return, not an exception, so TableValue logs nothing here. The canvas is not
        // made until these tests have passed.
        if (core.IsGone() || core.IsBeingWritten || !core.In<CPDFDrawing>().IsOpen()) return withoutPage;
        CTableCanvas canvas(core);
        return work(table, canvas);
    });
}

} // namespace

// Uses the guard for documents, since there is no table yet whose log could take the error. Column
// counts from 1 to 4,194,304 pass; the test for zero or less comes before the cast, so a negative
// count cannot wrap. The caller owns the result and ends it with tblDeleteTable.
ITable* tblCreateTable(IPDF* pdf, int32_t allocRows, int32_t numCols, float width, float defRowHeight)
{
    return Value(pdf, "CreateTable", [&](CPDFCore& core) -> ITable* {
        if (allocRows == 0 || numCols <= 0 || static_cast<size_t>(numCols) > kMostAtOnce)
            throw CDrvException(Error::InvalidValue);
        return new CTable(core, static_cast<size_t>(numCols), width, defRowHeight);
    });
}

void tblDeleteTable(ITable** table)
{
    // The caller's pointer is set to null before the delete, so a second call with the same
    // variable deletes null, which does nothing.
    if (table) delete static_cast<CTable*>(std::exchange(*table, nullptr));
}

IPDF* tblGetPDFInstance(ITable* table)
{
    return table ? Table(table).Document : nullptr;
}

ITable* tblSetPDFInstance(ITable* table, IPDF* pdf)
{
    // A null document is ignored and the old one stays, because TableValue dereferences Document
    // when it logs.
    if (table && pdf) Table(table).Document = static_cast<CPDFCore*>(pdf);
    return table;
}

// Rows and columns

int32_t tblAddRow(ITable* table, float height)
{
    // AddRows answers the new total, so one less is the index of the row just added.
    return Add(table, [&](CTable& self) { return AddRows(self, 1, height) - 1; });
}

int32_t tblAddRows(ITable* table, int32_t count, float height)
{
    return Add(table, [&](CTable& self) { return AddRows(self, count, height); });
}

int32_t tblAddColumn(ITable* table, int32_t left, float width)
{
    // Answers the new number of columns, not an index. With a nonzero left the column goes to the
    // front and the existing ones move up by one. The table grows with it: 100 wide plus a column
    // of 50 makes 150, and a negative width counts as 0.
    return Add(table, [&](CTable& self) {
        TTableGrid& grid = self.Edit();
        CTableCol& column = *grid.Columns.emplace(left ? grid.Columns.begin() : grid.Columns.end());
        column.Width = width > 0 ? width : 0;
        grid.Width += column.Width;
        return grid.Columns.size();
    });
}

int32_t tblDeleteRow(ITable* table, int32_t row)
{
    // The answer is 0 whether or not a row was deleted, so it does not tell a bad index from
    // success.
    if (!table || !Has(Table(table).Grid().Rows, row)) return 0;
    Table(table).DeleteRow(static_cast<size_t>(row));
    return 0;
}

int32_t tblDeleteRows(ITable* table)
{
    if (table) Table(table).Restart().Rows.clear();
    return 0;
}

int32_t tblDeleteCol(ITable* table, int32_t column)
{
    if (!table || !Has(Table(table).Grid().Columns, column)) return 0;
    TTableGrid& grid = Table(table).Edit();
    const auto deleted = grid.Columns.begin() + column;
    // The width must be taken off before the erase, which invalidates the iterator. It undoes what
    // tblAddColumn added to the table width.
    grid.Width -= deleted->Width;
    grid.Columns.erase(deleted);
    return 0;
}

int32_t tblGetNumRows(ITable* table)
{
    return table ? static_cast<int32_t>(Table(table).Grid().Rows.size()) : 0;
}

int32_t tblGetNumCols(ITable* table)
{
    return table ? static_cast<int32_t>(Table(table).Grid().Columns.size()) : 0;
}

int32_t tblSetRowHeight(ITable* table, int32_t row, float height)
{
    return TableSucceeded(table, [&](CTable& self) {
        // Checked on Grid() before Edit() is called, so a bad index begins no change. Here a
        // negative height becomes 0, unlike in AddRows, where it means the default.
        if (!Has(self.Grid().Rows, row)) throw TTableRefusal{"Invalid row index!"};
        self.Edit().Rows[static_cast<size_t>(row)].MinHeight = height > 0 ? height : 0;
    });
}

int32_t tblSetColWidth(ITable* table, int32_t column, float width, int32_t extendTable)
{
    return TableSucceeded(table, [&](CTable& self) {
        if (!Has(self.Grid().Columns, column)) throw TTableRefusal{"Invalid column index!"};
        self.Edit().SetColumnWidth(static_cast<size_t>(column), width, extendTable != 0);
    });
}

int32_t tblSetTableWidth(ITable* table, float width, int32_t adjustment, float minColWidth)
{
    return TableSucceeded(table, [&](CTable& self) { self.Edit().SetWidth(width, adjustment, minColWidth); });
}

int32_t tblSetGridWidth(ITable* table, float horz, float vert)
{
    return TableSucceeded(table, [&](CTable& self) {
        TTableGrid& grid = self.Edit();
        grid.RowLineWidth = horz;
        grid.ColumnLineWidth = vert;
    });
}

// Removing contents

int32_t tblClearContent(ITable* table, uint32_t flags)
{
    if (table) Table(table).Restart().ClearCells(flags);
    return 0;
}

int32_t tblClearRow(ITable* table, int32_t row, uint32_t flags)
{
    if (!table || !Has(Table(table).Grid().Rows, row)) return 0;
    Table(table).Restart().Rows[static_cast<size_t>(row)].ClearCells(flags);
    return 0;
}

int32_t tblClearColumn(ITable* table, int32_t column, uint32_t flags)
{
    if (!table || !Has(Table(table).Grid().Columns, column)) return 0;
    Table(table).Restart().ClearColumn(static_cast<size_t>(column), flags);
    return 0;
}

// Measuring and drawing

float tblGetTableWidth(ITable* table)
{
    return OnCanvas(table, "GetTableWidth", kFailed,
                    [](CTable& self, auto& canvas) { return self.Size(canvas).Width; });
}

float tblGetTableHeight(ITable* table)
{
    return OnCanvas(table, "GetTableHeight", kFailed,
                    [](CTable& self, auto& canvas) { return self.Size(canvas).Height; });
}

float tblGetNextHeight(ITable* table, float maxHeight, int32_t* nextRow)
{
    return OnCanvas(table, "GetNextHeight", kFailed, [&](CTable& self, auto& canvas) {
        const double height = self.GetNextHeight(canvas, maxHeight);
        // Read after GetNextHeight has run, and written only when maxHeight counts as a limit.
        // Otherwise, and when no page is open, the caller's variable keeps its old value.
        if (nextRow && CTable::IsLimit(maxHeight)) *nextRow = static_cast<int32_t>(self.NextRow());
        return height;
    });
}

float tblDrawTable(ITable* table, float x, float y, float maxHeight)
{
    // Has to come before OnCanvas, which returns without reaching the table when nothing is open.
    if (table && !pdfHaveOpenDoc(Table(table).Document)) Table(table).GiveUp(); // no page will follow
    // Without an open page the answer is 0, so a caller can tell it from a failure, which gives
    // -1.
    return OnCanvas(table, "DrawTable", 0,
                    [&](CTable& self, auto& canvas) { return self.Draw(canvas, x, y, maxHeight); });
}

int32_t tblHaveMore(ITable* table)
{
    return table && Table(table).HaveMore();
}

int32_t tblGetFirstRow(ITable* table)
{
    return table ? static_cast<int32_t>(Table(table).FirstRow()) : 0;
}

int32_t tblGetNextRow(ITable* table)
{
    return table ? static_cast<int32_t>(Table(table).NextRow()) : 0;
}
