#include "core/base/saturate.h"
#include "pdf/color/colors.h"
#include "pdf/interface/arguments.h"
#include "pdf/interface/table_guard.h"
#include "pdf/pages/templates.h"
#include "pdf/tables/cell_picture.h"
#include "pdf/tables/cell_table.h"
#include "pdf/tables/cell_text.h"

#include <iterator>
#include <memory>

using namespace Corvane;
using DOCDRV::CString;

namespace {

constexpr uint32_t kAllKinds =
    PDF_TABLE_CLEAR_TEXT | PDF_TABLE_CLEAR_IMAGES | PDF_TABLE_CLEAR_TEMPLATES | PDF_TABLE_CLEAR_TABLES;
constexpr int32_t kLastCodePage = 69;

// A cell, or with a negative index the whole of a row, a column or the table.
struct TAddress {
    int32_t Row, Column;

    bool IsCell() const { return Row >= 0 && Column >= 0; }

    void Check(const CTable& table, bool mustBeCell = false) const
    {
        const TTableGrid& grid = table.Grid();
        if (Row >= std::ssize(grid.Rows) || Column >= std::ssize(grid.Columns) || (mustBeCell && !IsCell()))
            throw TTableRefusal{"Invalid row or column index!"};
    }

    CTableNode& In(TTableGrid& grid) const
    {
        const auto column = static_cast<size_t>(Column);
        if (Row < 0) return Column < 0 ? static_cast<CTableNode&>(grid) : grid.Columns[column];
        CTableRow& row = grid.Rows[static_cast<size_t>(Row)];
        if (Column < 0) return row;
        if (column >= row.Cells.size()) {
            row.Cells.reserve(grid.Columns.size());
            row.Cells.resize(column + 1);
        }
        return row.Cells[column];
    }
};

// A cell that is to be kept holds on to what it shows, and the new content stays hidden behind that.
CTableCell& EmptiedCell(CTable& table, TAddress address)
{
    address.Check(table, true);
    CTableCell& cell = address.In(table.Edit());
    cell.Clear(kAllKinds | PDF_TABLE_CLEAR_FOREGROUND);
    return cell;
}

CString CellText(IPDF* pdf, std::string_view text)
{
    const auto converted = FromUTF8(pdf, text);
    return converted ? CString(*converted) : CString(text);
}

CString CellText(IPDF*, std::u16string_view text)
{
    return CString(text);
}

template <class Char>
int32_t SetCellText(ITable* handle, TAddress address, TCellAlignment alignment, std::basic_string_view<Char> text)
{
    return TableSucceeded(handle, [&](CTable& table) {
        CTableCell& cell = EmptiedCell(table, address);
        if (!text.empty())
            cell.Contents.push_back(std::make_unique<CCellText>(CellText(table.Document, text), alignment));
    });
}

// An empty source only removes the image that was there.
template <class Source>
void ReplaceImage(CTable& table, TAddress address, const TPictureRequest& request, Source source, int32_t index)
{
    address.Check(table);
    CTableNode& node = address.In(table.Edit());
    node.RemoveFirst(PDF_TABLE_CLEAR_IMAGES | ICellContent::LayerBit(request.IsForeground));
    if (!source.empty()) node.Contents.push_back(std::make_unique<CCellImage>(std::move(source), index, request));
}

template <class Value>
int32_t SetProperty(ITable* handle, TAddress address, std::optional<Value> TCellProperties::*property, const auto& make)
{
    return TableSucceeded(handle, [&](CTable& table) {
        address.Check(table);
        Value value = make(table);
        address.In(table.Edit()).Properties().*property = std::move(value);
    });
}

template <class Char>
int32_t SetFont(ITable* handle, TAddress address, const Char* name, int32_t style, int32_t embed, int32_t codePage)
{
    return SetProperty(handle, address, &TCellProperties::Font, [&](CTable& table) {
        CheckEnum(codePage, kLastCodePage);
        if (View(name).empty()) throw CDrvException(Error::InvalidValue);
        return TCellFont{Text(table.Document, name), style, embed != 0, codePage};
    });
}

void SetColor(CTable& table, TAddress address, int32_t kind, TCellColor color)
{
    CheckEnum(kind, PDF_CELL_COLOR_TEXT);
    // A line between rows has one colour across all columns, and the other way round.
    if (kind == PDF_CELL_COLOR_ROW_LINES && address.Column >= 0) return;
    if (kind == PDF_CELL_COLOR_COLUMN_LINES && address.Row >= 0) return;
    address.In(table.Decorate()).Properties().Colors[static_cast<size_t>(kind)] = std::move(color);
}

// How many components the colours of a space have; 0 when the host doesn't name one that cells can have.
size_t ComponentCount(const CPDFColors& colors, int32_t type, int32_t handle)
{
    // By PDF_COLOR_SPACE_...
    constexpr size_t kOwn = TPDFColor::kMaxComponents + 1;
    constexpr size_t kCounts[] = {3, 4, 1, 1, 3, 3, kOwn, 0, 1, 1, kOwn, kOwn};
    if (type < 0 || type >= std::ssize(kCounts)) return 0;
    if (type <= PDF_COLOR_SPACE_GRAY) return kCounts[type];
    if (handle < 0 || handle >= colors.Count()) return 0;
    const size_t count = colors.Space(handle).Components();
    return kCounts[type] == kOwn || kCounts[type] == count ? count : 0;
}

// Widths are kept in steps of 1/256.
double BoxWidth(float width)
{
    return DOCDRV::Saturate<int32_t>(width * 256.0) / 256.0;
}

} // namespace

