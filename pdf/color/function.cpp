/*
 * Prepares functions for a number of inputs and outputs, and evaluates them within their domain
 * and range. Prepare obtains the computation from the derived class and wraps it with the limits;
 * Evaluate runs it for spans of just those sizes.
 */
#include "pdf/color/function.h"

#include "core/errors/error.h"

#include <algorithm>
#include <array>
#include <utility>

namespace Corvane {

namespace {

using TCompute = std::function<void(std::span<const float> in, std::span<float> out)>;

TCompute Limited(TCompute compute, const std::vector<TInterval>& domain, const std::vector<TInterval>& range)
{
    // Domain and range are copied too, so changing them later doesn't affect a prepared function.
    // Outputs without an interval pass unchanged.
    return [compute = std::move(compute), domain, range](auto in, auto out) {
        std::array<float, IPDFFunction::kMaxValues> inside;
        for (size_t i = 0; i < in.size(); ++i) inside[i] = domain[i].Limit(in[i]);
        compute(std::span(inside).first(in.size()), out);
        for (size_t i = 0; i < std::min(out.size(), range.size()); ++i) out[i] = range[i].Limit(out[i]);
    };
}

} // namespace

void IPDFFunction::Prepare(size_t inputs, size_t outputs, int levels)
{
    const auto check = [](bool sound) {
        if (!sound) throw DOCDRV::CDrvException(DOCDRV::Error::ErrorReadingPDFFunction);
    };
    const bool isPrepared = m_evaluator.Compute && inputs == m_inputs && outputs == m_outputs;
    // A function already prepared for these counts is kept as it is, but asking for fewer levels
    // than it has fails.
    check(levels >= (isPrepared ? Levels() : 1));
    if (isPrepared) return;

    check(inputs > 0 && inputs <= kMaxValues && outputs > 0 && outputs <= kMaxValues);
    TEvaluator evaluator = MakeEvaluator(inputs, outputs, levels);
    check(Domain.size() >= inputs && (Range.empty() || Range.size() >= outputs));
    evaluator.Compute = Limited(std::move(evaluator.Compute), Domain, Range);

    // Stored after everything that can throw, so a failure leaves the former evaluator and its
    // counts in force.
    m_evaluator = std::move(evaluator);
    m_inputs = inputs;
    m_outputs = outputs;
}

void IPDFFunction::Evaluate(std::span<const float> in, std::span<float> out) const
{
    if (m_evaluator.Compute && in.size() == m_inputs && out.size() == m_outputs)
        m_evaluator.Compute(in, out);
    else
        std::ranges::fill(out, 0.0f);
}

} // namespace Corvane
