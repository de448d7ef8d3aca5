#include "pdf/annotations/kinds/circle.h"

#include "pdf/annotations/painting.h"
#include "pdf/content/shapes.h"
#include "pdf/content/stack.h"

namespace Corvane {

void CPDFCircleAnnot::CreateAppearance(CPDFCore& core)
{
    if (KeepsOldDrawing()) return SetChanged(false);
    BuildAppearance(core, [&](CPDFStack& stack, TSize size) {
        if (!(size.Width > 0 && size.Height > 0)) return;
        SetMixing(core, stack, OldDrawing(), Opacity);
        const TShapePainter painter(stack, *this);
        const double width = size.Width - Border.Width;
        const double height = size.Height - Border.Width;
        if (Type() == PDF_ANNOT_CIRCLE)
            AddEllipse(stack.Path(), {size.Width / 2, size.Height / 2, width / 2, height / 2});
        else
            stack.Path().Rectangle(Border.Width / 2, Border.Width / 2, width, height);
        painter.PaintShape(stack);
    });
}

} // namespace Corvane
