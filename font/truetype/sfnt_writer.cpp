#include "font/truetype/sfnt_writer.h"

#include "core/bytes/big_endian.h"
#include "font/truetype/sfnt_fields.h"

#include <algorithm>
#include <bit>

namespace DRV_FONT {

using DOCDRV::AppendBigEndian;
using DOCDRV::Bytes;

namespace {

constexpr uint32_t kFontChecksum = 0xB1B0AFBA;
constexpr size_t kMostShortOffset = 2 * 0xFFFF;

// The three numbers with which readers of old search a sorted list.
void AppendSearchFields(Bytes& table, size_t count, size_t entrySize)
{
    const size_t range = std::bit_floor(count) * entrySize;
    AppendU16(table, range);
    AppendU16(table, static_cast<uint64_t>(std::bit_width(count) - 1));
    AppendU16(table, count * entrySize - range);
}

void Pad(Bytes& data, size_t unit)
{
    data.resize((data.size() + unit - 1) / unit * unit);
}

} // namespace

void AppendU16(Bytes& table, uint64_t value)
{
    AppendBigEndian(table, value, 2);
}

void AppendU32(Bytes& table, uint64_t value)
{
    AppendBigEndian(table, value, 4);
}

void SetU16(Bytes& table, size_t offset, uint64_t value)
{
    table.resize(std::max(table.size(), offset + 2));
    table[offset] = static_cast<uint8_t>(value >> 8);
    table[offset + 1] = static_cast<uint8_t>(value);
}

uint32_t TableChecksum(std::span<const uint8_t> table)
{
    uint32_t sum = 0;
    for (size_t i = 0; i < table.size(); ++i) sum += uint32_t{table[i]} << (24 - i % 4 * 8);
    return sum;
}

Bytes BuildCMapTable(TCMapEncoding encoding, const std::map<uint16_t, uint16_t>& glyphOfCode)
{
    constexpr uint16_t kLastCode = 0xFFFF; // has a segment of its own, which ends the list
    struct TSegment {
        uint16_t First, Last, Delta;
    };
    std::vector<TSegment> segments;
    for (const auto& [code, glyph] : glyphOfCode) {
        if (code == kLastCode) break;
        const auto delta = static_cast<uint16_t>(glyph - code);
        if (!segments.empty() && segments.back().Last + 1 == code && segments.back().Delta == delta)
            segments.back().Last = code;
        else
            segments.push_back({code, code, delta});
    }
    segments.push_back({kLastCode, kLastCode, 1});

    constexpr size_t kHeaderSize = 12;
    Bytes table;
    for (const uint16_t field : {uint16_t{0}, uint16_t{1}, encoding.Platform, encoding.Encoding})
        AppendU16(table, field);
    AppendU32(table, kHeaderSize);
    AppendU16(table, 4); // the format
    AppendU16(table, 16 + 8 * segments.size());
    AppendU16(table, 0); // the language
    AppendU16(table, 2 * segments.size());
    AppendSearchFields(table, segments.size(), 2);
    for (const TSegment& segment : segments) AppendU16(table, segment.Last);
    AppendU16(table, 0);
    for (const TSegment& segment : segments) AppendU16(table, segment.First);
    for (const TSegment& segment : segments) AppendU16(table, segment.Delta);
    table.resize(table.size() + 2 * segments.size()); // none has an array
    return table;
}

CSfntWriter::CSfntWriter(const CTrueTypeBase& source)
{
    CopyTable(source, "head");
    CopyTable(source, "hhea", Hhea::kLeastSize);
    CopyTable(source, "maxp");
}

Bytes& CSfntWriter::CopyTable(const CTrueTypeBase& source, std::string_view name, size_t size)
{
    const auto table = source.Table(name);
    return Table(name) = Bytes(table.begin(), table.begin() + static_cast<ptrdiff_t>(std::min(size, table.size())));
}

void CSfntWriter::AddGlyph(std::span<const uint8_t> data, TSfntMetrics metrics)
{
    Bytes& glyphs = Table("glyf");
    glyphs.insert(glyphs.end(), data.begin(), data.end());
    Pad(glyphs, 2);
    m_glyphOffsets.push_back(glyphs.size());
    Bytes& hmtx = Table("hmtx");
    AppendU16(hmtx, metrics.Advance);
    AppendU16(hmtx, static_cast<uint16_t>(metrics.Bearing));
}

void CSfntWriter::FinishGlyphTables()
{
    const bool isShort = m_glyphOffsets.back() <= kMostShortOffset;
    Bytes& loca = Table("loca");
    for (const size_t offset : m_glyphOffsets) isShort ? AppendU16(loca, offset / 2) : AppendU32(loca, offset);
    if (Table("glyf").empty()) Table("glyf").resize(4); // readers take an empty table for a missing one

    const size_t count = m_glyphOffsets.size() - 1;
    SetU16(Table("hhea"), Hhea::kNumberOfMetrics, count);
    SetU16(Table("maxp"), Maxp::kNumGlyphs, count);
    SetU16(Table("head"), Head::kIndexToLocFormat, isShort ? 0 : 1);
}

Bytes CSfntWriter::Finish() &&
{
    const auto setAdjustment = [](Bytes& data, size_t head, uint32_t value) {
        SetU16(data, head + Head::kCheckSumAdjustment, value >> 16);
        SetU16(data, head + Head::kCheckSumAdjustment + 2, value);
    };
    FinishGlyphTables();
    setAdjustment(Table("head"), 0, 0);

    Bytes font;
    AppendU32(font, kTrueTypeVersion);
    AppendU16(font, m_tables.size());
    AppendSearchFields(font, m_tables.size(), kSfntRecordSize);
    size_t offset = font.size() + m_tables.size() * kSfntRecordSize;
    size_t head = 0;
    for (auto& [tag, table] : m_tables) {
        if (tag == SfntTag("head")) head = offset;
        for (const uint64_t field : {uint64_t{tag}, uint64_t{TableChecksum(table)}, uint64_t{offset}})
            AppendU32(font, field);
        AppendU32(font, table.size());
        Pad(table, 4);
        offset += table.size();
    }
    font.reserve(offset);
    for (const auto& [tag, table] : m_tables) font.insert(font.end(), table.begin(), table.end());
    setAdjustment(font, head, kFontChecksum - TableChecksum(font));
    return font;
}

} // namespace DRV_FONT
