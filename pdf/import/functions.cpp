/*
 * Imports PDF functions as objects owned by the document's CPDFColors. ImportFunction works under
 * importer.Once, picks the class by /FunctionType, and then fills in the domain and range that the
 * types have in common. Stitching functions lead back into it through ImportFunctions for their
 * parts. An unknown type throws, while a value that is no dictionary gives null.
 */
#include "pdf/color/colors.h"
#include "pdf/color/exponential_function.h"
#include "pdf/color/postscript_function.h"
#include "pdf/color/sampled_function.h"
#include "pdf/color/stitching_function.h"
#include "pdf/import/colors.h"

namespace Corvane {

using namespace DOCDRV;

namespace {

// The values are those of /FunctionType in the file, so they must not be renumbered.
enum TFunctionType { kSampled = 0, kExponential = 2, kStitching = 3, kPostScript = 4 };

std::unique_ptr<IPDFFunction> Sampled(CImporter& importer, const CFileValue& value)
{
    auto function = std::make_unique<CSampledFunction>();
    function->Samples = importer.Stream(value);
    // A lone integer counts as an array of one, for a function with a single input.
    function->Size = value["/Size"].IsArray() ? value["/Size"].Ints() : std::vector{value["/Size"].Int().value_or(0)};
    function->BitsPerSample = value["/BitsPerSample"].Int().value_or(0);
    function->Order = value["/Order"].Int().value_or(1);
    function->Encode = ReadIntervals(value["/Encode"]);
    function->Decode = ReadIntervals(value["/Decode"]);
    return function;
}

std::unique_ptr<IPDFFunction> Exponential(const CFileValue& value)
{
    auto function = std::make_unique<CExponentialFunction>();
    function->C0 = value["/C0"].Floats();
    function->C1 = value["/C1"].Floats();
    // An exponent of 1 makes the function a straight line from C0 to C1.
    function->N = value["/N"].Float().value_or(1);
    return function;
}

std::unique_ptr<IPDFFunction> Stitching(CImporter& importer, const CFileValue& value)
{
    auto function = std::make_unique<CStitchingFunction>();
    // The parts are imported first, so they are in CPDFColors before the function that uses them.
    function->Functions = ImportFunctions(importer, value["/Functions"]);
    function->Bounds = value["/Bounds"].Floats();
    function->Encode = ReadIntervals(value["/Encode"]);
    return function;
}

std::unique_ptr<IPDFFunction> PostScript(CImporter& importer, const CFileValue& value)
{
    auto function = std::make_unique<CPostScriptFunction>();
    function->Program = importer.Stream(value);
    return function;
}

std::unique_ptr<IPDFFunction> FunctionOfItsType(CImporter& importer, const CFileValue& value)
{
    // A missing type becomes -1, which matches no case and throws like an unknown one.
    switch (value["/FunctionType"].Int().value_or(-1)) {
    case kSampled: return Sampled(importer, value);
    case kExponential: return Exponential(value);
    case kStitching: return Stitching(importer, value);
    case kPostScript: return PostScript(importer, value);
    default: throw CDrvException(Error::ErrorReadingPDFFunction);
    }
}

} // namespace

std::vector<TInterval> ReadIntervals(const CFileValue& array)
{
    const auto numbers = array.Floats();
    std::vector<TInterval> intervals;
    // An odd number at the end is dropped: [0 1 0.5] gives the single interval 0 to 1. Testing i +
    // 1 keeps an empty array from wrapping below zero.
    for (size_t i = 0; i + 1 < numbers.size(); i += 2) intervals.push_back({numbers[i], numbers[i + 1]});
    return intervals;
}

IPDFFunction* ImportFunction(CImporter& importer, const CFileValue& value)
{
    return importer.Once<IPDFFunction>(value, [&]() -> IPDFFunction* {
        if (!value.IsDictionary()) return nullptr; // the name /Identity, for one
        auto function = FunctionOfItsType(importer, value);
        function->Domain = ReadIntervals(value["/Domain"]);
        function->Range = ReadIntervals(value["/Range"]);
        importer.KeepAsRead(*function, value);
        return &importer.In<CPDFColors>().Add(std::move(function));
    });
}

// Takes a single function or an array of them and keeps their order. The result holds no null,
// since an item that gives none throws, whereas ImportFunction alone would return null for it.
std::vector<IPDFFunction*> ImportFunctions(CImporter& importer, const CFileValue& value)
{
    std::vector<IPDFFunction*> functions;
    for (const CFileValue& item : value.OneOrMany()) {
        functions.push_back(ImportFunction(importer, item));
        if (!functions.back()) throw CDrvException(Error::ErrorReadingPDFFunction);
    }
    return functions;
}

} // namespace Corvane
