#pragma once

#include "core/bytes/byte_reader.h"
#include "font/cff/cff_index.h"

#include <array>
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

// The tables of a CFF program that tell something for each glyph, with those that the format predefines. A SID is the
// number of a string.
namespace DRV_FONT {

inline constexpr size_t kStandardStringCount = 391;

// Empty for a SID that has no string.
std::string_view GetCFFString(const CCFFIndex& strings, size_t sid);

// The SID of each glyph, or its CID. The reader is that of the whole program.
std::vector<uint16_t> ReadCFFCharset(DOCDRV::ByteReader in, uint64_t offset, size_t glyphCount, bool isCIDKeyed);

// The glyph of each code.
inline constexpr uint64_t kCFFStandardEncoding = 0;
inline constexpr uint64_t kCFFExpertEncoding = 1;
inline constexpr uint8_t kCFFHasSupplements = 0x80; // in the byte of its format
std::array<uint16_t, 256> ReadCFFEncoding(DOCDRV::ByteReader in, uint64_t offset, std::span<const uint16_t> charset);

// The Font DICT of each glyph.
std::vector<uint8_t> ReadFDSelect(DOCDRV::ByteReader in, uint64_t offset, size_t glyphCount);

// Type 1 fonts may name this encoding too. Empty for a code without a glyph.
std::string_view ExpertEncodingGlyphName(uint8_t code);

} // namespace DRV_FONT
