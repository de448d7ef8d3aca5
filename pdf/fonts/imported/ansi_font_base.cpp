#include "pdf/fonts/imported/ansi_font_base.h"

#include "core/text/utf.h"
#include "font/encodings/glyph_name_text.h"
#include "font/encodings/glyph_names.h"
#include "font/truetype/sfnt_encoding.h"

#include <corvane.h>

namespace Corvane {

using namespace DOCDRV;
using namespace DRV_FONT;

CPDFAnsiFontBase::CPDFAnsiFontBase(CPDFCore& core, TFontDictInfo dict, TSimpleFontCodes codes, double widthScale)
    : CPDFImportedFont(core, std::move(dict)), m_simple(std::move(codes))
{
    BuildCodeToUnicode();
    BuildWidths(widthScale);
}

void CPDFAnsiFontBase::BuildCodeToUnicode()
{
    constexpr int32_t kCodePageMacExpert = 69;
    constexpr int32_t kBaseCodePages[] = {PDF_CP_1252, PDF_CP_MAC_ROMAN, kCodePageMacExpert, kCodePageStandard};
    CodePage = kBaseCodePages[static_cast<size_t>(m_simple.BaseEncoding)];
    if (m_simple.BaseEncoding == CPDFEncoding::TBase::None) {
        // Who embeds a TrueType font and leaves out its encoding means that of Windows.
        const bool isSymbolic = m_info.IsSymbolic && !m_simple.HasEncoding();
        if (isSymbolic || (m_info.Type == PDF_FONT_KIND_TRUETYPE && m_info.IsEmbedded)) CodePage = PDF_CP_1252;
        if (m_info.Type == PDF_FONT_KIND_TYPE3) CodePage = PDF_CP_SYMBOL;
    }
    FillCodeTable(m_codes, CodePage, 0);
    // ISO 32000-1, 9.6.6.4
    const bool hasMacintoshCodes = CodePage == PDF_CP_MAC_ROMAN && m_info.Type == PDF_FONT_KIND_TRUETYPE;
    for (size_t code = 0; hasMacintoshCodes && code < m_codes.size(); ++code) {
        if (m_codes[code] == 0) m_codes[code] = MacRomanCharacter(static_cast<uint8_t>(code));
    }
    for (const auto& [code, name] : m_simple.Differences) {
        if (const char16_t character = GlyphNameToUnicode(name)) m_codes[code] = character;
    }
}

void CPDFAnsiFontBase::BuildWidths(double scale)
{
    const auto scaled = [scale](float width) { return static_cast<float>(std::clamp(width * scale, -1e9, 1e9)); };
    m_widths.assign(m_codes.size(), scaled(Descriptor() ? Descriptor()->MissingWidth : 0));
    std::ranges::transform(m_simple.Widths, m_widths.begin() + m_simple.FirstChar, scaled);
    m_info.FirstChar = m_simple.Widths.empty() ? ' ' : m_simple.FirstChar;
    if (!m_simple.Widths.empty()) m_info.LastChar = static_cast<uint8_t>(m_info.FirstChar + m_simple.Widths.size() - 1);
}

std::string_view CPDFAnsiFontBase::DifferenceOf(uint8_t code) const
{
    const auto found = m_simple.Differences.find(code);
    return found != m_simple.Differences.end() ? found->second : std::string_view();
}

std::optional<uint32_t> CPDFAnsiFontBase::FindSpace() const
{
    constexpr char16_t kSymbolSpace = 0xF020;
    if (const auto told = CPDFImportedFont::FindSpace(); told && *told < m_codes.size()) return told;
    const auto found =
        std::ranges::find_if(m_codes, [&](char16_t c) { return c == ' ' || (m_info.IsSymbolic && c == kSymbolSpace); });
    return found != m_codes.end() ? std::optional(static_cast<uint32_t>(found - m_codes.begin())) : std::nullopt;
}

void CPDFAnsiFontBase::AppendCharacters(uint32_t code, std::u16string& text) const
{
    if (AppendToUnicode(code, text) || AppendTextOfGlyphName(GlyphNameOf(static_cast<uint8_t>(code)), text)) return;
    const char16_t character = m_codes[static_cast<uint8_t>(code)];
    text.push_back(character != 0 ? character : kReplacementCharacter);
}

} // namespace Corvane
