#include "pdf/images/image_compression.h"

#include "core/codecs/flate.h"
#include "image/encoders/encoder.h"

#include <algorithm>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

// Few colours mean a drawing, which JPEG smears.
constexpr size_t kMostColorsOfDrawing = 64;

Bytes Encode(const CRasterImage& image, TFilterKind filter, const TImageSettings& settings)
{
    if (filter == TFilterKind::Flate)
        return FlateEncode(image.Pixels(), std::max<int>(settings.CompressionLevel, PDF_COMPRESSION_DEFAULT));
    CStream out;
    EncodeImage(filter == TFilterKind::DCT ? TImageFileFormat::JPEG : TImageFileFormat::JPEG2000, RowsOf(image),
                {.Quality = settings.JPEGQuality, .IsSmallest = settings.CompressionLevel == PDF_COMPRESSION_BEST},
                out);
    return out.TakeData();
}

} // namespace

TFilterKind ChooseFilter(const CRasterImage& image, const TImageSettings& settings)
{
    const bool isDrawing = image.HasPalette() && image.Palette.Count() <= kMostColorsOfDrawing;
    const bool isEncodable = image.BitsPerComponent() == 8 && image.Components() != 2 && image.Components() <= 4;
    if (settings.Compression == PDF_FILTER_FLATE || isDrawing || !isEncodable) return TFilterKind::Flate;
    if (settings.Compression == PDF_FILTER_JPEG2000) return TFilterKind::JPX;
    const bool wantsJPEG = settings.Compression == PDF_FILTER_JPEG || image.HasPalette();
    return wantsJPEG && std::max(image.Width(), image.Height()) <= kMaxJPEGSide ? TFilterKind::DCT : TFilterKind::Flate;
}

CComprStream EncodeToStream(const CRasterImage& image, TFilterKind filter, const TImageSettings& settings)
{
    Bytes data = Encode(image, filter, settings);
    data.shrink_to_fit(); // it stays until the document is written
    return CComprStream(std::move(data), {{filter}});
}

} // namespace Corvane
