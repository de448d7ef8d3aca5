#include "pdf/color/postscript_function.h"

#include "core/base/saturate.h"
#include "core/errors/error.h"
#include "core/syntax/scanner.h"
#include "pdf/color/calculator.h"
#include "pdf/color/tint_samples.h"
#include "pdf/writer/write_array.h"
#include "pdf/writer/writer.h"

#include <algorithm>
#include <utility>

namespace Corvane {

namespace {

// The library reads a program without the braces around it, but viewers don't.
DOCDRV::Bytes WithBraces(std::string_view program)
{
    DOCDRV::Bytes text(program.begin(), program.end());
    const auto nextWord = [](DOCDRV::Scanner& in) {
        in.SkipSpacesAndComments();
        return in.ReadToken();
    };
    if (DOCDRV::Scanner in(text); nextWord(in) != "{") text.insert(text.begin(), '{');

    size_t open = 0;
    DOCDRV::Scanner in(text);
    do {
        const std::string_view word = nextWord(in);
        if (word == "{") ++open;
        if (word == "}") --open;
    } while (open > 0 && !in.AtEnd());
    if (open > 0) text.push_back('\n'); // ends a comment
    text.insert(text.end(), open, '}');
    return text;
}

// In steps. Two operators may move a whole stack, unless a number in front of them says how little.
size_t WorkOf(const Calculator::TProgram& program)
{
    constexpr size_t kNumbersOfStep = 8;
    const auto roll = Calculator::FindOperator("roll"), copy = Calculator::FindOperator("copy");
    size_t moved = 0;
    for (size_t i = 0; i < program.size(); ++i) {
        const auto* const operation = std::get_if<Calculator::TOperator>(&program[i]);
        if (!operation || (*operation != roll && *operation != copy)) continue;
        const size_t back = *operation == roll ? 2 : 1;
        const auto* const count = i >= back ? std::get_if<float>(&program[i - back]) : nullptr;
        moved += std::min(count ? DOCDRV::Saturate<size_t>(*count) : SIZE_MAX, Calculator::CStack::kSize);
    }
    return program.size() + moved / kNumbersOfStep;
}

} // namespace

CPostScriptFunction::CPostScriptFunction(std::string_view program, size_t colorants, size_t components, bool isLab)
    : Program(WithBraces(program))
{
    Domain.assign(colorants, {0, 1});
    Range = TintRange(components, isLab);
}

IPDFFunction::TEvaluator CPostScriptFunction::MakeEvaluator(size_t inputs, size_t outputs, int)
{
    if (Domain.size() != inputs || Range.size() != outputs)
        throw DOCDRV::CDrvException(DOCDRV::Error::InvalidCalculatorFunction);
    auto program = Calculator::Parse(Program.Decoded());

    // A program that can't deal with inputs of 0 isn't used at all.
    Calculator::CStack trial;
    trial.IsStrict = true;
    for (size_t i = 0; i < inputs; ++i) trial.Push(0);
    Calculator::Run(program, trial);
    if (trial.Fault() != 0) throw DOCDRV::CDrvException(trial.Fault());
    if (trial.Values().size() < outputs) throw DOCDRV::CDrvException(DOCDRV::Error::InvalidCalculatorFunction);

    const size_t work = WorkOf(program);
    return {.Compute =
                [program = std::move(program)](auto in, auto out) {
                    Calculator::CStack stack;
                    for (const float number : in) stack.Push(number);
                    Calculator::Run(program, stack);
                    // The outputs lie on what the program forgot to remove. Those that a fault prevented are 0.
                    const auto results = stack.Values().last(std::min(out.size(), stack.Values().size()));
                    std::ranges::fill(out, 0.0f);
                    std::ranges::transform(results, out.begin(), &Calculator::TValue::Number);
                },
            .Work = work};
}

void CPostScriptFunction::Write(CPDFWriter& writer)
{
    DOCDRV::CStream& out = writer.Out();
    writer.BeginDictionary(*this);
    out.Write("/FunctionType 4");
    WriteArray(out, "/Domain", Domain);
    WriteArray(out, "/Range", Range);
    writer.EndStream(*this, Program);
}

} // namespace Corvane
