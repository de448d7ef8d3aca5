#pragma once

#include <algorithm>
#include <cstdint>
#include <string_view>

namespace DOCDRV {

// The style word of a font: bit 0 italic, bits 20 to 29 the weight, 400 for regular and 700 for bold.
inline constexpr uint32_t kFontStyleItalic = 1;
constexpr uint32_t FontStyleWeight(uint32_t weight)
{
    return weight << 20;
}

// The style that a font has, or that text is asked for in.
struct TFontStyle {
    uint16_t Weight = 400;
    bool Italic = false;
    bool Underline = false;
    bool StrikeOut = false;

    // The word as the host gives it. A weight below 100 is none; bit 1 then tells bold from regular.
    static constexpr TFontStyle FromWord(uint32_t word)
    {
        const auto weight = static_cast<uint16_t>(word >> 20 & 0x3FF);
        const uint16_t named = word & 2 ? 700 : 400;
        return {weight < 100 ? named : weight, (word & 1) != 0, (word & 4) != 0, (word & 8) != 0};
    }
    constexpr uint32_t Word() const
    {
        return FontStyleWeight(Weight) | uint32_t{Italic} | uint32_t{Underline} << 2 | uint32_t{StrikeOut} << 3;
    }

    // A line under or through the text makes no other face.
    constexpr bool IsSameFace(const TFontStyle& other) const
    {
        return Weight == other.Weight && Italic == other.Italic;
    }

    friend constexpr bool operator==(const TFontStyle&, const TFontStyle&) = default;
};

struct TFontStyleName {
    std::string_view BaseName;    // a part of the text that was parsed
    uint32_t Style = 0;           // the bits that the name tells
    bool IsPostScriptName = true; // names with a style or a space are made from a family name
};

// Takes the name of a font in a PDF file apart, such as "ABCDEF+Arial,BoldItalic".
constexpr TFontStyleName ParseFontStyleName(std::string_view name)
{
    constexpr size_t kTagLength = 7; // of a subset: six letters and the plus sign
    constexpr size_t kMaxLength = 127;
    if (name.size() > kTagLength && name[kTagLength - 1] == '+') name.remove_prefix(kTagLength);

    const size_t comma = name.find(',');
    TFontStyleName result{name.substr(0, std::min(comma, kMaxLength))};
    if (comma == name.npos) {
        result.IsPostScriptName = name.find(' ') == name.npos;
        return result;
    }
    result.IsPostScriptName = false;
    const std::string_view style = name.substr(comma + 1);
    if (style.starts_with("BoldItalic"))
        result.Style = FontStyleWeight(700) | kFontStyleItalic;
    else if (style.starts_with("Italic"))
        result.Style = kFontStyleItalic;
    else if (style.starts_with("Bold"))
        result.Style = FontStyleWeight(700);
    return result;
}

} // namespace DOCDRV
