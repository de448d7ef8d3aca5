#include "image/rows/scanline_decoder.h"

#include "core/bytes/byte_reader.h"
#include "core/errors/work_limits.h"
#include "image/decoders/jpeg2000_decoder.h"
#include "image/decoders/jpeg_decoder.h"
#include "image/fax/fax_decoder.h"
#include "image/jbig2/jbig2_decoder.h"
#include "image/rows/flate_scanline.h"

#include <algorithm>
#include <bit>
#include <optional>
#include <utility>

namespace DOCDRV {

namespace {

using TRow = std::span<const uint8_t>;

// The rows point straight into the data.
class CRawScanline : public IScanlineDecoder
{
public:
    CRawScanline(std::span<const uint8_t> data, const TRasterLayout& layout) : IScanlineDecoder(layout), m_in(data) {}

private:
    TRow DecodeRow(std::span<uint8_t> buffer) override
    {
        return m_in.Left() < buffer.size() ? TRow() : m_in.Take(buffer.size());
    }

    ByteReader m_in;
};

// For the formats that can only be decoded as a whole.
class CRasterScanline : public IScanlineDecoder
{
public:
    explicit CRasterScanline(CRasterImage raster, std::optional<CRasterImage> opacity = {})
        : IScanlineDecoder(raster.Layout()), m_raster(std::move(raster)), m_opacity(std::move(opacity))
    {}

    std::unique_ptr<IScanlineDecoder> TakeOpacity() override
    {
        if (!m_opacity) return nullptr;
        return std::make_unique<CRasterScanline>(*std::exchange(m_opacity, std::nullopt));
    }

private:
    TRow DecodeRow(std::span<uint8_t>) override { return m_next < m_raster.Height() ? m_raster.Row(m_next++) : TRow(); }

    const CRasterImage m_raster;
    std::optional<CRasterImage> m_opacity;
    uint32_t m_next = 0;
};

// Runs take no notice of the ends of rows.
class CRLScanline : public IScanlineDecoder
{
public:
    CRLScanline(std::span<const uint8_t> data, const TRasterLayout& layout) : IScanlineDecoder(layout), m_in(data) {}

private:
    TRow DecodeRow(std::span<uint8_t> buffer) override
    {
        std::span<uint8_t> rest = buffer;
        while (!rest.empty() && (m_left > 0 || BeginRun())) {
            const size_t count = std::min(m_left, rest.size());
            if (m_repeated)
                std::fill_n(rest.begin(), count, *m_repeated);
            else
                std::ranges::copy(m_in.Take(count), rest.begin());
            m_left -= count;
            rest = rest.subspan(count);
        }
        std::ranges::fill(rest, kFill);
        return rest.size() == buffer.size() ? TRow() : buffer;
    }

    bool BeginRun()
    {
        constexpr uint8_t kEndOfData = 128;
        const uint8_t length = m_in.Byte().value_or(kEndOfData);
        if (length == kEndOfData) m_in.Seek(m_in.Size());
        m_repeated = length > kEndOfData ? m_in.Byte() : std::nullopt;
        m_left = m_repeated ? size_t{257} - length : static_cast<size_t>(std::min<uint64_t>(length + 1, m_in.Left()));
        return m_left > 0;
    }

    ByteReader m_in;
    size_t m_left = 0; // of the run
    std::optional<uint8_t> m_repeated;
};

class CCCITTFaxScanline : public IScanlineDecoder
{
public:
    CCCITTFaxScanline(std::span<const uint8_t> data, const TCCITTParams& params, const TRasterLayout& layout)
        : IScanlineDecoder(layout), m_fax(data, params, layout.Width, static_cast<size_t>(layout.RowBytes()))
    {}

private:
    TRow DecodeRow(std::span<uint8_t> buffer) override
    {
        if (m_fax.HasEnded()) return {};
        m_fax.ReadRow(buffer);
        return buffer;
    }

    CFaxImageDecoder m_fax;
};

class CJPEGScanline : public IScanlineDecoder
{
public:
    CJPEGScanline(std::unique_ptr<CJPEGReader> reader, const TRasterLayout& layout)
        : IScanlineDecoder(layout), m_reader(std::move(reader))
    {}

private:
    TRow DecodeRow(std::span<uint8_t> buffer) override
    {
        m_reader->ReadRow(buffer);
        return m_reader->HasRunDry() ? TRow() : buffer;
    }

