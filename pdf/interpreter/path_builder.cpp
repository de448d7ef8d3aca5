/*
 * Builds a path whose points are transformed to the device as they arrive. A move is only noted,
 * and BeginSegment writes it when a segment follows, so moves in a row leave just the last. Clear
 * takes the current point away, and segments are then ignored until a move or a rectangle sets a
 * new one.
 */
#include "pdf/interpreter/path_builder.h"

#include <utility>

namespace Corvane {

void CPathBuilder::Add(const TOperation& operation, const DOCDRV::CMatrix& matrix)
{
    using enum TOperator;
    const auto point = [&](size_t i) {
        return ras::Transform({operation.Number(2 * i), operation.Number(2 * i + 1)}, matrix);
    };
    if (operation.Operator == Rectangle) {
        const double x = operation.Number(0), y = operation.Number(1);
        const ras::TBox box{x, y, x + operation.Number(2), y + operation.Number(3)};
        m_path.AddBox(box, matrix);
        m_current = ras::Transform({box.X1, box.Y2}, matrix);
        m_isMovePending = false;
        return;
    }

    // The last pair of operands is the end point: six operands of a curve give index 2, two of a
    // line give 0.
    const ras::TPoint end = point(operation.Operands.size() / 2 - 1);
    if (operation.Operator != MoveTo && !BeginSegment()) return;
    switch (operation.Operator) {
    case LineTo: m_path.LineTo(end); break;
    case CurveTo: m_path.CurveTo(point(0), point(1), end); break;
    // The current point can be read here, as BeginSegment has just found one.
    case CurveToV: m_path.CurveTo(*m_current, point(0), end); break;
    case CurveToY: m_path.CurveTo(point(0), end, end); break;
    default: m_isMovePending = true;
    }
    m_current = end;
}

void CPathBuilder::ChangeMatrix(const DOCDRV::CMatrix& from, const DOCDRV::CMatrix& to)
{
    if (!m_current || from == to) return;
    // Goes back to user space and out again: with scales of 2 before and 3 after, a device x of 10
    // becomes 5, then 15.
    DOCDRV::CMatrix change = from;
    // A matrix without an inverse can't be undone, so the path stays where it is.
    if (!change.Invert()) return;
    change.Multiply(to);
    m_path.Map(change);
    m_current = ras::Transform(*m_current, change);
}

bool CPathBuilder::BeginSegment()
{
    if (m_current && std::exchange(m_isMovePending, false)) m_path.MoveTo(*m_current);
    return m_current.has_value();
}

void CPathBuilder::Close()
{
    // Behind a pending move there's nothing to close yet, and closing would hit the subpath before
    // it.
    if (!m_isMovePending) m_path.Close();
}

void CPathBuilder::Clear()
{
    m_path.Clear();
    m_isMovePending = true;
    m_current.reset();
}

} // namespace Corvane
