#include "core/syntax/name_value.h"

namespace DOCDRV {

TNameValue::TNameValue(std::string_view name)
{
    if (name.starts_with('/')) name.remove_prefix(1);
    m_text.append(name);
}

TNameValue TNameValue::FromHost(const CString& text)
{
    const TNameValue name(text.Ansi());
    return text.IsUTF16() || !name.IsUTF8() ? FromText(text) : name;
}

bool TNameValue::IsUTF8() const
{
    bool isOther = false;
    ConvUTF8ToUTF16(m_text, &isOther);
    return !isOther;
}

CString TNameValue::ToText() const
{
    const std::string bytes = m_text.substr(1);
    const CString text = IsUTF8() ? CString(ConvUTF8ToUTF16(bytes)) : CString(bytes);
    return text.IsAnsiCompatible() ? CString(text.Ansi()) : text;
}

std::string TNameValue::ForHost() const
{
    const CString text = ToText();
    return text.IsUTF16() ? m_text.substr(1) : text.Ansi();
}

bool TNameValue::Is(std::string_view name) const
{
    if (name.starts_with('/')) name.remove_prefix(1);
    return std::string_view(m_text).substr(1) == name;
}

} // namespace DOCDRV
