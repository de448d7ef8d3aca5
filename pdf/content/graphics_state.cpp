/*
 * Checks and stores what the host sets for painting, coordinates and dashes. The paint setters
 * compare the number of components before they change anything, so a wrong count leaves the paint
 * as it was.
 */
#include "pdf/content/graphics_state.h"

#include "core/errors/error.h"

#include <algorithm>

namespace Corvane {

using namespace DOCDRV;

void TPaint::SetPacked(uint32_t packed)
{
    // At eight bits each, a packed value has room for four components.
    if (Color.Components().size() > 4) throw CDrvException(Error::WrongComponentCount);
    Color.SetPacked(packed);
    Pattern = nullptr;
}

void TPaint::SetComponents(std::span<const uint8_t> components)
{
    if (components.size() != Color.Components().size()) throw CDrvException(Error::WrongComponentCount);
    Color.SetBytes(components);
    Pattern = nullptr;
}

void TPaint::SetComponents(std::span<const float> components)
{
    if (components.size() != Color.Components().size()) throw CDrvException(Error::WrongComponentCount);
    Color.SetComponents(components);
    Pattern = nullptr;
}

void TGraphicsState::SetPageCoords(int32_t mode)
{
    PageCoords = mode;
    FontOrigin = mode == PDF_COORDS_TOP_DOWN ? PDF_FONT_ORIGIN_TOP : PDF_FONT_ORIGIN_BASELINE;
    // A direct matrix would otherwise keep hiding the new mode.
    DirectMatrix.reset();
}

void TGraphicsState::KeepCoords(const TGraphicsState& before)
{
    PageCoords = before.PageCoords;
    FontOrigin = before.FontOrigin;
}

void TGraphicsState::SetDash(std::span<const double> lengths, int32_t phase)
{
    constexpr size_t kMaxLengths = 64;
    lengths = lengths.first(std::min(lengths.size(), kMaxLengths));
    // Not-a-number is refused too.
    if (!std::ranges::all_of(lengths, [](double length) { return length >= 0; }))
        throw CDrvException(Error::InvalidValue);
    if (lengths.empty()) phase = 0;

    // The scale of this moment is built in: a length of 3 under a scale of 2 is kept as 6, and
    // later transformations don't change it.
    const double scale = Matrix.Scale();
    Dash = {.Phase = phase};
    for (const double length : lengths) Dash.Lengths.push_back(static_cast<float>(length * scale));
}

} // namespace Corvane
