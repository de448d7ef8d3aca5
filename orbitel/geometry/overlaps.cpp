#include "orbitel/geometry/overlaps.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <span>
#include <tuple>
#include <utility>
#include <vector>

namespace ras {

namespace {

using TVertices = std::span<const CPath::TVertex>;

constexpr double kThinLine = 2; // half its width in pixels, as all lengths here
constexpr double kLongestLine = 1 << 16;
constexpr size_t kMostVertices = 1 << 13;
constexpr size_t kSmallPath = 1 << 10; // in points, which is worth a closer look
constexpr double kLongestRepeated = 1 << 15;
constexpr double kGoodPart = 1. / 16;    // of a line, that has to lie on the rest
constexpr size_t kFewPoints = 32;        // that can't be a dense line
constexpr double kOneRound = 1.2;        // the longest way round a box, in parts of its edge
constexpr double kStepOfCurve = 1. / 50; // from point to point, in these parts too
constexpr double kNarrowStep = 1. / 3;   // in parts of the line's width
constexpr double kLongestStep = 32;
constexpr double kDenseLine = 0.2; // the part of its box that a line would cover if it never lay on itself

bool ComesBefore(TVertices a, TVertices b)
{
    const auto values = [](const CPath::TVertex& vertex) {
        return std::tuple(vertex.Point.X, vertex.Point.Y, vertex.Kind);
    };
    return std::ranges::lexicographical_compare(a, b, {}, values, values);
}

// Calls the function with the ends of each straight line, and of each leg of a curve's control polygon.
template <class Use>
void ForEachLeg(const CPath& path, const Use& use)
{
    TPoint first, last;
    for (const auto& [point, kind] : path.Vertices()) {
        if (kind == CPath::TKind::Move) first = last = point;
        const TPoint next = kind == CPath::TKind::Close ? first : point;
        if (next != last) use(last, next);
        last = next;
    }
}

// Of the legs that occur once more, be it forwards or backwards. Very seldom it counts one that doesn't.
double RepeatedLength(const CPath& path)
{
    std::vector<std::pair<double, double>> legs;
    legs.reserve(path.Vertices().size());
    ForEachLeg(path, [&](TPoint from, TPoint to) {
        const TPoint sum = from + to, way = to - from;
        const double mark = sum.X + std::numbers::phi * sum.Y + std::numbers::sqrt2 * std::abs(way.X) +
                            std::numbers::sqrt3 * std::abs(way.Y);
        legs.emplace_back(mark, Length(way));
    });
    std::ranges::sort(legs);
    double length = 0;
    for (size_t i = 1; i < legs.size(); ++i) {
        if (legs[i].first == legs[i - 1].first) length += legs[i].second;
    }
    return length;
}

} // namespace

std::optional<CPath> WithoutRepeatedLines(const CPath& path)
{
    std::vector<TVertices> lines;
    const TVertices vertices = path.Vertices();
    for (size_t begin = 0, end = 0; begin < vertices.size(); begin = end) {
        for (++end; end < vertices.size() && vertices[end].Kind != CPath::TKind::Move;) ++end;
        lines.push_back(vertices.subspan(begin, end - begin));
    }
    std::ranges::sort(lines, ComesBefore);
    const auto repeated = std::ranges::unique(lines, std::ranges::equal);
    if (repeated.empty()) return std::nullopt;
    lines.erase(repeated.begin(), repeated.end());
    CPath once;
    for (const TVertices line : lines) once.Append(line);
    return once;
}

bool LiesOnItself(const CPath& path, const TPen& pen, bool isDashed)
{
    const size_t count = path.Vertices().size();
    if (pen.HalfWidth() > kThinLine || count > kMostVertices) return false;
    // The way back of a closed line between two points is only drawn in dashes.
    if (count == 3 && path.Vertices().back().Kind == CPath::TKind::Close && !isDashed) return false;
    double length = 0;
    ForEachLeg(path, [&](TPoint from, TPoint to) { length += Length(to - from); });
    if (!(length < kLongestLine)) return false;
    const bool isSmall = count <= kSmallPath;
    if (isSmall && length < kLongestRepeated && RepeatedLength(path) > kGoodPart * length) return true;
    const auto lines = std::ranges::count(path.Vertices(), CPath::TKind::Move, &CPath::TVertex::Kind);
    const bool isHatch = static_cast<size_t>(lines) > count / 3;
    if (count < kFewPoints || isHatch) return false;
    const double width = 2 * pen.HalfWidth(), step = length / static_cast<double>(count);
    const TBox box = path.Bounds().Grown(pen.HalfWidth());
    const double edge = 2 * (box.Width() + box.Height());
    const bool goesRound = isSmall && length > kOneRound * edge && step < kStepOfCurve * edge;
    const bool isDense = step < kLongestStep && length * width > kDenseLine * box.Width() * box.Height();
    return step < width * kNarrowStep || goesRound || isDense;
}

} // namespace ras
