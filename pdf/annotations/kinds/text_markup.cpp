/*
 * Draws markings over text, one for each area of the quad points. CreateAppearance turns the areas
 * back by the rotation, so that the drawing functions can take text as running from left to right,
 * joins them into one rectangle and shifts them to its lower left corner. Draw then fills
 * highlights, strokes straight lines, or fills bands with a wave pattern. Without a full quad,
 * MarkRect makes one from the rectangle.
 */
#include "pdf/annotations/kinds/text_markup.h"

#include "pdf/annotations/painting.h"
#include "pdf/content/drawing.h"
#include "pdf/pages/float_rect.h"
#include "pdf/pages/templates.h"
#include "pdf/paint/patterns.h"

#include <algorithm>
#include <numbers>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr size_t kCoordsOfQuad = 8;

// The tile of a wavy line.
constexpr float kWaveWidth = 10, kWaveHeight = 12;
constexpr double kTextPerWaveHeight = 5.85;
constexpr double kWaveDensity = 0.5695;

// How far the round ends of a highlight reach beyond the text.
float BulgeOf(const TFloatRect& area)
{
    // Half the width is the limit for narrow areas. With a height of 12, a width of 100 gives 12 /
    // 4.243 = 2.83, and a width of 4 gives 2.
    return std::min((area.Top - area.Bottom) / (3 * std::numbers::sqrt2_v<float>), (area.Right - area.Left) / 2);
}

void AddHighlight(CPDFPath& path, const TFloatRect& area)
{
    const auto [left, bottom, right, top] = area;
    const double bulge = BulgeOf(area);
    path.MoveTo(left, bottom);
    // The curve stays within its control points, so it gets no further out than the bulge that
    // CreateAppearance allows for. The bottom edge needs no line, since filling closes the path.
    path.Bezier_1_2_3(left - bulge, bottom + bulge, left - bulge, top - bulge, left, top);
    path.LineTo(right, top);
    path.Bezier_1_2_3(right + bulge, top - bulge, right + bulge, bottom + bulge, right, bottom);
}

void DrawLine(CPDFStack& stack, const TFloatRect& area, bool strikesOut)
{
    const float height = area.Top - area.Bottom;
    const float width = height / (strikesOut ? 18 : 16);
    // An area 16 high gets an underline that is 1 wide and lies 2.5 above the bottom. One 18 high
    // is struck out by a line that is 1 wide and lies 8 above it, just below the middle.
    const double y = area.Bottom + (strikesOut ? height / 2 - width : 2 * width + 0.5);
    stack.State.LineWidth = width;
    stack.Path().MoveTo(area.Left, y);
    stack.Path().LineTo(area.Right, y);
    stack.PaintPath(PDF_PAINT_STROKE);
}

// For the colour space that is filled with now.
CPDFPattern& CreateWave(CPDFCore& core)
{
    auto& patterns = core.In<CPDFPatterns>();
    CPDFPattern& wave = patterns.Begin(TPatternType::Uncolored, PDF_TILING_FASTER, kWaveWidth, kWaveHeight);
    wave.XStep = kWaveWidth;
    wave.YStep = kWaveHeight + 1;
    CPDFStack& stack = core.In<CPDFDrawing>().Stack();
    stack.State.LineCap = PDF_LINE_CAP_ROUND;
    stack.State.LineJoin = PDF_LINE_JOIN_ROUND;
    // The zigzag ends at the height it starts from, so tiles side by side join into one line.
    stack.Path().MoveTo(0, 1);
    stack.Path().LineTo(kWaveWidth / 2, kWaveHeight - 1);
    stack.Path().LineTo(kWaveWidth, 1);
    stack.PaintPath(PDF_PAINT_STROKE);
    patterns.End();
    return wave;
}

// A pattern has the size of the template that it's used in, so the wave gets one that is then scaled.
void DrawWave(CPDFCore& core, CPDFStack& stack, const TFloatRect& area, CPDFPattern& wave, uint32_t color)
{
    const double width = area.Right - area.Left;
    // For an area 100 wide and 14.04 high the scale is 14.04 / 5.85 / 12 = 0.2, and the band is
    // 100 / 0.2 * 0.5695 = 284.75 long. Placed with 0.2 / 0.5695 across, it's 100 wide again, and
    // 12 * 0.2 = 2.4 high.
    const double scale = (area.Top - area.Bottom) / kTextPerWaveHeight / kWaveHeight;
    const auto length = static_cast<float>(width / scale * kWaveDensity);
    CPDFTemplate& band = core.In<CPDFTemplates>().Create({0, 0, length, kWaveHeight});
    core.In<CPDFDrawing>().DrawPlain(band, [&](CPDFStack& inside) {
        inside.State.Fill = stack.State.Fill;
        inside.State.Fill.SetPattern(wave, color);
        inside.Path().Rectangle(0, 0, length, kWaveHeight);
        inside.PaintShape(PDF_PAINT_FILL);
    });
    stack.PlaceXObject({scale / kWaveDensity, 0, 0, scale, area.Left, area.Bottom + std::min(1 / scale, 1.0)}, band);
}

} // namespace

