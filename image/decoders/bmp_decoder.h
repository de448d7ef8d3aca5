#pragma once

#include "image/decoders/decoder.h"

#include <cstdint>
#include <span>

namespace DOCDRV {

// Decodes Windows bitmaps, also those that only wrap a JPEG or PNG file. Pixels of more than 8 bits become RGB.
class CBMPDecoder : public IDecoder
{
public:
    // A bare DIB begins with the info header, where a BMP file has its file header first.
    enum class TForm { File, DIB };

    // The data may be the beginning of a larger file, unless it's to be decoded.
    CBMPDecoder(std::span<const uint8_t> data, TForm form, uint64_t fileSize)
        : m_data(data), m_form(form), m_fileSize(fileSize)
    {}

    TImageHeader ReadHeader() const override;
    TImageResolution ReadResolution() const override;
    TDecodedImage Decode() const override;

private:
    // From the info header on.
    std::span<const uint8_t> Bitmap() const;
    // Where the file header says that the pixels begin, 0 when they follow the colours. Throws for a file cut short.
    uint32_t ReadPixelOffset() const;

    std::span<const uint8_t> m_data;
    TForm m_form;
    uint64_t m_fileSize;
};

} // namespace DOCDRV
