/*
 * Builds 600 random functions, paints each as a square of one page and compares the colours read
 * back from the drawn page with those that Evaluate computes. CRandom feeds the generators, one
 * for each kind of function, which return the function with the inputs to try. CPage writes the
 * functions and a colour space for each into a bare PDF, and Render reads one colour per square
 * from the output of pdftoppm. The order of cases and squares must stay the same, since they are
 * matched by index alone.
 */
#include "core/stream.h"
#include "pdf/colour/exponential_function.h"
#include "pdf/colour/postscript_function.h"
#include "pdf/colour/sampled_function.h"
#include "pdf/colour/stitching_function.h"
#include "tests/pdf/colour/writable.h"

#include <array>
#include <cstdio>
#include <gtest/gtest.h>
#include <initializer_list>
#include <memory>
#include <random>
#include <string>
#include <vector>

using namespace Corvane;

// Functions with random entries, samples and programs, compared with the colours that poppler's pdftoppm makes of
// them. Each one is the tint transform of a colour space, and paints a square of a page.
namespace {

// One engine with a fixed seed serves all generators, so a further draw anywhere changes every
// case after it. The remainder is used instead of a standard distribution, whose results may
// differ between libraries.
class CRandom
{
public:
    explicit CRandom(uint32_t seed) : m_engine(seed) {}

    // Both ends are included: Int(1, 4) adds a remainder of 0 to 3 to 1. An end below the start
    // isn't allowed, as to = from - 1 would divide by zero.
    int Int(int from, int to) { return from + static_cast<int>(m_engine() % static_cast<uint32_t>(to - from + 1)); }
    bool Chance(int percent) { return Int(1, 100) <= percent; }
    // In steps of a 255th, so that tables of functions with one input have the very value.
    float Part() { return static_cast<float>(Int(0, 255)) / 255; }

private:
    std::mt19937 m_engine;
};

// A stitching function points at the others in its case, so they're owned together. Moving a case
// moves only the owning pointers; the functions keep their addresses.
struct TCase {
    std::vector<std::unique_ptr<IPDFFunction>> Functions; // the last one is painted
    std::vector<float> Inputs;
};

constexpr size_t kOutputs = 3; // red, green and blue

std::unique_ptr<IPDFFunction> RandomExponential(CRandom& random)
{
    auto function = std::make_unique<TWritable<CExponentialFunction>>();
    function->Domain = {{0, 1}};
    // With an exponent from 1 to 2 and inputs from 0 to 1 each output lies between its C0 and C1,
    // hence within 0 to 1.
    function->N = 1 + random.Part();
    for (size_t i = 0; i < kOutputs; ++i) {
        function->C0.push_back(random.Part());
        function->C1.push_back(random.Part());
    }
    return function;
}

TCase RandomStitching(CRandom& random)
{
    TCase result;
    auto function = std::make_unique<TWritable<CStitchingFunction>>();
    function->Domain = {{0, 1}};
    const int count = random.Int(1, 4);
    for (int i = 0; i < count; ++i) {
        result.Functions.push_back(RandomExponential(random));
        // The parts come before the function that uses them, and CPage::Add relies on that order
        // when it hands out object numbers.
        function->Functions.push_back(result.Functions.back().get());
        function->Encode.push_back(random.Chance(50) ? TInterval{0, 1} : TInterval{1, 0});
        // There is one bound fewer than functions. In 255ths the bounds lie in 60.5 to 110.5,
        // 120.5 to 170.5 and 180.5 to 230.5, so they always rise, and the half keeps them off the
        // inputs, which are whole 255ths.
        if (i > 0)
            function->Bounds.push_back((static_cast<float>(random.Int(0, 50) + 60 * i) + 0.5f) / 255); // never an input
    }
    result.Functions.push_back(std::move(function));
    result.Inputs = {random.Part()};
    return result;
}

TCase RandomSampled(CRandom& random)
{
    constexpr std::array kBits{1, 2, 4, 8, 12, 16, 24, 32};
    auto function = std::make_unique<TWritable<CSampledFunction>>();
    TCase result;
    const int inputs = random.Int(1, 4);
    function->BitsPerSample = kBits[static_cast<size_t>(random.Int(0, 7))];
    const bool encoded = random.Chance(50);
    // The table has one sample for each output at each grid point: sizes 2 and 5 need 3 * 2 * 5 =
    // 30.
    size_t samples = kOutputs;
    for (int i = 0; i < inputs; ++i) {
        const int size = random.Int(2, 5);
        samples *= static_cast<size_t>(size);
        function->Size.push_back(size);
        function->Domain.push_back(random.Chance(50) ? TInterval{0, 1} : TInterval{0.2f, 0.8f});
        // Runs backwards, from the last sample towards the first.
        if (encoded) function->Encode.push_back({size - 1.0f, random.Part()});
        // A single input is kept within its domain. With several, an input may lie outside 0.2 to
        // 0.8, which tests the clipping too.
        result.Inputs.push_back(inputs == 1 ? function->Domain[0].Min + function->Domain[0].Length() * random.Part()
                                            : random.Part());
    }
    function->Range.assign(kOutputs, {0, 1});
    // The first output is reversed, and the second can fall below 0, where Range has to cut it
    // off.
    if (random.Chance(50)) function->Decode = {{1, 0}, {-0.5f, 1}, {0.25f, 0.75f}};
    // Samples are packed without gaps and the last byte is filled up: 9 samples of 12 bits are 108
    // bits, so 14 bytes.
    DOCDRV::Bytes data((samples * static_cast<size_t>(function->BitsPerSample) + 7) / 8);
    for (auto& byte : data) byte = static_cast<uint8_t>(random.Int(0, 255));
    function->Samples = DOCDRV::CComprStream(std::move(data));
    result.Functions.push_back(std::move(function));
    return result;
}

// Writes programs that leave their results above the inputs.
class CProgramWriter
{
public:
    // A writer is good for one program, since m_above isn't set back afterwards.
    CProgramWriter(CRandom& random, int inputs) : m_random(random), m_inputs(inputs) {}

