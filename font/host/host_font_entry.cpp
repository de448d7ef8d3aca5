/*
 * Reads selected pieces of a font file on the host and makes entries of them. The first bytes
 * decide the way: what isn't sfnt is tried as Type 1, a single font gives one entry, and a
 * collection is walked face by face. An exception ends the reading, but entries added before it
 * are still returned.
 */
#include "font/host/host_font_entry.h"

#include "core/errors/error.h"
#include "font/host/host_files.h"
#include "font/truetype/sfnt_directory.h"
#include "font/truetype/sfnt_fields.h"
#include "font/truetype/sfnt_info.h"
#include "font/truetype/sfnt_names.h"
#include "font/type1/type1_header.h"

#include <algorithm>

namespace DRV_FONT {

using namespace DOCDRV;

namespace {

constexpr uint64_t kSmallestFile = 100;
constexpr uint32_t kMostFaces = 16;
constexpr uint64_t kType1HeaderSize = 8192;
// The storage offset, a string's offset and its length have 16 bits each, so no string ends after
// byte 3 * 65535 = 196605.
constexpr uint64_t kLongestNameTable = 3 * 0x10000; // as far as its offsets and lengths reach

TFontInfo ReadSfntInfo(const CFileParts& file, uint64_t offset)
{
    const uint16_t count = U16At(file.Read(offset, kSfntHeaderSize), 4);
    // The count from the first read sets the size of this one, which takes in the header again
    // with its records.
    const auto tables = ReadSfntDirectory(file.Read(offset, kSfntHeaderSize + count * kSfntRecordSize));
    const auto has = [&](std::string_view name) { return FindTable(tables, name).Length != 0; };
    const auto read = [&](std::string_view name, uint64_t most) {
        const TSfntTable table = FindTable(tables, name);
        // Table offsets count from the start of the file even in a collection, so the offset of
        // the face isn't added.
        return file.Read(table.Offset, std::min<uint64_t>(table.Length, most));
    };
    const Bytes head = read("head", Head::kLeastSize);
    if (head.size() < Head::kLeastSize || !has("cmap") || (!has("loca") && !has("CFF ")))
        throw CDrvException(Error::ErrorReadingFile);

    TFontInfo info;
    ReadNames(read("name", kLongestNameTable), info);
    ReadSfntStyle({head, read("OS/2", OS2::kLeastSize)}, info);
    return info;
}

} // namespace

std::vector<THostFontEntry> ReadHostFontEntries(const std::string& path)
{
    const CFileParts file(path);
    std::vector<THostFontEntry> entries;
    if (file.Size() < kSmallestFile) return entries;
    const Bytes header = file.Read(0, kSfntHeaderSize + 4 * kMostFaces);
    const auto add = [&](TFontInfo info, THostFontKind kind) -> THostFontEntry& {
        // IsInCollection and Face keep their defaults here. The reference that comes back holds
        // only until the next entry is added.
        return entries.emplace_back(THostFontEntry{std::move(info), kind, path, file.Size()});
    };
    try {
        switch (GetSfntKind(header)) {
        case TSfntKind::None: add(ReadType1HeaderInfo(file.Read(0, kType1HeaderSize)), THostFontKind::Type1); break;
        case TSfntKind::TrueType: add(ReadSfntInfo(file, 0), THostFontKind::TrueType); break;
        case TSfntKind::OpenType: add(ReadSfntInfo(file, 0), THostFontKind::OpenType); break;
        case TSfntKind::Collection:
            for (uint32_t face = 0; const auto offset = FindFace(header, face); ++face) {
                THostFontEntry& entry = add(ReadSfntInfo(file, *offset), THostFontKind::TrueType);
                entry.IsInCollection = true;
                entry.Face = face;
            }
        }
    } catch (const CDrvException&) {
        // A directory may hold anything. The faces before a damaged one still count.
    }
    return entries;
}

} // namespace DRV_FONT
