#include "pdf/pages/resource_list.h"

#include "core/syntax/format.h"
#include "pdf/writer/writer.h"

#include <algorithm>
#include <map>
#include <unordered_map>

namespace Corvane {

using namespace DOCDRV;

namespace {

// Where resources of a kind stand.
size_t CategoryOf(TResourceKind kind)
{
    if (kind == TResourceKind::Image || kind == TResourceKind::PostScript) kind = TResourceKind::Template;
    if (kind == TResourceKind::OptionalContent || kind == TResourceKind::Unknown) kind = TResourceKind::Properties;
    const auto& categories = CResourceList::kCategories;
    return static_cast<size_t>(std::ranges::find(categories, kind, &CResourceList::TCategory::Kind) - categories);
}

} // namespace

// The resources of one category. It's in use, as an object of its own, from when several lists are found to share it.
class CResourceList::CDictionary : public CBaseObject
{
public:
    explicit CDictionary(std::span<const TEntry> entries)
    {
        for (const TEntry& entry : entries) Add(entry);
    }

    std::span<const TEntry> Entries() const { return m_entries; }
    bool HasImages() const { return m_hasImages; }

    void Add(TEntry entry)
    {
        m_hasImages |= entry.Resource->Kind() == TResourceKind::Image;
        m_entries.push_back(std::move(entry));
    }

    void Replace(std::string_view name, CBaseResource& other)
    {
        const TEntry* const entry = Find(name);
        if (!entry) return;
        const auto place = static_cast<size_t>(entry - m_entries.data());
        if (m_index) {
            m_index->ByResource.emplace(&other, place);
            m_index->ByResource.erase(entry->Resource);
        }
        m_entries[place].Resource = &other;
    }

    const TEntry* Find(std::string_view name) const
    {
        if (m_entries.size() <= kFew) return Search(name, &TEntry::Name);
        const auto found = Index().ByName.find(name);
        return found == Index().ByName.end() ? nullptr : &m_entries[found->second];
    }

    const TEntry* Find(const CBaseResource& resource) const
    {
        if (m_entries.size() <= kFew) return Search(&resource, &TEntry::Resource);
        const auto found = Index().ByResource.find(&resource);
        return found == Index().ByResource.end() ? nullptr : &m_entries[found->second];
    }

    void ForEachChild(const Visitor& visit) const override
    {
        for (const TEntry& entry : m_entries) visit(*entry.Resource);
    }

    void Write(CPDFWriter& writer) override
    {
        writer.BeginDictionary(*this);
        WriteEntries(writer.Out());
        writer.EndDictionary();
    }

    void WriteEntries(CStream& out) const
    {
        for (const auto& [resource, name] : m_entries) {
            if (resource->IsUsed()) out.Printf("%n %R", name, resource->Reference());
        }
    }

private:
    static constexpr size_t kFew = 16; // are searched faster without an index

    struct TIndex {
        std::map<std::string, size_t, std::less<>> ByName;
        std::unordered_map<const CBaseResource*, size_t> ByResource;
        size_t Count = 0; // of the entries that it knows
    };

    const TEntry* Search(const auto& wanted, auto member) const
    {
        const auto entry = std::ranges::find(m_entries, wanted, member);
        return entry == m_entries.end() ? nullptr : &*entry;
    }

    const TIndex& Index() const
    {
        if (!m_index) m_index = std::make_unique<TIndex>();
        for (size_t& i = m_index->Count; i < m_entries.size(); ++i) {
            m_index->ByName.emplace(m_entries[i].Name, i);
            m_index->ByResource.emplace(m_entries[i].Resource, i);
        }
        return *m_index;
    }

