/*
 * Chooses one cmap subtable of a font and translates between characters and its codes. The
 * constructor picks the record by code page and works out whether the font is a symbol font. Glyph
 * and CharactersOfGlyphs then go in opposite directions and must agree: format 0 goes through the
 * Mac Roman table, the other formats through m_shift.
 */
#include "font/truetype/sfnt_encoding.h"

#include "core/errors/error.h"
#include "font/encodings/font_code_pages.h"
#include "font/encodings/glyph_names.h"
#include "font/encodings/wide_code_pages.h"

#include <algorithm>
#include <array>
#include <corvane.h>

namespace DRV_FONT {

using namespace DOCDRV;

namespace {

// The standard glyphs of the post table are in the order of that encoding, without its control codes.
const TCodeTable& MacRomanCharacters()
{
    static const TCodeTable characters = [] {
        constexpr size_t kGlyphOfCode128 = 98;
        TCodeTable table;
        // ASCII codes stand for themselves. Above them the glyph names decide: code 200 is glyph
        // 98 + 72 = 170. The table is built once, at the first use.
        for (size_t code = 0; code < table.size(); ++code)
            table[code] = code < 128 ? char16_t(code) : GlyphNameToUnicode(MacGlyphName(kGlyphOfCode128 + code - 128));
        return table;
    }();
    return characters;
}

const TCMapEncodingRecord& FindCMapEncoding(std::span<const TCMapEncodingRecord> records, int32_t codePage,
                                            bool withAllPlanes)
{
    if (records.empty()) throw CDrvException(Error::CMAPTableNotFound);
    const auto find = [&](TCMapEncoding encoding) {
        return std::ranges::find(records, encoding, &TCMapEncodingRecord::Encoding);
    };
    if (IsDoubleByteCodePage(codePage)) {
        constexpr uint16_t kEncodings[] = {2, 4, 3, 5, 6};
        // The index is the distance from the first double-byte code page, so these must be
        // consecutive and in the order of the array. There is no fallback, as another encoding
        // would give wrong glyphs.
        const auto found = find({kPlatformWindows, kEncodings[codePage - kFirstDoubleByteCodePage]});
        if (found == records.end()) throw CDrvException(Error::CJKEncodingNotInFont);
        return *found;
    }
    if (const auto full = find(kFullUnicodeCMap); withAllPlanes && full != records.end()) return *full;
    const auto windows =
        std::ranges::find(records, kPlatformWindows, [](auto& record) { return record.Encoding.Platform; });
    // Any Windows subtable is preferred, and failing that the first one of the font.
    return windows != records.end() ? *windows : records.front();
}

} // namespace

std::optional<uint8_t> FindMacRomanCode(char32_t character)
{
    const TCodeTable& characters = MacRomanCharacters();
    const auto found = std::ranges::find(characters, character);
    if (found == characters.end()) return std::nullopt;
    return static_cast<uint8_t>(found - characters.begin());
}

char16_t MacRomanCharacter(uint8_t code)
{
    return MacRomanCharacters()[code];
}

CSfntEncoding::CSfntEncoding(std::span<const TCMapEncodingRecord> records, size_t glyphCount, int32_t codePage,
                             bool withAllPlanes)
    : m_glyphCount(glyphCount)
{
    const TCMapEncodingRecord& record = FindCMapEncoding(records, codePage, withAllPlanes);
    // The subtable looks at the bytes of the record, which must outlive this object.
    m_subtable = CCMapSubtable(record.Data, glyphCount);
    const uint16_t format = m_subtable.Format();
    if (format == 2 && codePage <= PDF_CP_UNICODE) throw CDrvException(Error::CodePageNotInCJKFont);

    const uint16_t platform = record.Encoding.Platform;
    if (format == 6 || format == 10) {
        // One array of codes makes a symbol font, whatever they are.
        m_symbolBase = kSymbolBase;
        // Maps the 256 codes around the first one to kSymbolBase. If the first code is 0x0120, the
        // shift is kSymbolBase - 0x0100, and the character kSymbolBase + 0x20 leads to code
        // 0x0120.
        m_shift = kSymbolBase - (m_subtable.FirstCode() & ~0xFFu);
    } else if (record.Encoding == kSymbolCMap || (platform != kPlatformMacintosh && platform != kPlatformWindows)) {
        if (format == 4 || format == 12) m_symbolBase = m_subtable.GetSymbolBase();
        // Set when the codes aren't all private characters, or when the format isn't asked for a
        // base.
        m_hasPlainSymbolCMap = !m_symbolBase;
    }
}

uint16_t CSfntEncoding::Glyph(char32_t character) const
{
    if (m_subtable.Format() != 0) return m_subtable.Glyph(character - m_shift);
    const auto code = FindMacRomanCode(character);
    return code ? m_subtable.Glyph(*code) : 0;
}

std::vector<char32_t> CSfntEncoding::CharactersOfGlyphs() const
{
    // The subtable was given the same glyph count, so each visited glyph fits. Glyphs without a
    // code keep 0.
    std::vector<char32_t> characters(m_glyphCount);
    m_subtable.ForEachCode([&](uint32_t code, uint16_t glyph) {
        // The first code from the space on stays. A glyph with the codes 9, 32 and 160 gets 9,
        // then 32, and ignores 160.
        if (characters[glyph] >= ' ') return; // control codes often share the glyph of the space
        characters[glyph] = m_subtable.Format() == 0 ? MacRomanCharacters()[code] : code + m_shift;
    });
    return characters;
}

} // namespace DRV_FONT
