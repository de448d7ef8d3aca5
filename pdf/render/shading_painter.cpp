/*
 * Paints a shading into the part of the canvas that is visible. PaintShading first narrows that
 * area to what the shading can reach, then makes a colour source that suits its type and hands
 * this to the painter in a single call, so that alpha and blend mode apply once. Function, axial
 * and radial shadings work out colours while the painter asks for them, whereas meshes are drawn
 * on a layer beforehand. How many evaluations were needed is known after painting, so their price
 * is charged to the canvas at the end.
 */
#include "pdf/render/shading_painter.h"

#include "core/errors/work_limits.h"
#include "pdf/interpreter/content_interpreter.h"
#include "pdf/render/function_spans.h"
#include "pdf/render/gradients.h"
#include "pdf/render/mesh_painter.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr size_t kStepsOfLongFunction = 1000; // which takes long even when it's evaluated for few colours

// Has a colour wherever another source has none.
class CWithBackground final : public ras::IColorSource
{
public:
    // Keeps a reference, so the source has to outlive this object.
    CWithBackground(ras::IColorSource& source, ras::TRgba background) : m_source(source), m_background(background) {}

    void Generate(int32_t x, int32_t y, std::span<ras::TRgba> colors) override
    {
        m_source.Generate(x, y, colors);
        // An alpha of exactly 0 counts as no colour; one that is partly transparent stays as it
        // is.
        std::ranges::replace(colors, 0, m_background, &ras::TRgba::Alpha);
    }

private:
    ras::IColorSource& m_source;
    ras::TRgba m_background;
};

// A box around all that the shading paints, in its own coordinates, unless it has no end.
std::optional<ras::TBox> BoundsOf(const CPDFShading& shading, const TShadingMesh& mesh)
{
    ras::TBox bounds;
    const auto add = [&](TMeshPoint point) { bounds.Add({point.X, point.Y}); };
    if (IsMesh(shading.Type)) {
        for (const TMeshVertex& vertex : mesh.Vertices) add(vertex.Point);
        // A patch lies within the hull of its control points, so a box around these holds its
        // curved edges too.
        for (const TShadingPatch& patch : mesh.Patches)
            for (const TMeshCurve& row : patch.Rows) std::ranges::for_each(row, add);
        return bounds;
    }
    if (shading.Type != TShadingType::Radial) return std::nullopt;

    // Circles that only get smaller beyond an end lie in those before it as long as these hold each other.
    const auto& c = shading.Coords;
    // With the circles (0, 0, 10) and (5, 0, 20), growth is 10 and the centres are 5 apart, so the
    // first lies in the second: extending the start adds nothing outside, but extending the end
    // gives no bounds. Equal radii have a growth of 0, and extending either end then means no
    // bounds.
    const double growth = c[5] - c[2];
    const bool isNested = std::hypot(c[3] - c[0], c[4] - c[1]) <= std::abs(growth);
    if ((shading.ExtendsStart && !(isNested && growth > 0)) || (shading.ExtendsEnd && !(isNested && growth < 0)))
        return std::nullopt;
    // The circles between the two ends are interpolated, so a box around both end circles holds
    // them as well.
    for (const size_t i : {0, 3}) {
        bounds.Add({c[i] - c[i + 2], c[i + 1] - c[i + 2]});
        bounds.Add({c[i] + c[i + 2], c[i + 1] + c[i + 2]});
    }
    return bounds;
}

ras::TRgba BackgroundOf(const CPDFShading& shading, ColorModel model, TRenderingIntent intent)
{
    TPDFColor color(*shading.ColorSpace);
    color.SetComponents(shading.Background);
    return ras::TRgba::Of(color.ConvertToDevice(model, intent));
}

} // namespace

void PaintShading(CCanvas& canvas, CPDFShading& shading, const TContentState& state, TShadingUse use)
{
    const CCanvas::CScope scope(canvas);
    if (shading.BBox) canvas.ClipToBox(*shading.BBox, state.CTM);
    CMatrix fromDevice = state.CTM;
    if (canvas.Visible().IsEmpty() || !fromDevice.Invert()) return;
    const auto* const paint = shading.CheckShading(canvas.ErrorLog, canvas.Model(), state.Intent);
    if (!paint) return;

    const bool hasBackground = use == TShadingUse::Pattern && !shading.Background.empty();
    ras::TPixelBox area = canvas.Visible();
    // A background reaches all visible pixels, so the bounds can't narrow the area then.
    if (const auto bounds = BoundsOf(shading, paint->Mesh); bounds && !hasBackground)
        area = Intersection(area, bounds->Transformed(state.CTM).Pixels());
    if (area.IsEmpty() || !canvas.PayForColors(area)) return;

    const TPlacedShading placed{shading, *paint, state.CTM, fromDevice, canvas.State().Clip.Box()};
    const auto show = [&](auto&& source) {
        const ras::TTarget target = canvas.Target(state.BlendMode, state.Fill.Alpha);
        if (!hasBackground) return canvas.Painter.PaintColors(source, area, target);
        // The background is filled into the source instead of being painted first. With an alpha
        // of 0.5, two passes would let just a quarter of the page through where both paint.
        CWithBackground filled(source, BackgroundOf(shading, canvas.Model(), state.Intent));
        canvas.Painter.PaintColors(filled, area, target);
    };
    const uint64_t priceOfStep = Limits::kPriceOfCalculatorStep * paint->Colors.Work();
    const auto showSteps = [&](auto&& source) {
        show(source);
        canvas.ChargePixels(priceOfStep * source.Evaluations());
    };

    switch (shading.Type) {
    case TShadingType::Function: {
        constexpr const char* kTooLong = "Shading function takes too much work to be evaluated for all colors!";
        // With no pixels left, a long function is given up before the painter asks for colours,
        // and the shading isn't counted. A shorter one goes on with an allowance of 0 evaluations.
        if (canvas.PixelsLeft() == 0 && paint->Colors.Work() > kStepsOfLongFunction)
            return canvas.Interpreter.TellLimit(kTooLong);
        const uint64_t priceOfColor = Limits::kPriceOfShadingColor + priceOfStep;
        // The pixels left are turned into the evaluations that they can pay for: 1,000,000 pixels
        // at a price of 50 would allow 20,000.
        CFunctionSpans colors(placed, canvas.Status, canvas.PixelsLeft() / priceOfColor);
        if (colors.IsCoarse()) canvas.Interpreter.TellLimit(kTooLong);
        show(colors);
        canvas.ChargePixels(priceOfColor * colors.Evaluations());
        break;
    }
    case TShadingType::Axial: showSteps(CAxialSpans(placed)); break;
    case TShadingType::Radial: showSteps(CRadialSpans(placed)); break;
    default:
        // Triangles and patches that lie on each other meet on this layer, which then goes to the
        // page as one source.
        ras::TRasterLayer layer(canvas.LayerMemory, ras::TRasterLayer::FormatFor(canvas.Model()), area);
        CMeshPainter mesh(placed, layer, canvas.Painter.Converter(), canvas.Status,
                          canvas.PixelsLeft() / Limits::kPriceOfMeshPixel);
        mesh.FillTriangleMesh();
        mesh.FillPatchMesh();
        show(ras::CBitmapSource(layer.Bitmap()));
        if (mesh.IsTooMuch()) canvas.Interpreter.TellLimit("Shading mesh takes too much work to be drawn completely!");
        canvas.ChargePixels(Limits::kPriceOfMeshPixel * mesh.Work() + priceOfStep * mesh.Evaluations());
    }
    Count(canvas.Counts.ShadingCount);
    canvas.Progress.CountPath(0);
}

} // namespace Corvane
