#pragma once

#include "core/graphics/matrix.h"

#include <vector>

namespace Corvane {

class CContentInterpreter;
class CPDFBaseAnnot;
class CPDFCore;
class CPDFPage;

// The annotations that a viewer shows, with their appearances up to date.
std::vector<CPDFBaseAnnot*> ShownAnnots(CPDFCore& core, const CPDFPage& page);

// Runs the appearance of one of them. The matrix leads from the page to the device.
void DrawAnnot(CContentInterpreter& interpreter, const CPDFBaseAnnot& annot, const DOCDRV::CMatrix& pageMatrix);

} // namespace Corvane
