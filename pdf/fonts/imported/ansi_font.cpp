#include "pdf/fonts/imported/ansi_font.h"

#include "font/bidi/bidi_classes.h"
#include "pdf/fonts/imported/substitute_fonts.h"

#include <corvane.h>
#include <utility>

namespace Corvane {

using namespace DOCDRV;
using namespace DRV_FONT;

namespace {

// Combining marks, joiners and the soft hyphen.
bool TakesNoRoom(char16_t character)
{
    const BidiClass kind = BidiFullClass(character);
    return kind == BidiClass::NSM || kind == BidiClass::BN;
}

} // namespace

CPDFAnsiFont::CPDFAnsiFont(CPDFCore& core, TFontDictInfo dict, TSimpleFontCodes codes)
    : CPDFAnsiFontBase(core, std::move(dict), std::move(codes)),
      m_isStandardSymbols(!m_info.IsEmbedded && NearestStdFont(Descriptor(), m_info.Name).Family.IsSymbolic)
{
    m_info.IsSymbolic |= m_isStandardSymbols;
}

CPDFAnsiFont::~CPDFAnsiFont() = default;

TRawCode CPDFAnsiFont::ReadCode(std::span<const uint8_t> text) const
{
    if (text.empty()) return {};
    return {text.front(), 1, WidthOf(text.front())};
}

float CPDFAnsiFont::WidthOf(uint32_t code) const
{
    if (!m_simple.Widths.empty()) return CPDFAnsiFontBase::WidthOf(code);
    const TProgramGlyph glyph = FindGlyph(code);
    return glyph.Program ? glyph.Width() : m_info.MissingWidth;
}

TCodeMeaning CPDFAnsiFont::MeaningOf(uint8_t code) const
{
    // Windows-1252 shows a bullet for what it doesn't define, but such codes are the font's own if it has symbols.
    const bool isUndefined = m_info.IsSymbolic && CodePage == PDF_CP_1252 && m_codes[code] == u'•' && code != 0x95;
    return {code,
            DifferenceOf(code),
            isUndefined ? u'\0' : m_codes[code],
            m_simple.BaseEncoding,
            m_simple.HasEncoding(),
            m_info.IsSymbolic};
}

TProgramGlyph CPDFAnsiFont::FindGlyph(uint32_t code) const
{
    m_glyphs.resize(m_codes.size());
    auto& glyph = m_glyphs[static_cast<uint8_t>(code)];
    if (!glyph) glyph = ChooseGlyph(static_cast<uint8_t>(code));
    return *glyph;
}

// Subsets may give any character the code of the space.
bool CPDFAnsiFont::IsSpace(const TCodeMeaning& meaning) const
{
    std::u16string text;
    return AppendToUnicode(meaning.Code, text) ? text == u" " : meaning.Character == ' ';
}

TProgramGlyph CPDFAnsiFont::ChooseGlyph(uint8_t code) const
{
    const TCodeMeaning meaning = MeaningOf(code);
    if (const IRasterFont* const program = Program()) {
        const uint16_t glyph = FindOwnGlyph(*program, meaning);
        // Subsets leave out the space, and their .notdef may be a box.
        if (glyph == 0 && IsSpace(meaning)) return {};
        return {program, glyph};
    }
    if (!m_substitutes) m_substitutes = std::make_unique<CSubstituteFonts>(m_core, m_dict);
    return m_substitutes->Find([&](const IRasterFont& program) { return FindSubstituteGlyph(program, meaning); });
}

// The names in TrueType programs are seldom there, and seldom right in a subset.
std::string_view CPDFAnsiFont::GlyphNameOf(uint8_t code) const
{
    const std::string_view difference = DifferenceOf(code);
    const bool hasOwnBase = m_simple.BaseEncoding == CPDFEncoding::TBase::None && m_info.IsEmbedded &&
                            m_info.Type != PDF_FONT_KIND_TRUETYPE;
    if (!difference.empty() || !(hasOwnBase || m_isStandardSymbols)) return difference;
    const TProgramGlyph glyph = FindGlyph(code);
    return glyph.IsMissing() ? std::string_view() : glyph.Program->GlyphName(glyph.Index);
}

bool CPDFAnsiFont::Lacks(uint8_t code) const
{
    // Writers list a width of 0 for codes that they don't provide for.
    const bool isListed =
        code >= m_info.FirstChar && code <= m_info.LastChar && (WidthOf(code) != 0 || TakesNoRoom(m_codes[code]));
    const bool hasWidth = m_simple.Widths.empty() || isListed;
    if (m_codes[code] == ' ' || m_codes[code] == u'\u00A0') return !hasWidth;
    if (!hasWidth || !m_info.IsEmbedded) return !hasWidth;
    // Many subsets keep all their glyphs, and empty those that aren't used.
    TGlyphOutline outline;
    if (!FindGlyph(code).IsMissing()) AppendOutline(code, {}, outline);
    return outline.empty();
}

void CPDFAnsiFont::PrepareForNewText()
{
    if (std::exchange(m_takesNewText, true)) return;
    for (size_t code = 0; code < m_codes.size(); ++code) {
        m_widths[code] = WidthOf(static_cast<uint8_t>(code));
        m_lackingCodes[code] = Lacks(static_cast<uint8_t>(code));
    }
}

} // namespace Corvane
