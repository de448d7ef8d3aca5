#pragma once

#include "core/graphics/matrix.h"
#include "core/syntax/stream.h"

#include <cstdint>
#include <optional>

namespace Corvane {

// A text object of the content, from "BT" to "ET". Text that goes on with the line before stands in the same array of
// strings, however far it is from the end of that line. Everything else begins an array at a place of its own.
class CTextObject
{
public:
    bool IsOpen() const { return m_isOpen; }
    // Its text limits what is drawn after it.
    bool IsClip() const { return m_isClip; }

    void Begin(DOCDRV::CStream& out, bool isClip);
    void End(DOCDRV::CStream& out);

    // Begins a string at the origin of the matrix, which leads to the coordinates of the content. The unit is that of
    // the gaps in an array: 1/1000 em, scaled as the text is.
    void BeginString(DOCDRV::CStream& out, const DOCDRV::CMatrix& matrix, double unit);
    // The string has been written and moved the position by this much.
    void Advance(double width) { m_position += width; }
    // Lets operators follow that set how text looks.
    void EndArray(DOCDRV::CStream& out);

private:
    std::optional<double> DistanceTo(const DOCDRV::CMatrix& matrix) const;

    bool m_isOpen = false;
    bool m_isClip = false;
    bool m_hasArray = false;
    DOCDRV::CMatrix m_matrix; // where the array begins
    double m_position = 0;    // from there on
};

} // namespace Corvane
