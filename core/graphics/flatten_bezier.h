#pragma once

#include <cstdint>
#include <functional>

namespace DOCDRV {

// Turns the cubic Bézier curve from (x1, y1) to (x4, y4) into lines that stay within half a unit of it. The
// points between the ends go to addPoint in their order; the ends themselves are the caller's. A curve that
// leaves the range of sensible coordinates counts as a straight line.
void FlattenCubicBezier(const std::function<void(double x, double y)>& addPoint, double x1, double y1, double x2,
                        double y2, double x3, double y3, double x4, double y4);

// Walks over a cubic Bézier curve in four equal steps of its parameter: close enough for the box of a glyph,
// and no multiplication for a point.
class TCubicSteps
{
public:
    TCubicSteps(int32_t x0, int32_t y0, int32_t x1, int32_t y1, int32_t x2, int32_t y2, int32_t x3, int32_t y3);

    // Gives the start, three points between and the end; false after that.
    bool NextVertex(int32_t& x, int32_t& y);

private:
    // One coordinate by forward differences. They are multiples of 1/64, so nothing is lost on the way.
    struct Axis {
        Axis(double p0, double p1, double p2, double p3);
        void Step();

        double value, first, second, third;
    };

    Axis m_x, m_y;
    int m_pointsLeft = 5;
};

} // namespace DOCDRV
