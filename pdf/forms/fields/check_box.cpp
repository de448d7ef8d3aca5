#include "pdf/forms/fields/check_box.h"

#include "core/errors/error.h"
#include "core/objects/kept_lists.h"
#include "pdf/forms/appearance/field_painter.h"
#include "pdf/writer/entry_writer.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <ranges>
#include <set>
#include <string>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

// By the numbers of PDF_CHECK_...
constexpr std::string_view kSymbols = "4l5678unH";

bool HasExportValue(const CPDFCheckBox* button)
{
    return !button->ExportValue.IsEmpty();
}

} // namespace

std::vector<CPDFCheckBox*> CPDFCheckBox::Buttons() const
{
    std::vector<CPDFCheckBox*> buttons;
    for (CPDFBaseField* const kid : Kids) {
        if (kid->IsPart()) buttons.push_back(static_cast<CPDFCheckBox*>(kid));
    }
    if (Kids.empty()) buttons.push_back(const_cast<CPDFCheckBox*>(this));
    return buttons;
}

CPDFCheckBox& CPDFCheckBox::Button(int32_t index)
{
    if (Kids.empty()) return *this;
    if (index < 0 || index >= std::ssize(Kids) || !Kids[static_cast<size_t>(index)]->IsPart())
        throw CDrvException(Error::ValueIndexDoesNotExist);
    return static_cast<CPDFCheckBox&>(*Kids[static_cast<size_t>(index)]);
}

bool CPDFCheckBox::IsExclusive() const
{
    return IsRadioButton() && !(Holder().FieldFlags & PDF_FIELD_FLAG_RADIOS_IN_UNISON);
}

const CPDFCheckBox* CPDFCheckBox::FirstOn(TState CPDFCheckBox::*state) const
{
    for (const CPDFCheckBox* const button : Buttons()) {
        if (button->*state == TState::On) return button;
    }
    return nullptr;
}

const char* CPDFCheckBox::HostName() const
{
    if (OnStateName.IsEmpty()) return nullptr;
    // The host may still have the pointer from the last call.
    if (std::string name = OnStateName.ForHost(); name != m_hostName) m_hostName = std::move(name);
    return m_hostName.c_str();
}

const char* CPDFCheckBox::ValueName(TState CPDFCheckBox::*state) const
{
    if (const CPDFCheckBox* const button = FirstOn(state)) return button->HostName();
    const auto isOff = [&](const CPDFCheckBox* button) { return button->*state == TState::Off; };
    return this->*state == TState::Off || std::ranges::any_of(Buttons(), isOff) ? "Off" : nullptr;
}

void CPDFCheckBox::Switch(TState CPDFCheckBox::*state, bool isOn)
{
    const TState wanted = isOn ? TState::On : TState::Off;
    this->*state = wanted;
    const bool isExclusive = IsExclusive();
    if (!IsPart() || (isExclusive && !isOn)) return;
    for (CPDFCheckBox* const other : Holder().Buttons()) {
        if (other == this || (!isExclusive && other->OnStateName == OnStateName))
            other->*state = wanted;
        else if (isOn)
            other->*state = TState::Off;
    }
}

// A holder is on when one of its parts is.
void CPDFCheckBox::SetState(bool isOn)
{
    Outdate({"/V", "/AS"});
    const CPDFCheckBox* const before = Holder().FirstOn();
    if (Kids.empty())
        Switch(&CPDFCheckBox::Checked, isOn);
    else if (!isOn)
        for (CPDFCheckBox* const button : Buttons()) button->Checked = TState::Off;
    else if (!FirstOn())
        Button(0).Switch(&CPDFCheckBox::Checked, true);
    // An imported one may have had no drawing for this.
    for (CPDFCheckBox* const button : Holder().Buttons()) {
        if (button->IsOn() && !button->GetAppearanceTemplate()) button->SetChanged();
    }
    const CPDFCheckBox* const chosen = Holder().FirstOn();
    const bool isAllOff = !isOn && !Kids.empty();
    if (isOn || isAllOff || chosen != before) Holder().m_chosen = chosen ? chosen->OnStateName.ToText() : CString();
}

