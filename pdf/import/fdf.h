#pragma once

#include <memory>

namespace DOCDRV {
class CSourceFile;
struct TCredentials;
} // namespace DOCDRV

namespace Corvane {

class CPDFCore;

// Fills the fields of the document from a file of form data, and adds the annotations of that. What has no field or no
// page in the document goes to the error log.
void LoadFDFData(CPDFCore& core, std::shared_ptr<DOCDRV::CSourceFile> source, const DOCDRV::TCredentials& credentials);

} // namespace Corvane
