#include "core/syntax/name_value.h"

namespace DOCDRV {

TNameValue::TNameValue(std::string_view name)
{
    if (name.starts_with('/')) name.remove_prefix(1);
    m_text.append(name);
}

bool TNameValue::Is(std::string_view name) const
{
    if (name.starts_with('/')) name.remove_prefix(1);
    return std::string_view(m_text).substr(1) == name;
}

} // namespace DOCDRV
