#pragma once

#include "core/errors/error.h"
#include "core/errors/work_limits.h"

#include <cstddef>

namespace DOCDRV {

inline void CheckDecodedSize(size_t size)
{
    if (size > Limits::kDecodedBytes) throw CDrvException(Error::OutOfMemory);
}

} // namespace DOCDRV
