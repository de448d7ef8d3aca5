#pragma once

#include "font/cff/cff.h"
#include "font/truetype/truetype_base.h"

#include <memory>

namespace DRV_FONT {

// The engine of OpenType fonts whose outlines stand in a CFF table.
class COpenType : public CTrueTypeBase
{
public:
    COpenType(std::span<const uint8_t> program, DOCDRV::CErrorLog& log, const TSfntOptions& options = {});

    const CCFF& CFF() const { return m_cff; }

    uint16_t GetGlyphWidth(uint16_t glyph) const override;
    void GetGlyphOutline(uint16_t glyph, const TGlyphMatrix& matrix, TGlyphOutline& outline) const override
    {
        m_cff.GetGlyphOutline(glyph, matrix, outline);
    }

    // The CFF table has names and an encoding too.
    uint16_t FindGlyph(char32_t character) const override;
    uint16_t FindGlyphByCode(uint8_t code) const override;
    uint16_t FindGlyphByName(std::string_view name) const override { return m_cff.FindGlyphByName(name); }
    std::string_view GlyphName(uint16_t glyph) const override { return m_cff.GlyphName(glyph); }
    uint16_t CIDToGID(uint16_t cid) const override { return m_cff.CIDToGID(cid); }

private:
    CCFF m_cff;
};

// The outlines of a bare CFF program or of an OpenType font; null for the other engines.
const CCFF* CFFOf(const IRasterFont& program);

bool HasCFFOutlines(std::span<const uint8_t> file, uint32_t face);

// The engine for a program of a PDF file in either format. Its tables tell which, as its first bytes often don't.
std::unique_ptr<CTrueTypeBase> LoadEmbeddedFont(std::span<const uint8_t> program, DOCDRV::CErrorLog& log);

} // namespace DRV_FONT
