#include "pdf/forms/fields/choice_field.h"

#include "core/errors/error.h"
#include "pdf/forms/appearance/field_painter.h"
#include "pdf/ground/handles.h"
#include "pdf/writer/entry_writer.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

TKeptValue StringOf(const CString& text)
{
    return TKeptString{text.ShortestPdfBytes()}; // readers compare the bytes of a value with those of the options
}

void WriteValues(CEntryWriter& entries, std::string_view key, const CPDFChoiceField::TStringList& values)
{
    TKeptArray list;
    std::ranges::transform(values, std::back_inserter(list.Items), StringOf);
    if (!values.empty()) entries.Value(key, values.size() == 1 ? list.Items.front() : list);
}

} // namespace

const TChoiceOption& CPDFChoiceField::Option(int32_t index) const
{
    return ItemAt(Options, index, Error::ValueIndexDoesNotExist);
}

const TChoiceOption* CPDFChoiceField::FindByKey(const CString& key) const
{
    const auto found = std::ranges::find(Options, key, &TChoiceOption::Key);
    return found == Options.end() ? nullptr : &*found;
}

TChoiceOption* CPDFChoiceField::FindByText(const CString& text)
{
    if (m_placedCount == 0) m_places.clear();
    for (; m_placedCount < Options.size(); ++m_placedCount)
        m_places.emplace(Options[m_placedCount].Text.UTF16(), m_placedCount);
    const auto found = m_places.find(text.UTF16());
    return found == m_places.end() ? nullptr : &Options[found->second];
}

bool CPDFChoiceField::IsSelected(const TChoiceOption& option) const
{
    return std::ranges::find(Values, option.Key()) != Values.end();
}

void CPDFChoiceField::Select(TStringList& values, const CString& key, bool isSelected) const
{
    if (!isSelected) {
        std::erase(values, key);
    } else if (std::ranges::find(values, key) == values.end()) {
        if (FieldType() != PDF_FIELD_LIST_BOX || !(FieldFlags & PDF_FIELD_FLAG_MULTI_SELECT)) values.clear();
        values.push_back(key);
    }
}

void CPDFChoiceField::OptionsChanged()
{
    Outdate({"/Opt", "/I", "/DV"});
    ValueChanged();
}

void CPDFChoiceField::Replace(TChoiceOption& old, TChoiceOption option, bool isSelected)
{
    for (TStringList* const values : {&Values, &DefaultValues}) {
        if (old.Key() != option.Key()) Select(*values, old.Key(), false);
        Select(*values, option.Key(), isSelected);
    }
    old = std::move(option);
    OptionsChanged();
}

void CPDFChoiceField::AddOption(TChoiceOption option, bool isSelected)
{
    TChoiceOption* const known = FindByText(option.Text);
    TChoiceOption& place = known ? *known : Options.emplace_back(option);
    Replace(place, std::move(option), isSelected);
}

void CPDFChoiceField::SetOption(int32_t index, TChoiceOption option, bool isSelected)
{
    if (FieldType() == PDF_FIELD_COMBO_BOX && static_cast<uint32_t>(index) > Options.size())
        return SetFreeValue(option.Text);
    Option(index);
    const auto place = Options.begin() + index;
    const bool removes = option.Text.IsEmpty();
    if (!removes && option.Text != place->Text && FindByText(option.Text)) throw CDrvException(Error::DuplicateValue);
    if (option.Text != place->Text) m_placedCount = 0;
    Replace(*place, std::move(option), isSelected && !removes);
    if (removes) Options.erase(place);
}

void CPDFChoiceField::SetFreeValue(const CString& text)
{
    if (text.IsEmpty()) return SetValues({});
    if (!(FieldFlags & PDF_FIELD_FLAG_EDIT)) throw CDrvException(Error::ComboBoxNotEditable);
    const TChoiceOption* const option = FindByText(text);
    DefaultValues = {text};
    Outdate({"/DV"});
    SetValues({option ? option->Key() : text});
}

void CPDFChoiceField::SelectValue(int32_t index, bool isSelected, bool isDefault)
{
    const CString& key = Option(index).Key();
    TStringList values = Values;
    Select(values, key, isSelected);
    Select(DefaultValues, key, isDefault);
    Outdate({"/DV"});
    SetValues(std::move(values));
}

