#include "font/truetype/truetype.h"
#include "pdf/fonts/imported/ansi_font.h"
#include "pdf/fonts/imported/new_program.h"
#include "pdf/fonts/own/to_unicode.h"

#include <corvane.h>

// How a simple imported font gets a new program.
namespace Corvane {

using namespace DOCDRV;
using namespace DRV_FONT;
using TBase = CPDFEncoding::TBase;

void CPDFAnsiFont::Embed(const IRasterFont& source, const std::set<uint32_t>& usedCodes)
{
    const bool isSubstitute = &source != Program();
    std::vector<TSubsetGlyph> glyphs(1);
    for (const uint32_t used : usedCodes) {
        const TCodeMeaning meaning = MeaningOf(static_cast<uint8_t>(used));
        TProgramGlyph glyph{&source, (isSubstitute ? FindSubstituteGlyph : FindOwnGlyph)(source, meaning)};
        // A control code that the encoding says nothing about shows nothing.
        if (glyph.IsMissing() && meaning.Code < ' ' && meaning.Name.empty()) continue;
        glyphs.push_back(GlyphWithWidth(glyph, meaning.Code, WidthOf(used), isSubstitute));
        glyphs.back().Character = meaning.Character;
    }
    EachGlyphOnce(glyphs);

    const bool isTrueType = dynamic_cast<const CTrueType*>(&source) != nullptr;
    TProgramCodes codes = TProgramCodes::Own;
    if (isTrueType && m_simple.Differences.empty() && !m_info.IsSymbolic) {
        if (m_simple.BaseEncoding == TBase::WinAnsi) codes = TProgramCodes::WinAnsi;
        if (m_simple.BaseEncoding == TBase::MacRoman) codes = TProgramCodes::MacRoman;
    }
    TNewProgram made = MakeNewProgram(source, glyphs, codes, isSubstitute ? source.Info().Name : m_info.Name);

    BeginChange();
    const auto shown = std::span(glyphs).subspan(1);
    if (m_simple.Widths.empty()) SpellOutWidths();
    if (!isTrueType)
        NameGlyphs(source, shown);
    else if (codes == TProgramCodes::Own)
        DropEncoding(shown);
    SetEntry("/Subtype", TKeptName{isTrueType ? "/TrueType" : "/Type1"});
    m_dict.Type = isTrueType ? PDF_FONT_KIND_TRUETYPE : PDF_FONT_KIND_TYPE1;
    const bool isSymbolic = isTrueType ? codes == TProgramCodes::Own : m_info.IsSymbolic;
    SetEntry("/FontDescriptor", &TakeProgram(std::move(made), source.Info(), isSymbolic));
    m_glyphs.clear();
    m_isStandardSymbols = false;
    for (size_t code = 0; code < m_codes.size(); ++code) m_lackingCodes[code] = Lacks(static_cast<uint8_t>(code));
}

// Only a standard font without a program may leave them out.
void CPDFAnsiFont::SpellOutWidths()
{
    TKeptArray widths;
    for (size_t code = 0; code < m_widths.size(); ++code) {
        m_widths[code] = WidthOf(static_cast<uint8_t>(code));
        widths.Items.emplace_back(double{m_widths[code]});
    }
    m_simple.Widths = m_widths;
    m_simple.FirstChar = 0;
    SetEntry("/FirstChar", 0);
    SetEntry("/LastChar", UINT8_MAX);
    SetEntry("/Widths", std::move(widths));
}

// Each code names its glyph as the program does, and so needs no base encoding.
void CPDFAnsiFont::NameGlyphs(const IRasterFont& source, std::span<const TSubsetGlyph> glyphs)
{
    auto& encoding = AddPart<CPDFEncoding>();
    m_simple.Differences.clear();
    for (const TSubsetGlyph& glyph : glyphs) {
        const std::string_view name = source.GlyphName(glyph.Glyph);
        m_simple.Differences[static_cast<uint8_t>(glyph.Code)] = name;
        AppendDifference(encoding.Differences, glyph.Code, name);
    }
    SetEntry("/Encoding", &encoding);
}

// A TrueType program with codes of its own must have no encoding, so the characters go into /ToUnicode.
void CPDFAnsiFont::DropEncoding(std::span<const TSubsetGlyph> glyphs)
{
    if (!m_dict.ToUnicode) {
        std::map<uint16_t, std::u16string> texts;
        for (const TSubsetGlyph& glyph : glyphs) AppendCharacters(glyph.Code, texts[glyph.Code]);
        SetEntry("/ToUnicode", &AddStream(WriteToUnicodeCMap(texts, 1)));
    }
    RemoveEntry("/Encoding");
    m_simple.BaseEncoding = TBase::None;
}

} // namespace Corvane
