#include "pdf/import/resources.h"

#include "core/objects/unknown_obj.h"
#include "font/font.h"
#include "pdf/images/image.h"
#include "pdf/import/attachments.h"
#include "pdf/import/classify.h"
#include "pdf/import/colors.h"
#include "pdf/import/paints.h"
#include "pdf/import/parts.h"
#include "pdf/pages/float_rect.h"
#include "pdf/pages/templates.h"
#include "pdf/paint/pattern.h"

#include <algorithm>
#include <map>

namespace Corvane {

using namespace DOCDRV;

namespace {

// The dictionaries that are objects of the file, which many pages may share.
struct TSharedResources {
    std::unordered_map<int32_t, CResourceList> Lists;
    std::map<std::pair<int32_t, TResourceKind>, CResourceList> Categories;
    std::unordered_map<int32_t, CBaseResource*> Unknown;
};

// Of the properties of marked content, only layers have a class.
CBaseResource* ImportProperties(CImporter& importer, const CFileValue& value)
{
    if (value["/Type"].Is("/OCG") || value["/Type"].Is("/OCMD")) {
        if (CBaseResource* const layer = ImportOptionalContent(importer, value)) return layer;
    }
    return importer.Once<CUnknownRes>(value, [&]() -> CUnknownRes* {
        if (!value.IsDictionary() || value.IsStream()) return nullptr;
        auto& properties = importer.Own(std::make_unique<CUnknownRes>(TResourceKind::Properties));
        properties.Value = TKeptDictionary{importer.KeepEntries(value)};
        return &properties;
    });
}

CBaseResource* ImportOfKind(CImporter& importer, TResourceKind kind, const CFileValue& value)
{
    switch (kind) {
    case TResourceKind::ColorSpace: return ImportColorSpace(importer, value);
    case TResourceKind::ExtGState: return ImportExtGState(importer, value);
    case TResourceKind::Font: return ImportFont(importer, value);
    case TResourceKind::Pattern: return ImportPattern(importer, value);
    case TResourceKind::Shading: return ImportShading(importer, value);
    case TResourceKind::Template: return ImportXObject(importer, value);
    default: return ImportProperties(importer, value);
    }
}

// What no class takes isn't drawn, but isn't lost.
CBaseResource* ImportUnknown(CImporter& importer, const CFileValue& value)
{
    auto& known = importer.State<TSharedResources>().Unknown;
    if (const auto found = known.find(value.ObjectNumber()); found != known.end()) return found->second;
    if (!value) return nullptr;
    auto& resource = importer.Own(std::make_unique<CUnknownRes>(TResourceKind::Unknown));
    if (value.ObjectNumber() != 0) known.emplace(value.ObjectNumber(), &resource);
    if (!importer.Find(value) && !HasOwner(importer.File(), value)) importer.RecordCarried(value, resource);
    importer.KeepAsRead(resource, value);
    return &resource;
}

CResourceList ReadCategory(CImporter& importer, TResourceKind kind, const CFileValue& dictionary)
{
    CResourceList list;
    for (const auto& [name, value] : dictionary.Entries()) {
        CBaseResource* resource = ImportOfKind(importer, kind, value);
        if (!resource) resource = ImportUnknown(importer, value);
        if (!resource) continue;
        resource->SetUsed();
        list.Add(kind, *resource, name);
    }
    return list;
}

template <class Map, class Read>
CResourceList ReadShared(Map& known, const typename Map::key_type& key, const CFileValue& value, const Read& read)
{
    if (value.ObjectNumber() == 0) return read();
    const auto found = known.find(key);
    return found != known.end() ? found->second : known.emplace(key, read()).first->second;
}

} // namespace

CResourceList ImportResources(CImporter& importer, const CFileValue& dictionary)
{
    auto& shared = importer.State<TSharedResources>();
    return ReadShared(shared.Lists, dictionary.ObjectNumber(), dictionary, [&] {
        CResourceList list;
        for (const auto& [key, kind] : CResourceList::kCategories) {
            const CFileValue names = dictionary[key];
            list.Share(kind, ReadShared(shared.Categories, {names.ObjectNumber(), kind}, names,
                                        [&] { return ReadCategory(importer, kind, names); }));
        }
        list.SetKeptEntries(importer.KeepEntries(
            dictionary, {"/ColorSpace", "/ExtGState", "/Font", "/Pattern", "/Shading", "/XObject", "/Properties"}));
        return list;
    });
}

CBaseResource* ImportXObject(CImporter& importer, const CFileValue& value)
{
    if (auto* const image = importer.Find<CPDFImage>(value)) return image;
    if (value["/Subtype"].Is("/Image")) return ImportImage(importer, value);
    return value["/Subtype"].Is("/Form") ? ImportForm(importer, value) : nullptr;
}

CPDFTemplate* ImportForm(CImporter& importer, const CFileValue& value)
{
    CPDFTemplate* const made = importer.Once<CPDFTemplate>(value, [&]() -> CPDFTemplate* {
        if (!value.IsStream() || value["/PatternType"] || value["/Subtype"].Is("/Image")) return nullptr;
        CPDFTemplate& form = importer.In<CPDFTemplates>().Create({});
        ImportDrawing(importer, value, form);
        form.Group = ImportGroup(importer, value["/Group"]);
        importer.KeepAsRead(form, value, {"/Type", "/Subtype", "/BBox", "/Matrix", "/Resources", "/Group"});
        WatchAssociatedFiles(importer, form);
        return &form;
    });
    const bool isForm = made && made->Kind() == TResourceKind::Template && !dynamic_cast<CPDFPage*>(made);
    return isForm ? made : nullptr;
}

CPDFGroup* ImportGroup(CImporter& importer, const CFileValue& value)
{
    return importer.Once<CPDFGroup>(value, [&]() -> CPDFGroup* {
        if (!value["/S"].Is("/Transparency")) return nullptr;
        auto& group = importer.Own(std::make_unique<CPDFGroup>());
        group.ColorSpace = ImportColorSpace(importer, value["/CS"]);
        group.Isolated = value["/I"].Bool();
        group.Knockout = value["/K"].Bool();
        importer.KeepAsRead(group, value, {"/S", "/CS", "/I", "/K"});
        return &group;
    });
}

void ImportDrawing(CImporter& importer, const CFileValue& stream, CPDFTemplate& drawing)
{
    drawing.BBox = ReadRect(stream["/BBox"]).value_or(TFloatRect{});
    if (const auto matrix = stream["/Matrix"].Matrix()) drawing.Matrix = std::make_unique<CMatrix>(*matrix);
    auto content = std::make_shared<CStreamObj>();
    content->SetUsed();
    content->Stream = importer.Stream(stream);
    drawing.Content.Append(std::move(content));
    importer.Later([&importer, &drawing, resources = stream["/Resources"]] {
        drawing.Resources = ImportResources(importer, resources);
    });
}

std::optional<TRect> ReadExactRect(const CFileValue& array)
{
    if (array.Size() < 4) return std::nullopt;
    const auto [left, right] = std::minmax({array[0].Number().value_or(0), array[2].Number().value_or(0)});
    const auto [bottom, top] = std::minmax({array[1].Number().value_or(0), array[3].Number().value_or(0)});
    return TRect{left, bottom, right, top};
}

std::optional<TFloatRect> ReadRect(const CFileValue& array)
{
    const auto exact = ReadExactRect(array);
    return exact ? std::optional(ToFloats(*exact)) : std::nullopt;
}

} // namespace Corvane
