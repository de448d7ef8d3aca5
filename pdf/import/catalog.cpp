#include "pdf/import/catalog.h"

#include "core/parser/pdf_file.h"
#include "core/parser/walk_tree.h"
#include "pdf/document/catalog.h"
#include "pdf/document/output_intents.h"
#include "pdf/import/articles.h"
#include "pdf/import/colors.h"
#include "pdf/import/destinations.h"
#include "pdf/import/page_labels.h"
#include "pdf/import/pages.h"
#include "pdf/import/parts.h"
#include "pdf/import/properties.h"
#include "pdf/pages/page.h"
#include "pdf/trees/name_trees.h"

namespace Corvane {

using namespace DOCDRV;

namespace {

struct TCatalog {
    bool IsImported = false;
};

void ImportNames(CImporter& importer)
{
    ImportNamedDestinations(importer);
    ImportScripts(importer);
    ImportAttachments(importer);
    ImportNameTree(importer, "/Templates", [&](const CFileValue& page) { return ImportHiddenPage(importer, page); });
    ImportNameTree(importer, "/Pages", [&](const CFileValue& page) { return importer.Find<CPDFPage>(page); });
    for (const auto& [key, tree] : importer.Catalog()["/Names"].Entries()) {
        if (key != "/Dests" && key != "/JavaScript" && key != "/EmbeddedFiles" && key != "/Templates" &&
            key != "/Pages")
            ImportNameTree(importer, key);
    }
}

void ImportOutputIntents(CImporter& importer)
{
    auto& intents = importer.In<CPDFOutputIntents>();
    if (intents.Count() != 0) return;
    for (const CFileValue& value : importer.Catalog()["/OutputIntents"].Items()) {
        if (!value.IsDictionary()) continue;
        CPDFOutputIntent& intent = intents.Add();
        intent.Profile = ImportProfile(importer, value["/DestOutputProfile"]);
        intent.Info = value["/Info"].Text();
        intent.OutputCondition = value["/OutputCondition"].Text();
        intent.OutputConditionID = value["/OutputConditionIdentifier"].Text();
        intent.RegistryName = value["/RegistryName"].Text();
        intent.SubType = TNameValue(value["/S"].Name());
        importer.KeepAsRead(intent, value,
                            {"/Type", "/S", "/DestOutputProfile", "/Info", "/OutputCondition",
                             "/OutputConditionIdentifier", "/RegistryName"});
    }
}

} // namespace

void ImportCatalog(CImporter& importer)
{
    if (std::exchange(importer.State<TCatalog>().IsImported, true)) return;
    ImportLayers(importer);
    ImportNames(importer);
    ImportInteractiveForm(importer);
    ImportStructure(importer);
    ImportDocumentActions(importer);
    ImportOutputIntents(importer);
    ImportViewerSettings(importer);
    // These have a part of the import for themselves. The last two hold signatures, which a new file breaks.
    importer.KeepMissingEntries(importer.In<CPDFCatalog>(), importer.Catalog(),
                                {"/Type",
                                 "/Version",
                                 "/Pages",
                                 "/Outlines",
                                 "/Metadata",
                                 "/Names",
                                 "/Dests",
                                 "/PageLabels",
                                 "/Threads",
                                 "/Lang",
                                 "/PageMode",
                                 "/PageLayout",
                                 "/OutputIntents",
                                 "/ViewerPreferences",
                                 "/AcroForm",
                                 "/NeedsRendering",
                                 "/OCProperties",
                                 "/StructTreeRoot",
                                 "/MarkInfo",
                                 "/Collection",
                                 "/AF",
                                 "/OpenAction",
                                 "/AA",
                                 "/Perms",
                                 "/DSS"});

    ImportThreads(importer);
    for (size_t index = 0; index < importer.File().Pages().Count(); ++index) {
        if (CPDFPage* const page = ImportedPage(importer, index)) ArriveInCatalog(importer, index, *page);
    }
}

void ArriveInCatalog(CImporter& importer, size_t index, CPDFPage& page)
{
    if (!importer.State<TCatalog>().IsImported) return;
    ImportPageLabel(importer, index, page.Handle);
    if (!page.IsWritten()) ImportArticleAreas(importer, index, page);
}

void KeepInCatalog(CImporter& importer, std::string_view key)
{
    auto& catalog = importer.In<CPDFCatalog>();
    const CFileValue value = importer.Catalog()[key];
    if (value && !catalog.FindEntry(key)) catalog.KeptEntries().push_back({std::string(key), importer.Keep(value)});
}

void ImportNameTree(CImporter& importer, std::string_view key,
                    const std::function<CBaseObject*(const CFileValue&)>& import)
{
    ForEachTreeEntry(importer.Catalog()["/Names"][key], [&](const CFileValue& name, const CFileValue& value) {
        CBaseObject* const object = import ? import(value) : importer.Object(value);
        if (!object) return;
        CPDFNameTree& tree = importer.In<CPDFNameTrees>().Get(key);
        if (const CString text = name.Text(); tree.Find(text))
            tree.AddUnique(text, *object);
        else
            tree.AddAsRead(name.String(), *object);
    });
}

} // namespace Corvane
