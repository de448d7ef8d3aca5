/*
 * Implements the operators that a calculator program can name and looks them up by that name. Each
 * is a function that works on the stack alone. The templates wrap computations on numbers or bits,
 * while the other functions rearrange values or treat cases of their own. Missing operands are
 * popped as zeros, and the stack records the fault at which Run stops.
 */
#include "pdf/color/calculator_operators.h"

#include "core/base/saturate.h"
#include "core/syntax/keyword_table.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <numbers>

namespace Corvane::Calculator {

namespace {

// Angles are in degrees on the stack, but in radians for the standard functions.
constexpr double kDegree = std::numbers::pi / 180;
constexpr TValue kTrue{1, true};
constexpr TValue kFalse{0, true};

// The stack holds floats only, so integer operators convert here. A plain cast would be undefined
// for values out of range.
int32_t Integer(double number)
{
    return DOCDRV::Saturate<int32_t>(number);
}

// Makes a number of the topmost one.
template <double (*Compute)(double)>
void Unary(CStack& stack)
{
    stack.Push(static_cast<float>(Compute(stack.Pop().Number)));
}

// Makes a number of the two topmost ones.
template <double (*Compute)(double, double)>
void Binary(CStack& stack)
{
    // The operand written last lies on top: "7 2 sub" pops 2, then 7, and gives 5.
    const float second = stack.Pop().Number;
    const float first = stack.Pop().Number;
    stack.Push(static_cast<float>(Compute(first, second)));
}

// The result is marked as a truth value, so that a "not" behind it negates it logically: "3 5 lt
// not" gives false.
template <class Compare>
void Comparison(CStack& stack)
{
    const float second = stack.Pop().Number;
    const float first = stack.Pop().Number;
    stack.Push(Compare()(first, second) ? kTrue : kFalse);
}

// Two truth values make another one, everything else a number.
template <class Combine>
void Bitwise(CStack& stack)
{
    const TValue second = stack.Pop();
    const TValue first = stack.Pop();
    const int32_t bits = Combine()(Integer(first.Number), Integer(second.Number));
    // With a number on either side the result is a number: "true 5 and" gives 1 and not true.
    stack.Push({static_cast<float>(bits), first.IsTruth && second.IsTruth});
}

// Truth values are negated, numbers have all their bits inverted: "true not" gives false, but "5
// not" gives -6.
void Not(CStack& stack)
{
    const TValue value = stack.Pop();
    if (value.IsTruth)
        stack.Push(value.Number == 0 ? kTrue : kFalse);
    else
        stack.Push(static_cast<float>(~Integer(value.Number)));
}

void Div(CStack& stack)
{
    const float divisor = stack.Pop().Number;
    const float dividend = stack.Pop().Number;
    stack.Push(dividend / divisor);
}

void Sqrt(CStack& stack)
{
    stack.Push(std::sqrt(stack.Pop().Number));
}

double Idiv(double dividend, double divisor)
{
    return DOCDRV::Quotient(Integer(dividend), Integer(divisor));
}

double Mod(double dividend, double divisor)
{
    const int32_t by = Integer(divisor);
    // A remainder by 0 is undefined, and so is the least integer by -1, whose quotient overflows.
    // By -1 the remainder is 0 anyway. Otherwise it has the sign of the dividend: -7 by 3 gives
    // -1.
    return by == 0 || by == -1 ? 0 : Integer(dividend) % by;
}

// Shifts to the left, or to the right by a negative count. Zeros come in from both sides.
double Bitshift(double number, double count)
{
    // Unsigned, so that a right shift brings in zeros for negative numbers too: -1 shifted by -28
    // gives 15.
    const auto bits = static_cast<uint32_t>(Integer(number));
    const int32_t shift = Integer(count);
    // Shifting 32 bits by 32 or more is undefined in C++.
    if (shift <= -32 || shift >= 32) return 0;
    return static_cast<int32_t>(shift >= 0 ? bits << shift : bits >> -shift);
}

double Atan(double numerator, double denominator)
{
    const double angle = std::atan2(numerator, denominator) / kDegree;
    // atan2 answers from -180 to 180 degrees, while the operator counts from 0 to 360: "-1 0 atan"
    // turns -90 into 270.
    return angle < 0 ? angle + 360 : angle;
}

void Copy(CStack& stack)
{
    const int32_t count = Integer(stack.Pop().Number);
    if (count < 0) return stack.FailIfStrict();
    // The copies land behind the span, so it can be read while they're pushed: "1 2 2 copy" leaves
    // 1 2 1 2. With too few values the span is empty and the fault is set.
    for (const TValue value : stack.Top(static_cast<size_t>(count))) stack.Push(value);
}

void Dup(CStack& stack)
{
    for (const TValue value : stack.Top(1)) stack.Push(value);
}

void Exch(CStack& stack)
{
    const TValue second = stack.Pop();
    const TValue first = stack.Pop();
    stack.Push(second);
    stack.Push(first);
}

void Index(CStack& stack)
{
    const int32_t below = Integer(stack.Pop().Number);
    if (below < 0) return stack.Fail(DOCDRV::Error::InvalidCalculatorFunction);
    // Counts from the top, which is 0: for "5 6 7 1 index" the two topmost values are 6 and 7, and
    // the front one, 6, is pushed.
    const auto values = stack.Top(size_t{1} + below);
    if (!values.empty()) stack.Push(values.front());
}

// Moves values of a group from its top to its bottom, or the other way round for a negative count.
void Roll(CStack& stack)
{
    const int32_t count = Integer(stack.Pop().Number);
    const int32_t size = Integer(stack.Pop().Number);
    // Checked here, as Top would report an underflow instead.
    if (size < 0 || static_cast<size_t>(size) > stack.Values().size())
        return stack.Fail(DOCDRV::Error::InvalidCalculatorFunction);
    // The remainder below would divide by zero.
    if (size == 0) return;
    const auto group = stack.Top(static_cast<size_t>(size));
    // Brings the count into the range from 0 to size - 1. For the group 1 2 3, a count of 1 gives
    // 3 1 2, while -1 becomes 2 and gives 2 3 1.
    std::ranges::rotate(group, group.end() - (count % size + size) % size);
}

constexpr auto kOperators = DOCDRV::MakeKeywordTable<TOperator>({
    {"abs", Unary<std::fabs>},
    {"add", Binary<[](double a, double b) { return a + b; }>},
    {"and", Bitwise<std::bit_and<>>},
    {"atan", Binary<Atan>},
    {"bitshift", Binary<Bitshift>},
    {"ceiling", Unary<std::ceil>},
    {"copy", Copy},
    {"cos", Unary<[](double angle) { return std::cos(angle * kDegree); }>},
    {"cvi", Unary<[](double number) { return static_cast<double>(Integer(number)); }>},
    {"cvr", [](CStack&) {}}, // every number is real
    {"div", Div},
    {"dup", Dup},
    {"eq", Comparison<std::equal_to<>>},
    {"exch", Exch},
    {"exp", Binary<std::pow>},
    {"false", [](CStack& stack) { stack.Push(kFalse); }},
    {"floor", Unary<std::floor>},
    {"ge", Comparison<std::greater_equal<>>},
    {"gt", Comparison<std::greater<>>},
    {"idiv", Binary<Idiv>},
    {"index", Index},
    {"le", Comparison<std::less_equal<>>},
    {"ln", Unary<std::log>},
    {"log", Unary<std::log10>},
    {"lt", Comparison<std::less<>>},
    {"mod", Binary<Mod>},
    {"mul", Binary<[](double a, double b) { return a * b; }>},
    {"ne", Comparison<std::not_equal_to<>>},
    {"neg", Unary<[](double number) { return -number; }>},
    {"not", Not},
    {"or", Bitwise<std::bit_or<>>},
    {"pop", [](CStack& stack) { stack.Pop(); }},
    {"roll", Roll},
    {"round", Unary<std::round>}, // halves go away from zero
    {"sin", Unary<[](double angle) { return std::sin(angle * kDegree); }>},
    {"sqrt", Sqrt},
    {"sub", Binary<[](double a, double b) { return a - b; }>},
    {"true", [](CStack& stack) { stack.Push(kTrue); }},
    {"truncate", Unary<std::trunc>},
    {"xor", Bitwise<std::bit_xor<>>},
});

} // namespace

// Answers nothing for an unknown name, which the parser reports as an invalid function.
std::optional<TOperator> FindOperator(std::string_view name)
{
    return kOperators.Find(name);
}

} // namespace Corvane::Calculator
