#pragma once

#include "core/base_object.h"

#include <optional>

namespace Corvane {

// Makes a template, or a whole page, a transparency group: its objects blend with each other before the whole blends
// with what lies below.
class CPDFGroup : public DOCDRV::CBaseObject
{
public:
    DOCDRV::TKeptValue ColorSpace; // its object, or the name of a device space
    std::optional<bool> Isolated;
    std::optional<bool> Knockout;

    CPDFGroup() { SetUsed(); }

    void ForEachChild(const Visitor& visit) const override;
    void Write(CPDFWriter& writer) override;
};

} // namespace Corvane
