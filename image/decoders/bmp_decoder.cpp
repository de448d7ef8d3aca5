/*
 * Decodes a bitmap by reading its info header and then either handing the rest to the JPEG or PNG
 * decoder or reading colours and pixels itself. In Decode a single reader runs through
 * ReadBitmapInfo and ReadColorTable, and each leaves it where the next part begins, so their order
 * is fixed. The form decides only whether a file header comes before all this.
 */
#include "image/decoders/bmp_decoder.h"

#include "core/bytes/byte_reader.h"
#include "image/decoders/bmp_header.h"
#include "image/decoders/bmp_pixels.h"
#include "image/decoders/jpeg_decoder.h"
#include "image/decoders/png_decoder.h"
#include "image/raster/density.h"
#include "image/raster/pixel_conversion.h"

#include <utility>

namespace DOCDRV {

namespace {

constexpr uint64_t kFileHeaderSize = 14;

} // namespace

std::span<const uint8_t> CBMPDecoder::Bitmap() const
{
    return ByteReader(m_data).Window(m_form == TForm::File ? kFileHeaderSize : 0, m_data.size());
}

uint32_t CBMPDecoder::ReadPixelOffset() const
{
    if (m_form == TForm::DIB) return 0;
    ByteReader in(m_data);
    in.Skip(2); // "BM"
    const uint32_t fileSize = in.U32LE();
    in.Skip(4);
    const uint32_t offset = in.U32LE();
    // The size in the header is compared with that of the whole file, because the data may be just
    // its beginning. Together with the next check this keeps the offset within the file.
    if (m_fileSize < fileSize) throw CDrvException(Error::BufferTooShort);
    if (in.Truncated() || fileSize < offset) throw CDrvException(Error::ErrorReadingImage);
    return offset;
}

TImageHeader CBMPDecoder::ReadHeader() const
{
    ByteReader in(Bitmap());
    const TBitmapInfo info = ReadBitmapInfo(in);
    return {info.Width, info.Height, info.BitsPerPixel};
}

TImageResolution CBMPDecoder::ReadResolution() const
{
    // Called only for its checks: a file cut short throws here, while ReadHeader still tells its
    // dimensions.
    ReadPixelOffset();
    ByteReader in(Bitmap());
    const TBitmapInfo info = ReadBitmapInfo(in);
    return {ToPerInch(info.PixelsPerMeterX), ToPerInch(info.PixelsPerMeterY)};
}

TDecodedImage CBMPDecoder::Decode() const
{
    ByteReader in(Bitmap());
    const TBitmapInfo info = ReadBitmapInfo(in);
    // This comes before the layout is asked for, which would throw for the 0 bits per pixel that
    // such a bitmap may have.
    if (info.Compression == TBitmapCompression::JPEG) return CJPGDecoder(in.Rest()).Decode();
    if (info.Compression == TBitmapCompression::PNG) return CPNGDecoder(in.Rest()).Decode();

    const uint32_t offset = ReadPixelOffset();
    // Layout throws for depths such as 3 or 12 bits, which ReadBitmapInfo lets through.
    info.Layout().Check();
    TPalette palette = ReadColorTable(in, info);
    // The offset counts from the file header, hence from m_data and not from Bitmap(). When it's
    // 0, the pixels begin where the colour table ended.
    TDecodedImage image = ReadBitmapPixels(offset != 0 ? m_data.subspan(offset) : in.Rest(), info);
    image.Profile.assign(info.Profile.begin(), info.Profile.end());
    if (!KeepAlpha) {
        // Only a mask for alpha gives the fourth component a meaning. A sample of 255 with an
        // alpha of 128 then becomes 128 * 256 >> 8 = 128, as if over black. Without the mask the
        // sample stays as it is.
        image.FlattenAlpha(info.Masks[3] != 0
                               ? [](uint32_t sample, uint32_t alpha) { return alpha * (sample + 1) >> 8; }
                               : [](uint32_t sample, uint32_t) { return sample; });
    }

    // The palette has to be examined before it's moved away. One that is just black and white is
    // dropped, and Inverted records that white came first.
    const TBilevelPalette bilevel = info.BitsPerPixel == 1 ? AsBilevel(palette) : TBilevelPalette::No;
    if (bilevel == TBilevelPalette::No) image.Raster.Palette = std::move(palette);
    image.Raster.Inverted = bilevel == TBilevelPalette::WhiteFirst;
    return image;
}

} // namespace DOCDRV
