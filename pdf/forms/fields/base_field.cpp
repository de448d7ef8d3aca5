#include "pdf/forms/fields/base_field.h"

#include "core/errors/error.h"
#include "pdf/forms/appearance/field_painter.h"
#include "pdf/forms/appearance/shown_text.h"
#include "pdf/ground/core.h"
#include "pdf/pages/float_rect.h"
#include "pdf/pages/page.h"
#include "pdf/writer/entry_writer.h"
#include "pdf/writer/write_references.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

// Where the flags of the widget stand among those of the interface.
constexpr int kWidgetFlagsShift = 3;
constexpr uint32_t kWidgetFlags = 0x3F;
constexpr int32_t kAlignBits = 7;

constexpr uint32_t kCommonFlags = PDF_FIELD_FLAG_READ_ONLY | PDF_FIELD_FLAG_REQUIRED | PDF_FIELD_FLAG_NO_EXPORT;
constexpr uint32_t kCheckBoxFlags = kCommonFlags | PDF_FIELD_FLAG_NO_TOGGLE_TO_OFF | PDF_FIELD_FLAG_RADIOS_IN_UNISON;
constexpr uint32_t kInputFlags = kCommonFlags | PDF_FIELD_FLAG_NO_SPELL_CHECK;
constexpr uint32_t kChoiceFlags = kInputFlags | PDF_FIELD_FLAG_EDIT | PDF_FIELD_FLAG_SORT |
                                  PDF_FIELD_FLAG_MULTI_SELECT | PDF_FIELD_FLAG_COMMIT_AT_ONCE;
constexpr uint32_t kTextFlags = kInputFlags | PDF_FIELD_FLAG_MULTILINE | PDF_FIELD_FLAG_PASSWORD |
                                PDF_FIELD_FLAG_FILE_SELECT | PDF_FIELD_FLAG_NO_SCROLL | PDF_FIELD_FLAG_COMB;
constexpr uint32_t kVisibleFlags =
    PDF_FIELD_FLAG_MULTILINE | PDF_FIELD_FLAG_PASSWORD | PDF_FIELD_FLAG_SORT | PDF_FIELD_FLAG_COMB;

// By the numbers of PDF_FIELD_...
constexpr struct {
    std::string_view Name;
    uint32_t TypeFlag; // tells it from others of that name
    uint32_t HostFlags;
} kTypes[] = {
    {"/Btn", kPushButtonFlag, kCommonFlags},
    {"/Btn", 0, kCheckBoxFlags},
    {"/Btn", kRadioFlag, kCheckBoxFlags},
    {"/Ch", kComboFlag, kChoiceFlags},
    {"/Ch", 0, kChoiceFlags},
    {"/Tx", 0, kTextFlags},
    {"/Sig", 0, kCommonFlags},
    {"", 0, 0},
};

// ISO 32000-1, 12.7.3 and 12.7.4
constexpr std::string_view kFieldKeys[] = {"/FT", "/T",  "/TU",  "/TM", "/Ff", "/V",      "/DV",   "/DA",
                                           "/DS", "/RV", "/Opt", "/I",  "/TI", "/MaxLen", "/Lock", "/SV"};

bool IsEventOfValue(const TTrigger& trigger)
{
    return trigger.Event >= PDF_EVENT_KEYSTROKE && trigger.Event <= PDF_EVENT_VALIDATE;
}

// Where a rectangle lies that is turned about its lower or its upper left corner, seen from that corner.
TFloatRect TurnedAboutCorner(TSize size, int32_t degrees, bool isUpperCorner)
{
    const auto width = static_cast<float>(size.Width), height = static_cast<float>(size.Height);
    const TFloatRect upright = isUpperCorner ? TFloatRect{0, -height, width, 0} : TFloatRect{0, 0, width, height};
    return TransformRectBBox(upright, CMatrix::Rotation(degrees));
}

} // namespace

// The host decides how deep the tree is.
std::vector<CPDFBaseField*> CPDFBaseField::Subtree()
{
    std::vector<CPDFBaseField*> fields{this};
    for (size_t i = 0; i < fields.size(); ++i)
        fields.insert(fields.end(), fields[i]->Kids.begin(), fields[i]->Kids.end());
    return fields;
}

