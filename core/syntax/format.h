#pragma once

#include "core/base/bytes.h"
#include "core/syntax/object_ref.h"

#include <concepts>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>

namespace DOCDRV {

// One argument of a formatted write, whatever its type was.
class FormatArg
{
public:
    enum class Kind : uint8_t { Signed, Unsigned, Real, Text, Text16, Reference };

    template <std::signed_integral Int>
    constexpr FormatArg(Int value) : m_kind(Kind::Signed), m_signed(value)
    {}
    template <std::unsigned_integral Int>
    constexpr FormatArg(Int value) : m_kind(Kind::Unsigned), m_unsigned(value)
    {}
    template <std::floating_point Real>
    constexpr FormatArg(Real value) : m_kind(Kind::Real), m_real(value)
    {}
    constexpr FormatArg(std::string_view text) : m_kind(Kind::Text), m_text(text) {}
    FormatArg(const std::string& text) : FormatArg(std::string_view(text)) {}
    constexpr FormatArg(const char* text) : FormatArg(text ? std::string_view(text) : std::string_view("NULL")) {}
    constexpr FormatArg(std::u16string_view text) : m_kind(Kind::Text16), m_text16(text) {}
    FormatArg(const std::u16string& text) : FormatArg(std::u16string_view(text)) {}
    constexpr FormatArg(const char16_t* text) : FormatArg(text ? std::u16string_view(text) : std::u16string_view()) {}
    constexpr FormatArg(TObjectRef reference) : m_kind(Kind::Reference), m_reference(reference) {}
    FormatArg(std::nullptr_t) = delete;
    FormatArg(bool) = delete;

    Kind GetKind() const { return m_kind; }
    int64_t Signed() const { return m_signed; }
    uint64_t Unsigned() const { return m_unsigned; }
    double Real() const { return m_real; }
    std::string_view Text() const { return m_text; }
    std::u16string_view Text16() const { return m_text16; }
    TObjectRef Reference() const { return m_reference; }

private:
    Kind m_kind;
    union {
        int64_t m_signed;
        uint64_t m_unsigned;
        double m_real;
        std::string_view m_text;
        std::u16string_view m_text16;
        TObjectRef m_reference;
    };
};

// A format text that was checked against its arguments when it was compiled.
//
//   %d  signed integer            %f  real number as PDF likes it: ".5", "12", never an exponent
//   %l  the same, at least 2 digits (as many as a precision says)
//   %u  unsigned integer          %x %X  hexadecimal, 2 digits (as many as a precision says)
//   %s  8-bit text                %S  UTF-16 text, narrowed to Windows-1252
//   %n  PDF name with its "/"     %N  UTF-16 name without it
//   %R  reference "12 0 R"        %.3f  at most 3 decimals instead of 5
template <class... Args>
class FormatString
{
public:
    consteval FormatString(const char* text) : m_text(text)
    {
        const char accepted[] = {AcceptedLetters<std::remove_cvref_t<std::decay_t<Args>>>()..., '\0'};
        size_t argument = 0;
        for (const char* p = text; *p; ++p) {
            if (*p != '%') continue;
            if (*++p == '%') continue;
            if (*p == '.') p += 2;
            if (argument == sizeof...(Args)) throw "more conversions than arguments";
            if (Group(*p) != accepted[argument++]) throw "an argument has another type than its conversion";
        }
        if (argument != sizeof...(Args)) throw "more arguments than conversions";
    }
    const char* Text() const { return m_text; }

private:
    static consteval char Group(char letter)
    {
        switch (letter) {
        case 'd':
        case 'l': return 'd';
        case 'u':
        case 'x':
        case 'X': return 'u';
        case 'f': return 'f';
        case 's':
        case 'n': return 's';
        case 'S':
        case 'N': return 'S';
        case 'R': return 'R';
        default: throw "unknown conversion";
        }
    }
    template <class Arg>
    static consteval char AcceptedLetters()
    {
        if constexpr (std::signed_integral<Arg>)
            return 'd';
        else if constexpr (std::unsigned_integral<Arg>)
            return 'u';
        else if constexpr (std::floating_point<Arg>)
            return 'f';
        else if constexpr (std::same_as<Arg, TObjectRef>)
            return 'R';
        else if constexpr (std::convertible_to<Arg, std::u16string_view>)
            return 'S';
        else
            return 's';
    }

    const char* m_text;
};

// Appends the formatted text. For formats that are known only at run time, such as messages: an
// argument that doesn't fit its conversion is written in the way of its own type.
void FormatTo(Bytes& out, const char* format, std::span<const FormatArg> args);
std::string FormatText(const char* format, std::span<const FormatArg> args);

template <class... Args>
std::string Format(FormatString<std::type_identity_t<Args>...> format, const Args&... args)
{
    const FormatArg list[] = {FormatArg(args)..., FormatArg(0)};
    return FormatText(format.Text(), std::span(list, sizeof...(Args)));
}

// Appends a real number with at most that many decimals, in the form of %f.
void AppendReal(Bytes& out, double value, int decimals = 5);

// The same with a digit before the point, for texts that aren't PDF syntax.
std::string FormatReal(double value);

} // namespace DOCDRV
