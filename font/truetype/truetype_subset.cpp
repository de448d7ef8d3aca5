/*
 * Builds a smaller TrueType program out of a loaded font. WriteFontSubset first gives the wanted
 * glyphs their indexes through CSubsetGlyphs and gathers the character map, then has the glyph
 * data written, and last adds the tables that depend on how a viewer looks glyphs up. Writing the
 * data can lengthen the glyph list by components, so it has to follow the mapping of the wanted
 * glyphs, whose indexes come first. CSfntWriter collects the results and puts the program together
 * at the end.
 */
#include "font/truetype/truetype_subset.h"

#include "core/base/saturate.h"
#include "core/errors/work_budget.h"
#include "font/encodings/font_code_pages.h"
#include "font/truetype/glyph_components.h"
#include "font/truetype/glyph_points.h"
#include "font/truetype/sfnt_fields.h"
#include "font/truetype/sfnt_names.h"
#include "font/truetype/sfnt_writer.h"

#include <algorithm>
#include <map>
#include <utility>

namespace DRV_FONT {

using namespace DOCDRV;

namespace {

// The glyphs of a subset in their order.
class CSubsetGlyphs
{
public:
    explicit CSubsetGlyphs(const CTrueType& font) : m_font(font) {}

    // Returns its index in the subset, where a glyph stands once for each width that it's wanted with.
    uint16_t MapGlyphToSubset(const TSubsetGlyph& glyph)
    {
        // An empty width sorts before any number, so a search without a width lands on the first
        // entry of the glyph, whatever its width. With glyph 5 listed at width 500, a component 5
        // reuses that entry, while a request for 5 at width 600 adds another.
        const auto known = m_indexes.lower_bound({glyph.Glyph, glyph.Width});
        const bool isKnown = known != m_indexes.end() && known->first.first == glyph.Glyph &&
                             (!glyph.Width || known->first.second == glyph.Width);
        if (isKnown) return known->second;
        m_glyphs.push_back(glyph);
        return m_indexes[{glyph.Glyph, glyph.Width}] = static_cast<uint16_t>(m_glyphs.size() - 1);
    }

    // Components join the end of the list while it's written, so that no depth of nesting matters.
    void Write(CSfntWriter& writer)
    {
        // The glyphs of a sound font don't overlap. Those of another one could multiply its size.
        WorkBudget bytes(2 * uint64_t{m_font.Table("glyf").size()});
        // The size is read anew in each round because Renumbered may append. A component that is
        // already listed adds nothing, so even glyphs that refer to each other come to an end.
        for (size_t i = 0; i < m_glyphs.size(); ++i) {
            // A copy, not a reference: Renumbered can grow m_glyphs and move its elements.
            const TSubsetGlyph glyph = m_glyphs[i];
            const auto data = DataOf(glyph.Glyph);
            const auto copy = data && bytes.TrySpend(data->size()) ? Renumbered(*data) : std::nullopt;
            if (!copy) m_font.Log().Add(CTrueType::kLogSource, "TrueType font contains damaged glyphs!");
            // A damaged glyph still takes its place, empty but with its metrics. Left out, it
            // would shift the later glyphs away from the indexes that the cmap and the components
            // already hold.
            writer.AddGlyph(copy.value_or(Bytes()), Metrics(glyph));
        }
    }

private:
    // Null means damaged, while an empty span is a valid glyph without an outline. kBlankGlyph
    // isn't looked up in the font at all.
    std::optional<std::span<const uint8_t>> DataOf(uint16_t glyph) const
    {
        if (glyph == kBlankGlyph) return std::span<const uint8_t>();
        const auto data = m_font.GlyphData(glyph);
        return data ? data->first(SizeOfGlyph(*data)) : data;
    }