// That of a holder says whether the part that is on now is also the default.
void CPDFCheckBox::SetDefaultState(bool isOn)
{
    Outdate({"/DV"});
    if (Kids.size() == 1) return Button(0).Switch(&CPDFCheckBox::Default, isOn);
    for (CPDFCheckBox* const button : Buttons()) button->Default = TState::NotSet;
    Switch(&CPDFCheckBox::Default, isOn);
}

// Looks no further back than to the radio button that was on, so that a long group is made in linear time.
void CPDFCheckBox::SetFirstState(bool isOn)
{
    if (!IsExclusive() || Holder().IsImported) return SetState(isOn);
    Checked = isOn ? TState::On : TState::Off;
    if (!isOn) return;
    for (CPDFBaseField* const kid : Parent->Kids | std::views::reverse | std::views::drop(1)) {
        if (std::exchange(static_cast<CPDFCheckBox*>(kid)->Checked, TState::Off) == TState::On) return;
    }
}

void CPDFCheckBox::SetValue(const CString& value)
{
    const CString name = TNameValue::FromHost(value).ToText();
    const auto buttons = Holder().Buttons();
    auto found = std::ranges::find(buttons, name, [](auto* button) { return button->OnStateName.ToText(); });
    if (found == buttons.end() && !value.IsEmpty())
        found = std::ranges::find(buttons, value, &CPDFCheckBox::ExportValue);
    if (found != buttons.end()) return (*found)->SetState(true);
    Holder().SetState(false);
    Holder().m_chosen = name;
}

void CPDFCheckBox::FollowOtherParts()
{
    RemoveEntry("/AS");
    const bool wasOn = std::exchange(Checked, TState::Off) == TState::On;
    const CPDFCheckBox* const checked = Holder().FirstOn();
    const auto isChosen = [&](const CString& name) { return !name.IsEmpty() && *Holder().m_chosen == name; };
    const bool isAwaited = !checked && IsSwitched() && (isChosen(OnStateName.ToText()) || isChosen(ExportValue));
    const bool isNamesake = checked && checked->OnStateName == OnStateName;
    // A radio button that stands on other pages once more is on there where its file says so.
    if (!isAwaited && !(isNamesake && (wasOn || !IsExclusive()))) return;
    Checked = TState::On;
    if (!GetAppearanceTemplate()) SetChanged();
}

void CPDFCheckBox::SetExportValue(const CString& value)
{
    if (ExportValue.IsEmpty()) return SetOnStateName(TNameValue::FromHost(value));
    Outdate({"/Opt"});
    ExportValue = value;
}

void CPDFCheckBox::SetOnStateName(TNameValue name)
{
    if (name == OnStateName) return;
    Outdate({"/V", "/DV", "/AS"});
    RemoveEntry("/AP");
    Appearances.SetOnState(name);
    OnStateName = std::move(name);
}

uint8_t CPDFCheckBox::GetCheckBoxChar() const
{
    if (!MK.Caption.IsEmpty()) return static_cast<uint8_t>(MK.Caption.Ansi().front());
    return kSymbols[IsRadioButton() ? PDF_CHECK_CIRCLE : PDF_CHECK_MARK];
}

void CPDFCheckBox::SetCheckBoxChar(int32_t symbol)
{
    const bool isKnown = symbol >= 0 && symbol < std::ssize(kSymbols);
    MK.Caption = CString(kSymbols.substr(isKnown ? static_cast<size_t>(symbol) : 0, 1));
}

void CPDFCheckBox::MovePropertiesTo(CPDFBaseField& holder)
{
    CPDFBaseField::MovePropertiesTo(holder);
    holder.RemoveEntry("/V");
}

void CPDFCheckBox::PartsChanged()
{
    Outdate({"/V", "/DV", "/AS", "/Opt"});
}

