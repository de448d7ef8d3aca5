/*
 * Joins the tables of an OpenType font with the CFF program inside it. COpenType asks both sides
 * for glyphs and widths and falls back from one to the other, with glyph 0 meaning not found. The
 * loading functions choose the engine by the presence of a CFF table.
 */
#include "font/truetype/opentype.h"

#include "core/bytes/byte_reader.h"
#include "core/errors/error.h"
#include "font/truetype/truetype.h"

namespace DRV_FONT {

using namespace DOCDRV;

// The base must be built first, because m_cff takes its table and units from it. The font is
// symbolic when either side says so.
COpenType::COpenType(std::span<const uint8_t> program, CErrorLog& log, const TSfntOptions& options)
    : CTrueTypeBase(program, log, options, "CFF ", Error::CFFTableNotFound), m_cff(Table("CFF "), log, UnitsPerEm())
{
    SetGlyphCount(m_cff.GlyphCount());
    m_info.IsSymbolic |= m_cff.Info().IsSymbolic;
}

uint16_t COpenType::GetGlyphWidth(uint16_t glyph) const
{
    return HasWidths() ? CTrueTypeBase::GetGlyphWidth(glyph) : m_cff.GetGlyphWidth(glyph);
}

uint16_t COpenType::FindGlyph(char32_t character) const
{
    const uint16_t glyph = CTrueTypeBase::FindGlyph(character);
    return glyph != 0 ? glyph : m_cff.FindGlyph(character);
}

// Codes belong to the CFF encoding first, the reverse of the order for characters.
uint16_t COpenType::FindGlyphByCode(uint8_t code) const
{
    const uint16_t glyph = m_cff.FindGlyphByCode(code);
    return glyph != 0 ? glyph : CTrueTypeBase::FindGlyphByCode(code);
}

// The result points into the program and lives no longer than it.
const CCFF* CFFOf(const IRasterFont& program)
{
    const auto* const openType = dynamic_cast<const COpenType*>(&program);
    return openType ? &openType->CFF() : dynamic_cast<const CCFF*>(&program);
}

bool HasCFFOutlines(std::span<const uint8_t> file, uint32_t face)
{
    // A face that doesn't exist falls back to the beginning of the file.
    const auto directory = ByteReader(file).Window(FindFace(file, face).value_or(0), file.size());
    return FindTable(ReadSfntDirectory(directory), "CFF ").Length != 0;
}

std::unique_ptr<CTrueTypeBase> LoadEmbeddedFont(std::span<const uint8_t> program, CErrorLog& log)
{
    const TSfntOptions options{.IsEmbedded = true};
    if (HasCFFOutlines(program, 0)) return std::make_unique<COpenType>(program, log, options);
    return std::make_unique<CTrueType>(program, log, options);
}

} // namespace DRV_FONT
