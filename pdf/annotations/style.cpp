#include "pdf/annotations/style.h"

#include "font/font.h"
#include "pdf/content/graphics_state.h"
#include "pdf/writer/entry_writer.h"
#include "pdf/writer/write_array.h"

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr float kDashPerWidth = 3;

// Black and white are gray, which every program that reads these texts understands.
void WriteTextColor(CStream& out, TPackedColor color)
{
    using enum ColorModel;
    if (color == TPackedColor{0, RGB} || color == TPackedColor{0xFF, CMYK}) color = {0, Gray};
    if (color == TPackedColor{0xFFFFFF, RGB} || color == TPackedColor{0, CMYK}) color = {0xFF, Gray};
    const TPDFColor components(color.Model, color.Value);
    for (const float component : components.Components()) out.Printf(" %f", component);
    out.Write(color.Model == RGB ? " rg" : color.Model == CMYK ? " k" : " g");
}

} // namespace

TPackedColor AnnotColor(uint32_t color, int32_t colorSpace)
{
    const bool hasHue = colorSpace == PDF_COLOR_SPACE_RGB || colorSpace == PDF_COLOR_SPACE_CMYK;
    if (!hasHue && color == PDF_NO_COLOR) return kNoAnnotColor;
    return {color, hasHue ? static_cast<ColorModel>(colorSpace) : ColorModel::Gray};
}

uint32_t ToRGB(TPackedColor color)
{
    return ConvertPackedColor(color.Model, ColorModel::RGB, color.Value);
}

void WriteHighlightMode(CEntryWriter& entries, int32_t mode)
{
    if (mode != PDF_HIGHLIGHT_INVERT) entries.Choice("/H", kHighlightModes, mode);
}

void TAnnotBorder::SetDash(const std::vector<float>& lengths)
{
    if (!(Width > 0)) return;
    Dash = lengths;
    if (!Dash.empty()) Style = PDF_BORDER_DASHED;
}

std::vector<float> TAnnotBorder::ShownDash() const
{
    if (Dash.empty() && Style == PDF_BORDER_DASHED && Width > 0) return {kDashPerWidth * Width};
    return Dash;
}

void TAnnotBorder::Write(CEntryWriter& entries, bool withStyle) const
{
    if (IsUntold || entries.IsKept("/BS") || entries.IsKept("/Border")) return;
    if (!withStyle || (Style == PDF_BORDER_SOLID && Dash.empty())) {
        entries.Out().Printf("/Border[0 0 %f", Width);
        WriteArray(entries.Out(), {}, Dash);
        entries.Out().Put(']');
        return;
    }
    entries.Dictionary("/BS", [&] {
        entries.Choice("/S", kBorderStyles, Dash.empty() ? Style : PDF_BORDER_DASHED);
        entries.Real("/W", Width);
        entries.Numbers("/D", ShownDash());
    });
}

void TDefaultAppearance::SetFont(IFont* font, double size, const TTextState& spacing)
{
    Font = font;
    FontSize = static_cast<float>(size);
    CharacterSpacing = spacing.CharacterSpacing;
    Scaling = spacing.TextScaling;
    WordSpacing = spacing.WordSpacing;
}

void TDefaultAppearance::Write(CEntryWriter& entries) const
{
    if (!Font) return;
    CStream text;
    text.Printf("%n %f Tf", Font->Name(), FontSize);
    if (CharacterSpacing > 0) text.Printf(" %f Tc", CharacterSpacing);
    if (Scaling != 100) text.Printf(" %f Tz", Scaling);
    if (WordSpacing > 0) text.Printf(" %f Tw", WordSpacing);
    WriteTextColor(text, TextColor);
    entries.String("/DA", text.Data());
}

} // namespace Corvane
