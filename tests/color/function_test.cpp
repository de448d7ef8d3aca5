#include "core/errors/error.h"
#include "pdf/color/exponential_function.h"
#include "pdf/color/postscript_function.h"
#include "pdf/color/sampled_function.h"
#include "pdf/color/stitching_function.h"
#include "tests/error_of.h"

#include <gtest/gtest.h>
#include <initializer_list>
#include <memory>
#include <vector>

using namespace Corvane;
using namespace DOCDRV;

namespace {

std::vector<float> Evaluate(const IPDFFunction& function, std::initializer_list<float> in, size_t outputs)
{
    std::vector<float> out(outputs, -1);
    function.Evaluate(std::vector(in), out);
    return out;
}

int32_t PrepareCode(IPDFFunction& function, size_t inputs, size_t outputs)
{
    return ErrorOf([&] { function.Prepare(inputs, outputs); });
}

// From 0 to 1 in a straight line.
struct TLine : CExponentialFunction {
    TLine()
    {
        Domain = {{0, 1}};
        N = 1;
    }
};

// Two inputs choose between the samples 0, 51, 102 and 255.
struct TSquare : CSampledFunction {
    TSquare()
    {
        Domain = {{0, 1}, {0, 1}};
        Range = {{0, 1}};
        Size = {2, 2};
        BitsPerSample = 8;
        Samples = CComprStream(Bytes{0, 51, 102, 255});
    }
};

template <class Function>
struct TDamage {
    const char* What;
    void (*Apply)(Function& function);
};

} // namespace

TEST(Functions, ServeOnlyTheCountsTheyArePreparedFor)
{
    TSquare sampled;
    EXPECT_EQ(Evaluate(sampled, {1, 1}, 1), std::vector{0.0f});
    EXPECT_EQ(PrepareCode(sampled, 2, 1), 0);
    EXPECT_EQ(PrepareCode(sampled, 2, 3), Error::ErrorReadingPDFFunction);
    EXPECT_EQ(PrepareCode(sampled, 1, 1), Error::ErrorReadingPDFFunction);
    EXPECT_EQ(Evaluate(sampled, {1, 1}, 1), std::vector{1.0f});
    EXPECT_EQ(Evaluate(sampled, {1, 1}, 3), std::vector(3, 0.0f));
    EXPECT_EQ(Evaluate(sampled, {1}, 1), std::vector{0.0f});
}

TEST(Functions, StayUnpreparedAfterAFailure)
{
    TSquare sampled;
    sampled.Samples = CComprStream(Bytes{1, 2, 3}, {{TFilterKind::DCT}});
    EXPECT_NE(PrepareCode(sampled, 2, 1), 0);
    EXPECT_NE(PrepareCode(sampled, 2, 1), 0);
    EXPECT_EQ(Evaluate(sampled, {1, 1}, 1), std::vector{0.0f});

    CPostScriptFunction calculator;
    calculator.Domain = {{0, 1}};
    calculator.Range = {{0, 1}};
    calculator.Program = CComprStream(Bytes{'p', 'o', 'p'});
    EXPECT_EQ(PrepareCode(calculator, 1, 1), Error::InvalidCalculatorFunction);
    EXPECT_EQ(PrepareCode(calculator, 1, 1), Error::InvalidCalculatorFunction);
    EXPECT_EQ(Evaluate(calculator, {1}, 1), std::vector{0.0f});
}

TEST(Functions, LimitTheirInputsToTheDomain)
{
    TLine line;
    line.Domain = {{-10, 10}};
    line.Prepare(1, 1);
    EXPECT_EQ(Evaluate(line, {-99}, 1)[0], -10);
    EXPECT_EQ(Evaluate(line, {99}, 1)[0], 10);
}

TEST(ExponentialFunction, RunsFrom0To1WithoutColors)
{
    TLine line;
    EXPECT_EQ(PrepareCode(line, 1, 2), Error::ErrorReadingPDFFunction);
    line.Prepare(1, 1);
    EXPECT_EQ(Evaluate(line, {0.2f}, 1), std::vector{0.2f});
}

TEST(StitchingFunction, GivesABoundToThePartAboveIt)
{
    TLine line;
    CStitchingFunction stitching;
    stitching.Domain = {{0, 1}};
    stitching.Functions = {&line, &line};
    stitching.Bounds = {0.5f, 0.6f, 0.7f}; // more than there are places between two functions
    stitching.Encode = {{0, 0}, {0.4f, 1}};
    stitching.Prepare(1, 1);
    EXPECT_EQ(Evaluate(stitching, {0.499f}, 1)[0], 0);
    EXPECT_EQ(Evaluate(stitching, {0.5f}, 1)[0], 0.4f);
    EXPECT_EQ(Evaluate(stitching, {1}, 1)[0], 1);
}