    std::string Program(int outputs)
    {
        m_text = "{";
        for (int i = 0; i < outputs; ++i) {
            Real(4);
            // The sine takes degrees. Scaled like this, any result ends up between 0 and 1, so
            // Range doesn't cut it off and hide a difference.
            Put("20 mul sin 0.5 mul 0.5 add");
        }
        // Brings the results below the inputs, which are then popped. With inputs a b and results
        // x y z, "5 3 roll" turns a b x y z into x y z a b.
        Put(std::to_string(m_inputs + outputs) + " " + std::to_string(outputs) + " roll");
        for (int i = 0; i < m_inputs; ++i) Put("pop");
        return m_text + " }";
    }

private:
    void Put(const std::string& text) { m_text += " " + text; }
    const char* OneOf(std::initializer_list<const char*> words)
    {
        return words.begin()[m_random.Int(0, static_cast<int>(words.size()) - 1)];
    }
    // Each of these leaves one more value on the stack.
    void Real(int levels)
    {
        if (levels == 0 || m_random.Chance(10)) {
            // An index counts from the top of the stack, so it must skip the values above the
            // inputs. With two inputs and one value above them, "1 index" copies the second input
            // and "2 index" the first. That is why m_above has to match the stack at every step.
            if (m_random.Chance(70))
                Put(std::to_string(m_above + m_random.Int(0, m_inputs - 1)) + " index");
            else
                Put(std::to_string(m_random.Int(-300, 300) / 100.0));
            ++m_above;
            return;
        }
        switch (m_random.Int(0, 5)) {
        case 0:
            Real(levels - 1);
            // Every entry replaces one value by one, so m_above stays. The abs keeps roots and
            // logarithms within their domain, and "2 copy" finds its second value because at least
            // one input lies below.
            Put(OneOf({"abs", "neg", "cvr", "100 mul sin", "100 mul cos", "abs sqrt", "abs 1 add ln", "abs 1 add log",
                       "dup mul", "dup pop", "2 copy pop pop", "0.3 exch sub"}));
            break;
        case 1:
        case 2:
            Real(levels - 1);
            Real(levels - 1);
            // Two values become one. Divisors are at least 1, and the base of exp lies between 0.5
            // and 1.5, so no operand is invalid.
            Put(OneOf({"add", "sub", "mul", "abs 1 add div", "abs 0.1 add atan 90 div", "exch pop", "exch sub",
                       "2 1 roll add", "2 -3 roll sub", "100 mul sin exch 100 mul sin abs 0.5 add exch exp"}));
            --m_above;
            break;
        case 3: Integer(levels - 1); break;
        default:
            Truth(levels - 1);
            // ifelse takes the truth value off the stack before a branch runs, so the branches
            // must not count it.
            --m_above;
            Put("{");
            Real(levels - 1);
            // Only one branch runs. The value of the first is taken off the count again before the
            // second is written, and that of the second stays as the result.
            --m_above;
            Put("} {");
            Real(levels - 1);
            Put("} ifelse");
        }
    }
    // Like Real, but it leaves an integer, as the bit operators, idiv and mod accept nothing else.
    // Divisors are at least 1 here too.
    void Integer(int levels)
    {
        if (levels <= 0) {
            Put(std::to_string(m_random.Int(-20, 20)));
            ++m_above;
            return;
        }
        Integer(levels - 1);
        if (m_random.Chance(30)) return Put(OneOf({"not", "neg", "abs", "2 bitshift", "cvi", "5 idiv", "7 mod"}));
        Integer(levels - 1);
        Put(OneOf({"add", "sub", "and", "or", "xor", "abs 1 add idiv", "abs 1 add mod"}));
        --m_above;
    }
    // Leaves one truth value, either a comparison of two simple values or a combination of other
    // truth values.
    void Truth(int levels)
    {
        if (levels <= 0 || m_random.Chance(50)) {
            Real(0);
            Real(0);
            Put(OneOf({"gt", "ge", "lt", "le", "eq", "ne"}));
            --m_above;
            return;
        }
        Truth(levels - 1);
        if (m_random.Chance(40)) return Put("not");
        Truth(levels - 1);
        Put(OneOf({"and", "or", "xor"}));
        --m_above;
    }

