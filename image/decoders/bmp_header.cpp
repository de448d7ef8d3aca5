/*
 * Reads the info header of a bitmap in its five accepted sizes, and the colour table behind it.
 * ReadBitmapInfo expects the reader at the size field and leaves it behind the header and its
 * masks, where ReadColorTable must take over. That one in turn stops at the pixels when they
 * follow directly. Running out of header data isn't tested at each field but once, after the last.
 */
#include "image/decoders/bmp_header.h"

#include "image/decoders/require.h"

#include <algorithm>
#include <cstdlib>

namespace DOCDRV {

namespace {

enum : uint32_t { kCoreHeader = 12, kInfoHeader = 40, kV3Header = 56, kV4Header = 108, kV5Header = 124 };

constexpr std::array<uint32_t, 256> kSystemPalette{
#include "image/decoders/bmp_system_palette.inc"
};

uint32_t Magnitude(int32_t value)
{
    // The detour through 64 bits is for the lowest value, whose magnitude doesn't fit an int32_t:
    // -2147483648 becomes 2147483648.
    return static_cast<uint32_t>(std::abs(int64_t{value}));
}

void ReadDepth(ByteReader& in, TBitmapInfo& info)
{
    Require(in.U16LE() == 1); // planes
    info.BitsPerPixel = in.U16LE();
}

void ReadCoreHeader(ByteReader& in, TBitmapInfo& info)
{
    info.IsCore = true;
    info.Width = in.U16LE();
    info.Height = in.U16LE();
    ReadDepth(in, info);
    Require(info.BitsPerPixel <= 24);
}

void ReadInfoHeader(ByteReader& in, TBitmapInfo& info)
{
    info.Width = Magnitude(in.I32LE());
    const int32_t height = in.I32LE();
    info.Height = Magnitude(height);
    // The sign of the height gives the order of the rows. A height of -100 means 100 rows with the
    // top one first.
    info.IsBottomUp = height > 0;
    ReadDepth(in, info);
    info.Compression = static_cast<TBitmapCompression>(in.U32LE());
    in.Skip(4); // the size of the pixels
    info.PixelsPerMeterX = in.I32LE();
    info.PixelsPerMeterY = in.I32LE();
    info.ColorCount = in.U32LE();
    in.Skip(4); // how many of the colours are important
}

// Empty when it isn't embedded, or lies outside the data.
std::span<const uint8_t> FindProfile(ByteReader in)
{
    // Both fields count from the beginning of the info header, and so does the offset of the
    // profile.
    constexpr uint64_t kColorSpaceField = 56, kProfileField = 112;
    constexpr uint32_t kEmbedded = 0x4D424544; // "MBED"
    in.Seek(kColorSpaceField);
    if (in.U32LE() != kEmbedded) return {};
    in.Seek(kProfileField);
    const uint32_t offset = in.U32LE(), size = in.U32LE();
    const auto profile = in.Window(offset, size);
    // A window shorter than the size asked for means that the profile runs past the data. It's
    // left out rather than cut.
    return profile.size() == size ? profile : std::span<const uint8_t>();
}

TPalette ReadColors(ByteReader& in, uint32_t count, uint32_t entrySize)
{
    TPalette palette;
    for (uint32_t i = 0; i < count; ++i) {
        const auto entry = in.Take(entrySize);
        if (entry.size() < entrySize) throw CDrvException(Error::ErrorReadingFile);
        // The file stores blue, green and red, and a fourth byte that is ignored in the larger
        // entries. The bytes 00 80 FF 00 become FF 80 00.
        palette.Colors.insert(palette.Colors.end(), {entry[2], entry[1], entry[0]});
    }
    return palette;
}

TPalette ReadSystemColors(ByteReader& in, uint32_t count)
{
    TPalette palette;
    for (uint32_t i = 0; i < count; ++i) {
        const uint16_t index = in.U16LE();
        // An index beyond the system palette gives white.
        const uint32_t color = index < kSystemPalette.size() ? kSystemPalette[index] : 0xFFFFFF;
        for (const int shift : {16, 8, 0}) palette.Colors.push_back(static_cast<uint8_t>(color >> shift));
    }
    return palette;
}

} // namespace

TRasterLayout TBitmapInfo::Layout() const
{
    switch (BitsPerPixel) {
    case 1:
    case 2:
    case 4:
    case 8: return {Width, Height, BitsPerPixel, 1};
    case 16:
    case 24:
    // This describes the bytes as stored, not the colours. A pixel of 16 bits counts as two
    // components of 8, which gives the right row size although neither byte is a colour.
    case 32: return {Width, Height, 8, BitsPerPixel / 8};
    default: throw CDrvException(Error::ErrorReadingImage);
    }
}

TBitmapInfo ReadBitmapInfo(ByteReader& in)
{
    TBitmapInfo info;
    const uint32_t size = in.U32LE();
    // The size is all that tells the kinds of header apart, so any other, such as 64, is refused.
    Require(size == kCoreHeader || size == kInfoHeader || size == kV3Header || size == kV4Header || size == kV5Header);
    if (size == kCoreHeader)
        ReadCoreHeader(in, info);
    else
        ReadInfoHeader(in, info);
    // A depth of 0 is accepted only where an embedded file has its own.
    Require(info.BitsPerPixel <= 32 && (info.BitsPerPixel > 0 || info.Compression >= TBitmapCompression::JPEG));
    // A count of 0 stands for a full table, so 4 bits give 16 colours.
    if (info.ColorCount == 0 && (info.BitsPerPixel == 1 || info.BitsPerPixel == 4 || info.BitsPerPixel == 8))
        info.ColorCount = 1u << info.BitsPerPixel;

    // ReadInfoHeader stops at byte 40, which is where the masks begin in every header that can
    // have them, whether they follow it or are part of it.
    if (info.Compression == TBitmapCompression::BitFields) {
        // Three masks follow the plain header; larger ones hold all four.
        for (uint32_t& mask : std::span(info.Masks).first(size == kInfoHeader ? 3 : 4)) mask = in.U32LE();
    } else if (size == kV5Header) {
        info.Profile = FindProfile(in);
    }
    Require(!in.Truncated());
    // Skips the fields that weren't read, but never goes back. A plain header with masks has been
    // read to byte 52 and stays there, while one of 124 bytes is left at its end.
    in.Seek(std::max<uint64_t>(in.Position(), size));
    return info;
}

TPalette ReadColorTable(ByteReader& in, const TBitmapInfo& info)
{
    if (info.BitsPerPixel > 8) return {};
    const uint32_t entrySize = info.IsCore ? 3 : 4;
    // An 8-bit bitmap that claims 300 colours gets 256. The other 44 are skipped after the table,
    // so that the reader still arrives at the pixels.
    const uint32_t count = std::min(info.ColorCount, 1u << info.BitsPerPixel);

    // Only the room that plain pixels leave tells whether there is a table, and whether it holds colours or indexes.
    if (info.Compression == TBitmapCompression::None) {
        // With 16 colours, 32 spare bytes are indexes of two bytes each and 64 or more hold
        // entries of four bytes. Anything else above 0 is an error, and no spare bytes at all mean
        // no table. Compressed pixels have no size known beforehand, so their table is taken to
        // hold colours.
        const uint64_t pixelSize = info.Stride() * info.Height;
        if (in.Left() <= pixelSize) return {};
        const uint64_t spare = in.Left() - pixelSize;
        if (spare == 2 * count) return ReadSystemColors(in, count);
        Require(spare >= count * entrySize);
    }
    TPalette palette = ReadColors(in, count, entrySize);
    // The product needs 64 bits, as the count is any 32-bit number that the file gives.
    in.Skip(uint64_t{info.ColorCount - count} * entrySize);
    return palette;
}

} // namespace DOCDRV
