#include "font/truetype/sfnt_info.h"

#include "core/base/saturate.h"
#include "font/truetype/sfnt_directory.h"
#include "font/truetype/sfnt_fields.h"

#include <algorithm>
#include <cstdlib>

namespace DRV_FONT {

using DOCDRV::Saturate;

namespace {

constexpr uint16_t kRegular = 400;
constexpr uint16_t kBold = 700;
constexpr uint16_t kHeaviest = 1000;
constexpr int16_t kUsualLineSize = 50;

enum TMacStyle : uint16_t { MacBold = 0x1, MacItalic = 0x2 };
enum TSelection : uint16_t { SelectionItalic = 0x1, SelectionBold = 0x20 };
enum TLicence : uint16_t { Restricted = 0x2, PreviewAndPrint = 0x4, Editable = 0x8 };

// Turns lengths of the font into 1/1000 em.
struct TToThousandths {
    int32_t UnitsPerEm;

    int16_t operator()(int32_t length) const { return Saturate<int16_t>(length * 1000 / UnitsPerEm); }
};

uint16_t WeightOfClass(uint16_t weightClass)
{
    if (weightClass == 0) return kRegular;
    return weightClass <= 10 ? static_cast<uint16_t>(weightClass * 100) : weightClass;
}

// Symbol fonts have their codes among the private characters.
uint16_t CodeOfCharacter(uint16_t character)
{
    return character >= 0xF000 ? character % 0x1000 : character;
}

void ReadOS2(std::span<const uint8_t> table, const TToThousandths& scaled, TFontInfo& info)
{
    auto& [left, bottom, right, top] = info.BoundingBox;
    info.StrikeOutPos = scaled(I16At(table, OS2::kStrikeoutPosition));
    info.StrikeOutSize = scaled(I16At(table, OS2::kStrikeoutSize));
    info.Ascent = scaled(U16At(table, OS2::kWinAscent));
    if (info.Ascent == 0) info.Ascent = top;
    top = info.Ascent;

    const int16_t descent = scaled(I16At(table, OS2::kTypoDescender));
    if (descent < 0) bottom = descent;
    info.Descent = descent > 0 ? static_cast<int16_t>(-descent) : bottom;

    // The table's own cap height came with a later version. Layouts rely on this stand-in.
    info.CapHeight = scaled(I16At(table, OS2::kTypoAscender));
    if (info.CapHeight == 0) info.CapHeight = Saturate<int16_t>(info.Ascent + info.Descent);

    const uint16_t first = CodeOfCharacter(U16At(table, OS2::kFirstCharIndex));
    const uint16_t last = CodeOfCharacter(U16At(table, OS2::kLastCharIndex));
    // Text leaves out what stands before the first character, and many fonts don't count the space.
    info.FirstChar = static_cast<uint8_t>(std::min<uint16_t>(first, ' '));
    info.LastChar = last < 255 && last > info.FirstChar ? static_cast<uint8_t>(last) : 255;
}

void ReadHhea(std::span<const uint8_t> table, const TToThousandths& scaled, TFontInfo& info)
{
    info.Ascent = scaled(I16At(table, Hhea::kAscender));
    info.Descent = scaled(I16At(table, Hhea::kDescender));
    info.CapHeight = Saturate<int16_t>(info.Ascent - std::abs(info.Descent));
    info.StrikeOutPos = static_cast<int16_t>(info.CapHeight / 2);
    info.StrikeOutSize = kUsualLineSize;
    info.FirstChar = ' ';
}

void ReadPost(std::span<const uint8_t> table, const TToThousandths& scaled, TFontInfo& info)
{
    constexpr int16_t kSteepestAngle = 15;
    constexpr int16_t kUsualAngle = -11;
    constexpr int16_t kUsualUnderline = -100;
    const int16_t angle = I16At(table, Post::kItalicAngle);
    info.ItalicAngle = std::abs(angle) > kSteepestAngle ? kUsualAngle : angle;
    info.IsFixedPitch = U32At(table, Post::kIsFixedPitch) != 0;
    info.UnderlinePos = scaled(I16At(table, Post::kUnderlinePosition));
    if (info.UnderlinePos == 0) info.UnderlinePos = kUsualUnderline;
    info.UnderlineSize = scaled(I16At(table, Post::kUnderlineThickness));
    if (info.UnderlineSize == 0) info.UnderlineSize = kUsualLineSize;
}

} // namespace

uint16_t GetUnitsPerEm(std::span<const uint8_t> head)
{
    const uint16_t units = U16At(head, Head::kUnitsPerEm);
    return units != 0 ? units : 1000;
}

void ReadSfntStyle(const TSfntInfoTables& tables, TFontInfo& info)
{
    if (tables.OS2.size() >= OS2::kLeastSize) {
        const uint16_t selection = U16At(tables.OS2, OS2::kSelection);
        info.IsBold = selection & SelectionBold;
        info.Style.Italic = selection & SelectionItalic;
        info.Weight = std::min(WeightOfClass(U16At(tables.OS2, OS2::kWeightClass)), kHeaviest);
        // The most generous of its bits holds.
        const uint16_t licence = U16At(tables.OS2, OS2::kType);
        info.ForbidsEmbedding = (licence & (Restricted | PreviewAndPrint | Editable)) == Restricted;
        info.ProhibitsEditing = (licence & (PreviewAndPrint | Editable)) == PreviewAndPrint;
    } else {
        const uint16_t style = U16At(tables.Head, Head::kMacStyle);
        info.IsBold = style & MacBold;
        info.Style.Italic = style & MacItalic;
        info.Weight = kRegular;
    }
    if (info.IsBold) info.Weight = std::max(info.Weight, kBold);
    info.Style.Weight = static_cast<uint16_t>(info.Weight / 100 * 100);
}

void ReadSfntMeasures(const TSfntInfoTables& tables, TFontInfo& info)
{
    const TToThousandths scaled{GetUnitsPerEm(tables.Head)};
    for (size_t side = 0; side < info.BoundingBox.size(); ++side)
        info.BoundingBox[side] = scaled(I16At(tables.Head, Head::kBoundingBox + 2 * side));
    if (tables.OS2.size() >= OS2::kLeastSize)
        ReadOS2(tables.OS2, scaled, info);
    else
        ReadHhea(tables.Hhea, scaled, info);
    info.XHeight = Saturate<uint16_t>(info.CapHeight * 0.7);
    ReadPost(tables.Post, scaled, info);
}

} // namespace DRV_FONT
