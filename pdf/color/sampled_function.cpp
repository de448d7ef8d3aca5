#include "pdf/color/sampled_function.h"

#include "core/base/saturate.h"
#include "core/bytes/bit_reader.h"
#include "core/errors/error.h"
#include "pdf/color/tint_samples.h"
#include "pdf/writer/write_array.h"
#include "pdf/writer/writer.h"

#include <algorithm>
#include <array>
#include <utility>

namespace Corvane {

namespace {

// The most samples of one function, and the most that one evaluation reads.
constexpr uint64_t kMaxSamples = 1 << 24;
constexpr uint64_t kMaxReads = 1 << 16;

// How one input chooses its place in the grid.
struct TDimension {
    TInterval Domain;
    TInterval Encode;
    int32_t Size;
    size_t Stride; // from one sample to the next of this dimension
};

class CSampleGrid
{
public:
    CSampleGrid(std::vector<TDimension> dimensions, std::vector<TInterval> decode, std::vector<float> samples)
        : m_dimensions(std::move(dimensions)), m_decode(std::move(decode)), m_samples(std::move(samples))
    {}

    void operator()(std::span<const float> in, std::span<float> out) const;

private:
    struct TPlace {
        float Fraction; // of the way to the next sample
        size_t Stride;
    };

    void Interpolate(std::span<const TPlace> places, size_t index, std::span<float> out) const;

    std::vector<TDimension> m_dimensions;
    std::vector<TInterval> m_decode;
    std::vector<float> m_samples; // from 0 to 1; the zeros behind the end of the data are left out
};

void CSampleGrid::operator()(std::span<const float> in, std::span<float> out) const
{
    std::array<TPlace, IPDFFunction::kMaxValues> places;
    size_t index = 0;
    for (size_t i = 0; i < in.size(); ++i) {
        const auto& [domain, encode, size, stride] = m_dimensions[i];
        const float scale = domain.Length() != 0 ? encode.Length() / domain.Length() : 0;
        const float position = TInterval{0, size - 1.0f}.Limit((in[i] - domain.Min) * scale + encode.Min);
        const auto below = DOCDRV::Saturate<int32_t>(position);
        places[i] = {position - static_cast<float>(below), stride};
        index += stride * static_cast<size_t>(below);
    }
    Interpolate(std::span(places).first(in.size()), index, out);
    for (size_t i = 0; i < out.size(); ++i) out[i] = m_decode[i].Min + out[i] * m_decode[i].Length();
}

// Between the samples around a place, beginning with neighbours of the first dimension.
void CSampleGrid::Interpolate(std::span<const TPlace> places, size_t index, std::span<float> out) const
{
    const auto [fraction, stride] = places.back();
    const auto mix = [&](float first, float second) { return (1 - fraction) * first + fraction * second; };
    if (places.size() == 1) {
        const auto sample = [&](size_t at) { return at < m_samples.size() ? m_samples[at] : 0; };
        for (size_t i = 0; i < out.size(); ++i) out[i] = mix(sample(index + i), sample(index + stride + i));
        return;
    }
    const auto inner = places.first(places.size() - 1);
    Interpolate(inner, index, out);
    if (fraction == 0) return;

    std::array<float, IPDFFunction::kMaxValues> next;
    Interpolate(inner, index + stride, std::span(next).first(out.size()));
    for (size_t i = 0; i < out.size(); ++i) out[i] = mix(out[i], next[i]);
}

std::vector<float> ReadSamples(DOCDRV::Bytes data, int32_t bits, size_t count)
{
    data.insert(data.end(), sizeof(uint32_t), 0); // completes a sample in which the data ends
    DOCDRV::TBitReader in(data);
    const double unit = 1.0 / static_cast<double>((uint64_t{1} << bits) - 1);
    std::vector<float> samples;
    while (samples.size() < count) {
        const auto sample = in.ReadBits(bits);
        if (!sample) break;
        samples.push_back(static_cast<float>(*sample * unit));
    }
    return samples;
}

constexpr bool IsSampleSize(int32_t bits)
{
    constexpr int32_t kSizes[] = {1, 2, 4, 8, 12, 16, 24, 32};
    return std::ranges::find(kSizes, bits) != std::end(kSizes);
}

} // namespace

CSampledFunction::CSampledFunction(uint32_t color, size_t components, bool isLab)
    : Samples(TintSamples(color, components, isLab)), Size{256}, BitsPerSample(8)
{
    Domain = {{0, 1}};
    Range = TintRange(components, isLab);
}

IPDFFunction::TEvaluator CSampledFunction::MakeEvaluator(size_t inputs, size_t outputs, int)
{
    const auto check = [](bool sound) {
        if (!sound) throw DOCDRV::CDrvException(DOCDRV::Error::ErrorReadingPDFFunction);
    };
    check(IsSampleSize(BitsPerSample));
    check(Size.size() == inputs && Domain.size() >= inputs && (Encode.empty() || Encode.size() >= inputs));
    check(Range.size() == outputs && (Decode.empty() || Decode.size() >= outputs));

    std::vector<TDimension> dimensions;
    uint64_t samples = outputs;
    uint64_t reads = outputs;
    for (size_t i = 0; i < inputs; ++i) {
        const int32_t size = Size[i];
        check(size > 0);
        const TInterval whole{0, size - 1.0f};
        dimensions.push_back({Domain[i], Encode.empty() ? whole : Encode[i], size, static_cast<size_t>(samples)});
        samples *= static_cast<uint64_t>(size);
        if (size > 1) reads *= 2;
        check(samples <= kMaxSamples && reads <= kMaxReads);
    }
    return {.Compute = CSampleGrid(std::move(dimensions), Decode.empty() ? Range : Decode,
                                   ReadSamples(Samples.Decoded(), BitsPerSample, samples)),
            .Work = static_cast<size_t>(reads)};
}

void CSampledFunction::Write(CPDFWriter& writer)
{
    DOCDRV::CStream& out = writer.Out();
    writer.BeginDictionary(*this);
    out.Printf("/FunctionType 0/BitsPerSample %d", BitsPerSample);
    if (Order != 1) out.Printf("/Order %d", Order);
    WriteArray(out, "/Domain", Domain);
    WriteArray(out, "/Range", Range);
    WriteArray(out, "/Encode", Encode);
    WriteArray(out, "/Decode", Decode);
    WriteArray(out, "/Size", Size);
    writer.EndStream(*this, Samples);
}

} // namespace Corvane