    const std::unique_ptr<CJPEGReader> m_reader;
};

// By which an image of that size may be divided: 1, 2, 4 or 8. The mean of indexes is no colour of the image.
uint32_t ReductionOf(uint32_t width, uint32_t height, const TScanlineRequest& request, uint32_t leastRest = 1)
{
    const uint32_t spare = std::min(width / request.LeastWidth, height / request.LeastHeight) / leastRest;
    return request.IsIndexed ? 1 : std::bit_floor(std::clamp(spare, 1u, 8u));
}

std::unique_ptr<IScanlineDecoder> OpenJPEGScanline(std::span<const uint8_t> data, const TScanlineRequest& request)
{
    auto reader = std::make_unique<CJPEGReader>(data);
    const TRasterLayout full = reader->Layout();
    // From twice the wanted size strokes become even. Otherwise they are thick and thin by turns.
    const TRasterLayout layout =
        reader->Start({.Reduction = ReductionOf(full.Width, full.Height, request, 2), .Context = request.Context});
    return std::make_unique<CJPEGScanline>(std::move(reader), layout);
}

std::unique_ptr<IScanlineDecoder> OpenJPXScanline(std::span<const uint8_t> data, const TScanlineRequest& request)
{
    using enum CJP2Decoder::TUse;
    const CJP2Decoder decoder(data, request.IsIndexed ? IndexedStream : Stream);
    const TImageHeader full = decoder.ReadHeader();
    const int halvings = std::countr_zero(ReductionOf(full.Width, full.Height, request));
    TDecodedImage image = decoder.Decode(static_cast<uint32_t>(halvings), request.Context);
    return std::make_unique<CRasterScanline>(std::move(image.Raster), std::move(image.Alpha));
}

CRasterImage DecodeJBIG2(std::span<const uint8_t> data, const TFilterNode& filter, const TScanlineRequest& request)
{
    const TRasterLayout page{request.Layout.Width, request.Layout.Height, 1, 1};
    CRasterImage raster(page,
                        DecodeJBIG2Page(data, JBIG2GlobalsObject(filter), page.Width, page.Height, request.Context));
    raster.InvertPixels();
    return raster;
}

// Leaves at most one filter, which has a decoder of rows.
void UndoLeadingFilters(CEncodedData& data, const TRasterLayout& layout)
{
    using enum TFilterKind;
    CFilterChain leading = data.Filters();
    CFilterChain last;
    std::erase_if(leading, [](const TFilterNode& filter) { return filter.Kind == Crypt; });
    if (!leading.empty() && leading.back().Kind != LZW && !IsTransport(leading.back().Kind)) {
        last.push_back(leading.back());
        leading.pop_back();
    }
    if (HasFilter(data.Filters(), Other) || (HasFilter(leading, LZW) && !CORVANE_LZW))
        throw CDrvException(Error::ThisImageFormatCurrentlyDisabled);
    if (last.size() == data.Filters().size()) return;

    CEncodedData decoded(data.Data(), std::move(leading));
    const uint64_t rowBytes = (layout.BitsPerComponent > 0 ? layout.RowBytes() : uint64_t{4} * layout.Width) + 2;
    while (!decoded.Filters().empty()) decoded.UndoFirstOfImage(rowBytes * layout.Height);
    data = CEncodedData(decoded.TakeData(), std::move(last));
}

} // namespace

void CheckImageSize(const TRasterLayout& layout)
{
    constexpr uint32_t kMostColumns = 1 << 20;
    constexpr uint32_t kMostRows = 1 << 24;
    if (layout.Width > kMostColumns || layout.Height - 1 >= kMostRows) throw CDrvException(Error::ErrorReadingImage);
    // Only a row is in memory. Single bits are worked on as they are, all other samples as bytes.
    TRasterLayout row = layout;
    row.Height = 1;
    if (layout.BitsPerPixel() > 1) row.BitsPerComponent = std::max(layout.BitsPerComponent, 8u);
    row.Check();
}

void CheckImageData(const TRasterLayout& layout, uint64_t dataSize)
{
    const double free = static_cast<double>(layout.BitsPerPixel() == 1 ? Limits::kFreeBits : Limits::kFreeSamples);
    const double missing = 1.0 * layout.Width * layout.Height * layout.Components - free;
    if (missing * layout.BitsPerComponent > Limits::kBitsOfFlateByte * static_cast<double>(dataSize))
        throw CDrvException(Error::ErrorReadingImage);
}

IScanlineDecoder::IScanlineDecoder(const TRasterLayout& layout) : m_layout(layout)
{
    CheckImageSize(layout);
    m_buffer.resize(static_cast<size_t>(layout.RowBytes()));
}

std::span<const uint8_t> IScanlineDecoder::ReadRow()
{
    if (m_hasEnded) return m_buffer;
    try {
        if (const TRow row = DecodeRow(m_buffer); !row.empty()) return row;
    } catch (const CDrvException&) {
        // The rows so far are worth showing.
    }
    m_hasEnded = true;
    std::ranges::fill(m_buffer, kFill);
    return m_buffer;
}

std::unique_ptr<IScanlineDecoder> OpenScanlineDecoder(CEncodedData& data, const TScanlineRequest& request)
{
    const size_t sizeInFile = data.Data().size();
    UndoLeadingFilters(data, request.Layout);
    const std::span<const uint8_t> bytes = data.Data();
    if (data.Filters().empty() || HasFilter(data.Filters(), TFilterKind::Flate) ||
        HasFilter(data.Filters(), TFilterKind::RunLength) || HasFilter(data.Filters(), TFilterKind::JBIG2)) {
        CheckImageData(request.Layout, bytes.size());
        // Compressed twice, a few bytes can stand for a million times as many. No more are read than fit in memory.
        if (bytes.size() > sizeInFile) request.Layout.Check();
    }
    if (data.Filters().empty()) return std::make_unique<CRawScanline>(bytes, request.Layout);
    const TFilterNode& filter = data.Filters().front();
    switch (filter.Kind) {
    case TFilterKind::Flate: return OpenFlateScanline(bytes, std::get_if<TFlateParams>(&filter.Params), request.Layout);
    case TFilterKind::RunLength: return std::make_unique<CRLScanline>(bytes, request.Layout);
    case TFilterKind::CCITTFax:
        request.Layout.Check(); // a single bit can stand for a row, however wide it is
        return std::make_unique<CCCITTFaxScanline>(bytes, CFaxImageDecoder::ParamsOf(filter), request.Layout);
    case TFilterKind::DCT: return OpenJPEGScanline(bytes, request);
    case TFilterKind::JPX: return OpenJPXScanline(bytes, request);
    case TFilterKind::JBIG2: return std::make_unique<CRasterScanline>(DecodeJBIG2(bytes, filter, request));
    default: throw CDrvException(Error::ThisImageFormatCurrentlyDisabled);
    }
}

} // namespace DOCDRV
