#include "pdf/color/function.h"

#include "core/base/saturate.h"
#include "core/errors/error.h"

#include <algorithm>
#include <utility>

namespace Corvane {

namespace {

using TCompute = std::function<void(std::span<const float> in, std::span<float> out)>;

TCompute Limited(TCompute compute, const std::vector<TInterval>& range)
{
    return [compute = std::move(compute), range](auto in, auto out) {
        compute(in, out);
        for (size_t i = 0; i < out.size(); ++i) out[i] = range[i].Limit(out[i]);
    };
}

// Shadings and tints ask again and again, and a colour has no more than 256 steps that can be seen.
TCompute Tabulated(const TCompute& compute, TInterval domain, size_t outputs)
{
    constexpr int kRows = 256;
    const float length = domain.Length();
    std::vector<float> table(kRows * outputs);
    for (int row = 0; row < kRows; ++row) {
        const float in = domain.Min + length * (static_cast<float>(row) / (kRows - 1));
        compute({&in, 1}, std::span(table).subspan(row * outputs, outputs));
    }
    return [table = std::move(table), domain, length](auto in, auto out) {
        const float part = length != 0 ? (in[0] - domain.Min) / length : 0;
        const int row = std::clamp(DOCDRV::Saturate<int>(part * (kRows - 1) + 0.5f), 0, kRows - 1);
        std::copy_n(table.begin() + row * static_cast<std::ptrdiff_t>(out.size()), out.size(), out.begin());
    };
}

} // namespace

void IPDFFunction::Prepare(size_t inputs, size_t outputs, int levels)
{
    const auto check = [](bool sound) {
        if (!sound) throw DOCDRV::CDrvException(DOCDRV::Error::ErrorReadingPDFFunction);
    };
    const bool isPrepared = m_evaluator.Compute && inputs == m_inputs && outputs == m_outputs;
    check(levels >= (isPrepared ? Levels() : 1));
    if (isPrepared) return;

    check(inputs > 0 && inputs <= kMaxValues && outputs > 0 && outputs <= kMaxValues);
    TEvaluator evaluator = MakeEvaluator(inputs, outputs, levels);
    check(Domain.size() >= inputs && (Range.empty() || Range.size() >= outputs));
    if (!Range.empty()) evaluator.Compute = Limited(std::move(evaluator.Compute), Range);
    if (inputs == 1 && UsesTable()) evaluator = {Tabulated(evaluator.Compute, Domain[0], outputs), evaluator.Levels};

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
