#include "pdf/forms/merged_forms.h"

#include "core/objects/kept_lists.h"
#include "pdf/actions/actions.h"
#include "pdf/actions/form_actions.h"
#include "pdf/actions/viewer_actions.h"
#include "pdf/forms/fields.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <optional>
#include <ranges>
#include <set>
#include <span>
#include <unordered_set>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

// The work on all actions and scripts of a document is limited, as any number of them may list all fields.
constexpr size_t kMostVisited = 4'000'000;
constexpr size_t kLettersPerField = 64; // of scripts, which take time to read

struct TScriptParts {
    std::vector<std::u16string> Texts;
    std::u16string Code; // without blanks and texts
};

TScriptParts SplitScript(std::u16string_view script)
{
    TScriptParts parts;
    for (size_t i = 0; i < script.size(); ++i) {
        const char16_t unit = script[i];
        if (unit != '"' && unit != '\'') {
            if (unit > ' ') parts.Code += unit;
            continue;
        }
        const char16_t ends[] = {unit, '\n', '\r', 0}; // a comment may have a lone quote
        const size_t end = std::min(script.find_first_of(ends, i + 1), script.size());
        parts.Texts.emplace_back(script.substr(i + 1, end - i - 1));
        i = end;
    }
    return parts;
}

void AppendItems(std::vector<std::u16string>& items, std::u16string_view list)
{
    while (!list.empty()) {
        std::u16string_view item = list.substr(0, list.find(u','));
        list.remove_prefix(std::min(item.size() + 1, list.size()));
        while (item.starts_with(u' ')) item.remove_prefix(1);
        while (item.ends_with(u' ')) item.remove_suffix(1);
        items.emplace_back(item);
    }
}

// What forms have for nearly all their sums: AFSimple_Calculate("SUM", new Array ("net", "tax"));
struct TSimpleCalculation {
    std::u16string Operation;
    std::vector<std::u16string> Names;
};

std::optional<TSimpleCalculation> ReadSimpleCalculation(std::u16string_view script)
{
    auto [texts, code] = SplitScript(script);
    std::erase_if(code, [](char16_t unit) { return unit == ',' || unit == ';'; });
    const bool hasArray = code == u"AFSimple_Calculate(newArray())" || code == u"AFSimple_Calculate([])";
    const bool isEscaped = std::ranges::any_of(texts, [](auto& text) { return text.find(u'\\') != text.npos; });
    if ((!hasArray && code != u"AFSimple_Calculate()") || texts.size() < 2 || isEscaped) return std::nullopt;
    TSimpleCalculation calculation{texts.front(), {}};
    for (const std::u16string& text : std::span(texts).subspan(1)) {
        if (hasArray)
            calculation.Names.push_back(text);
        else
            AppendItems(calculation.Names, text);
    }
    return calculation;
}

CString WriteScript(const TSimpleCalculation& calculation)
{
    std::u16string script = u"AFSimple_Calculate(\"" + calculation.Operation + u"\", new Array (";
    for (const std::u16string& name : calculation.Names) {
        script += script.ends_with(u'(') ? u"\"" : u", \"";
        for (const char16_t unit : name) {
            if (unit == '"' || unit == '\\') script += u'\\';
            script += unit;
        }
        script += u'"';
    }
    return CString::FromPdf(CString(script + u"));").ShortestPdfBytes());
}

std::u16string FullName(const CPDFBaseField* field)
{
    std::u16string name;
    for (; field; field = field->Parent) {
        if (field->PartialName.IsEmpty()) continue;
        name = field->PartialName.UTF16() + (name.empty() ? u"" : u".") + name;
    }
    return name;
}

// Fields that have values, which groups and parts don't.
struct TByHandle {
    bool operator()(const CPDFBaseField* a, const CPDFBaseField* b) const { return a->Handle < b->Handle; }
};
using TFieldSet = std::set<CPDFBaseField*, TByHandle>;

bool HasValue(const CPDFBaseField& field)
{
    return field.IsUsed() && (field.Role == CPDFBaseField::TRole::Holder || field.Role == CPDFBaseField::TRole::Lone);
}

bool IsRenamed(const CPDFBaseField& field)
{
    return !field.NameInSource.IsEmpty();
}

// The imported files that a field comes from: several for one that their forms share, none for the host's.
std::set<int32_t> SourcesOf(const CPDFBaseField& field)
{
    std::set<int32_t> sources{field.Source};
    for (const CPDFBaseField* const kid : field.Kids) {
        if (kid->IsPart()) sources.insert(kid->Source);
    }
    sources.erase(0);
    return sources;
}

bool HasSeveralForms(const CPDFFields& fields)
{
    int32_t first = 0;
    bool hasHostFields = false; // from before
    for (const auto& field : fields.All()) {
        if (!field->IsUsed()) continue;
        if (field->Source == 0 && first == 0) hasHostFields = true;
        if (field->Source == 0) continue;
        if (hasHostFields || (first != 0 && field->Source != first)) return true;
        first = field->Source;
    }
    return false;
}

