#include "pdf/images/image_output.h"

#include "core/base/saturate.h"
#include "image/raster/dither.h"
#include "image/raster/pixel_conversion.h"
#include "pdf/images/image.h"
#include "pdf/images/image_pixels.h"

#include <cstdlib>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr int32_t kFilterReserved = 5; // asks for black and white, like the fax filters

// A stream that can't be written is fatal where it's the document's.
template <class Work>
void WriteImageFile(const Work& work)
{
    try {
        work();
    } catch (const CDrvException& error) {
        if (error.Code() != Error::CannotWriteOutput) throw;
        throw CDrvException(InClass(ErrorClass::File, error.Code()));
    }
}

CRasterImage PixelsFor(TImageFileFormat format, CRasterImage pixels, int32_t filter)
{
    const bool isBitmap = format == TImageFileFormat::PNG || format == TImageFileFormat::BMP;
    if (isBitmap && filter == PDF_IMAGE_FILE_BILEVEL) pixels = DitherToBilevel(std::move(pixels));
    if (pixels.BitsPerPixel() == 1 && !pixels.HasPalette()) {
        if (std::exchange(pixels.Inverted, false)) pixels.InvertPixels();
        return pixels;
    }

    ColorModel model = pixels.HasPalette() ? pixels.Palette.Model : ModelWith(pixels.Components());
    if (isBitmap && model == ColorModel::CMYK) model = ColorModel::RGB;
    pixels = ConvertToModel(std::move(pixels), model);
    // Programs expect JPEG files to have 0 for full ink.
    if (format == TImageFileFormat::JPEG && model == ColorModel::CMYK) pixels.InvertPixels();
    return pixels;
}

} // namespace

TImageFileFormat CPDFImageOutput::FormatOf(int32_t code)
{
    if (code < 0 || code > PDF_IMAGE_FILE_JPEG2000) throw CDrvException(Error::EnumConstantNotDefined);
    if (code == 0 || code == 3) throw CDrvException(Error::ThisImageFormatCurrentlyDisabled);
    return static_cast<TImageFileFormat>(code);
}

void CPDFImageOutput::Create(const std::string& path, int32_t format)
{
    Discard();
    TFile file{FormatOf(format)};
    if (!path.empty()) WriteImageFile([&] { file.Out.MoveToFile(path); });
    m_file = std::move(file);
}

void CPDFImageOutput::RequireOpen() const
{
    if (!m_file) throw CDrvException(Error::NoImageInMemory);
}

void CPDFImageOutput::AddRows(const TPixelRows& rows, int32_t filter, TImageResolution resolution,
                              std::span<const uint8_t> profile)
{
    RequireOpen();
    const bool wantsBilevel = filter == PDF_FILTER_FAX_G3 || filter == PDF_FILTER_FAX_G4 || filter == kFilterReserved ||
                              filter == PDF_IMAGE_FILE_BILEVEL;
    if (rows.Format == TPixelFormat::Gray && wantsBilevel) return Encode(RowsOf(DitherToBilevel(rows)), resolution);
    Encode(rows, resolution, profile);
}

void CPDFImageOutput::AddImage(const TImageObjRecord& record, int32_t filter)
{
    RequireOpen();
    if (!record.Owner) throw CDrvException(Error::PointerIsNull);
    const auto& handedOut = static_cast<const CPDFImage&>(*record.Owner).ConvBuffer;
    if (record.RemainingFilter != 0 || !handedOut || handedOut->Raster.Pixels().empty())
        throw CDrvException(Error::ImageBufferCompressed);

    CRasterImage pixels = handedOut->Raster;
    pixels.Inverted = record.Inverted != 0;
    Encode(RowsOf(PixelsFor(m_file->Format, std::move(pixels), filter)),
           {Saturate<uint32_t>(record.ResolutionX), Saturate<uint32_t>(record.ResolutionY)});
}

void CPDFImageOutput::Encode(const TPixelRows& rows, TImageResolution resolution, std::span<const uint8_t> profile)
{
    TEncodeOptions options{.Quality = std::abs(m_core.Settings.JPEGQuality), .IsSmallest = true, .Profile = profile};
    if (resolution.X > 0 && resolution.Y > 0) {
        options.ResolutionX = resolution.X;
        options.ResolutionY = resolution.Y;
    }
    WriteImageFile([&] { EncodeImage(m_file->Format, rows, options, m_file->Out); });
}

void CPDFImageOutput::Close()
{
    RequireOpen();
    if (m_file->Out.IsFile()) WriteImageFile([&] { std::exchange(m_file, std::nullopt)->Out.Close(); });
}

std::span<const uint8_t> CPDFImageOutput::Buffer() const
{
    return m_file && !m_file->Out.IsFile() ? m_file->Out.Data() : std::span<const uint8_t>();
}

} // namespace Corvane
