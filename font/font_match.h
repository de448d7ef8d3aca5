#pragma once

#include "font/font_info.h"

#include <cstdlib>

namespace DRV_FONT {

// Whether one face comes nearer to a style than another one.
constexpr bool IsNearer(DOCDRV::TFontStyle style, DOCDRV::TFontStyle other, DOCDRV::TFontStyle wanted)
{
    if (style.Italic != other.Italic) return style.Italic == wanted.Italic;
    return std::abs(style.Weight - wanted.Weight) < std::abs(other.Weight - wanted.Weight);
}

// Finds the face of a family that comes nearest to a style, among those that are shown to it one by one.
template <class Font>
class CBestFontMatch
{
public:
    explicit CBestFontMatch(DOCDRV::TFontStyle wanted) : m_wanted(wanted) {}

    void Consider(Font& font, const TFontInfo& info)
    {
        if (IsExact() || !CanImitate(info) || (m_best && !IsNearer(info.Style, m_style, m_wanted))) return;
        m_best = &font;
        m_style = info.Style;
    }

    // Null when none will do.
    Font* Best() const { return m_best; }
    bool IsExact() const { return m_best && m_style.IsSameFace(m_wanted); }

private:
    // An italic or a bold can be imitated, an upright or a lighter font can't.
    bool CanImitate(const TFontInfo& info) const
    {
        if (info.Style.Italic && !m_wanted.Italic) return false;
        return m_wanted.Weight + 100 >= info.Style.Weight || (m_wanted.Weight > 300 && !info.IsBold);
    }

    DOCDRV::TFontStyle m_wanted;
    Font* m_best = nullptr;
    DOCDRV::TFontStyle m_style;
};

// Between near misses from several sources: whether the later one is taken. An italic that is wanted decides, or else
// the heavier one wins.
constexpr bool ReplacesCandidate(DOCDRV::TFontStyle later, DOCDRV::TFontStyle earlier, DOCDRV::TFontStyle wanted)
{
    return wanted.Italic ? later.Italic || !earlier.Italic : later.Weight >= earlier.Weight;
}

} // namespace DRV_FONT
