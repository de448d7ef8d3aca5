#pragma once

#include "core/errors/error.h"
#include "pdf/color/icc_profile_stream.h"

#include <cmath>
#include <cstddef>
#include <cstdint>
#include <string_view>

// How far the parts of PDF/A let a file go.
namespace Corvane {

inline constexpr size_t kMostSavedStatesInPDFA = 28;

// For a name with its "/".
constexpr bool IsTooLong(std::string_view name)
{
    return name.size() > 1 + 127;
}

inline bool IsTooLarge(double number, int32_t part)
{
    if (number == std::floor(number)) return number < INT32_MIN || number > INT32_MAX;
    return part == 1 && std::fabs(number) > INT16_MAX;
}

constexpr size_t LongestString(int32_t part)
{
    return part == 1 ? UINT16_MAX : INT16_MAX;
}

constexpr size_t MostItems(int32_t part)
{
    return part == 1 ? 8191 : SIZE_MAX;
}

constexpr size_t MostEntries(int32_t part)
{
    return part == 1 ? 4095 : SIZE_MAX;
}

// The code of what rules a profile out, or 0.
inline int32_t FaultOfProfile(const CICCProfStream& profile, int32_t part)
{
    if (!profile.Open()) return DOCDRV::Error::InvalidOrDamagedICCProfile;
    if (!DOCDRV::CLR::HasSupportedICCClass(profile.Stream.Decoded())) return DOCDRV::Error::UnsupportedICCDeviceClass;
    return profile.Info().MajorVersion > (part == 1 ? 2 : 4) ? DOCDRV::Error::UnsupportedICCProfileVersion : 0;
}

} // namespace Corvane
