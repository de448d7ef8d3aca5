#pragma once

#include <string>
#include <string_view>

namespace DOCDRV {

// A text with its letters in place of ligatures, of the forms that Arabic letters take beside each other, and of the
// duplicates that some Chinese characters have. Fonts may name either.
std::u16string WithPlainLetters(std::u16string_view text);

} // namespace DOCDRV
