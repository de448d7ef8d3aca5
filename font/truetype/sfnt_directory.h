#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

// The container of TrueType and OpenType fonts: tables with a directory in front, alone or in a collection.
namespace DRV_FONT {

// The name of a table or of a kind of file, as the number that its four letters make.
constexpr uint32_t SfntTag(std::string_view name)
{
    uint32_t tag = 0;
    for (const char letter : name) tag = tag << 8 | static_cast<uint8_t>(letter);
    return tag;
}

inline constexpr uint32_t kTrueTypeVersion = 0x00010000;
inline constexpr uint64_t kSfntHeaderSize = 12; // of a font and of a collection
inline constexpr uint64_t kSfntRecordSize = 16;

enum class TSfntKind : uint8_t { None, TrueType, Collection, OpenType };

// Tells a file by its first four bytes.
TSfntKind GetSfntKind(std::span<const uint8_t> file);

// Where the directory of a face begins: 0 unless the file is a collection. Nothing for a face that it doesn't have.
std::optional<uint32_t> FindFace(std::span<const uint8_t> file, uint32_t face);

struct TSfntTable {
    uint32_t Tag = 0;
    uint32_t Offset = 0; // from the beginning of the file
    uint32_t Length = 0;
};

// Reads the directory that the bytes begin with. Throws when they end within it.
std::vector<TSfntTable> ReadSfntDirectory(std::span<const uint8_t> directory);

// A table of length 0 when there is none of that name.
TSfntTable FindTable(std::span<const TSfntTable> tables, std::string_view name);

// A field of a table, 0 when the table ends before it.
uint16_t U16At(std::span<const uint8_t> table, uint64_t offset);
inline int16_t I16At(std::span<const uint8_t> table, uint64_t offset)
{
    return static_cast<int16_t>(U16At(table, offset));
}
inline uint32_t U32At(std::span<const uint8_t> table, uint64_t offset)
{
    return uint32_t{U16At(table, offset)} << 16 | U16At(table, offset + 2);
}

} // namespace DRV_FONT
