#include "image/raster/quantize.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <limits>
#include <tuple>
#include <utility>

// A. H. Dekker, "Kohonen neural networks for optimal colour quantization", Network 5 (1994).
namespace DOCDRV {

namespace {

constexpr int kNeurons = 256;
constexpr int kCycles = 100;

// Numbers with fractions are integers with so many bits behind the point.
constexpr int kColorBits = 4;
constexpr int kBiasBits = 16;
constexpr int kRateBits = 10;
constexpr int kRadiusBits = 6;
constexpr int kFalloffBits = 8;

constexpr int kForgetBits = 10; // a neuron loses one part in 1024 of its frequency with each sample
constexpr int kFirstRadius = 32;
constexpr int kDecay = 30; // rate and radius lose one part in so many with each cycle

struct TColor {
    int32_t Red, Green, Blue;

    bool operator==(const TColor&) const = default;
    int32_t DistanceTo(const TColor& other) const
    {
        return std::abs(Red - other.Red) + std::abs(Green - other.Green) + std::abs(Blue - other.Blue);
    }
    // By that many parts of one.
    void MoveTowards(const TColor& other, int32_t parts, int32_t one)
    {
        Red -= parts * (Red - other.Red) / one;
        Green -= parts * (Green - other.Green) / one;
        Blue -= parts * (Blue - other.Blue) / one;
    }
};

using TColors = std::array<TColor, kNeurons>;

// A chain of neurons, each a colour, that samples pull towards themselves.
class CNetwork
{
public:
    CNetwork()
    {
        for (int i = 0; i < kNeurons; ++i) m_neurons[i] = {i << kColorBits, i << kColorBits, i << kColorBits};
        m_frequencies.fill((1 << kBiasBits) / kNeurons);
        ComputePulls();
    }

    void Learn(const uint8_t* pixel)
    {
        const TColor sample{pixel[0] << kColorBits, pixel[1] << kColorBits, pixel[2] << kColorBits};
        const int winner = Contest(sample);
        m_neurons[winner].MoveTowards(sample, m_rate, 1 << kRateBits);
        for (int distance = 1; distance < Reach(); ++distance) {
            for (const int i : {winner + distance, winner - distance}) {
                if (i >= 0 && i < kNeurons)
                    m_neurons[i].MoveTowards(sample, m_pulls[distance], 1 << (kRateBits + kFalloffBits));
            }
        }
    }

    void EndCycle()
    {
        m_rate -= m_rate / kDecay;
        m_radius -= m_radius / kDecay;
        ComputePulls();
    }

    TColors Colors() const
    {
        const auto toByte = [](int32_t value) {
            return std::min((value + (1 << (kColorBits - 1))) >> kColorBits, 255);
        };
        TColors colors = m_neurons;
        for (TColor& color : colors) color = {toByte(color.Red), toByte(color.Green), toByte(color.Blue)};
        return colors;
    }

private:
    int Reach() const { return m_radius >> kRadiusBits; }

    void ComputePulls()
    {
        const int square = Reach() * Reach();
        for (int i = 0; i < Reach(); ++i) m_pulls[i] = m_rate * (((square - i * i) << kFalloffBits) / square);
    }

    // The nearest neuron wins, but those that have seldom been the nearest count as nearer than they are.
    int Contest(const TColor& sample)
    {
        int nearest = 0, winner = 0;
        int32_t least = std::numeric_limits<int32_t>::max(), leastBiased = least;
        for (int i = 0; i < kNeurons; ++i) {
            const int32_t distance = m_neurons[i].DistanceTo(sample);
            const int32_t biased = distance - (m_biases[i] >> (kBiasBits - kColorBits));
            if (distance < least) std::tie(least, nearest) = std::pair(distance, i);
            if (biased < leastBiased) std::tie(leastBiased, winner) = std::pair(biased, i);
            const int32_t forgotten = m_frequencies[i] >> kForgetBits;
            m_frequencies[i] -= forgotten;
            m_biases[i] += forgotten << kForgetBits;
        }
        m_frequencies[nearest] += 1 << (kBiasBits - kForgetBits);
        m_biases[nearest] -= 1 << kBiasBits;
        return winner;
    }

