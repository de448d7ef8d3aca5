#pragma once

#include "pdf/import/importer.h"

// Each answers null for a value that its class can't take.
namespace Corvane {

class CPDFExtGState;
class CPDFPattern;
class CPDFShading;

CPDFExtGState* ImportExtGState(CImporter& importer, const CFileValue& value);
CPDFPattern* ImportPattern(CImporter& importer, const CFileValue& value);
CPDFShading* ImportShading(CImporter& importer, const CFileValue& value);

} // namespace Corvane
