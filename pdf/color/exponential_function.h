#pragma once

#include "pdf/color/function.h"

#include <cstddef>
#include <cstdint>
#include <vector>

namespace Corvane {

// Runs from one colour to another: C0 + x^N * (C1 - C0).
class CExponentialFunction : public IPDFFunction
{
public:
    std::vector<float> C0;
    std::vector<float> C1;
    float N = 0;

    CExponentialFunction() = default;
    // Between two packed colours of 1, 3 or 4 components, for inputs from 0 to 1.
    CExponentialFunction(float exponent, uint32_t color1, uint32_t color2, size_t components);

    void Write(CPDFWriter& writer) override;

protected:
    TEvaluator MakeEvaluator(size_t inputs, size_t outputs, int levels) override;
};

} // namespace Corvane
