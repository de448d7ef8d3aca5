/*
 * Reads the numbers of symbol dictionaries and text regions, coded arithmetically or with Huffman
 * codes. The arithmetic reader has adaptive contexts for each field and for symbol IDs; the
 * Huffman reader has a table for a field once ChooseTable has given it one, which must be before
 * its first ReadInList. Both give no value for out-of-band. Decoder and Bits hold the place in the
 * data, and callers that decode bitmaps from the same bytes use them directly.
 */
#include "image/jbig2/values.h"

#include <algorithm>
#include <bit>
#include <utility>

namespace DOCDRV {

namespace {

// The least of some numbers, and how many bits tell which one it is.
struct TRange {
    uint32_t Low;
    int Bits;
};

// T.88, table A.1: each 1 of the prefix leads to the next range.
constexpr TRange kIntegerRanges[] = {{0, 2}, {4, 4}, {20, 6}, {84, 8}, {340, 12}, {4436, 32}};

// Table 29: the run codes below 32 are lengths. The first after them repeats the last length, the others give zeros.
constexpr int64_t kRepeatLength = 32;
// With the extra bits, code 32 repeats a length 3 to 6 times, 33 gives 3 to 10 zeros and 34 gives
// 11 to 138.
constexpr TRange kLengthRuns[] = {{3, 2}, {3, 3}, {11, 7}};

} // namespace

int JB2CodeLength(uint64_t count)
{
    return count > 1 ? static_cast<int>(std::bit_width(count - 1)) : 0;
}

CJB2ArithmeticValues::CJB2ArithmeticValues(const CMQDecoder& decoder, size_t symbolCount, CJB2Work& work)
    : Decoder(decoder), m_work(work), m_symbolContexts(size_t{1} << JB2CodeLength(symbolCount))
{}

std::optional<int64_t> CJB2ArithmeticValues::ReadInList(TJB2Field field)
{
    auto& contexts = m_contexts[static_cast<size_t>(field)];
    uint32_t history = 1;
    const auto readBit = [&] {
        const uint32_t bit = Decoder.Decode(contexts[history]);
        // A leading 1 and the bits so far, of which the last 8 are kept once there are more, so
        // the index stays below 512.
        history = history < 256 ? history << 1 | bit : ((history << 1 | bit) & 511) | 256;
        return bit;
    };

    const bool isNegative = readBit();
    size_t range = 0;
    while (range + 1 < std::size(kIntegerRanges) && readBit()) ++range;
    int64_t value = 0;
    for (int i = 0; i < kIntegerRanges[range].Bits; ++i) value = value << 1 | readBit();
    // A sign of 0, prefix 10 and bits 0110 give 4 + 6 = 10. A negative 0 is free to mean
    // out-of-band.
    value += kIntegerRanges[range].Low;
    if (isNegative && value == 0) return std::nullopt;
    return isNegative ? -value : value;
}

uint64_t CJB2ArithmeticValues::ReadSymbolID()
{
    // Bits 1, 0, 1 among 8 contexts lead from 1 to 3, 6 and 13, which is ID 5. A single symbol has
    // ID 0 and takes no bits.
    size_t history = 1;
    while (history < m_symbolContexts.size()) history = history << 1 | Decoder.Decode(m_symbolContexts[history]);
    return history - m_symbolContexts.size();
}

void CJB2ArithmeticValues::ReadRefinement(CJB2Refiner& refiner, CJB2Bitmap& bitmap, const CJB2Bitmap& reference,
                                          int64_t dx, int64_t dy)
{
    refiner.Decode(bitmap, reference, dx, dy, Decoder, m_work);
}

CJB2HuffmanValues::CJB2HuffmanValues(std::span<const uint8_t> data, std::span<const CJB2CodeTable* const> customTables,
                                     size_t symbolCount, CJB2Work& work)
    : Bits(data), m_work(work), m_customTables(customTables), m_symbolCount(symbolCount)
{}

void CJB2HuffmanValues::ChooseTable(TJB2Field field, std::initializer_list<int> standardTables, uint32_t choice)
{
    const auto index = static_cast<size_t>(field);
    if (choice < standardTables.size()) {
        // m_tables points into this very object, which therefore must stay where it was built.
        m_tables[index] = &m_standardTables[index].emplace(CJB2CodeTable::Standard(standardTables.begin()[choice]));
        return;
    }
    if (m_customTables.empty()) FailJBIG2();
    m_tables[index] = m_customTables.front();
    m_customTables = m_customTables.subspan(1);
}

void CJB2HuffmanValues::ReadSymbolTable()
{
    std::vector<CJB2CodeTable::TLine> lines;
    const auto addLine = [&](int64_t length) {
        lines.push_back({static_cast<int64_t>(lines.size()), static_cast<uint8_t>(length)});
    };
    for (size_t i = 0; i < kRepeatLength + std::size(kLengthRuns); ++i) addLine(Bits.ReadBits(4));
    const CJB2CodeTable runCodes(std::exchange(lines, {}));

    m_work.SpendStep(m_symbolCount * sizeof(CJB2CodeTable::TLine));
    while (lines.size() < m_symbolCount) {
        const auto code = runCodes.Decode(Bits);
        if (!code || IsExhausted() || (code == kRepeatLength && lines.empty())) FailJBIG2();
        if (*code < kRepeatLength) {
            addLine(*code);
            continue;
        }
        const TRange run = kLengthRuns[*code - kRepeatLength];
        const uint8_t length = code == kRepeatLength ? lines.back().PrefixLength : 0;
        // A run that goes beyond the last symbol is cut: with 10 symbols, 8 lengths and a run of
        // 7, two are added.
        const size_t end = std::min<size_t>(lines.size() + run.Low + Bits.ReadBits(run.Bits), m_symbolCount);
        while (lines.size() < end) addLine(length);
    }
    m_symbolTable.emplace(std::move(lines));
    // The instances begin at a whole byte.
    Bits.SkipBytes(0);
}

std::optional<int64_t> CJB2HuffmanValues::ReadInList(TJB2Field field)
{
    return m_tables[static_cast<size_t>(field)]->Decode(Bits);
}

uint64_t CJB2HuffmanValues::ReadSymbolID()
{
    if (!m_symbolTable) return Bits.ReadBits(std::max(JB2CodeLength(m_symbolCount), 1));
    // No code becomes an ID one past the last, which the caller's bounds check turns down.
    return static_cast<uint64_t>(m_symbolTable->Decode(Bits).value_or(m_symbolCount));
}

// Refinements are always coded arithmetically, here each in bytes of its own (6.4.11).
void CJB2HuffmanValues::ReadRefinement(CJB2Refiner& refiner, CJB2Bitmap& bitmap, const CJB2Bitmap& reference,
                                       int64_t dx, int64_t dy)
{
    const int64_t size = Read(TJB2Field::RefinedSize);
    if (size < 0) FailJBIG2();
    CMQDecoder decoder(Bits.Rest(), false);
    refiner.Decode(bitmap, reference, dx, dy, decoder, m_work);
    // The stated size moves Bits on, however much the decoder, which has a view of its own, has
    // read.
    Bits.SkipBytes(static_cast<uint64_t>(size));
}

} // namespace DOCDRV
