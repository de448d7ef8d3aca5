#pragma once

#include "core/base/bytes.h"
#include "core/graphics/matrix.h"
#include "core/graphics/point.h"

#include <cstddef>
#include <initializer_list>
#include <optional>
#include <span>

namespace Corvane {

// How the host's coordinates lead to those of the content, and which way round it wants shapes to go.
struct TCoordinates {
    DOCDRV::CMatrix Matrix;
    bool IsTopDown = false;
    bool IsClockwise = false;
};

// The path under construction: takes points in the host's coordinates and keeps the operators that draw it. Lines and
// curves throw when nothing tells where they start.
class CPDFPath
{
public:
    TCoordinates Coordinates;

    // Nothing is written before something is drawn from there, so of several moves in a row the last one counts.
    void MoveTo(double x, double y) { m_start = {x, y}; }
    void LineTo(double x, double y);
    // Named after their points: 1 and 2 are control points, 3 is the end. One that's missing lies on the point next to
    // it.
    void Bezier_1_2_3(double x1, double y1, double x2, double y2, double x3, double y3);
    void Bezier_1_3(double x1, double y1, double x3, double y3);
    void Bezier_2_3(double x2, double y2, double x3, double y3);
    void Rectangle(double x, double y, double width, double height);
    void Close();

    bool IsEmpty() const { return m_size == 0; }
    bool HasStart() const { return m_start || !IsEmpty(); }
    // A single line has no inside.
    bool IsLine() const { return m_size == 1; }

    std::span<const uint8_t> Operators() const { return m_operators; }
    void Clear();

private:
    void Start();
    void Add(std::initializer_list<DOCDRV::TPoint> points, int decimals, char operation);

    DOCDRV::Bytes m_operators;
    std::optional<DOCDRV::TPoint> m_start; // in the host's coordinates, which may change before it's used
    size_t m_size = 0;                     // in lines, with a curve counting as two and a rectangle as four
    bool m_isClosed = false;               // the part drawn last
};

} // namespace Corvane
