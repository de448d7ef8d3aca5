/*
 * Turns lines, curves and rectangles into path operators as they are added. Lines and curves first
 * call Start, which writes a pending move, and then Add, which transforms the points and appends
 * them with their operator. Rectangle brings its own start.
 */
#include "pdf/content/path.h"

#include "core/errors/error.h"
#include "core/syntax/format.h"

#include <algorithm>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr int kLineDecimals = 2;
constexpr int kCurveDecimals = 3;

void AppendNumber(Bytes& out, double value, int decimals)
{
    AppendReal(out, value, decimals);
    out.push_back(' ');
}

} // namespace

void CPDFPath::Add(std::initializer_list<TPoint> points, int decimals, char operation)
{
    for (auto [x, y] : points) {
        Coordinates.Matrix.transform(x, y);
        AppendNumber(m_operators, x, decimals);
        AppendNumber(m_operators, y, decimals);
    }
    m_operators.push_back(static_cast<uint8_t>(operation));
    m_operators.push_back('\n');
}

void CPDFPath::Start()
{
    if (!HasStart()) throw CDrvException(Error::NoStartPoint);
    // The move is transformed now, with the matrix in effect when drawing begins rather than when
    // MoveTo was called.
    if (m_start) Add({*m_start}, kLineDecimals, 'm');
    m_start.reset();
    m_isClosed = false;
}

void CPDFPath::LineTo(double x, double y)
{
    Start();
    Add({{x, y}}, kLineDecimals, 'l');
    ++m_size;
}

void CPDFPath::Bezier_1_2_3(double x1, double y1, double x2, double y2, double x3, double y3)
{
    Start();
    Add({{x1, y1}, {x2, y2}, {x3, y3}}, kCurveDecimals, 'c');
    // Two, so that a single curve is never taken for a line, which can only be stroked.
    m_size += 2;
}

void CPDFPath::Bezier_1_3(double x1, double y1, double x3, double y3)
{
    Start();
    Add({{x1, y1}, {x3, y3}}, kCurveDecimals, 'y');
    m_size += 2;
}

void CPDFPath::Bezier_2_3(double x2, double y2, double x3, double y3)
{
    Start();
    Add({{x2, y2}, {x3, y3}}, kCurveDecimals, 'v');
    m_size += 2;
}

void CPDFPath::Rectangle(double x, double y, double width, double height)
{
    const TPoint corner{x, y}, opposite{x + width, y + height};
    const bool isUpright = Coordinates.Matrix.b == 0 && Coordinates.Matrix.c == 0;
    // The re operator knows only upright rectangles in one direction; others are spelled out with
    // lines.
    if (isUpright && !Coordinates.IsClockwise) {
        TPoint a = corner, b = opposite;
        Coordinates.Matrix.transform(a.X, a.Y);
        Coordinates.Matrix.transform(b.X, b.Y);
        // A matrix may mirror, so the corners are sorted: with y turned into 800 - y, y 100 and
        // height 50 give 700 and 650, written as 650 with height 50.
        for (const double value : {std::min(a.X, b.X), std::min(a.Y, b.Y), std::abs(b.X - a.X), std::abs(b.Y - a.Y)})
            AppendNumber(m_operators, value, kLineDecimals);
        m_operators.insert(m_operators.end(), {'r', 'e', '\n'});
    } else {
        TPoint second{x, opposite.Y}, last{opposite.X, y};
        if (Coordinates.IsClockwise) std::swap(second, last);
        Add({corner}, kLineDecimals, 'm');
        for (const TPoint& point : {second, opposite, last}) Add({point}, kLineDecimals, 'l');
    }
    // The re operator closes itself, so Close needs no h after it.
    m_isClosed = isUpright && !Coordinates.IsClockwise;
    m_size += 4;
}

void CPDFPath::Close()
{
    if (!m_isClosed) m_operators.insert(m_operators.end(), {'h', '\n'});
    m_isClosed = true;
}

void CPDFPath::Clear()
{
    m_operators.clear();
    m_start.reset();
    m_size = 0;
    m_isClosed = false;
}

} // namespace Corvane
