#pragma once

#include "core/objects/base_object.h"
#include "core/syntax/name_value.h"
#include "pdf/ground/core.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace Corvane {

class IPDFColorSpace;

// The printing ink that some pages show alone. Such pages come with imported documents.
class CPDFSeparationInfo : public DOCDRV::CBaseObject
{
public:
    DOCDRV::TNameValue Colorant;
    const IPDFColorSpace* ColorSpace = nullptr; // the one that has the ink
    std::vector<const CPDFPage*> Pages;         // once the document is being written

    CPDFSeparationInfo() { SetUsed(); }

    // Later pages can show the same ink.
    bool IsGrowing() const override { return true; }
    void Write(CPDFWriter& writer) override;
};

// The inks of all separated pages, each known by its place.
class CPDFSeparations : public CPDFArea
{
public:
    explicit CPDFSeparations(CPDFCore& core) : CPDFArea(core) {}

    CPDFSeparationInfo& Add() { return *m_separations.emplace_back(std::make_unique<CPDFSeparationInfo>()); }
    CPDFSeparationInfo& Separation(int32_t handle) const;
    // Takes them from all pages.
    void DeleteAll();

    void PrepareFile() override;
    void Free() noexcept override { m_separations.clear(); }

private:
    std::vector<std::unique_ptr<CPDFSeparationInfo>> m_separations;
};

} // namespace Corvane
