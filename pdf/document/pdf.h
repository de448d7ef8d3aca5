#pragma once

#include "pdf/document/core.h"
#include "pdf/document/returned_texts.h"

namespace Corvane {

// A document instance, as pdfNewPDF makes it: the core with every area.
class CPDF final : public CPDFCore
{
public:
    CPDF() = default;
    ~CPDF() { FreePDF(); }

private:
    // In the order of areas.h.
    CPDFReturnedTexts m_returnedTexts{*this};
};

} // namespace Corvane
