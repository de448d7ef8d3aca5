/*
 * Makes the kinds of form fields along one path: a CFieldMaker is built, the checks for that kind
 * run, and Link or AddWidget puts the field in the tree and on the page. The maker reads the font,
 * line width and colours that are active at that moment, so the host must set them before the
 * call. Checks come ahead of Link because nothing here takes a field out of the tree again. What
 * only one kind needs, such as a barcode or the first state of a box, is set on the finished
 * widget.
 */
#include "pdf/forms/new_fields.h"

#include "pdf/content/drawing.h"
#include "pdf/document/catalog.h"
#include "pdf/fonts/fonts.h"
#include "pdf/forms/fields/check_box.h"
#include "pdf/forms/fields/text_field.h"
#include "pdf/pages/page.h"
#include "pdf/structure/structure.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

// Both bounds are inclusive: a text field with a side of exactly 4 is accepted, while a radio
// button needs 5.
constexpr double kLeastSide = 4, kLeastRadioSide = 5;
constexpr TPackedColor kBarcodeColor{192, ColorModel::Gray}; // behind what only a viewer can draw
constexpr double kLeastFontSize = 1.01;                      // below it the text is fitted to the field

// The steps that all kinds of fields are made in: checks, a place in the tree, a look.
class CFieldMaker
{
public:
    // Both steps run for group fields too, although these get no widget.
    CFieldMaker(CPDFCore& core, const TNewField& request)
        : m_core(core), m_fields(core.In<CPDFFields>()), m_request(request), m_state(core.In<CPDFDrawing>().State())
    {
        m_fields.RequireEditable();
        m_page = &core.In<CPDFDrawing>().OpenPage();
    }

    void RequireName() const
    {
        if (m_request.Name.IsEmpty()) throw CDrvException(Error::EmptyFieldName);
    }
    void RequireNameOrParent() const
    {
        if (m_request.Parent < 0) RequireName();
    }
    // Having no active font is accepted, as the look then has none. Code page 1252 passes for all
    // callers; the argument lets one more through.
    void RequireFont(int32_t otherCodePage = PDF_CP_1252) const
    {
        const IFont* const font = m_state.Font.Font;
        if (font && font->CodePage != PDF_CP_1252 && font->CodePage != otherCodePage)
            throw CDrvException(Error::FieldCodePageNot1252);
    }
    void RequireRoom(double leastSide = kLeastSide) const
    {
        const auto [x, y, width, height] = m_request.Place;
        // A negated test, so that NaN, for which both comparisons are false, is refused as well.
        if (!(width >= leastSide && height >= leastSide)) throw CDrvException(Error::FieldTooSmall);
        // The sum is infinite or NaN as soon as one of the four is, so one test covers them all.
        if (!std::isfinite(static_cast<float>(x + y + width + height))) throw CDrvException(Error::InvalidValue);
        RequireDeviceFill(m_core);
    }

    // The text of fields that show the active font.
    TDefaultAppearance TextLook(bool hasSpacing = false) const
    {
        TDefaultAppearance look{.TextColor = m_core.Settings.FieldTextColor};
        const TTextFont& active = m_state.Font;
        IFont* const font = active.Font ? &m_core.In<CPDFFonts>().SetFormFont(*active.Font) : nullptr;
        // Size 0 stands for fitted text. An active size of 12 is kept, while 1 is below 1.01 and
        // becomes 0.
        look.SetFont(font, font && active.Size >= kLeastFontSize ? active.Size : 0,
                     hasSpacing ? TTextState(m_state) : TTextState());
        return look;
    }

    // The symbol must fit between the borders. In a box of 20 by 12 with a line width of 1 the
    // room is 12 - 2 = 10, so size 9 is kept and size 11 becomes 0, the same as without a font.
    TDefaultAppearance SymbolLook() const
    {
        const double size = m_state.Font.Font ? m_state.Font.Size : 0;
        const double room = std::min(m_request.Place.Width, m_request.Place.Height) - 2 * m_state.LineWidth;
        return {.FontSize = size >= kLeastFontSize && size <= room ? static_cast<float>(size) : 0,
                .TextColor = m_core.Settings.FieldTextColor};
    }

