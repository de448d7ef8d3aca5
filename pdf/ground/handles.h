#pragma once

#include "core/errors/error.h"

#include <cstddef>
#include <cstdint>

namespace Corvane {

// The item of a list that the host means by a handle or an index.
template <class List>
auto& ItemAt(List& list, int32_t handle, int32_t error = DOCDRV::Error::InvalidHandle)
{
    if (handle < 0 || static_cast<size_t>(handle) >= list.size()) throw DOCDRV::CDrvException(error);
    return list[static_cast<size_t>(handle)];
}

} // namespace Corvane
