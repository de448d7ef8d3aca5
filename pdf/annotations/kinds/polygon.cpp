/*
 * Draws lines through a list of points and writes them. The flat list of coordinates is the
 * source: Points pairs it up, CreateAppearance builds a figure from the pairs, and ShowFigure
 * takes the rectangle from the figure before it draws. New line ends mark the annotation as
 * changed, while setting the same ones again does nothing.
 */
#include "pdf/annotations/kinds/polygon.h"

#include "pdf/annotations/painting.h"
#include "pdf/writer/entry_writer.h"

#include <iterator>

namespace Corvane {

using namespace DOCDRV;

void CPDFPolygonAnnot::EncloseLines()
{
    CFigure figure(Border.Width);
    figure.Add(Type() == PDF_ANNOT_POLYGON ? CFigure::TShape::Closed : CFigure::TShape::Open, Points());
    Rect = figure.Bounds();
}

void CPDFPolygonAnnot::SetLineEnds(int32_t start, int32_t end)
{
    if (LineEnds == std::array{start, end}) return;
    Change(LineEnds, std::array{start, end}, "/LE");
    SetChanged();
}

void CPDFPolygonAnnot::FillRecord(TAnnotRecordEx& record, const CPDFCore& core) const
{
    CPDFMarkupAnnot::FillRecord(record, core);
    record.LineStart = LineEnds[0];
    record.LineEnd = LineEnds[1];
    // The record borrows the coordinates, so the pointer holds only until Vertices changes. The
    // count is of values, not points: a triangle gives 6.
    record.Vertices = Vertices.empty() ? nullptr : Vertices.data();
    record.VertexValueCount = static_cast<int32_t>(Vertices.size());
}

std::vector<TPoint> CPDFPolygonAnnot::Points() const
{
    std::vector<TPoint> points;
    // An odd value at the end has no partner and is left out: 5 values give 2 points.
    for (size_t i = 0; i + 1 < Vertices.size(); i += 2) points.push_back({Vertices[i], Vertices[i + 1]});
    return points;
}

void CPDFPolygonAnnot::CreateAppearance(CPDFCore& core)
{
    const auto points = Points();
    if (points.size() < 2) return;
    if (KeepsOldDrawing()) return SetChanged(false);
    CFigure figure(Border.Width);
    if (Type() == PDF_ANNOT_POLYGON) {
        figure.Add(CFigure::TShape::Closed, points);
    } else {
        figure.Add(CFigure::TShape::Open, points);
        // Each frame takes the end first and its neighbour second. For points A, B, C that's A, B
        // at the start and C, B at the end.
        figure.AddEnding(LineEnds[0], CFigure::Frame(points[0], points[1]));
        figure.AddEnding(LineEnds[1], CFigure::Frame(points.back(), points[points.size() - 2]));
    }
    ShowFigure(core, figure);
}

void CPDFPolygonAnnot::ShowFigure(CPDFCore& core, const CFigure& figure,
                                  const std::function<void(CPDFStack&)>& drawMore)
{
    Change(Rect, figure.Bounds(), "/Rect");
    BuildAppearance(core, Rect, 0, [&](CPDFStack& stack) {
        SetMixing(core, stack, OldDrawing(), Opacity);
        const TShapePainter painter(stack, *this);
        if (drawMore) drawMore(stack);
        figure.Draw(stack, painter);
    });
}

void CPDFPolygonAnnot::TransformPoints(const CMatrix& matrix)
{
    CPDFMarkupAnnot::TransformPoints(matrix);
    TransformCoords(Vertices, matrix);
}

void CPDFPolygonAnnot::WriteEntries(CEntryWriter& entries) const
{
    CPDFMarkupAnnot::WriteEntries(entries);
    entries.Numbers(Type() == PDF_ANNOT_LINE ? "/L" : "/Vertices", Vertices);
    if (LineEnds == std::array{0, 0}) return;
    TKeptArray names;
    // An end outside the table, such as -1, is written as the name at index 0, so the array has
    // two names in any case.
    for (const int32_t end : LineEnds)
        names.Items.emplace_back(TKeptName{std::string(kLineEnds[end >= 0 && end < std::ssize(kLineEnds) ? end : 0])});
    entries.Value("/LE", names);
}

} // namespace Corvane
