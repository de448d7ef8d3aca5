#pragma once

#include "core/base/bytes.h"
#include "core/graphics/color_space_type.h"

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <utility>

namespace DOCDRV::CLR {

class CColorProfile;
using TProfilePtr = std::shared_ptr<const CColorProfile>;

// An ICC profile as Little CMS uses it: the colours of a device, or what a calibrated colour space says of its own.
class CColorProfile
{
public:
    using TColor = std::array<float, 3>; // X, Y and Z

    // Null when Little CMS can't use the data.
    static TProfilePtr Open(std::span<const uint8_t> data);

    static TProfilePtr SRGB();
    // These are null when the numbers make no sense.
    static TProfilePtr Gray(const TColor& white, float gamma);
    static TProfilePtr RGB(const TColor& white, const std::array<float, 3>& gamma,
                           const std::array<TColor, 3>& primaries);
    static TProfilePtr Lab(const TColor& white);

    struct TClose {
        void operator()(void* handle) const;
    };
    using THandle = std::unique_ptr<void, TClose>; // a cmsHPROFILE

    explicit CColorProfile(THandle handle) : m_handle(std::move(handle)) {}

    // Of the device's colours: gray, RGB, CMYK or Lab. Nothing for any others, which have no use here.
    std::optional<TColorSpaceType> ColorSpace() const;
    // The lightness of the darkest colour that the device can show, from 0 to 100.
    double BlackLightness() const;
    // The profile as a file.
    Bytes Save() const;

    void* Handle() const { return m_handle.get(); }

private:
    THandle m_handle;
};

} // namespace DOCDRV::CLR
