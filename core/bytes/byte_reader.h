#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>

namespace DOCDRV {

// Reads bytes that came from outside. It knows its end: nothing is read beyond it, and every offset
// and count is 64 bits wide, so a number taken from the file can be passed on as it is.
//
// Byte and Peek answer "nothing" at the end. The fixed-size fields answer 0 there instead and set
// Truncated, so that a whole record can be read before one test.
class ByteReader
{
public:
    explicit ByteReader(std::span<const uint8_t> data) : m_data(data) {}

    uint64_t Position() const { return m_position; }
    uint64_t Size() const { return m_data.size(); }
    uint64_t Left() const { return m_data.size() - m_position; }
    bool AtEnd() const { return m_position == m_data.size(); }
    bool Truncated() const { return m_truncated; }

    // Goes to an offset from the start; one beyond the end goes to the end and sets Truncated.
    bool Seek(uint64_t offset)
    {
        const bool inside = offset <= m_data.size();
        m_position = inside ? static_cast<size_t>(offset) : m_data.size();
        m_truncated |= !inside;
        return inside;
    }
    bool Skip(uint64_t count)
    {
        if (count <= Left()) return Seek(m_position + count);
        return Seek(m_data.size() + uint64_t{1});
    }

    std::optional<uint8_t> Peek() const
    {
        if (AtEnd()) return std::nullopt;
        return m_data[m_position];
    }
    std::optional<uint8_t> Byte()
    {
        if (AtEnd()) return std::nullopt;
        return m_data[m_position++];
    }

    // Big-endian fields, as fonts, images and ICC profiles store them.
    uint8_t U8() { return static_cast<uint8_t>(BigEndian(1)); }
    uint16_t U16() { return static_cast<uint16_t>(BigEndian(2)); }
    uint32_t U24() { return static_cast<uint32_t>(BigEndian(3)); }
    uint32_t U32() { return static_cast<uint32_t>(BigEndian(4)); }
    uint64_t U64() { return BigEndian(8); }
    int16_t I16() { return static_cast<int16_t>(U16()); }
    int32_t I32() { return static_cast<int32_t>(U32()); }

    // Little-endian fields, as bitmaps store them.
    uint16_t U16LE() { return static_cast<uint16_t>(LittleEndian(2)); }
    uint32_t U32LE() { return static_cast<uint32_t>(LittleEndian(4)); }
    int32_t I32LE() { return static_cast<int32_t>(U32LE()); }

    // The next count bytes, fewer when the data ends early.
    std::span<const uint8_t> Take(uint64_t count)
    {
        const auto part = m_data.subspan(m_position, static_cast<size_t>(std::min(count, Left())));
        m_position += part.size();
        return part;
    }
    // The bytes from an offset on, whatever the position; empty when the offset lies beyond the end.
    std::span<const uint8_t> Window(uint64_t offset, uint64_t count) const
    {
        if (offset >= m_data.size()) return {};
        const auto rest = m_data.subspan(static_cast<size_t>(offset));
        return rest.first(static_cast<size_t>(std::min<uint64_t>(count, rest.size())));
    }
    std::span<const uint8_t> Rest() const { return m_data.subspan(m_position); }

private:
    std::span<const uint8_t> Field(size_t bytes)
    {
        if (Left() < bytes) {
            m_position = m_data.size();
            m_truncated = true;
            return {};
        }
        m_position += bytes;
        return m_data.subspan(m_position - bytes, bytes);
    }
    uint64_t BigEndian(size_t bytes)
    {
        uint64_t value = 0;
        for (const uint8_t byte : Field(bytes)) value = value << 8 | byte;
        return value;
    }
    uint64_t LittleEndian(size_t bytes)
    {
        uint64_t value = 0;
        int shift = 0;
        for (const uint8_t byte : Field(bytes)) {
            value |= uint64_t{byte} << shift;
            shift += 8;
        }
        return value;
    }

    std::span<const uint8_t> m_data;
    size_t m_position = 0;
    bool m_truncated = false;
};

} // namespace DOCDRV
