#pragma once

#include "core/errors/error_log.h"
#include "font/raster_font.h"
#include "font/truetype/cmap_subtable.h"
#include "font/truetype/sfnt_directory.h"
#include "font/truetype/sfnt_encoding.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

namespace DRV_FONT {

struct TSfntOptions {
    uint32_t Face = 0; // of a collection
    // The program comes out of a PDF file: it needs no more than its outlines, and may end early.
    bool IsEmbedded = false;
    // Reads the data of a glyph into its place in the program, where it's missing until the glyph is needed.
    std::function<void(std::span<const uint8_t>)> FetchGlyph;
};

// Of one glyph along one direction of writing, in the units of the font.
struct TSfntMetrics {
    uint16_t Advance = 0;
    int16_t Bearing = 0;
};

// What TrueType and OpenType fonts share: all tables but those of the outlines.
class CTrueTypeBase : public IRasterFont
{
public:
    size_t GlyphCount() const override { return m_glyphCount; }
    uint16_t GetGlyphWidth(uint16_t glyph) const override;

    // By the cmap for Unicode, or else that of the Macintosh or of a symbol font.
    uint16_t FindGlyph(char32_t character) const override;
    // By the cmap of a symbol font, or else that of the Macintosh or the first one.
    uint16_t FindGlyphByCode(uint8_t code) const override;
    // By the post table.
    uint16_t FindGlyphByName(std::string_view name) const override;
    std::string_view GlyphName(uint16_t glyph) const override;
    // By the feature "vert".
    uint16_t VerticalForm(uint16_t glyph) const override;

    // The subtable of the cmap for an encoding, null when there's none or it's damaged. Any subtable of the Unicode
    // platform stands in for kUnicodeCMap.
    const CCMapSubtable* FindCMap(TCMapEncoding encoding) const;
    // The one for new text in a code page. Throws when there is none.
    CSfntEncoding EncodingFor(int32_t codePage, bool withAllPlanes) const;

    // Empty when the font lacks it.
    std::span<const uint8_t> Table(std::string_view name) const;
    uint16_t UnitsPerEm() const { return m_unitsPerEm; }
    TSfntMetrics GetHMetrics(uint16_t glyph) const;
    TSfntMetrics GetVMetrics(uint16_t glyph) const;

    bool IsScriptFamily() const;
    bool IsDecorativeFamily() const;

protected:
    // Reads the directory. Throws the error that it's given when the table of the outlines is missing.
    CTrueTypeBase(std::span<const uint8_t> program, DOCDRV::CErrorLog& log, const TSfntOptions& options,
                  std::string_view outlines, int32_t error);

    bool HasWidths() const { return m_longMetricsCount != 0 && !m_hmtx.empty(); }

    // The table of the outlines has the last word on it.
    void SetGlyphCount(size_t count);

    DOCDRV::CErrorLog& m_log;

private:
    struct TCMap {
        TCMapEncoding Encoding;
        CCMapSubtable Subtable;
    };

    void Require(std::string_view name, size_t leastSize, int32_t error) const;
    void RequireDesktopTables() const;
    void ReadCMaps();
    void ReadGlyphNames();
    TSfntMetrics GetMetrics(std::span<const uint8_t> table, size_t longCount, uint16_t glyph) const;

    std::span<const uint8_t> m_program;
    std::vector<TSfntTable> m_tables;
    size_t m_glyphCount = 0;
    uint16_t m_unitsPerEm = 1000;
    std::span<const uint8_t> m_hmtx;
    size_t m_longMetricsCount = 0;
    std::vector<TCMap> m_cmaps;
    std::vector<std::string_view> m_glyphNames;
};

} // namespace DRV_FONT
