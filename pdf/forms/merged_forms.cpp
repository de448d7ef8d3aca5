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
#include <unordered_map>
#include <unordered_set>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

// The work on all actions and scripts of a document is limited, as any number of them may list all fields.
constexpr size_t kMostVisited = 4'000'000;
constexpr size_t kLettersPerField = 64;    // which take time, too
constexpr size_t kLongestScript = 200'000; // in letters; a longer one is nobody's sum

struct TScriptParts {
    std::vector<std::u16string> Texts;
    std::vector<std::u16string> Beginnings; // those to which something is added
    std::u16string Code;                    // without blanks and texts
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
        const size_t next = script.find_first_not_of(u" \t", end + 1);
        if (next != script.npos && script[next] == '+') parts.Beginnings.push_back(parts.Texts.back());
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

// The texts in quotes, and the parts of those that are lists. Among them are the names of the fields that it works on.
std::vector<std::u16string> NamesInScript(std::u16string_view script)
{
    std::vector<std::u16string> names = SplitScript(script).Texts;
    for (size_t i = 0, count = names.size(); i < count; ++i) {
        if (const std::u16string text = names[i]; text.find(u',') != text.npos) AppendItems(names, text);
    }
    return names;
}

// What forms have for nearly all their sums: AFSimple_Calculate("SUM", new Array ("net", "tax"));
struct TSimpleCalculation {
    std::u16string Operation;
    std::vector<std::u16string> Names;
};

std::optional<TSimpleCalculation> ReadSimpleCalculation(std::u16string_view script)
{
    auto [texts, beginnings, code] = SplitScript(script);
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

// Empty for one that is too long.
std::u16string FullName(const CPDFBaseField* field)
{
    std::u16string name;
    for (; field; field = field->Parent) {
        if (field->PartialName.IsEmpty()) continue;
        if (name.size() + field->PartialName.Length() > kLongestFullName) return {};
        name = field->PartialName.UTF16() + (name.empty() ? u"" : u".") + name;
    }
    return name;
}

// Groups and parts have no values.
bool HasValue(const CPDFBaseField& field)
{
    return field.IsUsed() && (field.Role == CPDFBaseField::TRole::Holder || field.Role == CPDFBaseField::TRole::Lone);
}

struct TByHandle {
    bool operator()(const CPDFBaseField* a, const CPDFBaseField* b) const { return a->Handle < b->Handle; }
};
using TFieldSet = std::set<CPDFBaseField*, TByHandle>; // of those with values
using TNames = std::multimap<std::u16string, CPDFBaseField*>;

// What came of one file while it was open, or page by page.
struct TForm {
    std::set<int32_t> Pages;
    std::multimap<std::u16string, std::pair<size_t, CPDFBaseField*>> Names; // in the file, with the sources
    TFieldSet Fields;
    TNames OfHost; // of these, by their names here
    std::unordered_set<const CPDFBaseField*> Renamed;
    bool HasScripts = false;
    bool HasNewNames = false; // not only what the host has renamed
};

class CFormSeparator
{
public:
    explicit CFormSeparator(CPDFCore& core);

    // Whether there is anything to do.
    bool HasSeveralForms() const;
    void MendCalculations();
    void MendActions();

private:
    // What a form means by something, and whether that is what it leads to now.
    struct TTargets {
        TFieldSet Meant;
        bool AreRight = false;
    };

    void AddSource(const TFormSource& source);
    TForm& FormOf(const IAction& action) { return m_forms[m_formOf[static_cast<size_t>(action.Source - 1)]]; }
    template <class Names, class Visit>
    void ForEachNamed(const Names& names, const std::u16string& name, const Visit& visit);
    size_t CountReached(const std::u16string& name);
    TTargets TargetsOf(const std::u16string& name, const TForm& form);
    TTargets TargetsOf(const TKeptValue& item, const TForm& form);

    enum class TVerdict : uint8_t { Stays, StaysUnlessRenamed, Goes };
    TVerdict JudgeCalculation(CPDFJavaScriptAction& script);
    bool MendAction(IAction& action);

    CPDFCore& m_core;
    CPDFFields& m_fields;
    std::vector<TForm> m_forms;
    std::vector<size_t> m_formOf;                                  // each source
    std::map<std::vector<uint64_t>, std::vector<size_t>> m_ofFile; // the forms, by its fingerprint
    TNames m_names;                                                // here, of all fields with values
    TNames m_ofHost;                                               // of these, the host's on pages without a form
    std::unordered_map<std::u16string, size_t> m_reached;          // how many of them a name leads to
    std::unordered_map<const IAction*, TVerdict> m_verdicts;       // on scripts, which fields may share
    size_t m_count = 0, m_visited = 0;
};

// What the host adds to the page of a form belongs to it.
CFormSeparator::CFormSeparator(CPDFCore& core) : m_core(core), m_fields(core.In<CPDFFields>())
{
    std::unordered_multimap<const CPDFPage*, size_t> formsOnPage;
    for (const TFormSource& source : m_fields.Form().Sources) {
        AddSource(source);
        for (const auto& [number, page] : source.Pages) formsOnPage.emplace(page, m_formOf.back());
    }
    for (const auto& field : m_fields.All()) {
        if (!HasValue(*field)) continue;
        ++m_count;
        const std::u16string name = FullName(field.get());
        if (!name.empty()) m_names.emplace(name, field.get());
        if (field->IsImported) continue;
        bool isOfForm = false;
        for (const CPDFBaseField* const widget : field->Widgets()) {
            const auto [first, last] = formsOnPage.equal_range(widget->Page);
            isOfForm |= first != last;
            for (const auto& [page, form] : std::ranges::subrange(first, last)) {
                if (m_forms[form].Fields.insert(field.get()).second) m_forms[form].OfHost.emplace(name, field.get());
            }
        }
        if (!isOfForm) m_ofHost.emplace(name, field.get());
    }
}

// A file may be opened anew for each of its pages. Those of one form have different numbers, and a field that several
// of them brought counts once.
void CFormSeparator::AddSource(const TFormSource& source)
{
    auto& known = m_ofFile[source.File];
    const auto lacksPages = [&](size_t form) {
        return std::ranges::none_of(source.Pages, [&](auto& page) { return m_forms[form].Pages.contains(page.first); });
    };
    auto place = std::ranges::find_if(known, lacksPages);
    if (place == known.end()) {
        known.push_back(m_forms.size());
        m_forms.emplace_back();
        place = known.end() - 1;
    }
    TForm& form = m_forms[*place];
    m_formOf.push_back(*place);
    form.HasScripts |= source.HasScripts;
    form.HasNewNames |= source.HasNewNames;
    for (const auto& [number, page] : source.Pages) form.Pages.insert(number);
    for (const auto& [name, widget] : source.Fields) {
        CPDFBaseField& field = widget->Holder();
        if (!HasValue(field)) continue;
        form.Fields.insert(&field);
        if (FullName(&field) != name) form.Renamed.insert(&field);
        const auto other = form.Names.find(name);
        if (other == form.Names.end() || other->second.first == m_formOf.size())
            form.Names.emplace(name, std::pair(m_formOf.size(), &field));
    }
}

bool CFormSeparator::HasSeveralForms() const
{
    const auto hasFields = [](const TForm& form) { return !form.Fields.empty(); };
    return std::ranges::count_if(m_forms, hasFields) > 1 ||
           std::ranges::any_of(m_forms, [](const TForm& form) { return !form.Renamed.empty(); });
}

// Those with the name, and those in the group with that name.
template <class Names, class Visit>
void CFormSeparator::ForEachNamed(const Names& names, const std::u16string& name, const Visit& visit)
{
    const std::u16string group = name + u'.';
    const auto walk = [&](const std::u16string& first, const auto& isMeant) {
        for (auto entry = names.lower_bound(first); entry != names.end() && isMeant(entry->first); ++entry) {
            visit(*entry);
            ++m_visited;
        }
    };
    walk(name, [&](const std::u16string& other) { return other == name; });
    walk(group, [&](const std::u16string& other) { return other.starts_with(group); });
}

size_t CFormSeparator::CountReached(const std::u16string& name)
{
    const auto [known, isNew] = m_reached.try_emplace(name);
    if (isNew) ForEachNamed(m_names, name, [&](const auto&) { ++known->second; });
    return known->second;
}

// A name that the form has not is that of another part of it, which was split, of a page that stayed in its file, or of
// the host. While nothing of the form has another name, it leads where it did.
CFormSeparator::TTargets CFormSeparator::TargetsOf(const std::u16string& name, const TForm& form)
{
    TTargets targets;
    ForEachNamed(form.Names, name, [&](const auto& named) { targets.Meant.insert(named.second.second); });
    for (const TNames* const ofHost : {&form.OfHost, &std::as_const(m_ofHost)}) {
        ForEachNamed(*ofHost, name, [&](const auto& named) {
            if (!form.Names.contains(named.first)) targets.Meant.insert(named.second);
        });
    }
    const auto isReached = [&](const CPDFBaseField* field) {
        const std::u16string full = FullName(field);
        return full == name || full.starts_with(name + u'.');
    };
    targets.AreRight = (targets.Meant.empty() && form.Renamed.empty()) ||
                       (targets.Meant.size() == CountReached(name) && std::ranges::all_of(targets.Meant, isReached));
    return targets;
}

// Of what an action lists: a name, a field, or a group, which forms may share.
CFormSeparator::TTargets CFormSeparator::TargetsOf(const TKeptValue& item, const TForm& form)
{
    if (const auto* const name = std::get_if<TKeptString>(&item))
        return TargetsOf(CString::FromPdf(name->Data).UTF16(), form);
    auto* const field = dynamic_cast<CPDFBaseField*>(ObjectOf(item));
    if (!field) return {{}, true};
    if (!field->IsGroup()) return {{&field->Holder()}, true};
    const std::u16string group = FullName(field) + u'.';
    TTargets targets;
    std::ranges::copy_if(form.Fields, std::inserter(targets.Meant, targets.Meant.end()),
                         [&](const CPDFBaseField* below) { return FullName(below).starts_with(group); });
    m_visited += form.Fields.size();
    targets.AreRight = targets.Meant.size() == CountReached(FullName(field));
    return targets;
}

CFormSeparator::TVerdict CFormSeparator::JudgeCalculation(CPDFJavaScriptAction& script)
{
    using enum TVerdict;
    if (m_visited > kMostVisited) return Goes;
    m_visited += script.Script().Length() / kLettersPerField;
    if (script.Script().Length() > kLongestScript) return Goes;
    const std::u16string text = script.Script().UTF16();
    const TForm& form = FormOf(script);
    if (auto calculation = ReadSimpleCalculation(text)) {
        std::vector<std::u16string> names;
        for (const std::u16string& name : calculation->Names) {
            const TTargets targets = TargetsOf(name, form);
            // It may have stayed in its file with its page.
            if (m_visited > kMostVisited || (!targets.AreRight && targets.Meant.empty())) return Goes;
            if (targets.AreRight) {
                names.push_back(name);
                continue;
            }
            for (const CPDFBaseField* const field : targets.Meant) {
                names.push_back(FullName(field));
                m_visited += 1 + names.back().size() / kLettersPerField;
            }
        }
        if (names == calculation->Names) return Stays;
        calculation->Names = std::move(names);
        script.SetScript(WriteScript(*calculation));
        return Stays;
    }

    if (!form.HasScripts && !ReadsFields(script.Script())) return Stays;
    for (const std::u16string& name : NamesInScript(text)) {
        if (m_visited > kMostVisited || !TargetsOf(name, form).AreRight) return Goes;
    }
    for (const std::u16string& beginning : SplitScript(text).Beginnings) {
        for (auto entry = form.Names.lower_bound(beginning); entry != form.Names.end(); ++entry) {
            if (beginning.empty() || !entry->first.starts_with(beginning) || ++m_visited > kMostVisited) break;
            if (form.Renamed.contains(entry->second.second)) return Goes;
        }
    }
    return StaysUnlessRenamed;
}

void CFormSeparator::MendCalculations()
{
    for (const auto& field : m_fields.All()) {
        if (!field->IsUsed() || !field->Actions.FindTriggerAction(PDF_EVENT_CALCULATE)) continue;
        for (const auto [event, action] : field->Actions.List()) {
            auto* const script = dynamic_cast<CPDFJavaScriptAction*>(action);
            if (event != PDF_EVENT_CALCULATE || !script || script->Source == 0) continue;
            const TForm& form = FormOf(*script);
            const bool isRenamed = form.HasNewNames && form.Renamed.contains(&field->Holder());
            const auto [verdict, isNew] = m_verdicts.try_emplace(script);
            if (isNew) verdict->second = JudgeCalculation(*script);
            const bool stays = isRenamed ? verdict->second == TVerdict::Stays : verdict->second != TVerdict::Goes;
            if (!stays) field->Actions.Remove(*script);
        }
    }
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
    TFieldSet others = worksOnOthers ? FormOf(action).Fields : TFieldSet();
    m_visited += others.size();
    bool isRight = !worksOnOthers || others.size() == m_count;
    TKeptArray mended;
    const auto* const list = targets ? std::get_if<TKeptArray>(targets) : nullptr;
    for (const TKeptValue& item : list ? std::span(list->Items) : std::span(targets, targets ? 1 : 0)) {
        const TTargets targeted = TargetsOf(item, FormOf(action));
        if (m_visited > kMostVisited) return false;
        for (CPDFBaseField* const field : targeted.Meant) others.erase(field);
        isRight &= targeted.AreRight;
        if (targeted.AreRight) {
            mended.Items.push_back(item);
            continue;
        }
        for (CPDFBaseField* const field : targeted.Meant) {
            // What is hidden is named, or it's an annotation, which a field with several is not.
            if (form)
                mended.Items.emplace_back(field);
            else
                mended.Items.emplace_back(TKeptString{CString(FullName(field)).ShortestPdfBytes()});
        }
    }
    if (isRight) return true;
    if (worksOnOthers) {
        // A list sends also what is never sent otherwise.
        if (form->Type() == PDF_ACTION_SUBMIT_FORM)
            std::erase_if(others, [](auto* field) { return field->GetEffectiveFlags() & PDF_FIELD_FLAG_NO_EXPORT; });
        mended.Items.assign(others.begin(), others.end());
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
        if (!hasTargets || action->Source == 0) continue;
        if (m_visited > kMostVisited || !MendAction(*action)) emptied.insert(action.get());
    }
    if (m_visited > kMostVisited) m_core.ErrorLog.Add("pdf_forms", "Too many fields to keep merged forms apart!");
    if (!emptied.empty()) actions.Unlink([&](const IAction& action) { return emptied.contains(&action); });
}

} // namespace

std::optional<std::vector<std::u16string>> NamesInSum(const CString& script)
{
    auto sum = script.Length() <= kLongestScript ? ReadSimpleCalculation(script.UTF16()) : std::nullopt;
    return sum ? std::optional(std::move(sum->Names)) : std::nullopt;
}

bool ReadsFields(const CString& script)
{
    return script.UTF16().find(u"getField") != std::u16string::npos;
}

void KeepFormsApart(CPDFCore& core)
{
    const auto& sources = core.In<CPDFFields>().Form().Sources;
    if (sources.empty() || (sources.size() == 1 && !sources.front().HasNewNames)) return;
    CFormSeparator separator(core);
    if (!separator.HasSeveralForms()) return;
    separator.MendCalculations();
    separator.MendActions();
}

} // namespace Corvane
