#pragma once

#include <cstdint>

namespace DOCDRV {

// How a colour blends with what lies below it, numbered as the interface passes them.
enum class TBlendMode : int32_t {
    Normal = 1,
    Color,
    ColorBurn,
    ColorDodge,
    Darken,
    Difference,
    Exclusion,
    HardLight,
    Hue,
    Lighten,
    Luminosity,
    Multiply,
    Overlay,
    Saturation,
    Screen,
    SoftLight,
};

} // namespace DOCDRV
