#include "pdf/render/shading_painter.h"

#include "core/errors/work_limits.h"
#include "pdf/interpreter/content_interpreter.h"
#include "pdf/render/function_spans.h"
#include "pdf/render/gradients.h"
#include "pdf/render/mesh_painter.h"

#include <algorithm>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr size_t kStepsOfLongFunction = 1000; // which takes long even when it's evaluated for few colours

// Has a colour wherever another source has none.
class CWithBackground final : public ras::IColorSource
{
public:
    CWithBackground(ras::IColorSource& source, ras::TRgba background) : m_source(source), m_background(background) {}

    void Generate(int32_t x, int32_t y, std::span<ras::TRgba> colors) override
    {
        m_source.Generate(x, y, colors);
        std::ranges::replace(colors, 0, m_background, &ras::TRgba::Alpha);
    }

private:
    ras::IColorSource& m_source;
    ras::TRgba m_background;
};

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
    const ras::TPixelBox area = canvas.Visible();
    CMatrix fromDevice = state.CTM;
    if (area.IsEmpty() || !fromDevice.Invert() || !canvas.PayForColors(area)) return;
    const auto* const paint = shading.CheckShading(canvas.ErrorLog, canvas.Model(), state.Intent);
    if (!paint) return;

    const TPlacedShading placed{shading, *paint, state.CTM, fromDevice, canvas.State().Clip.Box()};
    const auto show = [&](auto&& source, const ras::TPixelBox& covered) {
        const ras::TTarget target = canvas.Target(state.BlendMode, state.Fill.Alpha);
        if (use != TShadingUse::Pattern || shading.Background.empty())
            return canvas.Painter.PaintColors(source, covered, target);
        CWithBackground filled(source, BackgroundOf(shading, canvas.Model(), state.Intent));
        canvas.Painter.PaintColors(filled, area, target);
    };

    switch (shading.Type) {
    case TShadingType::Function: {
        constexpr const char* kTooLong = "Shading function takes too much work to be evaluated for all colors!";
        if (canvas.PixelsLeft() == 0 && paint->Colors.Work() > kStepsOfLongFunction)
            return canvas.Interpreter.TellLimit(kTooLong);
        const uint64_t priceOfColor =
            Limits::kPriceOfShadingColor + Limits::kPriceOfCalculatorStep * paint->Colors.Work();
        CFunctionSpans colors(placed, canvas.Status, canvas.PixelsLeft() / priceOfColor);
        if (colors.IsCoarse()) canvas.Interpreter.TellLimit(kTooLong);
        show(colors, area);
        canvas.ChargePixels(priceOfColor * colors.Evaluations());
        break;
    }
    case TShadingType::Axial: show(CAxialSpans(placed), area); break;
    case TShadingType::Radial: show(CRadialSpans(placed), area); break;
    default:
        ras::TRasterLayer layer(canvas.LayerMemory, ras::TRasterLayer::FormatFor(canvas.Model()), area);
        CMeshPainter mesh(placed, layer, canvas.Painter.Converter(), canvas.Status,
                          canvas.PixelsLeft() / Limits::kPriceOfMeshPixel);
        mesh.FillTriangleMesh();
        mesh.FillPatchMesh();
        show(ras::CBitmapSource(layer.Bitmap()), layer.Painted());
        if (mesh.IsTooMuch()) canvas.Interpreter.TellLimit("Shading mesh takes too much work to be drawn completely!");
        canvas.ChargePixels(Limits::kPriceOfMeshPixel * mesh.Work());
    }
    Count(canvas.Counts.ShadingCount);
    canvas.Progress.CountPath(0);
}

} // namespace Corvane
