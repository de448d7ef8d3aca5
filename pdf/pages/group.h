#pragma once

#include "core/objects/base_object.h"

#include <optional>

namespace Corvane {

class IPDFColorSpace;

// Makes a template, or a whole page, a transparency group: its objects blend with each other before the whole blends
// with what lies below.
class CPDFGroup : public DOCDRV::CBaseObject
{
public:
    IPDFColorSpace* ColorSpace = nullptr;
    std::optional<bool> Isolated;
    std::optional<bool> Knockout;

    CPDFGroup() { SetUsed(); }

    void ForEachChild(const Visitor& visit) const override;
    void Write(CPDFWriter& writer) override;
};

} // namespace Corvane
