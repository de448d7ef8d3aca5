#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <string_view>

// The codes of ITU-T T.4, and tables that find a code by the next bits of the data.
namespace DOCDRV::Fax {

inline constexpr uint32_t kEndOfLine = 1;
inline constexpr int kEndOfLineBits = 12;
inline constexpr int32_t kLongestTerminatingRun = 63;

// Table 2: the runs of 0 to 63 pixels. Then table 3a: the make-up codes for 64, 128 and so on up to 1728.
inline constexpr std::string_view kWhiteCodes =
    "00110101 000111 0111 1000 1011 1100 1110 1111 10011 10100 00111 01000 001000 000011 110100 110101 101010 "
    "101011 0100111 0001100 0001000 0010111 0000011 0000100 0101000 0101011 0010011 0100100 0011000 00000010 "
    "00000011 00011010 00011011 00010010 00010011 00010100 00010101 00010110 00010111 00101000 00101001 00101010 "
    "00101011 00101100 00101101 00000100 00000101 00001010 00001011 01010010 01010011 01010100 01010101 00100100 "
    "00100101 01011000 01011001 01011010 01011011 01001010 01001011 00110010 00110011 00110100 11011 10010 010111 "
    "0110111 00110110 00110111 01100100 01100101 01101000 01100111 011001100 011001101 011010010 011010011 "
    "011010100 011010101 011010110 011010111 011011000 011011001 011011010 011011011 010011000 010011001 010011010 "
    "011000 010011011 ";
inline constexpr std::string_view kBlackCodes =
    "0000110111 010 11 10 011 0011 0010 00011 000101 000100 0000100 0000101 0000111 00000100 00000111 000011000 "
    "0000010111 0000011000 0000001000 00001100111 00001101000 00001101100 00000110111 00000101000 00000010111 "
    "00000011000 000011001010 000011001011 000011001100 000011001101 000001101000 000001101001 000001101010 "
    "000001101011 000011010010 000011010011 000011010100 000011010101 000011010110 000011010111 000001101100 "
    "000001101101 000011011010 000011011011 000001010100 000001010101 000001010110 000001010111 000001100100 "
    "000001100101 000001010010 000001010011 000000100100 000000110111 000000111000 000000100111 000000101000 "
    "000001011000 000001011001 000000101011 000000101100 000001011010 000001100110 000001100111 0000001111 "
    "000011001000 000011001001 000001011011 000000110011 000000110100 000000110101 0000001101100 0000001101101 "
    "0000001001010 0000001001011 0000001001100 0000001001101 0000001110010 0000001110011 0000001110100 "
    "0000001110101 0000001110110 0000001110111 0000001010010 0000001010011 0000001010100 0000001010101 "
    "0000001011010 0000001011011 0000001100100 0000001100101 ";
// Table 3b goes on for both colours, up to 2560.
inline constexpr std::string_view kSharedCodes =
    "00000001000 00000001100 00000001101 000000010010 000000010011 000000010100 000000010101 000000010110 "
    "000000010111 000000011100 000000011101 000000011110 000000011111 ";

struct TRunCode {
    uint16_t Run : 12;
    uint16_t Length : 4;
};

// Enters a code under all indexes that begin with it.
template <int Bits, class Entry>
constexpr void Enter(std::array<Entry, size_t{1} << Bits>& table, std::string_view code, Entry entry)
{
    size_t first = 0;
    for (const char bit : code) first = first << 1 | (bit == '1');
    const size_t rest = Bits - code.size();
    entry.Length = code.size();
    for (size_t i = first << rest; i < (first + 1) << rest; ++i) table[i] = entry;
}

inline constexpr int kRunBits = 13;
using TRunTable = std::array<TRunCode, 1 << kRunBits>;

constexpr TRunTable MakeRunTable(std::string_view ownCodes)
{
    TRunTable table{};
    uint16_t run = 0;
    for (std::string_view codes : {ownCodes, kSharedCodes}) {
        for (; !codes.empty(); run += run > kLongestTerminatingRun ? 64 : 1) {
            const std::string_view code = codes.substr(0, codes.find(' '));
            Enter<kRunBits>(table, code, TRunCode{.Run = run});
            codes.remove_prefix(code.size() + 1);
        }
    }
    // Damaged data: where a run should be, the end of the line is a long one, and a bit that begins no code a pixel.
    Enter<kRunBits>(table, "000000000001", TRunCode{.Run = 4094});
    for (TRunCode& entry : table) {
        if (entry.Length == 0) entry = {.Run = 1, .Length = 1};
    }
    return table;
}

enum class TMode : uint8_t { None, Pass, Horizontal, Vertical };

struct TModeCode {
    TMode Mode = TMode::None;
    int8_t Offset = 0; // of a1 from b1, in the vertical mode
    uint8_t Length = 0;
};

inline constexpr int kModeBits = 7;

// Table 4.
constexpr auto MakeModeTable()
{
    std::array<TModeCode, 1 << kModeBits> table{};
    Enter<kModeBits>(table, "0001", TModeCode{TMode::Pass});
    Enter<kModeBits>(table, "001", TModeCode{TMode::Horizontal});
    int8_t offset = -3;
    for (const char* code : {"0000010", "000010", "010", "1", "011", "000011", "0000011"})
        Enter<kModeBits>(table, code, TModeCode{TMode::Vertical, offset++});
    return table;
}

} // namespace DOCDRV::Fax
