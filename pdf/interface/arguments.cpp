#include "pdf/interface/arguments.h"

#include "core/text/utf.h"
#include "pdf/content/drawing.h"
#include "pdf/ground/core.h"

#include <optional>

namespace Corvane {

using DOCDRV::CString;

namespace {

bool IsCJKUnicode(int32_t codePage)
{
    return codePage > PDF_CP_UNICODE && codePage <= 56;
}

} // namespace

std::optional<std::u16string> FromUTF8(IPDF* pdf, std::string_view text)
{
    auto& core = static_cast<CPDFCore&>(*pdf);
    if (!core.Settings.IsUTF8()) return std::nullopt;
    bool illegal = false;
    std::u16string converted = DOCDRV::ConvUTF8ToUTF16(text, &illegal);
    if (illegal) core.ErrorLog.Add("font/drv_unicode", "Illegal UTF-8 sequence!");
    return converted;
}

CString Text(IPDF* pdf, const char* text)
{
    if (!text) return {};
    const auto converted = FromUTF8(pdf, text);
    if (!converted) return CString(text);
    const CString utf16(*converted);
    return utf16.IsAnsiCompatible() ? CString(utf16.Ansi()) : utf16;
}

CString Text(IPDF*, const char16_t* text)
{
    return text ? CString(text) : CString();
}

CFontText::CFontText(IPDF* pdf, std::string_view text) : m_text(text)
{
    auto converted = FromUTF8(pdf, text);
    if (converted) m_text = m_converted = std::move(*converted);
}

CFontText::CFontText(IPDF* pdf, std::u16string_view text) : m_text(text)
{
    const IFont* const font = static_cast<CPDFCore&>(*pdf).In<CPDFDrawing>().State().Font.Font;
    if (font && IsCJKUnicode(font->CodePage) && !text.empty()) throw CDrvException(Error::CJKCodePageNeedsAnsi);
}

void CheckEnum(int32_t value, int32_t last)
{
    if (value < 0 || value > last) throw CDrvException(Error::EnumConstantNotDefined);
}

std::string Path(const char* path)
{
    return path ? path : "";
}

std::string Path(const char16_t* path)
{
    return path ? DOCDRV::ConvUTF16ToUTF8(path) : "";
}

} // namespace Corvane
