#pragma once

#include "core/bytes/read_file.h"
#include "core/errors/error.h"
#include "font/truetype/sfnt_writer.h"
#include "font/truetype/truetype.h"

#include <initializer_list>
#include <string>
#include <vector>

// Fonts of Debian packages, and fonts that tests make of them.

inline const std::string kDejaVuDirectory = "/usr/share/fonts/truetype/dejavu";
inline const std::string kDejaVuSans = kDejaVuDirectory + "/DejaVuSans.ttf";
inline const std::string kURWOpenType = "/usr/share/fonts/opentype/urw-base35/";
inline const std::string kURWType1 = "/usr/share/fonts/type1/urw-base35/";
inline const std::string kURWPrinterFonts = "/usr/share/fonts/X11/Type1/";

// Big-endian fields of 16 bits.
inline DOCDRV::Bytes Words(std::initializer_list<int> words)
{
    DOCDRV::Bytes bytes;
    for (const int word : words) DRV_FONT::AppendU16(bytes, static_cast<uint16_t>(word));
    return bytes;
}

// A TrueType font with the bytes and the log that it needs.
struct TLoadedFont {
    explicit TLoadedFont(DOCDRV::Bytes data, const DRV_FONT::TSfntOptions& options = {})
        : Data(std::move(data)), Font(Data, Log, options)
    {}

    DRV_FONT::TGlyphOutline Outline(uint16_t glyph) const
    {
        DRV_FONT::TGlyphOutline outline;
        Font.GetGlyphOutline(glyph, {}, outline);
        return outline;
    }
    std::string LastMessage() const { return Log.Count() == 0 ? "" : Log.Find(Log.Count() - 1)->Text; }

    DOCDRV::Bytes Data;
    DOCDRV::TLockRecord Lock;
    DOCDRV::CErrorLog Log{Lock};
    DRV_FONT::CTrueType Font;
};

inline const TLoadedFont& DejaVuSans()
{
    static const TLoadedFont font(DOCDRV::ReadFile(kDejaVuSans));
    return font;
}

// A font with the tables of DejaVu Sans, 1000 units to the em and these glyphs after .notdef, each 500 wide. "A" and
// the next letters show them. Its tables can be changed before it's finished.
inline DRV_FONT::CSfntWriter FontOfGlyphs(const std::vector<DOCDRV::Bytes>& glyphs)
{
    using namespace DRV_FONT;
    const CTrueType& source = DejaVuSans().Font;
    CSfntWriter writer(source);
    for (const char* const name : {"OS/2", "name", "post"}) writer.CopyTable(source, name);
    SetU16(writer.Table("head"), 18, 1000);
    writer.AddGlyph({}, {500, 0});
    std::map<uint16_t, uint16_t> cmap;
    for (const DOCDRV::Bytes& glyph : glyphs) {
        cmap.emplace('A' + cmap.size(), cmap.size() + 1);
        writer.AddGlyph(glyph, {500, I16At(glyph, 2)});
    }
    writer.Table("cmap") = BuildCMapTable(kUnicodeCMap, cmap);
    return writer;
}

// A GSUB table whose feature "vert" is a lookup of one subtable.
inline DOCDRV::Bytes VerticalFeature(int kind, const DOCDRV::Bytes& subtable)
{
    DOCDRV::Bytes table =
        Words({1, 0, 0, 10, 24, /* features */ 1, 0x7665, 0x7274, 8, 0, 1, 0, /* lookups */ 1, 4, kind, 0, 1, 8});
    table.insert(table.end(), subtable.begin(), subtable.end());
    return table;
}

// One contour through (0, 0), (100, 0), (100, 100) and (0, 100). The flags tell which points lie on the curve.
inline DOCDRV::Bytes Square(int firstTwoFlags = 0x0101, int lastTwoFlags = 0x0101)
{
    return Words({1, 0, 0, 100, 100, 3, 0, firstTwoFlags, lastTwoFlags, 0, 100, 0, -100, 0, 0, 100, 0});
}
