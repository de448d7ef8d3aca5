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

} // namespace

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
    const auto size = static_cast<double>(m_gridSize);
    m_gridToDomain = {x.Length() / size, 0, 0, y.Length() / size, x.Min, y.Min};
    m_deviceToGrid = CMatrix::Product(CMatrix::Product(m_gridToDomain, placed.Shading.Matrix), placed.ToDevice);
    if (!m_deviceToGrid.Invert()) m_gridSize = 0;
}

void CFunctionSpans::Generate(int32_t x, int32_t y, std::span<TRgba> colors)
{
    // Counted from the page's edge, whatever part of it is rendered.
    const TPoint start = Transform(CenterOf(0, y), m_deviceToGrid), step{m_deviceToGrid.a, m_deviceToGrid.b};
    const auto size = static_cast<double>(m_gridSize);
    for (TRgba& color : colors) {
        const TPoint place = start + step * x++;
        color = {};
        if (!(place.X >= 0 && place.X < size && place.Y >= 0 && place.Y < size)) continue;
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
    // Four times what a channel is off the mean of the corners around it.
    const auto isOff = [&](size_t x, size_t y, TChannel channel) {
        const size_t x1 = x / 2 * 2, x2 = (x + 1) / 2 * 2, y1 = y / 2 * 2, y2 = (y + 1) / 2 * 2;
        const int sum =
            knots[y1][x1].*channel + knots[y1][x2].*channel + knots[y2][x1].*channel + knots[y2][x2].*channel;
        return std::abs(4 * (knots[y][x].*channel) - sum) > 4 * kEven;
    };
    const bool isEven = std::ranges::none_of(kChannels, [&](TChannel channel) {
        return isOff(1, 0, channel) || isOff(0, 1, channel) || isOff(1, 1, channel) || isOff(2, 1, channel) ||
               isOff(1, 2, channel);
    });

    auto block = std::make_unique<TBlock>();
    for (size_t y = 0; y < kBlock; ++y) {
        for (size_t x = 0; x < kBlock; ++x) {
            TRgba& color = (*block)[y][x];
            if (!isEven && !m_isCoarse) {
                color = ColorAt(column * kBlock + x, row * kBlock + y);
                continue;
            }
            const auto& above = knots[y / kKnot];
            const auto& below = knots[y / kKnot + 1];
            const size_t left = x / kKnot;
            const int right = x % kKnot, down = y % kKnot, all = kKnot;
            color.Alpha = 255;
            for (const TChannel channel : kChannels) {
                const int upper = above[left].*channel * (all - right) + above[left + 1].*channel * right;
                const int lower = below[left].*channel * (all - right) + below[left + 1].*channel * right;
                color.*channel =
                    static_cast<uint8_t>((upper * (all - down) + lower * down + all * all / 2) / (all * all));
            }
        }
    }
    return block;
}

} // namespace Corvane
