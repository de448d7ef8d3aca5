#pragma once

#include "core/errors/work_budget.h"
#include "core/errors/work_limits.h"
#include "orbitel/paint/painter.h"
#include "orbitel/paint/surface.h"
#include "pdf/interpreter/content_state.h"
#include "pdf/interpreter/shapes.h"
#include "pdf/render/progress.h"
#include "pdf/render/rasterizer.h"

#include <corvane.h>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <vector>

namespace Corvane {

class CContentInterpreter;

// The part of the graphics state that the interpreter leaves to its adaptor.
struct TRasterGState {
    ras::CSurface* Surface;
    ras::CClip Clip;
    std::shared_ptr<const ras::TSoftMask> SoftMask;
    std::shared_ptr<ras::CPath> TextClip; // the glyphs that will clip when the text object ends
    bool IsInGlyph = false;               // whose shape is being recorded
    double LeastLineWidth = 0.5;          // in pixels; thinner lines would be hard to see

    // In bytes: the last mask of a clip or of opacities that was made in this state, and those of the states below it.
    uint64_t OwnMask = 0, SavedMasks = 0;
};

// Where painting goes while a page is rendered, and what all kinds of painting share.
class CCanvas
{
public:
    ras::CPainter& Painter;
    const ras::TStatus& Status;
    DOCDRV::CErrorLog& ErrorLog;
    CContentInterpreter& Interpreter;
    CRenderProgress& Progress;
    TRasterParams& Counts;
    const ras::TPixelBox PageBox; // the whole bitmap
    const bool IsBilevel;         // whose pixels are black or white, while layers have shades
    ras::CLayerMemory LayerMemory;

    CCanvas(CRasterizer& rasterizer, CContentInterpreter& interpreter, CRenderProgress& progress, TRasterParams& counts,
            const TRasterGState& first);

    // Valid until a state is saved or restored.
    TRasterGState& State() { return m_states.back(); }
    const TRasterGState& State() const { return m_states.back(); }
    void SaveGraphicState();
    void RestoreGraphicState() { m_states.pop_back(); }
    // False when the masks that the saved states hold take too much memory.
    bool HasRoomForMask() const;

    // A state of its own until the end of a block, however that is left.
    class CScope
    {
    public:
        explicit CScope(CCanvas& canvas) : m_states(canvas.m_states), m_depth(m_states.size())
        {
            canvas.SaveGraphicState();
        }
        // The state paints on a layer, within a box and without a soft mask.
        CScope(CCanvas& canvas, ras::CSurface& layer, ras::TBox box) : CScope(canvas)
        {
            canvas.State() = {.Surface = &layer,
                              .Clip = {box, layer.Bitmap().Box()},
                              .LeastLineWidth = canvas.State().LeastLineWidth};
        }
        ~CScope() { m_states.erase(m_states.begin() + static_cast<ptrdiff_t>(m_depth), m_states.end()); }
        CScope(const CScope&) = delete;
        CScope& operator=(const CScope&) = delete;

    private:
        std::vector<TRasterGState>& m_states;
        size_t m_depth;
    };

    DOCDRV::ColorModel Model() { return State().Surface->Model(); }
    // The pixels that painting can change.
    ras::TPixelBox Visible() { return Target(DOCDRV::TBlendMode::Normal, 1).Visible(State().Clip.Pixels()); }
    // Valid as long as the state.
    ras::TTarget Target(DOCDRV::TBlendMode mode, float alpha);
    ras::TRgba ColorOf(const CInk& ink, const TContentState& state)
    {
        return ras::TRgba::Of(ink.DeviceColor(Model(), state.Intent));
    }

    // Paints what lies within the bounds so that the later parts take the place of the earlier ones, and don't show
    // them through.
    template <class Paint>
    void PaintAsOne(const ras::TPixelBox& bounds, const Paint& paint)
    {
        if (State().Surface->IsKnockout()) return paint(); // they do there
        const ras::TPixelBox area = Target(DOCDRV::TBlendMode::Normal, 1).Visible(bounds);
        if (area.IsEmpty()) return;
        ras::TRasterLayer layer(LayerMemory, ras::TRasterLayer::FormatFor(Model()), area,
                                {.Parent = State().Surface, .IsIsolated = false, .IsKnockout = true});
        {
            const CScope onLayer(*this, layer, ras::TBox::Of(area));
            paint();
        }
        Painter.ComposeLayer(layer, Target(DOCDRV::TBlendMode::Normal, 1));
        ChargePixels(DOCDRV::Limits::kPriceOfComposedPixel * layer.Painted().Area());
    }
    // Whether the fill would show through the stroke of the same shape.
    bool ShowsFillThroughStroke(const TContentState& state) const
    {
        return state.Stroke.Alpha < 1 || state.BlendMode != DOCDRV::TBlendMode::Normal || State().SoftMask;
    }

    // The lines of a state on the device, and the pen for the outlines of glyphs, which only differs along x and y.
    ras::TStroke StrokeOf(const TContentState& state) const;
    ras::TPen PenOf(const TContentState& state) const;

    void ClipPath(const ras::CPath& path, ras::TFillRule rule);
    void ClipToBox(const TFloatRect& box, const DOCDRV::CMatrix& matrix);

    // All work counts as that of the interpreter, in pixels that are painted in one colour. Whether there's time to
    // paint over an area:
    [[nodiscard]] bool Spend(const ras::TPixelBox& area);
    // The same for the colours of an image or shading. A few bytes can cover the page with them, so they have a sum of
    // their own too, which counts the first time and which nothing else uses up.
    [[nodiscard]] bool PayForColors(const ras::TPixelBox& area);
    // Counts work that is done.
    void CountPixels(uint64_t count);
    // Counts what the painter has done since the last time.
    void CountPainting();
    // Counts work that a few bytes can ask for, so that they pay for it from the first time on.
    void ChargePixels(uint64_t count);
    uint64_t PixelsLeft() const;

private:
    const uint64_t m_pixelsPerOperator, m_edgesOfOperator;
    DOCDRV::WorkBudget m_colors{DOCDRV::Limits::kContentOperators.Free};
    std::vector<TRasterGState> m_states; // the current one last
    ras::CPath m_boxPath;
};

// Adds to a count of the record, as far as it can hold it.
inline void Count(int32_t& count, size_t more = 1)
{
    count = static_cast<int32_t>(std::min<uint64_t>(uint64_t{more} + static_cast<uint32_t>(count), INT32_MAX));
}

} // namespace Corvane
