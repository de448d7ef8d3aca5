/*
 * Writes a pattern in one of two forms. A shading pattern is a mere dictionary that refers to its
 * shading and graphics state, while tiles become a stream with resources and the drawing. Writing
 * tiles empties their content, so a second call would find none.
 */
#include "pdf/paint/pattern.h"

#include "pdf/writer/write_matrix.h"
#include "pdf/writer/writer.h"

namespace Corvane {

using namespace DOCDRV;

void CPDFPattern::ForEachChild(const Visitor& visit) const
{
    if (ExtGState) visit(*ExtGState);
    if (Shading) visit(*Shading);
    CPDFTemplate::ForEachChild(visit);
}

void CPDFPattern::Write(CPDFWriter& writer)
{
    CStream& out = writer.Out();
    writer.BeginDictionary(*this);
    out.Write("/Type/Pattern");
    if (Matrix) WriteMatrix(out, *Matrix);
    if (Type == TPatternType::Shading) {
        out.Write("/PatternType 2");
        writer.WriteReference("/ExtGState", ExtGState);
        writer.WriteReference("/Shading", Shading);
        return writer.EndDictionary(*this);
    }

    // PDF counts tiling types from 1, so 0 is written as 1.
    out.Printf("/PatternType 1/PaintType %d/TilingType %d", Type == TPatternType::Colored ? 1 : 2, TilingType + 1);
    out.Printf("/BBox[%f %f %f %f]", BBox.Left, BBox.Bottom, BBox.Right, BBox.Top);
    // One step of 0 discards both: 20 and 0 with a box of 10 by 10 give 10 and 10.
    const bool hasSteps = XStep != 0 && YStep != 0;
    out.Printf("/XStep %f/YStep %f", hasSteps ? XStep : BBox.Right - BBox.Left,
               hasSteps ? YStep : BBox.Top - BBox.Bottom);
    Resources.Write(writer, *this);
    writer.EndStream(*this, Content.Join());
    Content.Clear(); // it's in the file now
}

} // namespace Corvane
