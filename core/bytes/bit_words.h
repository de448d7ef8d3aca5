#pragma once

#include <bit>
#include <cstdint>
#include <cstring>

namespace DOCDRV {

// For loops that work on 64 bits at a time. The caller knows that all eight bytes are there.

// In the order of the processor, which doesn't matter to operations on single bits or bytes.
inline uint64_t LoadWord(const uint8_t* bytes)
{
    uint64_t word;
    std::memcpy(&word, bytes, sizeof word);
    return word;
}

inline void StoreWord(uint8_t* bytes, uint64_t word)
{
    std::memcpy(bytes, &word, sizeof word);
}

// Between that order and the one in which the first byte is the most significant, either way.
constexpr uint64_t BigEndianWord(uint64_t word)
{
    return std::endian::native == std::endian::big ? word : __builtin_bswap64(word);
}

} // namespace DOCDRV
