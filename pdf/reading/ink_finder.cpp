/*
 * Runs a page's content and annotations through the interpreter and turns what they paint into
 * boxes. Search starts m_clips with the crop box, and the interpreter then calls the painting
 * methods, which cut their boxes to the last clip and hand what is left to the See methods of a
 * derived class. Counts drops the inks that leave no mark, and ContentOf narrows an image to the
 * part that shows. Saving and restoring the graphic state push and pop m_clips, which must not be
 * empty while content is read.
 */
#include "pdf/reading/ink_finder.h"

#include "pdf/annotations/annotations.h"
#include "pdf/color/classify_color.h"
#include "pdf/content/drawing.h"
#include "pdf/fonts/imported/imported_font.h"
#include "pdf/forms/fields/check_box.h"
#include "pdf/forms/fields/choice_field.h"
#include "pdf/forms/fields/text_field.h"
#include "pdf/images/image.h"
#include "pdf/interpreter/content_interpreter.h"
#include "pdf/interpreter/page_colors.h"
#include "pdf/interpreter/shapes.h"
#include "pdf/interpreter/shown_annots.h"
#include "pdf/pages/page.h"
#include "pdf/paint/pattern.h"
#include "pdf/reading/image_pixels.h"
#include "pdf/reading/open_page.h"
#include "pdf/reading/path_bounds.h"

#include <utility>

