#pragma once

#include "core/graphics/packed_color.h"
#include "pdf/annotations/annotation.h"
#include "pdf/annotations/old_drawing.h"
#include "pdf/paint/ext_gstate.h"

#include <string_view>

// What the appearances of annotations have in common. All of it works on one that is being drawn.
namespace Corvane {

void SetFill(CPDFStack& stack, DOCDRV::TPackedColor color);
void SetStroke(CPDFStack& stack, DOCDRV::TPackedColor color);
void SetExtGState(CPDFCore& core, CPDFStack& stack, const TExtGState& settings);
// For everything that is drawn from then on.
void SetMixing(CPDFCore& core, CPDFStack& stack, const TPaintMixing& areas, const TPaintMixing& lines);
// The same for a shape, which has an opacity of its own.
void SetMixing(CPDFCore& core, CPDFStack& stack, const TOldDrawing& old, float opacity);

// How shapes are painted: inside in the colour of an annotation's background, and along their edge like its border.
struct TShapePainter {
    bool Fills = false;
    bool Strokes = false;

    TShapePainter(CPDFStack& stack, const CPDFBaseAnnot& annot);

    // Ends the path as a closed shape, or as open lines.
    void PaintShape(CPDFStack& stack) const;
    void PaintLines(CPDFStack& stack) const;
};

// The rectangle of that size. The border lies inside it, and is left out when it has no width.
void PaintBorderAndBackground(CPDFStack& stack, const CPDFBaseAnnot& annot, TSize size);

// How many of the characters that a text shows a font lacks.
size_t CountMissingLetters(IFont& font, std::u16string_view text);
inline bool ShowsText(IFont& font, std::u16string_view text)
{
    return CountMissingLetters(font, text) == 0;
}
// The font that the text of an appearance is set in: Helvetica without one. The font of a file may have come with no
// more characters than its old text needed, and gives way to Helvetica when that has more.
IFont& FontForText(CPDFCore& core, IFont* font, std::u16string_view text);

} // namespace Corvane
