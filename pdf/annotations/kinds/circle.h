#pragma once

#include "pdf/annotations/markup.h"

namespace Corvane {

// An ellipse or a rectangle that fills the annotation's own.
class CPDFCircleAnnot : public CPDFMarkupAnnot
{
public:
    bool IsCloudy = false; // an imported border that the library can't draw, so that the appearance stays

    using CPDFMarkupAnnot::CPDFMarkupAnnot;

private:
    void CreateAppearance(CPDFCore& core) override;
};

} // namespace Corvane
