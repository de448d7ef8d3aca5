#include "core/crypto/encrypt.h"
#include "core/syntax/stream.h"
#include "pdf/color/exponential_function.h"
#include "pdf/color/postscript_function.h"
#include "pdf/color/sampled_function.h"
#include "pdf/color/stitching_function.h"
#include "pdf/writer/writer.h"
#include "tests/pdf_file.h"

#include <array>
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

class CRandom
{
public:
    explicit CRandom(uint32_t seed) : m_engine(seed) {}

    int Int(int from, int to) { return from + static_cast<int>(m_engine() % static_cast<uint32_t>(to - from + 1)); }
    bool Chance(int percent) { return Int(1, 100) <= percent; }
    float Part() { return static_cast<float>(Int(0, 255)) / 255; }

private:
    std::mt19937 m_engine;
};

struct TCase {
    std::vector<std::unique_ptr<IPDFFunction>> Functions; // the last one is painted
    std::vector<float> Inputs;
};

constexpr size_t kOutputs = 3; // red, green and blue

std::unique_ptr<IPDFFunction> RandomExponential(CRandom& random)
{
    auto function = std::make_unique<CExponentialFunction>();
    function->Domain = {{0, 1}};
    function->N = 1 + random.Part();
    for (size_t i = 0; i < kOutputs; ++i) {
        function->C0.push_back(random.Part());
        function->C1.push_back(random.Part());
    }
    if (random.Chance(50)) function->Range.assign(kOutputs, {0, 0.7f});
    return function;
}

TCase RandomStitching(CRandom& random)
{
    TCase result;
    auto function = std::make_unique<CStitchingFunction>();
    function->Domain = {{0, 1}};
    const int count = random.Int(1, 4);
    for (int i = 0; i < count; ++i) {
        result.Functions.push_back(RandomExponential(random));
        function->Functions.push_back(result.Functions.back().get());
        function->Encode.push_back(random.Chance(50) ? TInterval{0, 1} : TInterval{1, 0});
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
    auto function = std::make_unique<CSampledFunction>();
    TCase result;
    const int inputs = random.Int(1, 4);
    function->BitsPerSample = kBits[static_cast<size_t>(random.Int(0, 7))];
    const bool encoded = random.Chance(50);
    size_t samples = kOutputs;
    for (int i = 0; i < inputs; ++i) {
        const int size = random.Int(2, 5);
        samples *= static_cast<size_t>(size);
        function->Size.push_back(size);
        function->Domain.push_back(random.Chance(50) ? TInterval{0, 1} : TInterval{0.2f, 0.8f});
        if (encoded) function->Encode.push_back({size - 1.0f, random.Part()});
        // Beyond a domain the other reader doesn't follow the standard.
        result.Inputs.push_back(function->Domain.back().Min + function->Domain.back().Length() * random.Part());
    }
    function->Range.assign(kOutputs, {0, 1});
    if (random.Chance(50)) function->Decode = {{1, 0}, {-0.5f, 1}, {0.25f, 0.75f}};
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
    CProgramWriter(CRandom& random, int inputs) : m_random(random), m_inputs(inputs) {}

    std::string Program(int outputs)
    {
        m_text = "{";
        for (int i = 0; i < outputs; ++i) {
            Real(4);
            Put("20 mul sin 0.5 mul 0.5 add");
        }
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
            Put(OneOf({"abs", "neg", "cvr", "100 mul sin", "100 mul cos", "abs sqrt", "abs 1 add ln", "abs 1 add log",
                       "dup mul", "dup pop", "2 copy pop pop", "0.3 exch sub"}));
            break;
        case 1:
        case 2:
            Real(levels - 1);
            Real(levels - 1);
            Put(OneOf({"add", "sub", "mul", "abs 1 add div", "abs 0.1 add atan 90 div", "exch pop", "exch sub",
                       "2 1 roll add", "2 -3 roll sub", "100 mul sin exch 100 mul sin abs 0.5 add exch exp"}));
            --m_above;
            break;
        case 3: Integer(levels - 1); break;
        default:
            Truth(levels - 1);
            --m_above;
            Put("{");
            Real(levels - 1);
            --m_above;
            Put("} {");
            Real(levels - 1);
            Put("} ifelse");
        }
    }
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
    auto function = std::make_unique<CPostScriptFunction>();
    function->Domain.assign(result.Inputs.size(), {0, 1});
    function->Range.assign(kOutputs, {0, 1});
    function->Program = DOCDRV::CComprStream(DOCDRV::Bytes(text.begin(), text.end()));
    result.Functions.push_back(std::move(function));
    return result;
}

