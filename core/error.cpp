/*
 * Looks up the text of a message by its number, in a switch whose cases come from including
 * messages.inc between macro definitions. A number without a case gives null, so callers have to
 * check the result.
 */
#include "core/error.h"

namespace DOCDRV {

const char* MessageText(int32_t number)
{
    switch (number) {
#define MESSAGE(number, kind, name, text)                                                                              \
    case number: return text;                                                                                          \
        #define TEXT(number, text)                                                                                     \
    case number:                                                                                                       \
        return text;
#include "core/messages.inc"
#undef MESSAGE
#undef TEXT
    default: return nullptr;
    }
}

} // namespace DOCDRV
