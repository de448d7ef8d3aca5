/*
 * Decodes a stream and turns the pairs of numbers at its beginning into a table of members with
 * their ranges of bytes. The table is sorted by place to set the ends, then by number for Find().
 */
#include "core/parser/object_stream.h"

#include "core/parser/object_reader.h"

#include <algorithm>

namespace DOCDRV {

CObjectStream::CObjectStream(const CFileValue& stream) : m_data(stream.Stream().Decoded())
{
    const auto first = static_cast<uint64_t>(std::max(stream["/First"].Int().value_or(0), 0));
    Scanner in(m_data);
    for (int32_t left = stream["/N"].Int().value_or(0); left > 0; --left) {
        in.SkipSpacesAndComments();
        const auto number = in.ParseUInt();
        in.SkipSpacesAndComments();
        const auto offset = in.ParseUInt();
        // /N may promise more pairs than there are. A pair out of range is only passed over.
        if (!number || !offset) break;
        if (*number != 0 && *number <= kMaxObjectNumber && first + *offset < m_data.size())
            m_members.push_back({static_cast<int32_t>(*number), static_cast<size_t>(first + *offset), m_data.size()});
    }

    // Each ends where the next begins, so that no byte is parsed for more than one.
    std::ranges::stable_sort(m_members, {}, &TMember::Begin);
    // Beginnings of 0, 10 and 25 in 40 bytes give the ends 10, 25 and 40.
    for (size_t i = 1; i < m_members.size(); ++i) m_members[i - 1].End = m_members[i].Begin;
    std::ranges::stable_sort(m_members, {}, &TMember::Number);
}

const CObjectStream::TMember* CObjectStream::Find(int32_t number) const
{
    const auto found = std::ranges::equal_range(m_members, number, {}, &TMember::Number);
    // The sorts are stable, so among equal numbers this is the one that begins last.
    return found.empty() ? nullptr : &found.back();
}

bool CObjectStream::IsCut(const TMember& member) const
{
    if (member.End != m_data.size()) return false;
    const auto text = TextOf(member);
    Bytes continued(text.begin(), text.end());
    continued.insert(continued.end(), {' ', '0'}); // which only belongs to a value that is still open
    Scanner in(continued);
    // "[1 2" takes in the added 0 and reaches the end, while "[1 2]" leaves it over.
    in.SkipValue();
    return in.AtEnd();
}

} // namespace DOCDRV
