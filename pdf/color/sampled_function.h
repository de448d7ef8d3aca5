#pragma once

#include "core/objects/compr_stream.h"
#include "pdf/color/function.h"

#include <cstddef>
#include <cstdint>
#include <vector>

namespace Corvane {

// Interpolates between samples on a grid with one dimension for each input.
class CSampledFunction : public IPDFFunction
{
public:
    DOCDRV::CComprStream Samples;
    std::vector<int32_t> Size; // of each dimension
    int32_t BitsPerSample = 0;
    int32_t Order = 1;             // 3 asks for splines, but lines are what a reader may draw instead
    std::vector<TInterval> Encode; // for each input, the grid positions of its Domain's ends
    std::vector<TInterval> Decode; // for each output, what the least and the greatest sample stand for

    CSampledFunction() = default;
    // The tint transform of a spot colour that has this packed colour in an alternate space of 1, 3 or 4 components.
    // The colour of a Lab space is L, a and b.
    CSampledFunction(uint32_t color, size_t components, bool isLab);

    void Write(CPDFWriter& writer) override;

protected:
    TEvaluator MakeEvaluator(size_t inputs, size_t outputs, int levels) override;
};

} // namespace Corvane
