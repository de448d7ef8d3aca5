#include "core/codecs/flate.h"

#include "core/base/saturate.h"
#include "core/codecs/decode_limit.h"

#include <algorithm>
#include <libdeflate.h>
#include <limits>
#include <memory>
#include <new>
#include <optional>
#include <zlib.h>

namespace DOCDRV {

namespace {

// zlib's state over a whole input, which it takes in portions that fit its 32-bit counters.
class ZStream : public z_stream
{
public:
    explicit ZStream(std::span<const uint8_t> input) : z_stream{}, m_rest(input)
    {
        if (inflateInit(this) != Z_OK) throw CDrvException(Error::CannotDecompressStream);
    }
    ~ZStream() { inflateEnd(this); }
    ZStream(const ZStream&) = delete;
    ZStream& operator=(const ZStream&) = delete;

    // Hands over more input when zlib has none.
    void Feed()
    {
        if (avail_in == 0) {
            const auto portion = m_rest.first(std::min<size_t>(m_rest.size(), std::numeric_limits<uInt>::max()));
            next_in = const_cast<Bytef*>(portion.data());
            avail_in = static_cast<uInt>(portion.size());
            m_rest = m_rest.subspan(portion.size());
        }
    }
    size_t InputLeft() const { return m_rest.size() + avail_in; }

