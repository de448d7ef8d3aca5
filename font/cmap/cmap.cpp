/*
 * Splits text into codes and looks those up in a CMap that is complete. The decoding functions
 * measure a code against the code spaces, and the mapping functions search the CMap's own ranges
 * first and then those of each base below it. FindCode goes the other way, from a value back to a
 * code.
 */
#include "font/cmap/cmap.h"

#include "core/text/utf.h"

#include <algorithm>

namespace DRV_FONT {

std::shared_ptr<const CCMap> CCMap::Identity(bool isVertical)
{
    const auto cmap = std::make_shared<CCMap>();
    cmap->m_info.Name = isVertical ? "Identity-V" : "Identity-H";
    cmap->m_info.Collection = {"Adobe", "Identity", 0};
    cmap->m_info.WMode = isVertical;
    cmap->m_codeSpaces = {{0, UINT16_MAX, 2}};
    // With equal lengths DecodeCode takes two bytes at a time and needn't search the code spaces.
    cmap->m_minLength = cmap->m_maxLength = 2;
    cmap->m_mappings = CCodeRanges({{0, UINT16_MAX}});
    return cmap;
}

bool CCMap::TCodeSpace::ContainsEachByte(TCMapCode code) const
{
    // Each byte must lie between the bytes of Low and High at its place. In a space from 8140 to
    // 9FFC, the number 8220 lies within, but its byte 20 is below 40, so it's refused.
    if (code.Length != Length) return false;
    for (int shift = 0; shift < 8 * Length; shift += 8) {
        const auto byteOf = [&](uint32_t value) { return static_cast<uint8_t>(value >> shift); };
        if (byteOf(code.Value) < byteOf(Low) || byteOf(code.Value) > byteOf(High)) return false;
    }
    return true;
}

// The ranges count as numbers, as many producers mean them. Those of GB 18030 overlap that way, so a range that each
// byte fits into comes first.
TCMapCode CCMap::DecodeCode(std::span<const uint8_t> text) const
{
    // A rest that is too short for any code is used up in one go.
    if (text.size() < m_minLength) return {kNoCode, static_cast<uint8_t>(text.size())};
    TCMapCode code;
    TCMapCode byNumber;
    for (const uint8_t byte : text.first(std::min<size_t>(text.size(), m_maxLength))) {
        code = {code.Value << 8 | byte, static_cast<uint8_t>(code.Length + 1)};
        if (code.Length < m_minLength) continue;
        // When all codes are equally long, the length alone decides, even for a code outside every
        // space.
        if (m_minLength == m_maxLength) return code;
        for (const TCodeSpace& space : m_codeSpaces) {
            if (space.ContainsEachByte(code)) return code;
            // Only the first fit by number is noted, which is the shortest; the search goes on,
            // since a longer code may still fit by each byte.
            if (byNumber.Length == 0 && space.Contains(code)) byNumber = code;
        }
    }
    if (byNumber.Length != 0) return byNumber;
    // The length is at least 1, so a caller that steps through a text moves on even where nothing
    // fits.
    return {kNoCode, text.size() < m_maxLength ? uint8_t{1} : m_maxLength};
}

TCMapCode CCMap::DecodeCodeUnits(std::u16string_view text) const
{
    if (text.empty()) return {};
    if (text.size() > 1) {
        // Two units are tried as a code of four bytes, but the length returned counts units, so it
        // is 2.
        const TCMapCode pair{uint32_t{text[0]} << 16 | text[1], 4};
        if (std::ranges::any_of(m_codeSpaces, [&](const TCodeSpace& space) { return space.ContainsEachByte(pair); }))
            return {pair.Value, 2};
    }
    return {text.front(), 1};
}

uint8_t CCMap::LengthOfCode(uint32_t code) const
{
    // Where spaces of several lengths hold the same number, the first in the list wins.
    const auto space = std::ranges::find_if(m_codeSpaces, [&](const TCodeSpace& s) {
        return s.Contains({code, s.Length});
    });
    return space != m_codeSpaces.end() ? space->Length : m_maxLength;
}

uint16_t CCMap::MapCode(uint32_t code) const
{
    // A mapping of this CMap hides those of its base. The notdef ranges get their turn only when
    // no CMap in the chain maps the code.
    for (const CCMap* cmap = this; cmap; cmap = cmap->m_base.get()) {
        const TMappedRange* const range = cmap->m_mappings.Find(code);
        if (!range) continue;
        // The value of a range is the last unit of its text, so a longer text has its first unit
        // in the prefix.
        if (range->Shared != 0) return cmap->m_prefixes[range->Shared].front();
        return static_cast<uint16_t>(range->ValueOf(code));
    }
    for (const CCMap* cmap = this; cmap; cmap = cmap->m_base.get()) {
        if (const TMappedRange* const range = cmap->m_notdefs.Find(code)) return static_cast<uint16_t>(range->Value);
    }
    return 0;
}

bool CCMap::MapCodeToUnicode(uint32_t code, std::u16string& text) const
{
    const TMappedRange* const range = m_mappings.Find(code);
    if (!range) return m_base && m_base->MapCodeToUnicode(code, text);
    // Entry 0 of the prefixes is empty, so a text of one unit needs no case of its own.
    text += m_prefixes[range->Shared];
    text.push_back(static_cast<char16_t>(range->ValueOf(code)));
    return true;
}

char32_t CCMap::MapCodeToCharacter(uint32_t code) const
{
    std::u16string text;
    // The whole text is fetched, because a character outside the basic plane has its first
    // surrogate in the prefix. No mapping leaves the text empty, which gives 0.
    MapCodeToUnicode(code, text);
    std::u16string_view rest = text;
    return DOCDRV::TakeUTF16(rest).value_or(0);
}

std::optional<uint32_t> CCMap::FindCode(uint16_t value) const
{
    for (const CCMap* cmap = this; cmap; cmap = cmap->m_base.get()) {
        for (const TMappedRange& range : cmap->m_mappings.All()) {
            // Texts with a prefix are more than this one value. A range from code 32 to 47 with
            // value 100 holds 105 at code 37.
            if (range.Shared != 0 || value < range.Value || value - range.Value > range.High - range.Low) continue;
            const uint32_t code = range.Low + (value - range.Value);
            // A range of the base may be hidden by one above it, so the code counts only if it
            // really maps back.
            if (MapCode(code) == value) return code;
        }
    }
    return std::nullopt;
}

} // namespace DRV_FONT
