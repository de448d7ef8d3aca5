/*
 * Turns the numbers a host uses for pages, fields, bookmarks and owners of files into references,
 * throwing an error where one isn't valid. Callers choose the error for pages and fields.
 */
#include "pdf/interface/objects.h"

#include "pdf/annotations/annotations.h"
#include "pdf/bookmarks/outlines.h"
#include "pdf/document/catalog.h"
#include "pdf/forms/fields.h"
#include "pdf/images/images.h"
#include "pdf/pages/pages.h"
#include "pdf/pages/templates.h"

namespace Corvane {

CPDFPage& PageOf(const CPDFCore& core, int32_t number, int32_t error)
{
    const auto& pages = core.In<CPDFPages>();
    // Page numbers start at 1: with five pages, 1 to 5 pass, while 0 and 6 throw.
    if (number < 1 || number > pages.Count()) throw CDrvException(error);
    return pages.Page(number);
}

CPDFBaseAnnot& FieldOf(const CPDFCore& core, int32_t handle, int32_t error)
{
    const auto& fields = core.In<CPDFFields>();
    // Field handles start at 0, so five fields have the handles 0 to 4.
    if (handle < 0 || handle >= fields.Count()) throw CDrvException(error);
    return fields.Get(handle);
}

TObjectActions& ActionsOfBookmark(const CPDFCore& core, int32_t handle)
{
    return core.In<CPDFOutlines>().Get(handle, Error::InvalidObjectHandle).Actions;
}

DOCDRV::CBaseObject& OwnerOfFiles(CPDFCore& core, int32_t type, int32_t handle)
{
    // The document ignores the handle. Pages alone take a number counted from 1.
    switch (type) {
    case PDF_FILE_OWNER_DOCUMENT: return core.In<CPDFCatalog>();
    case PDF_FILE_OWNER_ANNOT: return core.In<CPDFAnnotations>().Get(handle);
    case PDF_FILE_OWNER_IMAGE: return core.In<CPDFImages>().Image(handle);
    case PDF_FILE_OWNER_FIELD: return FieldOf(core, handle, Error::InvalidHandle);
    case PDF_FILE_OWNER_TEMPLATE: return core.In<CPDFTemplates>().Template(handle);
    case PDF_FILE_OWNER_PAGE: return PageOf(core, handle, Error::InvalidHandle);
    default: throw CDrvException(Error::EnumConstantNotDefined);
    }
}

} // namespace Corvane
