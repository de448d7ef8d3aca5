#include "pdf/import/destinations.h"

#include "core/objects/as_read.h"
#include "core/parser/pdf_file.h"
#include "core/parser/walk_tree.h"
#include "pdf/ground/dest_views.h"
#include "pdf/import/parts.h"
#include "pdf/navigation/destinations.h"
#include "pdf/pages/page.h"
#include "pdf/trees/name_trees.h"

#include <algorithm>

namespace Corvane {

using namespace DOCDRV;

namespace {

enum class TNameState : uint8_t { InFile, Imported, Taken };

// The names of a file: strings of its tree, and names of the older dictionary, which are no strings with their "/".
struct TNames {
    struct TName {
        CFileValue Target; // only copies are read, or this would hold all in memory
        TNameState State = TNameState::InFile;
    };
    using TMap = std::unordered_map<std::string, TName>;

    TMap Strings, Names;
    std::vector<TMap::value_type*> Order; // of the strings
    bool IsRead = false;
};

// By the object number of their page.
struct TWaiting {
    std::unordered_map<int32_t, std::vector<TKeptLink>> Destinations;
};

std::string TextOfValue(const CFileValue& string)
{
    const Bytes bytes = string.String();
    return {bytes.begin(), bytes.end()};
}

TNames& NamesOf(CImporter& importer)
{
    TNames& names = importer.State<TNames>();
    if (std::exchange(names.IsRead, true)) return names;
    ForEachTreeEntry(importer.Catalog()["/Names"]["/Dests"], [&](const CFileValue& key, const CFileValue& target) {
        const auto [name, isNew] = names.Strings.emplace(TextOfValue(key), TNames::TName{target});
        if (isNew) names.Order.push_back(&*name);
    });
    for (auto& [name, target] : importer.Catalog()["/Dests"].Entries())
        names.Names.emplace(name, TNames::TName{target});
    return names;
}

CFileValue ArrayOf(const CFileValue& destination)
{
    return destination.IsDictionary() ? destination["/D"] : destination;
}

// Some producers give the number of a page, which means another one once files are merged.
CFileValue PageOf(CImporter& importer, const CFileValue& array)
{
    return PageByNumber(importer, array[0]);
}

// It may be an action, which may lead to a name again.
CBaseObject* ImportNamedTarget(CImporter& importer, CFileValue target)
{
    CPDFDest* const destination = ImportDestination(importer, target);
    return destination ? destination : importer.Object(target);
}

bool IsTaken(CImporter& importer, const std::string& text, bool isString)
{
    if (!isString) return importer.In<CPDFDestinations>().OldDests.Entries.contains(TNameValue(text));
    const CPDFNameTree* const tree = importer.In<CPDFNameTrees>().Find("/Dests");
    return tree && tree->Find(CString::FromPdf(BytesOf(text)));
}

void AddName(CImporter& importer, const std::string& text, CBaseObject& object, bool isString)
{
    if (isString)
        importer.In<CPDFNameTrees>().Get("/Dests").AddAsRead({text.begin(), text.end()}, object);
    else
        importer.In<CPDFDestinations>().OldDests.Entries.emplace(TNameValue(text), &object);
}

void BringName(CImporter& importer, TNames::TMap::value_type& entry, bool isString)
{
    auto& [text, name] = entry;
    if (name.State != TNameState::InFile) return;
    name.State = IsTaken(importer, text, isString) ? TNameState::Taken : TNameState::Imported;
    if (name.State == TNameState::Taken) return;
    importer.Later([&importer, &entry, isString] {
        if (CBaseObject* const object = ImportNamedTarget(importer, entry.second.Target))
            AddName(importer, entry.first, *object, isString);
    });
}

void Arrive(CPDFDest& destination, const CPDFPage& page, const TKeptLink::TPlace& place)
{
    destination.Page = page.Handle - 1;
    const std::string_view kinds = kDestViews[destination.Type].Coords;
    for (size_t i = 0; i < kinds.size(); ++i) {
        if (kinds[i] != 'z') destination.Coords[i] *= kinds[i] == 'x' ? place.ScaleX : place.ScaleY;
    }
}

} // namespace

CFileValue PageByNumber(CImporter& importer, const CFileValue& page)
{
    const int32_t number = page.ObjectNumber() == 0 ? page.Int().value_or(-1) : -1;
    const CPageList& pages = importer.File().Pages();
    const bool isKnown = number >= 0 && static_cast<size_t>(number) < pages.Count();
    return isKnown ? pages.Page(static_cast<size_t>(number)).Dictionary : page;
}

CFileValue ResolveDestination(CImporter& importer, const CFileValue& target)
{
    const bool isString = target.IsString();
    if (!isString && !target.IsName()) return target;
    TNames& names = NamesOf(importer);
    const std::string text = isString ? TextOfValue(target) : target.Name().erase(0, 1);
    // Viewers look among the others, too.
    for (const bool inTree : {isString, !isString}) {
        auto& known = inTree ? names.Strings : names.Names;
        const auto name = known.find(inTree ? text : "/" + text);
        if (name == known.end()) continue;
        BringName(importer, *name, inTree);
        return name->second.State == TNameState::Taken ? ArrayOf(CFileValue(name->second.Target)) : target;
    }
    return target; // which another part of the same document may bring
}

TKeptValue KeepDestination(CImporter& importer, const CFileValue& target)
{
    const CFileValue resolved = ResolveDestination(importer, target);
    const CFileValue page = PageOf(importer, resolved);
    const bool isWhole = target.IsArray() && page.ObjectNumber() == resolved[0].ObjectNumber();
    if (isWhole || !resolved.IsArray()) return importer.Keep(target);
    // A destination holds no dictionary, which could name one again, and so on without end.
    TKeptArray array;
    for (const CFileValue& item : resolved.Items())
        array.Items.push_back(
            item.ObjectNumber() == 0 && (item.IsDictionary() || item.IsArray()) ? TKeptValue() : importer.Keep(item));
    if (page.ObjectNumber() != 0) array.Items[0] = importer.Keep(page);
    return array;
}

CPDFDest* ImportDestination(CImporter& importer, const CFileValue& value)
{
    return importer.Once<CPDFDest>(value, [&]() -> CPDFDest* {
        const CFileValue array = ArrayOf(value);
        if (!array[1].IsName() || value.IsStream() || value["/S"]) return nullptr;
        CPDFDest& destination = importer.In<CPDFDestinations>().Add();
        destination.Page = -1;
        destination.Type = DestViewType(array[1].Name());
        for (size_t i = 0; i < kDestViews[destination.Type].Coords.size(); ++i)
            destination.Coords[i] = array[i + 2].Float().value_or(0);
        importer.KeepAsRead(destination, value);

        const CFileValue page = PageOf(importer, array);
        if (page.ObjectNumber() != array[0].ObjectNumber()) destination.SetAsRead({KeepDestination(importer, array)});
        if (page.ObjectNumber() == 0) {
            destination.Page = page.Int().value_or(-1);
        } else if (const auto* const imported = importer.Find<CPDFPage>(page)) {
            Arrive(destination, *imported, *importer.Link(page).Place);
        } else {
            destination.TakePlace(importer.State<TWaiting>().Destinations[page.ObjectNumber()].emplace_back());
        }
        return &destination;
    });
}

void ImportNamedDestinations(CImporter& importer)
{
    TNames& names = NamesOf(importer);
    // In the order of their names they lie all over the file, whose object streams would be decoded again and again.
    std::vector<int32_t> numbers;
    for (const auto& [text, name] : names.Strings) {
        if (name.State == TNameState::InFile && name.Target.ObjectNumber() != 0)
            numbers.push_back(name.Target.ObjectNumber());
    }
    std::ranges::sort(numbers);
    for (const int32_t number : numbers) ImportDestination(importer, CFileValue(importer.File(), number));

    for (auto* const name : names.Order) BringName(importer, *name, true);
    for (auto& name : names.Names) BringName(importer, name, false);
}

void ArriveAtDestinations(CImporter& importer, const TImportedPage& page)
{
    const auto waiting = importer.State<TWaiting>().Destinations.extract(page.Source.ObjectNumber());
    if (!waiting) return;
    for (const TKeptLink& link : waiting.mapped()) {
        if (link.Object()) Arrive(static_cast<CPDFDest&>(*link.Object()), page.Page, *importer.Link(page.Source).Place);
    }
}

} // namespace Corvane
