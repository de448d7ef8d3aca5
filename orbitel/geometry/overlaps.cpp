#include "orbitel/geometry/overlaps.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdint>
#include <numbers>
#include <span>
#include <tuple>
#include <utility>
#include <vector>

namespace ras {

namespace {

using TVertices = std::span<const CPath::TVertex>;

constexpr double kThinLine = 2; // half its width in pixels, as all lengths here
constexpr double kLongestLine = 1 << 18;
constexpr double kGoodPart = 1. / 9;  // of a short line, that has to lie on the rest
constexpr double kLongLine = 1 << 18; // takes so much more time that another half of it has to
constexpr double kFewSteps = 3;       // that may end where they began, so that small shapes stay fast

bool ComesBefore(TVertices a, TVertices b)
{
    const auto values = [](const CPath::TVertex& vertex) {
        return std::tuple(vertex.Point.X, vertex.Point.Y, vertex.Kind);
    };
    return std::ranges::lexicographical_compare(a, b, {}, values, values);
}

// Calls the function with the ends of what is visible of each straight line, and of each leg of a curve's control
// polygon.
template <class Use>
void ForEachLeg(const CPath& path, const TBox& visible, const Use& use)
{
    TPoint first, last;
    for (const auto& [point, kind] : path.Vertices()) {
        if (kind == CPath::TKind::Move) first = last = point;
        const TPoint next = kind == CPath::TKind::Close ? first : point, way = next - last;
        const auto [begin, end] = PartInside(last, next, visible);
        if (begin < end) use(begin > 0 ? last + way * begin : last, end < 1 ? last + way * end : next);
        last = next;
    }
}

// Scatters the pixels of parallel lines, so that not all of them meet at once.
uint64_t Mixed(uint64_t value)
{
    value *= 0x9E3779B97F4A7C15;
    return value ^ value >> 32;
}

// Of the legs that occur once more, be it forwards or backwards. Very seldom it counts one that doesn't.
double RepeatedLength(const CPath& path, const TBox& bounds)
{
    std::vector<std::pair<double, double>> legs;
    legs.reserve(path.Vertices().size());
    ForEachLeg(path, bounds, [&](TPoint from, TPoint to) {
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

// Whether it consists of straight lines that each stand alone, for the most part.
bool IsHatch(const CPath& path)
{
    const auto lines = std::ranges::count(path.Vertices(), CPath::TKind::Move, &CPath::TVertex::Kind);
    return static_cast<size_t>(lines) > path.Vertices().size() / 3;
}

// Whether one of not too many points is drawn twice in part, as the cells of tables are, lies beside itself, as
// coastlines do, or bends within its own width. What is visible of it doesn't matter.
bool IsCrowded(const CPath& path, const TPen& pen)
{
    constexpr double kLongestCrowded = 1 << 16, kLongestRepeated = 1 << 15;
    constexpr size_t kFewPoints = 32, kSmallPath = 1 << 10, kManyPoints = 1 << 13;
    constexpr double kRepeatedPart = 1. / 16;
    constexpr double kOneRound = 1.2;        // the longest way round a box, in parts of its edge
    constexpr double kStepOfCurve = 1. / 50; // from point to point, in these parts too
    constexpr double kNarrowStep = 1. / 3;   // in parts of the line's width
    constexpr double kLongestStep = 32;
    constexpr double kDenseLine = 0.2; // the part of its box that a line would cover if it never lay on itself
    const size_t count = path.Vertices().size();
    if (count > kManyPoints) return false;
    const TBox box = path.Bounds().Grown(pen.HalfWidth());
    double length = 0;
    ForEachLeg(path, box, [&](TPoint from, TPoint to) { length += Length(to - from); });
    if (!(length < kLongestCrowded)) return false;
    const bool isSmall = count <= kSmallPath;
    if (isSmall && length < kLongestRepeated && RepeatedLength(path, box) > kRepeatedPart * length) return true;
    if (count < kFewPoints || IsHatch(path)) return false;
    const double width = 2 * pen.HalfWidth(), step = length / static_cast<double>(count);
    const double edge = 2 * (box.Width() + box.Height());
    const bool goesRound = isSmall && length > kOneRound * edge && step < kStepOfCurve * edge;
    const bool isDense = step < kLongestStep && length * width > kDenseLine * box.Width() * box.Height();
    return step < width * kNarrowStep || goesRound || isDense;
}

// Whether a good part of a line lies where it was before, the more of it the more time that takes. It's walked in steps
// of a pixel. Those that it comes to are marked in a table that is large enough for few to share a place. The lines of
// a hatch only cross where most of their pixels are new.
bool RepeatsPixels(const CPath& path, const TBox& visible, double length, double time)
{
    std::vector<bool> marks(std::bit_ceil(static_cast<size_t>(length * 8) + 64));
    size_t last = marks.size(), beforeLast = last;
    constexpr double kCrossing = 4;
    const double crossedPart = IsHatch(path) ? 0.5 : 0;
    double repeated = 0, next = 0; // the way to the next step
    ForEachLeg(path, visible, [&](TPoint from, TPoint to) {
        const double leg = Length(to - from);
        const TPoint direction = (to - from) * (1 / leg);
        double steps = 0, repeatedSteps = 0, inARow = 0, inRows = 0;
        for (; next < leg; ++next) {
            const TPoint point = from + direction * next;
            const auto x = static_cast<int64_t>(point.X + kFarthest), y = static_cast<int64_t>(point.Y + kFarthest);
            const size_t pixel = Mixed(Mixed(static_cast<uint64_t>(x << 32 | y))) & (marks.size() - 1);
            // Straight on, two steps may end in the same pixel, but never three.
            if (pixel != last || pixel == beforeLast) {
                ++steps;
                repeatedSteps += marks[pixel];
                inARow = marks[pixel] ? inARow + 1 : inARow / 2;
                if (marks[pixel] && inARow > kCrossing) ++inRows;
            }
            marks[pixel] = true;
            beforeLast = std::exchange(last, pixel);
        }
        next -= leg;
        repeated += repeatedSteps > crossedPart * steps ? repeatedSteps : inRows;
    });
    return repeated > kFewSteps + (kGoodPart + time / (time + kLongLine)) * length;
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

bool LiesOnItself(const CPath& path, const TPen& pen, bool isDashed, const TBox& visible)
{
    const size_t count = path.Vertices().size();
    if (pen.HalfWidth() > kThinLine || count < 3) return false;
    // The way back of a closed line between two points is only drawn in dashes.
    if (count == 3 && path.Vertices().back().Kind == CPath::TKind::Close && !isDashed) return false;
    if (IsCrowded(path, pen)) return true;
    constexpr double kSharpTurn = -0.7; // the cosine of one that leads back
    constexpr double kTimeOfNoise = 4;  // that turns back at every other point, and is drawn fast as it is
    double length = 0;
    size_t turns = 0;
    TPoint last;
    ForEachLeg(path, visible, [&](TPoint from, TPoint to) {
        const TPoint way = to - from;
        const double leg = Length(way);
        length += leg;
        turns += Dot(way, last) < kSharpTurn * leg * Length(last);
        last = way;
    });
    const double time = turns > count / 2 ? kTimeOfNoise * length : length;
    return length < kLongestLine && RepeatsPixels(path, visible, length, time);
}

} // namespace ras
