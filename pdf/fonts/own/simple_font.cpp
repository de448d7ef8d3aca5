/*
 * Builds fonts with one-byte codes and writes them once the used codes are known. A derived
 * constructor calls MapCodes, which ties codes to characters, glyphs and widths; text then marks
 * entries of UsedCodes. At the end UsedGlyphs turns those marks into the list from which the
 * program, the encoding differences, the ToUnicode CMap and the widths are all made, so they agree
 * with each other.
 */
#include "pdf/fonts/own/simple_font.h"

#include "core/errors/error.h"
#include "font/encodings/glyph_name_text.h"
#include "font/encodings/glyph_names.h"
#include "pdf/fonts/own/to_unicode.h"
#include "pdf/writer/writer.h"

#include <algorithm>
#include <corvane.h>

namespace Corvane {

using namespace DOCDRV;
using namespace DRV_FONT;

namespace {

constexpr char16_t kNoBreakSpace = 0xA0;
constexpr char16_t kSoftHyphen = 0xAD;
constexpr uint8_t kMacNoBreakSpace = 202;

} // namespace

CPDFSimpleFont::CPDFSimpleFont(TFontSource source, const TFontUse& use) : CPDFFontBase(std::move(source), use)
{
    m_toUnicode->SetUsed();
    UsedCodes.fill(use.IsForForm);
    // The space counts as used even without text, so the list of shown glyphs is never empty and
    // Write can take its front and back.
    UsedCodes[' '] = true;
}

void CPDFSimpleFont::MapCodes(int32_t codePage, char16_t symbolBase, const std::function<uint16_t(char16_t)>& findGlyph)
{
    m_baseCodePage = codePage;
    m_info.IsSymbolic = codePage == PDF_CP_SYMBOL;
    FillCodeTable(m_codes, codePage, symbolBase);
    // Both encodings call it "space".
    if (codePage == PDF_CP_1252) m_codes[kNoBreakSpace] = ' ';
    if (codePage == PDF_CP_MAC_ROMAN) m_codes[kMacNoBreakSpace] = ' ';

    m_widths.resize(m_codes.size());
    for (size_t code = 0; code < m_codes.size(); ++code) {
        // In the other code pages the no-break space keeps its own character if the font has a
        // glyph for it. Otherwise it becomes a space here, before the lookup, so it gets the
        // space's glyph and width instead of those of .notdef.
        if (!m_info.IsSymbolic && m_codes[code] == kNoBreakSpace && findGlyph(kNoBreakSpace) == 0) m_codes[code] = ' ';
        const char16_t character = m_codes[code];
        if (character != 0) m_glyphs[code] = findGlyph(character);
        m_widths[code] = Program().GetGlyphWidth(m_glyphs[code]);
        // A missing soft hyphen isn't reported as lacking, except in a symbol font, where 0xAD may
        // be any sign.
        m_lackingCodes[code] = m_glyphs[code] == 0 && (m_info.IsSymbolic || character != kSoftHyphen);
    }
}

bool CPDFSimpleFont::HasNamedEncoding() const
{
    return m_baseCodePage == PDF_CP_1252 || m_baseCodePage == PDF_CP_MAC_ROMAN;
}

void CPDFSimpleFont::AppendOutline(uint32_t code, const TGlyphMatrix& matrix, TGlyphOutline& outline) const
{
    Program().GetGlyphOutline(m_glyphs[static_cast<uint8_t>(code)], matrix, outline);
}

std::vector<TSubsetGlyph> CPDFSimpleFont::UsedGlyphs() const
{
    // The first entry is value-initialised and stands for .notdef. Embed gets it with the rest,
    // while the code that deals with shown codes skips it with subspan(1).
    std::vector<TSubsetGlyph> glyphs(1);
    for (uint16_t code = 0; code < m_codes.size(); ++code) {
        // A form font has all codes marked, so those that can't show anything are dropped here:
        // code 9 always, code 200 only if it has no glyph, code 32 never. In other fonts a used
        // code stays even when its glyph is 0.
        const bool isIdle = IsForForm() && code != ' ' && (code < ' ' || m_glyphs[code] == 0);
        if (UsedCodes[code] && !isIdle) glyphs.push_back({m_glyphs[code], code, m_codes[code]});
    }
    return glyphs;
}

std::string_view CPDFSimpleFont::WrittenName(const TSubsetGlyph& glyph) const
{
    const std::string_view usualName = UnicodeToGlyphName(m_codes[glyph.Code]);
    std::string_view name = glyph.Glyph != 0 ? Program().GlyphName(glyph.Glyph) : ".notdef";
    // Without the program a viewer takes another font, which is likelier to know the usual name
    // than one peculiar to this program.
    if (!m_info.IsEmbedded && !usualName.empty()) name = usualName;
    // Under a named encoding a code needs no entry if its glyph has the usual name or is missing.
    // Without such an encoding, each used code gets its name written.
    const bool isKnown = glyph.Glyph == 0 || name == usualName;
    return HasNamedEncoding() && isKnown ? std::string_view() : name;
}

std::vector<CPDFEncoding::TRun> CPDFSimpleFont::Differences() const
{
    std::vector<CPDFEncoding::TRun> runs;
    const std::vector<TSubsetGlyph> glyphs = UsedGlyphs();
    for (const TSubsetGlyph& glyph : std::span(glyphs).subspan(1)) {
        if (const auto name = WrittenName(glyph); !name.empty()) AppendDifference(runs, glyph.Code, name);
    }
    return runs;
}

bool CPDFSimpleFont::NeedsToUnicode() const
{
    if (m_hasToUnicode || !m_mayHaveOtherNames || !NeedsDifferences()) return m_hasToUnicode;
    const std::vector<TSubsetGlyph> glyphs = UsedGlyphs();
    // One used glyph is enough whose name reads as other text than the character of its code.
    // Glyph 0 and glyphs without a written name don't count.
    return std::ranges::any_of(glyphs, [&](const TSubsetGlyph& glyph) {
        const std::string_view name = glyph.Glyph != 0 ? WrittenName(glyph) : std::string_view();
        std::u16string text;
        AppendTextOfGlyphName(name, text);
        return !name.empty() && text != std::u16string_view(&m_codes[glyph.Code], 1);
    });
}

// Does nothing for a font that is embedded already. IsEmbedded must be set before Describe, which
// makes the font file only then.
void CPDFSimpleFont::RequireProgram()
{
    using enum CPDFFontFile::TKind;
    if (m_info.IsEmbedded) return;
    if (m_info.ForbidsEmbedding) throw CDrvException(Error::FontEmbeddingRequired);
    m_info.IsEmbedded = true;
    // Fonts without a named encoding are embedded from the beginning.
    Describe(m_info.Type == PDF_FONT_KIND_TRUETYPE ? TrueType : m_info.FileType == kFileTypeCFF ? Other : Type1, false);
}

void CPDFSimpleFont::ForEachChild(const Visitor& visit) const
{
    visit(*m_descriptor);
    if (NeedsDifferences()) visit(*m_encoding);
    if (NeedsToUnicode()) visit(*m_toUnicode);
}

void CPDFSimpleFont::Write(CPDFWriter& writer)
{
    const std::vector<TSubsetGlyph> glyphs = UsedGlyphs();
    const TGlyphs shown = std::span(glyphs).subspan(1);
    // The program is made only now, since pages may mark more codes until the font is written.
    if (m_file) Embed(glyphs);
    if (m_toUnicode->IsNumbered()) {
        std::map<uint16_t, std::u16string> texts;
        for (const TSubsetGlyph& glyph : shown) texts[glyph.Code] = m_codes[glyph.Code];
        m_toUnicode->Stream = CComprStream(WriteToUnicodeCMap(texts, 1));
    }

    writer.BeginDictionary(*this);
    CStream& out = writer.Out();
    out.Printf("/Type/Font/Subtype/%s/BaseFont%n", m_info.Type == PDF_FONT_KIND_TRUETYPE ? "TrueType" : "Type1",
               BaseFont().Text());
    if (IsForForm()) out.Printf("/Name%n", Name());
    // The list is in the order of the codes, so its ends are the first and last code.
    out.Printf("/FirstChar %u/LastChar %u", shown.front().Code, shown.back().Code);
    WriteEncoding(writer);
    writer.WriteReference("/FontDescriptor", m_descriptor.get());
    writer.WriteReference("/ToUnicode", m_toUnicode.get());
    WriteWidths(out, shown);
    writer.EndDictionary(*this);
}

void CPDFSimpleFont::WriteEncoding(CPDFWriter& writer)
{
    const bool isWinAnsi = m_baseCodePage == PDF_CP_1252;
    if (m_encoding->IsNumbered()) {
        if (HasNamedEncoding())
            m_encoding->Base = isWinAnsi ? CPDFEncoding::TBase::WinAnsi : CPDFEncoding::TBase::MacRoman;
        m_encoding->Differences = Differences();
        writer.WriteReference("/Encoding", m_encoding.get());
    } else if (HasNamedEncoding()) {
        writer.Out().Write(isWinAnsi ? "/Encoding/WinAnsiEncoding" : "/Encoding/MacRomanEncoding");
    }
}

void CPDFSimpleFont::WriteWidths(CStream& out, TGlyphs glyphs) const
{
    out.Printf("/Widths[%f", m_widths[glyphs.front().Code]);
    for (size_t i = 1; i < glyphs.size(); ++i) {
        // The array needs an entry for every code from FirstChar to LastChar, so gaps are filled
        // with zeros. For the codes 32 and 35, 35 - 32 - 1 = 2 zeros go between the two widths.
        for (int unused = glyphs[i].Code - glyphs[i - 1].Code - 1; unused > 0; --unused) out.Write(" 0");
        out.Printf(" %f", m_widths[glyphs[i].Code]);
    }
    out.Put(']');
}

} // namespace Corvane
