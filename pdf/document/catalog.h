#pragma once

#include "core/objects/base_object.h"
#include "pdf/document/viewer_preferences.h"
#include "pdf/ground/core.h"

#include <string>

namespace Corvane {

// The root of a document's objects. Each area adds its own keys through WriteCatalogEntries. Dictionaries of an
// imported catalog that the library doesn't interpret are kept entries.
class CPDFCatalog : public CPDFArea, public DOCDRV::CBaseObject
{
public:
    explicit CPDFCatalog(CPDFCore& core) : CPDFArea(core) { SetUsed(); }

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
