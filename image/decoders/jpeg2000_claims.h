#pragma once

#include <cstdint>
#include <span>

// What isn't in a JPEG 2000 code stream is gray, so a hundred bytes can describe an image that takes gigabytes and
// hours to decode. The library sets all of it up before it looks for data. Real images bring data in proportion to what
// they claim, unless they are blank or cut short: for these, there's a generous amount that needs none.
namespace DOCDRV {

// As the SIZ segment tells it. None of them is 0.
struct TJP2Grid {
    uint32_t Width, Height;
    uint32_t TileWidth, TileHeight;
    uint32_t Components;
};

// Throws when a code stream is too short for its samples, its tiles and their lengths, its code blocks or packets.
void RequireDataFor(const TJP2Grid& grid, std::span<const uint8_t> codeStream);

} // namespace DOCDRV
