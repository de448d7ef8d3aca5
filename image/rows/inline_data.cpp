/*
 * Finds where the data of an inline image ends by reading it the way its filter does. Most
 * branches run the real decoder, drop its output and keep the number of bytes read; JPEG and
 * run-length data are only scanned. The work is charged to a budget shared with the caller. A
 * filter without a branch, an error of the decoder and a spent budget all give no length.
 */
#include "image/rows/inline_data.h"

#include "core/codecs/ascii_codecs.h"
#include "core/codecs/flate.h"
#include "core/codecs/lzw.h"
#include "image/fax/fax_decoder.h"

#include <algorithm>
#include <string_view>

namespace DOCDRV {

namespace {

// JPEG data runs to an end-of-image marker that ends a token of the content too.
size_t JPEGLength(std::span<const uint8_t> content)
{
    constexpr uint8_t kMarker = 0xFF, kEndOfImage = 0xD9;
    const auto endsToken = [](uint8_t byte) {
        return byte <= ' ' ||
               std::string_view("\xA0()[]<>/%{}").find(static_cast<char>(byte)) != std::string_view::npos;
    };
    // The byte after the marker is tested but not counted. A marker followed by some other byte is
    // passed over, as it may lie inside the data.
    for (size_t end = 2; end < content.size(); ++end) {
        if (content[end - 2] == kMarker && content[end - 1] == kEndOfImage && endsToken(content[end])) return end;
    }
    return content.size();
}

size_t RunLengthLength(std::span<const uint8_t> content)
{
    constexpr uint8_t kEndOfData = 128;
    size_t position = 0;
    while (position < content.size() && content[position] != kEndOfData)
        position += content[position] < kEndOfData ? size_t{content[position]} + 2 : 2;
    return std::min(position + 1, content.size());
}

size_t FaxLength(std::span<const uint8_t> content, const TFilterNode& filter, const TRasterLayout& layout,
                 WorkBudget& work)
{
    const uint64_t rowBytes = layout.RowBytes();
    // Paid for before the row is allocated, as its width comes from the content.
    work.Spend(rowBytes);
    Bytes row(static_cast<size_t>(rowBytes));
    CFaxImageDecoder fax(content, CFaxImageDecoder::ParamsOf(filter), layout.Width, row.size());
    for (uint32_t y = 0; y < layout.Height && !fax.HasEnded(); ++y) {
        work.Spend(rowBytes);
        // Each row overwrites the one before; decoding it only moves the reader on.
        fax.ReadRow(row);
    }
    return fax.BytesRead();
}

} // namespace

std::optional<size_t> InlineDataLength(std::span<const uint8_t> content, const TFilterNode& filter,
                                       const TRasterLayout& layout, WorkBudget& work)
{
    if (!work.TrySpend()) return std::nullopt;
    size_t length = 0;
    try {
        const auto* const params = std::get_if<TFlateParams>(&filter.Params);
        switch (filter.Kind) {
        case TFilterKind::ASCII85: ASCII85Decode(content, work, &length); break;
        case TFilterKind::ASCIIHex: ASCIIHexDecode(content, &length); break;
        case TFilterKind::RunLength: length = RunLengthLength(content); break;
        case TFilterKind::Flate: FlateDecode(content, work, 0, &length); break;
        // Without parameters, EarlyChange counts as set.
        case TFilterKind::LZW: LZWDecode(content, !params || params->EarlyChange, work, &length); break;
        case TFilterKind::CCITTFax: length = FaxLength(content, filter, layout, work); break;
        case TFilterKind::DCT: length = JPEGLength(content); break;
        default: return std::nullopt;
        }
    } catch (const CDrvException&) {
        return std::nullopt;
    }
    // Without an end mark a decoder runs to the end of the content, and does so again for the next image.
    return work.TrySpend(length) ? std::optional(std::min(length, content.size())) : std::nullopt;
}

} // namespace DOCDRV