class CFormSeparator
{
public:
    explicit CFormSeparator(CPDFCore& core);

    void MendCalculations();
    void MendActions();

private:
    // What something leads to now, and what its form means by it.
    struct TTargets {
        TFieldSet Reached, Meant;

        bool AreRight() const { return Reached == Meant; }
    };
    using TNames = std::multimap<std::pair<const CPDFBaseField*, std::u16string>, CPDFBaseField*>; // by the parent

    bool IsForeign(const CPDFBaseField* field, int32_t source) const;
    TFieldSet OwnOf(TFieldSet fields, int32_t source) const;
    void AddBelow(CPDFBaseField& field, TFieldSet& fields);
    // By the names that fields have now, or had in a file.
    TFieldSet Find(std::u16string_view name, int32_t source = 0);
    TTargets TargetsOf(const std::u16string& name, int32_t source);
    TTargets TargetsOf(const TKeptValue& item, int32_t source);

    bool KeepsCalculation(const CPDFBaseField& field, CPDFJavaScriptAction& script);
    bool MendAction(IAction& action);

    CPDFCore& m_core;
    CPDFFields& m_fields;
    TFieldSet m_all;
    std::map<int32_t, int32_t> m_firstHandles; // by the sources
    TNames m_names, m_oldNames;
    size_t m_visited = 0;
};

CFormSeparator::CFormSeparator(CPDFCore& core) : m_core(core), m_fields(core.In<CPDFFields>())
{
    for (const auto& field : m_fields.All()) {
        if (!field->IsUsed() || field->PartialName.IsEmpty()) continue;
        m_names.insert({{field->Parent, field->PartialName.UTF16()}, field.get()});
        if (IsRenamed(*field)) m_oldNames.insert({{field->Parent, field->NameInSource.UTF16()}, field.get()});
        if (!HasValue(*field)) continue;
        m_all.insert(field.get());
        for (const int32_t source : SourcesOf(*field)) m_firstHandles.try_emplace(source, field->Handle);
    }
}

// What the host adds to a form belongs to it. Its fields that were there before are another form.
bool CFormSeparator::IsForeign(const CPDFBaseField* field, int32_t source) const
{
    const std::set<int32_t> sources = SourcesOf(*field);
    if (!sources.empty()) return !sources.contains(source);
    const auto first = m_firstHandles.find(source);
    return first == m_firstHandles.end() || field->Handle < first->second;
}

TFieldSet CFormSeparator::OwnOf(TFieldSet fields, int32_t source) const
{
    std::erase_if(fields, [&](const CPDFBaseField* field) { return IsForeign(field, source); });
    return fields;
}

void CFormSeparator::AddBelow(CPDFBaseField& field, TFieldSet& fields)
{
    for (CPDFBaseField* const below : field.Holder().Subtree()) {
        if (HasValue(*below)) fields.insert(below);
        ++m_visited;
    }
}

TFieldSet CFormSeparator::Find(std::u16string_view name, int32_t source)
{
    TFieldSet fields;
    if (name.empty()) return fields;
    const auto add = [&](const CPDFBaseField* parent, std::u16string_view part, std::vector<CPDFBaseField*>& found) {
        const std::pair key(parent, std::u16string(part));
        const auto [first, last] = m_names.equal_range(key);
        for (const auto& [known, field] : std::ranges::subrange(first, last)) {
            if (source == 0 || !IsRenamed(*field) || field->Source != source) found.push_back(field);
        }
        const auto [firstOld, lastOld] = m_oldNames.equal_range(key);
        for (const auto& [known, field] : std::ranges::subrange(firstOld, lastOld)) {
            if (field->Source == source) found.push_back(field);
        }
    };
    std::vector<CPDFBaseField*> parents{nullptr}, found;
    for (const auto part : std::views::split(name, u'.')) {
        found.clear();
        for (const CPDFBaseField* const parent : parents) add(parent, {part.begin(), part.end()}, found);
        parents = found;
    }
    if (found.empty()) add(nullptr, name, found); // some programs give a field its full name in place of a parent
    for (CPDFBaseField* const field : found) AddBelow(*field, fields);
    return source == 0 ? fields : OwnOf(std::move(fields), source);
}

// A name that the file itself has not is that of another part of the same form, which was split.
CFormSeparator::TTargets CFormSeparator::TargetsOf(const std::u16string& name, int32_t source)
{
    const auto& names = m_fields.Form().NamesInSources[source];
    TFieldSet reached = Find(name);
    return names.contains(name) ? TTargets{std::move(reached), Find(name, source)} : TTargets{reached, reached};
}

