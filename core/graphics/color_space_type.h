#pragma once

#include <cstdint>

namespace DOCDRV {

// The colour spaces of PDF, numbered as the interface passes them.
enum class TColorSpaceType : int32_t {
    RGB,
    CMYK,
    Gray,
    CalGray,
    CalRGB,
    Lab,
    ICCBased,
    Pattern,
    Indexed,
    Separation,
    DeviceN,
    NChannel, // a DeviceN space of that subtype
};

} // namespace DOCDRV
