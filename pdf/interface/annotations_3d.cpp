#include "pdf/actions/actions.h"
#include "pdf/annotations/3d/models.h"
#include "pdf/interface/arguments.h"
#include "pdf/interface/guard.h"

using namespace Corvane;

namespace {

constexpr int32_t kHandleBits = 0xFFFFFF;
constexpr size_t kCameraNumbers = 12;

} // namespace

int32_t pdfCreate3DAnnot(IPDF* pdf, double x, double y, double width, double height, int32_t, const char* name,
                         const char* modelPath, const char* imagePath)
{
    return Value(pdf, "Create3DAnnot", [&](CPDF3DModels& models) {
        return models.CreateAnnot({x, y, width, height}, Text(pdf, name), Path(modelPath), Path(imagePath));
    });
}

int32_t pdfSet3DAnnotProps(IPDF* pdf, int32_t annot, int32_t start, int32_t stop, int32_t whenStarted,
                           int32_t whenStopped, int32_t showToolbar, int32_t showModelTree)
{
    return Succeeded(pdf, "Set3DAnnotProps", [&](CPDF3DModels& models) {
        const bool isTransparent = (annot & PDF_3D_TRANSPARENT_BACKGROUND) != 0;
        models.SetActivation(
            annot < 0 ? annot : annot & kHandleBits,
            {start, stop, whenStarted, whenStopped, showToolbar != 0, showModelTree != 0, isTransparent});
    });
}

int32_t pdfSet3DAnnotScriptA(IPDF* pdf, int32_t annot, const char* script, uint32_t length)
{
    return Succeeded(pdf, "Set3DAnnotScript", [&](CPDF3DModels& models) {
        const std::string_view given = View(script, length);
        const auto converted = FromUTF8(pdf, given);
        const DOCDRV::CString text = converted ? DOCDRV::CString(*converted) : DOCDRV::CString(given);
        if (text.IsAnsiCompatible()) return models.SetScript(annot, DOCDRV::BytesOf(text.Ansi()));
        models.SetScript(annot, text.UTF16PdfBytes());
    });
}

I3DView* pdfCreate3DView(IPDF* pdf, int32_t annot, const char* name, int32_t isDefault, const double* matrix,
                         double centerOfOrbit, int32_t renderMode, int32_t lightingScheme)
{
    return Value(pdf, "Create3DView", [&](CPDF3DModels& models) -> I3DView* {
        CPDF3DView& view = models.AddView(annot, Text(pdf, name), isDefault != 0);
        if (matrix) view.Camera.assign(matrix, matrix + kCameraNumbers);
        view.CenterOfOrbit = centerOfOrbit;
        view.RenderMode = renderMode;
        view.Lighting = lightingScheme;
        return &view;
    });
}

int32_t pdfCreate3DBackground(IPDF* pdf, I3DView* view, uint32_t color)
{
    return Succeeded(pdf, "Create3DBackground", [&](CPDF3DModels& models) { models.EditView(view).BackColor = color; });
}

int32_t pdfCreate3DProjection(IPDF* pdf, I3DView* view, int32_t projection, int32_t scaleType, double scale,
                              double value)
{
    return Succeeded(pdf, "Create3DProjection", [&](CPDF3DModels& models) {
        models.EditView(view).SetProjection({projection, scaleType, scale, value});
    });
}

int32_t pdfCreate3DGotoViewAction(IPDF* pdf, int32_t annot, I3DView* view, int32_t namedView)
{
    return Value(pdf, "Create3DGotoViewAction", [&](CPDFCore& core) {
        auto& actions = core.In<CPDFActions>();
        const CPDFBaseAnnot& target = core.In<CPDFAnnotations>().Get(annot);
        actions.Create<CPDFGoTo3DViewAction>(target, view ? &core.In<CPDF3DModels>().View(view) : nullptr, namedView);
        return actions.Count() - 1;
    });
}
