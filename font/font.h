#pragma once

#include "core/objects/base_resource.h"
#include "font/encodings/font_code_pages.h"
#include "font/font_name.h"
#include "font/font_style.h"
#include "font/glyphs/glyph_cache.h"
#include "font/glyphs/glyph_outline.h"
#include "font/glyphs/missing_glyphs.h"

#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace DRV_FONT {

// The names by which fonts are selected, with the numbers of the interface.
enum class TFontSelMode : uint8_t { FamilyName, PostScriptName, FullName };

// What new text is turned into before the font shows it.
enum class TEncodingMode : uint8_t {
    SingleByte, // codes of one byte, which mean what the font's code table says
    Unicode,
    CJK,        // code pages that aren't supported
    DoubleByte, // codes of one or two bytes
    GlyphIndex,
};

// What a font is by its nature. Lengths are in 1/1000 em.
struct TFontInfo {
    std::string Name; // in PostScript
    DOCDRV::CFontName FamilyNames;
    DOCDRV::CFontName FullNames;
    DOCDRV::TFontStyle Style;

    int32_t Type = 0;     // as TFontRecord of the interface has it, like the next two
    int32_t FileType = 9; // none
    uint32_t Flags = 0;
    bool IsEmbedded = false;
    bool IsImported = false; // with codes that no code page has; it isn't selected for new text
    bool IsFixedPitch = false;
    bool IsSymbolic = false; // codes address the glyphs directly

    TEncodingMode EncodingMode = TEncodingMode::SingleByte;
    uint8_t FirstChar = 0;

    int16_t Ascent = 0;
    int16_t CapHeight = 0;
    int16_t Descent = 0;                  // negative below the baseline
    std::array<int16_t, 4> BoundingBox{}; // left, bottom, right, top
    float ItalicAngle = 0;
    int16_t StrikeOutPos = 0;
    int16_t StrikeOutSize = 0;
    int16_t UnderlinePos = 0;
    int16_t UnderlineSize = 0;
    uint16_t MissingWidth = 0;
    uint16_t Weight = 400;
    uint16_t XHeight = 0;
};

// A character of new text in a font. With the width in front it comes back in registers, which text of many pages
// shows.
struct TFontChar {
    double Width = 0;
    uint16_t Code = 0; // of two bytes, unless the font's codes have one
    bool IsSpace = false;
};

// A code of text in a content stream.
struct TRawCode {
    uint32_t Code = 0;
    uint8_t Length = 0; // in bytes, 0 behind the end of the text
    float Width = 0;

    // Word spacing only comes on top of this one.
    bool IsSpace() const { return Length == 1 && Code == ' '; }
};

enum class TTextUse : uint8_t { Measuring, Writing };

} // namespace DRV_FONT

// A font of a document. The host holds it by this name too. Whatever works on all fonts alike stands in functions
// around it: font_text.h measures and writes text, glyph_drawing.h draws it.
//
// A font has codes of one byte, unless its class says something else.
struct IFont : public DOCDRV::CBaseResource {
    IFont() : CBaseResource(DOCDRV::TResourceKind::Font) {}

    // The style that text is asked for in, which the font itself may lack.
    DOCDRV::TFontStyle Style;
    // The code page that the font was selected with.
    int32_t CodePage = 2;

    DRV_FONT::CMissingGlyphs MissingGlyphs;
    // The codes of one byte that text was written in: what an embedded font has to show.
    std::array<bool, 256> UsedCodes{};
    DRV_FONT::CGlyphCache GlyphCache;

    const DRV_FONT::TFontInfo& Info() const { return m_info; }
    bool HasName(DRV_FONT::TFontSelMode kind, const DOCDRV::TFontKey& key) const;

    double Size() const { return m_size; }
    // Leads from 1/1000 em to the lengths of the text. Before a font gets a size, its text is measured in 1/1000 em.
    double Scale() const { return m_scale; }
    void SetSize(double size);

    // The character and the width of each code. Fonts whose codes have two bytes have no such widths.
    const DRV_FONT::TCodeTable& Codes() const { return m_codes; }
    std::span<const float> Widths() const { return m_widths; }

    // Finds a character of new text, in the form that the font's encoding mode tells. What the font lacks goes to its
    // missing glyphs. Text that is written makes its glyphs a part of the file. Fonts with codes of one byte aren't
    // asked for each character: they have their widths and their used codes.
    virtual DRV_FONT::TFontChar Encode(char32_t character, DRV_FONT::TTextUse use);

    // Reads the first code of text in a content stream, and tells which characters a code stands for.
    virtual DRV_FONT::TRawCode ReadCode(std::span<const uint8_t> text) const;
    virtual void AppendCharacters(uint32_t code, std::u16string& text) const;

    // Appends the outline of the glyph that such a code shows.
    virtual void AppendOutline(uint32_t code, const DRV_FONT::TGlyphMatrix& matrix,
                               DRV_FONT::TGlyphOutline& outline) const = 0;

protected:
    DRV_FONT::TFontInfo m_info;
    DRV_FONT::TCodeTable m_codes{};
    std::vector<float> m_widths;

private:
    double m_size = 10;
    double m_scale = 1;
};

namespace DRV_FONT {
using ::IFont;
}
