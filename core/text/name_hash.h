#pragma once

#include "core/text/text_compare.h"
#include "core/text/text_view.h"

#include <array>
#include <cstdint>

namespace DOCDRV {

// The keys by which fonts and resources are found by name: the CRC-32 of the name as big-endian 16-bit units, so
// that its 8-bit and its UTF-16 form have the same key. To give two names one key, pass the key of the first one
// to the second call.
uint32_t CRC32Name(TextView name, TextMatch match = TextMatch::Exact, uint32_t previous = 0);

// The keys of a name for every way to match it, in the order of TextMatch.
using TNameKeys = std::array<uint32_t, 4>;
TNameKeys CRC32NameKeys(TextView name);

} // namespace DOCDRV
