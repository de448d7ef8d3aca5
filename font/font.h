#pragma once

#include "core/objects/base_resource.h"
#include "font/encodings/font_code_pages.h"
#include "font/font_info.h"
#include "font/glyphs/glyph_cache.h"
#include "font/glyphs/glyph_outline.h"
#include "font/glyphs/missing_glyphs.h"

#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace Corvane {
class CPDFFontDescriptor;
}

namespace DRV_FONT {

// Of vertical text, where nothing else is told (/DW2): how far the origin of a glyph lies above the baseline, and how
// far a character moves on. In 1/1000 em.
inline constexpr float kVerticalOrigin = 880, kVerticalAdvance = -1000;

// A character of new text in a font. With the width in front it comes back in registers, which text of many pages
// shows.
struct TFontChar {
    double Width = 0;
    uint32_t Code = 0;
    bool IsSpace = false;
    uint8_t Length = 2; // of the code, in bytes
};

// A code of text in a content stream.
struct TRawCode {
    uint32_t Code = 0;
    uint8_t Length = 0; // in bytes, 0 behind the end of the text
    float Width = 0;    // in 1/1000 em, like what follows

    // In a vertical font: how far the code moves the position of the text upwards, and the point of its glyph that is
    // put on that position.
    float VerticalAdvance = kVerticalAdvance;
    float OriginX = 0;
    float OriginY = 0;

    // Word spacing only comes on top of this one.
    bool IsSpace() const { return Length == 1 && Code == ' '; }
};

enum class TTextUse : uint8_t { Measuring, Writing };

} // namespace DRV_FONT

// A font of a document. The host holds it by this name too. Whatever works on all fonts alike stands in functions
// around it: font_text.h measures and writes text.
//
// A font has codes of one byte, unless its class says something else.
struct IFont : public DOCDRV::CBaseResource {
    IFont() : CBaseResource(DOCDRV::TResourceKind::Font) {}

    // The style that text is asked for in, which the font itself may lack.
    DOCDRV::TFontStyle Style;
    // The one that it was selected in. The same request leads back to the font, whatever style its text has got since.
    DOCDRV::TFontStyle SelectedStyle;
    // The code page that the font was selected with.
    int32_t CodePage = 2;

    DRV_FONT::CMissingGlyphs MissingGlyphs;
    // The codes of one byte that text was written in: what an embedded font has to show.
    std::array<bool, 256> UsedCodes{};
    DRV_FONT::CGlyphCache GlyphCache;

    const DRV_FONT::TFontInfo& Info() const { return m_info; }
    // The descriptor that an imported font came with, or null.
    virtual const Corvane::CPDFFontDescriptor* Descriptor() const { return nullptr; }

    double Size() const { return m_size; }
    // Leads from 1/1000 em to the lengths of the text. Before a font gets a size, its text is measured in 1/1000 em.
    double Scale() const { return m_scale; }
    void SetSize(double size);

    // The character and the width of each code. Fonts whose codes have two bytes have no such widths.
    const DRV_FONT::TCodeTable& Codes() const { return m_codes; }
    std::span<const float> Widths() const { return m_widths; }
    // Comes before the host sees them: some imported fonts have theirs only in a program.
    virtual void LoadWidths() {}
    // The codes of one byte that the font's program has no glyph for.
    const std::array<bool, 256>& LackingCodes() const { return m_lackingCodes; }

    // Comes before new text is set in the font, and answers whether it takes any: an imported one only then looks at
    // what its program has.
    virtual bool PrepareForNewText() { return true; }

    // Finds a character of new text, in the form that the font's encoding mode tells. What the font lacks goes to its
    // missing glyphs. Text that is written makes its glyphs a part of the file. Fonts with codes of one byte aren't
    // asked for each character: they have their widths and their used codes.
    virtual DRV_FONT::TFontChar Encode(char32_t character, DRV_FONT::TTextUse use);
    // The same in the mode CMap: takes the first code off a text that isn't empty.
    virtual DRV_FONT::TFontChar EncodeNext(DOCDRV::TextView& text, DRV_FONT::TTextUse use);

    // In 1/1000 em.
    virtual double GetSpaceWidth() { return Encode(' ', DRV_FONT::TTextUse::Measuring).Width; }

    // Reads the first code of text in a content stream, and tells which characters a code stands for.
    virtual DRV_FONT::TRawCode ReadCode(std::span<const uint8_t> text) const;
    virtual void AppendCharacters(uint32_t code, std::u16string& text) const;

    // Appends the outline of the glyph that such a code shows. The matrix leads from 1/1000 em to the device. Problems
    // of the font's program go to the error log that the font was made with.
    virtual void AppendOutline(uint32_t code, const DRV_FONT::TGlyphMatrix& matrix,
                               DRV_FONT::TGlyphOutline& outline) const = 0;

protected:
    DRV_FONT::TFontInfo m_info;
    DRV_FONT::TCodeTable m_codes{};
    std::vector<float> m_widths;
    std::array<bool, 256> m_lackingCodes{};

private:
    double m_size = 10;
    double m_scale = 1;
};

namespace DRV_FONT {
using ::IFont;
}
