#pragma once

#include <cstdint>

namespace DOCDRV {

// The numbers by which a PDF file refers to one of its objects; number 0 refers to none.
struct TObjectRef {
    int32_t Number = 0;
    int32_t Generation = 0;

    friend bool operator==(const TObjectRef&, const TObjectRef&) = default;
};

} // namespace DOCDRV
