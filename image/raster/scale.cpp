/*
 * Resamples in two passes that share one kind of weight table. CScaleWeights lists, for each
 * sample of the result, the source samples that count and their integer weights. ScaleRows takes
 * the source row by row through ScaleAcross into an image of the new width and the old height, and
 * ScaleDown then mixes whole rows of that. ScaleRasterImage first turns palettes and narrow
 * samples into bytes that can be averaged.
 */
#include "image/raster/scale.h"

#include "core/base/saturate.h"
#include "image/raster/pixel_conversion.h"
#include "image/raster/pixel_rows.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <utility>
#include <vector>

namespace DOCDRV {

namespace {

constexpr double kFullWeight = 256;

// The neighbouring source samples whose weighted mean is one sample of the result.
struct TContributorList {
    uint32_t First = 0;
    uint32_t Count = 0;
    // An offset into the shared weights and not a pointer, as that vector still grows while lists
    // are added.
    size_t FirstWeight = 0;
    uint32_t Total = 0;
    uint64_t Reciprocal = 0;

    // Truncated. Multiplying is exact as long as sum × total fits in 32 bits, and a total stays below 1024.
    uint8_t Mean(uint32_t sum) const { return static_cast<uint8_t>(sum * Reciprocal >> 32); }
};

// The lists for all samples of the result along one axis.
class CScaleWeights
{
public:
    CScaleWeights(uint32_t inCount, uint32_t outCount) : m_inCount(inCount), m_scale(double(outCount) / inCount)
    {
        m_lists.reserve(outCount);
        // The position in the source that sample i stands for: from 4 samples to 2 the scale is
        // 0.5, and the centers are 0 and 2.
        for (uint32_t i = 0; i < outCount; ++i) AddList(i / m_scale);
    }

    const std::vector<TContributorList>& Lists() const { return m_lists; }
    const uint32_t* WeightsOf(const TContributorList& list) const { return m_weights.data() + list.FirstWeight; }

private:
    uint32_t Weight(double distance) const
    {
        // When enlarging, a center of 0.5 gives both neighbours 0.5 × 256 = 128. A distance beyond
        // 1 makes the product negative, which saturates to 0.
        if (m_scale >= 1) return Saturate<uint32_t>((1 - distance) * kFullWeight);
        // When reducing, the triangle gets wider and lower so that the total stays near 256: at a
        // scale of 0.5, distances of 0, 1 and 2 weigh 128, 64 and 0.
        return Saturate<uint32_t>(m_scale * (1 - distance * m_scale) * kFullWeight + 0.5);
    }

    // The image is mirrored at its edges.
    uint32_t Fold(int64_t index) const
    {
        // With 4 samples, -1 becomes 1, 4 becomes 3 and 5 becomes 2. The clamp is for a filter
        // that reaches further than the whole image, where one reflection isn't enough.
        const int64_t folded = index < m_inCount ? std::abs(index) : 2 * m_inCount - 1 - index;
        return static_cast<uint32_t>(std::clamp<int64_t>(folded, 0, m_inCount - 1));
    }

    void AddList(double center)
    {
        const double support = std::max(1 / m_scale, 1.0);
        const auto last = Saturate<int64_t>(std::ceil(center + support));
        m_found.clear();
        for (auto index = Saturate<int64_t>(std::floor(center - support)); index <= last; ++index) {
            if (const uint32_t weight = Weight(std::abs(center - static_cast<double>(index))))
                m_found.emplace_back(Fold(index), weight);
        }
        // In a very strong reduction all weights are rounded to nothing.
        if (m_found.empty()) m_found.emplace_back(Fold(SaturateRound<int64_t>(center)), 1);

        // There is at least one entry here, which both minmax and the division by the total need.
        // Pairs compare by index first, so this gives the range of source samples.
        const auto [lowest, highest] = std::ranges::minmax(m_found);
        TContributorList list{lowest.first, highest.first - lowest.first + 1, m_weights.size()};
        m_weights.resize(m_weights.size() + list.Count);
        // Mirrored indexes can meet a sample that is already in the list, so weights are added up
        // and not just stored.
        for (const auto& [index, weight] : m_found) {
            m_weights[list.FirstWeight + index - list.First] += weight;
            list.Total += weight;
        }
        // The 1 makes up for the truncated division. With a total of 3 and a sum of 3, Mean would
        // otherwise give 0 instead of 1.
        list.Reciprocal = (uint64_t{1} << 32) / list.Total + 1;
        m_lists.push_back(list);
    }

