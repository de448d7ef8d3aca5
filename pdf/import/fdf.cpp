#include "pdf/import/fdf.h"

#include "core/base/bytes.h"
#include "core/parser/pdf_file.h"
#include "core/text/utf.h"
#include "pdf/forms/fields.h"
#include "pdf/forms/fields/check_box.h"
#include "pdf/forms/fields/text_field.h"
#include "pdf/import/field_values.h"
#include "pdf/import/import.h"
#include "pdf/import/parts.h"
#include "pdf/pages/pages.h"
#include "pdf/writer/output.h"

#include <algorithm>
#include <map>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

namespace Corvane {

using namespace DOCDRV;

namespace {

// Goes through fields with their full names. Each visit answers whether to go on below.
template <class Node, class NameOf, class KidsOf, class Visit>
void WalkNames(const std::vector<Node>& tops, const NameOf& nameOf, const KidsOf& kidsOf, const Visit& visit)
{
    struct TLevel {
        std::vector<Node> Nodes;
        size_t Next, NameLength;
    };
    std::u16string name;
    for (std::vector<TLevel> levels{{tops, 0, 0}}; !levels.empty();) {
        TLevel& level = levels.back();
        if (level.Next == level.Nodes.size() || levels.size() > kMaxFieldDepth) {
            levels.pop_back();
            continue;
        }
        const Node node = level.Nodes[level.Next++];
        name.resize(level.NameLength);
        if (const std::u16string part = nameOf(node).UTF16(); !part.empty()) name += (name.empty() ? u"" : u".") + part;
        if (visit(node, name)) levels.push_back({kidsOf(node), 0, name.size()});
    }
}

std::unordered_multimap<std::u16string, CPDFBaseField*> FieldsByName(const CPDFFields& fields)
{
    std::vector<CPDFBaseField*> tops;
    for (const auto& field : fields.All()) {
        if (field->IsUsed() && !field->Parent) tops.push_back(field.get());
    }
    std::unordered_multimap<std::u16string, CPDFBaseField*> named;
    WalkNames(
        tops, [](const CPDFBaseField* field) { return field->PartialName; },
        [](const CPDFBaseField* field) { return field->Kids; },
        [&](CPDFBaseField* field, const std::u16string& name) {
            if (!field->IsPart()) named.emplace(name, field);
            return true;
        });
    return named;
}

// How the data write the names and values of fields that don't begin with the mark of UTF-16.
enum class TEncoding : uint8_t { PDFDoc, UTF8 };

TEncoding ReadEncoding(CImporter& importer, const CFileValue& name)
{
    if (name.Is("/utf_8")) return TEncoding::UTF8;
    if (name && !name.Is("/PDFDocEncoding"))
        importer.Log(Format("Encoding \"%s\" of form data is not supported!", name.Name()), name);
    return TEncoding::PDFDoc;
}

CString ReadText(const CFileValue& value, TEncoding encoding)
{
    if (encoding != TEncoding::UTF8 || !value.IsString()) return ReadFieldText(value);
    bool isOther = false; // such as UTF-16
    const std::u16string text = ConvUTF8ToUTF16(TextOf(value.String()), &isOther);
    return isOther ? ReadFieldText(value) : CString::FromPdf(CString(text).ShortestPdfBytes());
}

// A word of flags can be replaced, or have some of them set and cleared.
uint32_t ChangedFlags(uint32_t flags, const CFileValue& source, const std::string& word)
{
    const auto read = [&](const std::string& key) { return static_cast<uint32_t>(source[key].Int().value_or(0)); };
    return source["/" + word] ? read("/" + word) : (flags | read("/Set" + word)) & ~read("/Clr" + word);
}

void ApplyField(const CFileValue& source, TEncoding encoding, CPDFBaseField& field)
{
    field.ReplaceFieldFlags(ChangedFlags(field.FieldFlags, source, "Ff"));
    for (CPDFBaseField* const widget : field.Subtree())
        widget->Flags = static_cast<int32_t>(ChangedFlags(static_cast<uint32_t>(widget->Flags), source, "F"));

    const CFileValue value = source["/V"];
    if (!value) return;
    if (auto* const text = dynamic_cast<CPDFTextField*>(&field)) text->SetValue(ReadText(value, encoding));
    if (auto* const choice = dynamic_cast<CPDFChoiceField*>(&field)) {
        CPDFChoiceField::TStringList texts;
        for (const CFileValue& item : value.OneOrMany()) texts.push_back(ReadText(item, encoding));
        std::erase_if(texts, &CString::IsEmpty);
        choice->SetValues(std::move(texts));
    }
    if (auto* const box = dynamic_cast<CPDFCheckBox*>(&field)) box->SetValue(ReadText(value, encoding));
}

void ApplyFields(CImporter& importer, const CFileValue& list, TEncoding encoding)
{
    const auto named = FieldsByName(importer.In<CPDFFields>());
    std::unordered_set<int32_t> seen;
    const auto isNew = [&](const CFileValue& value) {
        return value.ObjectNumber() == 0 || seen.insert(value.ObjectNumber()).second;
    };
    WalkNames(
        list.Items(), [&](const CFileValue& source) { return ReadText(source["/T"], encoding); },
        [&](const CFileValue& source) {
            return isNew(source["/Kids"]) ? source["/Kids"].Items() : std::vector<CFileValue>();
        },
        [&](const CFileValue& source, const std::u16string& name) {
            if (!isNew(source)) return false;
            const auto [first, last] = named.equal_range(name);
            if (first == last && !source["/Kids"])
                importer.Log(Format("Field \"%s\" not found!", CString(name).Ansi()), source);
            for (auto entry = first; entry != last; ++entry) ApplyField(source, encoding, *entry->second);
            return true;
        });
}

// Those of one page are imported together, as they may refer to each other.
void AddAnnotations(CImporter& importer, const CFileValue& list)
{
    const auto& pages = importer.In<CPDFPages>();
    std::map<int32_t, TKeptArray> byPage;
    for (size_t i = 0; i < list.Size(); ++i) {
        const int32_t index = list[i]["/Page"].Int().value_or(-1);
        if (index < 0 || index >= pages.Count() || pages.Page(index + 1).IsWritten())
            importer.Log(Error::PageDoesNotExist, list[i]);
        else if (!list[i]["/Subtype"].Is("/Widget"))
            byPage[index].Items.push_back(std::get<TKeptArray>(list.Raw()).Items[i]);
    }
    for (auto& [index, annots] : byPage) {
        CPDFPage& page = pages.Page(index + 1);
        ImportAnnotations(importer,
                          {CFileValue(TKeptDictionary{{{"/Annots", std::move(annots)}}}, &importer.File()), page});
        for (CBaseObject* const annot : page.Annots) annot->RemoveEntry("/Page");
    }
}

bool IsForDocument(const CPDFCore& core, const Bytes& id)
{
    const auto& sources = core.In<CPDFFields>().Form().SourceIDs;
    return id.empty() || std::ranges::equal(id, core.In<CPDFOutput>().FileID()) ||
           std::ranges::find(sources, id) != sources.end();
}

} // namespace

void LoadFDFData(CPDFCore& core, std::shared_ptr<CSourceFile> source, const TCredentials& credentials)
{
    core.In<CPDFOutput>().RequireOpen();
    core.In<CPDFFields>().RequireEditable();
    CPDFFile file(std::move(source), credentials, core.ErrorLog, CPDFFile::TFormat::FDF);
    CImporter importer(core, file, core.In<CPDFImport>().Objects());
    const CFileValue data = file.Catalog()["/FDF"];
    if (!data.IsDictionary()) throw CDrvException(Error::ErrorReadingDictionary);
    if (!IsForDocument(core, data["/ID"][0].String())) importer.Log("Invalid File ID!");
    ApplyFields(importer, data["/Fields"], ReadEncoding(importer, data["/Encoding"]));
    AddAnnotations(importer, data["/Annots"]);
    importer.Complete();
}

} // namespace Corvane
