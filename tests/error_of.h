#pragma once

#include "core/errors/error.h"

#include <cstdint>

// The code that the work throws, 0 when it doesn't.
template <class Work>
int32_t ErrorOf(const Work& work)
{
    try {
        work();
    } catch (const DOCDRV::CDrvException& error) {
        return error.Code();
    }
    return 0;
}