    const int64_t m_inCount;
    const double m_scale;
    std::vector<TContributorList> m_lists;
    std::vector<uint32_t> m_weights;
    std::vector<std::pair<uint32_t, uint32_t>> m_found; // the indexes and weights of the list that is being made
};

template <size_t Components>
void ScaleAcross(const CScaleWeights& axis, const uint8_t* in, uint8_t* out)
{
    for (const TContributorList& list : axis.Lists()) {
        const uint32_t* const weights = axis.WeightsOf(list);
        const uint8_t* pixel = in + size_t{list.First} * Components;
        std::array<uint32_t, Components> sums{};
        for (uint32_t i = 0; i < list.Count; ++i, pixel += Components) {
#pragma GCC unroll 4
            for (size_t c = 0; c < Components; ++c) sums[c] += weights[i] * pixel[c];
        }
        for (const uint32_t sum : sums) *out++ = list.Mean(sum);
    }
}

CRasterImage ScaleDown(const CRasterImage& source, uint32_t height)
{
    CRasterImage result({source.Width(), height, 8, source.Components()});
    const CScaleWeights axis(source.Height(), height);
    std::vector<uint32_t> sums(source.RowBytes());
    for (uint32_t y = 0; y < height; ++y) {
        // For four components the sums start at the total less 1. With a total of 256, a sum of
        // 257 then gives (257 + 255) / 256 = 2 instead of 1, while full ink still ends at 255.
        const TContributorList list = axis.Lists()[y];
        // Ink is rounded up as light is rounded down.
        std::ranges::fill(sums, source.Components() == 4 ? list.Total - 1 : 0);
        for (uint32_t i = 0; i < list.Count; ++i) {
            const uint32_t weight = axis.WeightsOf(list)[i];
            std::ranges::transform(sums, source.Row(list.First + i), sums.begin(),
                                   [weight](uint32_t sum, uint8_t sample) { return sum + weight * sample; });
        }
        std::ranges::transform(sums, result.Row(y).begin(), [&](uint32_t sum) { return list.Mean(sum); });
    }
    return result;
}

} // namespace

CRasterImage ScaleRows(const TRasterLayout& source, const std::function<const uint8_t*(uint32_t y)>& row,
                       uint32_t width, uint32_t height)
{
    const ColorModel model = ModelWith(source.Components);
    const auto scaleRow = model == ColorModel::RGB    ? ScaleAcross<3>
                          : model == ColorModel::CMYK ? ScaleAcross<4>
                                                      : ScaleAcross<1>;
    // Turns away a result that is empty or too large before any row is asked for.
    TRasterLayout{width, height, 8, source.Components}.Check();
    CRasterImage narrow({width, source.Height, 8, source.Components});
    const CScaleWeights axis(source.Width, width);
    // A row is used up before the next one is asked for, so the callback may hand out the same
    // buffer again.
    for (uint32_t y = 0; y < source.Height; ++y) scaleRow(axis, row(y), narrow.Row(y).data());
    return ScaleDown(narrow, height);
}

CRasterImage ScaleRasterImage(CRasterImage image, uint32_t width, uint32_t height)
{
    if (image.HasPalette()) {
        // Indexes can't be averaged, as the mean of two of them may be an unrelated colour. They
        // become colours or levels of gray first.
        const bool isGray = image.BitsPerComponent() == 8 && AsBilevel(image.Palette) != TBilevelPalette::No;
        image = ConvertToModel(std::move(image), isGray ? ColorModel::Gray : ColorModel::RGB);
    }
    image = WidenSamples(std::move(image));
    return ScaleRows(image.Layout(), RowsOf(image).Row, width, height);
}

} // namespace DOCDRV
