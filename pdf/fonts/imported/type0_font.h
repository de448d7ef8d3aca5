#pragma once

#include "font/cmap/cmap.h"
#include "pdf/fonts/imported/cid_font.h"
#include "pdf/fonts/imported/imported_font.h"

#include <vector>

namespace Corvane {

class CSubstituteFonts;

// The /Encoding of a composite font.
struct TCMapSource {
    struct TEmbedded {
        DOCDRV::CComprStream Stream;
        DRV_FONT::TCMapInfo Info; // from its dictionary
    };
    // Each builds on the next one, and the last on the predefined CMap, if that has a name.
    std::vector<TEmbedded> Embedded;
    std::string Name;
};

// An imported composite font: a CMap leads from its codes to the CIDs of its descendant.
class CPDFType0 final : public CPDFImportedFont
{
public:
    CPDFType0(CPDFCore& core, TFontDictInfo dict, TCMapSource encoding, TCIDFont descendant);
    ~CPDFType0() override;

    DRV_FONT::TRawCode ReadCode(std::span<const uint8_t> text) const override;
    void AppendCharacters(uint32_t code, std::u16string& text) const override;
    TProgramGlyph FindGlyph(uint32_t code) const override;

    bool PrepareForNewText() override { return false; }
    // Throws for that reason.
    DRV_FONT::TFontChar Encode(char32_t character, DRV_FONT::TTextUse use) override;

private:
    float WidthOf(uint32_t code) const override { return m_descendant.WidthOf(CodeMap().MapCode(code)); }
    const DRV_FONT::CCMap& CodeMap() const;
    std::shared_ptr<const DRV_FONT::CCMap> LoadCodeMap() const;
    std::shared_ptr<const DRV_FONT::CCMap> FindCodeMap(std::string_view name) const;
    bool IsVertical() const;
    const DRV_FONT::TCIDSystemInfo& Collection() const;

    uint16_t GlyphOfCID(const DRV_FONT::IRasterFont& program, uint16_t cid) const;
    // In another program than that of the file.
    uint16_t GlyphOfCharacter(const DRV_FONT::IRasterFont& program, char32_t character) const;
    TProgramGlyph FindSubstitute(uint32_t code) const;
    // By the collection or /ToUnicode, 0 when neither tells.
    char32_t ToldCharacter(uint32_t code) const;
    bool AppendCollectionText(uint32_t code, std::u16string& text) const;
    void ReportMissingCollection() const;
    bool AppendProgramText(uint16_t cid, std::u16string& text) const;

    DOCDRV::TKeptArray ListOfWidths(std::span<const DRV_FONT::TSubsetGlyph> glyphs) const;
    void Embed(const DRV_FONT::IRasterFont& source, const std::set<uint32_t>& usedCodes) override;
    std::vector<DRV_FONT::TSubsetGlyph> GlyphsIn(const DRV_FONT::IRasterFont& source,
                                                 const std::set<uint32_t>& usedCodes) const;

    const TCMapSource m_encoding;
    const TCIDFont m_descendant;

    // Each is loaded when it's first needed.
    mutable std::shared_ptr<const DRV_FONT::CCMap> m_codeMap;
    mutable std::optional<std::shared_ptr<const DRV_FONT::CCMap>> m_unicodeOfCIDs;
    mutable std::optional<DOCDRV::Bytes> m_cidToGID;
    mutable std::optional<std::vector<char32_t>> m_characterOfGlyphs;
    mutable std::unique_ptr<CSubstituteFonts> m_substitutes;
    mutable bool m_hasLoggedMissingFont = false;
    mutable bool m_hasLoggedMissingCollection = false;
};

} // namespace Corvane
