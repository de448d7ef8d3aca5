#include "pdf/images/image_output.h"
#include "pdf/interface/arguments.h"
#include "pdf/interface/guard.h"
#include "pdf/pages/page.h"
#include "pdf/render/page_image.h"
#include "pdf/render/page_render.h"
#include "pdf/render/rasterizer.h"

#include <corvane.h>
#include <utility>

using namespace Corvane;
using namespace DOCDRV;

namespace {

CRasterizer& Rasterizer(IRasterizer* rasterizer)
{
    if (!rasterizer) throw CDrvException(Error::PointerIsNull);
    return static_cast<CRasterizer&>(*rasterizer);
}

TRasterParams& Params(TRasterParams* params)
{
    if (!params) throw CDrvException(Error::PointerIsNull);
    if (params->StructSize != sizeof(TRasterParams)) throw CDrvException(Error::StructSizeNotSet);
    return *params;
}

// The functions of a rasterizer tell their failures to the error log alone.
void LogException(CErrorLog& log, TLogSource source) noexcept
{
    constexpr int32_t kLastKnownMessage = 465;
    const int32_t code = Border::CodeOfException();
    log.Add(source, MessageNumber(code) <= kLastKnownMessage ? LogText(code) : "Unknown error code");
}

// Calls the function with the image file and with the host's record, or with a cleared one.
template <class Char, class Render>
int32_t RenderToFile(IPDF* pdf, const char* method, const Char* path, TPageImage image, TRasterParams* params,
                     const Render& render)
{
    return Value(pdf, method, [&](CPDFCore& core) {
               image.Path = Path(path);
               if (image.Path.empty()) throw CDrvException(Error::PointerIsNull);
               TRasterParams cleared{};
               return render(core, image, params ? Params(params) : cleared);
           }) == 1;
}

auto OnePage(int32_t page)
{
    return [page](CPDFCore& core, const TPageImage& image, TRasterParams& params) {
        return RenderPageToImage(core, page, image, params);
    };
}

} // namespace

IRasterizer* rasCreateRasterizer(IPDF* pdf, uint8_t* const* rows, void* buffer, int32_t width, int32_t height,
                                 int32_t rowSize, int32_t pixelFormat)
{
    if (!pdf) return nullptr;
    CErrorLog& log = static_cast<CPDFCore*>(pdf)->ErrorLog;
    try {
        if (!rows && !buffer) throw CDrvException(Error::PointerIsNull);
        const auto* const format = FindRenderedFormat(pixelFormat);
        if (!format || !format->IsForHosts) throw CDrvException(Error::PixelFormatNotEncodable);
        return new CRasterizer({static_cast<ras::TPixelFormat>(pixelFormat), rows, buffer, width, height, rowSize},
                               log);
    } catch (...) {
        LogException(log, {"pdf_main1", 7104});
        return nullptr;
    }
}

int32_t rasAttachImageBuffer(IRasterizer* rasterizer, uint8_t* const* rows, void* buffer, int32_t width, int32_t height,
                             int32_t rowSize)
{
    if (!rasterizer || (!rows && !buffer)) return 0;
    CRasterizer& host = Rasterizer(rasterizer);
    try {
        host.Bitmap = {host.Bitmap.Format(), rows, buffer, width, height, rowSize};
        return 1;
    } catch (...) {
        LogException(host.ErrorLog, {kRasterizerSource, 1933});
        return 0;
    }
}

void rasDeleteRasterizer(IRasterizer** rasterizer)
{
    if (rasterizer) delete static_cast<CRasterizer*>(std::exchange(*rasterizer, nullptr));
}

void rasAbort(IRasterizer* rasterizer)
{
    if (rasterizer) Rasterizer(rasterizer).Abort();
}

int32_t pdfRenderPage(IPDF* pdf, IPage* page, IRasterizer* rasterizer, TRasterParams* params)
{
    const uint32_t aborts = rasterizer ? Rasterizer(rasterizer).Aborts() : 0;
    // The host knows when it has aborted, so that is no error.
    return Value(pdf, "RenderPage", [&](CPDFCore& core) {
               if (!page) throw CDrvException(Error::PointerIsNull);
               auto* const object = dynamic_cast<CPDFPage*>(static_cast<CPDFTemplate*>(page));
               if (!object) throw CDrvException(Error::InvalidHandle);
               CRasterizer& host = Rasterizer(rasterizer);
               return host.Begin(aborts) && RenderPage(core, *object, host, Params(params));
           }) == 1;
}

int32_t pdfRenderPageToImageA(IPDF* pdf, int32_t page, const char* path, int32_t format, int32_t pixelFormat,
                              int32_t resolution, TRasterParams* params)
{
    return RenderToFile(pdf, "RenderPageToImage", path, {{}, format, pixelFormat, resolution}, params, OnePage(page));
}
int32_t pdfRenderPageToImageW(IPDF* pdf, int32_t page, const char16_t* path, int32_t format, int32_t pixelFormat,
                              int32_t resolution, TRasterParams* params)
{
    return RenderToFile(pdf, "RenderPageToImage", path, {{}, format, pixelFormat, resolution}, params, OnePage(page));
}

int32_t pdfRenderPDFFileA(IPDF* pdf, const char* path, int32_t format, int32_t pixelFormat, int32_t resolution,
                          TRasterParams* params)
{
    return RenderToFile(pdf, "RenderPDFFile", path, {{}, format, pixelFormat, resolution}, params, RenderPDFFile);
}
int32_t pdfRenderPDFFileW(IPDF* pdf, const char16_t* path, int32_t format, int32_t pixelFormat, int32_t resolution,
                          TRasterParams* params)
{
    return RenderToFile(pdf, "RenderPDFFile", path, {{}, format, pixelFormat, resolution}, params, RenderPDFFile);
}

int32_t pdfAddRasImage(IPDF* pdf, IRasterizer* rasterizer, int32_t filter)
{
    return Succeeded(pdf, "AddRasImage",
                     [&](CPDFImageOutput& output) { AddRasImage(output, Rasterizer(rasterizer), filter); });
}

// There is no window system here.

IRasterizer* rasCreateRasterizerEx(IPDF* pdf, void*, int32_t width, int32_t height, int32_t pixelFormat)
{
    return rasCreateRasterizer(pdf, nullptr, nullptr, width, height, 0, pixelFormat);
}

int32_t rasResizeBitmap(IRasterizer* rasterizer, void*, int32_t, int32_t)
{
    if (rasterizer)
        Rasterizer(rasterizer)
            .ErrorLog.Add({kRasterizerSource, 4711}, LogText(Error::ThisFunctionSupportedOnWindowsOnly));
    return 0;
}

int32_t rasRedraw(IRasterizer*, void*)
{
    return 0;
}

int32_t pdfRenderPageEx(IPDF* pdf, void*, void*, IPage* page, IRasterizer* rasterizer, TRasterParams* params)
{
    return pdfRenderPage(pdf, page, rasterizer, params);
}
