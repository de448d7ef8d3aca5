#pragma once

#include "core/graphics/matrix.h"
#include "core/graphics/point.h"

#include <corvane.h>
#include <cstdint>
#include <string_view>
#include <vector>

namespace Corvane {

class CPDFStack;
struct TShapePainter;

// By the numbers of PDF_LINE_END_...
inline constexpr std::string_view kLineEnds[] = {"/None",    "/Butt",      "/Circle",       "/ClosedArrow",
                                                 "/Diamond", "/OpenArrow", "/RClosedArrow", "/ROpenArrow",
                                                 "/Slash",   "/Square"};

// The lines of an appearance. They're collected before they're drawn, as the appearance has to be as large as they are.
class CFigure
{
public:
    enum class TShape {
        Open,
        Closed,
        Circle, // inside the square of the points
        Room,   // closed, and only counts for the bounds
    };

    explicit CFigure(double lineWidth) : m_lineWidth(lineWidth) {}

    // Coordinates that begin at a point, with x running towards another one.
    static DOCDRV::CMatrix Frame(DOCDRV::TPoint origin, DOCDRV::TPoint towards);

    void Add(TShape shape, std::vector<DOCDRV::TPoint> points, const DOCDRV::CMatrix& frame = {});
    // At the origin of a frame whose x runs along the line.
    void AddEnding(int32_t style, const DOCDRV::CMatrix& frame);
    // How much of the line an ending covers, and by how much the line is to be shorter so that it doesn't stick out.
    double EndingLength(int32_t style) const;
    double EndingInset(int32_t style) const;

    // Around everything that stroking paints, with the tips of mitred corners. It must have a point.
    TFloatRect Bounds() const;
    void Draw(CPDFStack& stack, const TShapePainter& painter) const;

private:
    struct TPiece {
        TShape Shape;
        std::vector<DOCDRV::TPoint> Points;
    };

    double Unit() const;

    const double m_lineWidth;
    std::vector<TPiece> m_pieces;
};

} // namespace Corvane