    // Copies a glyph and replaces the component numbers in it by those of the subset. Null when
    // the components can't be read or one lies beyond the glyphs of the font.
    std::optional<Bytes> Renumbered(std::span<const uint8_t> data)
    {
        const auto components = ReadComponents(data);
        const auto exists = [&](const TGlyphComponent& component) { return component.Glyph < m_font.GlyphCount(); };
        // Checked for the whole glyph before the first component is mapped, so that a rejected
        // glyph leaves nothing behind in the list.
        if (!components || !std::ranges::all_of(*components, exists)) return std::nullopt;
        Bytes copy(data.begin(), data.end());
        for (const TGlyphComponent& component : *components)
            SetU16(copy, component.GlyphPosition, MapGlyphToSubset({component.Glyph}));
        return copy;
    }

    // The wanted width is in 1/1000 em, the advance in units of the font. The bearing stays as it
    // was.
    TSfntMetrics Metrics(const TSubsetGlyph& glyph) const
    {
        TSfntMetrics metrics = m_font.GetHMetrics(glyph.Glyph);
        // An unchanged width keeps the exact advance, which a way through thousandths could alter.
        if (!glyph.Width || glyph.Width == m_font.GetGlyphWidth(glyph.Glyph)) return metrics;
        // Width 333 at 2048 units per em gives 681.98, so 682, which reads back as 333.007 and is
        // cut to 333. With 681 it would read back as 332.
        const double advance = 1.0 * *glyph.Width * m_font.UnitsPerEm() / 1000;
        // Rounded up where that makes less than 1/1000 em, since widths are cut when they are read.
        metrics.Advance = Saturate<uint16_t>(m_font.UnitsPerEm() < 1000 ? std::round(advance) : std::ceil(advance));
        return metrics;
    }

