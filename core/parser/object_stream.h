#pragma once

#include "core/parser/file_value.h"

#include <cstdint>
#include <span>
#include <vector>

namespace DOCDRV {

// The decoded data of a stream that holds other objects.
class CObjectStream
{
public:
    struct TMember {
        int32_t Number;
        size_t Begin, End;
    };

    // Throws when the data can't be decoded.
    explicit CObjectStream(const CFileValue& stream);

    size_t Size() const { return m_data.size(); }
    // Sorted by their numbers.
    const std::vector<TMember>& Members() const { return m_members; }
    const TMember* Find(int32_t number) const;
    std::span<const uint8_t> TextOf(const TMember& member) const
    {
        return std::span(m_data).subspan(member.Begin, member.End - member.Begin);
    }
    // Whether the data ends within it.
    bool IsCut(const TMember& member) const;

private:
    Bytes m_data;
    std::vector<TMember> m_members;
};

} // namespace DOCDRV
