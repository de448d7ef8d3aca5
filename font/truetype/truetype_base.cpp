#include "font/truetype/truetype_base.h"

#include "core/base/saturate.h"
#include "core/bytes/byte_reader.h"
#include "core/errors/error.h"
#include "font/encodings/font_code_pages.h"
#include "font/encodings/glyph_names.h"
#include "font/truetype/sfnt_fields.h"
#include "font/truetype/sfnt_info.h"
#include "font/truetype/sfnt_names.h"
#include "font/truetype/vertical_substitution.h"

#include <algorithm>

namespace DRV_FONT {

using namespace DOCDRV;

namespace {

constexpr const char* kLogSource = "font/drv_truetype_base";
constexpr size_t kMacGlyphCount = 258;
constexpr uint64_t kLongMetricsSize = 4;
constexpr size_t kFewestWidths = 4; // of a proportional font

enum TPanoseFamily : uint8_t { Script = 3, Decorative = 4 };

uint8_t PanoseFamily(std::span<const uint8_t> os2)
{
    return os2.size() >= OS2::kLeastSize ? os2[OS2::kPanose] : 0;
}

// Texts that each have their length in the byte before them.
std::vector<std::string_view> ReadPascalStrings(ByteReader& in)
{
    std::vector<std::string_view> texts;
    for (auto length = in.Byte(); length && *length <= in.Left(); length = in.Byte())
        texts.emplace_back(reinterpret_cast<const char*>(in.Take(*length).data()), *length);
    return texts;
}

// Damage shifts tables, while some programs only lack their units or the magic number.
bool IsHead(std::span<const uint8_t> head)
{
    constexpr uint32_t kMagicNumber = 0x5F0F3CF5;
    constexpr uint16_t kMostUnits = 16384;
    const uint16_t units = U16At(head, Head::kUnitsPerEm);
    return (units != 0 && units <= kMostUnits) || U32At(head, Head::kMagicNumber) == kMagicNumber;
}

} // namespace

CTrueTypeBase::CTrueTypeBase(std::span<const uint8_t> program, CErrorLog& log, const TSfntOptions& options,
                             std::string_view outlines, int32_t error)
    : m_log(log), m_program(program)
{
    const auto face = FindFace(program, options.Face);
    if (!face) throw CDrvException(Error::InvalidFontIndex);
    m_tables = ReadSfntDirectory(ByteReader(program).Window(*face, program.size()));
    if (!options.IsEmbedded) {
        std::erase_if(m_tables, [&](auto& table) { return uint64_t{table.Offset} + table.Length > program.size(); });
        Require("cmap", 1, Error::CMAPTableNotFound);
    }
    Require(outlines, 1, error);
    try {
        ReadNames(Table("name"), m_info);
    } catch (const CDrvException&) {
        if (!options.IsEmbedded) throw;
    }
    // ISO 32000-1, table 126, asks for no other table beside CFF outlines than "cmap".
    if (!options.IsEmbedded || outlines != "CFF ") {
        Require("head", Head::kLeastSize, Error::HEADTableNotFound);
        Require("maxp", Maxp::kLeastSize, Error::MAXPTableNotFound);
        if (!IsHead(Table("head"))) throw CDrvException(Error::HEADTableNotFound);
        m_glyphCount = U16At(Table("maxp"), Maxp::kNumGlyphs);
        if (m_glyphCount == 0) throw CDrvException(Error::ErrorReadingTrueTypeFont);
    }
    m_unitsPerEm = GetUnitsPerEm(Table("head"));
    m_hmtx = Table("hmtx");
    m_longMetricsCount = std::min<size_t>(U16At(Table("hhea"), Hhea::kNumberOfMetrics), m_glyphCount);
    if (!options.IsEmbedded) RequireDesktopTables();

    const TSfntInfoTables tables{Table("head"), Table("OS/2"), Table("hhea"), Table("post")};
    ReadSfntStyle(tables, m_info);
    ReadSfntMeasures(tables, m_info);
    m_info.IsFixedPitch |= m_longMetricsCount < kFewestWidths;
    m_info.MissingWidth = CTrueTypeBase::GetGlyphWidth(0);
    ReadCMaps();
    m_info.IsSymbolic = FindCMap(kSymbolCMap) != nullptr;
    ReadGlyphNames();
}

void CTrueTypeBase::SetGlyphCount(size_t count)
{
    if (count == m_glyphCount) return;
    m_glyphCount = count;
    m_cmaps.clear();
    ReadCMaps();
}

void CTrueTypeBase::Require(std::string_view name, size_t leastSize, int32_t error) const
{
    if (Table(name).size() < leastSize) throw CDrvException(error);
}

void CTrueTypeBase::RequireDesktopTables() const
{
    Require("post", Post::kLeastSize, Error::POSTTableNotFound);
    Require("hhea", Hhea::kLeastSize, Error::HHEATableNotFound);
    if (m_longMetricsCount == 0) throw CDrvException(Error::ErrorReadingTrueTypeFont);
    Require("hmtx", m_longMetricsCount * kLongMetricsSize, Error::FontContainsInvalidHmtxTable);
}

std::span<const uint8_t> CTrueTypeBase::Table(std::string_view name) const
{
    const TSfntTable table = FindTable(m_tables, name);
    return ByteReader(m_program).Window(table.Offset, table.Length);
}

// A damaged subtable only matters to the code page that needs it.
void CTrueTypeBase::ReadCMaps()
{
    constexpr size_t kMostSubtables = 16;
    std::vector<TCMapEncodingRecord> records;
    try {
        records = ReadCMapRecords(Table("cmap"));
    } catch (const CDrvException&) {
        return;
    }
    records.resize(std::min(records.size(), kMostSubtables));
    std::ranges::stable_partition(records, [](auto& record) { return record.Encoding.Platform != kPlatformUnicode; });
    for (const TCMapEncodingRecord& record : records) {
        const TCMapEncoding encoding = record.Encoding.Platform == kPlatformUnicode ? kUnicodeCMap : record.Encoding;
        try {
            if (!FindCMap(encoding)) m_cmaps.push_back({encoding, CCMapSubtable(record.Data, m_glyphCount)});
        } catch (const CDrvException&) {
            continue;
        }
    }
}

const CCMapSubtable* CTrueTypeBase::FindCMap(TCMapEncoding encoding) const
{
    const auto found = std::ranges::find(m_cmaps, encoding, &TCMap::Encoding);
    return found == m_cmaps.end() ? nullptr : &found->Subtable;
}

CSfntEncoding CTrueTypeBase::EncodingFor(int32_t codePage, bool withAllPlanes) const
{
    return {ReadCMapRecords(Table("cmap")), m_glyphCount, codePage, withAllPlanes};
}

uint16_t CTrueTypeBase::FindGlyph(char32_t character) const
{
    for (const TCMapEncoding encoding : {kFullUnicodeCMap, kUnicodeCMap}) {
        if (const CCMapSubtable* const unicode = FindCMap(encoding)) return unicode->Glyph(character);
    }
    const CCMapSubtable* const macintosh = FindCMap(kMacRomanCMap);
    if (const auto code = macintosh ? FindMacRomanCode(character) : std::nullopt) return macintosh->Glyph(*code);
    const CCMapSubtable* const symbols = FindCMap(kSymbolCMap);
    return symbols ? symbols->Glyph(character) : 0;
}

// ISO 32000-1, 9.6.6.4 names the four pages that the codes of a symbol font may lie on.
uint16_t CTrueTypeBase::FindGlyphByCode(uint8_t code) const
{
    for (const CCMapSubtable* const subtable :
         {FindCMap(kSymbolCMap), FindCMap(kMacRomanCMap), m_cmaps.empty() ? nullptr : &m_cmaps.front().Subtable}) {
        if (!subtable) continue;
        for (const uint32_t page : {0xF000u, 0u, 0xF100u, 0xF200u}) {
            if (const uint16_t glyph = subtable->Glyph(page + code)) return glyph;
        }
    }
    return 0;
}

void CTrueTypeBase::ReadGlyphNames()
{
    ByteReader in(Table("post"));
    const uint32_t version = in.U32();
    if (version == 0x00010000) {
        for (size_t glyph = 0; glyph < kMacGlyphCount; ++glyph) m_glyphNames.push_back(MacGlyphName(glyph));
    }
    if (version != 0x00020000) return;
    in.Seek(Post::kNumGlyphs);
    const uint64_t count = in.U16();
    if (in.Truncated() || in.Left() < 2 * count)
        return m_log.Add(kLogSource, "TrueType font contains a damaged POST table!");
    ByteReader indexes(in.Take(2 * count));
    const std::vector<std::string_view> names = ReadPascalStrings(in);
    while (!indexes.AtEnd()) {
        const size_t index = indexes.U16();
        if (index >= kMacGlyphCount + names.size()) return m_log.Add(kLogSource, "POST table is too short!");
        m_glyphNames.push_back(index < kMacGlyphCount ? MacGlyphName(index) : names[index - kMacGlyphCount]);
    }
}

uint16_t CTrueTypeBase::FindGlyphByName(std::string_view name) const
{
    const auto found = std::ranges::find(m_glyphNames, name == ".null" ? "space" : name);
    const auto glyph = static_cast<size_t>(found - m_glyphNames.begin());
    return found != m_glyphNames.end() && glyph < m_glyphCount ? static_cast<uint16_t>(glyph) : 0;
}

std::string_view CTrueTypeBase::GlyphName(uint16_t glyph) const
{
    return glyph < m_glyphNames.size() ? m_glyphNames[glyph] : std::string_view();
}

uint16_t CTrueTypeBase::VerticalForm(uint16_t glyph) const
{
    const uint16_t form = SubstituteForVerticalText(Table("GSUB"), glyph);
    return form < m_glyphCount ? form : glyph;
}

// The first glyphs have an advance and a bearing each. The others have a bearing, and the last of those advances.
TSfntMetrics CTrueTypeBase::GetMetrics(std::span<const uint8_t> table, size_t longCount, uint16_t glyph) const
{
    if (glyph >= m_glyphCount || longCount == 0) return {};
    const uint64_t entry = std::min<size_t>(glyph, longCount - 1) * kLongMetricsSize;
    const uint64_t bearing = glyph < longCount ? entry + 2 : longCount * kLongMetricsSize + 2 * (glyph - longCount);
    return {U16At(table, entry), I16At(table, bearing)};
}

TSfntMetrics CTrueTypeBase::GetHMetrics(uint16_t glyph) const
{
    TSfntMetrics metrics = GetMetrics(m_hmtx, m_longMetricsCount, glyph);
    // The few widths of a font of fixed pitch may end with that of an invisible glyph, which the others don't share.
    if (m_longMetricsCount < kFewestWidths && glyph >= m_longMetricsCount && glyph < m_glyphCount) {
        for (size_t i = m_longMetricsCount; i > 0 && metrics.Advance == 0; --i)
            metrics.Advance = U16At(m_hmtx, (i - 1) * kLongMetricsSize);
    }
    return metrics;
}

TSfntMetrics CTrueTypeBase::GetVMetrics(uint16_t glyph) const
{
    const auto table = Table("vmtx");
    if (table.empty()) return {m_unitsPerEm, 0};
    return GetMetrics(table, U16At(Table("vhea"), Hhea::kNumberOfMetrics), glyph);
}

uint16_t CTrueTypeBase::GetGlyphWidth(uint16_t glyph) const
{
    return Saturate<uint16_t>(GetHMetrics(glyph).Advance * 1000 / m_unitsPerEm);
}

bool CTrueTypeBase::IsScriptFamily() const
{
    return PanoseFamily(Table("OS/2")) == Script;
}

bool CTrueTypeBase::IsDecorativeFamily() const
{
    return PanoseFamily(Table("OS/2")) == Decorative;
}

} // namespace DRV_FONT