    CRandom& m_random;
    int m_inputs;
    int m_above = 0; // values above the inputs
    std::string m_text;
};

TCase RandomProgram(CRandom& random)
{
    TCase result;
    const int inputs = random.Int(1, 4);
    for (int i = 0; i < inputs; ++i) result.Inputs.push_back(random.Part());
    const std::string text = CProgramWriter(random, inputs).Program(kOutputs);
    auto function = std::make_unique<TWritable<CPostScriptFunction>>();
    function->Domain.assign(result.Inputs.size(), {0, 1});
    function->Range.assign(kOutputs, {0, 1});
    function->Program = DOCDRV::CComprStream(DOCDRV::Bytes(text.begin(), text.end()));
    result.Functions.push_back(std::move(function));
    return result;
}

// A page with a row of squares, one for each case.
class CPage
{
public:
    static constexpr int kSquare = 4;

    void Add(const TCase& test)
    {
        for (const auto& function : test.Functions) {
            // The number has to be set before anything refers to the function, be it a stitching
            // function or the colour space below.
            function->SetNumber(Begin());
            function->WriteEntries(m_out);
            // Sampled and PostScript functions are streams and need their data after the entries;
            // the others are plain dictionaries.
            if (const auto sampled = dynamic_cast<CSampledFunction*>(function.get()))
                End(sampled->Samples.Decode());
            else if (const auto program = dynamic_cast<CPostScriptFunction*>(function.get()))
                End(program->Program.Decode());
            else
                End({});
        }
        // Colour spaces are collected apart from the objects, since they go into the resources of
        // the page, which is written last. Each input of the function becomes one colorant.
        m_spaces.Printf("/C%d[/DeviceN[", m_squares);
        for (size_t i = 0; i < test.Inputs.size(); ++i) m_spaces.Printf("/Ink%u", i);
        m_spaces.Printf("]/DeviceRGB %R]", test.Functions.back()->Reference());

        m_content.Printf("/C%d cs", m_squares);
        for (const float input : test.Inputs) m_content.Printf(" %f", input);
        m_content.Printf(" scn %d 0 %d %d re f\n", m_squares * kSquare, kSquare, kSquare);
        ++m_squares;
    }

