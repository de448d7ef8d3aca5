/*
 * Reads what a decoder must know before it touches the samples: size, depth, components and colour
 * family. ReadJP2Header picks the reader by the first bytes. Boxed files go through FindBox to
 * their code stream, which is read like a bare one, and then let their palette and colour boxes
 * override what it said. PGX has a text header, read number by number. Bad or missing values
 * throw, and code streams must also pass RequireDataFor.
 */
#include "image/decoders/jpeg2000_header.h"

#include "core/base/bytes.h"
#include "core/bytes/byte_reader.h"
#include "core/errors/error.h"
#include "image/decoders/jpeg2000_claims.h"
#include "image/decoders/require.h"

#include <algorithm>
#include <optional>
#include <string_view>

namespace DOCDRV {

namespace {

using namespace std::string_view_literals;
using TData = std::span<const uint8_t>;
using TFamily = TJP2Header::TFamily;

constexpr auto kCodeStreamSignature = "\xFF\x4F\xFF\x51"sv;
constexpr uint32_t kMaxComponents = 32;

bool BeginsWith(TData data, std::string_view text)
{
    return data.size() >= text.size() && std::ranges::equal(data.first(text.size()), BytesOf(text));
}

// The highest bit tells whether samples have a sign.
uint32_t PrecisionOf(uint8_t depth)
{
    // The stored depth is one less than the real one: 0x07 and 0x87 both mean 8 bits.
    return (depth & 0x7Fu) + 1;
}

// The SIZ segment (T.800, A.5.1).
void ReadSizes(TData codeStream, TJP2Header& header)
{
    Require(BeginsWith(codeStream, kCodeStreamSignature));
    ByteReader in(codeStream);
    in.Skip(kCodeStreamSignature.size() + 4); // and the length and the capabilities
    const uint32_t right = in.U32(), bottom = in.U32(), left = in.U32(), top = in.U32();
    const uint32_t tileWidth = in.U32(), tileHeight = in.U32();
    in.Skip(8); // where the tiles begin
    header.Components = in.U16();
    header.Precision = PrecisionOf(in.U8());
    // Tested after the whole segment is read, so one check covers all fields. It also keeps the
    // subtractions below from wrapping and the tile sizes from dividing by 0.
    Require(!in.Truncated() && right > left && bottom > top && tileWidth > 0 && tileHeight > 0);
    if (header.Components > kMaxComponents) throw CDrvException(Error::UnsupportedColorDepth);
    header.Width = right - left;
    header.Height = bottom - top;
    // Has to happen here, ahead of the library, which sets up everything the header claims before
    // it looks for data.
    RequireDataFor({header.Width, header.Height, tileWidth, tileHeight, header.Components}, codeStream);
}

// The content of the first box of a type (T.800, I.4).
std::optional<TData> FindBox(TData boxes, std::string_view type)
{
    ByteReader in(boxes);
    while (in.Left() >= 8) {
        const uint64_t begin = in.Position();
        uint64_t length = in.U32();
        const bool isWanted = BeginsWith(in.Take(4), type);
        // A length of 1 announces a 64-bit length behind the type, which makes the head 16 bytes
        // long instead of 8.
        if (length == 1) length = in.U64();
        const uint64_t head = in.Position() - begin;
        // The length of the code stream is often wrong, and nothing that follows it matters.
        if (length == 0 || (isWanted && type == "jp2c")) length = head + in.Left();
        // A box can't be shorter than its own head. Going on would make the subtraction below
        // wrap.
        if (length < head) break;
        const TData content = in.Take(length - head);
        if (isWanted) return content;
    }
    return std::nullopt;
}

TFamily FamilyOfComponents(uint32_t count)
{
    // Four components could be more than one thing, so no family is named; one or two are gray.
    return count == 4 ? TFamily::Unnamed : count >= 3 ? TFamily::RGB : TFamily::Gray;
}

// The colour specification box (T.800, I.5.3.3).
TFamily ReadFamily(TData box)
{
    constexpr uint8_t kByNumber = 1;
    ByteReader in(box);
    const uint8_t method = in.U8();
    in.Skip(2);
    if (method == kByNumber) {
        switch (in.U32()) {
        case 16: return TFamily::RGB;
        case 17: return TFamily::Gray;
        case 18: return TFamily::YCbCr;
        default: return TFamily::Unnamed;
        }
    }
    // An ICC profile names its colour space 16 bytes from its start, in four letters.
    in.Skip(16); // to the colour space of the profile
    if (BeginsWith(in.Rest(), "RGB ")) return TFamily::RGB;
    if (BeginsWith(in.Rest(), "GRAY")) return TFamily::Gray;
    return BeginsWith(in.Rest(), "YCbr") ? TFamily::YCbCr : TFamily::Unnamed;
}

TJP2Header ReadCodeStream(TData data)
{
    TJP2Header header;
    ReadSizes(data, header);
    header.Family = FamilyOfComponents(header.Components);
    return header;
}

TJP2Header ReadBoxes(TData data)
{
    // Without a code stream box, the empty data fails the signature test in ReadSizes.
    TJP2Header header = ReadCodeStream(FindBox(data, "jp2c").value_or(TData()));
    header.Container = TJP2Header::TContainer::JP2;
    const TData boxes = FindBox(data, "jp2h").value_or(TData());
    if (const auto palette = FindBox(boxes, "pclr")) {
        ByteReader in(*palette);
        in.Skip(2); // the number of entries
        header.HasPalette = true;
        // The code stream holds indexes, so the palette tells the components and precision of the
        // colours they stand for.
        header.Components = in.U8();
        header.Precision = PrecisionOf(in.U8());
    }
    const auto colors = FindBox(boxes, "colr");
    header.Family = colors ? ReadFamily(*colors) : FamilyOfComponents(header.Components);
    return header;
}

void SkipSpacesAndComments(ByteReader& in)
{
    // A comment runs from # to the end of its line. The line feed ends it and is then skipped as a
    // space.
    for (bool isComment = false; const auto byte = in.Peek(); in.Skip(1)) {
        isComment = *byte == '#' || (isComment && *byte != '\n');
        if (!isComment && *byte > ' ') return;
    }
}

uint32_t ReadNumber(ByteReader& in)
{
    SkipSpacesAndComments(in);
    uint64_t value = 0;
    // At the end of the data, Peek has no value and both comparisons can't hold, so the loop
    // stops.
    while (in.Peek() >= '0' && in.Peek() <= '9') {
        value = 10 * value + (in.U8() - '0');
        // Tested after each digit, so that a long row of digits can't overflow the value.
        Require(value <= INT32_MAX);
    }
    // Refuses a missing number as well as 0.
    Require(value > 0);
    return static_cast<uint32_t>(value);
}

// "PG ML +8 640 480": the order of bytes, the sign, the precision and the size.
TJP2Header ReadPGX(TData data)
{
    TJP2Header header{.Container = TJP2Header::TContainer::PGX};
    ByteReader in(data);
    in.Skip(2);
    SkipSpacesAndComments(in);
    const TData order = in.Take(2);
    header.IsBigEndian = BeginsWith(order, "ML");
    Require(header.IsBigEndian || BeginsWith(order, "LM"));
    SkipSpacesAndComments(in);
    header.IsSigned = in.Peek() == '-';
    if (header.IsSigned || in.Peek() == '+') in.Skip(1);
    header.Precision = ReadNumber(in);
    header.Width = ReadNumber(in);
    header.Height = ReadNumber(in);
    // Skips exactly one byte, since the samples are binary and the first of them may look like a
    // space.
    in.Skip(1);
    header.Samples = in.Rest();
    // ReadPGXPlane shifts by 32 less the precision, and ReadNumber has already ruled out 0.
    Require(header.Precision < 32);
    return header;
}

} // namespace

TJP2Header ReadJP2Header(std::span<const uint8_t> data)
{
    // Tested with its length and type, as the box that opens a JP2 file is always 12 bytes long.
    if (BeginsWith(data, "\0\0\0\x0CjP"sv)) return ReadBoxes(data);
    if (BeginsWith(data, kCodeStreamSignature)) return ReadCodeStream(data);
    if (BeginsWith(data, "PG")) return ReadPGX(data);
    throw CDrvException(Error::UnsupportedImageFormat);
}

} // namespace DOCDRV
