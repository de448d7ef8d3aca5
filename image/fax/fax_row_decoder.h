#pragma once

#include "image/fax/fax_bits.h"

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

namespace DOCDRV {

// Decodes the rows of ITU-T T.4 and T.6 into the places at which their colour changes. What stands between the rows
// is left to the caller, since fax data and JBIG2 differ in it.
class CCCITTFaxSlDecoder
{
public:
    // Keeps the sums of positions and runs far from overflowing.
    static constexpr int32_t kMaxColumns = 1 << 24;

    enum class TRow { Sound, Damaged, Undecodable };

    // The row before the first is white. Throws unless there are 1 to kMaxColumns columns.
    explicit CCCITTFaxSlDecoder(int64_t columns);

    TRow Decode1DRow(CFaxBits& bits);
    TRow Decode2DRow(CFaxBits& bits);

    // Turns round the bits of the black pixels in a row that is at least as wide.
    void InvertBlackRuns(std::span<uint8_t> row) const;

private:
    void EndRow(size_t changes);

    int32_t m_columns;
    // Each is 0, then the changes in rising order, from white to black first, and then the count of columns thrice.
    std::vector<int32_t> m_codingLine;
    std::vector<int32_t> m_referenceLine;
};

} // namespace DOCDRV
