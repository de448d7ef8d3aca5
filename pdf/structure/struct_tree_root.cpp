/*
 * Holds the structure elements of a document and the numbered entries that lead from pages,
 * templates and annotations back to them. While content is drawn, Register and AddAnnot give out
 * keys, store them in the tagged objects and note in m_parents what they stand for. Complete
 * belongs after the drawing: it resolves placed templates, links and marks the elements it can
 * reach, and builds the parent tree from m_parents. Withdraw goes the other way and takes the keys
 * out of the objects again.
 */
#include "pdf/structure/struct_tree_root.h"

#include "core/errors/error.h"
#include "pdf/pages/page.h"
#include "pdf/structure/missing_pages.h"
#include "pdf/writer/writer.h"

#include <algorithm>
#include <limits>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr std::string_view kContentKey = "/StructParents";
constexpr std::string_view kAnnotKey = "/StructParent";

// Puts the elements of each template where it's shown first.
std::vector<TStructKid> WithTemplatesResolved(const std::vector<TStructKid>& kids)
{
    std::vector<TStructKid> resolved;
    // A stack, filled in reverse so that kids come off in their own order. With kids A, T, B and a
    // template T that holds X and Y, the result is A, X, Y, B.
    std::vector<TStructKid> pending(kids.rbegin(), kids.rend());
    while (!pending.empty()) {
        const TStructKid kid = pending.back();
        pending.pop_back();
        const auto* const placed = std::get_if<TPlacedTemplate>(&kid);
        if (!placed) {
            resolved.push_back(kid);
            continue;
        }
        TTaggedContent& content = *placed->Content;
        const bool wasEmptied = !content.Object->FindEntry(kContentKey);
        // A page is set at the first placement, so a later one adds nothing, and a template that
        // leads back to itself ends here. For a template inside another, the target is the outer
        // one, whose page was set before its kids were pushed.
        if (content.Page || wasEmptied) continue;
        content.Page = placed->Target->Page;
        pending.insert(pending.end(), content.Top.rbegin(), content.Top.rend());
    }
    return resolved;
}

// From the kids of an imported element.
void DropReferencesTo(const CBaseObject& annot, CBaseObject& element)
{
    const auto leadsThere = [&](const TKeptValue& kid) {
        const auto* const object = dynamic_cast<const CUnknownObj*>(ObjectOf(kid));
        const auto* const reference = std::get_if<TKeptDictionary>(object ? &object->Value : &kid);
        const TKeptValue* const target = reference ? FindEntry(reference->Entries, "/Obj") : nullptr;
        return target && ObjectOf(*target) == &annot;
    };
    auto* const imported = dynamic_cast<CUnknownObj*>(&element);
    auto* const dictionary = imported ? std::get_if<TKeptDictionary>(&imported->Value) : nullptr;
    if (!dictionary) return;
    const auto kids = std::ranges::find(dictionary->Entries, "/K", &TKeptEntry::Key);
    if (kids == dictionary->Entries.end()) return;
    auto* const shared = dynamic_cast<CUnknownObj*>(ObjectOf(kids->Value));
    // The kids may be an array or a single kid, written in place or kept as an object of their
    // own. A single kid that matches takes the whole entry with it.
    if (auto* const list = std::get_if<TKeptArray>(shared ? &shared->Value : &kids->Value))
        std::erase_if(list->Items, leadsThere);
    else if (leadsThere(kids->Value))
        dictionary->Entries.erase(kids);
}

// False when the elements are gone that an entry of the parent tree names.
bool LeadsToElements(const CBaseObject& parent)
{
    const auto* const content = dynamic_cast<const CUnknownObj*>(&parent);
    const auto* const elements = content ? std::get_if<TKeptArray>(&content->Value) : nullptr;
    // Only an array with items can fail: it needs at least one element in use. An empty array, or
    // a parent that is no array, passes.
    return !elements || elements->Items.empty() || std::ranges::any_of(elements->Items, [](const TKeptValue& element) {
        return ObjectOf(element) && ObjectOf(element)->IsUsed();
    });
}

} // namespace

