/*
 * Renders a soft mask's form on a layer of gray and alpha, turns the pixels into one opacity byte
 * each and keeps the result in the canvas's current state. ApplySoftMask drops the old mask, has
 * the form run, passes the opacities through the transfer function if there is one, and stores
 * them. A mask holds bytes just for the box that was painted, and a single value, Outside, stands
 * for everything beyond it.
 */
#include "pdf/render/soft_masks.h"

#include "core/errors/work_limits.h"
#include "pdf/color/color_converter.h"
#include "pdf/interpreter/content_interpreter.h"
#include "pdf/paint/ext_gstate.h"
#include "pdf/paint/soft_mask.h"

#include <array>

namespace Corvane {

using namespace DOCDRV;

namespace {

uint8_t BackdropGray(const CPDFSoftMask& mask)
{
    // A mask made from alpha has no backdrop, so it is 0 there. Otherwise the number of components
    // picks the colour model: 3 for RGB, 4 for CMYK, and any other count is taken as gray.
    if (!mask.IsLuminosity || mask.Backdrop.empty()) return 0;
    const size_t count = mask.Backdrop.size();
    TPDFColor color(count == 3 ? ColorModel::RGB : count == 4 ? ColorModel::CMYK : ColorModel::Gray);
    color.SetComponents(mask.Backdrop);
    return static_cast<uint8_t>(color.ConvertToDevice(ColorModel::Gray));
}

void Transfer(IPDFFunction& function, ras::TSoftMask& mask)
{
    function.Prepare(1, 1);
    std::array<uint8_t, 256> table;
    // A byte has 256 values, so the function runs 256 times however large the mask is. Outside
    // goes through the same table, or the edge of the painted box would show.
    for (size_t i = 0; i < table.size(); ++i) {
        const float in = static_cast<float>(i) / 255;
        float out = 0;
        function.Evaluate({&in, 1}, {&out, 1});
        table[i] = ToByte(out);
    }
    for (uint8_t& opacity : mask.Opacities) opacity = table[opacity];
    mask.Outside = table[mask.Outside];
}

template <class TOpacity>
ras::TSoftMask OpacitiesOf(const ras::CSurface& layer, TOpacity opacityOf)
{
    const ras::TPixelBox box = layer.Painted();
    ras::TSoftMask mask{box, Bytes(static_cast<size_t>(box.Area()))};
    uint8_t* out = mask.Opacities.data();
    for (int32_t y = box.Y1; y < box.Y2; ++y) {
        const ras::TSpan span = layer.Bitmap().Span(box.X1, y, box.Width());
        // Two bytes a pixel, gray and then alpha, so the layer must have the GrayAlpha format. The
        // opacities follow row by row without padding.
        const uint8_t* pixel = span.Row + 2 * span.X;
        for (int32_t x = box.X1; x < box.X2; ++x, pixel += 2) *out++ = opacityOf(pixel[0], pixel[1]);
    }
    return mask;
}

ras::TSoftMask GrayOver(const ras::CSurface& layer, uint8_t backdrop)
{
    return OpacitiesOf(layer, [=](uint8_t gray, uint8_t alpha) { return ras::Mix255(backdrop, gray, alpha); });
}

ras::TSoftMask RenderSoftMask(CCanvas& canvas, const CPDFSoftMask& mask, const TContentState& outside)
{
    CPDFTemplate& form = mask.Template;
    TContentState state = TContentState::Under(form.Matrix ? CMatrix::Product(*form.Matrix, outside.CTM) : outside.CTM);
    state.Intent = outside.Intent;
    const uint8_t backdrop = BackdropGray(mask);

    // The clip's paths stay out of the mask, as they still apply to what is painted through it.
    const ras::CClip clip = canvas.State().Clip.WithoutPaths();
    const ras::TPixelBox area = Intersection(clip.Pixels(), BoxOf(form.BBox).Transformed(state.CTM).Pixels());
    // Nothing is rendered, but Outside may still go through the transfer function.
    if (area.IsEmpty()) return {.Outside = backdrop};

    Count(canvas.Counts.LayerCount);
    ras::TRasterLayer layer(canvas.LayerMemory, ras::TPixelFormat::GrayAlpha, area);
    const CCanvas::CScope scope(canvas, layer, clip.Box());
    canvas.ClipToBox(form.BBox, state.CTM);
    canvas.Interpreter.InterpretContent(form, state);
    canvas.ChargePixels(Limits::kPriceOfComposedPixel * layer.Painted().Area());

    // Blend modes in the group don't see the backdrop, which comes under it as a whole.
    ras::TSoftMask result = mask.IsLuminosity ? GrayOver(layer, backdrop) : MaskOfLayer(layer);
    result.Outside = backdrop;
    return result;
}

} // namespace

void ApplySoftMask(CCanvas& canvas, const TExtGState& settings, const TContentState& state)
{
    // The old mask goes first, so the new form can't be run under it.
    if (settings.SoftMask || settings.EndsSoftMask) canvas.State().SoftMask.reset();
    if (!settings.SoftMask) return;
    ras::TSoftMask mask = RenderSoftMask(canvas, *settings.SoftMask, state);
    if (settings.SoftMask->TransferFunction) Transfer(*settings.SoftMask->TransferFunction, mask);
    // The size has to be read before the mask is moved away.
    canvas.State().OwnMask = mask.Opacities.size();
    canvas.State().SoftMask = std::make_shared<const ras::TSoftMask>(std::move(mask));
}

ras::TSoftMask MaskOfLayer(const ras::CSurface& layer)
{
    return OpacitiesOf(layer, [](uint8_t, uint8_t alpha) { return alpha; });
}

} // namespace Corvane
