#pragma once

#include "core/text_string.h"

#include <cstdint>
#include <span>
#include <string_view>

namespace DOCDRV {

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
