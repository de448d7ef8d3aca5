#pragma once

#include "pdf/color/color_converter.h"
#include "pdf/color/function.h"
#include "pdf/ground/interval.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

namespace Corvane {

// Why a shading can't be painted, as the error log tells it.
struct TShadingFault {
    const char* Text;
};

// The colour of a mesh's corner: 0xFF00 is the most of a component, and those that aren't in use are 0.
using TMeshColor = std::array<uint16_t, 4>;

// Computes the colours of a shading for a device, as packed colours.
class CShadingColors
{
public:
    // Either one function gives all components of a colour or each has its own. A mesh needs none, because its corners
    // may have colours. Otherwise they have a parameter for the functions, of that range.
    CShadingColors(std::vector<IPDFFunction*> functions, size_t inputs, TConverterPtr converter,
                   TInterval parameters = {0, 1});

    uint32_t EvalColor1(float t) const { return Eval({&t, 1}); }
    uint32_t EvalColor2(float x, float y) const
    {
        const float point[] = {x, y};
        return Eval(point);
    }

    bool HasFunctions() const { return !m_functions.empty(); }
    // What it takes to evaluate them, in operators of a calculator.
    size_t Work() const;
    // Of what the data of a mesh holds for a corner.
    size_t MeshComponents() const { return m_functions.empty() ? m_converter->Inputs() : 1; }
    TMeshColor ToMeshColor(std::span<const float> components) const;
    uint32_t EvalVertexColor(const TMeshColor& color) const;

private:
    uint32_t Eval(std::span<const float> in) const;

    std::vector<IPDFFunction*> m_functions;
    size_t m_outputs = 0; // of each function
    TConverterPtr m_converter;
    TInterval m_parameters;
};

} // namespace Corvane
