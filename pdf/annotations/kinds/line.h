#pragma once

#include "pdf/annotations/kinds/polygon.h"

namespace Corvane {

// A line between two points. One that measures something stands off from them on leader lines, and can show its text as
// a caption.
class CPDFLineAnnot : public CPDFPolygonAnnot
{
public:
    static constexpr double kCaptionSize = 9;

    TLineAnnotParms Parms{};

    CPDFLineAnnot() : CPDFPolygonAnnot(PDF_ANNOT_LINE) {}

    void SetLineEnds(int32_t start, int32_t end) override;
    // Null makes it a plain line again.
    void SetLineParams(const TLineAnnotParms* parms);
    void SetCaptionFont(IFont* font, double size);
    void SetContents(DOCDRV::CString contents) override;
    void FillRecord(TAnnotRecordEx& record, const CPDFCore& core) const override;

private:
    void SetIntent(std::string_view intent);
    void CreateAppearance(CPDFCore& core) override;
    void ScaleLengths(float factor) override;
    // Turns arrows around as long as they don't fit between the ends.
    void FitEndings(const CFigure& figure, double room);
    void WriteEntries(CEntryWriter& entries) const override;

    std::optional<std::array<int32_t, 2>> m_wantedEnds; // when arrows had to be turned around
    IFont* m_captionFont = nullptr;
    double m_captionSize = kCaptionSize;
};

} // namespace Corvane
