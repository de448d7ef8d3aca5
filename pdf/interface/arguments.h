#pragma once

#include "core/errors/error.h"
#include "core/text/text_string.h"
#include "core/text/text_view.h"

#include <corvane.h>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// What the host hands over, in the form that the library works with. Twins for 8-bit and UTF-16 text read the same:
//
//     return Succeeded(pdf, "SetDocInfo", [&](CPDFDocInfo& info) { info.Set(type, Text(pdf, value)); });
namespace Corvane {

// A text, empty for null. An 8-bit one is Windows-1252, or UTF-8 when the host has said so.
DOCDRV::CString Text(IPDF* pdf, const char* text);
DOCDRV::CString Text(IPDF* pdf, const char16_t* text);

// An 8-bit text as UTF-16, or nothing unless the host has said that it writes UTF-8.
std::optional<std::u16string> FromUTF8(IPDF* pdf, std::string_view text);

// The same for one that must not be empty.
template <class Char>
DOCDRV::CString RequiredText(IPDF* pdf, const Char* text)
{
    if (!text || !*text) throw DOCDRV::CDrvException(DOCDRV::Error::StringIsNull);
    return Text(pdf, text);
}

// Of the two texts that a record has for one thing, the 8-bit one unless it's empty.
inline DOCDRV::CString FirstText(IPDF* pdf, const char* text, const char16_t* otherwise)
{
    return text && *text ? Text(pdf, text) : Text(pdf, otherwise);
}

// What a pointer leads to that must not be null.
template <class Type>
Type& Required(Type* pointer)
{
    if (!pointer) throw DOCDRV::CDrvException(DOCDRV::Error::PointerIsNull);
    return *pointer;
}

// A text that is set in a font, as long as the host keeps it. An 8-bit one is in the font's code page, unless the host
// has said that it's UTF-8.
class CFontText
{
public:
    CFontText(IPDF* pdf, std::string_view text);
    CFontText(IPDF* pdf, std::u16string_view text);
    CFontText(const CFontText&) = delete;
    CFontText& operator=(const CFontText&) = delete;
    operator DOCDRV::TextView() const { return m_text; }

private:
    std::u16string m_converted;
    DOCDRV::TextView m_text;
};

// What a text consists of, nothing for null.
template <class Char>
std::basic_string_view<Char> View(const Char* text)
{
    return text ? std::basic_string_view<Char>(text) : std::basic_string_view<Char>();
}
template <class Char>
std::basic_string_view<Char> View(const Char* text, uint32_t length)
{
    return {text, text ? length : 0};
}

// Throws unless the value is one of the constants from 0 to the last.
void CheckEnum(int32_t value, int32_t last);

// A path as the C library takes it, empty for null.
std::string Path(const char* path);
std::string Path(const char16_t* path);

} // namespace Corvane
