/*
 * Removes structure elements whose content lies on pages that were not imported. Prune first notes
 * for each element whether its own content is on present or missing pages, then passes this up to
 * all ancestors. Elements that are on missing pages alone go out of use, and those with both kinds
 * are trimmed. The trimming has to come last, because it asks whether the kids are still in use.
 */
#include "pdf/structure/missing_pages.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>
#include <vector>

namespace Corvane {

using namespace DOCDRV;

namespace {

// Whether something is on pages of the document, on others, on both or on none.
struct TPlaces {
    // Both can be true, as for a section that runs over an imported page and a missing one. With
    // neither, the element stays untouched.
    bool Present = false;
    bool Missing = false;

    void Add(const TPlaces& other)
    {
        Present |= other.Present;
        Missing |= other.Missing;
    }
};

std::vector<TKeptEntry>* EntriesOf(TKeptValue& value)
{
    auto* const dictionary = std::get_if<TKeptDictionary>(&value);
    return dictionary ? &dictionary->Entries : nullptr;
}

// Visits the kids of an element: numbers of marked content, dictionaries that lead to some, and links to elements.
template <class Visit>
void ForEachKid(std::vector<TKeptEntry>& element, const Visit& visit)
{
    // The entry holds either an array of kids or a single kid without one.
    const auto kids = std::ranges::find(element, "/K", &TKeptEntry::Key);
    if (kids == element.end()) return;
    if (auto* const array = std::get_if<TKeptArray>(&kids->Value)) {
        for (TKeptValue& kid : array->Items) visit(kid);
    } else {
        visit(kids->Value);
    }
}

class CTagTree
{
public:
    CTagTree(std::span<CUnknownObj* const> elements, std::span<const TKeptLink> pages) : m_elements(elements)
    {
        for (const TKeptLink& page : pages) {
            // A missing page has no object to compare, so it's known by the address of its place.
            // The links have to keep these places alive until Prune is done.
            if (!page.Object()) m_missingPages.insert(page.Place.get());
        }
    }

    void Prune()
    {
        if (m_missingPages.empty()) return;
        FindPlaces();
        TellParents();
        for (CUnknownObj* const element : m_elements) {
            const TPlaces& places = m_places[element];
            if (places.Missing && !places.Present) element->SetUsed(false);
        }
        for (CUnknownObj* const element : m_elements) {
            // The entries can't be null: Missing gets set just for elements whose value is a
            // dictionary.
            if (element->IsUsed() && m_places[element].Missing) DropMissingKids(*EntriesOf(element->Value));
        }
    }

private:
    // Of the page that a dictionary names.
    TPlaces PlaceOf(const std::vector<TKeptEntry>& dictionary) const
    {
        const TKeptValue* const page = FindEntry(dictionary, "/Pg");
        const auto* const link = page ? std::get_if<TKeptLink>(page) : nullptr;
        if (!link) return {};
        // A link that leads to no object and isn't among the missing pages either counts as
        // neither.
        return {link->Object() != nullptr, m_missingPages.contains(link->Place.get())};
    }

    // Of content that an element lists itself.
    TPlaces PlaceOf(TKeptValue& kid, const TPlaces& page) const
    {
        const std::vector<TKeptEntry>* const reference = EntriesOf(kid);
        // A page named by the kid itself goes before that of the element. A number or a dictionary
        // without one is on the element's page, and a link to another element adds nothing here,
        // as TellParents deals with it.
        if (reference && FindEntry(*reference, "/Pg")) return PlaceOf(*reference);
        return reference || std::holds_alternative<int32_t>(kid) ? page : TPlaces{};
    }

    void FindPlaces()
    {
        for (CUnknownObj* const element : m_elements) {
            std::vector<TKeptEntry>* const entries = EntriesOf(element->Value);
            if (!entries) continue;
            TPlaces places = PlaceOf(*entries);
            // The capture keeps a copy of the element's own page. Places grows with each kid, and
            // would otherwise pass the page of one kid on to the next.
            ForEachKid(*entries, [&, page = places](TKeptValue& kid) { places.Add(PlaceOf(kid, page)); });
            m_places[element] = places;
        }
    }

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
        // Starts with all elements and takes a parent up again when it has learnt something. Flags
        // are only ever turned on, and there are two, so a parent is added at most twice more and
        // the loop ends even if links form a circle.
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

    void DropMissingKids(std::vector<TKeptEntry>& element) const
    {
        const TPlaces page = PlaceOf(element);
        const auto isGone = [&](TKeptValue& kid) {
            const CBaseObject* const object = ObjectOf(kid);
            // A kid that is an element goes when it's out of use, and other content goes when its
            // page is missing.
            return object ? !object->IsUsed() : PlaceOf(kid, page).Missing;
        };
        const auto kids = std::ranges::find(element, "/K", &TKeptEntry::Key);
        if (kids != element.end()) {
            if (auto* const array = std::get_if<TKeptArray>(&kids->Value))
                std::erase_if(array->Items, isGone);
            else if (isGone(kids->Value))
                element.erase(kids);
        }
        // Nothing that is left needs this entry: the kids that relied on it were on the missing
        // page and have just been dropped.
        if (page.Missing) std::erase_if(element, [](const TKeptEntry& entry) { return entry.Key == "/Pg"; });
    }

    const std::span<CUnknownObj* const> m_elements;
    std::unordered_map<const CBaseObject*, TPlaces> m_places;
    std::unordered_set<const TKeptLink::TPlace*> m_missingPages;
};

} // namespace

void DropTagsOfMissingPages(std::span<CUnknownObj* const> elements, std::span<const TKeptLink> pages)
{
    CTagTree(elements, pages).Prune();
}

} // namespace Corvane
