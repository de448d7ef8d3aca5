#include "pdf/structure/missing_pages.h"

#include <algorithm>
#include <unordered_map>
#include <vector>

namespace Corvane {

using namespace DOCDRV;

namespace {

// Whether something is on pages of the document, on others, on both or on none.
struct TPlaces {
    bool Present = false;
    bool Missing = false;

    void Add(const TPlaces& other)
    {
        Present |= other.Present;
        Missing |= other.Missing;
    }
};

TPlaces PlaceOf(const TKeptValue* object)
{
    if (!object) return {};
    const CBaseObject* const found = ObjectOf(*object);
    return found && found->IsUsed() ? TPlaces{true, false} : TPlaces{false, true};
}

std::vector<TKeptEntry>* EntriesOf(TKeptValue& value)
{
    auto* const dictionary = std::get_if<TKeptDictionary>(&value);
    return dictionary ? &dictionary->Entries : nullptr;
}

// Visits the kids of an element: numbers of marked content, dictionaries that lead to some, and links to elements.
template <class Visit>
void ForEachKid(std::vector<TKeptEntry>& element, const Visit& visit)
{
    const auto kids = std::ranges::find(element, "/K", &TKeptEntry::Key);
    if (kids == element.end()) return;
    if (auto* const array = std::get_if<TKeptArray>(&kids->Value)) {
        for (TKeptValue& kid : array->Items) visit(kid);
    } else {
        visit(kids->Value);
    }
}

// Where content lies that an element lists itself.
TPlaces PlacesOfContent(TKeptValue& kid, const TPlaces& page)
{
    const std::vector<TKeptEntry>* const reference = EntriesOf(kid);
    if (!reference) return std::holds_alternative<int32_t>(kid) ? page : TPlaces{};
    TPlaces places = PlaceOf(FindEntry(*reference, "/Obj"));
    if (!places.Missing) places.Add(FindEntry(*reference, "/Pg") ? PlaceOf(FindEntry(*reference, "/Pg")) : page);
    return places.Missing ? TPlaces{false, true} : places;
}

class CTagTree
{
public:
    explicit CTagTree(std::span<CUnknownObj* const> elements) : m_elements(elements)
    {
        for (CUnknownObj* const element : elements) {
            std::vector<TKeptEntry>* const entries = EntriesOf(element->Value);
            TPlaces& places = m_places[element];
            if (!entries) continue;
            const TPlaces page = PlaceOf(FindEntry(*entries, "/Pg"));
            places.Add(page);
            places.Add(PlaceOf(FindEntry(*entries, "/Obj"))); // a reference that is an object
            ForEachKid(*entries, [&](TKeptValue& kid) { places.Add(PlacesOfContent(kid, page)); });
            m_lacksPages |= places.Missing;
        }
    }

    void Prune()
    {
        if (!m_lacksPages) return;
        TellParents();
        for (CUnknownObj* const element : m_elements) {
            const TPlaces& places = m_places[element];
            if (places.Missing && !places.Present) element->SetUsed(false);
        }
        for (CUnknownObj* const element : m_elements) {
            if (element->IsUsed() && m_places[element].Missing) DropMissingKids(*EntriesOf(element->Value));
        }
    }

private:
    // An element is where its kids are.
    void TellParents()
    {
        std::unordered_map<const CBaseObject*, std::vector<const CBaseObject*>> parents;
        for (CUnknownObj* const element : m_elements) {
            std::vector<TKeptEntry>* const entries = EntriesOf(element->Value);
            if (!entries) continue;
            ForEachKid(*entries, [&](const TKeptValue& kid) {
                if (const CBaseObject* const object = ObjectOf(kid)) parents[object].push_back(element);
            });
        }
        std::vector<const CBaseObject*> pending(m_elements.begin(), m_elements.end());
        while (!pending.empty()) {
            const CBaseObject* const element = pending.back();
            pending.pop_back();
            const TPlaces places = m_places[element];
            for (const CBaseObject* const parent : parents[element]) {
                TPlaces& above = m_places[parent];
                if ((!places.Present || above.Present) && (!places.Missing || above.Missing)) continue;
                above.Add(places);
                pending.push_back(parent);
            }
        }
    }

    static void DropMissingKids(std::vector<TKeptEntry>& element)
    {
        const TPlaces page = PlaceOf(FindEntry(element, "/Pg"));
        const auto isGone = [&](TKeptValue& kid) {
            const CBaseObject* const object = ObjectOf(kid);
            return object ? !object->IsUsed() : PlacesOfContent(kid, page).Missing;
        };
        const auto kids = std::ranges::find(element, "/K", &TKeptEntry::Key);
        if (kids != element.end()) {
            if (auto* const array = std::get_if<TKeptArray>(&kids->Value))
                std::erase_if(array->Items, isGone);
            else if (isGone(kids->Value))
                element.erase(kids);
        }
        if (page.Missing) std::erase_if(element, [](const TKeptEntry& entry) { return entry.Key == "/Pg"; });
    }

    const std::span<CUnknownObj* const> m_elements;
    std::unordered_map<const CBaseObject*, TPlaces> m_places;
    bool m_lacksPages = false;
};

} // namespace

void DropTagsOfMissingPages(std::span<CUnknownObj* const> elements)
{
    CTagTree(elements).Prune();
}

} // namespace Corvane
