#pragma once

#include "core/base/bytes.h"
#include "core/objects/encoded_data.h"
#include "image/decode_context.h"
#include "image/raster/raster_image.h"

#include <cstdint>
#include <memory>
#include <span>

namespace DOCDRV {

// Gives the rows of an image as its last filter defines them, one after the other from the top. It never fails: what
// the data lacks is filled with bits of 1.
class IScanlineDecoder
{
public:
    static constexpr uint8_t kFill = 0xFF;

    virtual ~IScanlineDecoder() = default;

    const TRasterLayout& Layout() const { return m_layout; }
    // Good until the next call.
    std::span<const uint8_t> ReadRow();
    // The last row was nothing but fill, and so will all further ones be.
    bool HasEnded() const { return m_hasEnded; }
    // The opacities that the data itself may hold, if it's JPEG 2000: of the same size, 8 bits each. Null otherwise,
    // and when they have been taken.
    virtual std::unique_ptr<IScanlineDecoder> TakeOpacity() { return nullptr; }

protected:
    explicit IScanlineDecoder(const TRasterLayout& layout);

    // The next row, in the buffer or elsewhere. Empty, or an exception, when there is none.
    virtual std::span<const uint8_t> DecodeRow(std::span<uint8_t> buffer) = 0;

private:
    TRasterLayout m_layout;
    Bytes m_buffer;
    bool m_hasEnded = false;
};

struct TScanlineRequest {
    // As the dictionary tells it. JPEG and JPEG 2000 data have their own.
    TRasterLayout Layout;
    // Such data is decoded at a half, a quarter or an eighth of its size if that's no smaller than this; JPEG data if
    // it's at least twice as large.
    uint32_t LeastWidth = UINT32_MAX;
    uint32_t LeastHeight = UINT32_MAX;
    bool IsIndexed = false;
    TDecodeContext Context;
};

// Throws unless an image of that layout has pixels, and so few each way that it can be read by rows.
void CheckImageSize(const TRasterLayout& layout);

// Throws for a huge image whose data, plain or compressed without loss, is far too short for it: what is missing would
// be filled in, so that a few bytes could claim gigabytes.
void CheckImageData(const TRasterLayout& layout, uint64_t dataSize);

// Undoes all filters of the data but one that can be read by rows. The decoder looks at the data as long as it lives.
// Throws Error::ThisImageFormatCurrentlyDisabled for an unknown filter, and other codes for damage.
std::unique_ptr<IScanlineDecoder> OpenScanlineDecoder(CEncodedData& data, const TScanlineRequest& request);

} // namespace DOCDRV
