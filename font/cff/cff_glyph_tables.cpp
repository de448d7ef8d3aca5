/*
 * Turns the charset, encoding and FDSelect tables into plain arrays indexed by glyph or by code.
 * Each reader function has its own copy of the ByteReader and seeks to the given offset, unless a
 * small offset names a predefined table. Truncation is checked once behind the loops, so a table
 * that is cut off throws instead of giving half an array. The encoding needs the finished charset,
 * because it looks up glyphs by their SIDs.
 */
#include "font/cff/cff_glyph_tables.h"

#include "core/base/bytes.h"
#include "core/errors/error.h"

#include <algorithm>
#include <numeric>

namespace DRV_FONT {

using namespace DOCDRV;

namespace {

#include "font/cff/cff_tables.inc"

static_assert(std::size(kStandardStrings) == kStandardStringCount);

constexpr uint64_t kLastPredefinedCharset = 2;

void Require(bool condition)
{
    if (!condition) throw CDrvException(Error::ErrorReadingFont);
}

void FillPredefinedCharset(std::vector<uint16_t>& charset, uint64_t number, bool isCIDKeyed)
{
    constexpr size_t kISOAdobeSize = 229;
    // A CID-keyed font gets CIDs equal to its glyph numbers, whichever predefined charset it
    // names.
    if (number == 0 || isCIDKeyed) {
        Require(isCIDKeyed || charset.size() <= kISOAdobeSize);
        return std::iota(charset.begin(), charset.end(), uint16_t{0});
    }
    const auto sids = number == 1 ? std::span<const uint16_t>(kExpertCharset) : kExpertSubsetCharset;
    Require(charset.size() <= sids.size());
    std::ranges::copy(sids.first(charset.size()), charset.begin());
}

// Takes the first match, and glyph 0 when no glyph has the SID.
uint16_t GlyphOfSID(std::span<const uint16_t> charset, uint16_t sid)
{
    const auto found = std::ranges::find(charset, sid);
    return found != charset.end() ? static_cast<uint16_t>(found - charset.begin()) : 0;
}

} // namespace

std::string_view GetCFFString(const CCFFIndex& strings, size_t sid)
{
    if (sid < kStandardStringCount) return kStandardStrings[sid];
    // The font's own strings follow the standard ones, so SID 391 is entry 0.
    return TextOf(strings[sid - kStandardStringCount]);
}

std::string_view ExpertEncodingGlyphName(uint8_t code)
{
    return kExpertEncoding[code] != 0 ? kStandardStrings[kExpertEncoding[code]] : "";
}

std::vector<uint16_t> ReadCFFCharset(ByteReader in, uint64_t offset, size_t glyphCount, bool isCIDKeyed)
{
    std::vector<uint16_t> charset(glyphCount);
    if (offset <= kLastPredefinedCharset) {
        FillPredefinedCharset(charset, offset, isCIDKeyed);
        return charset;
    }
    in.Seek(offset);
    const uint8_t format = in.U8();
    Require(format <= 2);
    // Glyph 0 isn't in the table and keeps its 0.
    for (size_t glyph = 1; glyph < glyphCount;) {
        uint16_t sid = in.U16();
        // Format 0 is read as runs of one glyph. In the others, SID 34 with 2 further ones fills
        // three glyphs with 34, 35 and 36. The limit below keeps a last run that is too long
        // inside the array.
        const size_t further = format == 0 ? 0 : format == 1 ? in.U8() : in.U16();
        for (const size_t end = std::min(glyph + 1 + further, glyphCount); glyph < end;) charset[glyph++] = sid++;
    }
    Require(!in.Truncated());
    return charset;
}

std::array<uint16_t, 256> ReadCFFEncoding(ByteReader in, uint64_t offset, std::span<const uint16_t> charset)
{
    std::array<uint16_t, 256> glyphs{};
    if (offset <= kCFFExpertEncoding) {
        std::ranges::transform(offset == kCFFStandardEncoding ? kStandardEncoding : kExpertEncoding, glyphs.begin(),
                               [&](uint16_t sid) { return GlyphOfSID(charset, sid); });
        return glyphs;
    }
    in.Seek(offset);
    const uint8_t flags = in.U8();
    const uint8_t format = flags & ~kCFFHasSupplements;
    Require(format <= 1);
    size_t glyph = 1;
    for (size_t ranges = in.U8(); ranges != 0; --ranges) {
        size_t code = in.U8();
        // The code is wider than a byte, because a range from 250 with 10 further codes ends at
        // 260. Codes beyond 255 are skipped but still use up their glyphs.
        for (const size_t last = code + (format == 1 ? in.U8() : 0); code <= last; ++code, ++glyph) {
            if (code < glyphs.size() && glyph < charset.size()) glyphs[code] = static_cast<uint16_t>(glyph);
        }
    }
    // Supplements give glyphs additional codes. They name the glyph by its SID, and they replace
    // what the ranges set for the same code.
    for (size_t supplements = flags & kCFFHasSupplements ? in.U8() : 0; supplements != 0; --supplements) {
        const uint8_t code = in.U8();
        glyphs[code] = GlyphOfSID(charset, in.U16());
    }
    Require(!in.Truncated());
    return glyphs;
}

std::vector<uint8_t> ReadFDSelect(ByteReader in, uint64_t offset, size_t glyphCount)
{
    std::vector<uint8_t> fontDicts(glyphCount);
    in.Seek(offset);
    const uint8_t format = in.U8();
    if (format == 0) {
        for (uint8_t& fontDict : fontDicts) fontDict = in.U8();
    } else if (format == 3) {
        size_t ranges = in.U16();
        Require(ranges != 0);
        // The number behind each Font DICT ends its range and begins the next. With first glyph 0,
        // DICT 1, 5, DICT 2, 9, glyphs 0 to 4 get 1 and glyphs 5 to 8 get 2.
        for (size_t glyph = in.U16(); ranges != 0; --ranges) {
            const uint8_t fontDict = in.U8();
            for (const size_t end = std::min<size_t>(in.U16(), glyphCount); glyph < end;) fontDicts[glyph++] = fontDict;
        }
    }
    Require(!in.Truncated());
    return fontDicts;
}

} // namespace DRV_FONT
