#pragma once

#include "font/font_info.h"

#include <cstdint>
#include <span>

namespace DRV_FONT {

// The tables that describe a font as a whole. Those that it lacks are empty.
struct TSfntInfoTables {
    std::span<const uint8_t> Head;
    std::span<const uint8_t> OS2;
    std::span<const uint8_t> Hhea;
    std::span<const uint8_t> Post;
};

// Never 0.
uint16_t GetUnitsPerEm(std::span<const uint8_t> head);

// The weight, the slant and what the licence allows, from the first two tables.
void ReadSfntStyle(const TSfntInfoTables& tables, TFontInfo& info);

// The heights and lines, and the range of the codes.
void ReadSfntMeasures(const TSfntInfoTables& tables, TFontInfo& info);

} // namespace DRV_FONT