// Contents

int32_t tblSetCellTextA(ITable* table, int32_t row, int32_t column, int32_t horzAlign, int32_t vertAlign,
                        const char* text, uint32_t length)
{
    return SetCellText(table, {row, column}, {horzAlign, vertAlign}, View(text, length));
}

int32_t tblSetCellTextW(ITable* table, int32_t row, int32_t column, int32_t horzAlign, int32_t vertAlign,
                        const char16_t* text, uint32_t length)
{
    return SetCellText(table, {row, column}, {horzAlign, vertAlign}, View(text, length));
}

// Unlike the other forms, this one takes everything of the layer away, also from the cells of a row or table.
int32_t tblSetCellImageA(ITable* table, int32_t row, int32_t column, int32_t foreground, int32_t horzAlign,
                         int32_t vertAlign, float width, float height, const char* imagePath, int32_t imageIndex)
{
    return TableSucceeded(table, [&](CTable& self) {
        const TAddress address{row, column};
        address.Check(self);
        if (foreground && !address.IsCell()) throw CDrvException(Error::NoForegroundObjects);

        const TPictureRequest request{foreground != 0, {horzAlign, vertAlign}, {width, height}};
        const uint32_t layer = kAllKinds | ICellContent::LayerBit(request.IsForeground);
        if (row < 0 && column < 0) self.Restart().ClearCells(layer);
        if (row >= 0 && column < 0) self.Edit().Rows[static_cast<size_t>(row)].ClearCells(layer);
        if (!address.IsCell()) return ReplaceImage(self, address, request, Path(imagePath), imageIndex);

        CTableCell& cell = address.In(self.Edit());
        cell.Clear(layer);
        if (!View(imagePath).empty())
            cell.Contents.push_back(std::make_unique<CCellImage>(Path(imagePath), imageIndex, request));
    });
}

int32_t tblSetCellImageW(ITable* table, int32_t row, int32_t column, int32_t foreground, int32_t horzAlign,
                         int32_t vertAlign, float width, float height, const char16_t* imagePath, int32_t imageIndex)
{
    return TableSucceeded(table, [&](CTable& self) {
        ReplaceImage(self, {row, column}, {foreground != 0, {horzAlign, vertAlign}, {width, height}}, Path(imagePath),
                     imageIndex);
    });
}

int32_t tblSetCellImageEx(ITable* table, int32_t row, int32_t column, int32_t foreground, int32_t horzAlign,
                          int32_t vertAlign, float width, float height, const void* buffer, uint32_t bufferSize,
                          int32_t imageIndex)
{
    return TableSucceeded(table, [&](CTable& self) {
        const auto* const bytes = static_cast<const uint8_t*>(buffer);
        ReplaceImage(self, {row, column}, {foreground != 0, {horzAlign, vertAlign}, {width, height}},
                     DOCDRV::Bytes(bytes, bytes + (bytes ? bufferSize : 0)), imageIndex);
    });
}

int32_t tblSetCellTemplate(ITable* table, int32_t row, int32_t column, int32_t foreground, int32_t horzAlign,
                           int32_t vertAlign, int32_t templateHandle, float width, float height)
{
    return TableSucceeded(table, [&](CTable& self) {
        if (templateHandle < 0 || templateHandle >= self.Document->In<CPDFTemplates>().Count())
            throw TTableRefusal{"Invalid template handle!"};
        const TAddress address{row, column};
        address.Check(self);
        const TPictureRequest request{foreground != 0, {horzAlign, vertAlign}, {width, height}};
        CTableNode& node = address.In(self.Edit());
        node.RemoveFirst(PDF_TABLE_CLEAR_TEMPLATES | ICellContent::LayerBit(request.IsForeground));
        node.Contents.push_back(std::make_unique<CCellTemplate>(templateHandle, request));
    });
}

