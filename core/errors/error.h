#pragma once

#include <cstdint>

namespace DOCDRV {

// The kind of a failure: one bit of the negated code. Fatal failures empty the user's document.
enum class ErrorClass : int32_t {
    Warning = 1 << 25,
    State = 1 << 26,
    Argument = 1 << 27,
    Font = 1 << 28,
    Fatal = 1 << 29,
    File = 1 << 30,
};

constexpr int32_t MakeCode(ErrorClass kind, int32_t message)
{
    return -(static_cast<int32_t>(kind) | message);
}

// The number of the message that a code selects.
constexpr int32_t MessageNumber(int32_t code)
{
    return static_cast<int32_t>((0u - static_cast<uint32_t>(code)) & 0xFFFFFFu);
}

// The class bits of a code, as the error callback gets them.
constexpr int32_t ClassBits(int32_t code)
{
    return static_cast<int32_t>((0u - static_cast<uint32_t>(code)) & 0xFF000000u);
}

constexpr bool IsOfClass(int32_t code, ErrorClass kind)
{
    return (ClassBits(code) & static_cast<int32_t>(kind)) != 0;
}

// The same message raised in another class than its usual one.
constexpr int32_t InClass(ErrorClass kind, int32_t code)
{
    return MakeCode(kind, MessageNumber(code));
}

// The code of a failure after which the document can't go on, whatever its usual class.
constexpr int32_t MadeFatal(int32_t code)
{
    return MakeCode(ErrorClass::Fatal, -code);
}

// The codes by name, each in its usual class: Error::OutOfMemory is 0xDFFFFF8F.
namespace Error {
#define MESSAGE(number, kind, name, text) inline constexpr int32_t name = MakeCode(ErrorClass::kind, number);
#define TEXT(number, text)
#include "core/errors/messages.inc"
#undef MESSAGE
#undef TEXT
} // namespace Error

// The text of a message number, beginning with "%s: ", or null for a number without one.
const char* MessageText(int32_t number);

// The message of a code as the error log has it, without the name of a function.
const char* LogText(int32_t code);

// What is thrown inside the library. The function that the caller called reports it. Nobody else catches it, but to
// clean up or to get over damage of a file where it's met.
class CDrvException
{
public:
    explicit constexpr CDrvException(int32_t code) : m_code(code) {}
    constexpr int32_t Code() const { return m_code; }

private:
    int32_t m_code;
};

// Whether a failure comes from what a file holds, so that the rest of it can still be read.
constexpr bool IsDamage(const CDrvException& error)
{
    return error.Code() != Error::ErrorReadingFile && !IsOfClass(error.Code(), ErrorClass::Fatal);
}

} // namespace DOCDRV
