/*
 * Shows runs of text in one of two ways, depending on whether the font draws its glyphs by
 * procedures. Outline glyphs are rendered once for each transform, kept in the font's cache and
 * put on whole pixels, unless a pattern or a dash calls for the path of the whole run. Procedure
 * glyphs are recorded on a layer as such shapes where that works, and run anew where it doesn't.
 * The cache has to be switched to the right transform before a glyph is looked up or added.
 * Outlines shown in a clipping mode gather in the canvas's state until ApplyTextClip uses them.
 */
#include "pdf/render/text_painter.h"

#include "pdf/interpreter/content_interpreter.h"
#include "pdf/render/soft_masks.h"

#include <algorithm>
#include <utility>

namespace Corvane {

using namespace DOCDRV;
using namespace DRV_FONT;
using ras::TShapeKind;

// In the cache, no bytes at all stand for a glyph that is drawn anew each time.

namespace {

constexpr double kLargestShape = 400; // in pixels, either way
// Space around the expected box, so that ink somewhat outside it is still recorded.
constexpr double kRecordingMargin = 32;

TGlyphTransform TransformOf(const CMatrix& matrix, TShapeKind kind, const ras::TPen& pen)
{
    const auto narrow = [](double value) { return static_cast<float>(value); };
    TGlyphTransform transform{{narrow(matrix.a), narrow(matrix.b), narrow(matrix.c), narrow(matrix.d)},
                              static_cast<uint8_t>(kind)};
    // The transform is what shapes are cached by. Filled ones leave the pen out, so that a change
    // of line width doesn't make them anew.
    if (kind != TShapeKind::Filled) {
        transform.Join = static_cast<uint8_t>(pen.Join);
        transform.HalfWidths = {narrow(pen.HalfWidths.X), narrow(pen.HalfWidths.Y)};
        transform.MiterLimit = narrow(pen.MiterLimit);
    }
    return transform;
}

// A shape mustn't depend on which text with that transform came first.
CMatrix MatrixOf(const TGlyphTransform& transform, int32_t x = 0, int32_t y = 0)
{
    const auto [a, b, c, d] = transform.Matrix;
    return {a, b, c, d, 1.0 * x, 1.0 * y};
}

std::pair<int32_t, int32_t> PixelOf(ras::TPoint origin)
{
    // Clamped before rounding, so that a far origin still fits the integers. An origin at 10.4
    // goes to pixel 10.
    const auto nearest = [](double value) { return ras::Nearest(std::clamp(value, -ras::kFarthest, ras::kFarthest)); };
    return {nearest(origin.X), nearest(origin.Y)};
}

bool IsSmall(const ras::TBox& bounds)
{
    return bounds.Width() <= kLargestShape && bounds.Height() <= kLargestShape;
}

} // namespace

void CTextPainter::ShowText(const CTextRun& run, const TContentState& state)
{
    const TTextMode mode = state.TextMode;
    if (!(mode.Fills() || mode.Strokes() || mode.Clips()) || state.FontSize == 0) return;
    Count(m_canvas.Counts.TextCount);
    Count(m_canvas.Counts.GlyphCount, run.Glyphs().size());
    if (!m_canvas.Interpreter.Spend(run.Glyphs().size())) return;
    // An outline font is handled even when nothing is visible, since its glyphs may have to join
    // the text clip. Procedure glyphs add nothing to that clip, so a mode that just clips skips
    // them.
    if (!HasGlyphProcedures(run.Font()))
        ShowOutlineFont(run, state);
    else if ((mode.Fills() || mode.Strokes()) && !m_canvas.Visible().IsEmpty())
        ShowProcedureFont(run, state);
}

void CTextPainter::ApplyTextClip()
{
    // Taking the path out of the state makes a second call do nothing. No path means no clipping,
    // whereas an empty one still clips.
    if (const auto path = std::exchange(m_canvas.State().TextClip, nullptr))
        m_canvas.ClipPath(*path, ras::TFillRule::NonZero);
}

void CTextPainter::ShowOutlineFont(const CTextRun& run, const TContentState& state)
{
    const bool fills = state.TextMode.Fills() && !state.Fill.IsBlank();
    const bool strokes = state.TextMode.Strokes() && !state.Stroke.IsBlank();
    // Cached shapes are put down in one plain colour and have no dashes, so these cases need the
    // real outlines.
    const bool needsPath = (fills && state.Fill.Pattern()) || (strokes && (state.Stroke.Pattern() || state.Dash));

    ras::CPath path;
    if (needsPath || state.TextMode.Clips()) {
        for (const auto& glyph : run.Glyphs()) {
            if (!m_canvas.Interpreter.AppendGlyphOutline(run.Font(), glyph.Code.Code, run.GlyphMatrix(glyph), path))
                break;
        }
        // When an outline couldn't be appended, the run ends here if the interpreter has stopped.
        // Otherwise it goes on with the glyphs gathered so far.
        if (m_canvas.Interpreter.IsStopped()) return;
    }

    if (needsPath) {
        m_paths.PaintPath(path, {fills ? std::optional(ras::TFillRule::NonZero) : std::nullopt, strokes}, state);
    } else if (fills && strokes && state.Fill.Color() == state.Stroke.Color() &&
               state.Fill.Alpha == state.Stroke.Alpha) {
        // One shape covers the fill and its stroke together. Drawn apart with an alpha of 0.5,
        // they would reach 0.75 where the stroke lies on the fill.
        DrawShapes(run, TShapeKind::Widened, state.Fill, state);
    } else {
        const auto draw = [&] {
            if (fills) DrawShapes(run, TShapeKind::Filled, state.Fill, state);
            if (strokes) DrawShapes(run, TShapeKind::Stroked, state.Stroke, state);
        };
        if (fills && strokes && m_canvas.ShowsFillThroughStroke(state))
            m_canvas.PaintAsOne(m_canvas.Visible(), draw);
        else
            draw();
    }

    // Spaces clip everything away in viewers, although they clip nothing by ISO 32000-1, 9.3.6.
    if (!state.TextMode.Clips() || run.Glyphs().empty()) return;
    auto& textClip = m_canvas.State().TextClip;
    if (!textClip) textClip = std::make_shared<ras::CPath>();
    // Without room, the outlines of this run are left out, but the clip path exists by now and
    // will be applied.
    if (m_canvas.Interpreter.HasRoom(*textClip)) textClip->Append(path.Vertices());
}

void CTextPainter::DrawShapes(const CTextRun& run, TShapeKind kind, const CInk& ink, const TContentState& state)
{
    const ras::TTarget target = m_canvas.Target(state.BlendMode, ink.Alpha);
    if (target.Clip.IsEmpty()) return;
    const ras::TRgba color = m_canvas.ColorOf(ink, state);
    const ras::TPen pen = kind == TShapeKind::Filled ? ras::TPen{} : m_canvas.PenOf(state);
    const TGlyphTransform transform = TransformOf(run.GlyphMatrix(), kind, pen);
    CGlyphCache& cache = run.Font().GlyphCache;
    // The whole run shares one transform, as positions aren't part of it, so selecting once is
    // enough here.
    cache.Select(transform);

    const auto makeOutline = [&](uint32_t code, int32_t x, int32_t y) {
        m_glyph.Clear();
        return m_canvas.Interpreter.AppendGlyphOutline(run.Font(), code, MatrixOf(transform, x, y), m_glyph);
    };
    for (const auto& glyph : run.Glyphs()) {
        const uint32_t code = glyph.Code.Code;
        const Bytes* shape = cache.Find(code);
        Bytes rendered;
        if (!shape) {
            if (!makeOutline(code, 0, 0)) return;
            // A stroke reaches beyond the outline, so its reach counts towards the size. For a
            // glyph that is too large, no bytes are stored, which later runs find in the cache
            // without measuring it again.
            if (IsSmall(m_glyph.Bounds().Grown(kind == TShapeKind::Filled ? 0 : pen.Reach())))
                rendered = m_canvas.Painter.RenderShape(m_glyph, kind, pen);
        }
        // This has to come before the shape is added, because the font would go on using it in
        // later runs.
        if (ras::IsAborted(m_canvas.Status)) return; // the shape may be incomplete
        if (!shape) shape = &cache.Add(code, std::move(rendered));

        const auto [x, y] = PixelOf(run.Origin(glyph));
        if (shape->empty()) {
            // The outline is built again, now at its place: m_glyph holds it at the origin, or
            // another glyph if the cache already knew this one. It is moved by whole pixels, just
            // as stored shapes are.
            if (!makeOutline(code, x, y)) return;
            m_canvas.Painter.DrawShape(m_glyph, kind, pen, color, target);
        } else {
            m_canvas.Painter.DrawStoredShape(ras::CStoredShape(*shape), x, y, color, target);
        }
    }
}

void CTextPainter::ShowProcedureFont(const CTextRun& run, const TContentState& state)
{
    const TGlyphTransform transform = TransformOf(run.GlyphMatrix(), TShapeKind::Filled, {});
    // A recorded shape holds coverage and no colours, so it can stand in for the procedure just
    // where one plain colour fills it.
    const bool hasPlainColor = !state.Fill.Pattern() && !state.Fill.IsBlank();
    CGlyphCache& cache = run.Font().GlyphCache;
    for (const auto& glyph : run.Glyphs()) {
        const uint32_t code = glyph.Code.Code;
        const Bytes* shape = nullptr;
        if (hasPlainColor) {
            cache.Select(transform); // a procedure may show text in the same font
            shape = cache.Find(code);
        }
        if (hasPlainColor && !shape) {
            Bytes recorded = RecordGlyph(code, MatrixOf(transform), state);
            // Recording that was stopped may have missed some ink, so its result isn't added.
            if (m_canvas.Interpreter.IsStopped()) return;
            // The procedure that has just run may have selected another transform in this cache.
            cache.Select(transform);
            shape = &cache.Add(code, std::move(recorded));
        }

        if (!shape || shape->empty()) {
            // Run directly, the glyph keeps its exact place instead of being moved to a whole
            // pixel.
            m_canvas.Interpreter.DrawGlyph(code, run.GlyphMatrix(glyph), state);
            continue;
        }
        const auto [x, y] = PixelOf(run.Origin(glyph));
        m_canvas.Painter.DrawStoredShape(ras::CStoredShape(*shape), x, y, m_canvas.ColorOf(state.Fill, state),
                                         m_canvas.Target(state.BlendMode, state.Fill.Alpha));
    }
}

Bytes CTextPainter::RecordGlyph(uint32_t code, const CMatrix& matrix, const TContentState& outside)
{
    const auto told = m_canvas.Interpreter.GlyphShapeBox(*outside.Font, code);
    if (!told) return {};
    // If the glyph tells an empty box, its ink is looked for in a square from -200 to 200 around
    // the origin. That is 400 wide, just small enough to pass the next check, and the margin makes
    // the room 464 wide.
    const ras::TBox expected =
        told->IsEmpty() ? ras::TBox{0, 0, 0, 0}.Grown(kLargestShape / 2) : told->Transformed(matrix);
    if (!IsSmall(expected)) return {};

    const ras::TPixelBox room = expected.Grown(kRecordingMargin).Pixels();
    ras::TRasterLayer layer(m_canvas.LayerMemory, ras::TPixelFormat::GrayAlpha, room);
    const CCanvas::CScope scope(m_canvas, layer, ras::TBox::Of(room));
    m_canvas.State().IsInGlyph = true;
    // The glyph is drawn at the origin with a fresh state that takes over the font alone. Its
    // colour doesn't matter, as just the alpha of the layer is read.
    m_canvas.Interpreter.DrawGlyph(code, matrix, {.Font = outside.Font});

    // The box that a glyph tells may be wrong.
    const ras::TSoftMask ink = MaskOfLayer(layer);
    // Ink in the outermost pixels of the room may have been cut off there, so such a glyph isn't
    // recorded. The same goes for one that left no ink.
    const ras::TPixelBox inner{room.X1 + 1, room.Y1 + 1, room.X2 - 1, room.Y2 - 1};
    if (ink.Box.IsEmpty() || !inner.Contains(ink.Box)) return {};
    // Each row of the ink's box becomes one span. The opacities have no padding, so row y begins
    // at (y - Y1) * width.
    ras::CShapeRecorder recorder(ink.Box);
    const auto width = static_cast<size_t>(ink.Box.Width());
    for (int32_t y = ink.Box.Y1; y < ink.Box.Y2; ++y)
        recorder.AddSpan(ink.Box.X1, y, std::span(ink.Opacities).subspan((y - ink.Box.Y1) * width, width));
    return recorder.Take();
}

} // namespace Corvane
