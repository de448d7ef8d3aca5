#include "pdf/content/drawing.h"
#include "pdf/forms/fields.h"
#include "pdf/interface/arguments.h"
#include "pdf/interface/guard.h"

#include <cmath>

using namespace Corvane;
using DOCDRV::CString;
using DOCDRV::TPackedColor;

namespace {

template <class Change>
int32_t ChangeField(IPDF* pdf, const char* method, int32_t field, const Change& change)
{
    return Succeeded(pdf, method, [&](CPDFFields& fields) { change(fields.Edit(field)); });
}

template <class Ask>
auto AskField(IPDF* pdf, const char* method, int32_t field, const Ask& ask)
{
    return Value(pdf, method, [&](const CPDFFields& fields) { return std::invoke(ask, fields.Get(field)); });
}

int32_t GetText(IPDF* pdf, const char* method, int32_t field, CString CPDFBaseField::*member, const void** value,
                int32_t* isUnicode)
{
    return AskField(pdf, method, field, [&](const CPDFBaseField& found) {
        const CString& text = found.*member;
        Required(value) = text.Data();
        Required(isUnicode) = text.IsUTF16();
        return static_cast<int32_t>(text.Length());
    });
}

float CheckedLength(double length)
{
    const auto value = static_cast<float>(length);
    if (!(length >= 0) || std::isinf(value)) throw CDrvException(Error::InvalidValue);
    return value;
}

TPackedColor ColorOf(const CPDFBaseField& field, int32_t type)
{
    const TDefaultAppearance* const look = field.GetDefaultAppearance();
    switch (type) {
    case PDF_FIELD_COLOR_BACKGROUND: return field.Face().MK.BackColor;
    case PDF_FIELD_COLOR_BORDER: return field.Face().MK.BorderColor;
    case PDF_FIELD_COLOR_TEXT: return (look ? *look : TDefaultAppearance()).TextColor;
    default: throw CDrvException(Error::EnumConstantNotDefined);
    }
}

void SetColor(CPDFBaseField& field, int32_t type, TPackedColor color)
{
    const TPackedColor orNone = color.Value == kNoColor ? kNoAnnotColor : color;
    switch (type) {
    case PDF_FIELD_COLOR_BACKGROUND: return field.SetBackColor(orNone);
    case PDF_FIELD_COLOR_BORDER: return field.SetBorderColor(orNone);
    case PDF_FIELD_COLOR_TEXT:
        return field.ChangeDefaultAppearance([&](TDefaultAppearance& look) { look.TextColor = color; });
    default: throw CDrvException(Error::EnumConstantNotDefined);
    }
}

} // namespace

int32_t pdfGetFieldType(IPDF* pdf, int32_t field)
{
    return AskField(pdf, "GetFieldType", field, &CPDFBaseField::FieldType);
}

int32_t pdfGetFieldGroupType(IPDF* pdf, int32_t field)
{
    return AskField(pdf, "GetFieldGroupType", field, &CPDFBaseField::GroupType);
}

int32_t pdfSetFieldFlags(IPDF* pdf, int32_t field, uint32_t flags, int32_t reset)
{
    return ChangeField(pdf, "SetFieldFlags", field,
                       [&](CPDFBaseField& found) { found.SetFieldFlags(flags, reset != 0); });
}

int32_t pdfGetFieldFlags(IPDF* pdf, int32_t field)
{
    return AskField(pdf, "GetFieldFlags", field,
                    [](const CPDFBaseField& found) { return static_cast<int32_t>(found.GetEffectiveFlags()); });
}

int32_t pdfSetFieldName(IPDF* pdf, int32_t field, const char* newName)
{
    return Succeeded(pdf, "SetFieldName", [&](CPDFFields& fields) {
        CString name = RequiredText(pdf, newName);
        fields.Rename(fields.Edit(field), std::move(name));
    });
}

int32_t pdfGetFieldName(IPDF* pdf, int32_t field, const void** name)
{
    int32_t isUnicode = 0;
    return GetText(pdf, "GetFieldName", field, &CPDFBaseField::PartialName, name, &isUnicode);
}

int32_t pdfSetFieldMapNameA(IPDF* pdf, int32_t field, const char* name)
{
    return ChangeField(pdf, "SetFieldMapName", field, [&](CPDFBaseField& found) { found.SetMapName(Text(pdf, name)); });
}

int32_t pdfSetFieldMapNameW(IPDF* pdf, int32_t field, const char16_t* name)
{
    return ChangeField(pdf, "SetFieldMapName", field, [&](CPDFBaseField& found) { found.SetMapName(Text(pdf, name)); });
}

int32_t pdfGetFieldMapName(IPDF* pdf, int32_t field, const void** value, int32_t* isUnicode)
{
    return GetText(pdf, "GetFieldMapName", field, &CPDFBaseField::MapName, value, isUnicode);
}

int32_t pdfSetFieldToolTipA(IPDF* pdf, int32_t field, const char* value)
{
    return ChangeField(pdf, "SetFieldToolTip", field,
                       [&](CPDFBaseField& found) { found.SetToolTip(Text(pdf, value)); });
}

