/*
 * Inflates image data on demand, one row of the image for each DecodeRow. Without a predictor the
 * bytes go straight into the caller's buffer. With one, NextPredictedRow restores rows of the
 * predictor's own length, and ReadPredicted cuts the image rows out of them. The zlib stream and
 * the unread rest carry over between calls, so rows come in order only. The compressed data is not
 * copied and must outlive the decoder.
 */
#include "image/rows/flate_scanline.h"

#include "core/codecs/row_predictor.h"

#include <algorithm>
#include <limits>
#include <optional>
#include <zlib.h>

namespace DOCDRV {

namespace {

// No byte of Flate data stands for more.
constexpr uint64_t kGreatestExpansion = 1032;

class CInflater
{
public:
    explicit CInflater(std::span<const uint8_t> data)
    {
        m_stream.next_in = const_cast<Bytef*>(data.data());
        m_stream.avail_in = static_cast<uInt>(std::min<size_t>(data.size(), std::numeric_limits<uInt>::max()));
        if (inflateInit(&m_stream) != Z_OK) throw std::bad_alloc();
        inflateValidate(&m_stream, 0); // the rows are gone by the time that their checksum comes
    }
    ~CInflater() { inflateEnd(&m_stream); }
    CInflater(const CInflater&) = delete;
    CInflater& operator=(const CInflater&) = delete;

    // Answers the part that could be filled, which is less than all at the end and at damage.
    std::span<uint8_t> Read(std::span<uint8_t> out)
    {
        m_stream.next_out = out.data();
        m_stream.avail_out = static_cast<uInt>(out.size());
        // Only a lack of memory throws. Damage and the end of the data show in the output space
        // that is left over.
        if (inflate(&m_stream, Z_SYNC_FLUSH) == Z_MEM_ERROR) throw std::bad_alloc();
        return out.first(out.size() - m_stream.avail_out);
    }

private:
    z_stream m_stream{};
};

class CFlateScanline : public IScanlineDecoder
{
public:
    CFlateScanline(std::span<const uint8_t> data, const PredictorParams* params, const TRasterLayout& layout)
        : IScanlineDecoder(layout),
          m_inflater(data),
          m_mostBytes(std::min(layout.RowBytes() * layout.Height, data.size() * kGreatestExpansion))
    {
        // Predictor 1 means none, and rows without colours or columns would be empty. In these
        // cases the data is read as plain rows.
        if (params && params->Predictor != 1 && params->Colors != 0 && params->Columns != 0) m_params = *params;
    }

private:
    std::span<const uint8_t> DecodeRow(std::span<uint8_t> buffer) override;
    size_t ReadPredicted(std::span<uint8_t> out);
    void NextPredictedRow();

    CInflater m_inflater;
    // An upper limit for a predictor row, whose length comes from the file: 100 bytes of data
    // can't give more than 103200, whatever the parameters claim.
    uint64_t m_mostBytes;
    std::optional<PredictorParams> m_params;
    // Rows of the predictor, each after its tag if it has one.
    Bytes m_current;
    Bytes m_above;
    std::span<const uint8_t> m_unread; // of the current one
};

std::span<const uint8_t> CFlateScanline::DecodeRow(std::span<uint8_t> buffer)
{
    const size_t count = m_params ? ReadPredicted(buffer) : m_inflater.Read(buffer).size();
    if (count == 0) return {};
    // A row that breaks off is filled up and still handed out; only one without a single byte
    // counts as the end.
    std::ranges::fill(buffer.subspan(count), kFill);
    return buffer;
}

size_t CFlateScanline::ReadPredicted(std::span<uint8_t> out)
{
    size_t done = 0;
    while (done < out.size()) {
        if (m_unread.empty()) NextPredictedRow();
        // Still empty after the attempt means that the data has ended. Otherwise predictor rows of
        // 4 bytes fill an image row of 10 with 4, 4 and 2, and the other 2 wait for the next call.
        if (m_unread.empty()) break;
        const size_t count = std::min(m_unread.size(), out.size() - done);
        std::copy_n(m_unread.data(), count, &out[done]);
        m_unread = m_unread.subspan(count);
        done += count;
    }
    return done;
}

void CFlateScanline::NextPredictedRow()
{
    const CRowPredictor predictor(*m_params);
    const size_t tagSize = predictor.HasTags();
    const size_t size = tagSize + static_cast<size_t>(std::min(predictor.RowBytes(), m_mostBytes));
    // The row just finished becomes the one above. Before the first row both are empty, so the
    // resize gives it a row of zeros above. Nothing unread is lost, as this runs only when
    // m_unread is empty.
    m_above.swap(m_current);
    m_above.resize(size);
    m_current.resize(size);

    const std::span<uint8_t> tagged = m_inflater.Read(m_current);
    // A tag without data after it is no row; m_unread stays empty and tells the caller so.
    if (tagged.size() <= tagSize) return;
    predictor.Undo(tagged.front(), tagged.subspan(tagSize), &m_above[tagSize]);
    m_unread = tagged.subspan(tagSize);
}

} // namespace

std::unique_ptr<IScanlineDecoder> OpenFlateScanline(std::span<const uint8_t> data, const PredictorParams* params,
                                                    const TRasterLayout& layout)
{
    return std::make_unique<CFlateScanline>(data, params, layout);
}

} // namespace DOCDRV