// A page with a row of squares, one for each case. It has no table of its objects: poppler finds them itself.
class CPage
{
public:
    static constexpr size_t kSquare = 4;

    CPage() { m_out.Write("%PDF-1.7\n"); }

    void Add(const TCase& test)
    {
        IPDFFunction& function = *test.Functions.back();
        m_writer.Number(function);
        m_writer.Write(function);
        m_spaces.Printf("/C%u[/DeviceN[", m_squares);
        for (size_t i = 0; i < test.Inputs.size(); ++i) m_spaces.Printf("/Ink%u", i);
        m_spaces.Printf("]/DeviceRGB %R]", function.Reference());

        m_content.Printf("/C%u cs", m_squares);
        for (const float input : test.Inputs) m_content.Printf(" %f", input);
        m_content.Printf(" scn %u 0 %u %u re f\n", m_squares * kSquare, kSquare, kSquare);
        ++m_squares;
    }

    // The colours of the squares from left to right.
    std::vector<std::array<uint8_t, kOutputs>> Render()
    {
        const int32_t first = m_writer.NextNumber();
        m_out.Printf("%d 0 obj<</Type/Catalog/Pages %d 0 R>>endobj\n", first, first + 1);
        m_out.Printf("%d 0 obj<</Type/Pages/Count 1/Kids[%d 0 R]>>endobj\n", first + 1, first + 2);
        m_out.Printf("%d 0 obj<</Type/Page/Parent %d 0 R/MediaBox[0 0 %u %u]/Contents %d 0 R", first + 2, first + 1,
                     m_squares * kSquare, kSquare, first + 3);
        m_out.Printf("/Resources<</ColorSpace<<%s>>>>>>endobj\n", m_spaces.Text());
        m_out.Printf("%d 0 obj<</Length %u>>stream\n%s\nendstream endobj\n", first + 3, m_content.Tell(),
                     m_content.Text());
        m_out.Printf("trailer<</Root %d 0 R>>", first);
        const PdfFile file;
        file.Write(m_out.Text().data(), m_out.Text().size());

        const std::string picture = OutputOf(std::string("pdftoppm -q -r 72 -aaVector no ") + file.Path());
        std::vector<std::array<uint8_t, kOutputs>> colors;
        size_t at = picture.find("\n255\n") + 5;
        for (; at + kOutputs <= picture.size() && colors.size() < m_squares; at += kSquare * kOutputs)
            colors.push_back({static_cast<uint8_t>(picture[at]), static_cast<uint8_t>(picture[at + 1]),
                              static_cast<uint8_t>(picture[at + 2])});
        return colors;
    }

private:
    DOCDRV::CStream m_out;
    DOCDRV::CEncrypt m_security;
    TFileFormat m_format;
    CPDFWriter m_writer{m_out, m_security, m_format};
    DOCDRV::CStream m_content;
    DOCDRV::CStream m_spaces;
    size_t m_squares = 0;
};

} // namespace

TEST(Functions, PaintTheColorsThatAnotherReaderPaints)
{
    constexpr TCase (*kKinds[])(CRandom&) = {RandomStitching, RandomSampled, RandomProgram};
    CRandom random(1);
    std::vector<TCase> cases;
    CPage page;
    for (int i = 0; i < 600; ++i) {
        cases.push_back(kKinds[i % 3](random));
        page.Add(cases.back());
    }
    const auto colors = page.Render();
    ASSERT_EQ(colors.size(), cases.size());
    for (size_t i = 0; i < cases.size(); ++i) {
        const auto& [functions, inputs] = cases[i];
        functions.back()->Prepare(inputs.size(), kOutputs);
        std::array<float, kOutputs> out;
        functions.back()->Evaluate(inputs, out);
        for (size_t k = 0; k < kOutputs; ++k) EXPECT_NEAR(out[k] * 255, colors[i][k], 2) << "case " << i;
    }
}