    // Goes on until the output is full or a block ends.
    int Inflate()
    {
        constexpr int kLastBlockHasEnded = 64 | 128;
        const int result = inflate(this, Z_BLOCK);
        m_isBehindLastBlock |= (data_type & kLastBlockHasEnded) == kLastBlockHasEnded;
        return result;
    }
    bool IsBehindLastBlock() const { return m_isBehindLastBlock; }

private:
    std::span<const uint8_t> m_rest;
    bool m_isBehindLastBlock = false;
};

// zlib writes into a block that stays in the processor's cache, and its contents are appended to the result:
// a vector that grew under zlib's hands would fill all of its memory with zeros first. Small blocks stay with the
// process; large ones would go back to the system after each of a document's many short streams.
class Piece
{
public:
    void OfferTo(z_stream& stream)
    {
        stream.next_out = m_data.get();
        stream.avail_out = kSize;
    }
    std::span<const uint8_t> FilledBy(const z_stream& stream) const { return {m_data.get(), kSize - stream.avail_out}; }

private:
    static constexpr uInt kSize = 96 * 1024;
    std::unique_ptr<uint8_t[]> m_data = std::make_unique_for_overwrite<uint8_t[]>(kSize);
};

// Saves moving the result while it grows. Where the machine refuses that much, the result may still fit.
void TryReserve(Bytes& out, size_t size)
{
    try {
        out.reserve(size);
    } catch (const std::bad_alloc&) {
    }
}

void Append(Bytes& out, std::span<const uint8_t> bytes)
{
    out.insert(out.end(), bytes.begin(), bytes.end());
}

// Makes room for the whole result, supposing that the rest of the input yields as much as the part before it.
void ReserveForRest(Bytes& out, size_t sizeSoFar, size_t inputUsed, size_t inputLeft, const WorkBudget& bytesLeft)
{
    if (sizeSoFar <= out.capacity()) return;
    // Code tables stand in front and yield nothing, which counts with the most compressible data.
    const size_t tables = std::min<size_t>(inputUsed / 3, 100);
    const double ratio = static_cast<double>(sizeSoFar) / static_cast<double>(inputUsed - tables);
    const double estimate = 1.05 * (static_cast<double>(sizeSoFar) + ratio * static_cast<double>(inputLeft));
    const size_t atLeast = std::max(sizeSoFar, out.capacity() + out.capacity() / 2);
    const auto most = static_cast<double>(sizeSoFar + bytesLeft.Left());
    TryReserve(out, std::max(atLeast, Saturate<size_t>(std::min(estimate, most))));
}

bool EndsWithFlush(std::span<const uint8_t> encoded)
{
    constexpr uint8_t kEmptyBlock[] = {0, 0, 0xFF, 0xFF};
    return encoded.size() >= std::size(kEmptyBlock) &&
           std::ranges::equal(encoded.last(std::size(kEmptyBlock)), kEmptyBlock);
}

// zlib reads as far as the data is sound, and needs no size in advance.
Bytes DecodeInPieces(std::span<const uint8_t> encoded, WorkBudget& bytesLeft, size_t expectedSize, size_t& consumed,
                     bool* isDamaged)
{
    ZStream stream(encoded);
    Bytes out;
    TryReserve(out, expectedSize);
    Piece piece;
    for (int result = Z_OK; result == Z_OK;) {
        stream.Feed();
        piece.OfferTo(stream);
        result = stream.Inflate();
        const auto filled = piece.FilledBy(stream);
        const auto bytes = filled.first(PayForBytes(filled.size(), bytesLeft));
        if (bytesLeft.Left() == 0) result = Z_BUF_ERROR;
        const size_t inputUsed = encoded.size() - stream.InputLeft();
        if (result == Z_OK) ReserveForRest(out, out.size() + bytes.size(), inputUsed, stream.InputLeft(), bytesLeft);
        Append(out, bytes);
    }
    // Neither the hint nor the first part of the data need have told the truth.
    if (out.capacity() / 2 > out.size()) out.shrink_to_fit();
    consumed = encoded.size() - stream.InputLeft();
    // Producers leave out the checksum or get it wrong, or end with a flush in place of the last block. It costs no
    // data.
    const bool isWhole = stream.IsBehindLastBlock() || (stream.InputLeft() == 0 && EndsWithFlush(encoded));
    if (isDamaged && !encoded.empty() && !isWhole) *isDamaged = true;
    return out;
}

// libdeflate is more than twice as fast, but only tells that data is damaged, or longer than the room for it.
std::optional<Bytes> DecodeAtOnce(std::span<const uint8_t> encoded, WorkBudget& bytesLeft, size_t expectedSize,
                                  size_t& consumed)
{
    // Room that isn't written to costs little, but a very large block comes fresh from the system each time.
    constexpr uint64_t kKilobyte = 1024, kMegabyte = 1024 * kKilobyte;
    const uint64_t length = encoded.size();
    const uint64_t guess = std::min({32 * kKilobyte + 24 * length, 8 * kMegabyte + 5 * length, 256 * kMegabyte});
    const auto room = static_cast<size_t>(std::min(std::max<uint64_t>(expectedSize, guess), bytesLeft.Left()));
    const std::unique_ptr<uint8_t[]> out(new (std::nothrow) uint8_t[room]);
    const std::unique_ptr<libdeflate_decompressor, decltype(&libdeflate_free_decompressor)> decompressor(
        libdeflate_alloc_decompressor(), libdeflate_free_decompressor);
    if (!out || !decompressor) return std::nullopt;

    size_t size = 0;
    const auto result = libdeflate_zlib_decompress_ex(decompressor.get(), encoded.data(), encoded.size(), out.get(),
                                                      room, &consumed, &size);
    if (result != LIBDEFLATE_SUCCESS) return std::nullopt;
    bytesLeft.Spend(size);
    return Bytes(out.get(), out.get() + size);
}

// The time for short data goes into preparing the search, which then saves a dozen bytes.
int Effort(int level, size_t size)
{
    constexpr size_t kShortData = 4096;
    if (level == 3) return 9;
    return level == 2 || size < kShortData ? 1 : 6;
}

libdeflate_compressor& Compressor(TFlateMemory& memory, int effort)
{
    auto& compressor = memory.Compressors[effort];
    if (!compressor) compressor = {libdeflate_alloc_compressor(effort), libdeflate_free_compressor};
    if (!compressor) throw std::bad_alloc();
    return *compressor;
}

} // namespace

Bytes FlateDecode(std::span<const uint8_t> encoded, WorkBudget& bytesLeft, size_t expectedSize, size_t* consumed,
                  bool* isDamaged)
{
    // No Flate data grows by more than this factor, whatever the file says about its size.
    constexpr uint64_t kMaxRatio = 1032;
    expectedSize =
        static_cast<size_t>(std::min<uint64_t>({expectedSize, encoded.size() * kMaxRatio, bytesLeft.Left()}));

    size_t used = 0;
    auto decoded = DecodeAtOnce(encoded, bytesLeft, expectedSize, used);
    if (!decoded) decoded = DecodeInPieces(encoded, bytesLeft, expectedSize, used, isDamaged);
    if (consumed) *consumed = used;
    return *std::move(decoded);
}

Bytes FlateEncode(std::span<const uint8_t> data, int level, TFlateMemory* kept)
{
    TFlateMemory own;
    libdeflate_compressor& compressor = Compressor(kept ? *kept : own, Effort(level, data.size()));
    const size_t room = libdeflate_zlib_compress_bound(&compressor, data.size());
    Bytes out(room);
    out.resize(libdeflate_zlib_compress(&compressor, data.data(), data.size(), out.data(), room));
    if (out.empty()) throw CDrvException(Error::CannotCompressStream);
    // Much data isn't held three times for that: who keeps the result gives its room back once the source is gone.
    constexpr size_t kMuchData = 1 << 20;
    if (data.size() < kMuchData) out.shrink_to_fit();
    return out;
}

} // namespace DOCDRV
