#pragma once

#include "pdf/ground/core.h"
#include "pdf/paint/ext_gstate.h"
#include "pdf/paint/soft_mask.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace Corvane {

// The extended graphics states of the document, known by their handles, and its soft masks.
class CPDFExtGStates : public CPDFArea
{
public:
    explicit CPDFExtGStates(CPDFCore& core) : CPDFArea(core) {}

    CPDFExtGState& ExtGState(int32_t handle) const;
    // Answers the handle of one with these settings, which may be there already.
    int32_t Create(const TExtGState& settings);
    CPDFExtGState& Add(TExtGState settings)
    {
        return *m_states.emplace_back(std::make_unique<CPDFExtGState>(std::move(settings)));
    }

    // Makes a soft mask of a template with a transparency group. The backdrop is a packed colour in the group's colour
    // space.
    CPDFSoftMask& CreateSoftMask(CPDFTemplate& templ, bool isLuminosity, std::optional<uint32_t> backdrop);
    CPDFSoftMask& SoftMask(const ISoftMask& handle) const;

    bool UsesTransparency() const override;
    void Free() noexcept override;

private:
    CPDFTemplate& TurnedWithPage(CPDFTemplate& templ) const;

    std::vector<std::unique_ptr<CPDFExtGState>> m_states;
    std::vector<std::unique_ptr<CPDFSoftMask>> m_softMasks;
};

} // namespace Corvane