    const CTrueType& m_font;
    // The position in this list is the index in the subset.
    std::vector<TSubsetGlyph> m_glyphs;
    std::map<std::pair<uint16_t, std::optional<uint16_t>>, uint16_t> m_indexes;
};

// Blanks of one width need only one glyph, unless .notdef shows something.
bool IsSameBlank(const CTrueType& font, const TSubsetGlyph& a, const TSubsetGlyph& b)
{
    // Null data doesn't count as blank, so a damaged glyph is never merged with a space.
    const auto isBlank = [&](uint16_t glyph) { return font.GlyphData(glyph) && font.GlyphData(glyph)->empty(); };
    const auto width = [&](const TSubsetGlyph& glyph) { return glyph.Width.value_or(font.GetGlyphWidth(glyph.Glyph)); };
    return isBlank(0) && a.Glyph != 0 && isBlank(a.Glyph) && isBlank(b.Glyph) && width(a) == width(b);
}

// Version 1, which tells the code page.
void WriteOS2(const CTrueType& font, TSubsetCodes codes, const std::map<uint16_t, uint16_t>& cmap, CSfntWriter& writer)
{
    if (font.Table("OS/2").size() < OS2::kLeastSize) return;
    Bytes& table = writer.CopyTable(font, "OS/2", OS2::kLeastSize);
    SetU16(table, 0, 1);
    std::fill(table.begin() + OS2::kUnicodeRanges, table.begin() + OS2::kVendor, 0);
    // The map is sorted, so its ends are the lowest and the highest character.
    SetU16(table, OS2::kFirstCharIndex, cmap.empty() ? 0 : cmap.begin()->first);
    SetU16(table, OS2::kLastCharIndex, cmap.empty() ? 0 : cmap.rbegin()->first);
    // Version 1 adds two fields of 32 bits for code pages behind the copied part. Bit 31 stands
    // for symbols, bit 29 for the Macintosh and bit 0 for Latin 1.
    AppendU32(table, codes == TSubsetCodes::Symbol ? 1u << 31 : codes == TSubsetCodes::MacRoman ? 1u << 29 : 1u);
    AppendU32(table, 0);
}

// Version 3, without the names of the glyphs.
void WritePost(const CTrueType& font, CSfntWriter& writer)
{
    if (font.Table("post").size() < Post::kLeastSize) return;
    Bytes& table = writer.CopyTable(font, "post", Post::kLeastSize);
    // The version is a fixed-point number, 3.0, with the whole part in the first two bytes and the
    // fraction in the next two.
    SetU16(table, 0, 3);
    SetU16(table, 2, 0);
    table.resize(Post::kNumGlyphs);
}

// Builds format 0: a header of 6 bytes, a record of 12 bytes for each name, then the texts.
// Missing notices and subfamilies get a substitute.
Bytes BuildNameTable(const CTrueType& font, TCMapEncoding encoding)
{
    constexpr uint16_t kEnglish = 0x409;
    constexpr size_t kLongestName = 255;
    const auto nameOr = [&](TNameID id, std::u16string_view otherwise) {
        const std::u16string name = FindName(font.Table("name"), id).UTF16();
        return name.empty() ? std::u16string(otherwise) : name;
    };
    const std::u16string family = font.Info().FamilyNames.First().UTF16();
    const std::u16string subfamily = nameOr(TNameID::Subfamily, u"Regular");
    const struct {
        TNameID ID;
        uint16_t Language;
        std::u16string Text;
    } names[] = {
        {TNameID::Notice, kEnglish, nameOr(TNameID::Notice, u"No copyright found!")},
        {TNameID::Family, kEnglish, family},
        {TNameID::Subfamily, 0, subfamily},
        {TNameID::Unique, 0, (family + u": " + subfamily.substr(0, 20)).substr(0, 64)},
        {TNameID::FullName, kEnglish, font.Info().FullNames.First().UTF16()},
        {TNameID::PostScript, kEnglish, CString(font.Info().Name).UTF16()},
    };

    Bytes table;
    Bytes storage;
    AppendU16(table, 0); // the version
    AppendU16(table, std::size(names));
    // Where the texts start, here 6 + 12 * 6 = 78. The offsets in the records count from there.
    AppendU16(table, 6 + 12 * std::size(names));
    for (const auto& name : names) {
        const size_t offset = storage.size();
        for (const char16_t unit : name.Text.substr(0, kLongestName)) AppendU16(storage, unit);
        for (const uint16_t field : {encoding.Platform, encoding.Encoding, name.Language, uint16_t(name.ID)})
            AppendU16(table, field);
        // In bytes, not characters: "Regular" has 7 UTF-16 units and so a length of 14.
        AppendU16(table, storage.size() - offset);
        AppendU16(table, offset);
    }
    table.insert(table.end(), storage.begin(), storage.end());
    return table;
}

} // namespace

Bytes WriteFontSubset(const CTrueType& font, std::span<const TSubsetGlyph> glyphs, TSubsetCodes codes)
{
    const bool hasCMap = codes != TSubsetCodes::GlyphIndex;
    const TCMapEncoding encoding = codes == TSubsetCodes::Symbol ? kSymbolCMap : kUnicodeCMap;
    CSubsetGlyphs subset(font);
    std::map<uint16_t, uint16_t> cmap;
    for (const TSubsetGlyph& glyph : glyphs) {
        // The second glyph of the list serves as the common blank. Without a cmap nothing is
        // shared, since viewers then count on the places in the list.
        const bool sharesSpace = hasCMap && glyphs.size() > 1 && IsSameBlank(font, glyph, glyphs[1]);
        const uint16_t index = subset.MapGlyphToSubset(sharesSpace ? glyphs[1] : glyph);
        const char32_t character = codes == TSubsetCodes::Symbol ? kSymbolBase | glyph.Code : glyph.Character;
        // Glyph 0 needs no entry, as it's what a viewer shows for unmapped characters. When a
        // character comes twice, the first glyph keeps it.
        if (hasCMap && index != 0) cmap.emplace(static_cast<uint16_t>(character), index);
    }

    CSfntWriter writer(font);
    subset.Write(writer);
    // The copied glyphs keep their instructions, which may call functions and use values from
    // these tables.
    for (const char* const instructions : {"cvt ", "fpgm", "prep"}) writer.CopyTable(font, instructions);
    WritePost(font, writer);
    if (!font.Info().Name.empty()) writer.Table("name") = BuildNameTable(font, encoding);
    if (hasCMap) {
        WriteOS2(font, codes, cmap, writer);
        writer.Table("cmap") = BuildCMapTable(encoding, cmap);
    }
    return std::move(writer).Finish();
}

} // namespace DRV_FONT
