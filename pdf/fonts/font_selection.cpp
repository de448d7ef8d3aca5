#include "pdf/fonts/font_selection.h"

#include <algorithm>
#include <corvane.h>
#include <cstdlib>

namespace Corvane {

using namespace DOCDRV;
using namespace DRV_FONT;

namespace {

constexpr uint16_t kHeaviestRegular = 600; // of a standard font

// Codes of two bytes stand for Unicode values, Chinese, Japanese and Korean text and glyphs.
bool NeedsTwoBytes(int32_t codePage)
{
    return (codePage >= PDF_CP_UNICODE && codePage <= 56) || codePage == PDF_CP_GLYPH_INDEX;
}

// Whether what the font lacks can be imitated: an italic or a bold can, an upright or a light font can't.
bool CanImitate(const TFontStyle& font, const TFontStyle& wanted)
{
    if (font.Italic && !wanted.Italic) return false;
    return wanted.Weight > 300 || wanted.Weight + 100 >= font.Weight;
}

bool IsNearer(const TFontStyle& font, const TFontStyle& best, const TFontStyle& wanted)
{
    if (font.Italic != best.Italic) return font.Italic == wanted.Italic;
    return std::abs(font.Weight - wanted.Weight) < std::abs(best.Weight - wanted.Weight);
}

} // namespace

bool HasCodePage(const IFont& font, int32_t codePage)
{
    const TFontInfo& info = font.Info();
    if (info.IsImported || (NeedsTwoBytes(codePage) && info.EncodingMode == TEncodingMode::SingleByte)) return false;
    return font.CodePage == codePage || info.IsSymbolic;
}

TFontMatch FindFont(const TFontList& fonts, const TFontRequest& request)
{
    TFontMatch match;
    for (const auto& font : fonts) {
        if (!font->Info().HasName(request.Mode, request.Name) || !HasCodePage(*font, request.CodePage)) continue;
        const TFontStyle& style = font->Info().Style;
        if (request.Mode != TFontSelMode::FamilyName || style.IsSameFace(request.Style)) {
            match.Exact = font.get();
            break;
        }
        if (!CanImitate(style, request.Style)) continue;
        if (!match.Nearest || IsNearer(style, match.Nearest->Info().Style, request.Style)) match.Nearest = font.get();
    }
    return match;
}

const TStdFontRecord* FindStdFont(const TFontRequest& request)
{
    if (request.CodePage == PDF_CP_GLYPH_INDEX) return nullptr;
    TFontStyle face{.Italic = request.Style.Italic};
    if (request.Style.Weight > kHeaviestRegular) face.Weight = 700;
    const auto isWanted = [&](const TStdFontRecord& font) {
        switch (request.Mode) {
        case TFontSelMode::FamilyName:
            return request.Name.IsOf(font.Family.Name) && (font.Family.IsSymbolic || font.Style.IsSameFace(face));
        case TFontSelMode::PostScriptName: return request.Name.IsOf(font.Name);
        case TFontSelMode::FullName: return request.Name.IsOf(font.FullName);
        }
        return false;
    };
    const auto found = std::ranges::find_if(kStdFonts, isWanted);
    return found == kStdFonts.end() ? nullptr : &*found;
}

} // namespace Corvane
