#include "pdf/rewriting/convert_shading.h"

#include "core/bytes/bit_reader.h"
#include "pdf/color/colors.h"
#include "pdf/color/sampled_function.h"
#include "pdf/paint/shading.h"

#include <array>
#include <memory>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

// So many keep the steps of a stitched function sharp.
constexpr int32_t kSamplesOfLine = 2048;
constexpr int32_t kSamplesOfSide = 256;
constexpr size_t kMeshCoordinates = 2;

void AppendPacked(Bytes& samples, uint32_t packed, ColorModel model)
{
    const size_t count = ComponentsOf(model);
    for (size_t i = 0; i < count; ++i)
        samples.push_back(static_cast<uint8_t>(packed >> 8 * (model == ColorModel::CMYK ? count - 1 - i : i)));
}

std::vector<TInterval> InputsOf(const CPDFShading& shading)
{
    if (IsMesh(shading.Type)) return {shading.MeshFormat.Decode[kMeshCoordinates]};
    std::vector<TInterval> inputs = shading.Domain;
    inputs.resize(shading.Type == TShadingType::Function ? 2 : 1, {0, 1});
    return inputs;
}

std::unique_ptr<CSampledFunction> Sample(const CShadingColors& colors, std::vector<TInterval> inputs, ColorModel target)
{
    const bool isPlane = inputs.size() == 2;
    const int32_t size = isPlane ? kSamplesOfSide : kSamplesOfLine;
    for (TInterval& input : inputs) {
        if (input.Min > input.Max) std::swap(input.Min, input.Max);
    }
    const auto at = [&](size_t input, int32_t i) {
        return inputs[input].Min + inputs[input].Length() * static_cast<float>(i) / static_cast<float>(size - 1);
    };
    Bytes samples;
    for (int32_t y = 0; y < (isPlane ? size : 1); ++y) {
        for (int32_t x = 0; x < size; ++x)
            AppendPacked(samples, isPlane ? colors.EvalColor2(at(0, x), at(1, y)) : colors.EvalColor1(at(0, x)),
                         target);
    }

    auto function = std::make_unique<CSampledFunction>();
    function->Samples = CComprStream(std::move(samples));
    function->BitsPerSample = 8;
    function->Size.assign(inputs.size(), size);
    function->Range.assign(ComponentsOf(target), {0, 1});
    function->Domain = std::move(inputs);
    return function;
}

// Copies the data of a mesh bit by bit, but for its colours, which get a byte for each component.
class CMeshRecoloring
{
public:
    CMeshRecoloring(std::span<const uint8_t> data, const TMeshFormat& format, const CColorConverter& converter)
        : m_in(data), m_format(format), m_converter(converter)
    {}

    Bytes Run(TShadingType type)
    {
        size_t complete = 0;
        while (CopyElement(type)) {
            m_in.AlignToByte();
            m_freeBits = 0;
            complete = m_out.size();
        }
        m_out.resize(complete);
        return std::move(m_out);
    }

private:
    // A vertex or a patch. False when the data ends before.
    bool CopyElement(TShadingType type)
    {
        const auto flag = Copy(type == TShadingType::LatticeTriangles ? 0 : m_format.BitsPerFlag);
        if (!flag) return false;
        size_t points = 1, colors = 1;
        if (type >= TShadingType::CoonsPatches) {
            const bool sharesEdge = (*flag & 3) != 0;
            points = (type == TShadingType::CoonsPatches ? 12 : 16) - (sharesEdge ? 4 : 0);
            colors = sharesEdge ? 2 : 4;
        }
        for (size_t i = 0; i < kMeshCoordinates * points; ++i) {
            if (!Copy(m_format.BitsPerCoordinate)) return false;
        }
        for (size_t i = 0; i < colors; ++i) {
            if (!ConvertColor()) return false;
        }
        return true;
    }

    bool ConvertColor()
    {
        std::array<float, IPDFFunction::kMaxValues> color{};
        const auto most = static_cast<float>((1 << m_format.BitsPerComponent) - 1);
        for (size_t i = 0; i < m_converter.Inputs(); ++i) {
            const auto number = m_in.ReadBits(m_format.BitsPerComponent);
            if (!number) return false;
            const TInterval range = m_format.Decode[kMeshCoordinates + i];
            color[i] = range.Min + range.Length() * static_cast<float>(*number) / most;
        }
        const auto converted = m_converter.Convert(color);
        for (size_t i = 0; i < m_converter.Outputs(); ++i) Put(converted[i], 8);
        return true;
    }

    std::optional<uint32_t> Copy(int bits)
    {
        const auto number = m_in.ReadBits(bits);
        if (number) Put(*number, bits);
        return number;
    }

    void Put(uint32_t number, int bits)
    {
        while (bits-- > 0) {
            if (m_freeBits == 0) {
                m_out.push_back(0);
                m_freeBits = 8;
            }
            m_out.back() |= static_cast<uint8_t>((number >> bits & 1) << --m_freeBits);
        }
    }

    TBitReader m_in;
    const TMeshFormat& m_format;
    const CColorConverter& m_converter;
    Bytes m_out;
    int m_freeBits = 0; // of its last byte
};

} // namespace

bool ConvertShading(CPDFCore& core, CPDFShading& shading, ColorModel target, TRenderingIntent intent)
{
    const CPDFShading::TPaint* const paint = shading.CheckShading(core.ErrorLog, target, intent);
    if (!paint) return false;
    auto& colors = core.In<CPDFColors>();
    const TConverterPtr converter = shading.ColorSpace->Converter(target, intent);

    if (shading.Functions.empty()) {
        TMeshFormat& format = shading.MeshFormat;
        const Bytes data = shading.Stream.Decoded();
        shading.Stream = CComprStream(CMeshRecoloring(data, format, *converter).Run(shading.Type));
        format.BitsPerComponent = 8;
        format.Decode.resize(kMeshCoordinates);
        format.Decode.resize(kMeshCoordinates + ComponentsOf(target), {0, 1});
    } else {
        shading.Functions = {&colors.Add(Sample(paint->Colors, InputsOf(shading), target))};
    }

    if (!shading.Background.empty()) {
        const auto background = converter->Convert(shading.Background);
        shading.Background.resize(ComponentsOf(target));
        for (size_t i = 0; i < shading.Background.size(); ++i) shading.Background[i] = background[i] / 255.0f;
    }
    shading.ColorSpace = &colors.Device(target);
    shading.DropAsRead();
    return true;
}

} // namespace Corvane
