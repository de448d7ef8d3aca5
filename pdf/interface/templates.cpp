/*
 * Opens, edits, measures, places and deletes templates on behalf of callers that know them by
 * number. The begin functions for templates and groups open one and answer its handle, and
 * pdfEndTemplate ends it. Later calls find a template in one of two ways: by that handle through
 * Template(), or by an index through UsedTemplate(). The two numbers are not interchangeable. The
 * work runs inside Value or Succeeded, and the parameter type of each lambda picks the part of the
 * document it receives.
 */
#include "pdf/pages/templates.h"

#include "pdf/content/drawing.h"
#include "pdf/interface/arguments.h"
#include "pdf/interface/guard.h"
#include "pdf/rewriting/edit_template.h"
#include "pdf/writer/output.h"

#include <utility>

using namespace Corvane;

namespace {

// The left edge need not be 0: a box from 10 to 110 is 100 wide.
float Width(const CPDFTemplate& templ)
{
    return templ.BBox.Right - templ.BBox.Left;
}

// Top minus bottom, as y grows upwards in PDF: a bottom of 20 and a top of 70 give 50.
float Height(const CPDFTemplate& templ)
{
    return templ.BBox.Top - templ.BBox.Bottom;
}

// Shared by the width and height functions, which differ in the measure they pass. An output must
// be open, and that is tested before the handle is looked up, so a closed document reports
// NoPdfFileInMemory whatever the handle.
template <class Measure>
double Size(IPDF* pdf, const char* method, int32_t templateHandle, const Measure& measure)
{
    return Value(pdf, method, [&](const CPDFCore& core) {
        if (!core.In<CPDFOutput>().IsOpen()) throw CDrvException(Error::NoPdfFileInMemory);
        return static_cast<double>(measure(core.In<CPDFTemplates>().Template(templateHandle)));
    });
}

} // namespace

int32_t pdfBeginTemplate(IPDF* pdf, double width, double height)
{
    return Value(pdf, "BeginTemplate", [&](CPDFCore& core) {
        // The box starts at the origin, so 200 by 100 becomes 0, 0, 200, 100, and pdfGetTemplWidth
        // then gives 200 for it. The sizes are narrowed to float here.
        const TFloatRect box{0, 0, static_cast<float>(width), static_cast<float>(height)};
        // The template has to be begun before BeginContent starts its content. The handle is
        // copied out first, so no reference to the template is held across that call.
        const int32_t handle = core.In<CPDFTemplates>().Begin(box).Handle;
        core.In<CPDFDrawing>().BeginContent();
        return handle;
    });
}

int32_t pdfBeginTemplateEx(IPDF* pdf, const TRect* box, const TMatrix* matrix)
{
    return Value(pdf, "BeginTemplateEx", [&](CPDFTemplates& templates) {
        // The box is required, the matrix is not. This test comes before BeginBox, so a null box
        // opens no template.
        if (!box) throw CDrvException(Error::PointerIsNull);
        CPDFTemplate& templ = templates.BeginBox(*box);
        // Set on the template that BeginBox has just opened. With a null matrix the member stays
        // as BeginBox left it.
        if (matrix)
            templ.Matrix =
                std::make_unique<DOCDRV::CMatrix>(matrix->a, matrix->b, matrix->c, matrix->d, matrix->x, matrix->y);
        return templ.Handle;
    });
}

int32_t pdfBeginTransparencyGroup(IPDF* pdf, double x1, double y1, double x2, double y2, int32_t isolated,
                                  int32_t knockout, int32_t colorSpaceType, int32_t colorSpaceHandle)
{
    return Value(pdf, "BeginTransparencyGroup", [&](CPDFTemplates& templates) {
        // Any nonzero value switches isolated or knockout on. The colour space type and handle are
        // passed on without a check here.
        const TGroupProperties group{colorSpaceType, colorSpaceHandle, isolated != 0, knockout != 0};
        return templates.BeginGroup({x1, y1, x2, y2}, group).Handle;
    });
}

int32_t pdfEndTemplate(IPDF* pdf)
{
    return Succeeded(pdf, "EndTemplate", [](CPDFTemplates& templates) { templates.End(); });
}