std::vector<CPDFBaseField*> CPDFBaseField::Widgets()
{
    std::vector<CPDFBaseField*> fields = Subtree();
    std::erase_if(fields, [](const CPDFBaseField* field) { return !field->IsWidget(); });
    return fields;
}

const CPDFBaseField& CPDFBaseField::Face() const
{
    const auto part = IsWidget() ? Kids.end() : std::ranges::find(Kids, true, &CPDFBaseField::IsPart);
    return part == Kids.end() ? *this : **part;
}

IField* const* CPDFBaseField::KidsForHost() const
{
    m_kidsForHost.assign(Kids.begin(), Kids.end()); // stays in its place unless it grows
    return Kids.empty() ? nullptr : m_kidsForHost.data();
}

void CPDFBaseField::Outdate(std::initializer_list<std::string_view> keys)
{
    CPDFBaseField& holder = Holder();
    if (!holder.IsImported) return;
    for (const std::string_view key : keys) {
        holder.RemoveEntry(key);
        for (CPDFBaseField* const kid : holder.Kids) {
            if (kid->IsPart()) kid->RemoveEntry(key);
        }
    }
}

void CPDFBaseField::ValueChanged()
{
    Outdate({"/V", "/RV"});
    Holder().DeleteAppearance();
}

void CPDFBaseField::SameValueSet()
{
    if (!Holder().IsImported) return ValueChanged();
    Outdate({"/V", "/RV"});
    for (CPDFBaseField* const widget : Holder().Widgets()) widget->DropOtherText();
}

bool CPDFBaseField::Inherits(std::string_view key) const
{
    for (const CPDFBaseField* above = Parent; above && IsImported; above = above->Parent) {
        if (above->FindEntry(key)) return true;
    }
    return false;
}

uint32_t CPDFBaseField::GetEffectiveFlags() const
{
    return (FieldFlags != 0 ? FieldFlags : Holder().FieldFlags) | static_cast<uint32_t>(Face().Flags)
                                                                      << kWidgetFlagsShift;
}

void CPDFBaseField::SetFieldFlags(uint32_t flags, bool replace)
{
    if (IsGroup()) return;
    for (CPDFBaseField* const widget : Widgets()) {
        if (replace) widget->Flags = 0;
        widget->Flags |= static_cast<int32_t>(flags >> kWidgetFlagsShift & kWidgetFlags);
    }
    CPDFBaseField& owner = m_fieldType == PDF_FIELD_BUTTON ? *this : Holder();
    if (replace && &owner != this) ReplaceFieldFlags(0);
    const uint32_t kept = replace && &owner == this ? 0 : ~0u;
    owner.ChangeFieldFlags([&](uint32_t word) { return (word & kept) | (flags & kTypes[m_fieldType].HostFlags); });
}

void CPDFBaseField::ReplaceFieldFlags(uint32_t flags)
{
    ChangeFieldFlags([&](uint32_t) { return flags; });
}

// An imported part may have a word of its own, which hides that of the field.
void CPDFBaseField::ChangeFieldFlags(const std::function<uint32_t(uint32_t)>& change)
{
    std::vector<CPDFBaseField*> owners{this};
    std::ranges::copy_if(Kids, std::back_inserter(owners),
                         [](const CPDFBaseField* kid) { return kid->IsPart() && kid->FieldFlags != 0; });
    for (CPDFBaseField* const owner : owners) {
        const uint32_t before = owner->FieldFlags;
        owner->FieldFlags = change(before);
        if (owner->FieldFlags != before) owner->RemoveEntry("/Ff");
        if ((owner->FieldFlags ^ before) & kVisibleFlags) owner->LookChanged();
    }
}

void CPDFBaseField::SetMapName(CString name)
{
    Change(MapName, std::move(name), "/TM");
}

void CPDFBaseField::SetToolTip(CString text)
{
    Change(ToolTip, std::move(text), "/TU");
}

const TDefaultAppearance* CPDFBaseField::GetOwnDefaultAppearance() const
{
    for (const CPDFBaseField* field = this; field; field = field->Parent) {
        if (field->DefaultAppearance) return &*field->DefaultAppearance;
    }
    return nullptr;
}

