/*
 * Compares the functions declared in the public header with the symbols the library exports, then
 * calls them with zeros to see that they return and report failure. Declared parses the header
 * text and Exported asks nm, so neither list is kept by hand. AnswersZero uses the parsed result
 * type to choose how a function is called through its bare address.
 */
#include <algorithm>
#include <array>
#include <corvane.h>
#include <cstdio>
#include <cstring>
#include <dlfcn.h>
#include <fstream>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <iterator>
#include <string>
#include <string_view>
#include <vector>

namespace {

// Result keeps the blank that follows the type, as in "double " or "IPDF* ", and comparisons must
// include it.
struct TFunction {
    std::string Result;
    std::string Name;
    bool TakesDocument;
};

// What the public header declares.
std::vector<TFunction> Declared()
{
    constexpr std::string_view mark = "CORVANE_API ";
    std::vector<TFunction> functions;
    std::ifstream header(CORVANE_HEADER);
    for (std::string line; std::getline(header, line);) {
        // Only declarations that begin a line with the mark are seen, and the name and opening
        // parenthesis must be on that same line.
        if (!line.starts_with(mark)) continue;
        const size_t arguments = line.find('(');
        // The name starts behind the last blank or star before the parenthesis. "CORVANE_API
        // double f(IPDF* pdf);" gives the result "double ", the name "f" and a true TakesDocument.
        const size_t name = line.find_last_of(" *", arguments) + 1;
        functions.push_back({line.substr(mark.size(), name - mark.size()), line.substr(name, arguments - name),
                             line.find("(IPDF* pdf") == arguments});
    }
    return functions;
}

std::vector<std::string> Exported()
{
    std::vector<std::string> names;
    FILE* const nm = popen("nm -D --defined-only --format=just-symbols " CORVANE_LIBRARY, "r");
    for (std::array<char, 256> line; fgets(line.data(), line.size(), nm);)
        names.emplace_back(line.data(), std::strcspn(line.data(), "\n"));
    pclose(nm);
    return names;
}

// Calls a function whose arguments are all 0, but perhaps for the first one, and tells whether it answered 0. That
// many zeros fill the registers and the stack for every function of the library.
bool AnswersZero(const TFunction& function, void* address, void* first)
{
    // The argument only carries the result type. Integers, floats and doubles come back in
    // different registers or formats, so calling through the wrong type would read a wrong answer.
    const auto call = [&]<class Result>(Result) {
        using Function = Result (*)(void*, long, long, long, long, long, double, double, double, double, double, double,
                                    double, double, long, long, long, long, long, long, long, long);
        return reinterpret_cast<Function>(address)(first, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0,
                                                   0);
    };
    if (function.Result == "double ") return call(0.0) == 0;
    if (function.Result == "float ") return call(0.0f) == 0;
    if (function.Result.find('*') != std::string::npos) return call(static_cast<void*>(nullptr)) == nullptr;
    const int32_t result = call(int32_t());
    // A function without a result leaves nothing meaningful to read, so it counts as answering 0.
    return result == 0 || function.Result == "void ";
}

} // namespace

TEST(Exports, AreWhatTheHeaderDeclares)
{
    std::vector<std::string> declared, exported = Exported(), onlyDeclared, onlyExported;
    for (const TFunction& function : Declared()) declared.push_back(function.Name);
    // set_difference needs both lists sorted. It also respects repeats, so a name declared twice
    // but exported once is reported.
    std::ranges::sort(declared);
    std::ranges::sort(exported);
    std::ranges::set_difference(declared, exported, std::back_inserter(onlyDeclared));
    std::ranges::set_difference(exported, declared, std::back_inserter(onlyExported));
    EXPECT_THAT(onlyDeclared, testing::IsEmpty());
    EXPECT_THAT(onlyExported, testing::IsEmpty());
}

TEST(Exports, TakeZerosForEveryArgument)
{
    for (const TFunction& function : Declared()) {
        SCOPED_TRACE(function.Name);
        void* const address = dlsym(RTLD_DEFAULT, function.Name.c_str());
        ASSERT_TRUE(address);
        // These make an object or tell the version, so they have no failure to report here.
        if (function.Name == "pdfNewPDF" || function.Name == "pdfGetCorvaneVersion" || function.Name == "gpcNewGPC")
            continue;
        // For these two 0 means success, so with a null clipper they have to answer something
        // else.
        const bool zeroMeansSuccess = function.Name == "gpcAddVertex" || function.Name == "gpcClipPoly";
        EXPECT_NE(AnswersZero(function, address, nullptr), zeroMeansSuccess);

        if (!function.TakesDocument) continue;
        // A new document for each function keeps the effects of one call away from the next. The
        // answer is ignored, as it is enough that the call returns.
        IPDF* const pdf = pdfNewPDF();
        AnswersZero(function, address, pdf);
        // The call above has already deleted the document in that one case, and a second deletion
        // would touch freed memory.
        if (function.Name != "pdfDeletePDF") pdfDeletePDF(pdf);
    }
}
