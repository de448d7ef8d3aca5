#pragma once

#include "orbitel/geometry/box.h"

#include <cstddef>
#include <functional>
#include <span>
#include <vector>

namespace ras {

// Cuts lines into dashes.
class CDashGenerator
{
public:
    // Takes the points of a dash, and answers whether it wants more.
    using TDashSink = std::function<bool(std::span<const TPoint>)>;

    // The lengths of dashes and gaps in turn and the phase, as PDF has them, and what makes pixels of them along x
    // and along y. Dashes outside the visible box are left out, however many there are.
    CDashGenerator(std::span<const double> lengths, double phase, TPoint scales, const TBox& visible);

    // The pattern has no gaps that could be seen.
    bool IsSolid() const { return m_lengths.empty(); }
    bool Cut(std::span<const TPoint> line, bool isClosed, const TDashSink& sink);

private:
    bool CutSegment(TPoint from, TPoint to, const TDashSink& sink);
    bool EndDash(const TDashSink& sink);
    void Pass(double distance);
    void NextEntry();
    bool IsInDash() const { return m_index % 2 == 0; }

    std::vector<double> m_lengths;
    double m_total = 0;
    double m_phase = 0;
    TPoint m_measure{1, 1}; // what a pixel along each axis counts for; at most 1, so that dashes stay few
    TBox m_visible;

    size_t m_index = 0;
    double m_left = 0; // of the dash or gap at the index
    std::vector<TPoint> m_dash;
};

} // namespace ras
