/*
 * Decodes the pixels of a bitmap either with the arithmetic decoder or from T.6 data. In the first
 * case the known pixels around each new one form a number that picks its context, so pixels must
 * be decoded strictly in order and with the same contexts for the whole bitmap.
 * DecodeGenericBitmap picks a row decoder made for the template, with a quicker variant when no
 * pixel is moved or skipped. Both ways expect a white bitmap and leave white what follows the last
 * decodable row.
 */
#include "image/jbig2/generic_region.h"

#include "image/fax/fax_row_decoder.h"

#include <algorithm>

namespace DOCDRV {

namespace {

// The pixels that a context takes from one of the rows above: so many, the last so far to the right.
struct TStretch {
    int Count;
    // The columns taken are Reach - Count + 1 to Reach, so {7, 3} stands for x - 3 to x + 3.
    int Reach;
};

// A context is its pixels in reading order, with the adaptive ones in their nominal places (T.88, figures 3 to 6).
struct TShape {
    TStretch Far;  // two rows up
    TStretch Near; // one row up
    int Left;
    uint32_t TypicalRowContext; // figures 8 to 11
    size_t AdaptiveCount;
    std::array<TJB2Offset, 4> Nominal;

    constexpr int Bits() const { return Far.Count + Near.Count + Left; }
    // Gives the place in a context of a pixel one or two rows up. In template 0, (3, -1) is at bit
    // 4 + 3 - 3 = 4 and (-2, -2) at bit 4 + 7 + 2 + 2 = 15.
    constexpr int BitOf(TJB2Offset pixel) const
    {
        return pixel.Y == -1 ? Left + Near.Reach - pixel.X : Left + Near.Count + Far.Reach - pixel.X;
    }
};

constexpr TShape kShapes[] = {
    {{5, 2}, {7, 3}, 4, 0x9B25, 4, {{{3, -1}, {-3, -1}, {2, -2}, {-2, -2}}}},
    {{4, 2}, {6, 3}, 3, 0x0795, 1, {{{3, -1}}}},
    {{3, 1}, {5, 2}, 2, 0x00E5, 1, {{{2, -1}}}},
    {{0, 0}, {6, 2}, 4, 0x0195, 1, {{{2, -1}}}},
};

constexpr uint32_t LowBits(uint32_t value, int count)
{
    return value & ((1u << count) - 1);
}

// Shows three bytes of a row above: the one over the pixels that are decoded, and its neighbours.
class CRowWindow
{
public:
    CRowWindow(const CJB2Bitmap& bitmap, int32_t y)
    {
        // Above the top of the bitmap the row stays empty, and Advance supplies zeros. The byte
        // loaded here is the right neighbour at first; DecodeRow has to advance once more to bring
        // it to the middle.
        if (y >= 0) m_row = bitmap.Row(y);
        Advance();
    }
    void Advance()
    {
        m_bits = m_bits << 8 | (m_next < m_row.size() ? m_row[m_next] : 0);
        ++m_next;
    }
    // For a pixel of the byte in the middle.
    uint32_t Pixels(TStretch stretch, int pixel) const
    {
        // The middle byte is in bits 15 to 8. For its pixel 7 and a reach of 3, the rightmost
        // pixel wanted is at bit 5.
        return LowBits(m_bits >> (15 - pixel - stretch.Reach), stretch.Count);
    }
    // For all eight of them.
    bool IsWhite(TStretch stretch) const { return Pixels({stretch.Count + 7, stretch.Reach}, 7) == 0; }

private:
    std::span<const uint8_t> m_row;
    size_t m_next = 0;
    uint32_t m_bits = 0;
};

// A plain row has its adaptive pixels in their nominal places and skips none.
template <size_t Template, bool IsPlain>
void DecodeRow(CJB2Bitmap& bitmap, int32_t y, const TJB2GenericParams& params, CMQDecoder& sharedDecoder,
               TMQContext* contexts)
{
    constexpr TShape kShape = kShapes[Template];
    CMQDecoder decoder = sharedDecoder;
    CRowWindow far(bitmap, y - 2), near(bitmap, y - 1);
    const std::span<uint8_t> row = bitmap.Row(y);
    const int64_t width = bitmap.Width();
    uint32_t left = 0;
    for (size_t byte = 0; byte < row.size(); ++byte) {
        far.Advance();
        near.Advance();
        const auto x = static_cast<int64_t>(byte) * 8;
        const auto count = static_cast<int>(std::min<int64_t>(width - x, 8));
        // With only white around, the contexts of the whole byte are 0 as long as its own pixels
        // are white. The row is white already and the bits of left in use are 0, so neither needs
        // an update when the byte is skipped.
        if (IsPlain && LowBits(left, kShape.Left) == 0 && near.IsWhite(kShape.Near) && far.IsWhite(kShape.Far) &&
            decoder.SkipZeros(contexts[0], static_cast<uint32_t>(count)))
            continue;

        for (int i = 0; i < count; ++i) {
            uint32_t context = far.Pixels(kShape.Far, i) << (kShape.Near.Count + kShape.Left) |
                               near.Pixels(kShape.Near, i) << kShape.Left | LowBits(left, kShape.Left);
            left <<= 1;
            if constexpr (!IsPlain) {
                // A skipped pixel takes nothing from the decoder, but left has been shifted, so it
                // counts as white for the pixels after it.
                if (params.Skip && params.Skip->Pixel(x + i, y)) continue;
                for (size_t a = 0; a < kShape.AdaptiveCount; ++a) {
                    const TJB2Offset offset = params.Template.Adaptive[a];
                    if (offset == kShape.Nominal[a]) continue;
                    const int bit = kShape.BitOf(kShape.Nominal[a]);
                    context = (context & ~(1u << bit)) | bitmap.Pixel(x + i + offset.X, y + offset.Y) << bit;
                }
            }
            left |= decoder.Decode(contexts[context]);
            // An adaptive pixel may be the one just decoded.
            if constexpr (!IsPlain) row[byte] = static_cast<uint8_t>(left << (7 - i));
        }
        // The cast drops the pixels of earlier bytes. A last byte with 3 pixels is shifted by 5,
        // which leaves its padding 0.
        row[byte] = static_cast<uint8_t>(left << (8 - count));
    }
    // Without this the next row would start from the same place in the data again.
    sharedDecoder = decoder;
}

template <bool IsPlain>
constexpr std::array kRowDecoders = {DecodeRow<0, IsPlain>, DecodeRow<1, IsPlain>, DecodeRow<2, IsPlain>,
                                     DecodeRow<3, IsPlain>};

} // namespace

TJB2Offset TJB2Offset::Read(ByteReader& in)
{
    if (in.Left() < 2) FailJBIG2();
    // Braces are evaluated from left to right, so X is read first. The bytes are signed: 0xFD is
    // -3.
    return {static_cast<int8_t>(in.U8()), static_cast<int8_t>(in.U8())};
}

TJB2Template::TJB2Template(uint32_t number) : Number(number), Adaptive(kShapes[number].Nominal)
{}

void TJB2Template::ReadAdaptivePixels(ByteReader& in)
{
    for (size_t i = 0; i < kShapes[Number].AdaptiveCount; ++i) Adaptive[i] = TJB2Offset::Read(in);
}

TMQContexts TJB2Template::NewContexts(CJB2Work& work) const
{
    // Template 0 has 5 + 7 + 4 = 16 bits and so 65536 contexts; templates 2 and 3 have 1024.
    const size_t count = size_t{1} << kShapes[Number].Bits();
    work.SpendStep(count / 8);
    return TMQContexts(count);
}

void DecodeGenericBitmap(CJB2Bitmap& bitmap, const TJB2GenericParams& params, CMQDecoder& decoder,
                         TMQContexts& contexts, const CJB2Work& work)
{
    const TShape& shape = kShapes[params.Template.Number];
    const bool isPlain = !params.Skip && params.Template.Adaptive == shape.Nominal;
    const auto decodeRow = (isPlain ? kRowDecoders<true> : kRowDecoders<false>)[params.Template.Number];
    bool isTypical = false;
    for (int32_t y = 0; y < bitmap.Height(); ++y) {
        work.CheckStop();
        // A decoded 1 switches the state, which then holds until the next 1. A typical row repeats
        // the one above, and a typical first row stays white.
        if (params.HasTypicalRows && decoder.Decode(contexts[shape.TypicalRowContext])) isTypical = !isTypical;
        if (!isTypical)
            decodeRow(bitmap, y, params, decoder, contexts.data());
        else if (y > 0)
            std::ranges::copy(bitmap.Row(y - 1), bitmap.Row(y).begin());
        // The row in which the data runs out is dropped, whether decoded or copied, and those
        // above it are kept.
        if (decoder.HasRunDry()) {
            std::ranges::fill(bitmap.Row(y), 0);
            return;
        }
    }
}

TJB2MMREnd DecodeMMRBitmap(CJB2Bitmap& bitmap, std::span<const uint8_t> data, CJB2Work& work)
{
    constexpr uint32_t kEndOfBlock = 0x001001;
    constexpr int kEndOfBlockBits = 24;

    CFaxBits bits(data);
    // The row decoder throws on a width of 0.
    if (bitmap.Width() > 0) {
        work.SpendStep(static_cast<uint64_t>(bitmap.Width()) * sizeof(int32_t));
        CCCITTFaxSlDecoder rows(bitmap.Width());
        for (int32_t y = 0; y < bitmap.Height(); ++y) {
            work.CheckStop();
            if (rows.Decode2DRow(bits) == CCCITTFaxSlDecoder::TRow::Undecodable) break;
            rows.InvertBlackRuns(bitmap.Row(y));
        }
    }
    // These are two end-of-line codes of 12 bits, 000000000001 each. They may be absent; where
    // present, they must be skipped before BytesRead is taken, since the caller goes on from
    // there.
    const bool hasEndOfBlock = bits.LookBits(kEndOfBlockBits) == kEndOfBlock;
    if (hasEndOfBlock) bits.SkipBits(kEndOfBlockBits);
    return {bits.BytesRead(), hasEndOfBlock};
}

} // namespace DOCDRV