    std::vector<TEntry> m_entries;
    mutable std::unique_ptr<TIndex> m_index;
    bool m_hasImages = false;
};

const CResourceList::CDictionary* CResourceList::Dictionary(TResourceKind kind) const
{
    return m_dictionaries[CategoryOf(kind)].get();
}

std::string CResourceList::Use(CBaseResource& resource)
{
    resource.SetUsed();
    const CDictionary* const dictionary = Dictionary(resource.Kind());
    if (const TEntry* const entry = dictionary ? dictionary->Find(resource) : nullptr) return entry->Name;

    std::string name = resource.Name();
    for (int i = 1; dictionary && dictionary->Find(name); i += 2) name = Format("/CH%d", i);
    Add(resource, name);
    return name;
}

void CResourceList::Add(TResourceKind kind, CBaseResource& resource, std::string name)
{
    auto& dictionary = m_dictionaries[CategoryOf(kind)];
    if (dictionary.use_count() != 1 || dictionary->IsUsed()) dictionary = std::make_shared<CDictionary>(Entries(kind));
    dictionary->Add({&resource, std::move(name)});
}

void CResourceList::Replace(TResourceKind kind, std::string_view name, CBaseResource& other)
{
    auto& dictionary = m_dictionaries[CategoryOf(kind)];
    if (dictionary.use_count() != 1 || dictionary->IsUsed()) dictionary = std::make_shared<CDictionary>(Entries(kind));
    dictionary->Replace(name, other);
}

void CResourceList::Share(TResourceKind kind, const CResourceList& other)
{
    m_dictionaries[CategoryOf(kind)] = other.m_dictionaries[CategoryOf(kind)];
}

void CResourceList::SetKeptEntries(std::vector<TKeptEntry> entries)
{
    m_kept = entries.empty() ? nullptr : std::make_shared<const std::vector<TKeptEntry>>(std::move(entries));
}

bool CResourceList::Has(const CBaseResource& resource) const
{
    const CDictionary* const dictionary = Dictionary(resource.Kind());
    return dictionary && dictionary->Find(resource);
}

CBaseResource* CResourceList::Find(TResourceKind kind, std::string_view name) const
{
    CBaseResource* const resource = FindAny(kind, name);
    return resource && resource->Kind() != TResourceKind::Unknown ? resource : nullptr;
}

CBaseResource* CResourceList::FindAny(TResourceKind kind, std::string_view name) const
{
    const CDictionary* const dictionary = Dictionary(kind);
    const TEntry* const entry = dictionary ? dictionary->Find(name) : nullptr;
    return entry ? entry->Resource : nullptr;
}

std::span<const CResourceList::TEntry> CResourceList::Entries(TResourceKind kind) const
{
    const CDictionary* const dictionary = Dictionary(kind);
    return dictionary ? dictionary->Entries() : std::span<const TEntry>();
}

bool CResourceList::IsEmpty() const
{
    return std::ranges::none_of(m_dictionaries, [](const auto& dictionary) { return dictionary != nullptr; });
}

void CResourceList::ForEachChild(const CBaseObject::Visitor& visit) const
{
    for (const auto& dictionary : m_dictionaries) {
        if (!dictionary) continue;
        if (dictionary.use_count() > 1) dictionary->SetUsed();
        if (dictionary->IsUsed())
            visit(*dictionary);
        else
            dictionary->ForEachChild(visit);
    }
    if (!m_kept) return;
    for (const TKeptEntry& entry : *m_kept) VisitObjects(entry.Value, visit);
}

std::string_view CResourceList::ProcSet() const
{
    if (IsEmpty() || (m_kept && FindEntry(*m_kept, "/ProcSet"))) return {};
    const CDictionary* const xObjects = Dictionary(TResourceKind::Image);
    if (xObjects && xObjects->HasImages()) return "/ProcSet[/PDF/Text/ImageB/ImageC/ImageI]";
    return Dictionary(TResourceKind::Font) ? "/ProcSet[/PDF/Text]" : "/ProcSet[/PDF]";
}

void CResourceList::Write(CPDFWriter& writer, const CBaseObject& owner) const
{
    CStream& out = writer.Out();
    out.Write("/Resources<<");
    out.Write(ProcSet());
    for (const auto& [key, kind] : kCategories) {
        const CDictionary* const dictionary = Dictionary(kind);
        if (!dictionary) continue;
        if (dictionary->IsNumbered()) {
            writer.WriteReference(key, dictionary);
        } else {
            out.Printf("%s<<", key);
            dictionary->WriteEntries(out);
            out.Write(">>");
        }
    }
    if (m_kept) writer.WriteKeptEntries(*m_kept, owner.Reference());
    out.Write(">>");
}

} // namespace Corvane
