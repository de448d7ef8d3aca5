#pragma once

#include "pdf/fonts/imported/ansi_font_base.h"
#include "pdf/fonts/imported/simple_glyphs.h"

#include <unordered_map>

namespace Corvane {

class CSubstituteFonts;
enum class TProgramCodes : uint8_t;

// An imported simple font with outlines: Type 1, CFF, TrueType or OpenType, which its program tells, or none embedded.
class CPDFAnsiFont final : public CPDFAnsiFontBase
{
public:
    CPDFAnsiFont(CPDFCore& core, TFontDictInfo dict, TSimpleFontCodes codes);
    ~CPDFAnsiFont() override;

    DRV_FONT::TRawCode ReadCode(std::span<const uint8_t> text) const override;
    TProgramGlyph FindGlyph(uint32_t code) const override;

    void AppendCharacters(uint32_t code, std::u16string& text) const override;

    void LoadWidths() override;
    // New text gets the codes that the font has; the font itself stays as it is.
    bool PrepareForNewText() override;
    DRV_FONT::TFontChar Encode(char32_t character, DRV_FONT::TTextUse use) override;

private:
    float WidthOf(uint32_t code) const override;
    std::string_view GlyphNameOf(uint8_t code) const override;
    TCodeMeaning MeaningOf(uint8_t code) const;
    bool IsSpace(const TCodeMeaning& meaning) const;
    char16_t SymbolOf(uint8_t code) const;
    TProgramGlyph ChooseGlyph(uint8_t code) const;
    bool IsUndefined(uint8_t code) const;
    std::u16string OwnTextOf(uint8_t code) const;
    char32_t ToldCharacter(uint8_t code) const;
    bool Lacks(uint8_t code) const;

    void Embed(const DRV_FONT::IRasterFont& source, const std::set<uint32_t>& usedCodes) override;
    std::vector<DRV_FONT::TSubsetGlyph> GlyphsIn(const DRV_FONT::IRasterFont& source,
                                                 const std::set<uint32_t>& usedCodes) const;
    TProgramCodes CodesFor(std::span<const DRV_FONT::TSubsetGlyph> shown) const;
    std::map<uint16_t, std::u16string> TextsOf(std::span<const DRV_FONT::TSubsetGlyph> glyphs,
                                               const DRV_FONT::IRasterFont* names) const;
    void SpellOutWidths();
    void NameGlyphs(const DRV_FONT::IRasterFont& source, std::span<const DRV_FONT::TSubsetGlyph> glyphs);

    bool m_isStandardSymbols = false;
    bool m_takesNewText = false;
    std::unordered_map<char32_t, uint8_t> m_codeOf; // what shows a character, for new text
    mutable std::unique_ptr<CSubstituteFonts> m_substitutes;
    mutable std::vector<std::optional<TProgramGlyph>> m_glyphs; // of each code, once it was asked for
};

} // namespace Corvane
