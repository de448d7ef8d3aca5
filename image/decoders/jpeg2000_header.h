#pragma once

#include <cstdint>
#include <span>

namespace DOCDRV {

// What must be known of a JP2 file, a JPEG 2000 code stream or a PGX file before it is decoded.
struct TJP2Header {
    enum class TContainer { JP2, CodeStream, PGX };
    enum class TFamily { Gray, RGB, YCbCr, Unnamed };

    TContainer Container = TContainer::CodeStream;
    TFamily Family = TFamily::Gray;
    uint32_t Width = 0;
    uint32_t Height = 0;
    uint32_t Components = 1; // after a palette is applied, like the precision
    uint32_t Precision = 8;  // of the first one
    bool HasPalette = false;

    // A PGX file holds its samples as they are.
    std::span<const uint8_t> Samples;
    bool IsSigned = false;
    bool IsBigEndian = true;
};

// Throws when the data is none of the three, or claims more than it can hold.
TJP2Header ReadJP2Header(std::span<const uint8_t> data);

} // namespace DOCDRV
