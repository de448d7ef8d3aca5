#pragma once

#include "core/objects/base_object.h"
#include "core/syntax/name_value.h"
#include "core/text/text_string.h"
#include "pdf/ground/core.h"

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace Corvane {

class CICCProfStream;

// The printing condition, or the screen, that the colours of a document were made for.
class CPDFOutputIntent : public DOCDRV::CBaseObject
{
public:
    CICCProfStream* Profile = nullptr; // owned by the colour spaces of the document
    DOCDRV::CString Info;
    DOCDRV::CString OutputCondition;
    DOCDRV::CString OutputConditionID;
    DOCDRV::CString RegistryName;
    DOCDRV::TNameValue SubType; // that of the standard which the file follows when empty

    CPDFOutputIntent() { SetUsed(); }

    void ForEachChild(const Visitor& visit) const override;
    void Write(CPDFWriter& writer) override;
};

class CPDFOutputIntents : public CPDFArea
{
public:
    explicit CPDFOutputIntents(CPDFCore& core) : CPDFArea(core) {}

    // Makes an ICC profile the output intent for the colours of its device, in place of another one for as many
    // components.
    void Use(std::span<const uint8_t> profile);
    CPDFOutputIntent& Add() { return *m_intents.emplace_back(std::make_unique<CPDFOutputIntent>()); }
    // All with a negative index.
    void Delete(int32_t index);

    int32_t Count() const { return static_cast<int32_t>(m_intents.size()); }
    CPDFOutputIntent& Intent(int32_t index) const;

    void ForEachRoot(TFileSection section, const DOCDRV::CBaseObject::Visitor& visit) override;
    void WriteCatalogEntries(CPDFWriter& writer) const override;
    void Free() noexcept override { m_intents.clear(); }

private:
    std::vector<std::unique_ptr<CPDFOutputIntent>> m_intents;
};

} // namespace Corvane
