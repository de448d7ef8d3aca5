#pragma once

#include "core/objects/base_object.h"
#include "pdf/ground/interval.h"

#include <cstddef>
#include <functional>
#include <span>
#include <vector>

struct IFunction {};

namespace Corvane {

// A PDF function: it maps numbers to numbers, as the tint of a spot colour to the process colour that stands
// for it.
//
// Whoever makes one fills the entries of its dictionary. Whoever uses it first prepares it for the counts of
// inputs and outputs that are needed; from then on the entries only serve for writing.
class IPDFFunction : public DOCDRV::CBaseObject, public IFunction
{
public:
    static constexpr size_t kMaxValues = 32; // a colour has no more components
    static constexpr int kMaxLevels = 32;

    std::vector<TInterval> Domain; // of each input
    std::vector<TInterval> Range;  // of each output, or empty

    IPDFFunction() { SetUsed(); } // who refers to a function needs it

    // Throws when the function can't serve so many inputs and outputs, and then stays as it was. In a damaged file,
    // functions contain each other or even themselves, so the levels have a limit.
    void Prepare(size_t inputs, size_t outputs, int levels = kMaxLevels);
    // How many functions lie inside each other, this one included.
    int Levels() const { return m_evaluator.Levels; }
    // What evaluating it takes, in operators of a calculator.
    size_t Work() const { return m_evaluator.Work; }

    // All outputs are 0 unless the function is prepared for these counts.
    void Evaluate(std::span<const float> in, std::span<float> out) const;

protected:
    struct TEvaluator {
        std::function<void(std::span<const float> in, std::span<float> out)> Compute;
        int Levels = 1;
        size_t Work = 1;
    };

    // Checks the entries and turns them into what computes the outputs from inputs within the Domain, before the
    // outputs are limited to the Range. A function that contains others prepares them with one level less than it was
    // given.
    virtual TEvaluator MakeEvaluator(size_t inputs, size_t outputs, int levels) = 0;

private:
    TEvaluator m_evaluator;
    size_t m_inputs = 0;
    size_t m_outputs = 0;
};

} // namespace Corvane