    void Save(const std::string& path)
    {
        const int32_t content = Begin();
        End(m_content.Data());
        const int32_t page = Begin();
        // The parent is named before it exists: it gets the number page + 1 because the very next
        // Begin is the one for it. An object in between would break both this and the catalog.
        m_out.Printf("/Type/Page/MediaBox[0 0 %d %d]/Contents %d 0 R/Resources<</ColorSpace<<%s>>>>/Parent %d 0 R",
                     m_squares * kSquare, kSquare, content, m_spaces.Text(), page + 1);
        End({});
        Begin();
        m_out.Printf("/Type/Pages/Count 1/Kids[%d 0 R]", page);
        End({});
        const int32_t catalog = Begin();
        m_out.Printf("/Type/Catalog/Pages %d 0 R", page + 1);
        End({});

        m_out.Printf("trailer<</Root %d 0 R>>", catalog); // poppler finds the objects without a table of them
        m_out.MoveToFile(path);
        m_out.Close();
    }

private:
    int32_t Begin()
    {
        m_out.Printf("%d 0 obj<<", ++m_objects);
        return m_objects;
    }
    void End(std::span<const uint8_t> data)
    {
        // Without data the object ends as a dictionary; with data the dictionary gets its length
        // and the stream follows.
        if (data.empty()) return m_out.Write(">>endobj\n");
        m_out.Printf("/Length %u>>stream\n", data.size());
        m_out.Write(data);
        m_out.Write("\nendstream endobj\n");
    }

    DOCDRV::CStream m_out{DOCDRV::Bytes{'%', 'P', 'D', 'F', '-', '1', '.', '7', '\n'}};
    DOCDRV::CStream m_content;
    DOCDRV::CStream m_spaces;
    int32_t m_objects = 0;
    int32_t m_squares = 0;
};

// The colours that poppler paints, from left to right; nothing when it isn't installed.
std::vector<std::array<uint8_t, kOutputs>> Render(const std::string& path)
{
    std::vector<std::array<uint8_t, kOutputs>> colors;
    // At 72 dots per inch a unit of the page is one pixel, and without smoothing the colours of
    // neighbouring squares don't mix.
    FILE* const picture = popen(("pdftoppm -q -r 72 -aaVector no " + path).c_str(), "r");
    int width = 0;
    // Only the width is stored, so a good header counts as 1. The last item skips the single
    // character after 255, and the samples follow directly. If the program is missing there is no
    // header and the result stays empty.
    if (std::fscanf(picture, "P6 %d %*d 255%*c", &width) == 1) {
        std::vector<uint8_t> row(static_cast<size_t>(width) * kOutputs);
        const size_t size = std::fread(row.data(), 1, row.size(), picture);
        // Reads the top row only and takes the second pixel of each square, away from its left
        // edge: bytes 3, 15, 27 and so on.
        for (size_t at = kOutputs; at < size; at += CPage::kSquare * kOutputs)
            colors.push_back({row[at], row[at + 1], row[at + 2]});
    }
    pclose(picture);
    return colors;
}

} // namespace

TEST(Functions, AgreeWithAnotherReader)
{
    constexpr TCase (*kKinds[])(CRandom&) = {RandomStitching, RandomSampled, RandomProgram};
    CRandom random(1);
    std::vector<TCase> cases;
    CPage page;
    for (int i = 0; i < 600; ++i) {
        // The three kinds take turns, which makes 200 of each.
        cases.push_back(kKinds[i % 3](random));
        page.Add(cases.back());
    }
    const std::string path = testing::TempDir() + "functions.pdf";
    page.Save(path);
    const auto colors = Render(path);
    if (colors.empty()) GTEST_SKIP() << "pdftoppm is missing";

    ASSERT_EQ(colors.size(), cases.size());
    for (size_t i = 0; i < cases.size(); ++i) {
        IPDFFunction& function = *cases[i].Functions.back();
        // The function learns how many inputs and outputs to expect before it is evaluated.
        function.Prepare(cases[i].Inputs.size(), kOutputs);
        std::array<float, kOutputs> out;
        function.Evaluate(cases[i].Inputs, out);
        // The painted colour is a whole byte, so rounding alone can make half a step of
        // difference.
        for (size_t k = 0; k < kOutputs; ++k)
            EXPECT_NEAR(out[k] * 255, colors[i][k], 1.5) << "colour space /C" << i << " in " << path;
    }
}
