/*
 * Reads the cmap table of a TrueType font and answers which glyph a code has. The constructor
 * turns each supported format into ranges of codes, with either a delta or the place of a glyph
 * array, so that lookups needn't know the format. Afterwards the ranges are sorted by their last
 * codes, which the search relies on. The arrays are read from the data at each lookup, so the
 * bytes must outlive the object.
 */
#include "font/truetype/cmap_subtable.h"

#include "core/bytes/byte_reader.h"
#include "core/errors/error.h"
#include "core/text/utf.h"
#include "font/encodings/font_code_pages.h"
#include "font/truetype/sfnt_directory.h"

#include <algorithm>

namespace DRV_FONT {

using namespace DOCDRV;

namespace {

constexpr uint32_t kShortHeader = 6; // format, length and language in formats up to 6
constexpr uint32_t kLongHeader = 12;
constexpr uint32_t kEndOfSegments = 0xFFFF;

} // namespace

std::vector<TCMapEncodingRecord> ReadCMapRecords(std::span<const uint8_t> table)
{
    constexpr uint64_t kRecordSize = 8;
    ByteReader in(table);
    in.Skip(2); // the version
    const uint16_t count = in.U16();
    if (in.Truncated() || in.Left() < count * kRecordSize) throw CDrvException(Error::TrueTypeTableTooShort);
    std::vector<TCMapEncodingRecord> records(count);
    // Braces evaluate from left to right, which keeps the reads in file order. A record has no
    // length for its subtable, so the window is asked for the size of the whole table.
    for (TCMapEncodingRecord& record : records) record = {{in.U16(), in.U16()}, in.Window(in.U32(), in.Size())};
    return records;
}

// The length that a subtable claims isn't asked: that of format 4 often overflows its 16 bits.
CCMapSubtable::CCMapSubtable(std::span<const uint8_t> data, size_t glyphCount)
    : m_data(data), m_glyphCount(glyphCount), m_format(U16At(data, 0))
{
    Require(kShortHeader);
    switch (m_format) {
    case 0: ReadBytes(); break;
    case 2: ReadMixedCodes(); break;
    case 4: ReadSegments(); break;
    // Format 6 has its first code at byte 6, the count at 8 and the glyphs from 10. Format 10 has
    // them at 12, 16 and 20, with 32 bits for the first two.
    case 6: ReadArray(U16At(data, kShortHeader), U16At(data, kShortHeader + 2), kShortHeader + 4); break;
    case 10: ReadArray(U32At(data, kLongHeader), U32At(data, kLongHeader + 4), kLongHeader + 8); break;
    case 12: ReadGroups(); break;
    default: throw CDrvException(Error::CMAPTableNotFound);
    }
    std::erase_if(m_ranges, [](const TRange& range) { return range.First > range.Last; });
    // Stable, so that of ranges with the same last code the earlier one in the font still wins.
    if (!std::ranges::is_sorted(m_ranges, {}, &TRange::Last)) std::ranges::stable_sort(m_ranges, {}, &TRange::Last);
}

void CCMapSubtable::Require(uint64_t size) const
{
    if (m_data.size() < size) throw CDrvException(Error::TrueTypeTableTooShort);
}

void CCMapSubtable::ReadBytes()
{
    // Deltas wrap at 16 bits. For code 65 and glyph 3 the delta is 65474, and 65 + 65474 = 65539
    // wraps back to 3.
    Require(kShortHeader + 256);
    for (uint32_t code = 0; code < 256; ++code)
        m_ranges.push_back({code, code, static_cast<uint16_t>(m_data[kShortHeader + code] - code)});
}

// Each first byte has a key that leads to a header. The first header is that of the codes of one byte.
void CCMapSubtable::ReadMixedCodes()
{
    constexpr uint32_t kHeaders = kShortHeader + 2 * 256;
    constexpr uint32_t kHeaderSize = 8;
    for (uint32_t high = 0; high < 256; ++high) {
        const uint32_t key = high == 0 ? 0 : U16At(m_data, kShortHeader + 2 * high) / kHeaderSize;
        // A first byte with key 0 is a whole code by itself, which the pass for 0 covers.
        if (key == 0 && high != 0) continue;
        const uint32_t header = kHeaders + key * kHeaderSize;
        Require(header + kHeaderSize);
        const uint32_t first = U16At(m_data, header);
        const uint32_t end = std::min(first + U16At(m_data, header + 2), 256u);
        if (first >= end) continue;
        // The offset counts from its own field, which is at byte 6 of the header.
        const uint32_t array = header + 6 + U16At(m_data, header + 6);
        // With first byte 0x81, a first second byte of 0x40 and a count of 63, the codes are
        // 0x8140 to 0x817E.
        m_ranges.push_back({high << 8 | first, high << 8 | (end - 1), U16At(m_data, header + 4), array});
    }
}

void CCMapSubtable::ReadSegments()
{
    constexpr uint32_t kEnds = 14;
    Require(kEnds);
    const uint32_t size = U16At(m_data, kShortHeader) & ~1u; // of each of the four arrays
    if (size == 0) throw CDrvException(Error::ErrorReadingTrueTypeFont);
    // Two bytes of padding follow the ends. For four segments the size is 8, with ends at 14,
    // starts at 24, deltas at 32 and offsets at 40.
    const uint32_t starts = kEnds + size + 2;
    const uint32_t deltas = starts + size;
    const uint32_t offsets = deltas + size;
    Require(offsets + size);
    m_ranges.reserve(size / 2);
    for (uint32_t i = 0; i < size; i += 2) {
        TRange range{U16At(m_data, starts + i), U16At(m_data, kEnds + i), U16At(m_data, deltas + i)};
        // An offset counts from its own place in the array. With 0, Array stays 0, and the delta
        // is added to the code itself.
        if (const uint16_t offset = U16At(m_data, offsets + i)) range.Array = offsets + i + offset;
        if (range.First != kEndOfSegments) m_ranges.push_back(range);
    }
}

void CCMapSubtable::ReadArray(uint32_t first, uint32_t count, uint32_t offset)
{
    Require(offset + uint64_t{2} * count);
    // A count of 0 would put the last code before the first. A sum that wraps past 32 bits does
    // the same, and the constructor then drops the range.
    if (count != 0) m_ranges.push_back({first, first + (count - 1), 0, offset});
}

void CCMapSubtable::ReadGroups()
{
    constexpr uint64_t kGroupSize = 12;
    ByteReader in(m_data);
    in.Seek(kLongHeader);
    const uint32_t count = in.U32();
    // Checked in 64 bits and before the resize, so that a false count can't ask for more memory
    // than the data justifies.
    Require(kLongHeader + 4 + count * kGroupSize);
    m_ranges.resize(count);
    for (TRange& range : m_ranges) {
        range.First = in.U32();
        range.Last = in.U32();
        range.Delta = static_cast<uint16_t>(in.U32() - range.First);
    }
}

uint16_t CCMapSubtable::Glyph(const TRange& range, uint32_t code) const
{
    const uint32_t value = range.Array ? U16At(m_data, range.Array + uint64_t{2} * (code - range.First)) : code;
    // A 0 in the array means no glyph, so the delta mustn't be added to it.
    if (range.Array && value == 0) return 0;
    const auto glyph = static_cast<uint16_t>(value + range.Delta);
    return glyph < m_glyphCount ? glyph : 0;
}

uint16_t CCMapSubtable::Glyph(uint32_t code) const
{
    // Finds the first range that doesn't end before the code. If that one starts after it, the
    // code lies in a gap.
    const auto range = std::ranges::lower_bound(m_ranges, code, {}, &TRange::Last);
    return range == m_ranges.end() || range->First > code ? 0 : Glyph(*range, code);
}

// Codes come in ascending order and at most once, and those without a glyph are left out. After a
// range of 0x20 to 0x40, one of 0x30 to 0x50 goes on at 0x41.
void CCMapSubtable::ForEachCode(const std::function<void(uint32_t, uint16_t)>& visit) const
{
    uint32_t code = 0; // never goes back, however the ranges overlap
    for (const TRange& range : m_ranges) {
        for (code = std::max(code, range.First); code <= std::min<uint32_t>(range.Last, DOCDRV::kLastCharacter);
             ++code) {
            if (const uint16_t glyph = Glyph(range, code)) visit(code, glyph);
        }
    }
}

// Some fonts have their symbols on a later page than U+F000. It counts when no fewer codes follow than come before it.
std::optional<char16_t> CCMapSubtable::GetSymbolBase() const
{
    constexpr uint32_t kLastPrivate = 0xF8FF;
    uint32_t laterPage = 0;
    uint64_t before = 0;
    uint64_t after = 0;
    for (const TRange& range : m_ranges) {
        if (range.First == 0 && m_format == 4) continue;
        // A single range outside U+F000 to U+F8FF means that the font isn't coded as symbols.
        if (range.First < kSymbolBase || range.Last > kLastPrivate) return std::nullopt;
        if (laterPage != 0 && m_format == 12) continue;
        if (laterPage == 0) laterPage = range.First & 0x0F00;
        (laterPage == 0 ? before : after) += range.Last - range.First + 1;
    }
    // With U+F120 to U+F1FF alone, 224 codes stand against none and the base is U+F100. Without a
    // later page it's U+F000.
    return static_cast<char16_t>(kSymbolBase | (after < before ? 0 : laterPage));
}

} // namespace DRV_FONT
