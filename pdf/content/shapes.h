#pragma once

#include "pdf/content/path.h"

namespace Corvane {

struct TEllipse {
    double X, Y; // the centre
    double RadiusX, RadiusY;
};

// Shapes made of the lines and curves of a path. They stay open, which matters to none that is painted as a whole.
// Angles are in degrees and turn counter-clockwise on the page, whichever way its coordinates run. Throw when the
// figures make no shape.

// An arc goes on from a path that has begun, with a line to its first point. Equal angles make a full turn, and more
// than that is never drawn.
void AddArc(CPDFPath& path, const TEllipse& ellipse, double startAngle, double endAngle);
void AddChord(CPDFPath& path, const TEllipse& ellipse, double startAngle, double endAngle);
void AddPie(CPDFPath& path, const TEllipse& ellipse, double startAngle, double endAngle);
void AddEllipse(CPDFPath& path, const TEllipse& ellipse);

void AddTriangle(CPDFPath& path, double x1, double y1, double x2, double y2, double x3, double y3);
void AddRoundRect(CPDFPath& path, double x, double y, double width, double height, double radius);
void AddRoundRect(CPDFPath& path, double x, double y, double width, double height, double radiusX, double radiusY);

} // namespace Corvane
