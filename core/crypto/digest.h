#pragma once

#include <algorithm>
#include <array>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <span>

namespace DOCDRV {

// What MD5, SHA-1 and SHA-256 have in common: 64-byte blocks, and a last one that ends in the length.
// An Algorithm tells its State of 32-bit words, how that begins, its byte order and how a block changes it.
//
//     const auto digest = SHA256::Of(data);
//
//     MD5 md5;
//     md5.Update(first);
//     md5.Update(second);
//     const auto digest = md5.Final();
template <class Algorithm>
class Digest
{
public:
    using Result = std::array<uint8_t, sizeof(typename Algorithm::State)>;

    static Result Of(std::span<const uint8_t> data)
    {
        Digest digest;
        digest.Update(data);
        return digest.Final();
    }

    void Update(std::span<const uint8_t> data)
    {
        const size_t used = m_length % kBlockSize;
        m_length += data.size();
        if (used > 0) {
            const auto head = data.first(std::min(data.size(), kBlockSize - used));
            std::copy(head.begin(), head.end(), m_block.begin() + used);
            data = data.subspan(head.size());
            if (used + head.size() < kBlockSize) return;
            Algorithm::Transform(m_state, m_block.data());
        }
        for (; data.size() >= kBlockSize; data = data.subspan(kBlockSize)) Algorithm::Transform(m_state, data.data());
        std::copy(data.begin(), data.end(), m_block.begin());
    }

    // The digest of all data so far. The object is ready for the next message afterwards.
    Result Final()
    {
        const uint64_t bits = m_length * 8;
        static constexpr std::array<uint8_t, kBlockSize> kPadding{0x80};
        const size_t used = m_length % kBlockSize;
        Update(std::span(kPadding).first((used < kLengthOffset ? kLengthOffset : kLengthOffset + kBlockSize) - used));
        std::array<uint8_t, 8> length;
        for (size_t i = 0; i < length.size(); ++i) length[i] = ByteOf(bits, i, length.size());
        Update(length);

        Result result;
        for (size_t i = 0; i < result.size(); ++i) result[i] = ByteOf(m_state[i / 4], i % 4, 4);
        *this = Digest();
        return result;
    }

private:
    static constexpr size_t kBlockSize = 64;
    static constexpr size_t kLengthOffset = 56;

    static uint8_t ByteOf(uint64_t value, size_t index, size_t count)
    {
        const size_t place = Algorithm::kOrder == std::endian::little ? index : count - 1 - index;
        return static_cast<uint8_t>(value >> 8 * place);
    }

    typename Algorithm::State m_state = Algorithm::kInitial;
    uint64_t m_length = 0;
    std::array<uint8_t, kBlockSize> m_block;
};

} // namespace DOCDRV
