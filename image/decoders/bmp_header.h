#pragma once

#include "core/bytes/byte_reader.h"
#include "image/raster/raster_image.h"

#include <array>
#include <cstdint>
#include <span>

namespace DOCDRV {

enum class TBitmapCompression : uint32_t { None, RLE8, RLE4, BitFields, JPEG, PNG };

// The info header of a Windows bitmap, in any of its five sizes.
struct TBitmapInfo {
    bool IsCore = false; // the oldest one, whose colours have three bytes
    uint32_t Width = 0;
    uint32_t Height = 0;
    bool IsBottomUp = true;
    uint32_t BitsPerPixel = 0;
    TBitmapCompression Compression = TBitmapCompression::None;
    int32_t PixelsPerMeterX = 0;
    int32_t PixelsPerMeterY = 0;
    uint32_t ColorCount = 0;
    std::array<uint32_t, 4> Masks{}; // of red, green, blue and alpha, with bit fields
    std::span<const uint8_t> Profile;

    // Of the pixels as they are stored without compression. Throws for a depth that bitmaps don't have.
    TRasterLayout Layout() const;
    // From one of those rows to the next.
    uint64_t Stride() const { return (Layout().RowBytes() + 3) / 4 * 4; }
};

// Each leaves the reader, which begins at the header, behind what it has read.
TBitmapInfo ReadBitmapInfo(ByteReader& in);
TPalette ReadColorTable(ByteReader& in, const TBitmapInfo& info);

} // namespace DOCDRV