void CPDFChoiceField::SetValues(TStringList values)
{
    const bool isSame = !values.empty() && values == Values;
    Values = std::move(values);
    Outdate({"/Opt", "/I"});
    isSame ? SameValueSet() : ValueChanged();
}

void CPDFChoiceField::SortOptions()
{
    if (std::ranges::is_sorted(Options, {}, &TChoiceOption::Text)) return;
    std::ranges::stable_sort(Options, {}, &TChoiceOption::Text);
    m_placedCount = 0;
    Outdate({"/Opt", "/I"});
}

void CPDFChoiceField::MovePropertiesTo(CPDFBaseField& holder)
{
    CPDFBaseField::MovePropertiesTo(holder);
    auto& choice = static_cast<CPDFChoiceField&>(holder);
    choice.Options = std::exchange(Options, {});
    choice.Values = std::exchange(Values, {});
    choice.DefaultValues = std::exchange(DefaultValues, {});
    choice.TopIndex = std::exchange(TopIndex, 0);
    m_placedCount = 0;
}

std::u16string CPDFChoiceField::ShownValue() const
{
    const CPDFChoiceField& holder = Holder();
    if (FieldType() == PDF_FIELD_LIST_BOX) {
        std::u16string all;
        for (const TChoiceOption& option : holder.Options) all += option.Text.UTF16();
        return all;
    }
    if (holder.Values.empty()) return {};
    const TChoiceOption* const option = holder.FindByKey(holder.Values.front());
    return (option ? option->Text : holder.Values.front()).UTF16();
}

// Each line of a list has a font of its own.
bool CPDFChoiceField::HasLetters(CPDFCore& core, std::u16string_view text) const
{
    if (FieldType() != PDF_FIELD_LIST_BOX) return CPDFBaseField::HasLetters(core, text);
    return std::ranges::all_of(Holder().Options, [&](const TChoiceOption& option) {
        return CPDFBaseField::HasLetters(core, option.Text.UTF16());
    });
}

void CPDFChoiceField::CreateAppearance(CPDFCore& core)
{
    if (!IsWidget()) return;
    const std::optional<std::u16string> text = TextToDraw(core);
    if (!text) return;
    CPDFChoiceField& holder = Holder();
    if (GetEffectiveFlags() & PDF_FIELD_FLAG_SORT) holder.SortOptions();

    const auto drawList = [&](CFieldPainter& painter) {
        if (holder.Options.empty()) return;
        const size_t top = std::min(static_cast<size_t>(std::max(holder.TopIndex, 0)), holder.Options.size() - 1);
        std::vector<TListLine> lines;
        for (const TChoiceOption& option : holder.Options)
            lines.push_back({option.Text.UTF16(), holder.IsSelected(option)});
        painter.DrawList(lines, top);
    };
    SetAppearance(DrawWidget(core, *this, [&](CFieldPainter& painter) {
        painter.DrawFrame({});
        painter.DrawVariableText(
            [&] { FieldType() == PDF_FIELD_COMBO_BOX ? painter.DrawText(*text, {}) : drawList(painter); });
    }));
}

void CPDFChoiceField::WriteEntries(CEntryWriter& entries) const
{
    CPDFBaseField::WriteEntries(entries);
    TKeptArray options, selected;
    for (const TChoiceOption& option : Options) {
        if (IsSelected(option)) selected.Items.emplace_back(static_cast<int32_t>(options.Items.size()));
        if (option.HasExportValue())
            options.Items.emplace_back(TKeptArray{{StringOf(option.ExportValue), StringOf(option.Text)}});
        else
            options.Items.push_back(StringOf(option.Text));
    }
    if (!options.Items.empty()) entries.Value("/Opt", options);
    if (!selected.Items.empty()) entries.Value("/I", selected);
    if (TopIndex != 0) entries.Integer("/TI", TopIndex);
    WriteValues(entries, "/V", Values);
    WriteValues(entries, "/DV", DefaultValues);
}

} // namespace Corvane
