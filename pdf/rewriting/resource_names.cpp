#include "pdf/rewriting/resource_names.h"

namespace Corvane {

using namespace DOCDRV;

namespace {

std::optional<TResourceName> ColorSpaceName(std::string_view name, const CResourceList& resources)
{
    const bool isDevice = DeviceModelByName(name) && !resources.Find(TResourceKind::ColorSpace, name);
    if (name.empty() || name == "/Pattern" || isDevice) return std::nullopt;
    return TResourceName{TResourceKind::ColorSpace, name};
}

} // namespace

std::optional<TResourceName> ResourceNameOf(const TOperation& operation, const CResourceList& resources)
{
    using enum TOperator;
    if (operation.Image) return ColorSpaceName(operation.Image->ColorSpace, resources);
    if (!operation.HasItsOperands || operation.Operands.empty()) return std::nullopt;
    const TOperand& operand = operation.Operator == Font ? operation.Operands.front() : operation.Operands.back();
    if (!operand.Is(TOperand::TKind::Name)) return std::nullopt;

    switch (operation.Operator) {
    case StrokeSpace:
    case FillSpace: return ColorSpaceName(operand.Text, resources);
    case StrokeColor:
    case FillColor:
    case StrokeColorN:
    case FillColorN: return TResourceName{TResourceKind::Pattern, operand.Text};
    case ExtGState: return TResourceName{TResourceKind::ExtGState, operand.Text};
    case Font: return TResourceName{TResourceKind::Font, operand.Text};
    case Shading: return TResourceName{TResourceKind::Shading, operand.Text};
    case XObject: return TResourceName{TResourceKind::Template, operand.Text};
    case BeginMarkedWith:
    case MarkPointWith: return TResourceName{TResourceKind::Properties, operand.Text};
    default: return std::nullopt;
    }
}

} // namespace Corvane
