#pragma once

#include "font/font_name.h"
#include "font/font_style.h"

#include <array>
#include <cstdint>
#include <string>

namespace DRV_FONT {

// The names by which fonts are selected, with the numbers of the interface.
enum class TFontSelMode : uint8_t { FamilyName, PostScriptName, FullName };

// What new text is turned into before the font shows it.
enum class TEncodingMode : uint8_t {
    SingleByte,  // codes of one byte, which mean what the font's code table says
    ByCharacter, // the font finds the code of one byte that shows a character
    Unicode,
    CJK,        // code pages that aren't supported
    DoubleByte, // codes of one or two bytes
    GlyphIndex,
    CMap, // codes of one to four bytes, which the font's CMap tells apart
};

// What a font is by its nature. Lengths are in 1/1000 em.
struct TFontInfo {
    std::string Name; // in PostScript
    DOCDRV::CFontName FamilyNames;
    DOCDRV::CFontName FullNames;
    DOCDRV::TFontStyle Style;
    bool IsBold = false; // the bold face of its family, which a heavy font with a family of its own isn't

    int32_t Type = 0;     // as TFontRecord of the interface has it, like the next two
    int32_t FileType = 9; // none
    uint32_t Flags = 0;
    bool IsEmbedded = false;
    bool IsImported = false; // with codes that no code page has; it isn't selected for new text
    bool IsFixedPitch = false;
    bool IsSymbolic = false; // codes address the glyphs directly
    bool IsVertical = false; // its text runs downwards
    // What the licence of the font's program rules out.
    bool ForbidsEmbedding = false;
    bool ProhibitsEditing = false;

    TEncodingMode EncodingMode = TEncodingMode::SingleByte;
    uint8_t FirstChar = 0;
    uint8_t LastChar = 255;

    int16_t Ascent = 0;
    int16_t CapHeight = 0;
    int16_t Descent = 0;                  // negative below the baseline
    std::array<int16_t, 4> BoundingBox{}; // left, bottom, right, top
    float ItalicAngle = 0;
    int16_t StemV = 0;
    int16_t StrikeOutPos = 0;
    int16_t StrikeOutSize = 0;
    int16_t UnderlinePos = 0;
    int16_t UnderlineSize = 0;
    uint16_t MissingWidth = 0;
    uint16_t Weight = 400;
    uint16_t XHeight = 0;

    bool HasSingleByteCodes() const
    {
        return EncodingMode == TEncodingMode::SingleByte || EncodingMode == TEncodingMode::ByCharacter;
    }
    bool HasName(TFontSelMode kind, const DOCDRV::TFontKey& key) const
    {
        switch (kind) {
        case TFontSelMode::FamilyName: return FamilyNames.HasKey(key);
        case TFontSelMode::PostScriptName: return key.IsOf(Name);
        case TFontSelMode::FullName: return FullNames.HasKey(key);
        }
        return false;
    }
};

} // namespace DRV_FONT
