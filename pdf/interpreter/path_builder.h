#pragma once

#include "core/graphics/matrix.h"
#include "orbitel/geometry/path.h"
#include "pdf/operators/operator_reader.h"

#include <optional>

namespace Corvane {

// Makes a path in device space of the operators that construct one.
class CPathBuilder
{
public:
    void Add(const TOperation& operation, const DOCDRV::CMatrix& matrix);
    void Close();
    // After painting. A segment without a move in front of it is then dropped, as there's no current point.
    void Clear();

    // When the matrix changes, the whole path goes with it: valid content has no path at work then.
    void ChangeMatrix(const DOCDRV::CMatrix& from, const DOCDRV::CMatrix& to);

    const ras::CPath& Path() const { return m_path; }
    bool HasCurrentPoint() const { return m_current.has_value(); }

private:
    bool BeginSegment();

    ras::CPath m_path;
    std::optional<ras::TPoint> m_current;
    bool m_isMovePending = false; // a move only becomes a part of the path with a segment behind it
};

} // namespace Corvane
