#pragma once

#include "pdf/annotations/annotations.h"

#include <cstdint>
#include <functional>
#include <span>
#include <string>

// How the host's annotations come onto the open page, with what they take from its graphics state and settings. Each
// function returns the handle, and changes nothing when it fails.
namespace Corvane {

class TPDFColor;

struct TRemark {
    DOCDRV::CString Author, Subject, Contents;
};

// The colours are packed, and of the colour space given (PDF_COLOR_SPACE_...).
struct TShapeStyle {
    double LineWidth;
    uint32_t FillColor, StrokeColor;
    int32_t ColorSpace;
    int32_t Start = PDF_LINE_END_NONE, End = PDF_LINE_END_NONE;
};

// The place is that of the window; the icon stands at its origin.
int32_t AddNote(CPDFCore& core, const TAnnotPlace& place, TRemark remark, int32_t icon, bool isOpen);
int32_t AddStamp(CPDFCore& core, const TAnnotPlace& place, TRemark remark, int32_t icon);
int32_t AddFreeText(CPDFCore& core, const TAnnotPlace& place, TRemark remark, int32_t alignment);
int32_t AddFileAttachment(CPDFCore& core, double x, double y, TRemark remark, int32_t icon, const std::string& path,
                          bool compress);

// The type is one of PDF_ANNOT_...
int32_t AddTextMarkup(CPDFCore& core, int32_t type, const TAnnotPlace& place, TRemark remark, uint32_t color);
int32_t AddCircleOrSquare(CPDFCore& core, int32_t type, const TAnnotPlace& place, TRemark remark,
                          const TShapeStyle& style);
// A line, a polygon or a polyline through points that are x and y in turn.
int32_t AddLines(CPDFCore& core, int32_t type, std::span<const double> coords, TRemark remark,
                 const TShapeStyle& style);
// The function gives the destination or the action that the link leads to.
int32_t AddLink(CPDFCore& core, int32_t type, const TAnnotPlace& place,
                const std::function<DOCDRV::CBaseObject&()>& target);

// Throws for a colour that the dictionary of an annotation can't hold.
void RequireDeviceColor(const TPDFColor& color);
// The first and the last step for every kind: what it takes from the settings, and its way onto the page.
void InitAnnot(CPDFCore& core, CPDFBaseAnnot& annot, double borderWidth);
int32_t PlaceAnnot(CPDFCore& core, std::unique_ptr<CPDFBaseAnnot> annot);

} // namespace Corvane
