#pragma once

#include "core/base/saturate.h"

#include <cstdint>

namespace DOCDRV {

// PNG and BMP files count pixels by the metre.
inline constexpr double kInchesPerMeter = 39.37008;

inline uint32_t ToPerInch(double perMeter)
{
    return SaturateRound<uint32_t>(perMeter / kInchesPerMeter);
}

inline uint32_t ToPerMeter(double perInch)
{
    return static_cast<uint32_t>(SaturateRound<int32_t>(perInch * kInchesPerMeter));
}

} // namespace DOCDRV
