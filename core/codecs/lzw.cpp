#include "core/codecs/lzw.h"

#include "core/bytes/bit_reader.h"
#include "core/codecs/decode_limit.h"

#include <array>

namespace DOCDRV {

#if CORVANE_LZW

Bytes LZWDecode(std::span<const uint8_t> encoded, bool earlyChange, WorkBudget& bytesLeft, size_t* consumed)
{
    constexpr uint32_t kClearTable = 256;
    constexpr uint32_t kEndOfData = 257;
    constexpr uint32_t kFirstString = 258;
    constexpr int kMinWidth = 9;
    constexpr int kMaxWidth = 12;

    // The table's strings stand in the output already: each is the string written before it and one byte more.
    struct String {
        size_t begin = 0;
        size_t length = 0;
    };
    std::array<String, 1 << kMaxWidth> strings;
    uint32_t count = kFirstString;
    int width = kMinWidth;
    String previous;

    Bytes out;
    TBitReader in(encoded);
    while (const auto code = in.ReadBits(width)) {
        if (*code == kEndOfData) break;
        if (*code == kClearTable) {
            count = kFirstString;
            width = kMinWidth;
            previous = {};
            continue;
        }
        // The new string ends in the first byte of the one that the code stands for, which may be itself.
        if (previous.length > 0 && count < strings.size()) strings[count++] = {previous.begin, previous.length + 1};
        if (*code >= count) break;

        if (bytesLeft.Left() == 0) break;
        const size_t begin = out.size();
        if (*code < kClearTable) {
            bytesLeft.Spend();
            out.push_back(static_cast<uint8_t>(*code));
        } else {
            const String string = strings[*code];
            const size_t length = PayForBytes(string.length, bytesLeft);
            out.resize(begin + length);
            for (size_t i = 0; i < length; ++i) out[begin + i] = out[string.begin + i];
        }
        previous = {begin, out.size() - begin};
        if (count + (earlyChange ? 1 : 0) >= 1u << width && width < kMaxWidth) ++width;
    }
    if (consumed) *consumed = in.Position();
    return out;
}

#else

Bytes LZWDecode(std::span<const uint8_t>, bool, WorkBudget&, size_t*)
{
    throw CDrvException(Error::LZWDisabled);
}

#endif

} // namespace DOCDRV
