#pragma once

#include "core/base/bytes.h"

#include <cstddef>
#include <span>

namespace DOCDRV {

// Undoes LZWDecode; damaged or truncated data yields its readable beginning. With earlyChange, the value
// of /EarlyChange, codes grow by a bit one code before they have to. A library built without
// CORVANE_LZW throws Error::LZWDisabled.
Bytes LZWDecode(std::span<const uint8_t> encoded, bool earlyChange = true, size_t* consumed = nullptr);

} // namespace DOCDRV