void CPDFHighlightAnnot::MarkRect()
{
    const auto [left, bottom, right, top] = TransformRectBBox(Rect, CMatrix::Rotation(-Rotation));
    QuadPoints.Edit() = {left, top, right, top, left, bottom, right, bottom};
    TransformCoords(QuadPoints.Edit(), CMatrix::Rotation(Rotation));
    RemoveEntry("/QuadPoints");
}

std::vector<TFloatRect> CPDFHighlightAnnot::UprightAreas() const
{
    std::vector<TFloatRect> areas;
    // Fewer than 8 values at the end are ignored: 20 values make 2 areas. The smallest and largest
    // coordinates count, so the order of the corners doesn't matter.
    for (size_t i = 0; i + kCoordsOfQuad <= QuadPoints->size(); i += kCoordsOfQuad) {
        const float* const quad = &(*QuadPoints)[i];
        const auto [left, right] = std::minmax({quad[0], quad[2], quad[4], quad[6]});
        const auto [bottom, top] = std::minmax({quad[1], quad[3], quad[5], quad[7]});
        if (left < right && bottom < top)
            areas.push_back(TransformRectBBox({left, bottom, right, top}, CMatrix::Rotation(-Rotation)));
    }
    return areas;
}

void CPDFHighlightAnnot::CreateAppearance(CPDFCore& core)
{
    if (KeepsOldDrawing()) return SetChanged(false);
    if (QuadPoints->size() < kCoordsOfQuad) MarkRect();
    std::vector<TFloatRect> areas = UprightAreas();
    if (areas.empty()) return BuildAppearance(core, [](CPDFStack&, TSize) {});

    TFloatRect all = areas.front();
    // Highlights reach beyond their areas by the bulge, so the rectangle has to grow by it or the
    // round ends would lie outside.
    for (const TFloatRect& area : areas) {
        const float bulge = Type() == PDF_ANNOT_HIGHLIGHT ? BulgeOf(area) : 0;
        all = {std::min(all.Left, area.Left - bulge), std::min(all.Bottom, area.Bottom),
               std::max(all.Right, area.Right + bulge), std::max(all.Top, area.Top)};
    }
    for (TFloatRect& area : areas) area = TransformRectBBox(area, {1, 0, 0, 1, -all.Left, -all.Bottom});
    Change(Rect, TransformRectBBox(all, CMatrix::Rotation(Rotation)), "/Rect");
    BuildAppearance(core, [&](CPDFStack& stack, TSize) {
        if (Color != kNoAnnotColor) Draw(core, stack, areas);
    });
}

void CPDFHighlightAnnot::Draw(CPDFCore& core, CPDFStack& stack, const std::vector<TFloatRect>& areas) const
{
    SetFill(stack, Color);
    SetStroke(stack, Color);
    const std::optional<float> alpha = Opacity < 1 ? std::optional(Opacity) : std::nullopt;
    if (Type() == PDF_ANNOT_HIGHLIGHT) {
        TExtGState multiply{.BlendModes = {TBlendMode::Multiply}, .FillAlpha = alpha};
        if (alpha) multiply.TextKnockout = true;
        SetExtGState(core, stack, multiply);
        // All areas go into one path that is painted once, so overlapping ones don't multiply
        // twice.
        for (const TFloatRect& area : areas) AddHighlight(stack.Path(), area);
        stack.PaintShape(PDF_PAINT_FILL);
    } else if (Type() == PDF_ANNOT_SQUIGGLY) {
        CPDFPattern& wave = CreateWave(core);
        if (alpha) SetExtGState(core, stack, {.FillAlpha = alpha});
        for (const TFloatRect& area : areas) DrawWave(core, stack, area, wave, Color.Value);
    } else {
        if (alpha) SetExtGState(core, stack, {.StrokeAlpha = alpha});
        for (const TFloatRect& area : areas) DrawLine(stack, area, Type() == PDF_ANNOT_STRIKE_OUT);
    }
}

} // namespace Corvane
