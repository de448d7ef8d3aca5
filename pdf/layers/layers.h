#pragma once

#include "pdf/ground/core.h"
#include "pdf/layers/oc_config.h"

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace Corvane {

// The layers of the document and the rules over them, known by their handles.
// As an object it's the catalog's /OCProperties, which keeps further configurations of an imported file.
class CPDFLayers : public CPDFArea, public DOCDRV::CBaseObject
{
public:
    explicit CPDFLayers(CPDFCore& core) : CPDFArea(core) {}

    int32_t CreateGroup(DOCDRV::CString name, bool isDisplayed, bool isOn, uint32_t intent);
    int32_t CreateMembership(int32_t rule, std::span<const int32_t> groups);
    CPDFOCGroup& AddGroup();
    CPDFOCMD& AddMembership();

    std::span<const std::unique_ptr<CPDFOCGroup>> Groups() const { return m_groups; }
    CPDFOCGroup& Group(int32_t handle) const;
    // A layer or a rule.
    CPDFOptionalContent& Content(int32_t handle) const;

    // Made at the first call.
    CPDFOCConfig& DefaultConfig();
    // A handle that no layer has asks for a new list.
    ILayerNode& AddToDisplayTree(ILayerNode* parent, int32_t group, DOCDRV::CString title);
    void Lock(int32_t group);
    void Unlock(int32_t group);

    // On the open page or template.
    void Begin(int32_t handle);
    // The same wherever something is drawn. The stack's EndSection ends it.
    static void Begin(CPDFStack& stack, CPDFOptionalContent& content);
    void End();

    // Whether the file will have layers.
    bool HasUsedGroups() const;

    void ForEachChild(const Visitor& visit) const override;
    void Write(CPDFWriter& writer) override;

    void PrepareFile() override;
    void ForEachRoot(TFileSection section, const DOCDRV::CBaseObject::Visitor& visit) override;
    void WriteCatalogEntries(CPDFWriter& writer) const override;
    void Free() noexcept override;

private:
    std::vector<std::unique_ptr<CPDFOCGroup>> m_groups;
    std::vector<std::unique_ptr<CPDFOCMD>> m_memberships;
    std::unique_ptr<CPDFOCConfig> m_defaultConfig;
};

} // namespace Corvane
