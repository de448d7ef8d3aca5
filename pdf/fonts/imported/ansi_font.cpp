#include "pdf/fonts/imported/ansi_font.h"

#include "core/text/utf.h"
#include "font/bidi/bidi_classes.h"
#include "font/encodings/font_code_pages.h"
#include "font/encodings/glyph_name_text.h"
#include "font/encodings/glyph_names.h"
#include "pdf/fonts/imported/substitute_fonts.h"

#include <algorithm>
#include <corvane.h>
#include <numeric>
#include <utility>

namespace Corvane {

using namespace DOCDRV;
using namespace DRV_FONT;

namespace {

constexpr char32_t kNoBreakSpace = 0xA0;
constexpr char32_t kSoftHyphen = 0xAD;

// Combining marks, joiners and the soft hyphen.
bool TakesNoRoom(char32_t character)
{
    const BidiClass kind = BidiFullClass(Saturate<char16_t>(character));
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

// Windows-1252 shows a bullet for what it doesn't define.
bool CPDFAnsiFont::IsUndefined(uint8_t code) const
{
    return CodePage == PDF_CP_1252 && m_codes[code] == u'•' && code != 0x95;
}

TCodeMeaning CPDFAnsiFont::MeaningOf(uint8_t code) const
{
    std::u16string text;
    AppendToUnicode(code, text);
    // Such codes are the font's own if it has symbols.
    return {code,
            DifferenceOf(code),
            m_info.IsSymbolic && IsUndefined(code) ? u'\0' : m_codes[code],
            m_simple.BaseEncoding,
            m_simple.HasEncoding(),
            m_info.IsSymbolic,
            text.size() == 1 ? text.front() : u'\0'};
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
    const char32_t told = ToldCharacter(code);
    const char32_t character = told != 0 ? told : m_codes[code];
    // Writers list a width of 0 for codes that they don't provide for.
    const bool isListed =
        code >= m_info.FirstChar && code <= m_info.LastChar && (WidthOf(code) != 0 || TakesNoRoom(character));
    return !(m_simple.Widths.empty() || isListed) || !Shows(code, character);
}

// What the font tells of a code itself, empty when it leaves that to its base encoding.
std::u16string CPDFAnsiFont::OwnTextOf(uint8_t code) const
{
    std::u16string text;
    if (!AppendToUnicode(code, text)) AppendTextOfGlyphName(GlyphNameOf(code), text);
    return text;
}

// The character that a code reads as, 0 when nothing but a guess tells it.
char32_t CPDFAnsiFont::ToldCharacter(uint8_t code) const
{
    std::u16string text = OwnTextOf(code);
    const bool hasBase = m_simple.HasEncoding() || !m_info.IsSymbolic;
    if (text.empty() && hasBase && !IsUndefined(code)) text = m_codes[code];
    std::u16string_view rest = text;
    const char32_t character = rest.empty() ? 0 : TakeUTF16(rest).value_or(0);
    return rest.empty() ? character : 0;
}

// Only in the standard font do the names of Dingbats tell characters.
void CPDFAnsiFont::AppendCharacters(uint32_t code, std::u16string& text) const
{
    const uint8_t dingbat =
        m_isStandardSymbols ? DingbatsCodeFromName(GlyphNameOf(static_cast<uint8_t>(code))) : uint8_t{0};
    if (dingbat == 0) return CPDFAnsiFontBase::AppendCharacters(code, text);
    if (!AppendToUnicode(code, text)) text.push_back((*FindCodePage(kCodePageDingbats))[dingbat]);
}

// The first character that a code of a standard font with symbols reads as.
char16_t CPDFAnsiFont::SymbolOf(uint8_t code) const
{
    std::u16string text;
    AppendCharacters(code, text);
    return text.front();
}

void CPDFAnsiFont::LoadWidths()
{
    for (size_t code = 0; m_simple.Widths.empty() && code < m_codes.size(); ++code)
        m_widths[code] = WidthOf(static_cast<uint8_t>(code));
}

bool CPDFAnsiFont::PrepareForNewText()
{
    if (std::exchange(m_takesNewText, true)) return true;
    LoadWidths();
    // A code that the font tells itself goes before one of its base encoding.
    std::vector<uint8_t> codes(m_codes.size());
    std::iota(codes.begin(), codes.end(), uint8_t{0});
    std::ranges::stable_partition(codes, [this](uint8_t code) { return !OwnTextOf(code).empty(); });
    for (const uint8_t code : codes) {
        m_lackingCodes[code] = Lacks(code);
        const char32_t character = ToldCharacter(code);
        if (m_isStandardSymbols || character < ' ') continue;
        const auto [known, isNew] = m_codeOf.emplace(character, code);
        if (!isNew && m_lackingCodes[known->second]) known->second = code;
    }
    // In a font of symbols that tells no characters, text is codes.
    if (!m_codeOf.empty()) m_info.EncodingMode = TEncodingMode::ByCharacter;
    return true;
}

TFontChar CPDFAnsiFont::Encode(char32_t character, TTextUse use)
{
    if (m_info.EncodingMode != TEncodingMode::ByCharacter) return IFont::Encode(character, use);
    auto found = m_codeOf.find(character);
    if (found == m_codeOf.end() && character == kNoBreakSpace) found = m_codeOf.find(' ');
    if (found == m_codeOf.end() && character == kSoftHyphen) found = m_codeOf.find('-');
    if (found == m_codeOf.end() || m_lackingCodes[found->second]) MissingGlyphs.Add(character);
    if (found == m_codeOf.end()) found = m_codeOf.find('?');
    TFontChar shown = IFont::Encode(found != m_codeOf.end() ? found->second : '?', use);
    shown.IsSpace = character == ' ';
    return shown;
}

} // namespace Corvane
