#pragma once

#include "core/errors/error_log.h"
#include "core/errors/work_budget.h"
#include "font/named_glyph_font.h"
#include "font/type1/type1_header.h"
#include "font/type1/type1_parts.h"
#include "font/type1/type1_private.h"

#include <span>

namespace DRV_FONT {

// A program as the /FontFile of a PDF file has it: clear text, then the encrypted part, and no zeros behind that.
struct TType1FontFile {
    DOCDRV::Bytes Data;
    size_t Length1 = 0;
    size_t Length2 = 0;
};

// The engine for Type 1 fonts. It keeps a decrypted copy of the program and needs the bytes no longer.
class CType1 final : public CNamedGlyphFont
{
public:
    CType1(std::span<const uint8_t> program, DOCDRV::CErrorLog& log, TType1Origin origin = TType1Origin::File)
        : CType1(SplitType1Program(program), log, origin)
    {}

    size_t GlyphCount() const override { return m_private.Glyphs().size(); }
    uint16_t GetGlyphWidth(uint16_t glyph) const override;
    void GetGlyphOutline(uint16_t glyph, const TGlyphMatrix& matrix, TGlyphOutline& outline) const override;

    // The whole program, in which those of the glyphs that have a width get it. It can get a kBlankGlyph, too.
    TType1FontFile WriteFontProgram(std::span<const TSubsetGlyph> glyphs = {}) const;

private:
    CType1(TType1Parts parts, DOCDRV::CErrorLog& log, TType1Origin origin);
    void Describe(TType1Origin origin);
    std::array<int16_t, 4> MeasureAllGlyphs() const;
    int16_t TopOf(char32_t character, int16_t missing) const;
    void Draw(uint16_t glyph, const TGlyphMatrix& matrix, TGlyphOutline& outline, DOCDRV::WorkBudget& budget) const;
    void LogDamagedGlyph(const DOCDRV::CDrvException& error) const;

    DOCDRV::CErrorLog& m_log;
    const DOCDRV::Bytes m_clearText;
    const TType1Header m_header;
    const CType1Private m_private;
    const int32_t m_unitsPerEm;
};

} // namespace DRV_FONT
