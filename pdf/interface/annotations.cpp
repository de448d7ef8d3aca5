#include "pdf/annotations/annotations.h"

#include "core/syntax/pdf_date.h"
#include "pdf/annotations/kinds/icons.h"
#include "pdf/annotations/kinds/line.h"
#include "pdf/annotations/kinds/link.h"
#include "pdf/annotations/records.h"
#include "pdf/content/drawing.h"
#include "pdf/fonts/fonts.h"
#include "pdf/interface/arguments.h"
#include "pdf/interface/guard.h"
#include "pdf/interface/objects.h"
#include "pdf/pages/page.h"

using namespace Corvane;

namespace {

// Only remarks have an author and a subject.
void SetString(CPDFAnnotations& annots, int32_t handle, int32_t type, DOCDRV::CString text)
{
    CPDFBaseAnnot& annot = annots.Edit(handle);
    const auto remark = [&]() -> CPDFMarkupAnnot& { return annots.Edit<CPDFMarkupAnnot>(handle); };
    switch (type) {
    case PDF_ANNOT_STRING_AUTHOR: return annot.Change(remark().Author, std::move(text), "/T");
    case PDF_ANNOT_STRING_CONTENTS: return annot.SetContents(std::move(text));
    case PDF_ANNOT_STRING_NAME: return annot.Change(annot.Name, std::move(text), "/NM");
    case PDF_ANNOT_STRING_SUBJECT: return annot.Change(remark().Subject, std::move(text), "/Subj");
    default: throw CDrvException(Error::EnumConstantNotDefined);
    }
}

template <class Char>
int32_t SetAnnotString(IPDF* pdf, const char* method, int32_t annot, int32_t type, const Char* text)
{
    return Succeeded(pdf, method, [&](CPDFAnnotations& annots) { SetString(annots, annot, type, Text(pdf, text)); });
}

template <class Char>
int32_t SetAnnotSubject(IPDF* pdf, int32_t annot, const Char* subject)
{
    return Succeeded(pdf, "SetAnnotSubject", [&](CPDFCore& core) {
        SetString(core.In<CPDFAnnotations>(), annot, PDF_ANNOT_STRING_SUBJECT, Text(pdf, subject));
        int32_t& version = core.Settings.Document.PDFVersion;
        version = std::max<int32_t>(version, PDF_VERSION_1_5);
    });
}

} // namespace

int32_t pdfFindLinkAnnot(IPDF* pdf, const char* url)
{
    return Value(pdf, "FindLinkAnnot", [&](const CPDFAnnotations& annots) { return url ? annots.FindLink(url) : -1; });
}

const char* pdfGetAnnotLink(IPDF* pdf, int32_t annot)
{
    return Value(pdf, "GetAnnotLink", [&](const CPDFAnnotations& annots) { return LinkTarget(annots.Get(annot)); });
}

int32_t pdfChangeLinkAnnot(IPDF* pdf, int32_t annot, const char* value)
{
    return Succeeded(pdf, "ChangeLinkAnnot",
                     [&](CPDFCore& core) { SetLinkTarget(core, core.In<CPDFAnnotations>().Edit(annot), View(value)); });
}

int32_t pdfGetAnnotCount(IPDF* pdf)
{
    return Value(pdf, "GetAnnotCount", [&](const CPDFAnnotations& annots) { return annots.Count(); });
}

int32_t pdfGetPageAnnotCount(IPDF* pdf)
{
    return Value(pdf, "GetPageAnnotCount",
                 [&](const CPDFDrawing& drawing) { return static_cast<int32_t>(drawing.OpenPage().Annots.size()); });
}

int32_t pdfGetAnnot(IPDF* pdf, int32_t annot, TAnnotRecord* record)
{
    return Succeeded(pdf, "GetAnnot",
                     [&](const CPDFAnnotations& annots) { Required(record) = AnnotRecord(annots.Get(annot)); });
}

int32_t pdfGetPageAnnot(IPDF* pdf, int32_t index, TAnnotRecord* record)
{
    return Succeeded(pdf, "GetPageAnnot",
                     [&](const CPDFAnnotations& annots) { Required(record) = AnnotRecord(annots.OfOpenPage(index)); });
}

