#include "pdf/render/page_image.h"

#include "core/bytes/file_name.h"
#include "pdf/color/colors.h"
#include "pdf/ground/host_matrix.h"
#include "pdf/images/image_output.h"
#include "pdf/pages/pages.h"
#include "pdf/pages/pixel_size.h"
#include "pdf/render/page_render.h"
#include "pdf/render/rasterizer.h"

#include <memory>
#include <new>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr uint64_t kLargestBitmap = INT32_MAX; // in bytes

void AddBitmap(CPDFImageOutput& output, const CRasterizer& rasterizer, int32_t filter, std::span<const uint8_t> profile)
{
    const ras::CBitmap& bitmap = rasterizer.Bitmap;
    const TPixelRows rows{static_cast<uint32_t>(bitmap.Box().Width()), static_cast<uint32_t>(bitmap.Box().Height()),
                          bitmap.Format(), [&](uint32_t y) { return bitmap.Rows()[y]; }};
    const auto resolution = static_cast<uint32_t>(rasterizer.Resolution);
    output.AddRows(rows, filter, {resolution, resolution}, profile);
}

// Better to fail now than after a large page, and with an empty file.
void CheckFormat(CPDFCore& core, int32_t fileFormat, TPixelFormat format)
{
    constexpr uint8_t kPixel[4] = {};
    CPDFImageOutput trial(core);
    trial.Create({}, fileFormat);
    trial.AddRows({1, 1, format, [&](uint32_t) { return kPixel; }}, PDF_FILTER_FLATE, {});
}

// That of the device which colours are managed for, when the pixels have its colours.
Bytes DeviceProfile(CPDFCore& core, ColorModel model)
{
    const CLR::CColorProfile* const device = core.In<CPDFColors>().Context().Management.Device();
    return device && device->ColorSpace() == static_cast<TColorSpaceType>(model) ? device->Save() : Bytes();
}

std::string NumberedPath(std::string path, int32_t number)
{
    const size_t extension = GetFileExtension(path).size();
    return path.insert(path.size() - (extension == 0 ? 0 : extension + 1), '-' + std::to_string(number));
}

} // namespace

bool RenderPageToImage(CPDFCore& core, int32_t pageNumber, const TPageImage& image, TRasterParams& params)
{
    CPDFPage& page = core.In<CPDFPages>().Page(pageNumber);
    if (image.Resolution <= 0) throw CDrvException(Error::InvalidValue);
    if (!FindRenderedFormat(image.PixelFormat)) throw CDrvException(Error::PixelFormatNotEncodable);
    const double scale = image.Resolution / 72.0;
    const auto format = static_cast<TPixelFormat>(image.PixelFormat);
    CheckFormat(core, image.Format, format);
    const TPixelSize size =
        CalcPagePixelSize(page, PDF_FIT_SCALE, static_cast<float>(scale), {}, static_cast<int32_t>(params.Flags));
    const int32_t width = std::max(size.Width, 1), height = std::max(size.Height, 1);
    const uint64_t rowSize = ras::RowSize(format, width);
    if (rowSize > kLargestBitmap / height) throw CDrvException(Error::InvalidValue);
    const std::unique_ptr<uint8_t[]> pixels(new (std::nothrow) uint8_t[static_cast<size_t>(rowSize * height)]);
    if (!pixels) {
        core.ErrorLog.Add(kRasterizerSource, LogText(Error::OutOfMemory));
        return false;
    }
    CRasterizer rasterizer({format, nullptr, pixels.get(), width, height, static_cast<int32_t>(rowSize)},
                           core.ErrorLog);

    TRasterParams own = params;
    const CMatrix matrix = CMatrix::Product({scale, 0, 0, scale, 0, 0}, MatrixOf(params));
    own.Matrix = ForHost(matrix);
    own.FitMode = PDF_FIT_SCALE;
    own.FillBackground = 1;
    // What the page leaves out, by its rectangle or between bits, is written all the same.
    if (params.ClipRect.x1 != params.ClipRect.x2 || format == TPixelFormat::Bilevel)
        std::fill_n(pixels.get(), rowSize * height, 255);
    const bool isComplete = RenderPage(core, page, rasterizer, own);
    own.Matrix = params.Matrix;
    own.FitMode = params.FitMode;
    own.FillBackground = params.FillBackground;
    params = own;

    // An image file that the host has open stays as it is.
    CPDFImageOutput output(core);
    output.Create(image.Path, image.Format);
    AddBitmap(output, rasterizer, PDF_FILTER_FLATE, DeviceProfile(core, ras::ModelOf(format)));
    output.Close();
    return isComplete;
}

bool RenderPDFFile(CPDFCore& core, const TPageImage& image, TRasterParams& params)
{
    TPageImage numbered = image;
    bool areComplete = true;
    for (int32_t number = 1; number <= std::max(core.In<CPDFPages>().Count(), 1); ++number) {
        numbered.Path = NumberedPath(image.Path, number);
        areComplete &= RenderPageToImage(core, number, numbered, params);
    }
    return areComplete;
}

void AddRasImage(CPDFImageOutput& output, const CRasterizer& rasterizer, int32_t filter)
{
    AddBitmap(output, rasterizer, filter, {});
}

} // namespace Corvane
