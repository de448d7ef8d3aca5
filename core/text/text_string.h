#pragma once

#include "core/base/bytes.h"
#include "core/text/text_view.h"

#include <compare>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <variant>

namespace DOCDRV {

// A text of the document: a title, the contents of an annotation, the name of a file. It holds WinAnsi or UTF-16,
// whichever it was given, and is compared by its characters, not by how they are held.
class CString
{
public:
    CString() = default;
    // By assignment: with GCC 12 a variant of strings is undefined when memory runs out in its copy constructor.
    CString(const CString& other) { *this = other; }
    CString(CString&&) = default;
    CString& operator=(const CString&) = default;
    CString& operator=(CString&&) = default;
    explicit CString(std::string_view ansi) : m_text(std::string(ansi)) {}
    explicit CString(std::u16string_view text) : m_text(std::u16string(text)), m_form(PdfForm::UTF16) {}
    // Bytes that are no text, such as a checksum.
    static CString FromRaw(std::span<const uint8_t> bytes);
    // The text of a string in a PDF file. PdfBytes gives the same bytes again, unless they had a mark other than
    // that of big-endian UTF-16.
    static CString FromPdf(std::span<const uint8_t> bytes);

    bool IsEmpty() const { return Length() == 0; }
    bool IsUTF16() const { return std::holds_alternative<std::u16string>(m_text); }
    // In characters as they are held: bytes or UTF-16 units.
    size_t Length() const;
    // The Unicode value of such a character.
    char16_t operator[](size_t i) const;

    // Hands the text out to the caller of the library: one of the pointers is set, or none when the text is empty.
    // They stay valid until the text changes. Returns the length.
    size_t GetText(const char*& ansi, const char16_t*& utf16) const;
    // The same pointer, of whichever kind it is.
    const void* Data() const;
    std::u16string UTF16() const;
    // With a question mark for what WinAnsi lacks.
    std::string Ansi() const;
    bool IsAnsiCompatible() const;
    // The bytes or units as they are held.
    operator TextView() const;

    // The bytes of the text as a string of a PDF file, before escapes and encryption: PDFDocEncoding for what was
    // given as WinAnsi, big-endian UTF-16 after its mark for what was given as UTF-16.
    Bytes PdfBytes() const;
    // PDFDocEncoding whenever it has all the characters, or always UTF-16. Names that others repeat byte for byte,
    // and the sorted keys of one name tree, need a form that doesn't depend on how the text was given.
    Bytes ShortestPdfBytes() const;
    Bytes UTF16PdfBytes() const;

    // Keeps at most that many characters.
    void Truncate(size_t length);
    // Removes spaces and no-break spaces.
    void RemoveSpaces();

    // Whether the other text occurs in this one when the case of A to Z is ignored. Nothing contains an empty text but
    // another one.
    bool ContainsNoCase(const CString& other) const;

    friend bool operator==(const CString& a, const CString& b);
    friend std::weak_ordering operator<=>(const CString& a, const CString& b);

private:
    enum class PdfForm : uint8_t { Shortest, UTF16, Raw };

    std::variant<std::string, std::u16string> m_text;
    PdfForm m_form = PdfForm::Shortest;
};

// For the caller of the library, who gets no empty texts.
inline const char* TextOrNull(const std::string& text)
{
    return text.empty() ? nullptr : text.c_str();
}

} // namespace DOCDRV
