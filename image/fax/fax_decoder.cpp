#include "image/fax/fax_decoder.h"

#include "core/errors/error.h"
#include "image/fax/fax_codes.h"

#include <algorithm>

namespace DOCDRV {

using namespace Fax;

TCCITTParams CFaxImageDecoder::ParamsOf(const TFilterNode& filter)
{
    const auto* const params = std::get_if<TCCITTParams>(&filter.Params);
    return params ? *params : TCCITTParams{.Columns = 0};
}

CFaxImageDecoder::CFaxImageDecoder(std::span<const uint8_t> data, const TCCITTParams& params, uint32_t width,
                                   size_t rowBytes)
    : m_params(params),
      m_columns(params.Columns != 0 ? int64_t{params.Columns} : int64_t{width}),
      m_bits(data),
      m_rows(m_columns),
      m_isTwoDimensional(params.K < 0)
{
    if (static_cast<size_t>(m_columns + 7) / 8 > rowBytes) throw CDrvException(Error::ErrorReadingImage);
    m_hasEndOfLines = SkipEndOfLine() || params.EndOfLine;
    ReadTag();
    m_hasEnded = m_bits.AtEnd();
}

void CFaxImageDecoder::ReadRow(std::span<uint8_t> row)
{
    using TRow = CCCITTFaxSlDecoder::TRow;
    std::ranges::fill(row, 0xFF);
    if (m_hasEnded) return;
    const TRow result = m_isTwoDimensional ? m_rows.Decode2DRow(m_bits) : m_rows.Decode1DRow(m_bits);
    if (result == TRow::Undecodable) {
        m_hasEnded = true;
        return;
    }

    const auto columns = static_cast<size_t>(m_columns);
    if (m_params.BlackIs1) std::fill_n(row.begin(), columns / 8, 0);
    // The bits that pad the last byte are black.
    if (columns % 8 != 0) row[columns / 8] = (m_params.BlackIs1 ? 0 : 0xFF) ^ (0xFF >> columns % 8);
    m_rows.InvertBlackRuns(row);

    FinishRow(result == TRow::Damaged);
    if (++m_rowsRead == m_params.Rows || m_bits.AtEnd()) m_hasEnded = true;
}

void CFaxImageDecoder::FinishRow(bool isDamaged)
{
    // Where rows have an end-of-line code, it's the code that ends on a byte: it may begin in the row's last one.
    bool isAfterEndOfLine = m_hasEndOfLines && SkipEndOfLine();
    if (!isAfterEndOfLine) {
        if (m_params.EncodedByteAlign) m_bits.AlignToByte();
        isAfterEndOfLine = SkipEndOfLine();
    }
    if (!isAfterEndOfLine && isDamaged && m_params.EndOfLine) isAfterEndOfLine = FindEndOfLine();
    ReadTag();
    if (isAfterEndOfLine && m_params.EndOfBlock) SkipEndOfBlock();
}

// Skips the zeros that fill a line up, and the code if it follows them.
bool CFaxImageDecoder::SkipEndOfLine()
{
    while (!m_bits.AtEnd() && m_bits.LookBits(kEndOfLineBits) == 0) m_bits.SkipBits(1);
    if (m_bits.LookBits(kEndOfLineBits) != kEndOfLine) return false;
    m_bits.SkipBits(kEndOfLineBits);
    return true;
}

bool CFaxImageDecoder::FindEndOfLine()
{
    for (; !m_bits.AtEnd(); m_bits.SkipBits(1)) {
        if (SkipEndOfLine()) return true;
    }
    return false;
}

// In mixed data, a bit before each row tells how it's coded.
void CFaxImageDecoder::ReadTag()
{
    if (m_params.K <= 0) return;
    m_isTwoDimensional = m_bits.LookBits(1) == 0;
    m_bits.SkipBits(1);
}

// A second end-of-line code ends the data. T.6 has no more of them, T.4 six in all.
void CFaxImageDecoder::SkipEndOfBlock()
{
    for (int left = m_params.K < 0 ? 1 : 5; left > 0 && SkipEndOfLine(); --left) {
        ReadTag();
        m_hasEnded = true;
    }
}

} // namespace DOCDRV