const TDefaultAppearance* CPDFBaseField::GetDefaultAppearance() const
{
    const TDefaultAppearance* const own = GetOwnDefaultAppearance();
    return own || !Form.DefaultAppearance ? own : &*Form.DefaultAppearance;
}

void CPDFBaseField::ChangeDefaultAppearance(const std::function<void(TDefaultAppearance&)>& change)
{
    CPDFBaseField& top = DefaultAppearance ? *this : Holder();
    if (!top.DefaultAppearance) {
        const TDefaultAppearance* const inherited = top.GetDefaultAppearance();
        top.DefaultAppearance = inherited ? *inherited : TDefaultAppearance();
    }
    bool isChanged = false;
    for (CPDFBaseField* const field : top.Subtree()) {
        if (!field->DefaultAppearance) continue;
        const TDefaultAppearance before = *field->DefaultAppearance;
        change(*field->DefaultAppearance);
        if (before == *field->DefaultAppearance) continue;
        field->RemoveEntry("/DA");
        field->RemoveEntry("/DS");
        isChanged = true;
    }
    if (isChanged) top.LookChanged();
}

void CPDFBaseField::ScaleLengths(float factor)
{
    CPDFBaseAnnot::ScaleLengths(factor);
    const TDefaultAppearance* const look = GetDefaultAppearance();
    if (!look || !(look->FontSize > 0)) return;
    DefaultAppearance = TDefaultAppearance(*look);
    DefaultAppearance->FontSize *= factor;
    if (DefaultAppearance->Font) RemoveEntry("/DA");
}

IFont* CPDFBaseField::DefaultFont() const
{
    return DefaultAppearance && !FindEntry("/DA") ? DefaultAppearance->Font : nullptr;
}

int32_t CPDFBaseField::GetTextAlign() const
{
    for (const int32_t align : {TextAlign, Holder().TextAlign, Form.TextAlign}) {
        if (align != kInheritedAlign) return align;
    }
    return 0;
}

void CPDFBaseField::SetTextAlign(int32_t align)
{
    for (CPDFBaseField* const field : Subtree()) {
        const int32_t before = field->GetTextAlign();
        field->TextAlign = align & kAlignBits;
        field->RemoveEntry("/Q");
        if (field->GetTextAlign() != before) field->LookChanged();
    }
}

void CPDFBaseField::ChangeColors(TPackedColor CPDFMKDict::*member, TPackedColor color)
{
    for (CPDFBaseField* const widget : Widgets()) {
        if (widget->MK.*member == color) continue;
        widget->MK.*member = color;
        widget->RemoveEntry("/MK");
        widget->LookChanged();
    }
}

void CPDFBaseField::SetBackColor(TPackedColor color)
{
    ChangeColors(&CPDFMKDict::BackColor, color);
}

void CPDFBaseField::SetBorderColor(TPackedColor color)
{
    ChangeColors(&CPDFMKDict::BorderColor, color);
}

void CPDFBaseField::ChangeBorder(const std::function<void(TAnnotBorder&)>& change)
{
    for (CPDFBaseField* const widget : Widgets()) {
        TAnnotBorder border = widget->Border;
        change(border);
        if (border == widget->Border) continue;
        widget->SetBorder(std::move(border));
        widget->LookChanged();
    }
}

void CPDFBaseField::SetBorderStyle(int32_t style)
{
    ChangeBorder([&](TAnnotBorder& border) {
        border.Style = style;
        if (style != PDF_BORDER_DASHED) border.Dash.clear();
    });
}

void CPDFBaseField::SetBorderWidth(float width)
{
    ChangeBorder([&](TAnnotBorder& border) { border.Width = width; });
}

TSize CPDFBaseField::WidgetSize() const
{
    return Face().GetRotatedSize(Face().MK.Rotation);
}

void CPDFBaseField::SetBBox(const TFloatRect& rect)
{
    const auto isLength = [](float length) { return std::isfinite(length) && length != 0; };
    if (!isLength(rect.Right - rect.Left) || !isLength(rect.Top - rect.Bottom))
        throw CDrvException(Error::BoundingBoxDoesNotExist);
    const auto widgets = Widgets();
    const TSize before = WidgetSize();
    (!IsGroup() && widgets.size() == 1 ? *widgets.front() : *this).MoveTo(rect);
    const TSize after = WidgetSize();
    constexpr double kSameLength = 0.01;
    if (std::hypot(after.Width - before.Width, after.Height - before.Height) > kSameLength) LookChanged();
}