int32_t CPDFStructTreeRoot::NewKey()
{
    // The highest number is never given out, so the increment below can't overflow.
    if (m_nextKey == std::numeric_limits<int32_t>::max()) throw CDrvException(Error::MissingStructParents);
    return m_nextKey++;
}

void CPDFStructTreeRoot::ReserveKeys(int32_t nextKey)
{
    m_nextKey = std::max(m_nextKey, nextKey);
}

void CPDFStructTreeRoot::AddParent(int32_t key, CBaseObject& parent)
{
    m_parents[key] = &parent;
    // Key 7 moves the next key to 8 or leaves it higher. The highest key can't be stepped past,
    // and NewKey throws from then on.
    ReserveKeys(key < std::numeric_limits<int32_t>::max() ? key + 1 : key);
}

TTaggedContent* CPDFStructTreeRoot::Find(const CBaseObject& object)
{
    const auto* const key = std::get_if<int32_t>(object.FindEntry(kContentKey));
    const auto found = key ? m_contents.find(*key) : m_contents.end();
    // The key alone proves nothing, since a copied page carries the same one; the entry must also
    // belong to this very object.
    return found != m_contents.end() && found->second.Object == &object ? &found->second : nullptr;
}

TTaggedContent* CPDFStructTreeRoot::Register(CPDFTemplate& object)
{
    if (TTaggedContent* const known = Find(object)) return known;

    TKeptArray sequences;
    // A key that is there already brings its sequences along, so new ones are numbered after them.
    // If it leads to no array, the answer is null before anything has been changed.
    if (const auto* const key = std::get_if<int32_t>(object.FindEntry(kContentKey))) {
        const auto found = m_parents.find(*key);
        const auto* const parents = found != m_parents.end() ? dynamic_cast<CUnknownObj*>(found->second) : nullptr;
        if (!parents || !std::holds_alternative<TKeptArray>(parents->Value)) return nullptr;
        sequences = std::get<TKeptArray>(parents->Value);
    }
    const auto* const oldKey = std::get_if<int32_t>(object.FindEntry(kContentKey));
    // If a page and its copy both carry key 4, the one registered first keeps 4 and the other gets
    // a new key.
    const int32_t key = oldKey && !m_contents.contains(*oldKey) ? *oldKey : NewKey(); // copies of a page share theirs
    object.SetEntry(kContentKey, key);

    // Taggers and m_parents hold on to this entry and its array; a map never moves its nodes, so
    // they stay valid as more are added.
    TTaggedContent& content = m_contents[key];
    content.Object = &object;
    content.Parents.Value = std::move(sequences);
    content.Parents.SetUsed();
    m_parents[key] = &content.Parents;
    if (dynamic_cast<CPDFPage*>(&object)) {
        content.Page = &object;
        // True just when the entry is added here, so that Withdraw leaves one that the page had
        // before.
        content.HasTabOrder = !object.FindEntry("/Tabs");
        if (content.HasTabOrder) object.SetEntry("/Tabs", TKeptName{"/S"});
    }
    return &content;
}

CPDFStructElem& CPDFStructTreeRoot::CreateElement(int32_t tag, const TTaggedContent& content)
{
    return m_elements.emplace_back(tag, content);
}

CUnknownObj& CPDFStructTreeRoot::AddImportedElement()
{
    CUnknownObj& element = m_importedElements.emplace_back();
    element.SetUsed();
    return element;
}

void CPDFStructTreeRoot::AddAnnot(CBaseObject& annot, CPDFStructElem& parent)
{
    const int32_t key = NewKey();
    annot.SetEntry(kAnnotKey, key);
    m_annots.push_back(&annot);
    m_parents[key] = &parent;
    parent.Kids.emplace_back(TTaggedAnnot{&annot});
}

