#pragma once

#include "core/text/text_string.h"
#include "pdf/layers/optional_content.h"

#include <memory>
#include <span>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <variant>
#include <vector>

// A list in the tree of layers that viewers display. The host holds it by this name too.
struct ILayerNode {
    DOCDRV::CString Title;
    std::vector<std::variant<Corvane::CPDFOCGroup*, ILayerNode*>> Items;

    bool IsEmpty() const { return Title.IsEmpty() && Items.empty(); }
};

namespace Corvane {

// How viewers present the layers when they open the document.
class CPDFOCConfig : public DOCDRV::CBaseObject
{
public:
    std::vector<CPDFOCGroup*> On, Off, Locked;

    CPDFOCConfig() { SetUsed(); }

    // Lists the state of a layer, unless that is what all layers begin with.
    void AddState(CPDFOCGroup& group, bool isOn);
    // Those that aren't on.
    std::unordered_set<const CPDFOCGroup*> AllOff(std::span<const std::unique_ptr<CPDFOCGroup>> groups) const;

    bool HasOrder() const { return m_order != nullptr; }
    // The top of the tree that viewers display, made at the first call.
    ILayerNode& Order();
    ILayerNode& AddList(ILayerNode& parent);
    bool HasList(const ILayerNode* list) const { return m_lists.contains(list); }

    void Write(CPDFWriter& writer) override;

private:
    std::string_view BaseState() const;
    ILayerNode& NewList();
    void WriteOrder(CPDFWriter& writer) const;

    ILayerNode* m_order = nullptr;
    std::unordered_map<const ILayerNode*, std::unique_ptr<ILayerNode>> m_lists;
};

} // namespace Corvane
