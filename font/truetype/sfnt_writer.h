#pragma once

#include "core/base/bytes.h"
#include "font/truetype/cmap_subtable.h"
#include "font/truetype/truetype_base.h"

#include <cstdint>
#include <map>
#include <span>
#include <string_view>

namespace DRV_FONT {

// Big-endian fields at the end of a table, and in place of those that it has. The table grows to hold them.
void AppendU16(DOCDRV::Bytes& table, uint64_t value);
void AppendU32(DOCDRV::Bytes& table, uint64_t value);
void SetU16(DOCDRV::Bytes& table, size_t offset, uint64_t value);

// The sum of a table's words of 32 bits.
uint32_t TableChecksum(std::span<const uint8_t> table);

// A cmap table with one subtable, of format 4.
DOCDRV::Bytes BuildCMapTable(TCMapEncoding encoding, const std::map<uint16_t, uint16_t>& glyphOfCode);

// Makes a TrueType font out of glyphs and tables.
class CSfntWriter
{
public:
    // The font takes head, hhea and maxp from the one that its glyphs come from.
    explicit CSfntWriter(const CTrueTypeBase& source);

    void AddGlyph(std::span<const uint8_t> data, TSfntMetrics metrics);
    // A table by its name, empty when it's new.
    DOCDRV::Bytes& Table(std::string_view name) { return m_tables[SfntTag(name)]; }
    // Takes up to that many bytes of another font's table.
    DOCDRV::Bytes& CopyTable(const CTrueTypeBase& source, std::string_view name, size_t size = SIZE_MAX);

    DOCDRV::Bytes Finish() &&;

private:
    void FinishGlyphTables();

    std::map<uint32_t, DOCDRV::Bytes> m_tables;
    std::vector<size_t> m_glyphOffsets{0};
};

} // namespace DRV_FONT
