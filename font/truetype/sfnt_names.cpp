#include "font/truetype/sfnt_names.h"

#include "core/bytes/byte_reader.h"
#include "core/errors/error.h"
#include "font/truetype/cmap_subtable.h"

#include <algorithm>
#include <vector>

namespace DRV_FONT {

using namespace DOCDRV;

namespace {

// English, then the other languages of Western Europe.
constexpr uint16_t kLanguages[] = {0,     0x409,  0x809,  0xC09,  0x1009, 0x1409, 0x1809, 0x407, 0x807,
                                   0xC07, 0x1007, 0x1407, 0x42D,  0x403,  0x406,  0x413,  0x813, 0x40B,
                                   0x40C, 0x80C,  0xC0C,  0x100C, 0x140C, 0x40F,  0x410,  0x810, 0x414,
                                   0x814, 0x816,  0x416,  0xC0A,  0x40A,  0x80A,  0x41D};

constexpr uint64_t kRecordSize = 12;
constexpr size_t kMostNames = 256; // of one kind: more than there are languages

struct TNameRecord {
    uint16_t Platform;
    uint16_t Language;
    std::span<const uint8_t> Data;

    // The smaller, the better.
    ptrdiff_t Rank() const
    {
        const auto known = std::ranges::find(kLanguages, Language);
        return known - kLanguages + (known == std::end(kLanguages) && Platform != kPlatformWindows);
    }
    CString Text() const
    {
        CString text;
        StoreFontName(Language, Data, text);
        return text;
    }
};

std::vector<TNameRecord> ReadRecords(std::span<const uint8_t> table, TNameID id)
{
    ByteReader in(table);
    in.Skip(2); // the version
    const uint16_t count = in.U16();
    const uint64_t storage = in.U16();
    std::vector<TNameRecord> records;
    if (in.Left() < count * kRecordSize) return records;
    for (size_t i = 0; i < count && records.size() < kMostNames; ++i) {
        const uint16_t platform = in.U16();
        in.Skip(2); // the encoding
        const uint16_t language = in.U16();
        const bool isWanted = TNameID{in.U16()} == id;
        const uint16_t length = in.U16();
        const auto data = in.Window(storage + in.U16(), length);
        if (isWanted && length != 0 && data.size() == length) records.push_back({platform, language, data});
    }
    return records;
}

void AddNames(std::span<const uint8_t> table, TNameID id, const CString& first, CFontName& names)
{
    names.AddName(first);
    for (const TNameRecord& record : ReadRecords(table, id)) {
        if (record.Platform == kPlatformWindows) names.AddName(record.Text());
    }
}

} // namespace

CString FindName(std::span<const uint8_t> table, TNameID id)
{
    const std::vector<TNameRecord> records = ReadRecords(table, id);
    return records.empty() ? CString() : std::ranges::min(records, {}, &TNameRecord::Rank).Text();
}

void ReadNames(std::span<const uint8_t> table, TFontInfo& info)
{
    if (table.empty()) throw CDrvException(Error::NameTableNotFound);
    const auto nameOr = [&](TNameID id, const CString& otherwise) {
        const CString name = FindName(table, id);
        return name.IsEmpty() ? otherwise : name;
    };
    const CString family = nameOr(TNameID::Family, FindName(table, TNameID::PostScript));
    if (family.IsEmpty()) throw CDrvException(Error::ErrorReadingNameTable);
    AddNames(table, TNameID::Family, family, info.FamilyNames);
    AddNames(table, TNameID::FullName, nameOr(TNameID::FullName, family), info.FullNames);

    CString name = nameOr(TNameID::PostScript, family);
    name.RemoveSpaces();
    info.Name.clear();
    for (const char16_t unit : name.UTF16()) {
        if (const auto letter = static_cast<char>(unit)) info.Name.push_back(letter);
    }
}

} // namespace DRV_FONT
