#include "orbitel/paint/repeated_tile.h"

#include "core/base/saturate.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

namespace ras {

namespace {

// Of texels whose colours are multiplied by their alpha.
struct TSum {
    std::array<uint64_t, 4> Channels{};

    void Add(const TSum& other)
    {
        for (size_t i = 0; i < 4; ++i) Channels[i] += other.Channels[i];
    }
    void Subtract(const TSum& other)
    {
        for (size_t i = 0; i < 4; ++i) Channels[i] -= other.Channels[i];
    }
    static TSum Of(TRgba color)
    {
        const uint32_t alpha = color.Alpha;
        return {{color.Red * alpha, color.Green * alpha, color.Blue * alpha, alpha}};
    }
    TRgba Mean(uint64_t count) const
    {
        const uint64_t alpha = Channels[3];
        if (alpha == 0) return {};
        const auto rounded = [](uint64_t sum, uint64_t by) { return static_cast<uint8_t>((sum + by / 2) / by); };
        return {rounded(Channels[0], alpha), rounded(Channels[1], alpha), rounded(Channels[2], alpha),
                rounded(alpha, count)};
    }
};

// The part of a number behind its point, in units of 2^-64.
uint64_t Fraction(double value)
{
    return DOCDRV::Saturate<uint64_t>(std::ldexp(value - std::floor(value), 64));
}

// How many texels a pixel covers along an axis of the tile. The mean of many tiles is that of all.
int32_t BlockSize(int32_t texels, double perColumn, double perRow)
{
    constexpr double kManyTiles = 16;
    return DOCDRV::SaturateRound<int32_t>(
        std::clamp(texels * Length(TPoint{perColumn, perRow}), 1.0, texels * kManyTiles));
}

} // namespace

CTile MeansOfPixels(const CTile& texels, const DOCDRV::CMatrix& toTile)
{
    const int32_t width = texels.Width(), height = texels.Height();
    const int32_t blockWidth = BlockSize(width, toTile.a, toTile.c),
                  blockHeight = BlockSize(height, toTile.b, toTile.d);
    const uint64_t count = static_cast<uint64_t>(blockWidth) * static_cast<uint64_t>(blockHeight);
    CTile means(width, height);
    std::vector<TSum> columns(static_cast<size_t>(width));
    const auto forRow = [&](int32_t y, const auto& change) {
        const TRgba* const row = texels.Row(y % height);
        for (int32_t x = 0; x < width; ++x) change(columns[x], TSum::Of(row[x]));
    };
    for (int32_t y = 0; y < blockHeight; ++y) forRow(y, [](TSum& sum, const TSum& texel) { sum.Add(texel); });

    for (int32_t y = 0; y < height; ++y) {
        TSum block;
        for (int32_t x = 0; x < blockWidth; ++x) block.Add(columns[x % width]);
        for (int32_t x = 0; x < width; ++x) {
            means.Row(y)[x] = block.Mean(count);
            block.Subtract(columns[x]);
            block.Add(columns[(x + blockWidth) % width]);
        }
        forRow(y, [](TSum& sum, const TSum& texel) { sum.Subtract(texel); });
        forRow(y + blockHeight, [](TSum& sum, const TSum& texel) { sum.Add(texel); });
    }
    return means;
}

CRepeatedTile::CRepeatedTile(const CTile& means, const DOCDRV::CMatrix& toTile) : m_means(means)
{
    // Blocks lie around the centres of pixels, and begin at the nearest texel.
    const TPoint center = Transform({0.5, 0.5}, toTile);
    const auto axis = [](double place, int32_t texels, double perColumn, double perRow) {
        const double toBlock = (BlockSize(texels, perColumn, perRow) - 1) / (2.0 * texels);
        return TAxis{Fraction(place - toBlock), Fraction(perColumn), Fraction(perRow)};
    };
    m_x = axis(center.X, means.Width(), toTile.a, toTile.c);
    m_y = axis(center.Y, means.Height(), toTile.b, toTile.d);
}

void CRepeatedTile::Generate(int32_t x, int32_t y, std::span<TRgba> colors)
{
    const auto width = static_cast<uint64_t>(m_means.Width()), height = static_cast<uint64_t>(m_means.Height());
    const TRgba* const texels = m_means.Row(0);
    uint64_t column = m_x.At(x, y), row = m_y.At(x, y);
    for (TRgba& color : colors) {
        color = texels[((row >> 32) * height >> 32) * width + ((column >> 32) * width >> 32)];
        column += m_x.PerColumn;
        row += m_y.PerColumn;
    }
}

} // namespace ras
