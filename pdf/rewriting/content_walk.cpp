/*
 * Works through a stack of places with content, each with its resources and the state that it
 * begins with. BeginPage puts the page on top of the appearances of its annotations; NextContent
 * takes places off until one is due, and Read then goes through its operators. For each operator
 * Read finds the resource, brings the state up to date, lets Follow push the content behind the
 * resource and calls the visitor last. What was followed and seen is remembered beyond a page, so
 * later pages skip it.
 */
#include "pdf/rewriting/content_walk.h"

#include "font/font.h"
#include "pdf/color/colors.h"
#include "pdf/interpreter/content_objects.h"
#include "pdf/pages/page.h"
#include "pdf/paint/ext_gstate.h"
#include "pdf/paint/state_names.h"
#include "pdf/rewriting/document_content.h"
#include "pdf/rewriting/resource_names.h"

namespace Corvane {

using namespace DOCDRV;

void CContentWalk::BeginPage(CPDFPage& page)
{
    for (CPDFTemplate* const appearance : AppearancesOf(m_core, page)) Add(*appearance, page.Resources, FirstState());
    Add(page, {}, FirstState());
}

CContentWalk::TState CContentWalk::FirstState() const
{
    IPDFColorSpace& gray = m_core.In<CPDFColors>().Device(ColorModel::Gray);
    return {&gray, &gray};
}

void CContentWalk::Add(const CContentOwner& owner, const CResourceList& around, TState state)
{
    state.InheritsFont = true;
    m_pending.push_back({owner, owner.ResourcesWithin(around), state});
}

bool CContentWalk::NextContent()
{
    do {
        m_current.reset();
        if (m_pending.empty()) return false;
        m_current = std::move(m_pending.back());
        m_pending.pop_back();
    } while (!IsDue(*m_current));
    return true;
}

bool CContentWalk::IsDue(const TPlace& place)
{
    // The glyphs of a font come all at once, and Follow sees to it that they don't come again.
    const CPDFTemplate* const object = place.Owner.Template();
    // Decided here and not in Add, because whether a form passes its font on is known only once it
    // has been read. A form pushed with the fonts A and B before its first reading still comes
    // twice if it shows text in the inherited font and FollowsFonts is set.
    return !object || m_seen.insert(object).second || (m_options.FollowsFonts && m_passingFontOn.contains(object));
}

bool CContentWalk::Read(std::span<const uint8_t> content, const std::function<void(const TOperation&)>& visit)
{
    // A save without its restore mustn't reach into the next content.
    m_saved.clear();
    COperatorReader reader(content, Resources());
    while (const TOperation* const operation = reader.Next()) {
        const auto name = ResourceNameOf(*operation, Resources());
        m_named = name ? Resources().Find(name->Kind, name->Name) : nullptr;
        if (operation->HasItsOperands) Execute(*operation);
        if (m_named) Follow(*m_named);
        visit(*operation);
    }
    return !reader.HasOperandsLeft();
}

void CContentWalk::Execute(const TOperation& operation)
{
    using enum TOperator;
    TState& state = m_current->State;
    auto& colors = m_core.In<CPDFColors>();
    const auto name = [&] { return operation.Operands[0].Text; };
    const auto setFont = [&](IFont* font) {
        state.Font = font;
        state.InheritsFont = false;
    };
    if (state.InheritsFont && (operation.Operator == XObject || !ShownItems(operation).empty()))
        m_passingFontOn.insert(&Owner().Object());

    switch (operation.Operator) {
    case Save: return m_saved.push_back(state);
    case Restore:
        if (m_saved.empty()) return;
        state = m_saved.back();
        return m_saved.pop_back();
    case Intent: state.Intent = IntentNamed(name()).value_or(state.Intent); return;
    case ExtGState:
        if (const auto* const object = dynamic_cast<const CPDFExtGState*>(m_named)) {
            state.Intent = object->Settings.Intent.value_or(state.Intent);
            if (object->Settings.Font) setFont(object->Settings.Font);
        }
        return;
    // Even a font that wasn't found ends the inheritance, so text behind it no longer counts as
    // shown in the surrounding font.
    case Font: return setFont(dynamic_cast<IFont*>(m_named));
    case StrokeSpace: state.StrokeSpace = FindColorSpace(name(), colors, Resources()); return;
    case FillSpace: state.FillSpace = FindColorSpace(name(), colors, Resources()); return;
    case StrokeGray: state.StrokeSpace = &colors.Device(ColorModel::Gray); return;
    case FillGray: state.FillSpace = &colors.Device(ColorModel::Gray); return;
    case StrokeRGB: state.StrokeSpace = &colors.Device(ColorModel::RGB); return;
    case FillRGB: state.FillSpace = &colors.Device(ColorModel::RGB); return;
    case StrokeCMYK: state.StrokeSpace = &colors.Device(ColorModel::CMYK); return;
    case FillCMYK: state.FillSpace = &colors.Device(ColorModel::CMYK); return;
    default: return;
    }
}

void CContentWalk::Follow(CBaseResource& resource)
{
    const bool isForm = resource.Kind() == TResourceKind::Template;
    // A form is entered anew for each font in force where it's drawn, since its text may depend on
    // it. Other resources are entered once, under null.
    if (!m_followed.emplace(&resource, isForm ? State().Font : nullptr).second) return;
    const std::vector<CContentOwner> owners = ContentOf(resource, m_options.WithSoftMasks);
    // A font may be set by its name and by graphics states.
    const bool hasNewGlyphs =
        !owners.empty() && !owners.front().Template() && m_seen.insert(&owners.front().Object()).second;
    for (const CContentOwner& owner : owners) {
        if (owner.Template() || hasNewGlyphs) Add(owner, Resources(), isForm ? State() : FirstState());
    }
}

std::span<const TOperand> ShownItems(const TOperation& operation)
{
    // Comes first because last(1) and Operands[0] need operands. ShowSpacedNextLine has two
    // numbers ahead of its string: of 2 1 (A) just (A) is returned.
    if (!operation.HasItsOperands) return {};
    switch (operation.Operator) {
    case TOperator::ShowText:
    case TOperator::ShowNextLine:
    case TOperator::ShowSpacedNextLine: return operation.Operands.last(1);
    case TOperator::ShowTexts: return operation.Items(operation.Operands[0]);
    default: return {};
    }
}

} // namespace Corvane
