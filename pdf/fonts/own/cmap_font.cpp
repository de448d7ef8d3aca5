/*
 * Encodes text by a CMap: EncodeNext cuts one code off the text, maps it to a CID and finds the
 * glyph by that CID or by its character. WritesOwnCodes decides what the file gets. When it holds,
 * reading, collection and /Encoding go by the CMap; otherwise they are left to the base class and
 * its codes of two bytes. The overrides have to agree on this choice, or the text would be read by
 * another encoding than it was written in.
 */
#include "pdf/fonts/own/cmap_font.h"

#include "core/errors/error.h"
#include "font/truetype/opentype.h"
#include "pdf/fonts/own/cmap_node.h"
#include "pdf/writer/writer.h"

namespace Corvane {

using namespace DOCDRV;
using namespace DRV_FONT;

CPDFCMapFont::CPDFCMapFont(TFontSource source, const TFontUse& use, const TSettings& settings, TCMapPair cmap)
    : CPDFCompositeFont(std::move(source), use, settings), m_cmap(std::move(cmap))
{
    const CCMap& codes = *m_cmap.Codes;
    const auto* const openType = dynamic_cast<const COpenType*>(&Program());
    // Only an OpenType program whose CFF names a collection can be compared. The others are
    // searched by character, as are those of an identity collection that isn't the CMap's.
    if (const auto own = openType ? openType->CFF().Head().CIDSystemInfo() : std::nullopt) {
        m_hasCIDs = own->IsSameCollection(codes.Info().Collection);
        // A font for several languages numbers its glyphs in its own way. They are found by their characters.
        if (!m_hasCIDs && !own->IsIdentityOrdering()) throw CDrvException(Error::CIDFontAndCMapFileIncompatible);
    }
    m_info.IsVertical = codes.IsVertical();
    if (!codes.IsIdentityOrdering() || codes.GetMaxCodeLength() == 1) m_info.EncodingMode = TEncodingMode::CMap;
}

TFontChar CPDFCMapFont::EncodeNext(TextView& text, TTextUse use)
{
    const CCMap& codes = *m_cmap.Codes;
    const TCMapCode code = text.Visit([&](auto units) {
        if constexpr (std::is_same_v<decltype(units), std::string_view>)
            return codes.DecodeCode(BytesOf(units));
        else
            return codes.DecodeCodeUnits(units);
    });
    // What is cut off is counted in units of the text, which for UTF-16 needn't be the bytes of
    // the code, so the length of the code is asked for separately.
    const auto length = static_cast<uint8_t>(text.IsUTF16() ? codes.LengthOfCode(code.Value) : code.Length);
    text = text.substr(code.Length);

    const uint16_t cid = codes.MapCode(code.Value);
    // The space of the East Asian encodings is one of half an em, for which few fonts have a glyph of its own.
    constexpr char32_t kEnSpace = 0x2002;
    char32_t character = m_cmap.ToUnicode->MapCodeToCharacter(cid);
    if (character == kEnSpace && code.Value == ' ') character = ' ';
    // CID 0 goes straight to glyph 0, without a search for its character.
    const uint16_t glyph = m_hasCIDs ? Program().CIDToGID(cid) : cid != 0 ? FindGlyph(character) : 0;
    if (glyph == 0) MissingGlyphs.Add(code.Value);

    TFontChar encoded{m_info.IsVertical ? -kVerticalAdvance : Program().GetGlyphWidth(glyph), code.Value,
                      character == ' ', length};
    // Measuring has to end before Use, which would add the glyph to those that are written.
    if (use == TTextUse::Measuring) return encoded;
    std::u16string characters;
    m_cmap.ToUnicode->MapCodeToUnicode(cid, characters);
    const uint16_t place = Use(glyph, cid, characters);
    // An embedded font is shown by the CIDs that Use gives out, any other by the code of the CMap.
    return m_info.IsEmbedded ? TFontChar{encoded.Width, place, encoded.IsSpace} : encoded;
}

TRawCode CPDFCMapFont::ReadCode(std::span<const uint8_t> text) const
{
    if (!WritesOwnCodes()) return CPDFCompositeFont::ReadCode(text);
    const TCMapCode code = m_cmap.Codes->DecodeCode(text);
    return Measured(code.Value, code.Length);
}

uint16_t CPDFCMapFont::CIDOfCode(uint32_t code) const
{
    return WritesOwnCodes() ? m_cmap.Codes->MapCode(code) : CPDFCompositeFont::CIDOfCode(code);
}

TCIDSystemInfo CPDFCMapFont::Collection() const
{
    return WritesOwnCodes() ? m_cmap.Codes->Info().Collection : CPDFCompositeFont::Collection();
}

void CPDFCMapFont::ForEachChild(const Visitor& visit) const
{
    CPDFCompositeFont::ForEachChild(visit);
    // The same condition as in WriteEncoding, which refers to this node.
    if (WritesOwnCodes() && m_cmap.Embedded) visit(*m_cmap.Embedded);
}

void CPDFCMapFont::WriteEncoding(CPDFWriter& writer) const
{
    if (!WritesOwnCodes())
        CPDFCompositeFont::WriteEncoding(writer);
    else if (m_cmap.Embedded)
        writer.WriteReference("/Encoding", m_cmap.Embedded.get());
    else
        writer.Out().Printf("/Encoding/%n", m_cmap.Codes->Info().Name);
}

} // namespace Corvane
