/*
 * Gives each pixel of a span the colour of the grid cell it falls in, and evaluates the shading's
 * functions as seldom as it can. Generate takes a pixel to its cell and asks for the block around
 * it, which is made on first use and then kept. A block starts from nine knots, shared with its
 * neighbours, and is either interpolated from them or evaluated cell by cell. If the grid has more
 * cells than the allowed evaluations, a smaller grid is used and its blocks are always
 * interpolated.
 */
#include "pdf/render/function_spans.h"

#include <algorithm>
#include <cstdlib>

namespace Corvane {

using namespace DOCDRV;
using ras::TPoint;
using ras::TRgba;

namespace {

constexpr double kCellsPerPixel = 1.75;
constexpr size_t kLargestGrid = 1024, kCoarseGrid = 256;
// How far the knots of a block may lie off its corners' plane. What lies between two knots is then off by a quarter.
constexpr int kEven = 3;

size_t GridSize(const ras::TBox& area)
{
    return std::max<size_t>(Saturate<size_t>(std::max(area.Width(), area.Height()) * kCellsPerPixel), 1);
}

using TChannel = uint8_t TRgba::*;
constexpr TChannel kChannels[] = {&TRgba::Red, &TRgba::Green, &TRgba::Blue};

bool AreAlike(TRgba a, TRgba b)
{
    return std::ranges::all_of(kChannels, [&](TChannel channel) { return std::abs(a.*channel - b.*channel) <= kEven; });
}

struct TCell {
    size_t X, Y;
};
// With the knots they look into every second column and row, so that no upright line of two cells gets lost.
constexpr TCell kCellsBetween[] = {{2, 6}, {6, 2}};

} // namespace

// The members build on each other in the order of their declaration. An area 100 pixels wide and
// 40 high gives 175 cells along both axes, 22 blocks and 45 knots a side. The last block may reach
// past the grid, and so may its knots.
CFunctionSpans::CFunctionSpans(const TPlacedShading& placed, const ras::TStatus& status, uint64_t mostEvaluations)
    : m_colors(placed.Paint.Colors),
      m_status(status),
      m_isCoarse(uint64_t{GridSize(placed.Area)} * GridSize(placed.Area) > mostEvaluations),
      m_gridSize(std::min(GridSize(placed.Area), m_isCoarse ? kCoarseGrid : kLargestGrid)),
      m_blocks((m_gridSize + kBlock - 1) / kBlock),
      m_knots((2 * m_blocks + 1) * (2 * m_blocks + 1)),
      m_made(m_blocks * m_blocks)
{
    const TInterval x = placed.DomainOf(0, 2), y = placed.DomainOf(1, 2);
    const CMatrix domainToDevice = CMatrix::Product(placed.Shading.Matrix, placed.ToDevice);
    CMatrix deviceToDomain = domainToDevice;
    // The domain can be much larger than what is seen of it.
    const ras::TBox grid = deviceToDomain.Invert()
                               ? Intersection(placed.Area.Transformed(deviceToDomain), {x.Min, y.Min, x.Max, y.Max})
                               : ras::TBox{};
    const auto size = static_cast<double>(m_gridSize);
    if (!grid.IsEmpty()) m_gridToDomain = {grid.Width() / size, 0, 0, grid.Height() / size, grid.X1, grid.Y1};
    m_deviceToGrid = CMatrix::Product(m_gridToDomain, domainToDevice);
    // With a size of 0 no place passes the test in Generate, so the shading stays transparent and
    // no block is asked for.
    if (grid.IsEmpty() || !m_deviceToGrid.Invert()) m_gridSize = 0;
}

void CFunctionSpans::Generate(int32_t x, int32_t y, std::span<TRgba> colors)
{
    // Counted from the page's edge, whatever part of it is rendered.
    const TPoint start = Transform(CenterOf(0, y), m_deviceToGrid), step{m_deviceToGrid.a, m_deviceToGrid.b};
    const auto size = static_cast<double>(m_gridSize);
    for (TRgba& color : colors) {
        const TPoint place = start + step * x++;
        color = {};
        // Written as a negation so that a place that is not a number is skipped too, before it
        // becomes an index.
        if (!(place.X >= 0 && place.X < size && place.Y >= 0 && place.Y < size)) continue;
        // Cutting off the fraction picks the cell. Column 13 and row 5 lie in block 1, 0, at
        // column 5 and row 5.
        const size_t column = Saturate<uint16_t>(place.X), row = Saturate<uint16_t>(place.Y);
        color = BlockAt(column / kBlock, row / kBlock)[row % kBlock][column % kBlock];
    }
}

TRgba CFunctionSpans::ColorAt(size_t column, size_t row)
{
    if (ras::IsAborted(m_status)) return {};
    ++m_evaluations;
    const TPoint corner = Transform(TPoint{1.0 * column, 1.0 * row}, m_gridToDomain);
    return TRgba::Of(m_colors.EvalColor2(static_cast<float>(corner.X), static_cast<float>(corner.Y)));
}

TRgba CFunctionSpans::KnotAt(size_t column, size_t row)
{
    TRgba& knot = m_knots[row * (2 * m_blocks + 1) + column];
    // Alpha 0 marks a knot that isn't known yet. Knots on the edge of a block belong to the next
    // one too, so most blocks find some of theirs here.
    if (knot.Alpha == 0) knot = ColorAt(column * kKnot, row * kKnot);
    return knot;
}

inline const CFunctionSpans::TBlock& CFunctionSpans::BlockAt(size_t column, size_t row)
{
    auto& block = m_made[row * m_blocks + column];
    if (!block) block = MakeBlock(column, row);
    return *block;
}

std::unique_ptr<CFunctionSpans::TBlock> CFunctionSpans::MakeBlock(size_t column, size_t row)
{
    TKnots knots;
    for (size_t y = 0; y < 3; ++y) {
        for (size_t x = 0; x < 3; ++x) knots[y][x] = KnotAt(2 * column + x, 2 * row + y);
    }
    auto block = std::make_unique<TBlock>();
    const auto colorAt = [&](size_t x, size_t y) { return ColorAt(column * kBlock + x, row * kBlock + y); };
    if (m_isCoarse || IsEven(knots)) {
        Interpolate(knots, *block);
        const auto isLike = [&](TCell cell) { return AreAlike((*block)[cell.Y][cell.X], colorAt(cell.X, cell.Y)); };
        // Even knots can still hide a change between them, so two cells are evaluated and compared
        // with the interpolated ones. A coarse grid skips this: its 32 blocks a side need at most
        // 65 * 65 = 4225 evaluations.
        if (m_isCoarse || std::ranges::all_of(kCellsBetween, isLike)) return block;
    }
    for (size_t y = 0; y < kBlock; ++y) {
        for (size_t x = 0; x < kBlock; ++x) (*block)[y][x] = colorAt(x, y);
    }
    return block;
}

bool CFunctionSpans::IsEven(const TKnots& knots)
{
    // Four times what a channel is off the mean of the corners around it.
    const auto isOff = [&](size_t x, size_t y, TChannel channel) {
        // The corners are the knots with even indices. For a knot on a side, two of the four
        // coincide, so the sum counts both ends twice. Ends of 10 and 20 with 17 between give 68 -
        // 60 = 8, which is even as the limit is 12; 19 gives 16 and isn't.
        const size_t x1 = x / 2 * 2, x2 = (x + 1) / 2 * 2, y1 = y / 2 * 2, y2 = (y + 1) / 2 * 2;
        const int sum =
            knots[y1][x1].*channel + knots[y1][x2].*channel + knots[y2][x1].*channel + knots[y2][x2].*channel;
        return std::abs(4 * (knots[y][x].*channel) - sum) > 4 * kEven;
    };
    return std::ranges::none_of(kChannels, [&](TChannel channel) {
        return isOff(1, 0, channel) || isOff(0, 1, channel) || isOff(1, 1, channel) || isOff(2, 1, channel) ||
               isOff(1, 2, channel);
    });
}

void CFunctionSpans::Interpolate(const TKnots& knots, TBlock& block)
{
    constexpr uint32_t kShare = kKnot * kKnot;
    for (size_t y = 0; y < kBlock; ++y) {
        const auto &above = knots[y / kKnot], &below = knots[y / kKnot + 1];
        const uint32_t down = y % kKnot;
        const auto levelAt = [&](size_t knot, TChannel channel) {
            return static_cast<uint32_t>(above[knot].*channel * (kKnot - down) + below[knot].*channel * down);
        };
        // Each half of a row has its own slope, as the middle knot lies between them.
        for (size_t x = 0; x < kBlock; x += kKnot) {
            std::array<uint32_t, 3> sums, steps;
            for (size_t i = 0; i < 3; ++i) {
                const uint32_t level = levelAt(x / kKnot, kChannels[i]);
                // Sums are in sixteenths, with a half added for rounding. On a row through knots
                // of 10 and 20, the levels are 40 and 80, the sum starts at 168 and grows by 40,
                // and the cells get 10, 13, 15 and 18. A falling slope wraps around in the step,
                // and adding it wraps back to the right sum.
                sums[i] = level * kKnot + kShare / 2;
                steps[i] = levelAt(x / kKnot + 1, kChannels[i]) - level; // may wrap around
            }
            for (TRgba& color : std::span(block[y]).subspan(x, kKnot)) {
                color = {static_cast<uint8_t>(sums[0] / kShare), static_cast<uint8_t>(sums[1] / kShare),
                         static_cast<uint8_t>(sums[2] / kShare), 255};
                for (size_t i = 0; i < 3; ++i) sums[i] += steps[i];
            }
        }
    }
}

} // namespace Corvane