    // A field that has the name of another one, or names it as its parent, becomes a further widget of that one.
    CPDFBaseField& Link(int32_t type)
    {
        if (m_request.Parent >= m_fields.Count()) throw CDrvException(Error::ParentFieldDoesNotExist);
        CPDFBaseField* const parent = m_request.Parent >= 0 ? &m_fields.Get(m_request.Parent) : nullptr;
        if (parent && !parent->IsUsed()) throw CDrvException(Error::ParentFieldDoesNotExist);
        const std::u16string name = m_request.Name.UTF16();
        // Periods separate the partial names within a full name, so one inside a name would read
        // as a further level of the tree.
        if (name.find('.') != name.npos) throw CDrvException(Error::PeriodInFieldName);

        // A parent that isn't a group is itself the field to extend, and the name isn't searched
        // for. Otherwise the name is looked up below the parent. Without a match the parent, which
        // may be null, is where the new field goes.
        CPDFBaseField* relative = parent && !parent->IsGroup() ? parent : m_fields.FindKid(parent, name);
        if (!relative) relative = parent;
        const bool isPart = relative && !relative->IsGroup();
        if (isPart && relative->PartType() != type) throw CDrvException(Error::FieldTypesDiffer);

        CPDFBaseField& field = m_fields.Add(type, type != PDF_FIELD_GROUP && type != PDF_FIELD_RADIO_GROUP);
        if (!isPart) {
            field.PartialName = m_request.Name;
            m_fields.Attach(field, relative);
            return field;
        }
        // Read before MakeHolder, as that call may change the role. When a lone field that was
        // given by handle gets a holder, the two exchange handles, so that the host's parent
        // handle goes to the holder.
        const bool getsHolder = relative->Role == CPDFBaseField::TRole::Lone;
        CPDFBaseField& holder = m_fields.MakeHolder(*relative);
        if (getsHolder && relative == parent) m_fields.ExchangeHandles(holder, *parent);
        m_fields.AttachPart(field, holder);
        holder.PartsChanged();
        return field;
    }

    // Field must be the class that Add makes for this type, since the cast at the end is
    // unchecked.
    template <class Field = CPDFBaseField>
    Field& AddWidget(int32_t type, const TDefaultAppearance& look, uint32_t flags, int32_t highlightMode = -1)
    {
        CPDFBaseField& widget = Link(type);
        widget.Page = m_page;
        m_page->Annots.push_back(&widget);
        widget.SetChanged();
        widget.SetFieldFlags(flags, false);

        const TSettings& settings = m_core.Settings;
        widget.MK.BackColor = settings.FieldBackColor;
        widget.MK.BorderColor = settings.FieldBorderColor;
        widget.Border = {settings.BorderStyle, m_state.LineWidth};
        widget.HighlightMode = highlightMode;
        widget.TextAlign = type == PDF_FIELD_BUTTON ? PDF_FTEXT_CENTER : PDF_FTEXT_LEFT;
        // The holder keeps the look that its widgets share. A first widget at 12 points sets it, a
        // second one at 12 points stores nothing, and one at 10 points keeps a look of its own.
        if (!widget.Holder().DefaultAppearance) widget.Holder().DefaultAppearance = look;
        if (widget.Holder().DefaultAppearance != look) widget.DefaultAppearance = look;

        // It stands upright for the reader. The host's coordinates may be turned with the page already.
        widget.Rect = m_core.In<CPDFAnnotations>().MapAnnotRect(m_request.Place);
        // The orientation of the drawing decides first. Only when that is 0 does the rotation of
        // the page count.
        widget.MK.Rotation = m_core.In<CPDFDrawing>().PageOrientation();
        if (widget.MK.Rotation == 0) widget.SetOrientation(m_page->Rotation, m_state.PageCoords);
        m_core.In<CPDFStructure>().TagAnnotation(widget, PDF_TAG_FORM);
        return static_cast<Field&>(widget);
    }

private:
    CPDFCore& m_core;
    CPDFFields& m_fields;
    // A reference, so the request must outlive the maker. Here both live within one call.
    const TNewField& m_request;
    const TGraphicsState& m_state;
    CPDFPage* m_page;
};

} // namespace

void RequireDeviceFill(CPDFCore& core)
{
    // Relies on the device colour spaces having the lowest numbers, with gray as the last of them.
    if (static_cast<int32_t>(core.In<CPDFDrawing>().State().Fill.Color.Type()) > PDF_COLOR_SPACE_GRAY)
        throw CDrvException(Error::ErrorReadingColorSpace);
}

int32_t CreateTextField(CPDFCore& core, const TNewField& field, bool isMultiline, int32_t maxLen)
{
    CFieldMaker maker(core, field);
    maker.RequireNameOrParent();
    maker.RequireFont(PDF_CP_MAC_ROMAN);
    maker.RequireRoom();
    const uint32_t flags =
        PDF_FIELD_FLAG_PRINT | PDF_FIELD_FLAG_NO_SPELL_CHECK | (isMultiline ? PDF_FIELD_FLAG_MULTILINE : 0);
    auto& text = maker.AddWidget<CPDFTextField>(PDF_FIELD_TEXT, maker.TextLook(true), flags);
    text.SetMaxLen(maxLen);
    return text.Handle;
}

