#pragma once

#include "pdf/fonts/encoding.h"
#include "pdf/fonts/own/font_base.h"

#include <array>
#include <functional>
#include <span>
#include <string_view>
#include <vector>

namespace Corvane {

// A font with codes of one byte. Text only marks the codes that it uses; which glyphs that takes is seen at the end.
class CPDFSimpleFont : public CPDFFontBase
{
public:
    void AppendOutline(uint32_t code, const DRV_FONT::TGlyphMatrix& matrix,
                       DRV_FONT::TGlyphOutline& outline) const override;

    // Embeds a font that was chosen without its program. Throws when its licence forbids that.
    void RequireProgram();

    void ForEachChild(const Visitor& visit) const override;
    void Write(CPDFWriter& writer) override;

protected:
    using TGlyphs = std::span<const DRV_FONT::TSubsetGlyph>;

    CPDFSimpleFont(TFontSource source, const TFontUse& use);

    // Gives each code the character that it has in a code page, and that character's glyph.
    void MapCodes(int32_t codePage, char16_t symbolBase, const std::function<uint16_t(char16_t)>& findGlyph);
    // The code page that the codes really have, which for a symbol font isn't the one that was asked for.
    int32_t BaseCodePage() const { return m_baseCodePage; }
    // The codes are those of an encoding that viewers know by name.
    bool HasNamedEncoding() const;
    // The glyphs that a viewer doesn't find by such an encoding, with their names.
    std::vector<CPDFEncoding::TRun> Differences() const;

    // Fills the font file with the program that shows the glyphs.
    virtual void Embed(TGlyphs glyphs) = 0;
    // Whether the font has an encoding dictionary.
    virtual bool NeedsDifferences() const { return false; }

    bool m_hasToUnicode = false;
    // The characters come from a cmap, and names may tell others, as "two.superior" does.
    bool m_mayHaveOtherNames = false;

private:
    // The name that the encoding has to give a code, empty when viewers know it.
    std::string_view WrittenName(const DRV_FONT::TSubsetGlyph& glyph) const;
    bool NeedsToUnicode() const;
    // .notdef, then those of the codes in use by their order.
    std::vector<DRV_FONT::TSubsetGlyph> UsedGlyphs() const;
    void WriteWidths(DOCDRV::CStream& out, TGlyphs glyphs) const;
    void WriteEncoding(CPDFWriter& writer);

    int32_t m_baseCodePage = 0;
    std::array<uint16_t, 256> m_glyphs{};
    const std::unique_ptr<CPDFEncoding> m_encoding = std::make_unique<CPDFEncoding>();
    const std::unique_ptr<DOCDRV::CStreamObj> m_toUnicode = std::make_unique<DOCDRV::CStreamObj>();
};

} // namespace Corvane
