#pragma once

#include "image/decode_context.h"
#include "image/decoders/decoder.h"

#include <cstdint>
#include <memory>
#include <span>

namespace DOCDRV {

class CJPEGDecompressor;

// Decodes JPEG data row by row, as gray, RGB or CMYK. CMYK comes as it is stored.
//
//     CJPEGReader reader(data);
//     const TRasterLayout layout = reader.Start();
//     for (uint32_t y = 0; y < layout.Height; ++y) reader.ReadRow(row);
class CJPEGReader
{
public:
    struct TOptions {
        uint32_t Reduction = 1; // 1, 2, 4 or 8: so many times fewer pixels in each direction
        TDecodeContext Context; // a progressive file is read whole before its first row
    };

    // Reads the header. Throws when it's damaged, the image is too large, or has other than 1, 3 or 4 components.
    explicit CJPEGReader(std::span<const uint8_t> data);
    ~CJPEGReader();

    // At full size.
    TRasterLayout Layout() const;
    // Empty when there is none, or when parts of it are missing.
    Bytes Profile() const;

    // Answers the layout of the rows that follow.
    TRasterLayout Start(const TOptions& options);
    TRasterLayout Start() { return Start({}); }
    // Throws on damage that decoding can't go on from. Data that only ends early gives all rows.
    void ReadRow(std::span<uint8_t> row);
    // The data has ended, and has nothing for the rows from the last one on.
    bool HasRunDry() const;
    // Once all is read or copied: the data ended before that.
    bool IsCut() const;

    // Instead of decoding: the same pixels as a sequential JPEG file without comments, profile and other extras.
    Bytes CopyLossless();

private:
    std::unique_ptr<CJPEGDecompressor> m_jpeg;
    size_t m_size;
};

class CJPGDecoder : public IDecoder
{
public:
    // Programs store CMYK with 0 for full ink, whether the file says so or not.
    enum class TInks { Inverted, AsStored };

    explicit CJPGDecoder(std::span<const uint8_t> data, TInks inks = TInks::Inverted) : m_data(data), m_inks(inks) {}

    TImageHeader ReadHeader() const override;
    TImageResolution ReadResolution() const override;
    TDecodedImage Decode() const override;

private:
    std::span<const uint8_t> m_data;
    TInks m_inks;
};

} // namespace DOCDRV
