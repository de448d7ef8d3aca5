/*
 * Copies the state of a field into the flat records that the host reads. Three objects supply it:
 * the field itself, its Face for colours and border, and its Holder for values that several
 * widgets share. FillFieldRecord writes the plain record member by member, while FillFieldRecordEx
 * has FieldRecordEx build a whole record first and then copies as much of it as the host has room
 * for. ChoiceValueRecord answers one option or button by index, and ExportValueCount tells how
 * many there are. Text is handed out as pointers, so a record is only good while the field stays
 * unchanged.
 */
#include "pdf/forms/records.h"

#include "core/errors/error.h"
#include "font/font.h"
#include "pdf/forms/fields/check_box.h"
#include "pdf/forms/fields/choice_field.h"
#include "pdf/forms/fields/sig_field.h"
#include "pdf/forms/fields/text_field.h"
#include "pdf/pages/page.h"

#include <algorithm>
#include <cstddef>
#include <cstring>

namespace Corvane {

using namespace DOCDRV;

namespace {

// The size of a record that ended before a member.
constexpr size_t SizeUpTo(size_t offset)
{
    // Rounds up to the alignment, because a structure that ends early is padded at its end. With
    // an alignment of 8, an offset of 212 gives 219 / 8 * 8 = 216, and 216 stays 216.
    constexpr size_t kAlignment = alignof(TFieldExRecord);
    return (offset + kAlignment - 1) / kAlignment * kAlignment;
}

// The sizes that a host may announce. This works only while new members are added at the end:
// moving one of the named members changes the size that hosts with a shorter record are expected
// to send.
constexpr size_t kExRecordSizes[] = {SizeUpTo(offsetof(TFieldExRecord, Barcode)),
                                     SizeUpTo(offsetof(TFieldExRecord, Reserved2)),
                                     SizeUpTo(offsetof(TFieldExRecord, CaptionPos)), sizeof(TFieldExRecord)};

TRect RectOf(const CPDFBaseField& field)
{
    return {field.Rect.Left, field.Rect.Bottom, field.Rect.Right, field.Rect.Top};
}

// Null has two causes here: there is no look, or the look names no font.
IFont* FontOf(const TDefaultAppearance* look)
{
    return look ? look->Font : nullptr;
}

// The font of the field's own look comes first, then that of the form. The form also steps in when
// the field has a look without a font. Null when neither has one.
IFont* EffectiveFont(const CPDFBaseField& field)
{
    IFont* const own = FontOf(field.GetOwnDefaultAppearance());
    return own || !field.Form.DefaultAppearance ? own : field.Form.DefaultAppearance->Font;
}

// A check box answers ZapfDingbats whatever font it is given. The fallback may be null, which
// FillTextLook uses to show that the field's own look has no font.
const char* FontName(const CPDFBaseField& field, const IFont* font, const char* otherwise)
{
    if (field.PartType() == PDF_FIELD_CHECK_BOX) return "ZapfDingbats";
    return font ? font->Info().Name.c_str() : otherwise;
}

// Values of a combo box are kept by the holder, so a widget has to ask there. List boxes give
// null, and the callers then leave out the value; which of their options are selected is told by
// ChoiceValueRecord.
const CPDFChoiceField* ComboBoxOf(const CPDFBaseField& field)
{
    return field.FieldType() == PDF_FIELD_COMBO_BOX ? &static_cast<const CPDFChoiceField&>(field.Holder()) : nullptr;
}

// Starts from an empty value, so that kinds without one don't leave what the host's record held
// before. Then the part for the kind of field overwrites it.
void FillValue(const CPDFBaseField& field, TFieldRecord& record)
{
    const auto setText = [&](const CString& text) {
        record.Value = text.Data();
        record.ValUnicode = text.IsUTF16();
        record.ValueLen = static_cast<uint32_t>(text.Length());
    };
    setText({});
    record.Checked = 0;
    if (const auto* const text = dynamic_cast<const CPDFTextField*>(&field)) setText(text->Value);
    if (const auto* const combo = ComboBoxOf(field); combo && !combo->Values.empty()) setText(combo->Values.front());
    if (const auto* const box = dynamic_cast<const CPDFCheckBox*>(&field)) {
        const char* const name = box->ValueName();
        record.Checked = box->FirstOn() != nullptr;
        record.Value = name;
        // The name may be null, which strlen doesn't allow.
        record.ValueLen = name ? static_cast<uint32_t>(std::strlen(name)) : 0;
    }
    if (const auto* const place = dynamic_cast<const CPDFSigField*>(&field); place && place->GetSignatureDict()) {
        const TSigDictRecord signature = place->GetSignatureDict()->Record();
        record.Value = signature.Contents;
        // The contents are binary and may have zero bytes in them, so the length comes from the
        // signature and not from a search for the end.
        record.ValueLen = signature.ContentsSize;
    }
}

// Font and DAFont differ on purpose of use: the first falls back to the font of the form, the
// second is only what the field's own look names. A field without a look in a form with a default
// font has Font set and DAFont null. Sizes and colours then come from a default look.
void FillTextLook(const CPDFBaseField& field, TFieldExRecord& record)
{
    const TDefaultAppearance* const own = field.GetOwnDefaultAppearance();
    const TDefaultAppearance look = own ? *own : TDefaultAppearance();
    record.Font = EffectiveFont(field);
    record.FontName = FontName(field, record.Font, "Helvetica");
    record.DAFont = look.Font;
    record.DAFontName = FontName(field, look.Font, nullptr);
    record.FontSize = look.FontSize;
    record.TextColor = look.TextColor.Value;
    record.TextColorSpace = static_cast<int32_t>(look.TextColor.Model);
    record.CharSpacing = look.CharacterSpacing;
    record.TextScaling = look.Scaling;
    record.WordSpacing = look.WordSpacing;
}

// Value, default and greatest length belong to the holder and are the same for all widgets of a
// field. The barcode is that of this widget.
void Fill(const CPDFTextField& field, TFieldExRecord& record)
{
    field.Holder().Value.GetText(record.ValueA, record.ValueW);
    field.Holder().DefaultValue.GetText(record.DefValueA, record.DefValueW);
    record.MaxLen = field.Holder().MaxLen;
    record.Barcode = field.Barcode.get();
}

void Fill(const CPDFCheckBox& box, TFieldExRecord& record)
{
    record.Checked = box.FirstOn() != nullptr;
    record.CheckBoxChar = box.GetCheckBoxChar();
    record.DefState = static_cast<int32_t>(box.Default);
    const bool isCheckedByDefault = !box.IsWidget() && box.Default == CPDFCheckBox::TState::On;
    record.DefValueA = box.ValueName(isCheckedByDefault ? &CPDFCheckBox::Checked : &CPDFCheckBox::Default);
    record.ValueA = box.ValueName();
    // Needs KidCount, so the common members must be filled before this runs.
    record.ExpValCount = record.KidCount;
    record.ExpValueA = box.HostName();
}

void Fill(const CPDFChoiceField& field, TFieldExRecord& record)
{
    record.ExpValCount = ExportValueCount(field);
    const CPDFChoiceField* const combo = ComboBoxOf(field);
    if (combo && !combo->DefaultValues.empty())
        combo->DefaultValues.front().GetText(record.DefValueA, record.DefValueW);
    if (!combo || combo->Values.empty()) return;
    combo->Values.front().GetText(record.ValueA, record.ValueW);
    // The value holds the text that is shown, so the export value has to be searched by text. With
    // options Red for 1 and Blue for 2, the value Blue answers 2. A value that is not among the
    // options leaves the export value unset, and of two options with equal text the first one
    // counts.
    const auto option = std::ranges::find(combo->Options, combo->Values.front(), &TChoiceOption::Text);
    if (option != combo->Options.end()) option->ExportValue.GetText(record.ExpValueA, record.ExpValueW);
}

void FillButton(const CPDFMKDict& look, TFieldExRecord& record)
{
    const auto handleOf = [](const CPDFTemplate* icon) { return icon ? icon->Handle : -1; };
    record.CaptionPos = look.TextPosition;
    look.Caption.GetText(record.CaptionA, record.CaptionW);
    look.DownCaption.GetText(record.DownCaptionA, record.DownCaptionW);
    look.RolloverCaption.GetText(record.RollCaptionA, record.RollCaptionW);
    record.Image = handleOf(look.Icon);
    record.DownImage = handleOf(look.DownIcon);
    record.RollImage = handleOf(look.RolloverIcon);
}

// Builds the record in layers: common members, names, the text look, then what the kind of field
// adds. Colours and border come from the face. A tool tip that is empty on the field is taken from
// the holder.
TFieldExRecord FieldRecordEx(const CPDFBaseField& field)
{
    const CPDFBaseField& face = field.Face();
    TFieldExRecord record{.Deleted = !field.IsUsed(),
                          .BBox = RectOf(field),
                          .GroupType = field.GroupType(),
                          .FieldType = field.FieldType(),
                          .Handle = field.Handle,
                          .BackColor = face.MK.BackColor.Value,
                          .BackColorSpace = static_cast<int32_t>(face.MK.BackColor.Model),
                          .BorderColor = face.MK.BorderColor.Value,
                          .BorderColorSpace = static_cast<int32_t>(face.MK.BorderColor.Model),
                          .BorderStyle = face.Border.Style,
                          .BorderWidth = face.Border.Width,
                          .Flags = field.GetEffectiveFlags(),
                          .HighlightMode = face.HighlightMode,
                          .HasCalcAction = field.Actions.FindTriggerAction(PDF_EVENT_CALCULATE) != nullptr,
                          .Kids = field.KidsForHost(),
                          .KidCount = static_cast<int32_t>(field.Kids.size()),
                          .Parent = field.Parent,
                          .PageNum = field.Page ? field.Page->Handle : -1,
                          .Rotate = face.MK.Rotation,
                          .TextAlign = field.GetTextAlign(),
                          .Index = field.PageLocalNumber};
    field.PartialName.GetText(record.NameA, record.NameW);
    field.MapName.GetText(record.MapNameA, record.MapNameW);
    (field.ToolTip.IsEmpty() ? field.Holder() : field).ToolTip.GetText(record.ToolTipA, record.ToolTipW);
    field.Name->GetText(record.UniqueNameA, record.UniqueNameW);
    FillTextLook(field, record);

    // Handles use -1 for none, so zero won't do for fields that aren't buttons.
    record.Image = record.DownImage = record.RollImage = -1;
    if (field.FieldType() == PDF_FIELD_BUTTON) FillButton(field.MK, record);
    if (const auto* const text = dynamic_cast<const CPDFTextField*>(&field)) Fill(*text, record);
    if (const auto* const box = dynamic_cast<const CPDFCheckBox*>(&field)) Fill(*box, record);
    if (const auto* const choice = dynamic_cast<const CPDFChoiceField*>(&field)) Fill(*choice, record);
    if (const auto* const place = dynamic_cast<const CPDFSigField*>(&field))
        record.Signature = place->GetSignatureDict();
    return record;
}

} // namespace

void FillFieldRecord(const CPDFBaseField& field, TFieldRecord& record)
{
    const TPackedColor back = field.Face().MK.BackColor, border = field.Face().MK.BorderColor;
    record.FieldType = field.FieldType();
    record.Deleted = !field.IsUsed();
    record.BBox = RectOf(field);
    record.Handle = field.Handle;
    record.Name = field.PartialName.Data();
    record.NameLen = static_cast<uint32_t>(field.PartialName.Length());
    record.ColorSpace = static_cast<int32_t>(back.Model);
    record.BackColor = back.Value;
    // The record has a single colour space for both colours, that of the background. A border in
    // RGB over a gray background is therefore converted to gray. The value for no colour is passed
    // on as it is, since converting it would turn it into a real colour.
    record.BorderColor =
        border == kNoAnnotColor ? border.Value : ConvertPackedColor(border.Model, back.Model, border.Value);
    record.Parent = field.Parent ? field.Parent->Handle : -1;
    record.KidCount = static_cast<int32_t>(field.Kids.size());
    record.FontName = FontName(field, EffectiveFont(field), "Helvetica");
    record.ToolTip = field.ToolTip.Data();
    record.ToolTipUnicode = field.ToolTip.IsUTF16();
    record.ToolTipLen = static_cast<uint32_t>(field.ToolTip.Length());
    FillValue(field, record);
    if (const TDefaultAppearance* const look = field.GetOwnDefaultAppearance()) {
        record.TextColorSpace = static_cast<int32_t>(look->TextColor.Model);
        record.TextColor = look->TextColor.Value;
        record.FontSize = look->FontSize;
    }
}

void FillFieldRecordEx(const CPDFBaseField& field, TFieldExRecord& record)
{
    // Taken first, because the copy below overwrites the whole start of the record, this member
    // included. It is put back through the local record.
    const uint32_t size = record.StructSize;
    if (std::ranges::find(kExRecordSizes, size) == std::end(kExRecordSizes))
        throw CDrvException(Error::StructSizeNotSet);
    TFieldExRecord whole = FieldRecordEx(field);
    whole.StructSize = size;
    std::memcpy(&record, &whole, size);
}

TChoiceValueRecord ChoiceValueRecord(const CPDFBaseField& field, int32_t index)
{
    TChoiceValueRecord record{};
    const auto setExportValue = [&](const CString& text) {
        record.ExpValueLen = static_cast<uint32_t>(text.GetText(record.ExpValueA, record.ExpValueW));
    };
    // Options are shared by the widgets and come from the holder. A field that is neither a choice
    // field nor a check box answers the empty record.
    if (const auto* const choice = dynamic_cast<const CPDFChoiceField*>(&field.Holder())) {
        const TChoiceOption& option = choice->Option(index);
        setExportValue(option.ExportValue);
        record.ValueLen = static_cast<uint32_t>(option.Text.GetText(record.ValueA, record.ValueW));
        record.Selected = choice->IsSelected(option);
    } else if (const auto* const box = dynamic_cast<const CPDFCheckBox*>(&field)) {
        const CPDFCheckBox& button = box->Button(index);
        record.ExpValueA = button.HostName();
        record.ExpValueLen = static_cast<uint32_t>(button.OnStateName.ForHost().size());
        record.Selected = button.IsOn();
        // For a button other than the box itself, an export value of its own replaces the name of
        // its on state, pointer and length together.
        if (&button != box && !button.ExportValue.IsEmpty()) setExportValue(button.ExportValue);
    }
    return record;
}

int32_t ExportValueCount(const CPDFBaseField& field)
{
    // A check box without kids is its own single button, so it counts as 1; with three kids the
    // answer is 3.
    if (field.PartType() == PDF_FIELD_CHECK_BOX) return std::max(static_cast<int32_t>(field.Kids.size()), 1);
    const auto* const choice = dynamic_cast<const CPDFChoiceField*>(&field.Holder());
    return choice ? static_cast<int32_t>(choice->Options.size()) : 0;
}

} // namespace Corvane
