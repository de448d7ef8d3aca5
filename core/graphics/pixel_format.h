#pragma once

#include <cstdint>

namespace DOCDRV {

// How pixels lie in memory, numbered as the interface passes it. A set bit is white.
enum class TPixelFormat : int32_t { Bilevel, Gray, RGB, BGR, RGBA, BGRA, ARGB, ABGR, GrayAlpha, CMYK = -1 };

} // namespace DOCDRV
