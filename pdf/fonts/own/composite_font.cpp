/*
 * Writes a Type0 font with its CIDFont, from a program of the host. Encode looks a character up in
 * a cache, Learn fills that cache, and Use records in m_used the glyph and text behind each CID.
 * Reading codes, widths, /ToUnicode and the subset all go by m_used, so text has to be encoded
 * before Write. In an embedded font the CIDs are given out in the order of first use, without
 * gaps, and are also the glyph numbers of the subset.
 */
#include "pdf/fonts/own/composite_font.h"

#include "core/text/utf.h"
#include "font/cff/cff_subset.h"
#include "font/encodings/wide_code_pages.h"
#include "font/truetype/opentype.h"
#include "font/truetype/truetype_subset.h"
#include "font/vertical_glyph.h"
#include "pdf/fonts/own/cid_widths.h"
#include "pdf/fonts/own/cmap_node.h"
#include "pdf/fonts/own/to_unicode.h"
#include "pdf/writer/writer.h"

#include <algorithm>

namespace Corvane {

using namespace DOCDRV;
using namespace DRV_FONT;

namespace {

TEncodingMode EncodingModeOf(int32_t codePage)
{
    if (codePage == PDF_CP_GLYPH_INDEX) return TEncodingMode::GlyphIndex;
    if (IsDoubleByteCodePage(codePage)) return TEncodingMode::DoubleByte;
    // Both ends of the range are excluded, and what is left over counts as Unicode.
    return codePage > PDF_CP_UNICODE && codePage < PDF_CP_MAC_ROMAN ? TEncodingMode::CJK : TEncodingMode::Unicode;
}

// One bit for each of the first CIDs.
Bytes CIDSetOf(size_t count)
{
    Bytes bits(count / 8, 0xFF);
    // The rest fills a byte from its highest bit: for 11 CIDs, 0xFF00 >> 3 is 0x1FE0, whose low
    // byte 0xE0 has three bits set.
    if (count % 8 != 0) bits.push_back(static_cast<uint8_t>(0xFF00 >> count % 8));
    return bits;
}

} // namespace

// The CIDFont dictionary.
class CPDFCompositeFont::CDescendant : public CBaseObject
{
public:
    // Runs while the font is still being made, so it may only keep the reference. The font owns
    // this object and outlives it.
    explicit CDescendant(const CPDFCompositeFont& font) : m_font(font) { SetUsed(); }
    void Write(CPDFWriter& writer) override { m_font.WriteDescendant(writer); }

private:
    const CPDFCompositeFont& m_font;
};

CPDFCompositeFont::CPDFCompositeFont(TFontSource source, const TFontUse& use, const TSettings& settings)
    : CPDFFontBase(std::move(source), use),
      m_settings(settings),
      m_encoding(Program<CTrueTypeBase>().EncodingFor(use.CodePage, true)),
      m_descendant(std::make_unique<CDescendant>(*this))
{
    const bool isTrueType = dynamic_cast<const CTrueType*>(&Program()) != nullptr;
    m_info.Type = PDF_FONT_KIND_COMPOSITE;
    m_info.FileType = isTrueType ? kFileTypeCompositeTrueType : kFileTypeCompositeCFF;
    m_info.EncodingMode = EncodingModeOf(use.CodePage);
    m_info.IsSymbolic = m_encoding.SymbolBase() || use.CodePage == PDF_CP_SYMBOL;
    // Without a CMap nothing but the program tells what the codes show.
    m_info.IsEmbedded = use.Embed || use.CodePage != kCodePageCMap || m_info.IsSymbolic;
    m_info.ForbidsEmbedding = m_info.ProhibitsEditing = false;
    Describe(isTrueType ? CPDFFontFile::TKind::TrueType : CPDFFontFile::TKind::Other, false);
    m_toUnicode->SetUsed();
    m_cidSet->SetUsed();

    // The ground for the tables below. For glyph indices in a font without symbols it stays as it
    // is.
    FillCodeTable(m_codes, PDF_CP_1252);
    if (m_info.IsSymbolic)
        FillCodeTable(m_codes, PDF_CP_SYMBOL, m_encoding.SymbolBase().value_or(kSymbolBase));
    else if (use.CodePage != PDF_CP_GLYPH_INDEX)
        FillCodeTable(m_codes, use.CodePage);
    m_spaceGlyph = FindGlyph(' ');
    // CID 0 is taken by the missing glyph, so the first glyph that Use adds gets 1. That lets 0 in
    // m_cidOfGlyph mean that a glyph has no CID yet.
    m_used[0] = {};
    if (!m_info.IsEmbedded) return;
    m_cidOfGlyph.resize(Program().GlyphCount());
    Use(m_spaceGlyph, 0, u" ");
    // A font for a form takes in the glyphs of its whole code table at once, whatever text is
    // encoded later.
    for (size_t code = '!'; IsForForm() && code < m_codes.size(); ++code) {
        if (const uint16_t glyph = FindGlyph(m_codes[code])) Use(glyph, 0, {&m_codes[code], 1});
    }
}

// Stands here because the unique_ptr needs the complete CDescendant to delete it.
CPDFCompositeFont::~CPDFCompositeFont() = default;

uint16_t CPDFCompositeFont::FindGlyph(char32_t character) const
{
    if (!m_info.IsSymbolic) {
        const auto findGlyph = [this](char32_t wanted) { return m_encoding.Glyph(wanted); };
        return m_info.IsVertical ? FindVerticalGlyph(Program(), character, findGlyph) : findGlyph(character);
    }
    // A symbol is given by its code or by its private character.
    if (character < m_codes.size()) character = m_codes[character];
    // Without a symbol base in the encoding, a character on the private page is searched by its
    // low byte as a code of the program.
    if (m_encoding.SymbolBase() || character >> 8 != kSymbolBase >> 8) return m_encoding.Glyph(character);
    return Program().FindGlyphByCode(static_cast<uint8_t>(character));
}

// Returns the CID that stands for the glyph. When embedded, the cid passed in is ignored and the
// next free number is taken: after the space with 1, a first A gets 2 and later ones get 2 again.
// The text of the first use stays, even if another character leads to the same glyph. Otherwise
// the cid is kept as given.
uint16_t CPDFCompositeFont::Use(uint16_t glyph, uint16_t cid, std::u16string_view text)
{
    if (m_info.IsEmbedded) {
        if (glyph == 0 || m_cidOfGlyph[glyph] != 0) return m_cidOfGlyph[glyph];
        cid = m_cidOfGlyph[glyph] = static_cast<uint16_t>(m_used.size());
    }
    m_used.try_emplace(cid, TUsedGlyph{glyph, std::u16string(text)});
    return cid;
}

TFontChar CPDFCompositeFont::Encode(char32_t character, TTextUse use)
{
    const size_t page = character >> 8;
    TCharacter* known =
        page < m_characters.size() && m_characters[page] ? &(*m_characters[page])[character & 0xFF] : nullptr;
    // A character that was only measured has its width but no CID, so writing it goes through
    // Learn once more.
    if (!known || !(use == TTextUse::Writing ? known->IsUsed : known->IsKnown)) known = &Learn(character, use);
    return {static_cast<double>(known->Width), known->CID, known->IsSpace};
}

double CPDFCompositeFont::GetSpaceWidth()
{
    // In this mode the character 32 would mean glyph 32, so the width is taken from the glyph
    // found for the space.
    const bool takesGlyphs = m_info.EncodingMode == TEncodingMode::GlyphIndex;
    return takesGlyphs ? Program().GetGlyphWidth(m_spaceGlyph) : IFont::GetSpaceWidth();
}

// What the font lacks comes here each time.
CPDFCompositeFont::TCharacter& CPDFCompositeFont::Learn(char32_t character, TTextUse use)
{
    const size_t page = character >> 8;
    m_characters.resize(std::max(m_characters.size(), page + 1));
    if (!m_characters[page]) m_characters[page] = std::make_unique<TCharacterPage>();
    TCharacter& entry = (*m_characters[page])[character & 0xFF];

    if (m_info.EncodingMode == TEncodingMode::GlyphIndex) {
        entry.Glyph = character < Program().GlyphCount() ? static_cast<uint16_t>(character) : 0;
        entry.IsSpace = entry.Glyph != 0 && entry.Glyph == m_spaceGlyph;
    } else {
        entry.Glyph = FindGlyph(character);
        entry.IsSpace = character == ' ' || character == m_codes[' '];
    }
    entry.Width = Program().GetGlyphWidth(entry.Glyph);
    if (entry.Glyph == 0) {
        MissingGlyphs.Add(character);
        // IsKnown stays false, so that Encode comes back and the character is reported again.
        return entry;
    }
    entry.IsKnown = true;
    if (use == TTextUse::Writing) {
        std::u16string text;
        if (const char32_t unicode = UnicodeOf(character, entry.Glyph)) AppendUTF16(text, unicode);
        // The second argument counts only in a font that isn't embedded, where the code is the
        // glyph's number in the host's program.
        entry.CID = Use(entry.Glyph, entry.Glyph, text);
        entry.IsUsed = true;
    }
    return entry;
}

// 0 when nothing tells it.
char32_t CPDFCompositeFont::UnicodeOf(char32_t character, uint16_t glyph)
{
    const bool isUnicode = m_info.EncodingMode == TEncodingMode::Unicode;
    // A glyph has one text, and the other hyphens often share that of the usual one.
    constexpr char32_t kOtherHyphens[] = {0xAD, 0x2010, 0x2011};
    if (isUnicode && std::ranges::count(kOtherHyphens, character) != 0 && glyph == FindGlyph('-')) return '-';
    if (isUnicode) return IsHighSurrogate(character) ? kReplacementCharacter : character;
    const bool isDoubleByte = m_info.EncodingMode == TEncodingMode::DoubleByte;
    const auto& program = Program<CTrueTypeBase>();
    const CCMapSubtable* const unicode = isDoubleByte ? program.FindCMap(kUnicodeCMap) : nullptr;
    // Without a Unicode table in the program, a double-byte code can't be led back to a character,
    // and the glyph gets no text.
    if (isDoubleByte && !unicode) return 0;
    // Built once, at the first need. It leads back from glyphs to characters, so it doesn't depend
    // on the character asked for.
    if (m_unicodeOfGlyph.empty())
        m_unicodeOfGlyph = (unicode ? CSfntEncoding(*unicode, program.GlyphCount()) : m_encoding).CharactersOfGlyphs();
    return m_unicodeOfGlyph[glyph] != 0 ? m_unicodeOfGlyph[glyph] : kReplacementCharacter;
}

const CPDFCompositeFont::TUsedGlyph* CPDFCompositeFont::FindUsed(uint32_t code) const
{
    const auto found = m_used.find(CIDOfCode(code));
    return found == m_used.end() ? nullptr : &found->second;
}

TRawCode CPDFCompositeFont::Measured(uint32_t code, size_t length) const
{
    const TUsedGlyph* const used = FindUsed(code);
    // A code that was never written has no glyph here and takes no width.
    const float width = used ? Program().GetGlyphWidth(used->Glyph) : 0;
    return {.Code = code,
            .Length = static_cast<uint8_t>(length),
            .Width = width,
            .OriginX = width / 2,
            .OriginY = kVerticalOrigin};
}

TRawCode CPDFCompositeFont::ReadCode(std::span<const uint8_t> text) const
{
    // A single byte left at the end is given back with its own length and no code, so a reader can
    // step past it.
    if (text.size() < 2) return {.Length = static_cast<uint8_t>(text.size())};
    return Measured(U16At(text, 0), 2);
}

void CPDFCompositeFont::AppendCharacters(uint32_t code, std::u16string& text) const
{
    if (const TUsedGlyph* const used = FindUsed(code)) text += used->Text;
}

void CPDFCompositeFont::AppendOutline(uint32_t code, const TGlyphMatrix& matrix, TGlyphOutline& outline) const
{
    if (const TUsedGlyph* const used = FindUsed(code)) Program().GetGlyphOutline(used->Glyph, matrix, outline);
}

void CPDFCompositeFont::ForEachChild(const Visitor& visit) const
{
    visit(*m_descriptor);
    visit(*m_descendant);
    // For a known collection readers can derive the text from the CIDs, so /ToUnicode is only kept
    // for identity ones.
    if (Collection().IsIdentityOrdering()) visit(*m_toUnicode);
    const int32_t part = PDFAName(m_settings.Document.PDFVersion).Part;
    // Part 1 of PDF/A gets the set with any embedded program; when the part is 0, only outlines
    // other than TrueType do. Embed fills the stream only if it was numbered.
    if (m_file && (part == 1 || (part == 0 && !HasTrueTypeOutlines()))) visit(*m_cidSet);
}

void CPDFCompositeFont::Embed()
{
    std::vector<TSubsetGlyph> glyphs;
    // Relies on m_used running in the order of its CIDs. As these have no gaps, the place of a
    // glyph in the list is its CID, which both subset forms and the CIDSet need.
    for (const auto& [cid, used] : m_used) glyphs.push_back({used.Glyph, cid});
    if (HasTrueTypeOutlines()) {
        SetProgramFile(WriteFontSubset(Program<CTrueType>(), glyphs, TSubsetCodes::GlyphIndex));
    } else {
        const CCFF& outlines = Program<COpenType>().CFF();
        SetProgramFile(WriteCFFSubset(outlines, glyphs, BaseFont().Name(), TCFFSubsetForm::ByIndex).Program);
        m_file->Subtype = CPDFFontFile::TSubtype::CIDFontType0C;
    }
    if (!m_cidSet->IsNumbered()) return;
    m_cidSet->Stream = CComprStream(CIDSetOf(glyphs.size()));
    m_descriptor->CIDSet = m_cidSet.get();
}

void CPDFCompositeFont::Write(CPDFWriter& writer)
{
    // The program and /ToUnicode can only be made now, when the used glyphs are settled.
    if (m_file) Embed();
    if (m_toUnicode->IsNumbered()) {
        std::map<uint16_t, std::u16string> texts;
        for (const auto& [cid, used] : m_used) {
            if (!used.Text.empty()) texts.emplace_hint(texts.end(), cid, used.Text);
        }
        m_toUnicode->Stream = CComprStream(WriteToUnicodeCMap(texts, 2));
    }
    writer.BeginDictionary(*this);
    writer.Out().Printf("/Type/Font/Subtype/Type0/BaseFont%n", BaseFont().Text());
    WriteEncoding(writer);
    writer.Out().Printf("/DescendantFonts[%R]", m_descendant->Reference());
    writer.WriteReference("/ToUnicode", m_toUnicode.get());
    writer.EndDictionary(*this);
}

void CPDFCompositeFont::WriteEncoding(CPDFWriter& writer) const
{
    writer.Out().Write(m_info.IsVertical ? "/Encoding/Identity-V" : "/Encoding/Identity-H");
}

void CPDFCompositeFont::WriteDescendant(CPDFWriter& writer) const
{
    writer.BeginDictionary(*m_descendant);
    CStream& out = writer.Out();
    out.Printf("/Type/Font/Subtype/CIDFontType%d/BaseFont%n", HasTrueTypeOutlines() ? 2 : 0, BaseFont().Text());
    WriteCIDSystemInfo(writer, Collection(), *m_descendant);
    writer.WriteReference("/FontDescriptor", m_descriptor.get());
    // Right because the subset is numbered by CID: CID 2 is its glyph 2.
    if (m_file && HasTrueTypeOutlines()) out.Write("/CIDToGIDMap/Identity");
    std::vector<TCIDWidth> widths;
    // Comes in ascending order, as WriteCIDWidths requires. There is no /DW, since PDF takes 1000
    // without it, the very width that is left out of the list.
    for (const auto& [cid, used] : m_used) widths.push_back({cid, Program().GetGlyphWidth(used.Glyph)});
    WriteCIDWidths(out, widths);
    writer.EndDictionary(*m_descendant);
}

} // namespace Corvane
