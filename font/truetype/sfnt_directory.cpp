/*
 * Finds the way from the beginning of a font file to its tables. FindFace gives the offset of a
 * directory, ReadSfntDirectory lists the records there, and FindTable picks one by name. Offsets
 * and lengths of tables are passed on unchecked, so a caller must bound them.
 */
#include "font/truetype/sfnt_directory.h"

#include "core/bytes/byte_reader.h"
#include "core/errors/error.h"

#include <algorithm>

namespace DRV_FONT {

using namespace DOCDRV;

TSfntKind GetSfntKind(std::span<const uint8_t> file)
{
    switch (ByteReader(file).U32()) {
    case kTrueTypeVersion:
    case SfntTag("true"): return TSfntKind::TrueType;
    case SfntTag("ttcf"): return TSfntKind::Collection;
    case SfntTag("OTTO"):
    case SfntTag("typ1"): return TSfntKind::OpenType;
    default: return TSfntKind::None;
    }
}

std::optional<uint32_t> FindFace(std::span<const uint8_t> file, uint32_t face)
{
    if (GetSfntKind(file) != TSfntKind::Collection) return 0;
    ByteReader in(file);
    in.Skip(8); // the tag and the version
    const uint32_t count = in.U32();
    // Offsets of 4 bytes follow the count: the one of face 2 stands at byte 20. The 64-bit product
    // can't overflow for a large face.
    in.Skip(uint64_t{4} * face);
    const uint32_t offset = in.U32();
    if (face >= count || in.Truncated()) return std::nullopt;
    return offset;
}

std::vector<TSfntTable> ReadSfntDirectory(std::span<const uint8_t> directory)
{
    const uint16_t count = U16At(directory, 4);
    ByteReader in(directory);
    // Checked before the list is made: 10 tables need 12 + 160 bytes.
    if (!in.Seek(kSfntHeaderSize) || in.Left() < count * kSfntRecordSize)
        throw CDrvException(Error::ErrorReadingTrueTypeFont);
    std::vector<TSfntTable> tables(count);
    for (TSfntTable& table : tables) {
        table.Tag = in.U32();
        in.Skip(4); // the checksum
        table.Offset = in.U32();
        table.Length = in.U32();
    }
    return tables;
}

TSfntTable FindTable(std::span<const TSfntTable> tables, std::string_view name)
{
    // A linear search, so the records needn't be sorted; the first match counts.
    const auto found = std::ranges::find(tables, SfntTag(name), &TSfntTable::Tag);
    return found == tables.end() ? TSfntTable{} : *found;
}

uint16_t U16At(std::span<const uint8_t> table, uint64_t offset)
{
    ByteReader in(table);
    in.Seek(offset);
    return in.U16();
}

} // namespace DRV_FONT
