#pragma once

#include "core/base/bytes.h"
#include "icc/open_profiles.h"
#include "pdf/color/color.h"
#include "pdf/color/color_context.h"
#include "pdf/color/function.h"
#include "pdf/color/icc_profile_stream.h"
#include "pdf/ground/core.h"

#include <array>
#include <concepts>
#include <cstdint>
#include <memory>
#include <span>
#include <utility>
#include <vector>

namespace Corvane {

class CLabColorSpace;

// The colour spaces of the document with what they need: functions, profiles and the management of colours. The host
// knows each by its place in their list.
class CPDFColors : public CPDFArea
{
public:
    // How the host names a colour space. The device ones need no handle.
    struct TSpaceName {
        int32_t Type = 0;
        int32_t Handle = -1;
    };

    using TPageDefaults = std::array<IPDFColorSpace*, 3>;

    explicit CPDFColors(CPDFCore& core) : CPDFArea(core), m_context(core.ErrorLog) {}

    CColorContext& Context() { return m_context; }
    CDeviceColorSpace& Device(DOCDRV::ColorModel model) { return m_context.Device(model); }
    int32_t Count() const { return static_cast<int32_t>(m_spaces.size()); }
    IPDFColorSpace& Space(int32_t handle) const;
    // Fails with that code when the handle belongs to a colour space of another type.
    IPDFColorSpace& Space(TSpaceName name, int32_t failure);
    // That of a colour, also when it's a device colour without an object.
    IPDFColorSpace& SpaceOf(const TPDFColor& color)
    {
        return color.Space() ? *color.Space() : Device(static_cast<DOCDRV::ColorModel>(color.Type()));
    }

    // Takes a colour space, a function or a profile that the document is to own.
    template <class Object>
    Object& Add(std::unique_ptr<Object> object)
    {
        Object& added = *object;
        if constexpr (std::derived_from<Object, IPDFColorSpace>)
            m_spaces.push_back(std::move(object));
        else if constexpr (std::derived_from<Object, IPDFFunction>)
            m_functions.push_back(std::move(object));
        else
            m_profiles.push_back(std::move(object));
        return added;
    }

    // These answer the handle of the colour space. The numbers are those of its dictionary; what may be missing is
    // null.
    int32_t CreateCIE(int32_t type, const float* white, const float* black, const float* gammaOrRange,
                      const float* matrix);
    int32_t CreateIndexed(TSpaceName base, const uint8_t* colors, int32_t count);
    // A profile that the document has already isn't added again.
    int32_t CreateICCBased(std::span<const uint8_t> profile);
    // Gives an ICC-based colour space another profile for the same kind of colours.
    void ReplaceProfile(int32_t handle, DOCDRV::Bytes profile);

    // Switches colour management on. When that fails it's off.
    void InitColorManagement(const DOCDRV::CLR::TProfilePaths& profiles, DOCDRV::ColorModel device, int32_t flags);
    void EndColorManagement();
    // To be called before the colours of a page are converted: with the profile of the document's first output intent
    // and the colour spaces that the page puts in place of the device ones, by their model. Each may be null.
    void BeginPage(const CICCProfStream* outputIntent, const TPageDefaults& defaults);

    void Free() noexcept override;

private:
    CLabColorSpace& Lab();
    void RequireUsable(const DOCDRV::CLR::TICCProfileInfo& profile) const;

    CColorContext m_context;
    std::vector<std::unique_ptr<IPDFFunction>> m_functions;
    std::vector<std::unique_ptr<CICCProfStream>> m_profiles;
    std::vector<std::unique_ptr<IPDFColorSpace>> m_spaces;
    CLabColorSpace* m_lab = nullptr; // the alternate of profiles with Lab colours
    const CICCProfStream* m_outputIntent = nullptr;
    TPageDefaults m_pageDefaults{};
};

} // namespace Corvane
