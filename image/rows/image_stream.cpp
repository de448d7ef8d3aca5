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
#include <string_view>
#include <utility>

namespace DOCDRV {

namespace {

// No real stream has this many filters, but each can make a thousand times the data of the one before.
constexpr size_t kMostFilters = 16;

// What a filter made of the data, and how much of the data it took. Without a result the filter stays.
struct TStep {
    std::optional<Bytes> Result;
    size_t Consumed = 0;
};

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
TStep DecodeFaxImage(TImageData& image, const TFilterNode& filter)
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
    return {raster.TakePixels(), fax.BytesRead()};
}

TStep DecodeJBIG2Image(TImageData& image, const TFilterNode& filter, CErrorLog* log)
{
    const TRasterLayout layout = BilevelLayout(image);
    Bytes page = DecodeJBIG2Page(image.Data.Data(), JBIG2GlobalsObject(filter), layout.Width, layout.Height, {log});
    image.BlackIs1 = !image.BlackIs1;
    return {std::move(page), image.Data.Data().size()};
}

Bytes TakePixels(TImageData& image, TDecodedImage decoded)
{
    image.Width = static_cast<int32_t>(decoded.Raster.Width());
    image.Height = static_cast<int32_t>(decoded.Raster.Height());
    image.BitsPerComponent = static_cast<int32_t>(decoded.Raster.BitsPerComponent());
    image.Components = static_cast<int32_t>(decoded.Raster.Components());
    return decoded.Raster.TakePixels();
}

// In a content stream, JPEG data runs from its first marker to an end-of-image marker that ends a token too.
std::span<const uint8_t> DelimitJPEG(std::span<const uint8_t> content)
{
    constexpr uint8_t kMarker = 0xFF, kEndOfImage = 0xD9;
    const auto endsToken = [](uint8_t byte) {
        return byte <= ' ' ||
               std::string_view("\xA0()[]<>/%{}").find(static_cast<char>(byte)) != std::string_view::npos;
    };
    const std::span data(std::ranges::find(content, kMarker), content.end());
    for (size_t end = 2; end < data.size(); ++end) {
        if (data[end - 2] == kMarker && data[end - 1] == kEndOfImage && endsToken(data[end])) return data.first(end);
    }
    return data;
}

TStep DecodeJPEGImage(TImageData& image, const TImageStreamOptions& options)
{
    const std::span<const uint8_t> all = image.Data.Data();
    const bool isInContent = options.IsInline && image.Data.IsBorrowed();
    const std::span<const uint8_t> data = isInContent ? DelimitJPEG(all) : all;
    const auto consumed = static_cast<size_t>(data.data() - all.data()) + data.size();
    const bool isPlain = image.ColorSpace == TColorSpaceType::RGB || image.ColorSpace == TColorSpaceType::Gray;
    if (options.DecodeAllJPEG || !isPlain)
        return {TakePixels(image, CJPGDecoder(data, CJPGDecoder::TInks::AsStored).Decode()), consumed};
    if (isInContent) image.Data = CEncodedData(data, image.Data.Filters());
    return {std::nullopt, consumed};
}

// Data that can't be decoded here may still be of use to the caller.
TStep DecodeJPXImage(TImageData& image, const TImageStreamOptions& options)
{
    using enum CJP2Decoder::TUse;
    const std::span<const uint8_t> data = image.Data.Data();
    if (!options.DecodeJPX) return {std::nullopt, data.size()};
    try {
        const CJP2Decoder decoder(data, image.ColorSpace == TColorSpaceType::Indexed ? IndexedStream : Stream);
        return {TakePixels(image, decoder.Decode()), data.size()};
    } catch (const CDrvException&) {
        return {std::nullopt, data.size()};
    }
}

TStep UndoFilter(TImageData& image, const TFilterNode& filter, const TImageStreamOptions& options, CErrorLog* log)
{
    const std::span<const uint8_t> data = image.Data.Data();
    const auto* const params = std::get_if<TFlateParams>(&filter.Params);
    TStep step;
    switch (filter.Kind) {
    case TFilterKind::ASCII85: step.Result = ASCII85Decode(data, &step.Consumed); break;
    case TFilterKind::ASCIIHex: step.Result = ASCIIHexDecode(data, &step.Consumed); break;
    case TFilterKind::RunLength: step.Result = RunLengthDecode(data, &step.Consumed); break;
    case TFilterKind::Flate: step.Result = FlateDecode(data, ExpectedSize(image), &step.Consumed); break;
    case TFilterKind::LZW: step.Result = LZWDecode(data, !params || params->EarlyChange, &step.Consumed); break;
    case TFilterKind::CCITTFax: return DecodeFaxImage(image, filter);
    case TFilterKind::JBIG2: return DecodeJBIG2Image(image, filter, log);
    case TFilterKind::DCT: return DecodeJPEGImage(image, options);
    case TFilterKind::JPX: return DecodeJPXImage(image, options);
    case TFilterKind::Crypt:
    case TFilterKind::Other: return step;
    }
    if (params) UndoPredictor(*step.Result, *params);
    return step;
}

size_t UndoFilters(TImageData& image, const TImageStreamOptions& options, CErrorLog* log)
{
    const CFilterChain filters = image.Data.Filters();
    if (filters.size() > kMostFilters) throw CDrvException(Error::UnsupportedFilter);
    std::optional<size_t> consumed;
    for (auto filter = filters.begin(); filter != filters.end(); ++filter) {
        CFilterChain rest(filter + 1, filters.end());
        if (filter->Kind == TFilterKind::Crypt || filter->Kind == TFilterKind::Other) {
            image.Data = image.Data.IsBorrowed() ? CEncodedData(image.Data.Data(), std::move(rest))
                                                 : CEncodedData(image.Data.TakeData(), std::move(rest));
            continue;
        }
        TStep step = UndoFilter(image, *filter, options, log);
        if (!consumed) consumed = step.Consumed;
        if (!step.Result) break;
        image.Data = CEncodedData(std::move(*step.Result), std::move(rest));
    }
    return consumed.value_or(0);
}

} // namespace

size_t DecodeImageStream(TImageData& image, const TImageStreamOptions& options, CErrorLog* log)
{
    try {
        return UndoFilters(image, options, log);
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