int32_t tblSetCellTable(ITable* table, int32_t row, int32_t column, int32_t horzAlign, int32_t vertAlign,
                        ITable* subTable)
{
    return TableSucceeded(table, [&](CTable& self) {
        if (!subTable) throw TTableRefusal{"Parameter SubTable must be a valid table pointer!"};
        auto& nested = static_cast<CTable&>(*subTable);
        if (Contains(nested, self)) throw TTableRefusal{"You cannot insert a table into itself!"};
        EmptiedCell(self, {row, column})
            .Contents.push_back(std::make_unique<CCellTable>(nested, TCellAlignment{horzAlign, vertAlign}));
    });
}

// Properties

int32_t tblSetFlags(ITable* table, int32_t row, int32_t column, uint32_t flags)
{
    return TableSucceeded(table, [&](CTable& self) {
        TAddress address{row, column};
        address.Check(self);
        if ((flags & PDF_CELL_FLAG_HEADER) && row >= 0) address.Column = -1;
        address.In(self.Edit()).Flags |= flags;
    });
}

int32_t tblSetFontA(ITable* table, int32_t row, int32_t column, const char* name, int32_t style, int32_t embed,
                    int32_t codePage)
{
    return SetFont(table, {row, column}, name, style, embed, codePage);
}

int32_t tblSetFontW(ITable* table, int32_t row, int32_t column, const char16_t* name, int32_t style, int32_t embed,
                    int32_t codePage)
{
    return SetFont(table, {row, column}, name, style, embed, codePage);
}

int32_t tblSetFontSize(ITable* table, int32_t row, int32_t column, float fontSize)
{
    return SetProperty(table, {row, column}, &TCellProperties::FontSize, [&](CTable&) {
        if (!(fontSize > 0.1f)) throw CDrvException(Error::InvalidValue);
        return fontSize;
    });
}

int32_t tblSetFontSelMode(ITable* table, int32_t row, int32_t column, int32_t mode)
{
    return SetProperty(table, {row, column}, &TCellProperties::FontSelMode, [&](CTable&) {
        CheckEnum(mode, PDF_FONT_SELECT_FULL_NAME);
        return mode;
    });
}

int32_t tblSetCellOrientation(ITable* table, int32_t row, int32_t column, int32_t orientation)
{
    if (orientation % 90 != 0)
        return TableSucceeded(table, [](CTable&) { throw TTableRefusal{"Invalid orientation!"}; });
    return SetProperty(table, {row, column}, &TCellProperties::Orientation,
                       [&](CTable&) { return (orientation % 360 + 360) % 360; });
}

int32_t tblSetBoxProperty(ITable* table, int32_t row, int32_t column, int32_t boxType, float left, float right,
                          float top, float bottom)
{
    return TableSucceeded(table, [&](CTable& self) {
        const TAddress address{row, column};
        address.Check(self);
        CheckEnum(boxType, PDF_CELL_BOX_PADDING);
        address.In(self.Edit()).Properties().Boxes[static_cast<size_t>(boxType)] =
            TCellBox{BoxWidth(left), BoxWidth(right), BoxWidth(top), BoxWidth(bottom)};
    });
}

int32_t tblSetColor(ITable* table, int32_t row, int32_t column, int32_t colorType, int32_t colorSpace, uint32_t color)
{
    return TableSucceeded(table, [&](CTable& self) {
        const TAddress address{row, column};
        address.Check(self);
        CheckEnum(colorSpace, PDF_COLOR_SPACE_GRAY);
        const TPDFColor unpacked(static_cast<DOCDRV::ColorModel>(colorSpace), color);
        SetColor(self, address, colorType,
                 {colorSpace, -1, {unpacked.Components().begin(), unpacked.Components().end()}});
    });
}

int32_t tblSetColorEx(ITable* table, int32_t row, int32_t column, int32_t colorType, const float* components,
                      int32_t numComponents, int32_t colorSpace, int32_t handle)
{
    return TableSucceeded(table, [&](CTable& self) {
        const TAddress address{row, column};
        address.Check(self);
        const size_t count = ComponentCount(self.Document->In<CPDFColors>(), colorSpace, handle);
        if (!components || count == 0 || static_cast<size_t>(numComponents) != count) throw TTableRefusal{};
        SetColor(self, address, colorType, {colorSpace, handle, {components, components + count}});
    });
}
