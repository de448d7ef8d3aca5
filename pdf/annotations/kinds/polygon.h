#pragma once

#include "pdf/annotations/kinds/figure.h"
#include "pdf/annotations/markup.h"

#include <array>
#include <vector>

namespace Corvane {

// Straight lines from point to point, closed or with an ending at either end. Its rectangle follows from them, and is
// final once the appearance is built.
class CPDFPolygonAnnot : public CPDFMarkupAnnot
{
public:
    std::vector<float> Vertices;       // x and y in turn
    std::array<int32_t, 2> LineEnds{}; // PDF_LINE_END_...

    using CPDFMarkupAnnot::CPDFMarkupAnnot;

    // Gives it the rectangle around the lines, without what stands at their ends.
    void EncloseLines();
    virtual void SetLineEnds(int32_t start, int32_t end);
    void FillRecord(TAnnotRecordEx& record, const CPDFCore& core) const override;

protected:
    std::vector<DOCDRV::TPoint> Points() const;
    // Makes the figure the appearance and its bounds the rectangle. The function draws what lies below the lines.
    void ShowFigure(CPDFCore& core, const CFigure& figure, const std::function<void(CPDFStack&)>& drawMore = {});
    void WriteEntries(CEntryWriter& entries) const override;

private:
    void CreateAppearance(CPDFCore& core) override;
    bool IsDrawnAnewInSize() const override { return !HasUntoldArea(); }
    void TransformPoints(const DOCDRV::CMatrix& matrix) override;
};

} // namespace Corvane
