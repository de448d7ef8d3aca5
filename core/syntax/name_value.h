#pragma once

#include "core/text/text_string.h"
#include "core/text/utf.h"

#include <compare>
#include <string>
#include <string_view>

namespace DOCDRV {

// A PDF name, such as /F1: the bytes that it stands for, without escapes, as it came from a file or was given.
// "%n" writes its text.
class TNameValue
{
public:
    TNameValue() = default;
    // Here and in Is, the "/" may be missing.
    explicit TNameValue(std::string_view name);
    // The name for a text, which a PDF name holds as UTF-8.
    static TNameValue FromText(const CString& text) { return TNameValue(ConvUTF16ToUTF8(text.UTF16())); }
    // The same for what a host calls something: its 8-bit text may be a name that it got from a file.
    static TNameValue FromHost(const CString& text);

    bool IsEmpty() const { return m_text.size() == 1; }
    bool Is(std::string_view name) const;

    // With its "/", which is all that an empty name has.
    const std::string& Text() const { return m_text; }
    // Without it, for the caller of the library; null when the name is empty.
    const char* Name() const { return IsEmpty() ? nullptr : m_text.c_str() + 1; }

    // The text of a name in UTF-8, or of one in WinAnsi, as many programs write it.
    CString ToText() const;
    // The same in WinAnsi. A name that has other letters stays as it is.
    std::string ForHost() const;

    friend bool operator==(const TNameValue&, const TNameValue&) = default;
    friend auto operator<=>(const TNameValue&, const TNameValue&) = default;

private:
    bool IsUTF8() const;

    std::string m_text = "/";
};

} // namespace DOCDRV
