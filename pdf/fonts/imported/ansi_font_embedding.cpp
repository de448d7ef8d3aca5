#include "core/text/utf.h"
#include "font/encodings/glyph_name_text.h"
#include "font/truetype/truetype.h"
#include "font/type1/type1.h"
#include "pdf/fonts/imported/ansi_font.h"
#include "pdf/fonts/imported/new_program.h"
#include "pdf/fonts/own/to_unicode.h"

#include <algorithm>
#include <corvane.h>
#include <map>

// How a simple imported font gets a new program.
namespace Corvane {

using namespace DOCDRV;
using namespace DRV_FONT;
using TBase = CPDFEncoding::TBase;

namespace {

// TrueType subsets can have a glyph twice.
void RequireOneWidthEach(std::span<const TSubsetGlyph> glyphs)
{
    std::map<uint16_t, std::optional<uint16_t>> widths;
    for (const TSubsetGlyph& glyph : glyphs) {
        if (widths.emplace(glyph.Glyph, glyph.Width).first->second != glyph.Width)
            throw CDrvException(Error::InconsistentGlyphWidths);
    }
}

} // namespace

std::vector<TSubsetGlyph> CPDFAnsiFont::GlyphsIn(const IRasterFont& source, const std::set<uint32_t>& usedCodes) const
{
    const bool isSubstitute = &source != Program();
    const bool showsMissing = isSubstitute || !HasEmptyNotdef(source);
    const bool staysWhole = dynamic_cast<const CType1*>(&source) != nullptr;
    std::vector<TSubsetGlyph> glyphs(1);
    for (const uint32_t used : usedCodes) {
        const TCodeMeaning meaning = MeaningOf(static_cast<uint8_t>(used));
        uint16_t glyph = (isSubstitute ? FindSubstituteGlyph : FindOwnGlyph)(source, meaning);
        if (glyph == 0) {
            // The font that the text was made for shows nothing for a control code without a name.
            const bool isControl = isSubstitute && meaning.Code < ' ' && meaning.Name.empty();
            if (isControl && staysWhole) continue;
            if (!staysWhole && (isControl || IsSpace(meaning) || !showsMissing)) glyph = kBlankGlyph;
        }
        glyphs.push_back(GlyphWithWidth({&source, glyph}, meaning.Code, WidthOf(used), isSubstitute));
        glyphs.back().Character = meaning.Character;
    }
    return glyphs;
}

// Of a TrueType program. The code of a blank may have another character in the encodings that it can do with.
TProgramCodes CPDFAnsiFont::CodesFor(std::span<const TSubsetGlyph> glyphs) const
{
    const auto isNamed = [](const TSubsetGlyph& glyph) { return glyph.Glyph != kBlankGlyph || glyph.Character == ' '; };
    if (!m_simple.Differences.empty() || m_info.IsSymbolic || !std::ranges::all_of(glyphs, isNamed))
        return TProgramCodes::Own;
    if (m_simple.BaseEncoding == TBase::WinAnsi) return TProgramCodes::WinAnsi;
    return m_simple.BaseEncoding == TBase::MacRoman ? TProgramCodes::MacRoman : TProgramCodes::Own;
}

void CPDFAnsiFont::Embed(const IRasterFont& source, const std::set<uint32_t>& usedCodes)
{
    const std::vector<TSubsetGlyph> glyphs = GlyphsIn(source, usedCodes);
    const bool isTrueType = dynamic_cast<const CTrueType*>(&source) != nullptr;
    if (!isTrueType) RequireOneWidthEach(glyphs);
    const TProgramCodes codes = isTrueType ? CodesFor(glyphs) : TProgramCodes::Own;
    TNewProgram made = MakeNewProgram(source, glyphs, codes, &source != Program() ? source.Info().Name : m_info.Name);

    const auto shown = std::span(glyphs).subspan(1);
    const auto texts = TextsOf(shown, isTrueType ? nullptr : &source);

    BeginChange();
    if (m_simple.Widths.empty()) SpellOutWidths();
    if (codes == TProgramCodes::Own) {
        RemoveEntry("/ToUnicode");
        if (!texts.empty()) SetEntry("/ToUnicode", &AddStream(WriteToUnicodeCMap(texts, 1)));
        // A TrueType program with codes of its own must have none.
        RemoveEntry("/Encoding");
        m_simple.BaseEncoding = TBase::None;
    }
    if (!isTrueType) NameGlyphs(source, shown);
    SetEntry("/Subtype", TKeptName{isTrueType ? "/TrueType" : "/Type1"});
    m_dict.Type = isTrueType ? PDF_FONT_KIND_TRUETYPE : PDF_FONT_KIND_TYPE1;
    const bool isSymbolic = isTrueType ? codes == TProgramCodes::Own : m_info.IsSymbolic;
    SetEntry("/FontDescriptor", &TakeProgram(std::move(made), source.Info(), isSymbolic));
    m_glyphs.clear();
    m_isStandardSymbols = false;
    for (size_t code = 0; code < m_codes.size(); ++code) m_lackingCodes[code] = Lacks(static_cast<uint8_t>(code));
}

// What /ToUnicode has to tell: the old one may leave out what the names of the old encoding said.
std::map<uint16_t, std::u16string> CPDFAnsiFont::TextsOf(std::span<const TSubsetGlyph> glyphs,
                                                         const IRasterFont* names) const
{
    std::map<uint16_t, std::u16string> texts;
    for (const TSubsetGlyph& glyph : glyphs) {
        std::u16string named;
        if (names) AppendTextOfGlyphName(NameInSubset(*names, glyph.Glyph), named);
        std::u16string text;
        const bool isSpelledOut = AppendToUnicode(glyph.Code, text);
        if (!isSpelledOut) AppendCharacters(glyph.Code, text);
        if ((isSpelledOut || text != named) && text.find(kReplacementCharacter) == text.npos)
            texts[glyph.Code] = std::move(text);
    }
    return texts;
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
        const std::string_view name = NameInSubset(source, glyph.Glyph);
        m_simple.Differences[static_cast<uint8_t>(glyph.Code)] = name;
        AppendDifference(encoding.Differences, glyph.Code, name);
    }
    SetEntry("/Encoding", &encoding);
}

} // namespace Corvane
