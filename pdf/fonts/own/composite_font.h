#pragma once

#include "font/cid_system_info.h"
#include "font/truetype/sfnt_encoding.h"
#include "pdf/fonts/own/font_base.h"
#include "pdf/ground/settings.h"

#include <array>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace Corvane {

// A Type 0 font with a TrueType or OpenType program, which can show any number of characters. When it's embedded, a
// glyph gets the next place in the subset as soon as it's first written, and that place is its code and its CID.
class CPDFCompositeFont : public CPDFFontBase
{
public:
    // The settings are those of the document when it's written.
    CPDFCompositeFont(TFontSource source, const TFontUse& use, const TSettings& settings);
    ~CPDFCompositeFont() override;

    DRV_FONT::TFontChar Encode(char32_t character, DRV_FONT::TTextUse use) override;
    double GetSpaceWidth() override;

    DRV_FONT::TRawCode ReadCode(std::span<const uint8_t> text) const override;
    void AppendCharacters(uint32_t code, std::u16string& text) const override;
    void AppendOutline(uint32_t code, const DRV_FONT::TGlyphMatrix& matrix,
                       DRV_FONT::TGlyphOutline& outline) const override;

    void ForEachChild(const Visitor& visit) const override;
    void Write(CPDFWriter& writer) override;

protected:
    uint16_t FindGlyph(char32_t character) const;
    // Makes a glyph a part of the file and returns its CID, which is the given one unless the font is embedded.
    uint16_t Use(uint16_t glyph, uint16_t cid, std::u16string_view text);
    // A code of some bytes with the measures of its CID.
    DRV_FONT::TRawCode Measured(uint32_t code, size_t length) const;

    // What differs when the codes are those of a CMap.
    virtual uint16_t CIDOfCode(uint32_t code) const { return static_cast<uint16_t>(code); }
    virtual DRV_FONT::TCIDSystemInfo Collection() const { return {"Adobe", "Identity", 0}; }
    virtual void WriteEncoding(CPDFWriter& writer) const;

private:
    class CDescendant;

    // What was found out about a character of new text.
    struct TCharacter {
        uint16_t Glyph = 0;
        uint16_t Width = 0;
        uint16_t CID = 0;
        bool IsKnown : 1 = false;
        bool IsUsed : 1 = false;
        bool IsSpace : 1 = false;
    };
    using TCharacterPage = std::array<TCharacter, 256>;

    struct TUsedGlyph {
        uint16_t Glyph;
        std::u16string Text;
    };

    TCharacter& Learn(char32_t character, DRV_FONT::TTextUse use);
    char32_t UnicodeOf(char32_t character, uint16_t glyph);
    const TUsedGlyph* FindUsed(uint32_t code) const;
    bool HasTrueTypeOutlines() const { return m_info.FileType == kFileTypeCompositeTrueType; }
    void Embed();
    void WriteDescendant(CPDFWriter& writer) const;

    const TSettings& m_settings;
    DRV_FONT::CSfntEncoding m_encoding;
    uint16_t m_spaceGlyph = 0;
    std::vector<std::unique_ptr<TCharacterPage>> m_characters;
    std::vector<char32_t> m_unicodeOfGlyph; // for text that doesn't tell it
    std::vector<uint16_t> m_cidOfGlyph;     // in the subset
    std::map<uint16_t, TUsedGlyph> m_used;  // by their CIDs

    const std::unique_ptr<CDescendant> m_descendant;
    const std::unique_ptr<DOCDRV::CStreamObj> m_toUnicode = std::make_unique<DOCDRV::CStreamObj>();
    const std::unique_ptr<DOCDRV::CStreamObj> m_cidSet = std::make_unique<DOCDRV::CStreamObj>();
};

} // namespace Corvane
