#pragma once

#include "core/base/bytes.h"

#include <cstddef>
#include <span>
#include <string>

namespace DOCDRV {

// Reads pairs of hexadecimal digits up to the first byte that is neither a digit nor white space. An odd
// last digit counts as followed by 0. Consumed gets the position where reading stopped.
Bytes HexToBin(std::span<const uint8_t> text, size_t* consumed = nullptr);

// The same for bytes that join others. Returns the position where reading stopped.
size_t AppendHexToBin(Bytes& out, std::span<const uint8_t> text);

// Two upper-case digits for each byte.
std::string BinToHex(std::span<const uint8_t> bytes);

} // namespace DOCDRV
