#pragma once

#include "core/base/bytes.h"

#include <cstddef>
#include <cstdint>
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace DRV_FONT {

// The charstrings and subroutines in the private part of a Type 1 program.
class CType1Private
{
public:
    struct TGlyph {
        std::string_view Name;
        std::span<const uint8_t> CharString; // decrypted
        // Its length, the word that reads it and its bytes, in the text. Empty for a .notdef that the font lacks.
        std::span<const uint8_t> Entry;
        std::string_view ReadWord;
    };

    // Takes the text without the encryption of eexec. Throws when it has no glyphs.
    explicit CType1Private(DOCDRV::Bytes text);
    CType1Private(const CType1Private&) = delete;
    CType1Private& operator=(const CType1Private&) = delete;

    // In the order of the font, but with .notdef in front.
    std::span<const TGlyph> Glyphs() const { return m_glyphs; }
    // Empty for one that was left out. Throws for a number beyond them.
    std::span<const uint8_t> Subroutine(int32_t number) const;
    // The text ends in the middle of a charstring.
    bool IsCutOff() const { return m_isCutOff; }
    size_t Size() const { return m_text.size(); }

    // The text with other charstrings for some glyphs. That of kBlankGlyph comes to them under its name.
    DOCDRV::Bytes Text(const std::map<uint16_t, DOCDRV::Bytes>& charStrings) const;

private:
    void Read();
    std::span<const uint8_t> Decrypt(std::span<const uint8_t> data);
    std::string WriteEntry(DOCDRV::Bytes charString, std::string_view readWord) const;
    std::string_view WordsBehind(const TGlyph& glyph) const;
    void AddGlyph(const TGlyph& glyph);

    const DOCDRV::Bytes m_text;
    DOCDRV::Bytes m_decrypted; // the same with readable charstrings
    int32_t m_lenIV = 4;       // the random bytes in front of each; negative where they aren't encrypted
    std::vector<TGlyph> m_glyphs;
    std::map<int32_t, std::span<const uint8_t>> m_subroutines;
    int32_t m_subroutineCount = 0;
    std::string_view m_toldGlyphCount; // in the text
    bool m_isCutOff = false;
};

} // namespace DRV_FONT
