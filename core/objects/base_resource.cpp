#include "core/objects/base_resource.h"

#include "core/bytes/random.h"

#include <string_view>

namespace DOCDRV {

namespace {

constexpr std::string_view Prefix(TResourceKind kind)
{
    switch (kind) {
    case TResourceKind::ColorSpace: return "/CS";
    case TResourceKind::ExtGState: return "/GS";
    case TResourceKind::Font: return "/FT";
    case TResourceKind::Pattern: return "/PT";
    case TResourceKind::Shading: return "/SH";
    case TResourceKind::Template: return "/TL";
    case TResourceKind::Image: return "/IM";
    case TResourceKind::PostScript: return "/PS";
    case TResourceKind::OptionalContent: return "/OC";
    case TResourceKind::Properties: return "/PR";
    case TResourceKind::Unknown: return "/UN";
    }
    return "/";
}

} // namespace

const std::string& CBaseResource::Name()
{
    if (m_name.empty()) m_name = std::string(Prefix(m_kind)) + NameGenerator().Letters();
    return m_name;
}

} // namespace DOCDRV
