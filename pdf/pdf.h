#pragma once

#include "pdf/ground/core.h"

namespace Corvane {

// A document instance, as pdfNewPDF makes it: the core with every area of areas.inc.
class CPDF final : public CPDFCore
{
public:
    CPDF();
    ~CPDF() { FreePDF(); }
};

} // namespace Corvane