int32_t CreateBarcodeField(CPDFCore& core, const TNewField& field, CPDFPMD barcode)
{
    CFieldMaker maker(core, field);
    maker.RequireName();
    maker.RequireRoom();
    constexpr uint32_t kFlags = PDF_FIELD_FLAG_READ_ONLY | PDF_FIELD_FLAG_NO_EXPORT | PDF_FIELD_FLAG_PRINT |
                                PDF_FIELD_FLAG_MULTILINE | PDF_FIELD_FLAG_NO_SPELL_CHECK;
    auto& text = maker.AddWidget<CPDFTextField>(PDF_FIELD_TEXT, {.TextColor = core.Settings.FieldTextColor}, kFlags);
    text.Barcode = std::make_unique<CPDFPMD>(std::move(barcode));
    text.TextAlign = kInheritedAlign;
    // From here on the border and colours that AddWidget took from the host's settings are
    // replaced.
    text.Border = {PDF_BORDER_SOLID, 0};
    text.MK.BackColor = kBarcodeColor;
    text.MK.BorderColor = kNoAnnotColor;
    core.In<CPDFCatalog>().UsesExtensions = true;
    int32_t& version = core.Settings.Document.PDFVersion;
    // Raises the version to at least 1.7 and leaves a higher one alone.
    version = std::max<int32_t>(version, PDF_VERSION_1_7);
    return text.Handle;
}

int32_t CreateChoiceField(CPDFCore& core, const TNewField& field, int32_t type, bool isSorted)
{
    CFieldMaker maker(core, field);
    maker.RequireName();
    // For a combo box a wrong code page is reported ahead of a field that is too small.
    if (type == PDF_FIELD_COMBO_BOX) maker.RequireFont();
    maker.RequireRoom();
    maker.RequireFont();
    const uint32_t flags = PDF_FIELD_FLAG_PRINT | (isSorted ? PDF_FIELD_FLAG_SORT : 0);
    return maker.AddWidget(type, maker.TextLook(), flags, PDF_HIGHLIGHT_PUSH).Handle;
}

int32_t CreateButton(CPDFCore& core, const TNewField& field, CString caption)
{
    CFieldMaker maker(core, field);
    maker.RequireFont();
    maker.RequireName();
    maker.RequireRoom();
    CPDFBaseField& button = maker.AddWidget(PDF_FIELD_BUTTON, maker.TextLook(), 0, PDF_HIGHLIGHT_PUSH);
    button.MK.Caption = std::move(caption);
    return button.Handle;
}

int32_t CreateCheckBox(CPDFCore& core, const TNewField& field, const CString& exportValue, bool isChecked)
{
    CFieldMaker maker(core, field);
    maker.RequireNameOrParent();
    if (exportValue.IsEmpty()) throw CDrvException(Error::EmptyExportValue);
    maker.RequireRoom();
    auto& box = maker.AddWidget<CPDFCheckBox>(PDF_FIELD_CHECK_BOX, maker.SymbolLook(), PDF_FIELD_FLAG_PRINT,
                                              PDF_HIGHLIGHT_PUSH);
    box.SetCheckBoxChar(core.Settings.CheckBoxChar);
    box.OnStateName = TNameValue::FromHost(exportValue);
    box.SetFirstState(isChecked);
    return box.Handle;
}

int32_t CreateRadioButton(CPDFCore& core, const TNewField& field, const CString& exportValue, bool isChecked)
{
    CFieldMaker maker(core, field);
    maker.RequireName();
    if (exportValue.IsEmpty()) throw CDrvException(Error::EmptyExportValue);
    maker.RequireRoom(kLeastRadioSide);
    // Name, export value and size are tested by now, the size against 5 rather than 4, so
    // CreateCheckBox won't refuse them once the group exists.
    CPDFBaseField& group = maker.Link(PDF_FIELD_RADIO_GROUP);
    group.FieldFlags = PDF_FIELD_FLAG_NO_TOGGLE_TO_OFF;
    CreateCheckBox(core, {.Parent = group.Handle, .Place = field.Place}, exportValue, isChecked);
    return group.Handle;
}

int32_t CreateSigField(CPDFCore& core, const TNewField& field)
{
    CFieldMaker maker(core, field);
    // Strictly more than 4, unlike RequireRoom: a place of 4 by 50 gives a hidden field instead of
    // an error. The fill colour is tested either way.
    const bool isVisible = field.Place.Width > kLeastSide && field.Place.Height > kLeastSide;
    isVisible ? maker.RequireRoom() : RequireDeviceFill(core);
    const uint32_t flags = isVisible ? PDF_FIELD_FLAG_PRINT : PDF_FIELD_FLAG_HIDDEN | PDF_FIELD_FLAG_NO_VIEW;
    CPDFBaseField& widget =
        maker.AddWidget(PDF_FIELD_SIGNATURE, maker.TextLook(), flags, core.Settings.Document.LinkHighlightMode);
    if (!isVisible) widget.Rect = {};
    widget.Form.SigFlags |= CPDFAcroForm::SignaturesExist;
    return widget.Handle;
}

int32_t CreateGroupField(CPDFCore& core, const TNewField& field)
{
    CFieldMaker maker(core, field);
    maker.RequireName();
    return maker.Link(PDF_FIELD_GROUP).Handle;
}

} // namespace Corvane