void CPDFBaseField::SetOrientation(int32_t degrees, int32_t pageCoords)
{
    for (CPDFBaseField* const widget : Widgets()) widget->Turn(degrees % 360, pageCoords);
}

void CPDFBaseField::Turn(int32_t degrees, int32_t pageCoords)
{
    if (degrees != MK.Rotation) {
        const TSize size = GetRotatedSize(MK.Rotation);
        const TFloatRect before = TurnedAboutCorner(size, MK.Rotation, m_isTurnedTopDown);
        const TFloatRect place = TransformRectBBox(Rect, {});
        CMatrix corner{1, 0, 0, 1, place.Left - before.Left, place.Bottom - before.Bottom};
        if (m_isTurnedTopDown) corner.f -= size.Height;
        m_isTurnedTopDown = pageCoords == PDF_COORDS_TOP_DOWN;
        if (m_isTurnedTopDown) corner.f += size.Height;
        MoveTo(TransformRectBBox(TurnedAboutCorner(size, degrees, m_isTurnedTopDown), corner));
        MK.Rotation = degrees;
        RemoveEntry("/MK");
        DeleteAppearance();
    }
}

void CPDFBaseField::SetHighlightMode(int32_t mode)
{
    const int32_t type = PartType();
    if (type != PDF_FIELD_BUTTON && type != PDF_FIELD_CHECK_BOX && type != PDF_FIELD_SIGNATURE)
        throw CDrvException(Error::PropertyNotDefinedForField);
    for (CPDFBaseField* const field : Widgets()) {
        field->Change(field->HighlightMode, mode, "/H");
        if (type == PDF_FIELD_BUTTON && !field->IsImported) field->DeleteAppearance();
    }
}

void CPDFBaseField::AddAction(int32_t event, IAction& action)
{
    if (event < PDF_EVENT_MOUSE_UP || event > PDF_EVENT_PAGE_CLOSE) throw CDrvException(Error::EventNotDefined);
    CPDFBaseField& owner = m_fieldType == PDF_FIELD_CHECK_BOX ? *this : Holder();
    if (event == PDF_EVENT_MOUSE_UP) {
        owner.Actions.AddActivation(action);
        owner.RemoveEntry("/A");
        return;
    }
    owner.Actions.SetTriggerAction(event, action);
    if (event == PDF_EVENT_CALCULATE) Form.CalculationOrder.push_back(&owner);
}

// What says the value stays, be it formatted or in a font of its own. Where no script can have formatted it, a number
// that is like it is an older one. A list shows its choices, of which others may be selected now.
void CPDFBaseField::DropOtherText()
{
    const std::u16string value = ShownValue();
    const bool mayStay = !value.empty() && m_fieldType != PDF_FIELD_LIST_BOX;
    const CPDFTemplate* const appearance = mayStay ? GetAppearanceTemplate() : nullptr;
    using enum TShownText::TKind;
    const auto kind = appearance ? ReadShownText(*appearance, value).Kind : Other;
    const bool saysValue = kind == Value || (kind == Formatted && HasFormatScript);
    if (!saysValue) CPDFBaseAnnot::DeleteAppearance();
}

void CPDFBaseField::UpdateAppearance(CPDFCore& core)
{
    const bool isOwnWork = IsDrawnByViewer && !core.Settings.Document.NeedAppearance && !IsWritten();
    if (isOwnWork && !std::exchange(m_isTakenOver, true)) DropOtherText();
    if (LacksLetters) SetChanged(); // the host may have named more fonts
    CPDFBaseAnnot::UpdateAppearance(core);
}

bool CPDFBaseField::HasLetters(CPDFCore& core, std::u16string_view text) const
{
    return CanShow(core, *this, text);
}

