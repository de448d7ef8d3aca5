#pragma once

#include "core/objects/base_object.h"
#include "pdf/document/viewer_preferences.h"
#include "pdf/ground/core.h"

#include <string>

namespace Corvane {

// The root of a document's objects. It leads to what belongs to the document as a whole, so an area that has such an
// object is named in Write. Dictionaries of an imported catalog that the library doesn't interpret are kept entries.
class CPDFCatalog : public CPDFAreaOf<CPDFCatalog>, public DOCDRV::CBaseObject
{
public:
    explicit CPDFCatalog(CPDFCore& core) : CPDFAreaOf(core) { SetUsed(); }

    std::string Language; // such as "en-US"
    TViewerPreferences ViewerPreferences;

    void ForEachRoot(TFileSection section, const Visitor& visit) override
    {
        if (section == TFileSection::Catalog) visit(*this);
    }
    void Write(CPDFWriter& writer) override;
    void Free() noexcept override;
};

} // namespace Corvane
