#pragma once

#include <corvane.h>
#include <cstdint>

// The code pages of fonts that have more characters than a byte can tell apart.
namespace DRV_FONT {

// That of a font whose text is in the codes of a CMap.
inline constexpr int32_t kCodePageCMap = 67;

// Text is in the codes of a font's own Chinese, Japanese or Korean cmap: Shift-JIS, Big5, PRC, Wansung or Johab.
inline constexpr int32_t kFirstDoubleByteCodePage = 57;
constexpr bool IsDoubleByteCodePage(int32_t codePage)
{
    return codePage >= kFirstDoubleByteCodePage && codePage < PDF_CP_MAC_ROMAN;
}

// Whether a byte of such text is the first of two. In Shift-JIS the half-width katakana have one each.
constexpr bool IsLeadByte(int32_t codePage, uint8_t byte)
{
    const bool isKatakana = codePage == kFirstDoubleByteCodePage && byte > 0xA0 && byte < 0xE0;
    return byte > 128 && !isKatakana;
}

// Those, Unicode, glyph indexes, and the East Asian ones that aren't supported.
constexpr bool NeedsTwoBytes(int32_t codePage)
{
    return (codePage >= PDF_CP_UNICODE && codePage < PDF_CP_MAC_ROMAN) || codePage == PDF_CP_GLYPH_INDEX;
}

} // namespace DRV_FONT
