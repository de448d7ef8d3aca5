#pragma once

#include "core/text/name_hash.h"
#include "core/text/text_string.h"

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

namespace DOCDRV {

// What a font is looked for by: a name, and how exactly it must match.
struct TFontKey {
    uint32_t Value;
    TextMatch Match;

    TFontKey(TextView name, TextMatch match) : Value(CRC32Name(name, match)), Match(match) {}

    bool IsOf(TextView name) const { return CRC32Name(name, Match) == Value; }
};

// The names of one kind that a font has, such as its family name in several languages.
class CFontName
{
public:
    // An empty name, or one that is there already, changes nothing.
    void AddName(const CString& name);
    bool HasKey(const TFontKey& key) const;
    bool HasCommonName(const CFontName& other) const;
    // The name to show, empty when there is none.
    CString First() const { return m_names.empty() ? CString() : m_names.front().Name; }

private:
    struct TEntry {
        CString Name;
        TNameKeys Keys;
    };
    std::vector<TEntry> m_names;
};

// Stores a name from the name table of a font file, without the tags of subsets in front of it ("ABCDEF+"). The
// bytes are 8-bit text for language 0, which is Macintosh English, and big-endian UTF-16 otherwise; some fonts have
// the latter under language 0 too, which a first byte of 0 shows.
void StoreFontName(int32_t language, std::span<const uint8_t> bytes, CString& name);

// The name without such tags. At least two characters follow a tag, or it's part of the name.
template <class Char>
constexpr std::basic_string_view<Char> WithoutSubsetTags(std::basic_string_view<Char> name)
{
    constexpr size_t kTagLength = 7;
    while (name.size() > kTagLength + 1 && name[kTagLength - 1] == '+') name.remove_prefix(kTagLength);
    return name;
}

} // namespace DOCDRV
