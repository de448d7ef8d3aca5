#include "core/text/text_compare.h"

namespace DOCDRV {

int CompareStr(TextView a, TextView b, TextMatch match)
{
    size_t i = 0;
    size_t j = 0;
    while (i < a.size() && j < b.size()) {
        if (IgnoresSpaces(match) && a[i] == ' ') {
            ++i;
        } else if (IgnoresSpaces(match) && b[j] == ' ') {
            ++j;
        } else {
            const char16_t left = IgnoresCase(match) ? ToLowerAscii(a[i]) : a[i];
            const char16_t right = IgnoresCase(match) ? ToLowerAscii(b[j]) : b[j];
            if (left != right) return left < right ? -1 : 1;
            ++i;
            ++j;
        }
    }
    return static_cast<int>(i < a.size()) - static_cast<int>(j < b.size());
}

} // namespace DOCDRV
