#include "core/text/text_string.h"

#include "core/text/encodings.h"
#include "core/text/text_compare.h"
#include "core/text/utf.h"

#include <algorithm>
#include <initializer_list>
#include <utility>

namespace DOCDRV {

namespace {

bool StartsWith(std::span<const uint8_t> bytes, std::initializer_list<uint8_t> mark)
{
    return bytes.size() >= mark.size() && std::equal(mark.begin(), mark.end(), bytes.begin());
}

// The codes that WinAnsi leaves free, for which its table shows a bullet, carry the characters that only
// PDFDocEncoding has.
char16_t AnsiCharacter(uint8_t code)
{
    const bool isFree = kWinAnsiToUnicode[code] == 0x2022 && code != 0x95 && code != 0x7F;
    return isFree ? kPDFDocToUnicode[kWinAnsiToPDFDoc[code]] : kWinAnsiToUnicode[code];
}

std::u16string ReadUnits(std::span<const uint8_t> bytes, int highByte)
{
    std::u16string text(bytes.size() / 2, u'\0');
    for (size_t i = 0; i < text.size(); ++i)
        text[i] = static_cast<char16_t>(bytes[2 * i + highByte] << 8 | bytes[2 * i + 1 - highByte]);
    return text;
}

} // namespace

CString CString::FromRaw(std::span<const uint8_t> bytes)
{
    CString text(TextOf(bytes));
    text.m_form = PdfForm::Raw;
    return text;
}

CString CString::FromPdf(std::span<const uint8_t> bytes)
{
    if (StartsWith(bytes, {0xFE, 0xFF})) return CString(ReadUnits(bytes.subspan(2), 0));
    if (StartsWith(bytes, {0xFF, 0xFE})) return CString(ReadUnits(bytes.subspan(2), 1));
    if (StartsWith(bytes, {0xEF, 0xBB, 0xBF})) {
        bool illegal = false;
        const std::u16string text = ConvUTF8ToUTF16(TextOf(bytes), &illegal);
        if (!illegal) return CString(text);
    }

    // PDFDocEncoding. A caller gets it as WinAnsi or, when that lacks a character, as UTF-16.
    std::string ansi;
    std::u16string utf16;
    bool fitsAnsi = true;
    ansi.reserve(bytes.size());
    utf16.reserve(bytes.size());
    for (const uint8_t byte : bytes) {
        const char16_t character = kPDFDocToUnicode[byte];
        if (character == 0 && byte != 0) return FromRaw(bytes);
        const uint8_t code = kPDFDocToWinAnsi[byte];
        fitsAnsi &= kWinAnsiToUnicode[code] == character;
        ansi.push_back(static_cast<char>(code));
        utf16.push_back(character);
    }
    CString text;
    if (fitsAnsi)
        text.m_text = std::move(ansi);
    else
        text.m_text = std::move(utf16);
    return text;
}

size_t CString::Length() const
{
    return std::visit([](const auto& text) { return text.size(); }, m_text);
}

char16_t CString::operator[](size_t i) const
{
    if (const auto* const utf16 = std::get_if<std::u16string>(&m_text)) return (*utf16)[i];
    const auto code = static_cast<uint8_t>(std::get<std::string>(m_text)[i]);
    return m_form == PdfForm::Raw ? code : AnsiCharacter(code);
}

size_t CString::GetText(const char*& ansi, const char16_t*& utf16) const
{
    ansi = nullptr;
    utf16 = nullptr;
    if (IsEmpty()) return 0;
    if (IsUTF16())
        utf16 = std::get<std::u16string>(m_text).c_str();
    else
        ansi = std::get<std::string>(m_text).c_str();
    return Length();
}

const void* CString::Data() const
{
    return IsEmpty() ? nullptr : std::visit([](const auto& text) -> const void* { return text.c_str(); }, m_text);
}

std::u16string CString::UTF16() const
{
    if (const auto* const utf16 = std::get_if<std::u16string>(&m_text)) return *utf16;
    std::u16string text(Length(), u'\0');
    for (size_t i = 0; i < text.size(); ++i) text[i] = (*this)[i];
    return text;
}

std::string CString::Ansi() const
{
    if (const auto* const ansi = std::get_if<std::string>(&m_text)) return *ansi;
    std::string text;
    for (const char16_t unit : std::get<std::u16string>(m_text))
        text.push_back(static_cast<char>(UnicodeToWinAnsi(unit)));
    return text;
}

bool CString::IsAnsiCompatible() const
{
    const auto* const utf16 = std::get_if<std::u16string>(&m_text);
    return !utf16 ||
           std::all_of(utf16->begin(), utf16->end(), [](char16_t unit) { return unit < 128 || FindWinAnsiCode(unit); });
}

CString::operator TextView() const
{
    return std::visit([](const auto& text) { return TextView(text); }, m_text);
}

Bytes CString::PdfBytes() const
{
    return m_form == PdfForm::UTF16 ? UTF16PdfBytes() : ShortestPdfBytes();
}

Bytes CString::ShortestPdfBytes() const
{
    Bytes bytes;
    bytes.reserve(Length());
    if (const auto* const ansi = std::get_if<std::string>(&m_text)) {
        bytes.assign(ansi->begin(), ansi->end());
        if (m_form == PdfForm::Raw) return bytes;
        for (uint8_t& byte : bytes) byte = kWinAnsiToPDFDoc[byte];
    } else {
        for (const char16_t unit : std::get<std::u16string>(m_text)) {
            const uint8_t code = FindPDFDocCode(unit);
            if (code == 0 && unit != 0) return UTF16PdfBytes();
            bytes.push_back(code);
        }
    }
    // Text that begins like a mark of UTF-16 would be read as such.
    const bool looksMarked = StartsWith(bytes, {0xFE, 0xFF}) || StartsWith(bytes, {0xFF, 0xFE});
    return looksMarked ? UTF16PdfBytes() : bytes;
}

Bytes CString::UTF16PdfBytes() const
{
    if (IsEmpty()) return {};
    Bytes bytes{0xFE, 0xFF};
    bytes.reserve(2 + 2 * Length());
    for (size_t i = 0; i < Length(); ++i) {
        const char16_t unit = (*this)[i];
        bytes.push_back(static_cast<uint8_t>(unit >> 8));
        bytes.push_back(static_cast<uint8_t>(unit));
    }
    return bytes;
}

void CString::Truncate(size_t length)
{
    if (length >= Length()) return;
    // A surrogate pair goes as a whole.
    if (IsUTF16() && length > 0 && IsHighSurrogate((*this)[length - 1])) --length;
    std::visit([&](auto& text) { text.resize(length); }, m_text);
}

void CString::RemoveSpaces()
{
    std::visit([](auto& text) { std::erase_if(text, [](auto c) { return c == 0x20 || c == 0xA0; }); }, m_text);
}

bool CString::ContainsNoCase(const CString& other) const
{
    if (other.IsEmpty()) return IsEmpty();
    const auto folded = [](const CString& text) {
        std::u16string units = text.UTF16();
        for (char16_t& unit : units) unit = ToLowerAscii(unit);
        return units;
    };
    return folded(*this).find(folded(other)) != std::u16string::npos;
}

bool operator==(const CString& a, const CString& b)
{
    return a.Length() == b.Length() && (a <=> b) == 0;
}

std::weak_ordering operator<=>(const CString& a, const CString& b)
{
    const size_t shared = std::min(a.Length(), b.Length());
    for (size_t i = 0; i < shared; ++i) {
        if (const auto order = a[i] <=> b[i]; order != 0) return order;
    }
    return a.Length() <=> b.Length();
}

} // namespace DOCDRV