std::optional<std::u16string> CPDFBaseField::TextToDraw(CPDFCore& core)
{
    std::u16string text = ShownValue();
    const CPDFTemplate* const old = IsImported && !LacksLetters ? GetAppearanceTemplate() : nullptr;
    if (old) {
        TShownText shown = ReadShownText(*old, text);
        const bool mayBeFormatted = HasFormatScript || !IsDrawnByViewer;
        if (shown.Kind == TShownText::TKind::Formatted && mayBeFormatted) text = std::move(shown.Text);
    }
    LacksLetters = IsImported && !HasLetters(core, text);
    if (old && LacksLetters) {
        LacksLetters = false;
        SetChanged(false);
        return std::nullopt;
    }
    CPDFBaseAnnot::DeleteAppearance();
    return text;
}

void CPDFBaseField::LeaveToViewers()
{
    if (!std::exchange(LacksLetters, false)) return;
    CPDFBaseAnnot::DeleteAppearance();
    SetChanged(false);
}

void CPDFBaseField::LookChanged()
{
    for (CPDFBaseField* const field : Subtree()) {
        if (field->IsUsed() && !field->ShownValue().empty())
            field->SetChanged();
        else if (field->IsUsed())
            field->CPDFBaseAnnot::DeleteAppearance();
    }
}

void CPDFBaseField::DeleteAppearance()
{
    for (CPDFBaseField* const field : Subtree()) {
        if (field->IsUsed()) field->CPDFBaseAnnot::DeleteAppearance();
    }
}

void CPDFBaseField::MovePropertiesTo(CPDFBaseField& holder)
{
    holder.IsImported = IsImported;
    holder.PartialName = std::exchange(PartialName, {});
    holder.MapName = std::exchange(MapName, {});
    holder.ToolTip = std::exchange(ToolTip, {});
    holder.FieldFlags = std::exchange(FieldFlags, 0);
    holder.DefaultAppearance = std::exchange(DefaultAppearance, {});
    for (const std::string_view key : kFieldKeys) {
        if (const TKeptValue* const value = FindEntry(key)) holder.SetEntry(key, *value);
        RemoveEntry(key);
    }

    // Viewers look for the scripts that check and format a value where the value is.
    if (m_fieldType == PDF_FIELD_CHECK_BOX) return;
    std::ranges::copy_if(Actions.Triggers, std::back_inserter(holder.Actions.Triggers), IsEventOfValue);
    if (std::erase_if(Actions.Triggers, IsEventOfValue) > 0) std::ranges::replace(Form.CalculationOrder, this, &holder);
}

void CPDFBaseField::DropFieldEntries()
{
    PartialName = MapName = {};
    FieldFlags = 0;
    for (const std::string_view key : kFieldKeys) RemoveEntry(key);
}

// The parent leads to it, and isn't its child.
void CPDFBaseField::ForEachChild(const Visitor& visit) const
{
    for (CPDFBaseField* const kid : Kids) visit(*kid);
    MK.ForEachChild(visit);
    CPDFBaseAnnot::ForEachChild(visit);
}

void CPDFBaseField::WriteEntries(CEntryWriter& entries) const
{
    if (IsWidget())
        WriteWidget(entries);
    else
        Actions.Write(entries);
    if (!IsPart()) entries.Name("/FT", kTypes[m_fieldType].Name);
    entries.Text("/T", PartialName);
    entries.Text("/TU", ToolTip);
    entries.Text("/TM", MapName);
    entries.Reference("/Parent", Parent);
    WriteReferences(entries.Out(), "/Kids", Kids);

    const uint32_t flags = FieldFlags | kTypes[Holder().m_fieldType].TypeFlag;
    if (IsPart() ? FieldFlags != 0 : flags != 0 || Inherits("/Ff")) entries.Integer("/Ff", flags);
    if (DefaultAppearance) DefaultAppearance->Write(entries);
    const bool hasText = kTypes[m_fieldType].Name != "/Btn" && !IsGroup();
    if (hasText && TextAlign != kInheritedAlign) entries.Integer("/Q", TextAlign);
}

void CPDFBaseField::WriteWidget(CEntryWriter& entries) const
{
    CPDFBaseAnnot::WriteEntries(entries);
    WriteHighlightMode(entries, HighlightMode);
    MK.Write(entries, Border.Width);
}

// A bevel has colours of its own, and is seen without one for the border.
bool CPDFBaseField::IsBorderHidden() const
{
    return MK.BorderColor == kNoAnnotColor && !(HasBevel() && MK.BackColor != kNoAnnotColor);
}

} // namespace Corvane