int32_t pdfGetAnnotEx(IPDF* pdf, int32_t annot, TAnnotRecordEx* record)
{
    return Succeeded(pdf, "GetAnnotEx", [&](const CPDFCore& core) {
        Required(record) = AnnotRecordEx(core.In<CPDFAnnotations>().Get(annot), core);
    });
}

int32_t pdfGetPageAnnotEx(IPDF* pdf, int32_t index, TAnnotRecordEx* record)
{
    return Succeeded(pdf, "GetPageAnnotEx", [&](const CPDFCore& core) {
        Required(record) = AnnotRecordEx(core.In<CPDFAnnotations>().OfOpenPage(index), core);
    });
}

int32_t pdfGetAnnotType(IPDF* pdf, int32_t annot)
{
    return Value(pdf, "GetAnnotType", [&](const CPDFAnnotations& annots) { return annots.Get(annot).Type(); });
}

int32_t pdfGetAnnotBBox(IPDF* pdf, int32_t annot, TRect* rect)
{
    return Succeeded(pdf, "GetAnnotBBox", [&](const CPDFAnnotations& annots) {
        TRect& box = Required(rect);
        box = AnnotRecord(annots.Get(annot)).Rect;
    });
}

int32_t pdfSetAnnotFlagsEx(IPDF* pdf, int32_t annot, int32_t flags)
{
    return Succeeded(pdf, "SetAnnotFlagsEx", [&](CPDFAnnotations& annots) {
        CPDFBaseAnnot& changed = annots.Edit(annot);
        changed.Change(changed.Flags, flags, "/F");
    });
}

int32_t pdfSetAnnotBorderStyle(IPDF* pdf, int32_t annot, int32_t style)
{
    return Succeeded(pdf, "SetAnnotBorderStyle", [&](CPDFAnnotations& annots) {
        TAnnotBorder border = annots.Edit(annot).Border;
        if (border.Style == style) return;
        border.Style = style;
        if (style != PDF_BORDER_DASHED) border.Dash.clear();
        annots.Edit(annot).SetBorder(std::move(border));
    });
}

int32_t pdfSetAnnotBorderWidth(IPDF* pdf, int32_t annot, double width)
{
    return Succeeded(pdf, "SetAnnotBorderWidth", [&](CPDFAnnotations& annots) {
        TAnnotBorder border = annots.Edit(annot).Border;
        if (!(width >= 0)) throw CDrvException(Error::InvalidValue);
        border.Width = static_cast<float>(width);
        annots.Edit(annot).SetBorder(std::move(border));
    });
}

int32_t pdfSetAnnotColor(IPDF* pdf, int32_t annot, int32_t colorType, int32_t colorSpace, uint32_t color)
{
    return Succeeded(pdf, "SetAnnotColor", [&](CPDFAnnotations& annots) {
        if (colorType == PDF_ANNOT_COLOR_BACKGROUND)
            annots.Edit(annot).SetBackColor(AnnotColor(color, colorSpace));
        else
            annots.Edit(annot).SetBorderColor(AnnotColor(color, colorSpace));
    });
}

int32_t pdfSetAnnotHighlightMode(IPDF* pdf, int32_t annot, int32_t mode)
{
    return Succeeded(pdf, "SetAnnotHighlightMode", [&](CPDFAnnotations& annots) {
        auto& link = annots.Edit<CPDFLinkAnnot>(annot);
        link.Change(link.HighlightMode, mode, "/H");
    });
}

int32_t pdfSetAnnotIcon(IPDF* pdf, int32_t annot, int32_t icon)
{
    return Succeeded(pdf, "SetAnnotIcon", [&](CPDFAnnotations& annots) {
        auto& note = annots.Edit<CPDFTextAnnot>(annot);
        note.Change(note.Icon, icon, "/Name");
    });
}

int32_t pdfSetAnnotLineEndStyle(IPDF* pdf, int32_t annot, int32_t start, int32_t end)
{
    return Succeeded(pdf, "SetAnnotLineEndStyle", [&](CPDFAnnotations& annots) {
        if (annots.Get(annot).Type() == PDF_ANNOT_POLYGON) throw CDrvException(Error::InvalidHandle);
        annots.Edit<CPDFPolygonAnnot>(annot, Error::InvalidHandle).SetLineEnds(start, end);
    });
}

