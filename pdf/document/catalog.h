#pragma once

#include "core/objects/base_object.h"
#include "pdf/document/viewer_preferences.h"
#include "pdf/ground/core.h"

#include <string>
#include <string_view>

namespace Corvane {

// The root of a document's objects. Each area adds its own keys through WriteCatalogEntries. Dictionaries of an
// imported catalog that the library doesn't interpret are kept entries.
class CPDFCatalog : public CPDFArea, public DOCDRV::CBaseObject
{
public:
    // By the numbers of PDF_PAGE_LAYOUT_... and PDF_PAGE_MODE_...
    static constexpr std::string_view kPageLayouts[] = {"/SinglePage",     "/OneColumn",   "/TwoColumnLeft",
                                                        "/TwoColumnRight", "/TwoPageLeft", "/TwoPageRight"};
    static constexpr std::string_view kPageModes[] = {"",       "/UseOutlines",   "/UseThumbs", "/FullScreen",
                                                      "/UseOC", "/UseAttachments"};

    explicit CPDFCatalog(CPDFCore& core) : CPDFArea(core) { SetUsed(); }

    std::string Language; // such as "en-US"
    TViewerPreferences ViewerPreferences;
    bool UsesExtensions = false; // what came to PDF 1.7 as an extension, such as barcode fields

    // From then on they are written in place of those that were kept from a file.
    TViewerPreferences& ChangeViewerPreferences()
    {
        RemoveEntry("/ViewerPreferences");
        return ViewerPreferences;
    }

    void ForEachRoot(TFileSection section, const Visitor& visit) override
    {
        if (section == TFileSection::Catalog) visit(*this);
    }
    void Write(CPDFWriter& writer) override;
    void Free() noexcept override;
};

} // namespace Corvane
