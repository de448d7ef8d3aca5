#pragma once

#include "core/objects/base_resource.h"
#include "core/objects/compr_stream.h"

namespace DOCDRV {

// An object with a stream: a part of a page's content, an embedded file, a font program. Pages that share a
// part of their content share its object.
class CStreamObj : public CBaseObject
{
public:
    void ForEachChild(const Visitor& visit) const override;
    void Write(Corvane::CPDFWriter& writer) override;

    CComprStream Stream;
};

// A resource with a stream, such as an image.
class CStreamRes : public CBaseResource
{
public:
    using CBaseResource::CBaseResource;

    void ForEachChild(const Visitor& visit) const override;
    void Write(Corvane::CPDFWriter& writer) override;

    CComprStream Stream;
};

} // namespace DOCDRV
