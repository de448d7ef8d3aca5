/*
 * Restores samples from rows of differences, taken either to the pixel on the left (TIFF) or by
 * the filter that a tag byte names (PNG). UndoPredictor walks the buffer from front to back and
 * hands each row to a CRowPredictor, which has checked the parameters and worked out the row
 * length beforehand. Rows have to be undone from top to bottom, since the PNG filters 2 to 4 add
 * bytes of the finished row above.
 */
#include "core/codecs/predictor.h"

#include "core/codecs/row_predictor.h"
#include "core/errors/error.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <limits>
#include <span>

namespace DOCDRV {

namespace {

constexpr int32_t kNoPredictor = 1;
constexpr int32_t kTIFFPredictor = 2;
constexpr int32_t kFirstPNGPredictor = 10;
constexpr int32_t kLastPNGPredictor = 15;

// The length of a row, in bytes. A claim that is larger than any data is good for one row at most.
uint64_t RowBytesOf(const PredictorParams& params)
{
    // Both factors must be positive by now, as the casts would make huge numbers of negative ones.
    // The limit on their product keeps the multiplication by Columns within 64 bits. Rows fill
    // whole bytes: 10 columns of 1 bit take (10 + 7) / 8 = 2 bytes.
    const uint64_t pixelBits = static_cast<uint64_t>(params.Colors) * static_cast<uint64_t>(params.BitsPerComponent);
    if (pixelBits > std::numeric_limits<uint32_t>::max()) throw CDrvException(Error::StreamContainsInvalidValues);
    return (pixelBits * static_cast<uint64_t>(params.Columns) + 7) / 8;
}

// Every byte is the difference from the one a pixel earlier.
void UndoSub(std::span<uint8_t> row, size_t pixelBytes)
{
    for (size_t i = pixelBytes; i < row.size(); ++i) row[i] += row[i - pixelBytes];
}

void UndoSub16(std::span<uint8_t> row, size_t colors)
{
    // The carry has to pass between the two bytes of a sample: 0x00FF plus 0x0001 gives 0x0100. An
    // odd byte at the end stays as it is.
    for (size_t i = 2 * colors; i + 1 < row.size(); i += 2) {
        const uint8_t* left = &row[i - 2 * colors];
        const int sum = (row[i] << 8 | row[i + 1]) + (left[0] << 8 | left[1]);
        row[i] = static_cast<uint8_t>(sum >> 8);
        row[i + 1] = static_cast<uint8_t>(sum);
    }
}

// Several samples share a byte, the first one in its highest bits.
template <uint32_t Bits>
void UndoSubInBytes(std::span<uint8_t> row, size_t colors)
{
    constexpr uint32_t kSamples = 8 / Bits, kGreatest = (1 << Bits) - 1;
    // With 2 bits, the samples 0 to 3 of a byte have the shifts 6, 4, 2 and 0.
    const auto shiftOf = [](uint64_t i) { return 8 - Bits * (i % kSamples + 1); };
    for (uint64_t i = colors; i / kSamples < row.size(); ++i) {
        // Bits above the sample are still in here; carries move upwards, so the mask on the sum
        // removes them.
        const uint32_t left = row[(i - colors) / kSamples] >> shiftOf(i - colors);
        uint8_t& byte = row[i / kSamples];
        const uint32_t sample = ((byte >> shiftOf(i)) + left) & kGreatest;
        byte = static_cast<uint8_t>((byte & ~(kGreatest << shiftOf(i))) | sample << shiftOf(i));
    }
}

void UndoTIFFRow(std::span<uint8_t> row, const PredictorParams& params)
{
    const auto colors = static_cast<size_t>(params.Colors);
    switch (params.BitsPerComponent) {
    case 1: return UndoSubInBytes<1>(row, colors);
    case 2: return UndoSubInBytes<2>(row, colors);
    case 4: return UndoSubInBytes<4>(row, colors);
    case 8: return UndoSub(row, colors);
    case 16: return UndoSub16(row, colors);
    default: throw CDrvException(Error::CannotDecompressStream);
    }
}

// The neighbour that lies nearest to left + above - corner.
uint8_t Paeth(int left, int above, int corner)
{
    // The estimate's distance from left is |above - corner|. Ties go to left, then to above. For
    // left 10, above 20 and corner 12 the distances are 8, 2 and 6, so above wins.
    const int leftDistance = std::abs(above - corner);
    const int aboveDistance = std::abs(left - corner);
    const int cornerDistance = std::abs(left + above - 2 * corner);
    if (leftDistance <= aboveDistance && leftDistance <= cornerDistance) return static_cast<uint8_t>(left);
    return static_cast<uint8_t>(aboveDistance <= cornerDistance ? above : corner);
}

void UndoPNGRow(uint8_t filter, std::span<uint8_t> row, const uint8_t* above, size_t pixelBytes)
{
    const size_t firstPixel = std::min(pixelBytes, row.size());
    switch (filter) {
    case 0: break;
    case 1: UndoSub(row, pixelBytes); break;
    case 2:
        for (size_t i = 0; i < row.size(); ++i) row[i] += above[i];
        break;
    case 3:
        for (size_t i = 0; i < firstPixel; ++i) row[i] += above[i] / 2;
        for (size_t i = firstPixel; i < row.size(); ++i) row[i] += (row[i - pixelBytes] + above[i]) / 2;
        break;
    case 4:
        // Left of the first pixel everything counts as 0, and Paeth(0, above, 0) is above itself.
        for (size_t i = 0; i < firstPixel; ++i) row[i] += above[i];
        for (size_t i = firstPixel; i < row.size(); ++i) {
            row[i] += Paeth(row[i - pixelBytes], above[i], above[i - pixelBytes]);
        }
        break;
    default: throw CDrvException(Error::StreamContainsInvalidValues);
    }
}

} // namespace

CRowPredictor::CRowPredictor(const PredictorParams& params) : m_params(params)
{
    if (params.Predictor != kTIFFPredictor && !HasTags()) throw CDrvException(Error::CannotDecompressStream);
    if (params.Colors <= 0 || params.Columns <= 0 || params.BitsPerComponent <= 0)
        throw CDrvException(Error::StreamContainsInvalidValues);
    m_rowBytes = RowBytesOf(params);
}

bool CRowPredictor::HasTags() const
{
    return m_params.Predictor >= kFirstPNGPredictor && m_params.Predictor <= kLastPNGPredictor;
}

void CRowPredictor::Undo(uint8_t tag, std::span<uint8_t> row, const uint8_t* above) const
{
    if (!HasTags()) return UndoTIFFRow(row, m_params);
    const uint64_t pixelBits =
        static_cast<uint64_t>(m_params.Colors) * static_cast<uint64_t>(m_params.BitsPerComponent);
    UndoPNGRow(tag, row, above, static_cast<size_t>((pixelBits + 7) / 8));
}

// Without their tags the rows move together.
void UndoPredictor(Bytes& data, const PredictorParams& params)
{
    if (data.empty() || params.Predictor == kNoPredictor) return;
    // Such TIFF parameters leave the data as it is, whereas with a PNG predictor the constructor
    // throws for them.
    if (params.Predictor == kTIFFPredictor && (params.Colors <= 0 || params.Columns <= 0)) return;
    const CRowPredictor predictor(params);
    // The clamp keeps a huge claimed row from allocating more zeros than there is data.
    const auto rowBytes = static_cast<size_t>(std::min<uint64_t>(predictor.RowBytes(), data.size()));
    const Bytes zeros(rowBytes);
    const uint8_t* above = zeros.data();
    size_t end = 0;
    for (size_t position = 0; position < data.size();) {
        const uint8_t tag = predictor.HasTags() ? data[position++] : 0;
        const std::span row(&data[end], std::min(rowBytes, data.size() - position));
        // Source and target overlap, as each tag dropped so far puts the target one byte further
        // ahead. With rows of 4 bytes, those at 1 and 6 move to 0 and 4.
        std::memmove(row.data(), data.data() + position, row.size());
        predictor.Undo(tag, row, above);
        // Points into data itself, which therefore must not be resized before the loop ends.
        above = row.data();
        position += row.size();
        end += row.size();
    }
    data.resize(end);
}

} // namespace DOCDRV
