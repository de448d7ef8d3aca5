/*
 * Parses and writes the DICTs of a CFF program, where each key stands behind its operands. Parsing
 * decodes the numbers just to find where they end and files their raw bytes under the key, so the
 * data must outlive the DICT. Numbers decodes them again on request, while CopyTo passes the bytes
 * on unchanged. The two Append functions encode new entries in the number forms that the reading
 * side understands.
 */
#include "font/cff/cff_dict.h"

#include "core/bytes/big_endian.h"
#include "core/bytes/byte_reader.h"
#include "core/errors/error.h"
#include "font/cff/cff_index.h"
#include "font/glyphs/charstring_numbers.h"

#include <array>
#include <charconv>
#include <string>
#include <string_view>

namespace DRV_FONT {

using namespace DOCDRV;

namespace {

constexpr uint8_t kKeyEscape = 12;
constexpr uint8_t kShortInteger = 28;
constexpr uint8_t kInt32 = 29;
constexpr uint8_t kReal = 30;
constexpr uint16_t kFirstEscapedKey = 256;
constexpr size_t kMostOperands = 97;

bool BeginsNumber(uint8_t byte)
{
    return BeginsShortNumber(byte) || byte == kShortInteger || byte == kInt32 || byte == kReal;
}

// A real number is its decimal text, half a byte for each character.
double ReadReal(ByteReader& in)
{
    // Entry 13 adds nothing to the text. The bytes 5C 04 FF give 5, E-, 0 and 4, so the text is
    // 5E-04 and the value 0.0005.
    constexpr const char* kCharacters[] = {"0", "1", "2", "3", "4", "5", "6", "7", "8", "9", ".", "E", "E-", "", "-"};
    constexpr int kEnd = 15;
    std::string text;
    while (!in.Truncated()) {
        const uint8_t byte = in.U8();
        if (byte >> 4 == kEnd) break;
        text += kCharacters[byte >> 4];
        if ((byte & 15) == kEnd) break;
        text += kCharacters[byte & 15];
    }
    // Stays 0 when the text isn't a number or its value is out of range.
    double value = 0;
    std::from_chars(text.data(), text.data() + text.size(), value);
    return value;
}

double ReadNumber(ByteReader& in)
{
    switch (const uint8_t first = in.U8()) {
    case kShortInteger: return in.I16();
    case kInt32: return in.I32();
    case kReal: return ReadReal(in);
    default: return ReadShortNumber(first, in);
    }
}

void AppendKey(Bytes& out, TCFFKey key)
{
    // FontMatrix is 263, so it goes out as 12 and then 7, its low byte.
    if (static_cast<uint16_t>(key) >= kFirstEscapedKey) out.push_back(kKeyEscape);
    out.push_back(static_cast<uint8_t>(key));
}

} // namespace

CCFFDict::CCFFDict(std::span<const uint8_t> data)
{
    ByteReader in(data);
    while (!in.AtEnd()) {
        const uint64_t start = in.Position();
        for (size_t count = 0; !in.AtEnd() && BeginsNumber(*in.Peek()); ++count) {
            // The count starts anew behind each key, so a 98th number in a row throws.
            if (count == kMostOperands) throw CDrvException(Error::StackOverflow);
            ReadNumber(in);
        }
        const auto operands = in.Window(start, in.Position() - start);
        // Numbers at the very end, with no key behind them, are dropped.
        if (in.AtEnd()) break;
        // When a key comes twice, the operands of the later entry replace the earlier ones.
        uint16_t key = in.U8();
        if (key == kKeyEscape) key = kFirstEscapedKey + in.U8();
        // Subsetters leave operators behind whose operands they dropped.
        if (!operands.empty()) m_operands[static_cast<TCFFKey>(key)] = operands;
    }
    if (in.Truncated()) throw CDrvException(Error::ErrorReadingFont);
}

// Decodes all operands, so the result can be longer than the count asked for. A missing key is
// treated like one without operands.
std::vector<double> CCFFDict::Numbers(TCFFKey key, size_t count) const
{
    std::vector<double> numbers;
    if (const auto found = m_operands.find(key); found != m_operands.end()) {
        for (ByteReader in(found->second); !in.AtEnd();) numbers.push_back(ReadNumber(in));
    }
    if (numbers.size() < count) throw CDrvException(Error::StackUnderflow);
    return numbers;
}

void CCFFDict::CopyTo(Bytes& out, TCFFKey key) const
{
    const auto found = m_operands.find(key);
    if (found == m_operands.end()) return;
    out.insert(out.end(), found->second.begin(), found->second.end());
    AppendKey(out, key);
}

void AppendDictEntry(Bytes& out, TCFFKey key, std::initializer_list<size_t> operands)
{
    for (const size_t value : operands) {
        // 2000 fits 16 bits and becomes 1C 07 D0, while 40000 needs the long form 1D 00 00 9C 40.
        const bool isLong = value > INT16_MAX;
        if (!isLong && AppendShortNumber(out, static_cast<int32_t>(value))) continue;
        out.push_back(isLong ? kInt32 : kShortInteger);
        AppendBigEndian(out, value, isLong ? 4 : 2);
    }
    AppendKey(out, key);
}

void AppendDictMatrix(Bytes& out, TCFFKey key, const CMatrix& matrix)
{
    constexpr std::string_view kCharacters = "0123456789.";
    constexpr uint8_t kNegativeExponent = 12, kMinus = 14, kEnd = 15;
    for (const double value : {matrix.a, matrix.b, matrix.c, matrix.d, matrix.e, matrix.f}) {
        std::array<char, 32> text;
        // Gives the shortest text that reads back as the same double, so the matrix loses no
        // precision.
        const auto end = std::to_chars(text.data(), text.data() + text.size(), value).ptr;
        out.push_back(kReal);
        std::vector<uint8_t> halves;
        for (const char* c = text.data(); c != end; ++c) {
            if (*c == 'e') {
                halves.push_back(kNegativeExponent);
                ++c; // the values of a matrix have no others
            } else {
                halves.push_back(*c == '-' ? kMinus : static_cast<uint8_t>(kCharacters.find(*c)));
            }
        }
        // Adds one end mark to an odd number of halves and two to an even one, so the text is
        // always ended. 0.0005 is written 5e-04, which makes four halves and the bytes 5C 04 FF.
        halves.resize(halves.size() + 2 - halves.size() % 2, kEnd);
        for (size_t i = 0; i < halves.size(); i += 2)
            out.push_back(static_cast<uint8_t>(halves[i] << 4 | halves[i + 1]));
    }
    AppendKey(out, key);
}

} // namespace DRV_FONT
