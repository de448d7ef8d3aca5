#pragma once

#include "pdf/color/calculator_operators.h"

#include <cstdint>
#include <span>
#include <variant>
#include <vector>

// The PostScript calculator language of PDF functions.
namespace Corvane::Calculator {

// Runs one of two blocks. The steps of both follow it in this order.
struct TChoice {
    uint32_t TrueSteps = 0;
    uint32_t FalseSteps = 0;
};

// A number is pushed.
using TStep = std::variant<float, TOperator, TChoice>;
using TProgram = std::vector<TStep>;

TProgram Parse(std::span<const uint8_t> text);

// Runs until the end or the first fault.
void Run(std::span<const TStep> program, CStack& stack);

} // namespace Corvane::Calculator
