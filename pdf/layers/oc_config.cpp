/*
 * Records how layers look when a document opens and writes that as a dictionary. Layer states are
 * kept as exceptions to a base state, which AddState and AllOff both take from the kept entries,
 * so On and Off make sense only together with it. The tree of lists points to nodes that m_lists
 * owns; NewList makes them, and WriteOrder walks them once Order() has made a top.
 */
#include "pdf/layers/oc_config.h"

#include "pdf/writer/write_references.h"

#include <cstddef>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

std::string_view CPDFOCConfig::BaseState() const
{
    const auto* const base = std::get_if<TKeptName>(FindEntry("/BaseState"));
    return base ? std::string_view(base->Text) : "/ON";
}

void CPDFOCConfig::AddState(CPDFOCGroup& group, bool isOn)
{
    // A base that is neither /ON nor /OFF, such as /Unchanged, fails neither test, so both states
    // get listed.
    if (isOn && BaseState() != "/ON") On.push_back(&group);
    if (!isOn && BaseState() != "/OFF") Off.push_back(&group);
}

std::unordered_set<const CPDFOCGroup*> CPDFOCConfig::AllOff(std::span<const std::unique_ptr<CPDFOCGroup>> groups) const
{
    std::unordered_set<const CPDFOCGroup*> off(Off.begin(), Off.end());
    if (BaseState() != "/OFF") return off;
    for (const auto& group : groups) off.insert(group.get());
    // Comes last, so On wins. With a base of /OFF, layers A, B and C, and B in On, the result is A
    // and C.
    for (const CPDFOCGroup* const group : On) off.erase(group);
    return off;
}

ILayerNode& CPDFOCConfig::NewList()
{
    auto list = std::make_unique<ILayerNode>();
    const ILayerNode* const key = list.get();
    // Nodes lie on the heap, so pointers to them stay valid when the map grows.
    return *m_lists.emplace(key, std::move(list)).first->second;
}

ILayerNode& CPDFOCConfig::Order()
{
    if (!m_order) m_order = &NewList();
    return *m_order;
}

ILayerNode& CPDFOCConfig::AddList(ILayerNode& parent)
{
    ILayerNode& list = NewList();
    parent.Items.emplace_back(&list);
    return list;
}

// The layers aren't its children: the document lists them all, and has numbered those that are in use.
void CPDFOCConfig::Write(CPDFWriter& writer)
{
    writer.BeginDictionary(*this);
    WriteReferences(writer.Out(), "/Locked", Locked);
    if (!FindEntry("/Name")) writer.WriteText("/Name", CString("Default"), *this);
    WriteReferences(writer.Out(), "/OFF", Off);
    WriteReferences(writer.Out(), "/ON", On);
    if (m_order) WriteOrder(writer);
    writer.EndDictionary(*this);
}

// The host decides how deep the tree is, so the walk has a stack of its own.
void CPDFOCConfig::WriteOrder(CPDFWriter& writer) const
{
    std::vector<std::pair<const ILayerNode*, size_t>> open;
    const auto begin = [&](const ILayerNode& list) {
        writer.Out().Put('[');
        writer.WriteText({}, list.Title, *this);
        open.emplace_back(&list, 0);
    };
    writer.Out().Write("/Order");
    for (begin(*m_order); !open.empty();) {
        // The index moves on before begin() adds to the stack, which may invalidate both bindings;
        // nothing uses them after that.
        auto& [list, next] = open.back();
        if (next == list->Items.size()) {
            writer.Out().Put(']');
            open.pop_back();
        } else if (const auto& item = list->Items[next++]; const auto* const group = std::get_if<CPDFOCGroup*>(&item)) {
            writer.WriteReference({}, *group);
        } else {
            begin(*std::get<ILayerNode*>(item));
        }
    }
}

} // namespace Corvane
