#include "core/bytes/read_file.h"
#include "pdf/color/colors.h"
#include "pdf/interface/arguments.h"
#include "pdf/interface/guard.h"
#include "pdf/rewriting/convert_colors.h"
#include "pdf/rewriting/optimize.h"

#include <corvane.h>

using namespace Corvane;

namespace {

template <class Char>
int32_t ReplaceICCProfile(IPDF* pdf, int32_t colorSpace, const Char* path)
{
    return Value(pdf, "ReplaceICCProfile", [&](CPDFColors& colors) {
        colors.ReplaceProfile(colorSpace, DOCDRV::ReadFile(Path(path)));
        return colorSpace;
    });
}

} // namespace

int32_t pdfOptimize(IPDF* pdf, int32_t, const void*)
{
    return Succeeded(pdf, "Optimize", [](CPDFCore& core) { Optimize(core); });
}

int32_t pdfConvertColors(IPDF* pdf, int32_t colorSpace)
{
    return Succeeded(pdf, "ConvertColors", [&](CPDFCore& core) { ConvertColors(core, colorSpace); });
}

int32_t pdfReplaceICCProfileA(IPDF* pdf, int32_t colorSpace, const char* path)
{
    return ReplaceICCProfile(pdf, colorSpace, path);
}

int32_t pdfReplaceICCProfileW(IPDF* pdf, int32_t colorSpace, const char16_t* path)
{
    return ReplaceICCProfile(pdf, colorSpace, path);
}
