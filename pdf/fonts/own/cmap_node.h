#pragma once

#include "core/objects/base_object.h"
#include "font/cmap/cmap.h"

#include <memory>

namespace Corvane {

// A CMap of the host as a stream of the file. It leads to the one that it builds on.
class CCMapNode : public DOCDRV::CBaseObject
{
public:
    explicit CCMapNode(std::shared_ptr<const DRV_FONT::CCMap> cmap);

    void ForEachChild(const Visitor& visit) const override;
    void Write(CPDFWriter& writer) override;

private:
    std::shared_ptr<const DRV_FONT::CCMap> m_cmap;
    std::unique_ptr<CCMapNode> m_base;
};

// The entry /CIDSystemInfo of an object.
void WriteCIDSystemInfo(CPDFWriter& writer, const DRV_FONT::TCIDSystemInfo& collection,
                        const DOCDRV::CBaseObject& owner);

} // namespace Corvane
