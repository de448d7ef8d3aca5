#pragma once

#include "core/graphics/packed_color.h"
#include "icc/color_management.h"

#include <array>
#include <optional>
#include <string>

namespace DOCDRV::CLR {

// The files of a TProfileSet, as far as there are any.
struct TProfilePaths {
    std::optional<std::string> Device;
    std::array<std::optional<std::string>, 3> Sources; // by their model
    std::optional<std::string> Proof;
};

// Opens the profiles and completes them with built-in ones: sRGB or a gray with a gamma of 2.2 for a device of that
// model without a profile, and the same gray for gray colours. Throws when one can't be used for its purpose.
TProfileSet OpenProfiles(const TProfilePaths& paths, ColorModel device);

} // namespace DOCDRV::CLR
