#include "pdf/pages/resource_list.h"

#include "core/syntax/format.h"

#include <algorithm>

namespace Corvane {

using namespace DOCDRV;

namespace {

// Where resources of a kind stand.
constexpr std::string_view DictionaryOf(TResourceKind kind)
{
    switch (kind) {
    case TResourceKind::ColorSpace: return "/ColorSpace";
    case TResourceKind::ExtGState: return "/ExtGState";
    case TResourceKind::Font: return "/Font";
    case TResourceKind::Pattern: return "/Pattern";
    case TResourceKind::Shading: return "/Shading";
    case TResourceKind::Template:
    case TResourceKind::Image:
    case TResourceKind::PostScript: return "/XObject";
    case TResourceKind::OptionalContent:
    case TResourceKind::Properties: return "/Properties";
    }
    return {};
}

constexpr std::string_view kDictionaries[] = {"/ColorSpace", "/ExtGState", "/Font",      "/Pattern",
                                              "/Shading",    "/XObject",   "/Properties"};

} // namespace

std::string CResourceList::Use(CBaseResource& resource)
{
    resource.SetUsed();
    const auto entry = std::ranges::find(m_entries, &resource, &TEntry::Resource);
    if (entry != m_entries.end()) return entry->Name;

    std::string name = resource.Name();
    for (int i = 1; Find(resource.Kind(), name); i += 2) name = Format("/CH%d", i);
    Add(resource, name);
    return name;
}

void CResourceList::Add(CBaseResource& resource, std::string name)
{
    m_entries.push_back({&resource, std::move(name)});
}

bool CResourceList::Has(const CBaseResource& resource) const
{
    return std::ranges::find(m_entries, &resource, &TEntry::Resource) != m_entries.end();
}

CBaseResource* CResourceList::Find(TResourceKind kind, std::string_view name) const
{
    for (const auto& entry : m_entries) {
        if (entry.Name == name && DictionaryOf(entry.Resource->Kind()) == DictionaryOf(kind)) return entry.Resource;
    }
    return nullptr;
}

void CResourceList::ForEachChild(const CBaseObject::Visitor& visit) const
{
    for (const auto& entry : m_entries) visit(*entry.Resource);
}

void CResourceList::Write(CStream& out) const
{
    const auto has = [&](TResourceKind kind) {
        return std::ranges::any_of(m_entries, [&](const auto& entry) { return entry.Resource->Kind() == kind; });
    };
    out.Write("/Resources<<");
    if (has(TResourceKind::Image))
        out.Write("/ProcSet[/PDF/Text/ImageB/ImageC/ImageI]");
    else if (has(TResourceKind::Font))
        out.Write("/ProcSet[/PDF/Text]");
    else if (!m_entries.empty())
        out.Write("/ProcSet[/PDF]");

    for (const std::string_view dictionary : kDictionaries) {
        bool isOpen = false;
        for (const auto& [resource, name] : m_entries) {
            if (!resource->IsUsed() || DictionaryOf(resource->Kind()) != dictionary) continue;
            if (!isOpen) out.Printf("%s<<", dictionary);
            isOpen = true;
            out.Printf("%n %R", name, resource->Reference());
        }
        if (isOpen) out.Write(">>");
    }
    out.Write(">>");
}

} // namespace Corvane
