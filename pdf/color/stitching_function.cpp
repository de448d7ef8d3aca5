/*
 * Evaluates a function that is pieced together from others, and writes it as a dictionary of type
 * 3. MakeEvaluator checks the arrays and prepares the functions in advance, so that the evaluator
 * only has to find the part and map the input. The evaluator keeps plain pointers to the
 * functions, which must therefore outlive it.
 */
#include "pdf/color/stitching_function.h"

#include "core/errors/error.h"
#include "pdf/writer/write_array.h"
#include "pdf/writer/writer.h"

#include <algorithm>
#include <string_view>
#include <utility>

namespace Corvane {

namespace {

// One piece, ready for use: its function gets First + (x - Start) * Scale.
struct TPart {
    const IPDFFunction* Function;
    float Start;
    float End;
    float First; // the function's input at the start
    float Scale;
};

} // namespace

IPDFFunction::TEvaluator CStitchingFunction::MakeEvaluator(size_t inputs, size_t outputs, int levels)
{
    // Encode may be longer than Functions but not shorter, since it is read by the same index. A
    // null among the functions is refused here, though Write and ForEachChild accept it.
    if (inputs != 1 || Domain.empty() || Functions.empty() || Encode.size() < Functions.size() ||
        std::ranges::count(Functions, nullptr) != 0)
        throw DOCDRV::CDrvException(DOCDRV::Error::ErrorReadingPDFFunction);

    // What is surplus in either array is ignored: three functions with one bound make two parts,
    // and the second reaches to the end of the Domain.
    const size_t count = std::min(Functions.size(), Bounds.size() + 1);
    std::vector<TPart> parts;
    int deepest = 0;
    size_t work = 0;
    float start = Domain[0].Min;
    for (size_t i = 0; i < count; ++i) {
        // Each nesting hands on one level less.
        Functions[i]->Prepare(1, outputs, levels - 1);
        deepest = std::max(deepest, Functions[i]->Levels());
        // Only one function runs for an input, so the work is that of the costliest and not the
        // sum.
        work = std::max(work, Functions[i]->Work());

        const float end = i + 1 < count ? Bounds[i] : Domain[0].Max;
        // A part without width would divide by zero. With a scale of 0 its function gets the start
        // of its Encode.
        const float scale = end != start ? Encode[i].Length() / (end - start) : 0;
        parts.push_back({Functions[i], start, end, Encode[i].Min, scale});
        start = end;
    }

    return {[parts = std::move(parts)](auto in, auto out) {
                // A bound belongs to the part above it, the end of the Domain to the last one.
                const float x = in[0];
                // The negated comparison also sends not-a-number to the last part.
                auto part = parts.begin();
                while (part + 1 != parts.end() && !(part->End > x)) ++part;
                // For a part from 0.5 to 1 with the Encode [0 1] the scale is 2, so x = 0.75 gives
                // 0.5.
                const float input = part->First + (x - part->Start) * part->Scale;
                part->Function->Evaluate({&input, 1}, out);
            },
            deepest + 1, work + 1};
}

void CStitchingFunction::ForEachChild(const Visitor& visit) const
{
    for (IPDFFunction* function : Functions) {
        if (function) visit(*function);
    }
    VisitKeptObjects(visit);
}

void CStitchingFunction::Write(CPDFWriter& writer)
{
    DOCDRV::CStream& out = writer.Out();
    writer.BeginDictionary(*this);
    out.Write("/FunctionType 3");
    // A lone function has no bounds, but a dictionary of type 3 requires the entry.
    if (Bounds.empty()) out.Write("/Bounds[]");
    WriteArray(out, "/Bounds", Bounds);
    WriteArray(out, "/Domain", Domain);
    WriteArray(out, "/Range", Range);
    WriteArray(out, "/Encode", Encode);
    out.Write("/Functions[");
    std::string_view separator;
    for (const IPDFFunction* function : Functions) {
        // An object that the file lacks counts as null, and so does a reference to number 0.
        out.Printf("%s%R", separator, function ? function->Reference() : DOCDRV::TObjectRef());
        separator = " ";
    }
    out.Put(']');
    writer.EndDictionary(*this);
}

} // namespace Corvane
