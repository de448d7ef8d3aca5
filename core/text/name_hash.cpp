#include "core/text/name_hash.h"

#include <zlib.h>

namespace DOCDRV {

uint32_t CRC32Name(TextView name, TextMatch match, uint32_t previous)
{
    std::array<uint8_t, 128> block;
    size_t filled = 0;
    uLong key = previous;
    for (size_t i = 0; i < name.size(); ++i) {
        if (IgnoresSpaces(match) && name[i] == ' ') continue;
        const char16_t unit = IgnoresCase(match) ? ToLowerAscii(name[i]) : name[i];
        block[filled++] = static_cast<uint8_t>(unit >> 8);
        block[filled++] = static_cast<uint8_t>(unit);
        if (filled == block.size()) {
            key = crc32(key, block.data(), static_cast<uInt>(filled));
            filled = 0;
        }
    }
    return static_cast<uint32_t>(crc32(key, block.data(), static_cast<uInt>(filled)));
}

TNameKeys CRC32NameKeys(TextView name)
{
    TNameKeys keys;
    for (size_t i = 0; i < keys.size(); ++i) keys[i] = CRC32Name(name, static_cast<TextMatch>(i));
    return keys;
}

} // namespace DOCDRV
