#pragma once

#include "image/decoders/decoder.h"

#include <cstdint>
#include <span>

namespace DOCDRV {

// Decodes PNG files with the depth that they have, but no more than 8 bits. Only an alpha channel makes them
// transparent, a tRNS chunk doesn't.
class CPNGDecoder : public IDecoder
{
public:
    explicit CPNGDecoder(std::span<const uint8_t> data) : m_data(data) {}

    TImageHeader ReadHeader() const override;
    TImageResolution ReadResolution() const override;
    TDecodedImage Decode() const override;

private:
    std::span<const uint8_t> m_data;
};

} // namespace DOCDRV