bool CFormSeparator::KeepsCalculation(const CPDFBaseField& field, CPDFJavaScriptAction& script)
{
    const std::u16string text = script.Script().UTF16();
    const int32_t source = script.Source;
    m_visited += text.size() / kLettersPerField;
    if (auto calculation = ReadSimpleCalculation(text)) {
        std::vector<std::u16string> names;
        for (const std::u16string& name : calculation->Names) {
            const TTargets targets = TargetsOf(name, source);
            if (targets.AreRight()) {
                names.push_back(name);
                continue;
            }
            if (targets.Meant.empty()) return false; // it stayed in its file with its page
            std::set<std::u16string> inputs;
            for (const CPDFBaseField* const input : targets.Meant) inputs.insert(FullName(input));
            names.insert(names.end(), inputs.begin(), inputs.end());
        }
        if (names == calculation->Names) return true;
        calculation->Names = std::move(names);
        script.SetScript(WriteScript(*calculation));
        script.Source = 0; // other fields may share it
        return true;
    }
    for (const CPDFBaseField* above = &field.Holder(); above; above = above->Parent) {
        if (above->Source == source && IsRenamed(*above)) return false;
    }
    return std::ranges::all_of(NamesInScript(text),
                               [&](const std::u16string& name) { return TargetsOf(name, source).AreRight(); });
}

void CFormSeparator::MendCalculations()
{
    const auto isCalculation = [](const TTrigger& trigger) { return trigger.Event == PDF_EVENT_CALCULATE; };
    for (const auto& field : m_fields.All()) {
        if (!field->IsUsed() || m_visited > kMostVisited) continue;
        auto* const script = dynamic_cast<CPDFJavaScriptAction*>(field->Actions.FindTriggerAction(PDF_EVENT_CALCULATE));
        if (script && script->Source != 0 && !KeepsCalculation(*field, *script))
            std::erase_if(field->Actions.Triggers, isCalculation);
    }
}

// Of what an action lists: a field, or its name.
CFormSeparator::TTargets CFormSeparator::TargetsOf(const TKeptValue& item, int32_t source)
{
    TFieldSet reached;
    if (auto* const field = dynamic_cast<CPDFBaseField*>(ObjectOf(item))) AddBelow(*field, reached);
    if (const auto* const name = std::get_if<TKeptString>(&item))
        return TargetsOf(CString::FromPdf(name->Data).UTF16(), source);
    return {reached, OwnOf(reached, source)};
}

// Answers false when none of the fields is here that an action works on.
bool CFormSeparator::MendAction(IAction& action)
{
    auto* const form = dynamic_cast<CPDFFormAction*>(&action);
    const std::string_view key = form ? "/Fields" : "/T";
    const TKeptValue* const targets = EditKeptValue(action, key);
    if (!targets && (!form || !form->Fields.empty())) return true;

    // One without a list works on all fields, and some on all that they don't list.
    const bool worksOnOthers = form && (!targets || (form->Flags & PDF_SUBMIT_EXCLUDE_FIELDS));
    TFieldSet others = worksOnOthers ? m_all : TFieldSet();
    m_visited += others.size();
    TKeptArray mended;
    bool isRight = true;
    const auto* const list = targets ? std::get_if<TKeptArray>(targets) : nullptr;
    for (const TKeptValue& item : list ? std::span(list->Items) : std::span(targets, targets ? 1 : 0)) {
        const TTargets targeted = TargetsOf(item, action.Source);
        for (CPDFBaseField* const field : targeted.Meant) others.erase(field);
        isRight &= targeted.AreRight();
        if (targeted.AreRight())
            mended.Items.push_back(item);
        else
            mended.Items.insert(mended.Items.end(), targeted.Meant.begin(), targeted.Meant.end());
    }
    if (worksOnOthers) {
        const TFieldSet own = OwnOf(others, action.Source);
        isRight &= own == others;
        mended.Items.assign(own.begin(), own.end());
    }
    if (isRight) return true;
    if (worksOnOthers) {
        form->RemoveEntry("/Flags");
        form->Flags &= ~PDF_SUBMIT_EXCLUDE_FIELDS;
    }
    const bool hasTargets = !mended.Items.empty();
    action.SetEntry(key, std::move(mended));
    return hasTargets;
}

void CFormSeparator::MendActions()
{
    std::unordered_set<const IAction*> emptied;
    auto& actions = m_core.In<CPDFActions>();
    for (const auto& action : actions.All()) {
        const int32_t type = action->Type();
        const bool hasTargets =
            type == PDF_ACTION_HIDE || type == PDF_ACTION_RESET_FORM || type == PDF_ACTION_SUBMIT_FORM;
        if (!hasTargets || action->Source == 0 || m_visited > kMostVisited) continue;
        if (!MendAction(*action)) emptied.insert(action.get());
    }
    if (!emptied.empty()) actions.Unlink([&](const IAction& action) { return emptied.contains(&action); });
}

} // namespace

std::vector<std::u16string> NamesInScript(std::u16string_view script)
{
    std::vector<std::u16string> names = SplitScript(script).Texts;
    for (size_t i = 0, count = names.size(); i < count; ++i) {
        if (const std::u16string text = names[i]; text.find(u',') != text.npos) AppendItems(names, text);
    }
    return names;
}

void KeepFormsApart(CPDFCore& core)
{
    if (!HasSeveralForms(core.In<CPDFFields>())) return;
    CFormSeparator separator(core);
    separator.MendCalculations();
    separator.MendActions();
}

} // namespace Corvane