bool CPDFCheckBox::HasNamesakesOnAPage() const
{
    std::set<std::pair<const CPDFPage*, std::string_view>> seen;
    return std::ranges::any_of(Buttons(), [&](const CPDFCheckBox* button) {
        return !seen.emplace(button->Page, button->OnStateName.Text()).second && !button->IsImported;
    });
}

// Radio buttons of one name would switch together. They get numbers for names, which lead to what they export.
void CPDFCheckBox::Complete()
{
    if (IsWidget()) State = StateName(IsOn());
    if (IsWidget()) return;
    const auto buttons = Buttons();
    // The pages of some of the buttons may have stayed in their file.
    const auto* const kept = std::get_if<TKeptArray>(EditKeptValue(*this, "/Opt"));
    if (kept && kept->Items.size() != buttons.size()) RemoveEntry("/Opt");
    if (!IsExclusive() || FindEntry("/Opt")) return;
    if (std::ranges::none_of(buttons, HasExportValue) && !HasNamesakesOnAPage()) return;
    // Those of joined forms have namesakes on other pages, which go on to show the same value.
    std::map<std::pair<const CPDFPage*, std::u16string>, size_t> countOnPage;
    std::map<std::pair<std::u16string, size_t>, size_t> numbers;
    for (size_t i = 0; i < buttons.size(); ++i) {
        CPDFCheckBox& button = *buttons[i];
        if (!HasExportValue(&button)) button.ExportValue = button.OnStateName.ToText();
        const std::u16string value = button.ExportValue.UTF16();
        const size_t place = countOnPage[{button.Page, value}]++;
        const size_t number = numbers.try_emplace({value, place}, i).first->second;
        button.SetOnStateName(TNameValue(std::to_string(number)));
        button.Complete();
    }
}

void CPDFCheckBox::CreateAppearance(CPDFCore& core)
{
    if (!IsWidget()) return;
    const uint8_t symbol = GetCheckBoxChar();
    const bool isRound = IsRadioButton() && symbol == kSymbols[PDF_CHECK_CIRCLE];
    for (const TAppearanceKind kind : {TAppearanceKind::Normal, TAppearanceKind::Down}) {
        for (const bool isOn : {true, false}) {
            CPDFTemplate& drawing = DrawWidget(core, *this, [&](CFieldPainter& painter) {
                painter.DrawFrame({.IsDown = kind == TAppearanceKind::Down, .IsRound = isRound});
                if (isOn) painter.DrawVariableText([&] { painter.DrawCheckSymbol(symbol, isRound); });
            });
            Appearances.Set(drawing, kind, StateName(isOn));
        }
    }
    RemoveEntry("/AP");
    SetChanged(false);
}

void CPDFCheckBox::WriteEntries(CEntryWriter& entries) const
{
    CPDFBaseField::WriteEntries(entries);
    if (!IsPart()) WriteValues(entries);
}

void CPDFCheckBox::WriteValues(CEntryWriter& entries) const
{
    const auto buttons = Buttons();
    const CPDFCheckBox* const checked = FirstOn();
    if (checked || Checked == TState::Off) entries.Name("/V", checked ? checked->OnStateName.Text() : "/Off");

    const auto hasDefault = [](const CPDFCheckBox* button) { return button->Default != TState::NotSet; };
    if (std::ranges::any_of(buttons, hasDefault) || Default == TState::Off) {
        const CPDFCheckBox* const chosen = FirstOn(&CPDFCheckBox::Default);
        entries.Name("/DV", chosen ? chosen->OnStateName.Text() : "/Off");
    } else if (checked && !IsWidget() && (!IsImported || Default == TState::On)) {
        entries.Name("/DV", checked->OnStateName.Text());
    }

    if (std::ranges::none_of(buttons, HasExportValue)) return;
    TKeptArray options;
    for (const CPDFCheckBox* const button : buttons) {
        const CString name = button->OnStateName.ToText();
        options.Items.emplace_back(TKeptString{(HasExportValue(button) ? button->ExportValue : name).PdfBytes()});
    }
    entries.Value("/Opt", options);
}

} // namespace Corvane
