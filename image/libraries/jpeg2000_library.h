#pragma once

#include "core/base/bytes.h"
#include "image/decode_context.h"

#include <cstdint>
#include <memory>
#include <openjpeg.h>
#include <span>

namespace DOCDRV {

// Owners of the objects of OpenJPEG.
template <auto Destroy>
struct TOpjDeleter {
    void operator()(auto* object) const { Destroy(object); }
};
using TOpjImage = std::unique_ptr<opj_image_t, TOpjDeleter<opj_image_destroy>>;
using TOpjCodec = std::unique_ptr<opj_codec_t, TOpjDeleter<opj_destroy_codec>>;
using TOpjStream = std::unique_ptr<opj_stream_t, TOpjDeleter<opj_stream_destroy>>;

// A stream that reads from memory, which outlives it. It ends when the work is aborted: that is the only way to stop
// the library, which reads a tile only when it has decoded the one before.
TOpjStream OpenOpjInput(std::span<const uint8_t> data, const TDecodeContext& context);
// A stream that appends to memory. It can't go back, which a bare code stream doesn't ask for.
TOpjStream OpenOpjOutput(Bytes& out);

// An image of planes that all have its size, with samples of 0.
TOpjImage CreateOpjImage(uint32_t width, uint32_t height, uint32_t components, uint32_t precision);

} // namespace DOCDRV
