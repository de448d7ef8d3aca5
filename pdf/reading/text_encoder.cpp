/*
 * Finds the codes with which a font writes a text. The constructor tries codes of one and two
 * bytes and files them under their characters, and TakeCode picks the first one whose glyph the
 * font has. Encode needs a text for which CountLacking gave zero, or value() throws. Fonts that
 * encode themselves get no table and go through WriteText instead.
 */
#include "pdf/reading/text_encoder.h"

#include "core/syntax/scanner.h"
#include "core/text/utf.h"
#include "font/font_text.h"
#include "pdf/fonts/glyph_procedures.h"
#include "pdf/fonts/imported/imported_font.h"

#include <algorithm>
#include <string>

namespace Corvane {

using namespace DOCDRV;
using namespace DRV_FONT;

namespace {

bool IsImported(const IFont& font)
{
    return dynamic_cast<const CPDFImportedFont*>(&font) != nullptr;
}

Bytes WrittenCodes(IFont& font, std::u16string_view text)
{
    CStream strings;
    // The brackets make the output a string as in a content stream, which the scanner reads back
    // into bare codes.
    strings.Put('(');
    WriteText(font, strings, text);
    strings.Put(')');
    Bytes codes;
    for (Scanner in(strings.Text()); in.ReadString(codes);) {
    }
    return codes;
}

} // namespace

CTextEncoder::CTextEncoder(IFont& font) : m_font(font)
{
    if (EncodesItself()) return;
    for (uint32_t first = 0; first <= UINT8_MAX; ++first) {
        uint8_t bytes[] = {static_cast<uint8_t>(first), 0};
        // When 0x41 is a code by itself, the 256 pairs that begin with it aren't tried.
        if (font.ReadCode(bytes).Length == 1 && AddCode(std::span(bytes).first(1))) continue;
        // The second byte runs from 0 to 255, and the loop ends when it wraps to 0.
        do AddCode(bytes);
        while (++bytes[1] != 0);
    }
}

// The library's own composite fonts give a glyph its code when it's first written.
bool CTextEncoder::EncodesItself() const
{
    return !IsImported(m_font) && !m_font.Info().HasSingleByteCodes();
}

bool CTextEncoder::AddCode(std::span<const uint8_t> bytes)
{
    const TRawCode code = m_font.ReadCode(bytes);
    const uint32_t value = bytes.size() == 1 ? bytes[0] : static_cast<uint32_t>(bytes[0] << 8 | bytes[1]);
    // Encode rebuilds the bytes from the value alone, so a code is only of use if its value is its
    // bytes, as 0x1234 is for 0x12 and 0x34.
    if (code.Length != bytes.size() || code.Code != value) return false;
    if (code.Width == 0) return true; // files leave out the widths of what they don't use

    std::u16string text;
    m_font.AppendCharacters(code.Code, text);
    std::u16string_view rest = text;
    const auto character = rest.empty() ? std::nullopt : TakeUTF16(rest);
    // A code for several characters, such as an "fi" ligature, can't stand for one of them and is
    // left out, as are control characters.
    if (character && *character >= ' ' && rest.empty()) m_codes[*character].push_back(code);
    return true;
}

bool CTextEncoder::HasGlyph(const TRawCode& code, char32_t character) const
{
    if (!IsImported(m_font)) return !m_font.LackingCodes()[code.Code];
    if (const auto* const type3 = dynamic_cast<const IGlyphProcedures*>(&m_font))
        return type3->Procedure(code.Code) != nullptr;
    return static_cast<const CPDFImportedFont&>(m_font).Shows(code.Code, character);
}

std::optional<TRawCode> CTextEncoder::TakeCode(std::u16string_view& text) const
{
    const auto character = TakeUTF16(text);
    const auto codes = character ? m_codes.find(*character) : m_codes.end();
    if (codes == m_codes.end()) return std::nullopt;
    const auto found =
        std::ranges::find_if(codes->second, [&](const TRawCode& code) { return HasGlyph(code, *character); });
    return found != codes->second.end() ? std::optional(*found) : std::nullopt;
}

size_t CTextEncoder::CountLacking(std::u16string_view text) const
{
    size_t count = 0;
    while (!text.empty()) {
        const std::u16string_view before = text;
        const bool hasCode = TakeCode(text).has_value();
        // TakeCode steps over one character even without a code for it. For a font that encodes
        // itself it only serves to cut off that character, which may be a surrogate pair.
        count += EncodesItself() ? !HasGlyphs(m_font, before.substr(0, before.size() - text.size())) : !hasCode;
    }
    return count;
}

Bytes CTextEncoder::Encode(std::u16string_view text)
{
    if (EncodesItself()) return WrittenCodes(m_font, text);
    Bytes codes;
    while (!text.empty()) {
        const TRawCode code = TakeCode(text).value();
        // The high byte goes first, as AddCode read it.
        if (code.Length == 2) codes.push_back(static_cast<uint8_t>(code.Code >> 8));
        codes.push_back(static_cast<uint8_t>(code.Code));
        if (!IsImported(m_font)) m_font.Encode(code.Code, TTextUse::Writing);
    }
    return codes;
}

} // namespace Corvane
