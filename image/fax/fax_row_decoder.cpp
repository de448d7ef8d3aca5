#include "image/fax/fax_row_decoder.h"

#include "core/errors/error.h"
#include "image/fax/fax_codes.h"

#include <algorithm>

namespace DOCDRV {

using namespace Fax;

namespace {

constexpr TRunTable kRuns[] = {MakeRunTable(kWhiteCodes), MakeRunTable(kBlackCodes)};
constexpr auto kModes = MakeModeTable();

// A sound row has no more changes than one at each pixel and one at its end. Runs of no pixels can make more.
constexpr size_t MostChanges(int32_t columns)
{
    return static_cast<size_t>(columns) + 1;
}
// The 0 before them, one that the horizontal mode makes beyond, and those that end the line.
constexpr size_t kFurtherElements = 5;

// The run that follows so many changes. One that is longer than any row is cut.
inline int32_t ReadRun(CFaxBits& bits, size_t changes)
{
    const TRunTable& table = kRuns[changes % 2];
    for (int32_t run = 0;;) {
        const TRunCode code = table[bits.LookBits(kRunBits)];
        bits.SkipBits(code.Length);
        run = std::min(run + code.Run, CCCITTFaxSlDecoder::kMaxColumns + 1);
        if (code.Run <= kLongestTerminatingRun) return run;
    }
}

} // namespace

CCCITTFaxSlDecoder::CCCITTFaxSlDecoder(int64_t columns) : m_columns(static_cast<int32_t>(columns))
{
    if (columns < 1 || columns > kMaxColumns) throw CDrvException(Error::ErrorReadingImage);
    m_codingLine.resize(MostChanges(m_columns) + kFurtherElements);
    m_referenceLine.resize(m_codingLine.size());
    EndRow(0);
}

CCCITTFaxSlDecoder::TRow CCCITTFaxSlDecoder::Decode1DRow(CFaxBits& bits)
{
    size_t changes = 0;
    int32_t a0 = 0;
    while (a0 < m_columns && changes < MostChanges(m_columns)) {
        a0 += ReadRun(bits, changes);
        m_codingLine[++changes] = std::min(a0, m_columns);
    }
    EndRow(changes);
    return a0 == m_columns ? TRow::Sound : TRow::Damaged;
}

// The names a0, a1 and b1 are those of T.4, 4.2.1.3.1.
CCCITTFaxSlDecoder::TRow CCCITTFaxSlDecoder::Decode2DRow(CFaxBits& bits)
{
    m_referenceLine.swap(m_codingLine);
    const int32_t columns = m_columns;
    int32_t* const line = m_codingLine.data();
    const int32_t* b1 = &m_referenceLine[1];
    size_t changes = 0;
    int32_t a0 = 0;
    while (line[changes] < columns && changes < MostChanges(columns)) {
        const TModeCode code = kModes[bits.LookBits(kModeBits)];
        bits.SkipBits(code.Length);
        if (code.Mode == TMode::Vertical) {
            const int32_t a1 = std::min(*b1 + code.Offset, columns);
            if (code.Offset < 0 && a1 <= a0 && (changes != 0 || a1 != 0)) continue;
            line[++changes] = a0 = a1;
            b1 += code.Offset < 0 ? -1 : 1;
        } else if (code.Mode == TMode::Horizontal) {
            const int32_t first = ReadRun(bits, changes);
            const int32_t second = ReadRun(bits, changes + 1);
            if (first == 0 && second == 0) continue;
            line[++changes] = std::min(a0 + first, columns);
            line[++changes] = a0 = std::min(a0 + first + second, columns);
        } else if (code.Mode == TMode::Pass) {
            if (*b1 >= columns) continue;
            a0 = b1[1];
            b1 += 2;
            continue;
        } else {
            EndRow(0);
            return TRow::Undecodable;
        }
        while (*b1 <= a0 && *b1 < columns) b1 += 2;
    }
    EndRow(changes);
    return line[changes] == columns ? TRow::Sound : TRow::Damaged;
}

void CCCITTFaxSlDecoder::EndRow(size_t changes)
{
    std::fill_n(&m_codingLine[changes + 1], 3, m_columns);
}

void CCCITTFaxSlDecoder::InvertBlackRuns(std::span<uint8_t> row) const
{
    const int32_t columns = m_columns;
    for (const int32_t* run = &m_codingLine[1]; run[0] < columns; run += 2) {
        const auto begin = static_cast<size_t>(run[0]), end = static_cast<size_t>(run[1]);
        // Everything from the beginning on is turned round, and everything from the end on back again.
        row[begin / 8] ^= 0xFF >> begin % 8;
        for (size_t i = begin / 8 + 1; i < (end + 7) / 8; ++i) row[i] ^= 0xFF;
        if (end % 8 != 0 || begin == end) row[end / 8] ^= 0xFF >> end % 8;
    }
}

} // namespace DOCDRV
