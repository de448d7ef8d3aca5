#pragma once

#include "core/objects/base_resource.h"

#include <array>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Corvane {

// The resources that the content of a page, template or pattern refers to, each by a name that no other has there.
// They belong to the document.
//
// Thousands of imported pages may have the same thousands of resources. So the copies of a list share its dictionaries,
// which are then objects of their own in the file, until one of the copies adds something.
class CResourceList
{
public:
    struct TEntry {
        DOCDRV::CBaseResource* Resource;
        std::string Name; // with its "/"
    };

    // The keys of the dictionaries, each with a kind of the resources that stand there.
    static constexpr struct TCategory {
        std::string_view Key;
        DOCDRV::TResourceKind Kind;
    } kCategories[] = {
        {"/ColorSpace", DOCDRV::TResourceKind::ColorSpace},
        {"/ExtGState", DOCDRV::TResourceKind::ExtGState},
        {"/Font", DOCDRV::TResourceKind::Font},
        {"/Pattern", DOCDRV::TResourceKind::Pattern},
        {"/Shading", DOCDRV::TResourceKind::Shading},
        {"/XObject", DOCDRV::TResourceKind::Template},
        {"/Properties", DOCDRV::TResourceKind::Properties},
    };

    // The name for content that refers to the resource, which thereby becomes a part of the file.
    std::string Use(DOCDRV::CBaseResource& resource);
    // Lists a resource by the name that content from a file has for it. It may have several.
    void Add(DOCDRV::CBaseResource& resource, std::string name) { Add(resource.Kind(), resource, std::move(name)); }
    // The same among those of a kind, where one of the kind Unknown can stand too.
    void Add(DOCDRV::TResourceKind kind, DOCDRV::CBaseResource& resource, std::string name);
    // Lets a name mean another resource of the same category.
    void Replace(DOCDRV::TResourceKind kind, std::string_view name, DOCDRV::CBaseResource& other);
    // Takes the other list's dictionary for resources of that kind in place of its own.
    void Share(DOCDRV::TResourceKind kind, const CResourceList& other);
    // What else the dictionary of resources held in its file.
    void SetKeptEntries(std::vector<DOCDRV::TKeptEntry> entries);

    bool Has(const DOCDRV::CBaseResource& resource) const;

    // What content means by the name where it refers to resources of that kind; never one of the kind Unknown. Images,
    // templates and PostScript are all drawn in the same way and share their names, and so do layers and properties.
    DOCDRV::CBaseResource* Find(DOCDRV::TResourceKind kind, std::string_view name) const;
    // The same with those of the kind Unknown.
    DOCDRV::CBaseResource* FindAny(DOCDRV::TResourceKind kind, std::string_view name) const;

    // Those that share their names with that kind, unknown ones too, in the order in which they were added.
    std::span<const TEntry> Entries(DOCDRV::TResourceKind kind) const;
    bool IsEmpty() const;
    void Clear() { *this = {}; }

    void ForEachChild(const DOCDRV::CBaseObject::Visitor& visit) const;
    // Writes the entry of the dictionary that has these resources.
    void Write(CPDFWriter& writer, const DOCDRV::CBaseObject& owner) const;

private:
    class CDictionary;

    const CDictionary* Dictionary(DOCDRV::TResourceKind kind) const;
    std::string_view ProcSet() const;

    std::array<std::shared_ptr<CDictionary>, std::size(kCategories)> m_dictionaries;
    std::shared_ptr<const std::vector<DOCDRV::TKeptEntry>> m_kept;
};

} // namespace Corvane
