#include "core/text/utf.h"
#include "font/encodings/font_code_pages.h"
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

// The encodings of PDF call the no-break space "space" and the soft hyphen "hyphen".
char32_t NamedCharacter(char32_t character)
{
    return character == 0xA0 ? U' ' : character == 0xAD ? U'-' : character;
}

// Some readers look for the character of the name, others for that of the code.
void AddNamedCharacters(std::vector<TSubsetGlyph>& glyphs)
{
    for (size_t i = 0, count = glyphs.size(); i < count; ++i) {
        TSubsetGlyph glyph = glyphs[i];
        glyph.Character = NamedCharacter(glyph.Character);
        if (glyph.Character != glyphs[i].Character) glyphs.push_back(glyph);
    }
}

// Whether the same glyph, or the same character, has the same width each time.
bool HaveOneWidthEach(std::span<const TSubsetGlyph> glyphs, auto TSubsetGlyph::*key)
{
    std::map<uint32_t, std::optional<uint16_t>> widths;
    return std::ranges::all_of(glyphs, [&](const TSubsetGlyph& glyph) {
        return widths.emplace(glyph.*key, glyph.Width).first->second == glyph.Width;
    });
}

// Adobe's glyph list has private characters for the signs of Symbol with and without serifs.
char16_t PublicSign(char16_t symbol)
{
    switch (symbol) {
    case 0xF6D9:
    case 0xF8E9: return u'©';
    case 0xF6DA:
    case 0xF8E8: return u'®';
    case 0xF6DB:
    case 0xF8EA: return u'™';
    default: return symbol;
    }
}

// Whether other readers may know a glyph name that isn't in Adobe's list, as they know "lessorequalslant". Those such
// as "C0065", "g7" and "GFC" only count glyphs or spell codes, and ".notdef" says nothing.
bool IsWord(std::string_view name)
{
    constexpr std::string_view kWithNumber[] = {"epsilon1", "pi1", "planckover2pi", "planckover2pi1", "rho1"}; // of TeX
    constexpr size_t kLongestCode = 3;
    if (name.find_first_of("0123456789") == name.npos) return name.substr(0, name.find('.')).size() > kLongestCode;
    return std::ranges::find(kWithNumber, name) != std::end(kWithNumber);
}

} // namespace

std::vector<TSubsetGlyph> CPDFAnsiFont::GlyphsIn(const IRasterFont& source, const std::set<uint32_t>& usedCodes) const
{
    const bool isSubstitute = &source != Program();
    const bool showsMissing = isSubstitute || !HasEmptyNotdef(source);
    const bool staysWhole = dynamic_cast<const CType1*>(&source) != nullptr;
    const bool canGetBlank = !staysWhole || source.FindGlyphByName("space") == 0;
    std::vector<TSubsetGlyph> glyphs(1);
    for (const uint32_t used : usedCodes) {
        TCodeMeaning meaning = MeaningOf(static_cast<uint8_t>(used));
        // A font of text has letters where a standard font has symbols.
        if (isSubstitute && m_isStandardSymbols && !source.Info().IsSymbolic)
            meaning.Character = PublicSign(SymbolOf(meaning.Code));
        uint16_t glyph = (isSubstitute ? FindSubstituteGlyph : FindOwnGlyph)(source, meaning);
        if (glyph == 0) {
            // The font that the text was made for shows nothing for a control code without a name.
            const bool isControl = isSubstitute && meaning.Code < ' ' && meaning.Name.empty();
            if (isControl && staysWhole) continue;
            if (canGetBlank && (isControl || IsSpace(meaning) || !showsMissing)) glyph = kBlankGlyph;
        }
        glyphs.push_back(GlyphWithWidth({&source, glyph}, meaning.Code, WidthOf(used), isSubstitute));
        glyphs.back().Character = meaning.Character;
    }
    return glyphs;
}

// Of a TrueType program, which can do with an encoding of PDF if that names all of its codes. It has no names for some
// signs of the Macintosh, and may have another character for the code of a blank.
TProgramCodes CPDFAnsiFont::CodesFor(std::span<const TSubsetGlyph> shown) const
{
    const bool isMacRoman = m_simple.BaseEncoding == TBase::MacRoman;
    const auto isNamed = [&](const TSubsetGlyph& glyph) {
        if (glyph.Glyph == kBlankGlyph) return NamedCharacter(glyph.Character) == ' ';
        return glyph.Character >= ' ' && !(isMacRoman && (*FindCodePage(PDF_CP_MAC_ROMAN))[glyph.Code] == 0);
    };
    if (!m_simple.Differences.empty() || m_info.IsSymbolic || !std::ranges::all_of(shown, isNamed) ||
        !HaveOneWidthEach(shown, &TSubsetGlyph::Character))
        return TProgramCodes::Own;
    if (m_simple.BaseEncoding == TBase::WinAnsi) return TProgramCodes::WinAnsi;
    return isMacRoman ? TProgramCodes::MacRoman : TProgramCodes::Own;
}

void CPDFAnsiFont::Embed(const IRasterFont& source, const std::set<uint32_t>& usedCodes)
{
    std::vector<TSubsetGlyph> glyphs = GlyphsIn(source, usedCodes);
    const bool isTrueType = dynamic_cast<const CTrueType*>(&source) != nullptr;
    if (isTrueType) AddNamedCharacters(glyphs);
    const auto shown = std::span<const TSubsetGlyph>(glyphs).subspan(1);
    // TrueType subsets can have a glyph twice.
    if (!isTrueType && !HaveOneWidthEach(glyphs, &TSubsetGlyph::Glyph))
        throw CDrvException(Error::InconsistentGlyphWidths);
    const TProgramCodes codes = isTrueType ? CodesFor(shown) : TProgramCodes::Own;
    TNewProgram made = MakeNewProgram(source, glyphs, codes, &source != Program() ? source.Info().Name : m_info.Name);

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
        const auto code = static_cast<uint8_t>(glyph.Code);
        if (names && OwnTextOf(code).empty() && IsWord(GlyphNameOf(code))) continue; // a guess would hide the name
        std::u16string named;
        if (names) AppendTextOfGlyphName(NameInSubset(*names, glyph.Glyph), named);
        std::u16string text;
        const bool isSpelledOut = AppendToUnicode(glyph.Code, text);
        if (!isSpelledOut) AppendCharacters(glyph.Code, text);
        if (!isSpelledOut) std::ranges::transform(text, text.begin(), PublicSign);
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
