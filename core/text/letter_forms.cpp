#include "core/text/letter_forms.h"

#include <algorithm>
#include <iterator>

namespace DOCDRV {

namespace {

#include "core/text/letter_forms.inc"

} // namespace

std::u16string WithPlainLetters(std::u16string_view text)
{
    std::u16string plain;
    for (const char16_t unit : text) {
        const auto* const form = std::ranges::lower_bound(kLetterForms, unit, {}, &TLetterForm::Form);
        if (form != std::end(kLetterForms) && form->Form == unit)
            plain += form->Letters;
        else
            plain += unit;
    }
    return plain;
}

} // namespace DOCDRV
