#pragma once

#include "core/base/bytes.h"

#include <cstddef>
#include <string>
#include <string_view>

// Test data that is written as text.

inline DOCDRV::Bytes ToBytes(std::string_view text)
{
    return {text.begin(), text.end()};
}

inline std::string Repeat(size_t count, std::string_view text)
{
    std::string all;
    while (count-- > 0) all += text;
    return all;
}
