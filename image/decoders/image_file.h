#pragma once

#include "image/decoders/decoder.h"

#include <cstdint>
#include <memory>
#include <span>

namespace DOCDRV {

enum class TImageFileKind { Unknown, BMP, GIF, JPEG, JPEG2000, PGX, PNG, PSD, DIB, PNM };

// By the first eight bytes.
TImageFileKind DetectImageFormat(std::span<const uint8_t> file);

// Throws for a file that is no image, and for GIF, PSD and PNM.
std::unique_ptr<IDecoder> CreateImageDecoder(std::span<const uint8_t> file);

} // namespace DOCDRV
