#pragma once

#include "core/errors/error.h"
#include "core/errors/error_log.h"

#include <cstddef>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <span>

// libFuzzer calls this with one input after the other.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size);

namespace Fuzz {

using TInput = std::span<const uint8_t>;

// Each target defines this.
void Run(TInput input);

// Makes a finding of a promise that the library has broken.
inline void Require(bool holds, const char* promise)
{
    if (holds) return;
    std::fprintf(stderr, "not true: %s\n", promise);
    std::abort();
}

// An engine may refuse its input with an error of the library. Any other exception is a finding.
template <class Work>
void MayRefuse(const Work& work)
{
    try {
        work();
    } catch (const DOCDRV::CDrvException&) {
    }
}

// The error log of an engine that belongs to no instance.
struct TLog {
    DOCDRV::TLockRecord Lock;
    DOCDRV::CErrorLog Log{Lock};
};

} // namespace Fuzz
