#include "pdf/tables/cell_state.h"

namespace Corvane {

void TCellState::Apply(const TCellProperties& properties)
{
    for (size_t i = 0; i < Colors.size(); ++i)
        if (properties.Colors[i]) Colors[i] = &*properties.Colors[i];
    for (size_t i = 0; i < Boxes.size(); ++i)
        if (properties.Boxes[i]) Boxes[i] = &*properties.Boxes[i];
    if (properties.Font) Font = &*properties.Font;
    FontSize = properties.FontSize.value_or(FontSize);
    FontSelMode = properties.FontSelMode.value_or(FontSelMode);
    Orientation = properties.Orientation.value_or(Orientation);
}

TCellBox TCellState::AllBoxes() const
{
    TCellBox sum;
    for (const TCellBox* const box : Boxes)
        if (box) sum = {sum.Left + box->Left, sum.Right + box->Right, sum.Top + box->Top, sum.Bottom + box->Bottom};
    return sum;
}

} // namespace Corvane
