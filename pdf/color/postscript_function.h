#pragma once

#include "core/objects/compr_stream.h"
#include "pdf/color/function.h"

#include <cstddef>
#include <string_view>

namespace Corvane {

// Computes its outputs with a program in the PostScript calculator language.
class CPostScriptFunction : public IPDFFunction
{
public:
    DOCDRV::CComprStream Program; // its text

    CPostScriptFunction() = default;
    // The tint transform of colorants into an alternate space of so many components, L, a and b for a Lab space.
    CPostScriptFunction(std::string_view program, size_t colorants, size_t components, bool isLab);

    void Write(CPDFWriter& writer) override;

protected:
    TEvaluator MakeEvaluator(size_t inputs, size_t outputs, int levels) override;
};

} // namespace Corvane