namespace Corvane {

using namespace DOCDRV;
using ras::TBox;

namespace {

// Also of a page that the host is still drawing on.
TBox CropBoxOf(CPDFCore& core, const CPDFPage& page)
{
    const TBox box = Intersection(BoxOf(page.VisibleBox()), BoxOf(page.BBox));
    const auto& drawing = core.In<CPDFDrawing>();
    // While the host draws on a page turned by 90 or 270 degrees, the sides change places: 0, 0,
    // 595, 842 becomes 0, 0, 842, 595.
    const bool isSwapped = drawing.Page() == &page && drawing.PageOrientation() % 180 != 0;
    return isSwapped ? TBox{box.Y1, box.X1, box.Y2, box.X2} : box;
}

bool IsFilled(const CPDFBaseField& widget)
{
    if (const auto* const text = dynamic_cast<const CPDFTextField*>(&widget)) return !text->Holder().Value.IsEmpty();
    if (const auto* const choice = dynamic_cast<const CPDFChoiceField*>(&widget))
        return !choice->Holder().Values.empty();
    if (const auto* const box = dynamic_cast<const CPDFCheckBox*>(&widget)) return box->IsOn();
    return !widget.MK.Caption.IsEmpty();
}

// Viewers give remarks and filled fields a look of their own when they lack one.
bool IsDrawnByViewer(const CPDFBaseAnnot* annot)
{
    if (!annot->IsUsed() || annot->IsHiddenForView()) return false;
    const auto* const widget = dynamic_cast<const CPDFBaseField*>(annot);
    if (!widget) return annot->Kind().IsMarkup && !annot->GetAppearanceTemplate();
    // An empty field with neither background nor border colour shows nothing, so it doesn't count
    // even without an appearance.
    return (widget->IsDrawnByViewer || widget->Appearances.IsEmpty()) &&
           (IsFilled(*widget) || widget->BackColor() != kNoAnnotColor || widget->BorderColor() != kNoAnnotColor);
}

} // namespace

void CInkFinder::Search(CPDFPage& page)
{
    RequireData(page);
    // Ends what the host has begun to draw, which would otherwise be missing from the content read
    // below.
    if (m_core.In<CPDFDrawing>().Page() == &page) OpenPageToRead(m_core);
    const auto annots = ShownAnnots(m_core, page);
    BeginPageColors(m_core, page);
    // Has to come before the interpreter runs, for the methods it calls use the last clip without
    // asking whether there is one.
    m_clips = {{CropBoxOf(m_core, page)}};

    CContentInterpreter interpreter(m_core, *this);
    interpreter.InterpretContent(page, {});
    for (const CPDFBaseAnnot* const annot : annots) DrawAnnot(interpreter, *annot, {});
    if (std::ranges::any_of(CPDFAnnotations::OfPage(page), IsDrawnByViewer)) SeeUnknown();
}

TBox CInkFinder::ContentOf(const CPDFImage& image, bool isInline, const TContentState& state)
{
    // The whole square stands unless the pixels prove less: for an image already written, one too
    // costly to read, or one that can't be decoded.
    TBox content{0, 0, 1, 1};
    if (const auto known = m_contents.find(&image); known != m_contents.end()) {
        content = known->second;
    } else if (!image.IsWritten() && MayRead(Interpreter(), image)) {
        const size_t problems = m_core.ErrorLog.Count();
        const auto pixels = ReadPixels(m_core, image, state.Intent);
        const TBox marked = pixels ? Corvane::ContentOf(*pixels) : content;
        // A damaged image that seems blank may show something elsewhere.
        const bool isDamaged = (pixels && pixels->IsCut) || m_core.ErrorLog.Count() != problems;
        if (!marked.IsEmpty() || !isDamaged) content = marked;
        // The address is the key, so inline images are left out and measured anew each time. The
        // others are decoded once, with the intent of their first use.
        if (!isInline) m_contents.emplace(&image, content);
    }
    return content.IsEmpty() ? TBox() : content.Transformed(state.CTM);
}

void CInkFinder::SearchCell(CPDFPattern& pattern)
{
    // The cell has its own space, so its box replaces the clip in effect instead of narrowing it.
    m_clips.push_back({BoxOf(pattern.BBox)});
    Interpreter().InterpretContent(pattern, {});
    m_clips.pop_back();
}

bool CInkFinder::Counts(const CInk& ink, const TContentState& state)
{
    // Written as a negation so that an alpha that is not a number is refused too. CaresFor comes
    // last and is only asked about inks that could show.
    if (!(ink.Alpha > 0) || ink.IsBlank() || m_clips.back().Box.IsEmpty() || !CaresFor(ink)) return false;
    // White on white paper turns black in these modes: the difference of 1 and 1 is 0, and so is 1
    // + 1 - 2 for exclusion.
    const bool darkensWhite = state.BlendMode == TBlendMode::Difference || state.BlendMode == TBlendMode::Exclusion;
    return ink.Pattern() || darkensWhite || Classify(ink.Color()) != TColorLook::White;
}

// Whether a glyph without an outline stands for more than a blank.
bool CInkFinder::IsMissing(const IFont& font, uint32_t code)
{
    const auto* const imported = dynamic_cast<const CPDFImportedFont*>(&font);
    if (!imported || !imported->FindGlyph(code).IsMissing()) return false;
    std::u16string text;
    font.AppendCharacters(code, text);
    // A code for a no-break space is a blank, one for "A" is not. A code without any text counts
    // as missing, since nothing shows that it's a blank.
    return text.find_first_not_of(u" \t\r\n\u00A0\u3000") != text.npos || text.empty();
}

void CInkFinder::AddShape(const TBox& box, const CInk& ink, const TContentState& state)
{
    const TBox seen = Clipped(box);
    // A derived class may stop the interpreter while ShowText is still going through its glyphs,
    // and must not be told of more shapes after that.
    if (!seen.IsEmpty() && !Interpreter().IsStopped()) SeeShape(seen, ink, state);
}

void CInkFinder::PaintPath(const ras::CPath& path, const TPathPainting& painting, const TContentState& state)
{
    // Fill and stroke are reported apart, since each has its own ink and its own box.
    if (painting.Fill && Counts(state.Fill, state)) AddShape(FillBounds(path), state.Fill, state);
    if (painting.Strokes && Counts(state.Stroke, state)) AddShape(StrokeBounds(path, state), state.Stroke, state);
}

void CInkFinder::ClipPath(const ras::CPath& path, ras::TFillRule)
{
    m_clips.back().Box = Clipped(PathBounds(path));
}

void CInkFinder::PaintShading(CPDFShading& shading, const TContentState& state)
{
    // A shading without a box of its own paints all that the clip leaves.
    const TBox box = shading.BBox ? Clipped(BoxOf(*shading.BBox).Transformed(state.CTM)) : m_clips.back().Box;
    if (state.Fill.Alpha > 0 && !box.IsEmpty()) SeeShading(box, shading, state);
}

void CInkFinder::DrawImage(CPDFImage& image, bool isInline, const TContentState& state)
{
    const TBox box = Clipped(TBox{0, 0, 1, 1}.Transformed(state.CTM));
    if (box.IsEmpty() || !(state.Fill.Alpha > 0)) return;
    // A stencil is painted in the fill ink, so only that kind is subject to Counts and narrowed
    // here. For other images the derived class decides whether to call ContentOf.
    if (!image.IsImageMask) return SeeImage(box, image, isInline, state);
    if (!Counts(state.Fill, state)) return;
    const TBox painted = Clipped(ContentOf(image, isInline, state));
    if (!painted.IsEmpty()) SeeShape(painted, state.Fill, state);
}

void CInkFinder::ShowText(const CTextRun& run, const TContentState& state)
{
    const TTextMode mode = state.TextMode;
    if (state.FontSize == 0 || !Interpreter().Spend(run.Glyphs().size())) return;
    if (HasGlyphProcedures(run.Font())) {
        if (!mode.Fills() && !mode.Strokes()) return;
        // These glyphs have procedures instead of outlines, so they go back to the interpreter one
        // by one and aren't measured here.
        for (const auto& glyph : run.Glyphs()) Interpreter().DrawGlyph(glyph.Code.Code, run.GlyphMatrix(glyph), state);
        return;
    }

    const bool fills = mode.Fills() && Counts(state.Fill, state);
    const bool strokes = mode.Strokes() && Counts(state.Stroke, state);
    // Text that clips needs its outlines even when no ink counts.
    if (!fills && !strokes && !mode.Clips()) return;
    ras::CPath path;
    for (const auto& glyph : run.Glyphs()) {
        path.Clear();
        Interpreter().AppendGlyphOutline(run.Font(), glyph.Code.Code, run.GlyphMatrix(glyph), path);
        if ((fills || strokes) && path.IsEmpty() && IsMissing(run.Font(), glyph.Code.Code)) SeeUnknown();
        if (fills) AddShape(FillBounds(path), state.Fill, state);
        if (strokes) AddShape(StrokeBounds(path, state), state.Stroke, state);
        // An empty outline sets Text as well. A clipping text of nothing but blanks thus leaves an
        // empty clip, not the one from before.
        if (mode.Clips()) m_clips.back().Text = Union(m_clips.back().Text.value_or(TBox{}), PathBounds(path));
    }
}

void CInkFinder::EndText()
{
    // The exchange clears Text, so that the next text object gathers its own. Without clipping
    // glyphs the clip stays as it is.
    if (const auto box = std::exchange(m_clips.back().Text, std::nullopt)) m_clips.back().Box = Clipped(*box);
}

bool CInkFinder::BeginTemplate(CPDFTemplate& form, const TContentState& state)
{
    m_clips.back().Box = Clipped(BoxOf(form.BBox).Transformed(state.CTM));
    // A transparency group is composited with the alpha in effect, so at zero nothing in it shows.
    // The content of a plain form may set an alpha of its own.
    return !m_clips.back().Box.IsEmpty() && (state.Fill.Alpha > 0 || !IsTransparencyGroup(form));
}

} // namespace Corvane