TEST(StitchingFunction, RefusesDamagedEntries)
{
    constexpr TDamage<CStitchingFunction> kDamages[] = {
        {"no Domain", [](CStitchingFunction& function) { function.Domain.clear(); }},
        {"no function", [](CStitchingFunction& function) { function.Functions.clear(); }},
        {"a missing function", [](CStitchingFunction& function) { function.Functions.push_back(nullptr); }},
        {"a short Encode", [](CStitchingFunction& function) { function.Encode.pop_back(); }},
        {"itself", [](CStitchingFunction& function) { function.Functions[1] = &function; }},
    };
    for (const auto& damage : kDamages) {
        TLine line;
        CStitchingFunction stitching;
        stitching.Domain = {{0, 1}};
        stitching.Functions = {&line, &line};
        stitching.Bounds = {0.5f};
        stitching.Encode = {{0, 1}, {0, 1}};
        damage.Apply(stitching);
        EXPECT_EQ(PrepareCode(stitching, 1, 1), Error::ErrorReadingPDFFunction) << damage.What;
        EXPECT_EQ(Evaluate(stitching, {1}, 1), std::vector{0.0f}) << damage.What;
    }
}

// Whether the innermost function is prepared first or last, their nesting has the same limit.
TEST(StitchingFunction, LimitsNesting)
{
    for (const bool innermostFirst : {false, true}) {
        TLine line;
        std::vector<std::unique_ptr<CStitchingFunction>> chain;
        IPDFFunction* inner = &line;
        for (int i = 0; i < 1000; ++i) {
            chain.push_back(std::make_unique<CStitchingFunction>());
            chain.back()->Domain = {{0, 1}};
            chain.back()->Encode = {{0, 1}};
            chain.back()->Functions = {inner};
            if (innermostFirst) PrepareCode(*chain.back(), 1, 1);
            inner = chain.back().get();
        }
        EXPECT_EQ(PrepareCode(*inner, 1, 1), Error::ErrorReadingPDFFunction);
    }
}

TEST(SampledFunction, TakesMissingDataAs0)
{
    TSquare sampled;
    sampled.BitsPerSample = 16;
    sampled.Samples = CComprStream(Bytes{0x80, 0x00, 0x40});
    sampled.Prepare(2, 1);
    EXPECT_FLOAT_EQ(Evaluate(sampled, {0, 0}, 1)[0], 0x8000 / 65535.0f);
    EXPECT_FLOAT_EQ(Evaluate(sampled, {1, 0}, 1)[0], 0x4000 / 65535.0f);
    EXPECT_EQ(Evaluate(sampled, {0, 1}, 1)[0], 0);
    EXPECT_EQ(Evaluate(sampled, {1, 1}, 1)[0], 0);
}

TEST(SampledFunction, RefusesDamagedEntries)
{
    constexpr TDamage<TSquare> kDamages[] = {
        {"a short Domain", [](TSquare& function) { function.Domain.pop_back(); }},
        {"no Range", [](TSquare& function) { function.Range.clear(); }},
        {"a short Encode",
         [](TSquare& function) {
             function.Encode = {{0, 1}};
         }},
        {"a Size of 0",
         [](TSquare& function) {
             function.Size = {2, 0};
         }},
        {"a negative Size",
         [](TSquare& function) {
             function.Size = {-2, -2};
         }},
        {"more samples than memory holds", [](TSquare& function) { function.Size.assign(2, 0x7FFFFFFF); }},
        {"odd samples", [](TSquare& function) { function.BitsPerSample = 33; }},
    };
    for (const auto& damage : kDamages) {
        TSquare sampled;
        damage.Apply(sampled);
        EXPECT_EQ(PrepareCode(sampled, 2, 1), Error::ErrorReadingPDFFunction) << damage.What;
    }

    // Each further input doubles the work of every evaluation.
    TSquare wide;
    wide.Domain.assign(20, {0, 1});
    wide.Size.assign(20, 2);
    EXPECT_EQ(PrepareCode(wide, 20, 1), Error::ErrorReadingPDFFunction);
    wide.Size.assign(20, 1);
    EXPECT_EQ(PrepareCode(wide, 20, 1), 0);
}

TEST(SampledFunction, MakesTints)
{
    const struct {
        uint32_t color;
        size_t components;
        bool isLab;
        Bytes none, half, full;
    } cases[] = {
        {0x00000000, 1, false, {255}, {127}, {0}},
        {0x000000FF, 3, false, {255, 255, 255}, {255, 127, 127}, {255, 0, 0}},
        {0xFF008000, 4, false, {0, 0, 0, 0}, {128, 0, 65, 0}, {255, 0, 128, 0}},
        // L 60, a 20, b -30, as near as the way through 8-bit RGB comes.
        {0x00E2143C, 3, true, {255, 128, 128}, {203, 137, 113}, {152, 148, 97}},
    };
    for (const auto& c : cases) {
        CSampledFunction tints(c.color, c.components, c.isLab);
        const auto samples = tints.Samples.Decode();
        ASSERT_EQ(samples.size(), 256 * c.components);
        const auto step = [&](size_t i) {
            return Bytes(samples.begin() + i * c.components, samples.begin() + (i + 1) * c.components);
        };
        EXPECT_EQ(step(0), c.none);
        EXPECT_EQ(step(128), c.half);
        EXPECT_EQ(step(255), c.full);
    }
}
