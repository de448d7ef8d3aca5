/*
 * Brings the samples of each pixel into an order that an encoder accepts. The constructor picks
 * the format and notes where each sample stands in the source; Row then passes the source row on
 * or rearranges it in a single buffer. The source rows are held by reference and must outlive the
 * object.
 */
#include "image/encoders/ordered_rows.h"

#include <algorithm>
#include <string_view>

namespace DOCDRV {

namespace {

// A letter for each sample of a pixel.
std::string_view SamplesOf(TPixelFormat format)
{
    switch (format) {
    case TPixelFormat::Bilevel: return "1";
    case TPixelFormat::Gray: return "L";
    case TPixelFormat::RGB: return "RGB";
    case TPixelFormat::BGR: return "BGR";
    case TPixelFormat::RGBA: return "RGBA";
    case TPixelFormat::BGRA: return "BGRA";
    case TPixelFormat::ARGB: return "ARGB";
    case TPixelFormat::ABGR: return "ABGR";
    case TPixelFormat::GrayAlpha: return "LA";
    case TPixelFormat::CMYK: return "CMYK";
    }
    // Matches no accepted format, so the constructor throws.
    return {};
}

} // namespace

COrderedRows::COrderedRows(const TPixelRows& rows, std::initializer_list<TPixelFormat> accepted) : m_rows(rows)
{
    const std::string_view source = SamplesOf(rows.Format);
    const auto found = std::ranges::find_if(
        accepted, [&](TPixelFormat format) { return std::ranges::is_permutation(SamplesOf(format), source); });
    if (found == accepted.end()) throw CDrvException(Error::PixelFormatNotEncodable);
    m_format = *found;
    m_layout = {rows.Width, rows.Height, m_format == TPixelFormat::Bilevel ? 1u : 8u,
                static_cast<uint32_t>(source.size())};
    m_layout.Check(Error::PixelFormatNotEncodable);
    // For ARGB rows and an RGBA file this gives 1, 2, 3, 0.
    std::ranges::transform(SamplesOf(m_format), m_places.begin(), [&](char sample) { return source.find(sample); });
    m_row.resize(static_cast<size_t>(m_layout.RowBytes()));
}

std::span<const uint8_t> COrderedRows::Row(uint32_t y)
{
    const uint8_t* const in = m_rows.Row(y);
    // Needs no copy. Bilevel rows always end here, as their letter matches no other format; below,
    // each sample is a whole byte.
    if (m_format == m_rows.Format) return {in, m_row.size()};
    const size_t components = m_layout.Components;
    for (size_t c = 0; c < components; ++c) {
        const size_t place = m_places[c];
        for (size_t pixel = 0; pixel < m_row.size(); pixel += components) m_row[pixel + c] = in[pixel + place];
    }
    return m_row;
}

} // namespace DOCDRV
