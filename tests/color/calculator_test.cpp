#include "core/errors/error.h"
#include "pdf/color/calculator.h"
#include "tests/texts.h"

#include <gtest/gtest.h>
#include <string>
#include <string_view>
#include <vector>

using namespace Corvane;
using namespace DOCDRV;

namespace {

Calculator::CStack RunText(std::string_view text)
{
    const auto program = Calculator::Parse({reinterpret_cast<const uint8_t*>(text.data()), text.size()});
    Calculator::CStack stack;
    stack.IsStrict = true;
    Calculator::Run(program, stack);
    return stack;
}

int32_t FaultOf(std::string_view text)
{
    try {
        return RunText(text).Fault();
    } catch (const CDrvException& e) {
        return e.Code();
    }
}

std::string Nested(int levels)
{
    return "{" + Repeat(levels, "true {") + Repeat(levels, "} if ") + "}";
}

} // namespace

TEST(Calculator, RunsPrograms)
{
    const struct {
        std::string_view program;
        std::vector<float> stack;
    } cases[] = {
        {"{ 1 2 add true }", {3, 1}},
        {"2 3 mul % without braces\n 1 sub", {5}},
        {"{ { 1 nonsense } 2 } 3", {2}},
        {"{ 5 dup 3 gt { pop 1 } { 2 mul } ifelse", {1}},
        {"{ false { 1 } if true { 2 true { 3 } if } if }", {2, 3}},
        {"{ 7 -2 idiv 7 0 idiv -7 2 mod 7 0 mod }", {-3, 0, -1, 0}},
        {"{ -2147483648 -1 idiv -2147483648 -1 mod }", {0, 0}},
        {"{ 1 3 bitshift 8 -2 bitshift 1 32 bitshift 1 -2147483648 bitshift }", {8, 2, 0, 0}},
        {"{ -2.5 round 2.5 round -2.5 truncate -2.5 floor -2.5 ceiling 2.5 cvi }", {-3, 3, -2, -3, -2, 2}},
        {"{ 0 1 atan -1 0 atan }", {0, 270}},
        {"{ 1 2 3 3 1 roll 2 -1 roll }", {3, 2, 1}},
        {"{ 1 2 3 3 2147483647 roll }", {3, 1, 2}},
        {"{ 1 2 3 3 -2147483648 roll }", {3, 1, 2}},
        {"{ 1 2 0 5 roll }", {1, 2}},
        {"{ 1 2 2 copy 3 index }", {1, 2, 1, 2, 1}},
        // The opposite of a truth value is the other one, that of a number has all other bits.
        {"{ 1 2 eq not { 5 } if 1 1 eq not { 6 } if }", {5}},
        {"{ 1 not 1 1 eq 2 2 eq and not 1 1 eq 1 and not }", {-2, 0, -2}},
    };
    for (const auto& [program, expected] : cases) {
        const auto stack = RunText(program);
        EXPECT_EQ(stack.Fault(), 0) << program;
        std::vector<float> values;
        for (const auto& value : stack.Values()) values.push_back(value.Number);
        EXPECT_EQ(values, expected) << program;
    }
}

TEST(Calculator, RefusesUnsoundPrograms)
{
    const struct {
        std::string program;
        int32_t fault;
    } cases[] = {
        {"{ 1 nonsense }", Error::InvalidCalculatorFunction},
        {"{ 1 (text) }", Error::InvalidCalculatorFunction},
        {"{ if }", Error::StackUnderflow},
        {"{ 1 {2} ifelse }", Error::StackUnderflow},
        {"{ 1 add }", Error::StackUnderflow},
        {"{ exch }", Error::StackUnderflow},
        {"{ 1 2 3 copy }", Error::StackUnderflow},
        {"{ 1 2 2 index }", Error::StackUnderflow},
        {"{ 1 2 -1 index }", Error::InvalidCalculatorFunction},
        {"{ 1 2 3 0 roll }", Error::InvalidCalculatorFunction},
        {"{ 1 -1 copy }", Error::InvalidCalculatorFunction},
        {"{ 1 0 div -1 sqrt }", 0}, // sound wherever else the function is asked
        {Repeat(100, "1 "), 0},
        {Repeat(101, "1 "), Error::StackOverflow},
        {Repeat(60, "1 ") + "60 copy", Error::StackOverflow},
        {Repeat(100, "1 ") + "dup", Error::StackOverflow},
        {"{" + Repeat(19, "{1}"), 0},
        {"{" + Repeat(20, "{1}"), Error::StackOverflow},
        {Nested(254), 0},
        {Nested(255), Error::StackOverflow},
        {Repeat(1'000'000, "{"), Error::InvalidCalculatorFunction},
    };
    for (const auto& [program, fault] : cases) EXPECT_EQ(FaultOf(program), fault) << program.substr(0, 80);
}
