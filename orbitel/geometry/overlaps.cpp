#include "orbitel/geometry/overlaps.h"

#include <algorithm>
#include <bit>
#include <cstdint>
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
constexpr size_t kFewPoints = 32, kManyPoints = 1 << 13;
constexpr double kNarrowStep = 1. / 3, kWideStep = 3; // from point to point, in widths of the line

bool ComesBefore(TVertices a, TVertices b)
{
    const auto values = [](const CPath::TVertex& vertex) {
        return std::tuple(vertex.Point.X, vertex.Point.Y, vertex.Kind);
    };
    return std::ranges::lexicographical_compare(a, b, {}, values, values);
}

// Calls the function with what is visible of each straight line, and of each leg of a curve's control polygon.
template <class Use>
void ForEachLeg(const CPath& path, const TBox& visible, const Use& use)
{
    TPoint first, last;
    for (const auto& [point, kind] : path.Vertices()) {
        if (kind == CPath::TKind::Move) first = last = point;
        const TPoint next = kind == CPath::TKind::Close ? first : point, way = next - last;
        const auto [begin, end] = PartInside(last, next, visible);
        if (begin < end) use(last + way * begin, way * (end - begin));
        last = next;
    }
}

// Scatters the pixels of parallel lines, so that not all of them meet at once.
uint64_t Mixed(uint64_t value)
{
    value *= 0x9E3779B97F4A7C15;
    return value ^ value >> 32;
}

// Whether a good part of a line lies where it was before. It's walked in steps of a pixel. Those that it comes to are
// marked in a table that is large enough for few to share a place.
bool RepeatsPixels(const CPath& path, const TBox& visible, double length)
{
    std::vector<bool> marks(std::bit_ceil(static_cast<size_t>(length * 8) + 64));
    size_t last = marks.size(), beforeLast = last;
    double repeated = 0, next = 0; // the way to the next step
    ForEachLeg(path, visible, [&](TPoint from, TPoint way) {
        const double leg = Length(way);
        const TPoint direction = way * (1 / leg);
        for (; next < leg; ++next) {
            const TPoint point = from + direction * next;
            const auto x = static_cast<int64_t>(point.X + kFarthest), y = static_cast<int64_t>(point.Y + kFarthest);
            const size_t pixel = Mixed(Mixed(static_cast<uint64_t>(x << 32 | y))) & (marks.size() - 1);
            // Straight on, two steps may end in the same pixel, but never three.
            if (marks[pixel] && (pixel != last || pixel == beforeLast)) ++repeated;
            marks[pixel] = true;
            beforeLast = std::exchange(last, pixel);
        }
        next -= leg;
    });
    return repeated > kFewSteps + (kGoodPart + length / (length + kLongLine)) * length;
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
    double length = 0;
    ForEachLeg(path, visible, [&](TPoint, TPoint way) { length += Length(way); });
    const double step = length / static_cast<double>(count) / (2 * pen.HalfWidth());
    // Noise of very many points takes its time as it is. Small steps may bend within the line's width.
    if (count > kManyPoints && step > kWideStep) return false;
    if (count > kFewPoints && count <= kManyPoints && step < kNarrowStep) return true;
    return length < kLongestLine && RepeatsPixels(path, visible, length);
}

} // namespace ras
