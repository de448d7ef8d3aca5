/*
 * Keeps the document's shadings in a list in which a handle is a position, and builds axial and
 * radial ones. Create takes the colour space of the current fill colour, has ColorFunction make
 * the function between the two end colours, and transforms the end points. PrepareFile only logs
 * used shadings that lack a function they need.
 */
#include "pdf/paint/shadings.h"

#include "pdf/color/colors.h"
#include "pdf/color/exponential_function.h"
#include "pdf/content/drawing.h"
#include "pdf/ground/handles.h"

#include <cmath>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

// The numbers of a packed colour in a colour space whose components don't run from 0 to 1.
std::vector<float> LabValues(IPDFColorSpace& space, uint32_t packed)
{
    TPDFColor color(space);
    color.SetPacked(packed);
    return {color.Components().begin(), color.Components().end()};
}

std::unique_ptr<CExponentialFunction> ColorFunction(IPDFColorSpace& space, const TColorRun& run)
{
    // A function can't choose colours of a palette or patterns.
    if (space.Type() == TColorSpaceType::Indexed || space.Type() == TColorSpaceType::Pattern)
        throw CDrvException(Error::InvalidBaseColorSpace);
    // The sign of the exponent is dropped, so -2 runs like 2.
    auto function = std::make_unique<CExponentialFunction>(static_cast<float>(std::abs(run.Exponent)), run.Start.Color,
                                                           run.End.Color, space.Components());
    // Lab components have ranges of their own, so the end values made from the packed colours are
    // replaced by real component values.
    if (space.IsLab()) {
        function->C0 = LabValues(space, run.Start.Color);
        function->C1 = LabValues(space, run.End.Color);
    }
    return function;
}

} // namespace

CPDFShading& CPDFShadings::Shading(int32_t handle) const
{
    return *ItemAt(m_shadings, handle);
}

int32_t CPDFShadings::Add(std::unique_ptr<CPDFShading> shading)
{
    m_shadings.push_back(std::move(shading));
    return static_cast<int32_t>(m_shadings.size()) - 1;
}

int32_t CPDFShadings::Create(TShadingType type, const TColorRun& run)
{
    const CPDFStack& stack = m_core.In<CPDFDrawing>().Stack();
    auto& colors = m_core.In<CPDFColors>();
    auto shading = std::make_unique<CPDFShading>();
    shading->Type = type;
    shading->ColorSpace = &colors.SpaceOf(stack.State.Fill.Color);
    shading->ColorSpace->SetUsed();
    auto function = ColorFunction(*shading->ColorSpace, run);
    // The shading keeps a plain pointer, which must be taken before the move below hands the
    // function over to CPDFColors.
    shading->Functions = {function.get()};
    colors.Add(std::move(function));

    // Unlike the points of a path, these don't go through the host's own transformation.
    const CMatrix page = stack.UprightMatrix();
    // An axial shading gets x and y of the start, then of the end, four numbers in all. A radial
    // one has the radius after each point, which makes six.
    for (auto [x, y, radius, color, extends] : {run.Start, run.End}) {
        page.transform(x, y);
        shading->Coords.insert(shading->Coords.end(), {static_cast<float>(x), static_cast<float>(y)});
        if (type == TShadingType::Radial) shading->Coords.push_back(static_cast<float>(radius));
    }
    shading->ExtendsStart = run.Start.Extends;
    shading->ExtendsEnd = run.End.Extends;
    return Add(std::move(shading));
}

void CPDFShadings::PrepareFile()
{
    for (const auto& shading : m_shadings) {
        // Meshes can do without a function, as their vertices and patches carry colours
        // themselves.
        if (shading->IsUsed() && shading->Functions.empty() && !IsMesh(shading->Type))
            m_core.ErrorLog.Add("pdf_objects", "Missing PDF function in shading object!");
    }
}

} // namespace Corvane
