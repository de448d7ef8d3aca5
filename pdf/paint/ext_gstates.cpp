/*
 * Owns the extended graphics states and soft masks of the document and hands them out by index or
 * by reference. Create searches the states for equal settings before it adds one. CreateSoftMask
 * lets TurnedWithPage redraw the template if the open page is turned, then keeps the mask. Both
 * lists hold unique_ptr, so references to their objects stay valid while the lists grow.
 */
#include "pdf/paint/ext_gstates.h"

#include "pdf/color/color.h"
#include "pdf/content/drawing.h"
#include "pdf/ground/handles.h"
#include "pdf/pages/float_rect.h"
#include "pdf/pages/group.h"
#include "pdf/pages/templates.h"

#include <algorithm>

namespace Corvane {

using namespace DOCDRV;

CPDFExtGState& CPDFExtGStates::ExtGState(int32_t handle) const
{
    return *ItemAt(m_states, handle);
}

int32_t CPDFExtGStates::Create(const TExtGState& settings)
{
    // A soft mask lies where the coordinates were when it took effect, so its graphics state isn't shared.
    const auto isSame = [&](const auto& state) {
        return !settings.SoftMask && state->Settings == settings && !state->AsRead();
    };
    const auto found = std::ranges::find_if(m_states, isSame);
    // Taken before Add, which may move the list and make the iterator invalid. Without a match it
    // is the old size, the place of the new state: with 3 states, 3.
    const auto index = found - m_states.begin();
    if (found == m_states.end()) Add(settings);
    return static_cast<int32_t>(index);
}

// What a template is for a soft mask on the open page. Nothing places it there, so it has to turn with the page itself.
CPDFTemplate& CPDFExtGStates::TurnedWithPage(CPDFTemplate& templ) const
{
    auto& drawing = m_core.In<CPDFDrawing>();
    const CMatrix turn = drawing.State().PageTurn;
    if (!drawing.IsOpen() || turn == CMatrix()) return templ;
    CPDFTemplate& turned = m_core.In<CPDFTemplates>().Create(TransformRectBBox(templ.BBox, turn));
    turned.Group = templ.Group;
    drawing.DrawPlain(turned, [&](CPDFStack& stack) { stack.PlaceXObject(turn, templ); });
    return turned;
}

CPDFSoftMask& CPDFExtGStates::CreateSoftMask(CPDFTemplate& templ, bool isLuminosity, std::optional<uint32_t> backdrop)
{
    if (!templ.Group) throw CDrvException(Error::InvalidHandle);
    auto mask = std::make_unique<CPDFSoftMask>(TurnedWithPage(templ), isLuminosity);
    // The backdrop is ignored when the group has no colour space, as nothing would say how to
    // unpack it.
    if (backdrop && templ.Group->ColorSpace) {
        TPDFColor color(*templ.Group->ColorSpace);
        color.SetPacked(*backdrop);
        mask->Backdrop.assign(color.Components().begin(), color.Components().end());
    }
    m_softMasks.push_back(std::move(mask));
    return *m_softMasks.back();
}

CPDFSoftMask& CPDFExtGStates::SoftMask(const ISoftMask& handle) const
{
    // Compares addresses, so a handle from elsewhere isn't dereferenced before it is refused.
    for (const auto& mask : m_softMasks) {
        if (mask.get() == &handle) return *mask;
    }
    throw CDrvException(Error::InvalidHandle);
}

bool CPDFExtGStates::UsesTransparency() const
{
    return std::ranges::any_of(m_states, [](const auto& state) { return state->Settings.UsesTransparency(); });
}

void CPDFExtGStates::Free() noexcept
{
    // States hold plain pointers to the masks, so they go first.
    m_states.clear();
    m_softMasks.clear();
}

} // namespace Corvane
