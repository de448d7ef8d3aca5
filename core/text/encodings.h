#pragma once

#include "core/base/bytes.h"

#include <array>
#include <cstdint>
#include <string_view>

namespace DOCDRV {

// The two 8-bit encodings of a PDF file's text, as its standard defines them in Annex D.
extern const std::array<char16_t, 256> kWinAnsiToUnicode;
extern const std::array<char16_t, 256> kPDFDocToUnicode;

// Between the two encodings. The codes that WinAnsi leaves free carry the characters that only PDFDoc
// has, so text survives the way there and back.
extern const std::array<uint8_t, 256> kWinAnsiToPDFDoc;
extern const std::array<uint8_t, 256> kPDFDocToWinAnsi;

// The WinAnsi code of a character, or 0 when the encoding lacks it.
uint8_t FindWinAnsiCode(char32_t character);

// The same, with a question mark for a character that the encoding lacks.
inline uint8_t UnicodeToWinAnsi(char16_t character)
{
    if (character < 128) return static_cast<uint8_t>(character);
    const uint8_t code = FindWinAnsiCode(character);
    return code ? code : '?';
}

// The PDFDocEncoding code of a character, or 0 when the encoding lacks it.
uint8_t FindPDFDocCode(char32_t character);

// UTF-8 text in PDFDocEncoding, up to the first sequence that isn't well-formed and with a question mark for each
// character that the encoding lacks; "lossy" tells of both.
Bytes UTF8ToPDFDoc(std::string_view text, bool* lossy = nullptr);

} // namespace DOCDRV