int32_t pdfSetFieldToolTipW(IPDF* pdf, int32_t field, const char16_t* value)
{
    return ChangeField(pdf, "SetFieldToolTip", field,
                       [&](CPDFBaseField& found) { found.SetToolTip(Text(pdf, value)); });
}

int32_t pdfGetFieldToolTip(IPDF* pdf, int32_t field, const void** value, int32_t* isUnicode)
{
    return GetText(pdf, "GetFieldToolTip", field, &CPDFBaseField::ToolTip, value, isUnicode);
}

int32_t pdfSetFieldIndex(IPDF* pdf, int32_t field, int32_t index)
{
    return ChangeField(pdf, "SetFieldIndex", field, [&](CPDFBaseField& found) { found.PageLocalNumber = index; });
}

int32_t pdfGetFieldIndex(IPDF* pdf, int32_t field)
{
    return AskField(pdf, "GetFieldIndex", field, &CPDFBaseField::PageLocalNumber);
}

int32_t pdfSetFieldBBox(IPDF* pdf, int32_t field, const TRect* box)
{
    return ChangeField(pdf, "SetFieldBBox", field, [&](CPDFBaseField& found) {
        const auto [left, bottom, right, top] = Required(box);
        found.SetBBox(
            {static_cast<float>(left), static_cast<float>(bottom), static_cast<float>(right), static_cast<float>(top)});
    });
}

int32_t pdfSetFieldOrientation(IPDF* pdf, int32_t field, int32_t orientation)
{
    return Succeeded(pdf, "SetFieldOrientation", [&](CPDFCore& core) {
        if (orientation % 90 != 0) throw CDrvException(Error::InvalidValue);
        core.In<CPDFFields>().Edit(field).SetOrientation(orientation, core.In<CPDFDrawing>().State().PageCoords);
    });
}

int32_t pdfGetFieldOrientation(IPDF* pdf, int32_t field)
{
    return AskField(pdf, "GetFieldOrientation", field,
                    [](const CPDFBaseField& found) { return found.Face().MK.Rotation; });
}

int32_t pdfSetFieldColor(IPDF* pdf, int32_t field, int32_t colorType, int32_t colorSpace, uint32_t color)
{
    return ChangeField(pdf, "SetFieldColor", field,
                       [&](CPDFBaseField& found) { SetColor(found, colorType, AnnotColor(color, colorSpace)); });
}

int32_t pdfGetFieldColor(IPDF* pdf, int32_t field, int32_t colorType, int32_t* colorSpace, uint32_t* color)
{
    return Succeeded(pdf, "GetFieldColor", [&](const CPDFFields& fields) {
        const CPDFBaseField& found = fields.Get(field);
        Required(colorSpace) = PDF_COLOR_SPACE_GRAY;
        Required(color) = 0;
        const TPackedColor result = ColorOf(found, colorType);
        *colorSpace = static_cast<int32_t>(result.Model);
        *color = result.Value;
    });
}

int32_t pdfSetFieldBorderStyle(IPDF* pdf, int32_t field, int32_t style)
{
    return ChangeField(pdf, "SetFieldBorderStyle", field, [&](CPDFBaseField& found) { found.SetBorderStyle(style); });
}

int32_t pdfGetFieldBorderStyle(IPDF* pdf, int32_t field)
{
    return AskField(pdf, "GetFieldBorderStyle", field,
                    [](const CPDFBaseField& found) { return found.Face().Border.Style; });
}

int32_t pdfSetFieldBorderWidth(IPDF* pdf, int32_t field, double width)
{
    return Succeeded(pdf, "SetFieldBorderWidth", [&](CPDFFields& fields) {
        const float checked = CheckedLength(width);
        fields.Edit(field).SetBorderWidth(checked);
    });
}

double pdfGetFieldBorderWidth(IPDF* pdf, int32_t field)
{
    return AskField(pdf, "GetFieldBorderWidth", field,
                    [](const CPDFBaseField& found) { return double{found.Face().Border.Width}; });
}

int32_t pdfSetFieldFontSize(IPDF* pdf, int32_t field, double fontSize)
{
    return ChangeField(pdf, "SetFieldFontSize", field, [&](CPDFBaseField& found) {
        found.ChangeDefaultAppearance(
            [size = CheckedLength(fontSize)](TDefaultAppearance& look) { look.FontSize = size; });
    });
}

int32_t pdfSetFieldTextAlign(IPDF* pdf, int32_t field, int32_t align)
{
    return ChangeField(pdf, "SetFieldTextAlign", field, [&](CPDFBaseField& found) { found.SetTextAlign(align); });
}

int32_t pdfGetFieldTextAlign(IPDF* pdf, int32_t field)
{
    return AskField(pdf, "GetFieldTextAlign", field, &CPDFBaseField::GetTextAlign);
}

int32_t pdfSetFieldHighlightMode(IPDF* pdf, int32_t field, int32_t mode)
{
    return ChangeField(pdf, "SetFieldHighlightMode", field,
                       [&](CPDFBaseField& found) { found.SetHighlightMode(mode); });
}

int32_t pdfGetFieldHighlightMode(IPDF* pdf, int32_t field)
{
    return AskField(pdf, "GetFieldHighlightMode", field, &CPDFBaseField::GetHighlightMode);
}
