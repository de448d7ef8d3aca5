/*
 * Undoes the filters of an image from the front of its list until none is left or one leaves the
 * data as it is. UndoFirst picks the decoder for one filter, and the loop in UndoFilters repeats
 * it. Decoders that make pixels also correct the description in TImageData, such as its size or
 * the meaning of its bits, so data and description must be read together afterwards.
 * DecodeImageStream decides which error the caller sees.
 */
#include "image/rows/image_stream.h"

#include "core/base/saturate.h"
#include "core/codecs/ascii_codecs.h"
#include "core/objects/stream_obj.h"
#include "image/decoders/jpeg2000_decoder.h"
#include "image/decoders/jpeg_decoder.h"
#include "image/fax/fax_decoder.h"
#include "image/jbig2/jbig2_decoder.h"
#include "image/rows/scanline_decoder.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace DOCDRV {

namespace {

TRasterLayout BilevelLayout(const TImageData& image)
{
    // A negative size becomes 0, which Check rejects, instead of a huge unsigned number.
    const TRasterLayout layout{static_cast<uint32_t>(std::max(image.Width, 0)),
                               static_cast<uint32_t>(std::max(image.Height, 0)), 1, 1};
    layout.Check();
    CheckImageData(layout, image.Data.Data().size());
    return layout;
}

// With the byte that a predictor may put before each row. JPEG 2000 data needn't tell its depth here.
uint64_t PixelBytes(const TImageData& image)
{
    const int32_t bits = image.BitsPerComponent > 0 ? image.BitsPerComponent : 32;
    // Floating point keeps the product of unchecked numbers from overflowing. Of the 2 extra
    // bytes, one makes up for a row that ends within a byte: 10 pixels of 1 bit count as 1.25 + 2
    // = 3.25, enough for 2 bytes and a tag.
    const double rowBytes = static_cast<double>(image.Width) * image.Components * bits / 8 + 2;
    return Saturate<uint64_t>(rowBytes * image.Height);
}

// The result keeps the fax's own colours, 1 for white.
Bytes DecodeFaxImage(TImageData& image, const TFilterNode& filter)
{
    const TRasterLayout layout = BilevelLayout(image);
    const TCCITTParams params = CFaxImageDecoder::ParamsOf(filter);
    CFaxImageDecoder fax(image.Data.Data(), params, layout.Width, static_cast<size_t>(layout.RowBytes()));
    CRasterImage raster(layout);
    for (uint32_t y = 0; y < layout.Height; ++y) fax.ReadRow(raster.Row(y));
    // Bits and flag turn over together, so the picture means the same as before. Changing just one
    // of them would show its negative.
    if (params.BlackIs1) {
        raster.InvertPixels();
        image.BlackIs1 = !image.BlackIs1;
    }
    return raster.TakePixels();
}

Bytes DecodeJBIG2Image(TImageData& image, const TFilterNode& filter, CErrorLog* log)
{
    const TRasterLayout layout = BilevelLayout(image);
    Bytes page = DecodeJBIG2Page(image.Data.Data(), JBIG2GlobalsObject(filter), layout.Width, layout.Height, {log});
    // Turned only once the page has been decoded, so that a decoder that throws leaves the image
    // as it was.
    image.BlackIs1 = !image.BlackIs1;
    return page;
}

Bytes TakePixels(TImageData& image, TDecodedImage decoded)
{
    // The description is copied before the pixels are taken, because taking them resets the layout
    // of the raster to zeros.
    image.Width = static_cast<int32_t>(decoded.Raster.Width());
    image.Height = static_cast<int32_t>(decoded.Raster.Height());
    image.BitsPerComponent = static_cast<int32_t>(decoded.Raster.BitsPerComponent());
    image.Components = static_cast<int32_t>(decoded.Raster.Components());
    return decoded.Raster.TakePixels();
}

// These two answer nothing when the data stays as it is.

std::optional<Bytes> DecodeJPEGImage(TImageData& image, const TImageStreamOptions& options)
{
    const bool isPlain = image.ColorSpace == TColorSpaceType::RGB || image.ColorSpace == TColorSpaceType::Gray;
    // Other colour spaces, Indexed among them, are decoded whatever the option says. Unlike with
    // JPEG 2000 below, an error of the decoder goes on to the caller.
    if (isPlain && !options.DecodeAllJPEG) return std::nullopt;
    return TakePixels(image, CJPGDecoder(image.Data.Data(), CJPGDecoder::TInks::AsStored).Decode());
}

std::optional<Bytes> DecodeJPXImage(TImageData& image, const TImageStreamOptions& options)
{
    using enum CJP2Decoder::TUse;
    if (!options.DecodeJPX) return std::nullopt;
    try {
        const CJP2Decoder decoder(image.Data.Data(),
                                  image.ColorSpace == TColorSpaceType::Indexed ? IndexedStream : Stream);
        return TakePixels(image, decoder.Decode());
    } catch (const CDrvException&) { // it may still be of use to the caller
        // The filter stays in the list, and the loop in UndoFilters stops at it.
        return std::nullopt;
    }
}

// Undoes the first filter. False when the data stays as it is.
bool UndoFirst(TImageData& image, const TImageStreamOptions& options, CErrorLog* log)
{
    using enum TFilterKind;
    const TFilterNode filter = image.Data.Filters().front();
    // These make pixels, which no other filter can go on with.
    const bool makesPixels =
        filter.Kind == CCITTFax || filter.Kind == JBIG2 || filter.Kind == DCT || filter.Kind == JPX;
    // Flate before DCT is fine, as DCT is then the last when its turn comes; DCT before Flate is
    // refused, and before any decoding of it.
    if (makesPixels && image.Data.Filters().size() > 1) throw CDrvException(Error::UnsupportedFilter);
    std::optional<Bytes> decoded;
    switch (filter.Kind) {
    case TFilterKind::ASCIIHex: decoded = ASCIIHexDecode(image.Data.Data()); break;
    case TFilterKind::CCITTFax: decoded = DecodeFaxImage(image, filter); break;
    case TFilterKind::JBIG2: decoded = DecodeJBIG2Image(image, filter, log); break;
    case TFilterKind::DCT: decoded = DecodeJPEGImage(image, options); break;
    case TFilterKind::JPX: decoded = DecodeJPXImage(image, options); break;
    case TFilterKind::Other: image.Data.PassFirst(); return true;
    default: image.Data.UndoFirstOfImage(PixelBytes(image)); return true;
    }
    // The data is replaced as the last step, after everything that can fail in a decoder. Moving
    // the bytes out leaves the optional engaged, so has_value below still tells whether there was
    // a result.
    if (decoded) image.Data.ReplaceFirst(*std::move(decoded));
    return decoded.has_value();
}

void UndoFilters(TImageData& image, const TImageStreamOptions& options, CErrorLog* log)
{
    if (image.Data.Filters().size() > kMostFilters) throw CDrvException(Error::UnsupportedFilter);
    // True has to mean that the list has become shorter, or this would never end.
    while (!image.Data.Filters().empty() && UndoFirst(image, options, log)) {
    }
}

} // namespace

void DecodeImageStream(TImageData& image, const TImageStreamOptions& options, CErrorLog* log)
{
    // Damage keeps its own code, and other driver errors become ErrorReadingImage. Exceptions of
    // other types, such as a lack of memory, pass through unchanged.
    try {
        UndoFilters(image, options, log);
    } catch (const CDrvException& error) {
        // One image that is too large, or whose JPEG data can't be read, is no reason to give up the document.
        throw CDrvException(IsDamage(error) ? error.Code() : Error::ErrorReadingImage);
    }
}

Bytes JBIG2GlobalsOf(const TFilterNode& filter)
{
    const CStreamObj* const globals = JBIG2GlobalsObject(filter);
    return globals ? globals->Stream.Decoded() : Bytes();
}

} // namespace DOCDRV
