/*
 * Interpolates between two sets of values along a power of a single input. The values are given
 * directly or unpacked from two colours, and MakeEvaluator turns them into the computation that
 * the base class runs after limiting the input to the domain.
 */
#include "pdf/color/exponential_function.h"

#include "core/errors/error.h"
#include "pdf/color/unpack_color.h"
#include "pdf/writer/write_array.h"
#include "pdf/writer/writer.h"

#include <cmath>

namespace Corvane {

namespace {

std::vector<float> ColorValues(uint32_t color, size_t components)
{
    std::vector<float> values;
    for (const uint8_t byte : UnpackColor(color, components)) values.push_back(byte / 255.0f);
    return values;
}

} // namespace

CExponentialFunction::CExponentialFunction(float exponent, uint32_t color1, uint32_t color2, size_t components)
    : C0(ColorValues(color1, components)), C1(ColorValues(color2, components)), N(exponent)
{
    // Preparing fails without an interval for the input. The range may stay empty, which leaves
    // the results unlimited.
    Domain = {{0, 1}};
}

IPDFFunction::TEvaluator CExponentialFunction::MakeEvaluator(size_t inputs, size_t outputs, int)
{
    // What is absent stands for the way from 0 to 1.
    const auto from = C0.empty() ? std::vector{0.0f} : C0;
    const auto to = C1.empty() ? std::vector{1.0f} : C1;
    // Longer lists are accepted and their surplus ignored. An absent one counts as a single value,
    // so it serves just one output.
    if (inputs != 1 || from.size() < outputs || to.size() < outputs)
        throw DOCDRV::CDrvException(DOCDRV::Error::ErrorReadingPDFFunction);

    // The values are captured as copies, so later changes to C0, C1 or N don't reach an evaluator
    // already made. With N 2, C0 0.2 and C1 1, input 0.5 gives 0.2 + 0.25 * 0.8 = 0.4.
    return {[from, to, exponent = N](auto in, auto out) {
        const float part = exponent == 1 ? in[0] : static_cast<float>(std::pow(static_cast<double>(in[0]), exponent));
        for (size_t i = 0; i < out.size(); ++i) out[i] = from[i] + part * (to[i] - from[i]);
    }};
}

void CExponentialFunction::Write(CPDFWriter& writer)
{
    DOCDRV::CStream& out = writer.Out();
    writer.BeginDictionary(*this);
    out.Printf("/FunctionType 2/N %f", N);
    WriteArray(out, "/Domain", Domain);
    WriteArray(out, "/Range", Range);
    WriteArray(out, "/C0", C0);
    WriteArray(out, "/C1", C1);
    writer.EndDictionary(*this);
}

} // namespace Corvane
