#pragma once

#include "core/base/bytes.h"
#include "font/font.h"

#include <cstddef>
#include <optional>
#include <span>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace Corvane {

// Finds the codes for new text in any font. The codes of an imported font may mean anything, so they are taken for what
// they read as: the new text then reads back as it was given.
class CTextEncoder
{
public:
    explicit CTextEncoder(IFont& font);

    // How many of the characters have no code or no glyph.
    size_t CountLacking(std::u16string_view text) const;
    // Of a text that lacks nothing. Its glyphs become a part of the file.
    DOCDRV::Bytes Encode(std::u16string_view text);

private:
    bool EncodesItself() const;
    // False when the bytes are no whole code.
    bool AddCode(std::span<const uint8_t> bytes);
    bool HasGlyph(const DRV_FONT::TRawCode& code, char32_t character) const;
    // Takes the next character off the text.
    std::optional<DRV_FONT::TRawCode> TakeCode(std::u16string_view& text) const;

    IFont& m_font;
    std::unordered_map<char32_t, std::vector<DRV_FONT::TRawCode>> m_codes;
};

} // namespace Corvane
