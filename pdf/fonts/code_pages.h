#pragma once

#include <corvane.h>
#include <cstdint>

namespace Corvane {

// Code pages that the host doesn't choose but fonts can have.
inline constexpr int32_t kStandardEncoding = 63;
inline constexpr int32_t kPDFDocEncoding = 66;

} // namespace Corvane
