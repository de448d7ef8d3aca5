/*
 * Implements what fonts with codes of one byte have in common: the code itself is the index of its
 * width, its character and its mark as used.
 */
#include "font/font.h"

using namespace DRV_FONT;

void IFont::SetSize(double size)
{
    m_size = size;
    // At size 12, a width of 500 becomes 500 * 0.012 = 6.
    m_scale = size / 1000;
}

TFontChar IFont::Encode(char32_t character, TTextUse use)
{
    const auto code = static_cast<uint8_t>(character);
    if (use == TTextUse::Writing) UsedCodes[code] = true;
    // The widths start out empty, so they must be filled before a code is looked up.
    return {m_widths[code], code, code == ' ', 1};
}

TFontChar IFont::EncodeNext(DOCDRV::TextView& text, TTextUse use)
{
    const char16_t unit = text[0];
    text = text.substr(1);
    return Encode(unit, use);
}

TRawCode IFont::ReadCode(std::span<const uint8_t> text) const
{
    if (text.empty()) return {};
    return {text.front(), 1, m_widths[text.front()]};
}

void IFont::AppendCharacters(uint32_t code, std::u16string& text) const
{
    text.push_back(m_codes[static_cast<uint8_t>(code)]);
}
