#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>

namespace DOCDRV {

// Bytes that nobody can predict, from the system's source: for keys, salts, initialisation vectors, file
// identifiers and the names of temporary files.
void FillRandom(std::span<uint8_t> bytes);

// Names that should differ from each other but protect nothing. Each instance has a generator of its
// own, so that the library leaves the random numbers of its host alone.
class NameGenerator
{
public:
    NameGenerator();

    // Letters of both cases, for resource names.
    std::string Letters(size_t count = 8);
    // Capital letters, for the tags of font subsets.
    std::string Capitals(size_t count = 6);

private:
    std::string Draw(size_t count, uint32_t choices);

    uint64_t m_state;
};

} // namespace DOCDRV
