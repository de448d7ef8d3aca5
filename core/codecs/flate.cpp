#include "core/codecs/flate.h"

#include "core/codecs/decode_limit.h"

#include <algorithm>
#include <bit>
#include <limits>
#include <memory>
#include <new>
#include <zlib.h>

namespace DOCDRV {

namespace {

// zlib's state over a whole input, which it takes in portions that fit its 32-bit counters.
class ZStream : public z_stream
{
public:
    ZStream(std::span<const uint8_t> input, int (*end)(z_streamp)) : z_stream{}, m_rest(input), m_end(end) {}
    ~ZStream() { m_end(this); }
    ZStream(const ZStream&) = delete;
    ZStream& operator=(const ZStream&) = delete;

    // Hands over more input when zlib has none. True when there's no more behind it.
    bool Feed()
    {
        if (avail_in == 0) {
            const auto portion = m_rest.first(std::min<size_t>(m_rest.size(), std::numeric_limits<uInt>::max()));
            next_in = const_cast<Bytef*>(portion.data());
            avail_in = static_cast<uInt>(portion.size());
            m_rest = m_rest.subspan(portion.size());
        }
        return m_rest.empty();
    }
    size_t InputLeft() const { return m_rest.size() + avail_in; }

private:
    std::span<const uint8_t> m_rest;
    int (*m_end)(z_streamp);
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
void ReserveForRest(Bytes& out, size_t sizeSoFar, size_t inputUsed, size_t inputLeft)
{
    if (sizeSoFar <= out.capacity()) return;
    // Code tables stand in front and yield nothing, which counts with the most compressible data.
    const size_t tables = std::min<size_t>(inputUsed / 3, 100);
    const double ratio = static_cast<double>(sizeSoFar) / static_cast<double>(inputUsed - tables);
    const double estimate = 1.05 * (static_cast<double>(sizeSoFar) + ratio * static_cast<double>(inputLeft));
    const size_t atLeast = std::max(sizeSoFar, out.capacity() + out.capacity() / 2);
    TryReserve(out, std::max(atLeast, static_cast<size_t>(std::min<double>(estimate, kMaxDecodedSize))));
}

int ZLibLevel(int level)
{
    switch (level) {
    case 2: return Z_BEST_SPEED;
    case 3: return Z_BEST_COMPRESSION;
    default: return Z_DEFAULT_COMPRESSION;
    }
}

// zlib wants 256 KB for whatever it compresses, which takes more time to get than a page of text to compress. With
// memory by the size of the input the result is as short.
int InitDeflate(z_stream& stream, size_t size, int level)
{
    constexpr size_t kLookAhead = 262; // of its window, which can't be searched
    const int windowBits = std::clamp<int>(std::bit_width(size + kLookAhead), 9, MAX_WBITS);
    const int memoryLevel = std::clamp<int>(std::bit_width(size) - 6, 1, 8);
    return deflateInit2(&stream, ZLibLevel(level), Z_DEFLATED, windowBits, memoryLevel, Z_DEFAULT_STRATEGY);
}

} // namespace

Bytes FlateDecode(std::span<const uint8_t> encoded, size_t expectedSize, size_t* consumed)
{
    // No Flate data grows by more than this factor, whatever the file says about its size.
    constexpr size_t kMaxRatio = 1032;

    ZStream stream(encoded, inflateEnd);
    if (inflateInit(&stream) != Z_OK) throw CDrvException(Error::CannotDecompressStream);

    Bytes out;
    TryReserve(out, std::min({expectedSize, encoded.size() * kMaxRatio, kMaxDecodedSize}));
    Piece piece;
    for (int result = Z_OK; result == Z_OK;) {
        stream.Feed();
        piece.OfferTo(stream);
        result = inflate(&stream, Z_NO_FLUSH);
        const auto bytes = piece.FilledBy(stream);
        const size_t size = out.size() + bytes.size();
        CheckDecodedSize(size);
        if (result == Z_OK) ReserveForRest(out, size, encoded.size() - stream.InputLeft(), stream.InputLeft());
        Append(out, bytes);
    }
    // Neither the hint nor the first part of the data need have told the truth.
    if (out.capacity() / 2 > out.size()) out.shrink_to_fit();
    if (consumed) *consumed = encoded.size() - stream.InputLeft();
    return out;
}

Bytes FlateEncode(std::span<const uint8_t> data, int level)
{
    ZStream stream(data, deflateEnd);
    if (InitDeflate(stream, data.size(), level) != Z_OK) throw CDrvException(Error::CannotCompressStream);

    Bytes out;
    Piece piece;
    for (int result = Z_OK; result != Z_STREAM_END;) {
        const bool isLast = stream.Feed();
        piece.OfferTo(stream);
        result = deflate(&stream, isLast ? Z_FINISH : Z_NO_FLUSH);
        if (result != Z_OK && result != Z_STREAM_END) throw CDrvException(Error::CannotCompressStream);
        Append(out, piece.FilledBy(stream));
    }
    return out;
}

} // namespace DOCDRV
