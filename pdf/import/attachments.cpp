#include "pdf/import/attachments.h"

#include "core/base/saturate.h"
#include "core/objects/kept_lists.h"
#include "core/parser/walk_tree.h"
#include "pdf/actions/go_to_actions.h"
#include "pdf/document/catalog.h"
#include "pdf/files/files.h"
#include "pdf/files/portfolio.h"
#include "pdf/import/catalog.h"
#include "pdf/import/choice.h"
#include "pdf/import/parts.h"

#include <algorithm>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

namespace Corvane {

using namespace DOCDRV;

namespace {

// The names that a file has for different systems, the most common first.
constexpr std::string_view kNameKeys[] = {"/F", "/UF", "/Unix", "/DOS", "/Mac"};

CFileValue FirstOfNameKeys(const CFileValue& dictionary)
{
    const auto key = std::ranges::find_if(kNameKeys, [&](std::string_view key) { return bool(dictionary[key]); });
    return key == std::end(kNameKeys) ? CFileValue() : dictionary[*key];
}

CPDFEmbFile* ImportEmbeddedFile(CImporter& importer, const CFileValue& value)
{
    return importer.Once<CPDFEmbFile>(value, [&]() -> CPDFEmbFile* {
        if (!value.IsStream()) return nullptr;
        auto& file = importer.Own(std::make_unique<CPDFEmbFile>());
        const CFileValue parameters = value["/Params"];
        file.Stream = importer.Stream(value);
        file.MimeType = TNameValue(value["/Subtype"].Name());
        file.Size = Saturate<uint64_t>(parameters["/Size"].Number().value_or(value["/DL"].Number().value_or(0)));
        file.CheckSum = parameters["/CheckSum"].String();
        file.CreationDate = parameters["/CreationDate"].Text().Ansi();
        file.ModDate = parameters["/ModDate"].Text().Ansi();
        importer.KeepAsRead(file, value);
        return &file;
    });
}

CPDFColItem* ImportCollectionItem(CImporter& importer, const CFileValue& value)
{
    return importer.Once<CPDFColItem>(value, [&]() -> CPDFColItem* {
        if (!value.IsDictionary() || value.IsStream()) return nullptr;
        auto& item = importer.Own(std::make_unique<CPDFColItem>());
        for (const auto& [key, entry] : value.Entries()) {
            const CFileValue data = entry.IsDictionary() ? entry["/D"] : entry;
            if (const auto number = data.Number())
                item.Entries.push_back({TNameValue(key), *number, entry["/P"].Text()});
            if (data.IsString()) item.Entries.push_back({TNameValue(key), data.Text(), entry["/P"].Text()});
        }
        importer.KeepEntries(item, value, {});
        return &item;
    });
}

TColField ReadField(CImporter& importer, const std::string& key, const CFileValue& value)
{
    TColField field{TNameValue(key),
                    value["/N"].Text(),
                    ReadChoice(value["/Subtype"], kColumnTypes).value_or(-1),
                    value["/O"].Int(),
                    value["/V"].Bool().value_or(true),
                    value["/E"].Bool().value_or(false)};
    field.Kept = importer.KeepEntries(value, {"/N", "/O", "/V", "/E", field.Type >= 0 ? "/Subtype" : ""});
    return field;
}

// An attachment may have got another name here, by which the portfolio and links have to know it.
struct TAttachmentNames {
    std::unordered_map<std::u16string, CString> InDocument; // by their names in the file
    std::vector<CPDFGoToETarget*> Waiting;
};

void Rename(CImporter& importer, CPDFGoToETarget& target)
{
    auto& names = importer.State<TAttachmentNames>();
    const auto name = names.InDocument.find(target.AttachmentName.UTF16());
    if (name == names.InDocument.end()) return names.Waiting.push_back(&target);
    target.RemoveEntry("/N");
    target.AttachmentName = name->second;
    target.Attachments = &importer.In<CPDFFiles>();
}

// The files are those of the source's name tree, which the document has from a handle on.
void ReadNames(CImporter& importer, const std::vector<CPDFFileSpec*>& specs, int32_t first)
{
    const auto& files = importer.In<CPDFFiles>();
    std::unordered_map<const CPDFFileSpec*, CString> inDocument;
    for (int32_t i = first; i < files.Count(); ++i) inDocument.emplace(&files.Attached(i), files.NameOf(i));

    auto& names = importer.State<TAttachmentNames>();
    size_t index = 0;
    ForEachTreeEntry(importer.Catalog()["/Names"][CPDFFiles::kTree], [&](const CFileValue& key, const CFileValue&) {
        const auto name = index < specs.size() ? inDocument.find(specs[index++]) : inDocument.end();
        if (name != inDocument.end()) names.InDocument.emplace(key.Text().UTF16(), name->second);
    });
    for (CPDFGoToETarget* const target : std::exchange(names.Waiting, {})) Rename(importer, *target);
}

void ImportCollection(CImporter& importer, const CFileValue& value)
{
    auto& portfolio = importer.In<CPDFPortfolio>();
    if (!value.IsDictionary() || portfolio.Exists()) return;
    CPDFCollection& collection = portfolio.Add();
    importer.KeepEntries(collection, value, {"/D", "/Schema"});
    collection.InitialFile = value["/D"].Text();
    const auto& names = importer.State<TAttachmentNames>().InDocument;
    if (const auto name = names.find(collection.InitialFile.UTF16()); name != names.end())
        collection.InitialFile = name->second;
    for (const auto& [key, field] : value["/Schema"].Entries()) {
        if (field.IsDictionary()) collection.Schema.push_back(ReadField(importer, key, field));
    }
}

} // namespace

CPDFFileSpec* ImportFileSpec(CImporter& importer, const CFileValue& value)
{
    return importer.Once<CPDFFileSpec>(value, [&]() -> CPDFFileSpec* {
        if (value.IsString()) return &importer.In<CPDFFiles>().CreatePlainSpec(value.Text());
        if (!value.IsDictionary() || value.IsStream()) return nullptr;
        const CFileValue name = FirstOfNameKeys(value);
        const bool isURL = value["/FS"].Is("/URL");
        auto& spec =
            importer.Own(std::make_unique<CPDFFileSpec>(isURL ? CString::FromRaw(name.String()) : name.Text()));
        spec.IsURL = isURL;
        spec.UnicodeName = value["/UF"].Text();
        spec.Description = value["/Desc"].Text();
        spec.File = ImportEmbeddedFile(importer, FirstOfNameKeys(value["/EF"]));
        spec.Item = ImportCollectionItem(importer, value["/CI"]);
        importer.KeepEntries(spec, value, {"/CI"});
        return &spec;
    });
}

void FollowAttachment(CImporter& importer, const CFileValue& name, CPDFGoToETarget& target)
{
    target.AttachmentName = name.Text();
    Rename(importer, target);
}

void WatchAssociatedFiles(CImporter& importer, CBaseObject& owner)
{
    if (EditKeptValue(owner, "/AF")) importer.In<CPDFFiles>().AddOwner(owner);
}

void ImportAttachments(CImporter& importer)
{
    const int32_t first = importer.In<CPDFFiles>().Count();
    std::vector<CPDFFileSpec*> specs;
    ImportNameTree(importer, CPDFFiles::kTree, [&](const CFileValue& value) {
        CPDFFileSpec* const spec = specs.emplace_back(ImportFileSpec(importer, value));
        if (spec && !spec->IsNumbered()) spec->IsAttached = true;
        return spec;
    });
    ReadNames(importer, specs, first);
    ImportCollection(importer, importer.Catalog()["/Collection"]);

    auto& catalog = importer.In<CPDFCatalog>();
    for (const CFileValue& value : importer.Catalog()["/AF"].OneOrMany()) {
        if (CPDFFileSpec* const spec = ImportFileSpec(importer, value)) AddToKeptList(catalog, "/AF", *spec);
    }
    WatchAssociatedFiles(importer, catalog);
}

} // namespace Corvane
