#pragma once

#include "core/graphics/packed_color.h"
#include "pdf/annotations/annotation.h"
#include "pdf/paint/ext_gstate.h"

// What the appearances of annotations have in common. All of it works on one that is being drawn.
namespace Corvane {

void SetFill(CPDFStack& stack, DOCDRV::TPackedColor color);
void SetStroke(CPDFStack& stack, DOCDRV::TPackedColor color);
void SetExtGState(CPDFCore& core, CPDFStack& stack, const TExtGState& settings);
// For everything that is drawn from then on.
void SetOpacity(CPDFCore& core, CPDFStack& stack, float opacity);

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

// The font that the text of an appearance is set in: the one given if new text can be, else Helvetica.
IFont& FontForText(CPDFCore& core, IFont* font);

} // namespace Corvane
