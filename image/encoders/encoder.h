#pragma once

#include "image/raster/pixel_rows.h"

#include <cstdint>
#include <span>

namespace DOCDRV {

class CStream;

// Numbered as the interface passes them.
enum class TImageFileFormat : int32_t { JPEG = 1, PNG = 2, BMP = 4, JPEG2000 = 5 };

inline constexpr uint32_t kMaxJPEGSide = 65500; // pixels

struct TEncodeOptions {
    int32_t Quality = 70; // of JPEG, in percent; above 100 in tenths of a percent
    // The smallest data: code tables made for the image in JPEG, the irreversible transform in JPEG 2000.
    bool IsSmallest = false;
    uint32_t ResolutionX = 72; // in pixels per inch
    uint32_t ResolutionY = 72;
    std::span<const uint8_t> Profile; // ICC, for PNG and JPEG
};

// Each appends a whole file to the stream, and throws before it has written anything when its format can't hold such
// pixels or so many.
//
//                 1 bit   gray   RGB   with alpha   gray with alpha   CMYK
//     BMP           x      x      x        x
//     JPEG                 x      x                                    x
//     JPEG 2000     x      x      x                                    x
//     PNG           x      x      x        x               x
void EncodeBMP(const TPixelRows& rows, const TEncodeOptions& options, CStream& out);
void EncodeJPEG(const TPixelRows& rows, const TEncodeOptions& options, CStream& out);
void EncodeJPEG2000(const TPixelRows& rows, const TEncodeOptions& options, CStream& out); // a bare code stream
void EncodePNG(const TPixelRows& rows, const TEncodeOptions& options, CStream& out);

void EncodeImage(TImageFileFormat format, const TPixelRows& rows, const TEncodeOptions& options, CStream& out);

} // namespace DOCDRV
