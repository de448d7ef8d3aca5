#pragma once

#include "pdf/annotations/markup.h"

#include <vector>

namespace Corvane {

// Marks text in the areas of its quad points: highlights it, strikes it out, or underlines it straight or in a wave.
class CPDFHighlightAnnot : public CPDFMarkupAnnot
{
public:
    using CPDFMarkupAnnot::CPDFMarkupAnnot;

    // Makes the rectangle its only area, with text that runs as the rotation tells.
    void MarkRect();

private:
    void CreateAppearance(CPDFCore& core) override;
    // With the text running from left to right.
    std::vector<TFloatRect> UprightAreas() const;
    void Draw(CPDFCore& core, CPDFStack& stack, const std::vector<TFloatRect>& areas) const;
};

} // namespace Corvane
