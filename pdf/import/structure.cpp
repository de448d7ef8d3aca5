#include "pdf/structure/structure.h"

#include "core/parser/pdf_file.h"
#include "core/parser/walk_tree.h"
#include "pdf/annotations/annotation.h"
#include "pdf/import/attachments.h"
#include "pdf/import/parts.h"
#include "pdf/pages/page.h"
#include "pdf/structure/struct_tree_root.h"

#include <utility>
#include <vector>

namespace Corvane {

using namespace DOCDRV;

namespace {

// A page or annotation gets its key into the parent tree only with that tree: it would lead nowhere, or to the tags
// of something else.
struct TWaitingKey {
    TKeptLink Owner;
    TKeptEntry Entry;
};

// The tree comes once it's asked for and a page has brought content that it refers to, in either order.
struct TStructure {
    bool IsWanted = false;
    bool HasContent = false;
    bool IsTried = false;
    bool IsInDocument = false;
    std::vector<TWaitingKey> WaitingKeys;

    void LetWait(CBaseObject& owner, const CFileValue& source, const std::string& key)
    {
        const auto number = source[key].Int();
        if (!number) return;
        owner.RemoveEntry(key);
        WaitingKeys.push_back({{}, {key, *number}});
        owner.TakePlace(WaitingKeys.back().Owner);
    }
};

bool ImportTree(CImporter& importer)
{
    auto& structure = importer.In<CPDFStructure>();
    const CFileValue source = importer.Catalog()["/StructTreeRoot"];
    CPDFStructTreeRoot* const root = source.IsDictionary() ? structure.RootForImport() : nullptr;
    if (source.IsDictionary() && !root) importer.Log(Error::TaggingDisabled, source);
    if (root || (!source && !structure.Root())) structure.MarkInfo = importer.Object(importer.Catalog()["/MarkInfo"]);
    if (structure.MarkInfo) WatchAssociatedFiles(importer, *structure.MarkInfo);
    if (!root) return false;

    importer.Record(source, *root);
    importer.KeepEntries(*root, source, {"/Type", "/K", "/ParentTree", "/ParentTreeNextKey"});
    WalkTree(source["/K"], "/K", [&](const CFileValue& element) {
        if (element.ObjectNumber() == 0 || element.IsStream() || importer.Find(element)) return;
        CUnknownObj& object = root->AddImportedElement();
        importer.RecordLasting(element, object);
        object.Value = TKeptDictionary{importer.KeepEntries(element)};
        WatchAssociatedFiles(importer, object);
    });
    for (const CFileValue& kid : source["/K"].OneOrMany()) root->ImportedKids.push_back(importer.Keep(kid));
    const CPageList& pages = importer.File().Pages();
    for (size_t i = 0; i < pages.Count(); ++i) root->ImportedPages.push_back(importer.Link(pages.Page(i).Dictionary));
    ForEachTreeEntry(source["/ParentTree"], [&](const CFileValue& key, const CFileValue& value) {
        if (CBaseObject* const parent = key.Int() ? importer.Carry(value) : nullptr)
            root->AddParent(*key.Int(), *parent);
    });
    root->ReserveKeys(source["/ParentTreeNextKey"].Int().value_or(0));
    return true;
}

void Proceed(CImporter& importer)
{
    TStructure& state = importer.State<TStructure>();
    if (state.IsWanted && state.HasContent && !std::exchange(state.IsTried, true))
        state.IsInDocument = ImportTree(importer);
    if (!state.IsInDocument || !importer.In<CPDFStructure>().Root()) return;
    for (const auto& [owner, entry] : std::exchange(state.WaitingKeys, {})) {
        if (owner.Object()) owner.Object()->SetEntry(entry.Key, entry.Value);
    }
}

} // namespace

void ImportPageStructure(CImporter& importer, const TImportedPage& page)
{
    TStructure& state = importer.State<TStructure>();
    for (const CFileValue& value : page.Source["/Annots"].Items()) {
        if (auto* const annot = importer.Find<CPDFBaseAnnot>(value)) state.LetWait(*annot, value, "/StructParent");
    }
    if (page.OwnsContent) {
        state.HasContent = true;
        state.LetWait(page.Page, page.Source, "/StructParents");
    }
    Proceed(importer);
}

void ImportStructure(CImporter& importer)
{
    importer.State<TStructure>().IsWanted = true;
    Proceed(importer);
}

} // namespace Corvane
