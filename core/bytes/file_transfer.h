#pragma once

#include <cstdint>
#include <span>

namespace DOCDRV {

// Read and write all of these bytes at a place in an open file, although the system may give or take fewer at a time.
// False when it fails, or when the file ends before them.
[[nodiscard]] bool ReadAt(int file, uint64_t offset, std::span<uint8_t> bytes);
[[nodiscard]] bool WriteAt(int file, uint64_t offset, std::span<const uint8_t> bytes);
// The same behind what was written last, which a pipe can take too.
[[nodiscard]] bool WriteOn(int file, std::span<const uint8_t> bytes);

} // namespace DOCDRV
