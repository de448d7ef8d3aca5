#pragma once

#include "pdf/color/calculator_stack.h"

#include <optional>
#include <string_view>

namespace Corvane::Calculator {

using TOperator = void (*)(CStack& stack);

// Knows all operators but "if" and "ifelse".
std::optional<TOperator> FindOperator(std::string_view name);

} // namespace Corvane::Calculator
