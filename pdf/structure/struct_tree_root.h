#pragma once

#include "core/objects/unknown_obj.h"
#include "pdf/structure/struct_elem.h"
#include "pdf/trees/key_tree.h"

#include <cstdint>
#include <deque>
#include <map>
#include <vector>

namespace Corvane {

// The structure of the document: its elements, and the parent tree that leads from content back to them. Pages,
// templates and annotations have their key in that tree as a kept entry.
//
// The elements of an imported file stay the values that they were. New ones stand behind them.
class CPDFStructTreeRoot : public DOCDRV::CBaseObject
{
public:
    bool IsImported = false;
    std::vector<DOCDRV::TKeptValue> ImportedKids;
    std::vector<DOCDRV::TKeptLink> ImportedPages; // all those of that file, also when they didn't come along
    std::vector<TStructKid> Kids;

    CPDFStructTreeRoot() { SetUsed(); }

    // Enters a page or template into the parent tree, or finds it there. Null when its key leads nowhere.
    TTaggedContent* Register(CPDFTemplate& object);
    TTaggedContent* Find(const DOCDRV::CBaseObject& object);
    CPDFStructElem& CreateElement(int32_t tag, const TTaggedContent& content);
    DOCDRV::CUnknownObj& AddImportedElement();
    void AddAnnot(DOCDRV::CBaseObject& annot, CPDFStructElem& parent);
    void RemoveAnnot(DOCDRV::CBaseObject& annot);
    // An entry of an imported parent tree: an element, or the array of a content.
    void AddParent(int32_t key, DOCDRV::CBaseObject& parent);
    // Keeps new keys away from those that an imported file may use.
    void ReserveKeys(int32_t nextKey);

    bool IsEmpty() const { return m_elements.empty() && !IsImported; }
    // No key has been given out either.
    bool IsBlank() const { return IsEmpty() && m_nextKey == 0; }

    // Gives the elements their parents and builds the parent tree, when nothing more is drawn.
    void Complete();
    // Takes the keys from the pages, templates and annotations that were tagged here, and the elements out of use.
    void Withdraw();

    bool IsGrowing() const override { return true; }
    void ForEachChild(const Visitor& visit) const override;
    void Write(CPDFWriter& writer) override;

private:
    // Links and bookmarks may name one. Through it a page that is written early would lead to the whole tree.
    struct TImportedElement : DOCDRV::CUnknownObj {
        bool IsGrowing() const override { return true; }
    };

    int32_t NewKey();

    std::deque<CPDFStructElem> m_elements;
    std::deque<TImportedElement> m_importedElements;
    std::map<int32_t, TTaggedContent> m_contents;
    std::map<int32_t, DOCDRV::CBaseObject*> m_parents;
    std::vector<DOCDRV::CBaseObject*> m_annots;
    int32_t m_nextKey = 0;
    mutable TKeyTree<int32_t> m_parentTree;
};

} // namespace Corvane