int32_t pdfSetLineAnnotParms(IPDF* pdf, int32_t annot, int32_t font, double fontSize, const TLineAnnotParms* parms)
{
    return Succeeded(pdf, "SetLineAnnotParms", [&](CPDFCore& core) {
        auto& line = core.In<CPDFAnnotations>().Edit<CPDFLineAnnot>(annot, Error::InvalidHandle);
        const auto& fonts = core.In<CPDFFonts>();
        const bool hasFont = font >= 0 && font < fonts.Count();
        if (parms && (!hasFont || core.In<CPDFDrawing>().State().Font.Font))
            line.SetCaptionFont(hasFont ? &fonts.Font(font) : nullptr, fontSize);
        line.SetLineParams(parms);
    });
}

int32_t pdfSetAnnotOpenState(IPDF* pdf, int32_t annot, int32_t open)
{
    return Succeeded(pdf, "SetAnnotOpenState", [&](CPDFAnnotations& annots) {
        CPDFPopUpAnnot* const popup = annots.Get(annot).Type() == PDF_ANNOT_POPUP
                                          ? &annots.Edit<CPDFPopUpAnnot>(annot)
                                          : annots.Edit<CPDFMarkupAnnot>(annot).Popup;
        if (popup) popup->Change(popup->IsOpen, open != 0, "/Open");
    });
}

int32_t pdfSetAnnotOrFieldDate(IPDF* pdf, int32_t handle, int32_t isField, int32_t dateType, int64_t date)
{
    return Succeeded(pdf, "SetAnnotOrFieldDate", [&](CPDFCore& core) {
        if (date == 0) throw CDrvException(Error::InvalidValue);
        auto& annots = core.In<CPDFAnnotations>();
        const std::string text = DOCDRV::FormatPDFDateTZ(date);
        if (dateType == PDF_DATE_MODIFICATION) {
            CPDFBaseAnnot& annot = isField ? FieldOf(core, handle, Error::InvalidHandle) : annots.Edit(handle);
            annot.Change(annot.ModDate, text, "/M");
        } else {
            if (isField) throw CDrvException(Error::NotSupported);
            auto& remark = annots.Edit<CPDFMarkupAnnot>(handle);
            remark.Change(remark.CreationDate, text, "/CreationDate");
        }
    });
}

int32_t pdfSetAnnotStringA(IPDF* pdf, int32_t annot, int32_t stringType, const char* value)
{
    return SetAnnotString(pdf, "SetAnnotString", annot, stringType, value);
}

int32_t pdfSetAnnotStringW(IPDF* pdf, int32_t annot, int32_t stringType, const char16_t* value)
{
    return SetAnnotString(pdf, "SetAnnotString", annot, stringType, value);
}

int32_t pdfSetAnnotSubjectA(IPDF* pdf, int32_t annot, const char* subject)
{
    return SetAnnotSubject(pdf, annot, subject);
}

int32_t pdfSetAnnotSubjectW(IPDF* pdf, int32_t annot, const char16_t* subject)
{
    return SetAnnotSubject(pdf, annot, subject);
}

int32_t pdfChangeAnnotNameA(IPDF* pdf, int32_t annot, const char* name)
{
    return SetAnnotString(pdf, "ChangeAnnotName", annot, PDF_ANNOT_STRING_NAME, name);
}

int32_t pdfChangeAnnotNameW(IPDF* pdf, int32_t annot, const char16_t* name)
{
    return SetAnnotString(pdf, "ChangeAnnotName", annot, PDF_ANNOT_STRING_NAME, name);
}

int32_t pdfChangeAnnotPos(IPDF* pdf, int32_t annot, double x, double y, double width, double height)
{
    return Succeeded(pdf, "ChangeAnnotPos", [&](CPDFAnnotations& annots) {
        annots.Move(annot, {x, y, width, height});
    });
}

int32_t pdfDeleteAnnotation(IPDF* pdf, int32_t annot)
{
    return Succeeded(pdf, "DeleteAnnotation", [&](CPDFAnnotations& annots) { annots.Delete(annots.Get(annot)); });
}

int32_t pdfCreateAnnotAP(IPDF* pdf, int32_t annot)
{
    return Value(pdf, "CreateAnnotAP", [&](CPDFAnnotations& annots) { return annots.BeginAppearance(annot); });
}

int32_t pdfFlattenAnnots(IPDF* pdf, int32_t flags)
{
    return Value(pdf, "FlattenAnnots", [&](CPDFAnnotations& annots) { return annots.Flatten(flags); });
}
