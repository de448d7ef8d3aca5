/*
 * Gets the packed device colours of a shading from its functions or directly from colour
 * components. Eval puts the functions' outputs side by side and gives them to the converter. For
 * meshes, ToMeshColor packs a corner's colour or parameter into 16-bit numbers, and
 * EvalVertexColor turns such numbers back into a device colour. The two must agree on the scale of
 * 0xFF00.
 */
#include "pdf/paint/shading_colors.h"

#include "core/base/saturate.h"
#include "core/graphics/packed_color.h"

#include <array>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

CShadingColors::CShadingColors(std::vector<IPDFFunction*> functions, size_t inputs, TConverterPtr converter,
                               TInterval parameters)
    : m_functions(std::move(functions)), m_converter(std::move(converter)), m_parameters(parameters)
{
    if (m_functions.empty()) return;
    const size_t components = m_converter->Inputs();
    if (m_functions.size() != 1 && m_functions.size() != components) throw TShadingFault{"Invalid shading function!"};
    // For 3 components, one function has to give 3 outputs or three functions 1 each. Two were
    // refused above.
    m_outputs = components / m_functions.size();
    for (IPDFFunction* const function : m_functions) function->Prepare(inputs, m_outputs);
}

uint32_t CShadingColors::Eval(std::span<const float> in) const
{
    std::array<float, IPDFFunction::kMaxValues> color{};
    std::span<float> rest(color);
    for (const IPDFFunction* const function : m_functions) {
        function->Evaluate(in, rest.first(m_outputs));
        rest = rest.subspan(m_outputs);
    }
    return m_converter->ConvertToPacked(color);
}

size_t CShadingColors::Work() const
{
    size_t work = 0;
    for (const IPDFFunction* const function : m_functions) work += function->Work();
    return work;
}

TMeshColor CShadingColors::ToMeshColor(std::span<const float> components) const
{
    TMeshColor color{};
    if (m_functions.empty()) {
        const auto device = m_converter->Convert(components);
        // A device value of 255 becomes 0xFF00, and EvalVertexColor shifts it back.
        for (size_t i = 0; i < m_converter->Outputs(); ++i) color[i] = static_cast<uint16_t>(device[i] << 8);
    } else if (m_parameters.Length() != 0) {
        // The place in the range fits whatever the parameters are.
        const float place = (components[0] - m_parameters.Min) / m_parameters.Length();
        // In a range from 0 to 4 the parameter 1 has the place 0.25 and is kept as 16320.
        // EvalVertexColor gets 1 back from 16320 / 65280 * 4. An empty range never gets here, as
        // it can't be divided by.
        color[0] = Saturate<uint16_t>(place * 0xFF00 + 0.001);
    }
    return color;
}

uint32_t CShadingColors::EvalVertexColor(const TMeshColor& color) const
{
    if (!m_functions.empty()) return EvalColor1(m_parameters.Min + color[0] / float{0xFF00} * m_parameters.Length());
    const auto level = [&](size_t i) { return static_cast<uint8_t>(color[i] >> 8); };
    switch (m_converter->Outputs()) {
    case 3: return PackRGB(level(0), level(1), level(2));
    case 4: return PackCMYK(level(0), level(1), level(2), level(3));
    default: return level(0);
    }
}

} // namespace Corvane
