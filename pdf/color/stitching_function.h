#pragma once

#include "pdf/color/function.h"

#include <vector>

namespace Corvane {

// Divides its Domain among other functions of one input, which belong to the document.
class CStitchingFunction : public IPDFFunction
{
public:
    std::vector<IPDFFunction*> Functions;
    std::vector<float> Bounds;     // where one function follows the other
    std::vector<TInterval> Encode; // what each function gets for the ends of its part

    void ForEachChild(const Visitor& visit) const override;
    void Write(CPDFWriter& writer) override;

protected:
    TEvaluator MakeEvaluator(size_t inputs, size_t outputs, int levels) override;
};

} // namespace Corvane
