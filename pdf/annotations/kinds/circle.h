#pragma once

#include "pdf/annotations/markup.h"

namespace Corvane {

// An ellipse or a rectangle that fills the annotation's own.
class CPDFCircleAnnot : public CPDFMarkupAnnot
{
public:
    using CPDFMarkupAnnot::CPDFMarkupAnnot;

private:
    void CreateAppearance(CPDFCore& core) override;
    // One that keeps off the edges of its rectangle would fill it.
    bool IsDrawnAnewInSize() const override { return !FindEntry("/RD") && !HasUntoldArea(); }
};

} // namespace Corvane
