/*
 * Makes tile patterns and sets them as the fill or stroke colour of the open object. Begin opens a
 * new pattern, what is drawn then goes into its tile, and End closes it. CreateHatch runs that
 * whole sequence itself, with DrawHatch for the lines. A handle is the pattern's index in the
 * list, to which Begin appends.
 */
#include "pdf/paint/patterns.h"

#include "core/graphics/point.h"
#include "pdf/color/colors.h"
#include "pdf/content/drawing.h"
#include "pdf/ground/handles.h"

#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr int kLines = 16; // on the side of a hatched tile

// Draws lines from one side of a tile to another, each moved by a step from the one before.
void DrawLines(CPDFStack& stack, TPoint from, TPoint to, TPoint step)
{
    CPDFPath& path = stack.Path();
    // Draws 17 lines for 16 steps. Slanted ones need both the first and the last, which pass
    // through opposite corners of the tile.
    for (int i = 0; i <= kLines; ++i) {
        path.MoveTo(from.X + i * step.X, from.Y + i * step.Y);
        path.LineTo(to.X + i * step.X, to.Y + i * step.Y);
    }
    stack.PaintPath(PDF_PAINT_STROKE);
}

void DrawHatch(CPDFStack& stack, const THatch& hatch)
{
    const double d = hatch.Distance;
    const double size = kLines * d;
    const double beyond = hatch.LineWidth; // so that the ends of slanted lines don't show
    const auto is = [&](int32_t kind, int32_t cross) { return hatch.Kind == kind || hatch.Kind == cross; };
    // Half a distance from the edge keeps the spacing even across tiles. With a distance of 4 the
    // tile is 64 wide, the lines lie at 2, 6 and so on to 62, and the next tile goes on at 66.
    if (is(PDF_HATCH_HORIZONTAL, PDF_HATCH_CROSS)) DrawLines(stack, {0, d / 2}, {size, d / 2}, {0, d});
    if (is(PDF_HATCH_VERTICAL, PDF_HATCH_CROSS)) DrawLines(stack, {d / 2, 0}, {d / 2, size}, {d, 0});
    // Slanted lines start a whole tile to the left to cover the near corner as well. Steps of 2 *
    // d fit 8 times into the tile, so the lines meet those of the next one. With a distance of 4
    // they're 8 apart along the edge, about 5.7 across.
    if (is(PDF_HATCH_FALLING, PDF_HATCH_DIAGONAL_CROSS))
        DrawLines(stack, {-size - beyond, size + beyond}, {beyond, -beyond}, {2 * d, 0});
    if (is(PDF_HATCH_RISING, PDF_HATCH_DIAGONAL_CROSS))
        DrawLines(stack, {-size - beyond, -beyond}, {beyond, size + beyond}, {2 * d, 0});
}

} // namespace

CPatternColorSpace& CPDFPatterns::ColorSpaceFor(IPDFColorSpace& underlying)
{
    auto& colors = m_core.In<CPDFColors>();
    for (int32_t i = 0; i < colors.Count(); ++i) {
        IPDFColorSpace& space = colors.Space(i);
        // One pattern colour space serves all patterns over the same underlying space, compared by
        // address.
        if (space.Type() == TColorSpaceType::Pattern && space.Base() == &underlying)
            return static_cast<CPatternColorSpace&>(space);
    }
    return colors.Add(std::make_unique<CPatternColorSpace>(colors.Context(), &underlying));
}

CPDFPattern& CPDFPatterns::Begin(TPatternType type, int32_t tilingType, double width, double height)
{
    auto& drawing = m_core.In<CPDFDrawing>();
    auto pattern = std::make_unique<CPDFPattern>(static_cast<int32_t>(m_patterns.size()));
    pattern->Type = type;
    pattern->TilingType = tilingType;
    pattern->BBox = {0, 0, static_cast<float>(width), static_cast<float>(height)};
    // The fill colour of the moment decides the colour space, so this has to happen before Open
    // changes what is being drawn.
    if (type == TPatternType::Uncolored)
        pattern->ColorSpace = &ColorSpaceFor(m_core.In<CPDFColors>().SpaceOf(drawing.State().Fill.Color));
    // The tiles stand upright on the page that is open.
    if (drawing.IsOpen() && drawing.State().PageTurn != CMatrix())
        pattern->Matrix = std::make_unique<CMatrix>(drawing.State().PageTurn);
    m_patterns.push_back(std::move(pattern));
    CPDFPattern& begun = *m_patterns.back();
    drawing.Open(begun);
    return begun;
}

void CPDFPatterns::End()
{
    auto& drawing = m_core.In<CPDFDrawing>();
    if (!drawing.IsOpen() || drawing.Object().Kind() != TResourceKind::Pattern)
        throw CDrvException(Error::NoOpenPatternDetected);
    drawing.End();
}

void CPDFPatterns::Apply(int32_t handle, int32_t target, uint32_t color)
{
    auto& drawing = m_core.In<CPDFDrawing>();
    TGraphicsState& state = drawing.Stack().State;
    CPDFPattern& pattern = *ItemAt(m_patterns, handle);
    if (pattern.Type == TPatternType::Shading) throw CDrvException(Error::InvalidHandle);
    drawing.Object().RequireOutside(pattern);
    if (target == PDF_APPLY_FILL || target == PDF_APPLY_BOTH) state.Fill.SetPattern(pattern, color);
    if (target == PDF_APPLY_STROKE || target == PDF_APPLY_BOTH) state.Stroke.SetPattern(pattern, color);
}

CPDFPattern& CPDFPatterns::CreateHatch(const THatch& hatch)
{
    const double size = kLines * hatch.Distance;
    CPDFPattern& pattern = Begin(TPatternType::Colored, PDF_TILING_NO_DISTORTION, size, size);
    CPDFStack& stack = m_core.In<CPDFDrawing>().Stack();
    TGraphicsState& state = stack.State;
    // DrawHatch counts from the lower left corner.
    state.SetPageCoords(PDF_COORDS_BOTTOM_UP);
    state.Stroke.SetPacked(hatch.LineColor);
    state.LineWidth = static_cast<float>(hatch.LineWidth);
    // The ground comes before the lines, which would vanish beneath it otherwise. Without a back
    // colour the gaps stay unpainted.
    if (hatch.BackColor) {
        state.Fill.SetPacked(*hatch.BackColor);
        stack.Path().Rectangle(0, 0, size, size);
        stack.PaintShape(PDF_PAINT_FILL);
    }
    DrawHatch(stack, hatch);
    End();
    return pattern;
}

} // namespace Corvane
