/*
 * Walks along a line with a repeating pattern, in which even entries are dashes and odd ones gaps,
 * and hands each dash to the sink. The constructor prepares the pattern in pixels; Cut starts it
 * at the phase and goes on segment by segment, with m_index, m_left and the open m_dash carried
 * across corners. Parts outside the visible box advance the pattern without producing dashes. A
 * sink that answers false ends the cut.
 */
#include "orbitel/geometry/dash_generator.h"

#include <algorithm>
#include <cmath>

namespace ras {

namespace {

constexpr size_t kMostEntries = 1024;
constexpr double kShortestDash = 0.1; // a dash of no length has no direction for its caps
constexpr double kLongestEntry = 1e9;
constexpr double kShortestPeriod = 1; // of dashes and gaps: shorter ones look the same, and are too many

} // namespace

CDashGenerator::CDashGenerator(std::span<const double> lengths, double phase, TPoint scales, const TBox& visible)
    : m_visible(visible)
{
    const double scale = std::min(scales.X, scales.Y);
    // With scales of 2 and 4 this is {1, 0.5}: 4 pixels along y count as 2, like 2 pixels along x.
    if (scale > 0 && std::isfinite(scales.X + scales.Y)) m_measure = {scale / scales.X, scale / scales.Y};

    // Of an odd number, each length is a dash once and a gap once.
    const size_t count = std::min(lengths.size() % 2 == 0 ? lengths.size() : 2 * lengths.size(), kMostEntries);
    const auto inPixels = [&](size_t i) {
        const double length = lengths[i % lengths.size()] * scale;
        return length > 0 ? std::min(length, kLongestEntry) : 0;
    };
    bool hasGaps = false;
    for (size_t i = 0; i < count; i += 2) {
        const double dash = std::max(inPixels(i), kShortestDash);
        // What a dash was lengthened by is taken from its gap, to keep the period: 0 and 3 become
        // 0.1 and 2.9.
        const double gap = std::max(inPixels(i + 1) - (dash - inPixels(i)), 0.0);
        m_lengths.insert(m_lengths.end(), {dash, gap});
        m_total += dash + gap;
        hasGaps |= gap > 0;
    }
    if (!hasGaps) m_lengths.clear();
    if (std::isfinite(phase * scale) && m_total > 0) m_phase = std::fmod(phase * scale, m_total);
    // fmod keeps the sign: a phase of -1 in a period of 5 becomes 4.
    if (m_phase < 0) m_phase += m_total;

    if (hasGaps && m_total < kShortestPeriod) {
        const double factor = kShortestPeriod / m_total;
        for (double& length : m_lengths) length *= factor;
        m_total *= factor;
        m_phase *= factor;
    }
}

bool CDashGenerator::Cut(std::span<const TPoint> line, bool isClosed, const TDashSink& sink)
{
    // Needs a pattern with entries, so IsSolid has to be asked first.
    m_index = 0;
    m_left = m_lengths.front();
    Pass(m_phase);
    for (size_t i = 1; i < line.size(); ++i) {
        if (!CutSegment(line[i - 1], line[i], sink)) return false;
    }
    if (isClosed && !CutSegment(line.back(), line.front(), sink)) return false;
    return EndDash(sink);
}

bool CDashGenerator::CutSegment(TPoint from, TPoint to, const TDashSink& sink)
{
    const double length = Length({(to.X - from.X) * m_measure.X, (to.Y - from.Y) * m_measure.Y});
    if (length == 0) return true;
    const auto [begin, end] = PartInside(from, to, m_visible);
    if (begin >= end) {
        Pass(length);
        return EndDash(sink);
    }

    const TPoint direction = (to - from) * (1 / length);
    double at = begin * length;
    const double last = end * length;
    Pass(at);
    // A dash that came around the corner already has its points and just goes on.
    if (IsInDash() && m_dash.empty()) m_dash.push_back(from + direction * at);
    while (last - at > m_left) {
        at += m_left;
        // This point either ends the current dash or, at the end of a gap, begins the next one.
        m_dash.push_back(from + direction * at);
        if (IsInDash() && !EndDash(sink)) return false;
        NextEntry();
    }
    m_left -= last - at;
    if (IsInDash()) m_dash.push_back(from + direction * last);
    // The dash stays open here, so that the next segment can continue it around the corner.
    if (end == 1) return true;
    Pass(length - last);
    return EndDash(sink);
}

bool CDashGenerator::EndDash(const TDashSink& sink)
{
    const bool goesOn = m_dash.size() < 2 || sink(m_dash);
    m_dash.clear();
    return goesOn;
}

void CDashGenerator::Pass(double distance)
{
    // Dropping whole periods keeps the loop short, however long the distance is.
    if (distance > m_total) distance = std::fmod(distance, m_total);
    for (; distance > m_left; NextEntry()) distance -= m_left;
    m_left -= distance;
}

void CDashGenerator::NextEntry()
{
    m_index = (m_index + 1) % m_lengths.size();
    m_left = m_lengths[m_index];
}

} // namespace ras
