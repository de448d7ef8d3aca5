/*
 * Turns message numbers and error codes into text, with a switch whose cases messages.inc supplies
 * through macros. A number listed there twice doesn't compile.
 */
#include "core/errors/error.h"

namespace DOCDRV {

const char* MessageText(int32_t number)
{
    switch (number) {
// clang-format off
#define MESSAGE(number, kind, name, text) case number: return text;
#define TEXT(number, text) case number: return text;
// clang-format on
#include "core/errors/messages.inc"
#undef MESSAGE
#undef TEXT
    default: return nullptr;
    }
}

const char* LogText(int32_t code)
{
    // Code 0xDFFFFF8F negates to 0x20000071, whose low 24 bits select message 113.
    const char* const text = MessageText(MessageNumber(code));
    return text ? text + 4 : "Unknown error code"; // without its "%s: "
}

} // namespace DOCDRV
