#pragma once

#include "core/objects/base_resource.h"
#include "core/syntax/stream.h"

#include <string>
#include <string_view>
#include <vector>

namespace Corvane {

// The resources that the content of a page, template or pattern refers to, each by a name that no other has there.
// They belong to the document.
class CResourceList
{
public:
    struct TEntry {
        DOCDRV::CBaseResource* Resource;
        std::string Name; // with its "/"
    };

    // The name for content that refers to the resource, which thereby becomes a part of the file.
    std::string Use(DOCDRV::CBaseResource& resource);
    // Lists a resource by the name that content from a file has for it. It may have several.
    void Add(DOCDRV::CBaseResource& resource, std::string name);

    bool Has(const DOCDRV::CBaseResource& resource) const;

    // What content means by the name where it refers to resources of that kind. Images, templates and PostScript are
    // all drawn in the same way, and share their names.
    DOCDRV::CBaseResource* Find(DOCDRV::TResourceKind kind, std::string_view name) const;

    // In the order in which they were added.
    const std::vector<TEntry>& Entries() const { return m_entries; }
    bool IsEmpty() const { return m_entries.empty(); }
    void Clear() { m_entries = {}; }

    void ForEachChild(const DOCDRV::CBaseObject::Visitor& visit) const;
    // Writes the entry of the dictionary that has these resources.
    void Write(DOCDRV::CStream& out) const;

private:
    std::vector<TEntry> m_entries;
};

} // namespace Corvane
