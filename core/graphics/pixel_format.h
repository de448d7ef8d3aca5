#pragma once

#include "core/graphics/packed_color.h"

#include <cstddef>
#include <cstdint>
#include <iterator>

namespace DOCDRV {

// How pixels lie in memory, numbered as the interface passes it. A set bit is white.
enum class TPixelFormat : int32_t { Bilevel, Gray, RGB, BGR, RGBA, BGRA, ARGB, ABGR, GrayAlpha, CMYK = -1 };

// What is known of a format in which pages are rendered. Nothing is rendered in CMYK.
struct TRenderedFormat {
    uint32_t BitsPerPixel;
    ColorModel Model;
    bool HasAlpha;
    bool IsForHosts; // may be that of a host's bitmap
};

// By the number of the format.
inline constexpr TRenderedFormat kRenderedFormats[] = {
    {1, ColorModel::Gray, false, true}, // Bilevel
    {8, ColorModel::Gray, false, true}, // Gray
    {24, ColorModel::RGB, false, true}, // RGB
    {24, ColorModel::RGB, false, true}, // BGR
    {32, ColorModel::RGB, true, true},  // RGBA
    {32, ColorModel::RGB, true, true},  // BGRA
    {32, ColorModel::RGB, true, true},  // ARGB
    {32, ColorModel::RGB, true, true},  // ABGR
    {16, ColorModel::Gray, true, false} // GrayAlpha
};

// Null for a number that the interface doesn't know.
constexpr const TRenderedFormat* FindRenderedFormat(int32_t number)
{
    return number >= 0 && static_cast<size_t>(number) < std::size(kRenderedFormats) ? &kRenderedFormats[number]
                                                                                    : nullptr;
}

} // namespace DOCDRV
