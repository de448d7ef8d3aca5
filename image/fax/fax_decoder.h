#pragma once

#include "core/objects/filter_chain.h"
#include "image/fax/fax_bits.h"
#include "image/fax/fax_row_decoder.h"

#include <cstddef>
#include <cstdint>
#include <span>

namespace DOCDRV {

// Undoes CCITTFaxDecode row by row.
class CFaxImageDecoder
{
public:
    // The parameters of the filter; without any, the rows are as wide as the image.
    static TCCITTParams ParamsOf(const TFilterNode& filter);

    // The width is that of the image. Throws when the coded rows don't fit into rows of so many bytes.
    CFaxImageDecoder(std::span<const uint8_t> data, const TCCITTParams& params, uint32_t width, size_t rowBytes);

    // Writes the next row as the filter defines it: white is 1 unless /BlackIs1 says otherwise. What the data lacks,
    // to the right of its columns and after its last decodable row, is 1.
    void ReadRow(std::span<uint8_t> row);

    bool HasEnded() const { return m_hasEnded; }
    size_t BytesRead() const { return m_bits.BytesRead(); }

private:
    void FinishRow(bool isDamaged);
    bool SkipEndOfLine();
    bool FindEndOfLine();
    void ReadTag();
    void SkipEndOfBlock();

    TCCITTParams m_params;
    int64_t m_columns;
    CFaxBits m_bits;
    CCCITTFaxSlDecoder m_rows;
    int64_t m_rowsRead = 0;
    bool m_isTwoDimensional;
    bool m_hasEndOfLines = false;
    bool m_hasEnded = false;
};

} // namespace DOCDRV
