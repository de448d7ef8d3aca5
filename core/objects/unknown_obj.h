#pragma once

#include "core/objects/base_resource.h"

namespace DOCDRV {

// An object of an imported file that the library doesn't interpret. It's written again as the value that it was.
class CUnknownObj : public CBaseObject
{
public:
    void ForEachChild(const Visitor& visit) const override { VisitObjects(Value, visit); }
    void Write(Corvane::CPDFWriter& writer) override;

    TKeptValue Value;
};

// The same with a name in the resources of a page: the properties of marked content, for one.
class CUnknownRes : public CBaseResource
{
public:
    using CBaseResource::CBaseResource;

    void ForEachChild(const Visitor& visit) const override { VisitObjects(Value, visit); }
    void Write(Corvane::CPDFWriter& writer) override;

    TKeptValue Value;
};

} // namespace DOCDRV
