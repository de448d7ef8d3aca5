/*
 * Splits the bytes of a composite glyph into its component records. Each record starts with flags,
 * which tell how wide the arguments are, which transform follows and whether another record comes.
 * The fields must therefore be read strictly in order, with nothing skipped.
 */
#include "font/truetype/glyph_components.h"

#include "core/bytes/byte_reader.h"

namespace DRV_FONT {

using DOCDRV::ByteReader;

namespace {

enum TComponentFlag : uint16_t {
    ArgumentsAreWords = 0x1,
    ArgumentsAreOffset = 0x2,
    RoundOffset = 0x4,
    HasScale = 0x8,
    MoreComponents = 0x20,
    HasTwoScales = 0x40,
    HasMatrix = 0x80,
    HasInstructions = 0x100,
    ScaledOffset = 0x800,
};

// Offsets are signed and point numbers are not: the byte 0xFE is -2 as an offset and 254 as a
// point.
int32_t ReadArgument(ByteReader& in, uint16_t flags)
{
    if (flags & ArgumentsAreOffset) return flags & ArgumentsAreWords ? in.I16() : static_cast<int8_t>(in.U8());
    return flags & ArgumentsAreWords ? in.U16() : in.U8();
}

TGlyphMatrix ReadTransform(ByteReader& in, uint16_t flags)
{
    // For example, 0x4000 is 1.0 in 2.14 and becomes 0x10000.
    const auto next = [&] { return in.I16() * 4; }; // from 2.14 to 16.16
    if (flags & HasScale) {
        const int32_t scale = next();
        return {scale, 0, 0, scale};
    }
    if (flags & HasTwoScales) return {next(), 0, 0, next()};
    // Braces evaluate from left to right, which the order of the reads depends on.
    if (flags & HasMatrix) return {next(), next(), next(), next()};
    return {};
}

} // namespace

std::optional<std::vector<TGlyphComponent>> ReadComponents(std::span<const uint8_t> glyph)
{
    std::vector<TGlyphComponent> components;
    ByteReader in(glyph);
    if (in.I16() != -1 || !in.Seek(kGlyphHeaderSize)) return components;
    // The first record is always read. Past the end the flags read as 0, which ends the loop.
    for (uint16_t flags = MoreComponents; flags & MoreComponents;) {
        flags = in.U16();
        TGlyphComponent& component = components.emplace_back();
        component.GlyphPosition = static_cast<size_t>(in.Position());
        component.Glyph = in.U16();
        for (int32_t& argument : component.Arguments) argument = ReadArgument(in, flags);
        component.HasOffset = flags & ArgumentsAreOffset;
        component.ScalesOffset = flags & ScaledOffset;
        component.RoundsOffset = flags & RoundOffset;
        component.Transform = ReadTransform(in, flags);
        component.HasInstructions = flags & HasInstructions;
        component.End = static_cast<size_t>(in.Position());
    }
    if (in.Truncated()) return std::nullopt;
    return components;
}

} // namespace DRV_FONT