    TColors m_neurons;
    std::array<int32_t, kNeurons> m_biases{};
    std::array<int32_t, kNeurons> m_frequencies;
    std::array<int32_t, kFirstRadius> m_pulls{}; // on a neighbour of the winner, by its distance in the chain
    int32_t m_rate = 1 << kRateBits;
    int32_t m_radius = kFirstRadius << kRadiusBits;
};

// A step through the pixels that comes to each of them.
uint64_t StepFor(uint64_t count)
{
    for (const uint64_t prime : {499, 491, 487}) {
        if (count % prime != 0) return prime;
    }
    return 503;
}

TColors LearnColors(const CRasterImage& image)
{
    const uint64_t length = image.Pixels().size();
    const uint64_t samples = length / 3;
    const uint64_t step = 3 * StepFor(samples);
    const uint64_t cycle = std::max<uint64_t>(samples / kCycles, 1);
    CNetwork network;
    for (uint64_t i = 1, position = 0; i <= samples; ++i) {
        network.Learn(&image.Pixels()[position]);
        position = (position + step) % length;
        if (i % cycle == 0) network.EndCycle();
    }
    return network.Colors();
}

// Finds the nearest colour of a palette, looking up and down from those with the same green.
class CNearestColor
{
public:
    explicit CNearestColor(const TColors& colors)
    {
        // Colours are often learnt more than once. All pixels of one get its first index, which a colour key names.
        for (int i = 0; i < kNeurons; ++i)
            m_entries[i] = {colors[i], static_cast<uint8_t>(std::ranges::find(colors, colors[i]) - colors.begin())};
        const auto green = [](const TEntry& entry) { return entry.Color.Green; };
        // The order of equal greens decides between colours that are equally near.
        for (auto entry = m_entries.begin(); entry != m_entries.end(); ++entry)
            std::iter_swap(entry, std::ranges::min_element(entry, m_entries.end(), {}, green));
        for (int level = 0; level < 256; ++level) {
            const auto same = std::ranges::equal_range(m_entries, level, {}, green);
            const auto place = [&](auto entry) { return std::min<int>(entry - m_entries.begin(), kNeurons - 1); };
            m_starts[level] = (place(same.begin()) + place(same.end())) / 2;
        }
    }

    uint8_t IndexOf(const TColor& color) const
    {
        int32_t least = std::numeric_limits<int32_t>::max();
        uint8_t index = 0;
        // Whether it's worth looking further in the same direction.
        const auto look = [&](int place, int32_t direction) {
            if (place < 0 || place >= kNeurons) return false;
            const TEntry& entry = m_entries[place];
            if (direction * (entry.Color.Green - color.Green) >= least) return false;
            if (const int32_t distance = entry.Color.DistanceTo(color); distance < least)
                std::tie(least, index) = std::pair(distance, entry.Index);
            return true;
        };
        const int start = m_starts[color.Green];
        bool goesUp = true, goesDown = true;
        for (int i = 0; goesUp || goesDown; ++i) {
            goesUp = goesUp && look(start + i, 1);
            goesDown = goesDown && look(start - 1 - i, -1);
        }
        return index;
    }

private:
    struct TEntry {
        TColor Color;
        uint8_t Index;
    };

    std::array<TEntry, kNeurons> m_entries; // sorted by green
    std::array<int, 256> m_starts;          // for each level of green
};

} // namespace

CRasterImage Quantize(const CRasterImage& image)
{
    if (image.BitsPerComponent() != 8 || image.Components() != 3) throw CDrvException(Error::WrongColorCount);
    const TColors colors = LearnColors(image);
    CRasterImage result({image.Width(), image.Height()});
    for (const TColor& color : colors) {
        for (const int32_t level : {color.Red, color.Green, color.Blue})
            result.Palette.Colors.push_back(static_cast<uint8_t>(level));
    }

    const CNearestColor nearest(colors);
    const uint8_t* pixel = image.Pixels().data();
    for (uint8_t& index : result.Pixels()) {
        index = nearest.IndexOf({pixel[0], pixel[1], pixel[2]});
        pixel += 3;
    }
    return result;
}

} // namespace DOCDRV