void CPDFStructTreeRoot::RemoveAnnot(CBaseObject& annot)
{
    const auto* const key = std::get_if<int32_t>(annot.FindEntry(kAnnotKey));
    // The key points into the annotation's entry, so the search has to come before the entry is
    // removed.
    const auto found = key ? m_parents.find(*key) : m_parents.end();
    annot.RemoveEntry(kAnnotKey);
    if (found == m_parents.end()) return;
    const auto isAnnot = [&](const TStructKid& kid) {
        const auto* const tagged = std::get_if<TTaggedAnnot>(&kid);
        return tagged && tagged->Annot == &annot;
    };
    if (auto* const element = dynamic_cast<CPDFStructElem*>(found->second))
        std::erase_if(element->Kids, isAnnot);
    else
        DropReferencesTo(annot, *found->second);
    m_parents.erase(found);
}

// What isn't reached here, as the elements of a template that no page shows, stays out of use.
void CPDFStructTreeRoot::Complete()
{
    std::vector<CPDFStructElem*> pending;
    const auto adopt = [&](CBaseObject& parent, std::vector<TStructKid>& kids) {
        kids = WithTemplatesResolved(kids);
        // Pushed in reverse, so the first element and all below it are finished before the second.
        // If both show the same template, the first gets its elements.
        for (auto kid = kids.rbegin(); kid != kids.rend(); ++kid) {
            const auto* const element = std::get_if<CPDFStructElem*>(&*kid);
            if (!element) continue;
            (*element)->Parent = &parent;
            (*element)->SetUsed();
            pending.push_back(*element);
        }
    };
    adopt(*this, Kids);
    while (!pending.empty()) {
        CPDFStructElem& element = *pending.back();
        pending.pop_back();
        adopt(element, element.Kids);
    }

    std::vector<CUnknownObj*> imported;
    for (CUnknownObj& element : m_importedElements) imported.push_back(&element);
    DropTagsOfMissingPages(imported, ImportedPages);
    std::erase_if(ImportedKids, [](const TKeptValue& kid) { return ObjectOf(kid) && !ObjectOf(kid)->IsUsed(); });

    std::vector<TKeyTree<int32_t>::TEntry> entries;
    for (const auto& [key, parent] : m_parents) {
        // This needs the walk above, which marks the new elements as used. The array of a template
        // that no page shows is left out here.
        if (LeadsToElements(*parent)) entries.push_back({key, parent});
    }
    m_parentTree.Build(std::move(entries));
}

void CPDFStructTreeRoot::Withdraw()
{
    // This also stops the taggers of open content, which ask the root whether it's in use before
    // they mark anything.
    SetUsed(false);
    for (CBaseObject& element : m_importedElements) element.SetUsed(false);
    for (CBaseObject* const annot : m_annots) annot->RemoveEntry(kAnnotKey);
    for (const auto& [key, content] : m_contents) {
        content.Object->RemoveEntry(kContentKey);
        if (content.HasTabOrder) content.Object->RemoveEntry("/Tabs");
    }
}

void CPDFStructTreeRoot::ForEachChild(const Visitor& visit) const
{
    for (const TKeptValue& kid : ImportedKids) VisitObjects(kid, visit);
    for (const TStructKid& kid : Kids) {
        // Templates stand here until the file is written.
        if (const auto* const element = std::get_if<CPDFStructElem*>(&kid)) visit(**element);
    }
    visit(m_parentTree);
    VisitKeptObjects(visit);
}

void CPDFStructTreeRoot::Write(CPDFWriter& writer)
{
    CStream& out = writer.Out();
    writer.BeginDictionary(*this);
    out.Write("/Type/StructTreeRoot/K[");
    for (const TKeptValue& kid : ImportedKids) writer.WriteKeptValue(kid, Reference());
    // A placed template would make this throw, so Complete must have replaced them all by their
    // elements.
    for (const TStructKid& kid : Kids) writer.WriteReference({}, std::get<CPDFStructElem*>(kid));
    out.Put(']');
    writer.WriteReference("/ParentTree", &m_parentTree);
    if (m_nextKey != 0) out.Printf("/ParentTreeNextKey %d", m_nextKey);
    writer.EndDictionary(*this);
}

} // namespace Corvane
