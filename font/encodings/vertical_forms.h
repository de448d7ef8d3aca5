#pragma once

namespace DRV_FONT {

// The character under which fonts have the form of another one for vertical text, such as that of a bracket or a comma.
// A character without one stands for itself.
char32_t VerticalFormOf(char32_t character);

} // namespace DRV_FONT
