#include "pdf/render/soft_masks.h"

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
    for (size_t i = 0; i < table.size(); ++i) {
        const float in = static_cast<float>(i) / 255;
        float out = 0;
        function.Evaluate({&in, 1}, {&out, 1});
        table[i] = ToByte(out);
    }
    for (uint8_t& opacity : mask.Opacities) opacity = table[opacity];
    mask.Outside = table[mask.Outside];
}

ras::TSoftMask RenderSoftMask(CCanvas& canvas, const CPDFSoftMask& mask, const TContentState& outside)
{
    CPDFTemplate& form = mask.Template;
    TContentState state = TContentState::Under(form.Matrix ? CMatrix::Product(*form.Matrix, outside.CTM) : outside.CTM);
    state.Intent = outside.Intent;
    const uint8_t backdrop = BackdropGray(mask);

    const ras::CClip clip = canvas.State().Clip.WithoutPaths();
    const ras::TPixelBox area = Intersection(clip.Pixels(), BoxOf(form.BBox).Transformed(state.CTM).Pixels());
    if (area.IsEmpty() || !canvas.Spend(area)) return {.Outside = backdrop};

    Count(canvas.Counts.LayerCount);
    ras::TRasterLayer layer(canvas.LayerMemory,
                            mask.IsLuminosity ? ras::TPixelFormat::Gray : ras::TPixelFormat::GrayAlpha, area);
    if (backdrop != 0) {
        layer.MarkPainted(area);
        layer.Bitmap().Clear(area, backdrop);
    }
    const CCanvas::CScope scope(canvas, layer, clip.Box());
    canvas.ClipToBox(form.BBox, state.CTM);
    canvas.Interpreter.InterpretContent(form, state);

    ras::TSoftMask result = MaskOfLayer(layer);
    result.Outside = backdrop;
    return result;
}

} // namespace

void ApplySoftMask(CCanvas& canvas, const TExtGState& settings, const TContentState& state)
{
    if (settings.SoftMask || settings.EndsSoftMask) canvas.State().SoftMask.reset();
    if (!settings.SoftMask) return;
    ras::TSoftMask mask = RenderSoftMask(canvas, *settings.SoftMask, state);
    if (settings.SoftMask->TransferFunction) Transfer(*settings.SoftMask->TransferFunction, mask);
    canvas.State().OwnMask = mask.Opacities.size();
    canvas.State().SoftMask = std::make_shared<const ras::TSoftMask>(std::move(mask));
}

ras::TSoftMask MaskOfLayer(const ras::CSurface& layer)
{
    const ras::TPixelBox box = layer.Painted();
    const auto width = static_cast<size_t>(box.Width());
    ras::TSoftMask mask{box, Bytes(static_cast<size_t>(box.Area()))};
    uint8_t* out = mask.Opacities.data();
    for (int32_t y = box.Y1; y < box.Y2; ++y, out += width) {
        const ras::TSpan span = layer.Bitmap().Span(box.X1, y, box.Width());
        if (layer.Bitmap().Format() == ras::TPixelFormat::Gray) {
            std::copy_n(span.Row + span.X, width, out);
        } else {
            for (size_t i = 0; i < width; ++i) out[i] = span.Row[2 * (span.X + i) + 1];
        }
    }
    return mask;
}

} // namespace Corvane
