#pragma once

#include <cstdint>

namespace DOCDRV {
class CBaseObject;
}

// Objects that the host names by their handles in the functions of other areas, each of which has its own error for an
// invalid one.
namespace Corvane {

class CPDFBaseAnnot;
class CPDFCore;
class CPDFPage;
struct TObjectActions;

CPDFPage& PageOf(const CPDFCore& core, int32_t number, int32_t error);
CPDFBaseAnnot& FieldOf(const CPDFCore& core, int32_t handle, int32_t error);
TObjectActions& ActionsOfBookmark(const CPDFCore& core, int32_t handle);
// The type is one of PDF_FILE_OWNER_...
DOCDRV::CBaseObject& OwnerOfFiles(CPDFCore& core, int32_t type, int32_t handle);

} // namespace Corvane
