#include "image/rows/image_stream.h"

#include "core/base/saturate.h"
#include "core/codecs/ascii_codecs.h"
#include "core/codecs/flate.h"
#include "core/codecs/lzw.h"
#include "core/codecs/run_length.h"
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

// No real stream has this many filters, but each can make a thousand times the data of the one before.
constexpr size_t kMostFilters = 16;

TRasterLayout BilevelLayout(const TImageData& image)
{
    const TRasterLayout layout{static_cast<uint32_t>(std::max(image.Width, 0)),
                               static_cast<uint32_t>(std::max(image.Height, 0)), 1, 1};
    layout.Check();
    CheckImageData(layout, image.Data.Data().size());
    return layout;
}

// Only a hint, so it's kept within what the data can hold.
size_t ExpectedSize(const TImageData& image)
{
    const double rowBytes = static_cast<double>(image.Width) * image.Components * image.BitsPerComponent / 8 + 2;
    return Saturate<uint32_t>(std::min(rowBytes * image.Height, static_cast<double>(image.Data.Data().size()) * 1000));
}

// The result keeps the fax's own colours, 1 for white.
Bytes DecodeFaxImage(TImageData& image, const TFilterNode& filter)
{
    const TRasterLayout layout = BilevelLayout(image);
    const TCCITTParams params = CFaxImageDecoder::ParamsOf(filter);
    CFaxImageDecoder fax(image.Data.Data(), params, layout.Width, static_cast<size_t>(layout.RowBytes()));
    CRasterImage raster(layout);
    for (uint32_t y = 0; y < layout.Height; ++y) fax.ReadRow(raster.Row(y));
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
    image.BlackIs1 = !image.BlackIs1;
    return page;
}

Bytes TakePixels(TImageData& image, TDecodedImage decoded)
{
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
        return std::nullopt;
    }
}

std::optional<Bytes> UndoFilter(TImageData& image, const TFilterNode& filter, const TImageStreamOptions& options,
                                CErrorLog* log)
{
    const std::span<const uint8_t> data = image.Data.Data();
    const auto* const params = std::get_if<TFlateParams>(&filter.Params);
    Bytes decoded;
    switch (filter.Kind) {
    case TFilterKind::ASCII85: decoded = ASCII85Decode(data); break;
    case TFilterKind::ASCIIHex: decoded = ASCIIHexDecode(data); break;
    case TFilterKind::RunLength: decoded = RunLengthDecode(data); break;
    case TFilterKind::Flate: decoded = FlateDecode(data, ExpectedSize(image)); break;
    case TFilterKind::LZW: decoded = LZWDecode(data, !params || params->EarlyChange); break;
    case TFilterKind::CCITTFax: return DecodeFaxImage(image, filter);
    case TFilterKind::JBIG2: return DecodeJBIG2Image(image, filter, log);
    case TFilterKind::DCT: return DecodeJPEGImage(image, options);
    case TFilterKind::JPX: return DecodeJPXImage(image, options);
    case TFilterKind::Crypt:
    case TFilterKind::Other: return std::nullopt;
    }
    if (params) UndoPredictor(decoded, *params);
    return decoded;
}

void UndoFilters(TImageData& image, const TImageStreamOptions& options, CErrorLog* log)
{
    const CFilterChain filters = image.Data.Filters();
    if (filters.size() > kMostFilters) throw CDrvException(Error::UnsupportedFilter);
    for (auto filter = filters.begin(); filter != filters.end(); ++filter) {
        CFilterChain rest(filter + 1, filters.end());
        if (filter->Kind == TFilterKind::Crypt || filter->Kind == TFilterKind::Other) {
            image.Data = image.Data.IsBorrowed() ? CEncodedData(image.Data.Data(), std::move(rest))
                                                 : CEncodedData(image.Data.TakeData(), std::move(rest));
            continue;
        }
        std::optional<Bytes> decoded = UndoFilter(image, *filter, options, log);
        if (!decoded) break;
        image.Data = CEncodedData(*std::move(decoded), std::move(rest));
    }
}

} // namespace

void DecodeImageStream(TImageData& image, const TImageStreamOptions& options, CErrorLog* log)
{
    try {
        UndoFilters(image, options, log);
    } catch (const CDrvException& error) {
        // One image that is too large is no reason to give up the document.
        throw CDrvException(IsOfClass(error.Code(), ErrorClass::Fatal) ? Error::ErrorReadingImage : error.Code());
    }
}

Bytes JBIG2GlobalsOf(const TFilterNode& filter)
{
    const CStreamObj* const globals = JBIG2GlobalsObject(filter);
    return globals ? globals->Stream.Decoded() : Bytes();
}

} // namespace DOCDRV
