#include "image/decoders/jpeg2000_claims.h"

#include "core/bytes/byte_reader.h"
#include "core/errors/work_limits.h"
#include "image/decoders/require.h"

#include <algorithm>
#include <cmath>
#include <string_view>

namespace DOCDRV {

namespace {

// The second bytes of markers (T.800, A.2).
constexpr uint8_t kCodingStyle = 0x52, kCodingStyleOfComponent = 0x53, kStartOfTile = 0x90, kStartOfData = 0x93;
// Behind any other one the library looks for the next of these, whatever length follows it.
constexpr std::string_view kMarkersWithLength =
    "\x50\x51\x52\x53\x55\x57\x58\x59\x5C\x5D\x5E\x5F\x60\x61\x63\x64\x74\x75\x77\x78\x90\x91";

// The most that any header asks for.
struct TClaims {
    double CodeBlocks = 0; // of one component of a tile, like the precincts
    double Precincts = 0;
    double Layers = 1;
    double BytesOfTile = 0;
};

// The COD and COC segments (T.800, A.6.1 and A.6.2).
void ReadCodingStyle(uint8_t marker, ByteReader in, const TJP2Grid& grid, TClaims& most)
{
    if (marker == kCodingStyleOfComponent) in.Skip(1);
    const bool hasPrecincts = in.U8() & 1;
    if (marker == kCodingStyle) {
        in.Skip(1); // the order of the packets
        most.Layers = std::max<double>(most.Layers, in.U16());
        in.Skip(1); // the transform of the colours
    }
    const int levels = in.U8();
    const int blockX = in.U8() + 2, blockY = in.U8() + 2; // all sizes are powers of two
    in.Skip(2);

    const auto parts = [&](int halvingsX, int halvingsY) {
        return std::ceil(std::ldexp(std::min(grid.TileWidth, grid.Width), -halvingsX)) *
               std::ceil(std::ldexp(std::min(grid.TileHeight, grid.Height), -halvingsY));
    };
    double codeBlocks = 0, precincts = 0;
    for (int halvings = levels; halvings >= 0; --halvings) {
        const uint8_t size = hasPrecincts ? in.U8() : 0xFF;
        const int precinctX = size & 15, precinctY = size >> 4;
        precincts += parts(halvings + precinctX, halvings + precinctY);
        // Each resolution but the lowest has three bands of half its size.
        const int half = halvings < levels;
        codeBlocks += (half ? 3 : 1) * parts(halvings + std::min(blockX + half, precinctX),
                                             halvings + std::min(blockY + half, precinctY));
    }
    most.CodeBlocks = std::max(most.CodeBlocks, codeBlocks);
    most.Precincts = std::max(most.Precincts, precincts);
}

// Goes through the main header and those of the tiles.
TClaims ReadClaims(const TJP2Grid& grid, std::span<const uint8_t> codeStream)
{
    TClaims most;
    uint64_t endOfTile = 0;
    for (ByteReader in(codeStream); !in.AtEnd();) {
        const uint64_t begin = in.Position();
        const bool isMarker = in.U8() == 0xFF;
        const uint8_t marker = in.U8();
        if (isMarker && marker == kStartOfData && endOfTile != 0)
            in.Seek(std::clamp(endOfTile, in.Position(), in.Size()));
        if (!isMarker || kMarkersWithLength.find(static_cast<char>(marker)) == kMarkersWithLength.npos) continue;

        ByteReader segment(in.Take(std::max<uint16_t>(in.U16(), 2) - 2U));
        if (marker == kCodingStyle || marker == kCodingStyleOfComponent) ReadCodingStyle(marker, segment, grid, most);
        if (marker == kStartOfTile) {
            segment.Skip(2); // its number
            const uint32_t length = segment.U32();
            endOfTile = length == 0 ? in.Size() : begin + length;
            most.BytesOfTile = std::max<double>(most.BytesOfTile, length);
        }
    }
    return most;
}

} // namespace

void RequireDataFor(const TJP2Grid& grid, std::span<const uint8_t> codeStream)
{
    const auto allow = [&](double count, const Limits::TAllowance& allowance) {
        Require(count <= static_cast<double>(allowance.For(codeStream.size())));
    };
    const double tiles = std::ceil(1.0 * grid.Width / grid.TileWidth) * std::ceil(1.0 * grid.Height / grid.TileHeight);
    allow(1.0 * grid.Width * grid.Height * grid.Components, Limits::kJPXSamples);
    allow(tiles, Limits::kJPXTiles);

    const TClaims most = ReadClaims(grid, codeStream);
    allow(tiles * grid.Components * most.CodeBlocks, Limits::kJPXCodeBlocks);
    allow(tiles * grid.Components * most.Precincts * most.Layers, Limits::kJPXPackets);
    allow(most.BytesOfTile, Limits::kJPXBytesOfTile);
}

} // namespace DOCDRV
