#pragma once

#include "image/decode_context.h"
#include "image/decoders/decoder.h"

#include <cstdint>
#include <span>

namespace DOCDRV {

// Decodes JP2 files, bare JPEG 2000 code streams and PGX files into 8 bits for each component: gray, RGB, or up to 32
// components of a colour space that the data doesn't name.
class CJP2Decoder : public IDecoder
{
public:
    enum class TUse {
        File,
        Stream,        // of a PDF image: takes more than four components, and data that ends early
        IndexedStream, // the same where the image has a palette of its own: samples are indexes, and come as they are
    };

    explicit CJP2Decoder(std::span<const uint8_t> data, TUse use = TUse::File) : m_data(data), m_use(use) {}

    TImageHeader ReadHeader() const override;
    TImageResolution ReadResolution() const override { return {}; }
    TDecodedImage Decode() const override { return Decode(0, {}); }
    // With the size halved so often, if the data allows that; it's much faster. Throws when it's aborted.
    TDecodedImage Decode(uint32_t halvings, const TDecodeContext& context) const;

private:
    std::span<const uint8_t> m_data;
    TUse m_use;
};

} // namespace DOCDRV