int32_t pdfEditTemplate(IPDF* pdf, int32_t index)
{
    // Takes an index, where pdfEditTemplate2 takes a handle; both end in the same EditTemplate.
    return Succeeded(pdf, "EditTemplate",
                     [&](CPDFCore& core) { EditTemplate(core, core.In<CPDFTemplates>().UsedTemplate(index)); });
}

int32_t pdfEditTemplate2(IPDF* pdf, int32_t templateHandle)
{
    return Succeeded(pdf, "EditTemplate2",
                     [&](CPDFCore& core) { EditTemplate(core, core.In<CPDFTemplates>().Template(templateHandle)); });
}

int32_t pdfDeleteTemplate(IPDF* pdf, int32_t templateHandle)
{
    // Looks up by handle, and pdfDeleteTemplateEx by index. Both then hand the template to Clear.
    return Succeeded(pdf, "DeleteTemplate",
                     [&](CPDFTemplates& templates) { templates.Clear(templates.Template(templateHandle)); });
}

int32_t pdfDeleteTemplateEx(IPDF* pdf, int32_t index)
{
    return Succeeded(pdf, "DeleteTemplateEx",
                     [&](CPDFTemplates& templates) { templates.Clear(templates.UsedTemplate(index)); });
}

int32_t pdfGetTemplCount(IPDF* pdf)
{
    return Value(pdf, "GetTemplCount", [](const CPDFTemplates& templates) { return templates.UsedCount(); });
}

int32_t pdfGetTemplHandle(IPDF* pdf)
{
    return Value(pdf, "GetTemplHandle", [](const CPDFTemplates& templates) { return templates.Current().Handle; });
}

double pdfGetTemplWidth(IPDF* pdf, int32_t templateHandle)
{
    // Measures the box alone: a matrix given to pdfBeginTemplateEx does not change the answer, nor
    // does the size used when placing.
    return Size(pdf, "GetTemplWidth", templateHandle, Width);
}

double pdfGetTemplHeight(IPDF* pdf, int32_t templateHandle)
{
    return Size(pdf, "GetTemplHeight", templateHandle, Height);
}

int32_t pdfPlaceTemplate(IPDF* pdf, int32_t templateHandle, double x, double y, double width, double height)
{
    return Succeeded(pdf, "PlaceTemplate", [&](CPDFTemplates& templates) {
        templates.Place(templateHandle, {x, y, width, height});
    });
}

int32_t pdfPlaceTemplateEx(IPDF* pdf, int32_t templateHandle, double x, double y, double width, double height)
{
    return Succeeded(pdf, "PlaceTemplate", [&](CPDFTemplates& templates) {
        templates.PlaceEx(templateHandle, {x, y, width, height});
    });
}

int32_t pdfPlaceTemplByMatrix(IPDF* pdf, int32_t templateHandle)
{
    // Takes no position or size, unlike the other two placing functions.
    return Succeeded(pdf, "PlaceTemplByMatrix",
                     [&](CPDFTemplates& templates) { templates.PlaceByMatrix(templateHandle); });
}

int32_t pdfAutoTemplate(IPDF* pdf, int32_t templateHandle, double x, double y, double width, double height)
{
    return Succeeded(pdf, "AutoTemplate", [&](CPDFTemplates& templates) {
        templates.AddAutoTemplate(templateHandle, {x, y, width, height});
    });
}

int32_t pdfClearAutoTemplates(IPDF* pdf)
{
    return Succeeded(pdf, "ClearAutoTemplates", [](CPDFTemplates& templates) { templates.ClearAutoTemplates(); });
}

int32_t pdfBeginPageTemplate(IPDF* pdf, const char* name, int32_t useAutoTemplates)
{
    // The name is converted inside the guard, so a failure there is handled like any other failure
    // of the call. Any nonzero useAutoTemplates counts as true.
    return Succeeded(pdf, "BeginPageTemplate", [&](CPDFTemplates& templates) {
        templates.BeginPageTemplate(Text(pdf, name), useAutoTemplates != 0);
    });
}
