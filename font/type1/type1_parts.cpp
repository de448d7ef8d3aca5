/*
 * Splits a Type 1 program into its clear text and its decrypted private part, and holds the cipher
 * for both that part and the charstrings. SplitType1Program first joins the segments, then looks
 * for "eexec", turns what follows into binary and decrypts it. The order matters, as segment marks
 * within the data would spoil the search and the key sequence.
 */
#include "font/type1/type1_parts.h"

#include "core/base/bytes.h"
#include "core/bytes/byte_reader.h"
#include "core/bytes/hex.h"
#include "core/errors/error.h"

#include <charconv>

namespace DRV_FONT {

using namespace DOCDRV;

namespace {

constexpr std::string_view kWhiteSpace = " \t\r\n";
constexpr std::string_view kBeginning = "eexec";
constexpr std::string_view kEnd = "closefile";

uint16_t NextKey(uint16_t key, uint8_t cipher)
{
    // The next key depends on the encrypted byte, so both directions must pass that one. The sum
    // can reach 65790 and the product about 3.48 billion, which fits uint32_t but not int.
    return static_cast<uint16_t>((uint32_t{cipher} + key) * 52845U + 22719U);
}

// Each segment of a PFB file begins with a mark, its kind and its length.
Bytes JoinSegments(std::span<const uint8_t> program)
{
    constexpr uint8_t kMark = 0x80;
    constexpr uint8_t kEndOfFile = 3;
    Bytes joined;
    for (ByteReader in(program); !in.AtEnd();) {
        // Data without a mark counts as one segment up to the end, which covers PFA and embedded
        // programs.
        uint64_t length = in.Left();
        if (in.Peek() == kMark) {
            in.Skip(1);
            if (in.U8() == kEndOfFile) break;
            length = in.U32LE();
        }
        const auto segment = in.Take(length);
        joined.insert(joined.end(), segment.begin(), segment.end());
    }
    return joined;
}

// A notice may speak of "eexec" too.
size_t FindEexec(std::string_view text)
{
    const size_t first = text.find(kBeginning);
    for (size_t at = first; at != text.npos; at = text.find(kBeginning, at + 1)) {
        // If only white space stands before the word, this is npos, and before + 1 wraps to 0,
        // which gives an empty text.
        const size_t before = text.substr(0, at).find_last_not_of(kWhiteSpace);
        if (text.substr(0, before + 1).ends_with("currentfile")) return at;
    }
    if (first == text.npos) throw CDrvException(Error::ErrorReadingFont);
    return first;
}

// The format sees to it that binary data begins neither with white space nor with four hexadecimal digits.
Bytes ToBinary(std::string_view text)
{
    text.remove_prefix(std::min(text.find_first_not_of(kWhiteSpace), text.size()));
    // Text of nothing but hexadecimal digits gives npos, which also passes as at least 4.
    if (text.find_first_not_of("0123456789ABCDEFabcdef") >= 4) return HexToBin(BytesOf(text));
    return {text.begin(), text.end()};
}

} // namespace

void DecryptType1(std::span<uint8_t> data, uint16_t key)
{
    for (uint8_t& byte : data) {
        const uint8_t cipher = byte;
        byte ^= static_cast<uint8_t>(key >> 8);
        key = NextKey(key, cipher);
    }
}

void EncryptType1(std::span<uint8_t> data, uint16_t key)
{
    // With the key 55665 a first byte of 0 becomes 217, the key's high byte, and the next key is
    // 54849.
    for (uint8_t& byte : data) {
        byte ^= static_cast<uint8_t>(key >> 8);
        key = NextKey(key, byte);
    }
}

TType1Parts SplitType1Program(std::span<const uint8_t> program)
{
    const Bytes joined = JoinSegments(program);
    const std::string_view text = TextOf(joined);
    const size_t clearLength = FindEexec(text) + kBeginning.size();
    std::string_view clearText = text.substr(0, clearLength);
    if (const size_t header = clearText.find("%!"); header != text.npos) clearText.remove_prefix(header);

    TType1Parts parts{{clearText.begin(), clearText.end()}, ToBinary(text.substr(clearLength))};
    parts.ClearText.push_back('\n');
    DecryptType1(parts.Private, kEexecKey);
    // Whatever follows the encrypted part was decrypted along with it and is now noise, so it is
    // cut off behind the last "closefile".
    if (const size_t end = TextOf(parts.Private).rfind(kEnd); end != text.npos) {
        parts.Private.resize(end + kEnd.size());
        parts.Private.push_back('\n');
    }
    return parts;
}

std::optional<int32_t> ParsePostScriptInteger(std::string_view token)
{
    const char* const end = token.data() + token.size();
    int32_t value = 0;
    auto result = std::from_chars(token.data(), end, value);
    // "8#101" first gives 8, then 101 in base 8, which is 65. Overflow, an empty token or trailing
    // characters give nullopt.
    if (result.ptr != end && *result.ptr == '#' && value >= 2 && value <= 36)
        result = std::from_chars(result.ptr + 1, end, value, value);
    if (result.ec != std::errc() || result.ptr != end) return std::nullopt;
    return value;
}

} // namespace DRV_FONT
