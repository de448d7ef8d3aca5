/*
 * Decides whether content is shown, and writes the dictionaries that say so. The free IsVisible
 * hands the question to the object: a layer answers with its flag, a membership dictionary with
 * its expression or, without one, with its rule over the flags of its groups. The evaluator reads
 * the same flags while it descends through kept arrays and objects.
 */
#include "pdf/layers/optional_content.h"

#include "core/objects/unknown_obj.h"
#include "pdf/writer/write_references.h"

#include <algorithm>
#include <iterator>
#include <optional>
#include <span>
#include <string_view>

namespace Corvane {

using namespace DOCDRV;

namespace {

// Evaluates a visibility expression of a file, whose parts may be shared or lead back to themselves. What makes no
// sense has no value and is passed over.
class CExpression
{
public:
    std::optional<bool> ValueOf(const TKeptValue& value, int depth = 0)
    {
        // The depth ends loops; the step count, shared by the whole evaluation, ends heavy
        // sharing. Arrays that name the next one twice, 30 levels down, would otherwise take about
        // 2^30 visits.
        if (depth > kMostDepth || --m_steps < 0) return std::nullopt;
        if (const auto* const array = std::get_if<TKeptArray>(&value)) return Apply(array->Items, depth + 1);
        const CBaseObject* const object = ObjectOf(value);
        if (const auto* const group = dynamic_cast<const CPDFOCGroup*>(object)) return group->IsOn;
        if (const auto* const part = dynamic_cast<const CUnknownObj*>(object)) return ValueOf(part->Value, depth + 1);
        return std::nullopt;
    }

private:
    static constexpr int kMostDepth = 100;

    std::optional<bool> Apply(std::span<const TKeptValue> items, int depth)
    {
        const auto* const name = items.empty() ? nullptr : std::get_if<TKeptName>(&items.front());
        if (!name) return std::nullopt;
        bool hasOn = false, hasOff = false;
        for (const TKeptValue& operand : items.subspan(1)) {
            if (m_steps < 0) break;
            const auto isOn = ValueOf(operand, depth);
            if (!isOn) continue;
            // Takes the first operand that has a value and ignores the rest.
            if (name->Text == "/Not") return !*isOn;
            (*isOn ? hasOn : hasOff) = true;
        }
        // Operands without a value count for neither side. If none has one, /And is true and /Or
        // is false.
        if (name->Text == "/And") return !hasOff;
        if (name->Text == "/Or") return hasOn;
        return std::nullopt;
    }

    int m_steps = 100'000;
};

} // namespace

void CPDFOptionalContent::Use()
{
    SetUsed();
    ForEachChild([](CBaseObject& child) { child.SetUsed(); });
}

void CPDFOCGroup::Write(CPDFWriter& writer)
{
    writer.BeginDictionary(*this);
    // A layer must have a /Name, so one with neither a title nor a kept name gets an empty one.
    writer.Out().Write(Title.IsEmpty() && !FindEntry("/Name") ? "/Type/OCG/Name()" : "/Type/OCG");
    writer.WriteText("/Name", Title, *this);
    // Readers assume /View when there is no intent, so that one alone isn't written.
    if (Intent & PDF_LAYER_INTENT_DESIGN)
        writer.Out().Write(Intent & PDF_LAYER_INTENT_VIEW ? "/Intent[/Design/View]" : "/Intent/Design");
    writer.EndDictionary(*this);
}

bool CPDFOCMD::IsVisible() const
{
    // An expression outranks Groups and Rule even when it has no value; the content is shown then.
    if (const TKeptValue* const expression = FindEntry("/VE")) return CExpression().ValueOf(*expression).value_or(true);
    if (Groups.empty()) return true;
    // With one group on and one off, both "any" rules hold and both "all" rules fail.
    switch (Rule) {
    case PDF_LAYER_RULE_ALL_OFF: return std::ranges::none_of(Groups, &CPDFOCGroup::IsOn);
    case PDF_LAYER_RULE_ALL_ON: return std::ranges::all_of(Groups, &CPDFOCGroup::IsOn);
    case PDF_LAYER_RULE_ANY_OFF: return !std::ranges::all_of(Groups, &CPDFOCGroup::IsOn);
    default: return std::ranges::any_of(Groups, &CPDFOCGroup::IsOn);
    }
}

void CPDFOCMD::ForEachChild(const Visitor& visit) const
{
    for (CPDFOCGroup* const group : Groups) visit(*group);
    VisitKeptObjects(visit);
}

void CPDFOCMD::Write(CPDFWriter& writer)
{
    writer.BeginDictionary(*this);
    writer.Out().Write("/Type/OCMD");
    // Without /P readers assume /AnyOn, which matches the default case of IsVisible.
    if (Rule >= 0 && Rule < std::ssize(kRules)) writer.Out().Printf("/P%s", kRules[Rule]);
    WriteReferences(writer.Out(), "/OCGs", Groups);
    writer.EndDictionary(*this);
}

bool IsVisible(const CBaseObject* optionalContent)
{
    const auto* const content = dynamic_cast<const CPDFOptionalContent*>(optionalContent);
    return !content || content->IsVisible();
}

const CBaseObject* LayerOf(const CBaseObject& object)
{
    const auto* const layer = object.FindEntry("/OC");
    return layer ? ObjectOf(*layer) : nullptr;
}

} // namespace Corvane
