/*
 * Brings the layers of a file and their default configuration into the document, and ties optional
 * content to them. ImportLayers does this once for an importer through CLayerReader, which first
 * merges or adds the groups, then reads the locked layers and the order. A layer that matches one
 * of the document is recorded as that one, so a membership read later leads to the document's
 * group. ImportOptionalContent calls ImportLayers first, since groups and memberships are found by
 * what was recorded there.
 */
#include "pdf/layers/layers.h"

#include "core/objects/kept_lists.h"
#include "pdf/import/choice.h"
#include "pdf/import/parts.h"

#include <map>
#include <tuple>
#include <unordered_set>
#include <utility>
#include <vector>

namespace Corvane {

using namespace DOCDRV;

namespace {

struct TLayers {
    bool AreImported = false;
};

constexpr std::string_view kUserTypes[] = {"/Ind", "/Org", "/Ttl"};

std::unordered_set<int32_t> NumbersOf(const CFileValue& array)
{
    std::unordered_set<int32_t> numbers;
    for (const CFileValue& item : array.Items()) numbers.insert(item.ObjectNumber());
    return numbers;
}

// What a layer says of itself comes before the configuration.
bool IsOnForView(const CFileValue& group, bool isOn)
{
    // A /ViewState of /OFF turns off a layer that the configuration has on. Where there is no
    // name, isOn stands.
    const CFileValue state = group["/Usage"]["/View"]["/ViewState"];
    return state.IsName() ? state.Is("/ON") : isOn;
}

CPDFOCGroup* ImportLayer(CImporter& importer, const CFileValue& value, bool isOn)
{
    return importer.Once<CPDFOCGroup>(value, [&]() -> CPDFOCGroup* {
        if (!value.IsDictionary() || value.IsStream()) return nullptr;
        CPDFOCGroup& group = importer.In<CPDFLayers>().AddGroup();
        group.Title = value["/Name"].Text();
        group.IsOn = IsOnForView(value, isOn);
        importer.KeepEntries(group, value, {"/Type", "/Name"});
        // Comes after KeepEntries, which takes /Usage whole: a /User whose /Type is none of
        // kUserTypes is left out here, while the rest of /Usage stays.
        if (const CFileValue user = value["/Usage"]["/User"]; user && !ReadChoice(user["/Type"], kUserTypes))
            group.SetEntry("/Usage", TKeptDictionary{importer.KeepEntries(value["/Usage"], {"/User"})});
        return &group;
    });
}

CPDFOCMD* ImportMembership(CImporter& importer, const CFileValue& value)
{
    return importer.Once<CPDFOCMD>(value, [&]() -> CPDFOCMD* {
        std::vector<CPDFOCGroup*> groups;
        for (const CFileValue& item : value["/OCGs"].OneOrMany()) {
            // Looks groups up and imports none, so one that the catalog doesn't list is passed
            // over.
            if (auto* const group = importer.Find<CPDFOCGroup>(item)) groups.push_back(group);
        }
        // With neither a known group nor an expression in /VE there is nothing to decide by. One
        // with just /VE is kept.
        if (groups.empty() && !value["/VE"]) return nullptr;
        CPDFOCMD& membership = importer.In<CPDFLayers>().AddMembership();
        membership.Groups = std::move(groups);
        membership.Rule = ReadChoice(value["/P"], CPDFOCMD::kRules).value_or(PDF_LAYER_RULE_ANY_ON);
        importer.KeepEntries(membership, value, {"/Type", "/P", "/OCGs"});
        return &membership;
    });
}

// Adds the layers of a file and their default configuration to those of the document.
class CLayerReader
{
public:
    explicit CLayerReader(CImporter& importer)
        : m_importer(importer),
          m_layers(importer.In<CPDFLayers>()),
          m_source(importer.Catalog()["/OCProperties"]),
          m_default(m_source["/D"]),
          m_config(m_layers.DefaultConfig())
    {}

    void Read()
    {
        // Has to be asked before ReadGroups adds groups. The first file with layers hands over its
        // entries, a later one only adds to three lists, so the document's own settings stay.
        if (m_layers.Groups().empty()) {
            m_importer.KeepEntries(m_layers, m_source, {"/OCGs", "/D"});
            m_importer.KeepEntries(m_config, m_default, {"/ON", "/OFF", "/Locked", "/Order"});
        } else {
            Append(m_layers, m_source, "/Configs");
            Append(m_config, m_default, "/AS");
            Append(m_config, m_default, "/RBGroups");
        }
        ReadGroups();
        for (const CFileValue& item : m_default["/Locked"].Items()) {
            if (CPDFOCGroup* const group = NewGroup(item)) m_config.Locked.push_back(group);
        }
        if (m_default["/Order"].IsArray()) ReadOrder();
    }

private:
    void Append(CBaseObject& owner, const CFileValue& source, std::string_view key)
    {
        for (const CFileValue& item : source[key].Items()) {
            if (CBaseObject* const object = m_importer.Object(item)) AddToKeptList(owner, key, *object);
        }
    }

