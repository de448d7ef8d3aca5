#pragma once

#include "font/font_info.h"

#include <cstdint>
#include <string>
#include <vector>

namespace DRV_FONT {

// The kinds of host fonts, with the numbers that the interface has for them as sources.
enum class THostFontKind : uint8_t { TrueType, Type1, OpenType };
inline constexpr size_t kHostFontKinds = 3;

// A font file, or a face of a collection.
struct THostFontEntry {
    TFontInfo Info; // its names, its style and its licence
    THostFontKind Kind = THostFontKind::TrueType;
    std::string Path;
    uint64_t FileSize = 0;
    bool IsInCollection = false;
    uint32_t Face = 0;
};

// The fonts in a file, as far as it can be read. Only its headers are.
std::vector<THostFontEntry> ReadHostFontEntries(const std::string& path);

} // namespace DRV_FONT
