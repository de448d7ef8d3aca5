#pragma once

#include <cstdint>

namespace DOCDRV {

// Readers take no higher number for an object, so a file has no more of them.
inline constexpr int32_t kMaxObjectNumber = 0x7FFFFF;

// The numbers by which a PDF file refers to one of its objects; number 0 refers to none.
struct TObjectRef {
    int32_t Number = 0;
    int32_t Generation = 0;

    friend bool operator==(const TObjectRef&, const TObjectRef&) = default;
};

} // namespace DOCDRV