    // One file may have two layers of a name, so each of the document's takes in only one.
    void ReadGroups()
    {
        std::multimap<std::tuple<std::u16string, bool, bool>, CPDFOCGroup*> earlier;
        const auto earlierOff = m_config.AllOff(m_layers.Groups());
        // Gathered before the loop below adds groups, so two layers of this file don't merge with
        // each other.
        for (const auto& group : m_layers.Groups())
            earlier.insert({{group->Title.UTF16(), group->IsOn, !earlierOff.contains(group.get())}, group.get()});

        const bool beginsOff = m_default["/BaseState"].Is("/OFF");
        if (beginsOff) m_importer.Log("BaseState must be ON if present in a default configuration dictionary!");
        const auto on = NumbersOf(m_default["/ON"]), off = NumbersOf(m_default["/OFF"]);
        for (const CFileValue& value : m_source["/OCGs"].Items()) {
            // A group listed twice would otherwise take a second twin, or get a second state.
            if (m_importer.Find<CPDFOCGroup>(value)) continue;
            // /OFF wins over /ON, and /ON matters only when the base is off. A group in neither
            // list is off with a base of /OFF and on with any other.
            const bool isOn = !off.contains(value.ObjectNumber()) && (!beginsOff || on.contains(value.ObjectNumber()));
            // Title, view state and configured state must all agree: a layer that is off in the
            // file doesn't merge with one that is on, or its content would show. extract takes the
            // entry out, so it can't match twice.
            if (auto twin = earlier.extract({value["/Name"].Text().UTF16(), IsOnForView(value, isOn), isOn})) {
                twin.mapped()->Use();
                m_importer.RecordLasting(value, *twin.mapped());
                m_merged.insert(twin.mapped());
            } else if (CPDFOCGroup* const group = ImportLayer(m_importer, value, isOn)) {
                // The configuration gets its own state, which differs from the group's IsOn where
                // /ViewState overrules it.
                m_config.AddState(*group, isOn);
            }
        }
    }

    // Null for a layer that the document had already.
    CPDFOCGroup* NewGroup(const CFileValue& value) const
    {
        auto* const group = m_importer.Find<CPDFOCGroup>(value);
        return m_merged.contains(group) ? nullptr : group;
    }

    void ReadOrder()
    {
        std::unordered_set<int32_t> seen;
        std::vector<ILayerNode*> lists; // each before those below it
        for (std::vector pending{std::pair(m_default["/Order"], &m_config.Order())}; !pending.empty();) {
            const auto [array, list] = std::move(pending.back());
            pending.pop_back();
            // An order that leads back to itself ends here. An array with the number 0 is written
            // in place and can't contain itself, so it needs no check.
            if (array.ObjectNumber() != 0 && !seen.insert(array.ObjectNumber()).second) continue;
            lists.push_back(list);
            for (const CFileValue& item : array.Items()) {
                if (item.IsString() && list->IsEmpty()) list->Title = item.Text();
                if (item.IsArray()) pending.emplace_back(item, &m_config.AddList(*list));
                if (CPDFOCGroup* const group = NewGroup(item)) list->Items.emplace_back(group);
            }
        }
        // Without merged layers an empty list is as the file has it, and stays.
        if (!m_merged.empty()) DropEmptyLists(std::move(lists));
    }

    // No heading stays behind whose layers the document lists already.
    static void DropEmptyLists(std::vector<ILayerNode*> lists)
    {
        const std::unordered_set made(lists.begin(), lists.end());
        // Goes from the back, so that inner lists come first: if A holds only B, and B held only
        // merged layers, B goes from A and then A from the list above. Items has bare pointers, so
        // erasing one doesn't destroy the list.
        for (; !lists.empty(); lists.pop_back()) {
            std::erase_if(lists.back()->Items, [&](const auto& item) {
                const auto* const below = std::get_if<ILayerNode*>(&item);
                return below && (*below)->Items.empty() && made.contains(*below);
            });
        }
    }

    CImporter& m_importer;
    CPDFLayers& m_layers;
    const CFileValue m_source, m_default;
    CPDFOCConfig& m_config;
    std::unordered_set<const CPDFOCGroup*> m_merged;
};

} // namespace

// Without the configuration hidden content would show.
CBaseResource* ImportOptionalContent(CImporter& importer, const CFileValue& value)
{
    const CFileValue type = value["/Type"];
    if (!type.Is("/OCG") && !type.Is("/OCMD")) return nullptr;
    ImportLayers(importer);
    if (type.Is("/OCMD")) return ImportMembership(importer, value);
    // A group that the catalog doesn't list is no layer: viewers show its content and don't offer to hide it.
    return importer.Find<CPDFOCGroup>(value);
}

void ImportLayers(CImporter& importer)
{
    // The flag is set before the reading starts, so a call that comes in meanwhile returns at
    // once.
    if (std::exchange(importer.State<TLayers>().AreImported, true)) return;
    if (importer.Catalog()["/OCProperties"].IsDictionary()) CLayerReader(importer).Read();
}

} // namespace Corvane
