/*
 * Rebuilds fonts from print subsets by putting their packed glyphs back at their whole-font
 * numbers. PlaceGlyphs fills a list from glyph number to source glyph, Rebuild copies bytes and
 * metrics in the order of that list, and a CSfntWriter makes the file. A merge starts the list
 * with the glyphs of the first font and lets the subset overwrite its own numbers, then joins both
 * cmap tables and raises the limits in maxp.
 */
#include "font/truetype/gdi_subset.h"

#include "core/bytes/byte_reader.h"
#include "core/errors/work_budget.h"
#include "font/truetype/sfnt_fields.h"
#include "font/truetype/sfnt_writer.h"

#include <algorithm>
#include <map>

namespace DRV_FONT {

using namespace DOCDRV;

namespace {

// Numbers stay below this, so that the count of glyphs still fits 16 bits.
constexpr size_t kMostGlyphs = 0xFFFF;

struct TSourceGlyph {
    const CTrueType* Font = nullptr; // none for a number without a glyph
    uint16_t Glyph = 0;
};

// Puts the glyphs of a subset at their numbers.
void PlaceGlyphs(const CTrueType& subset, std::vector<TSourceGlyph>& glyphs)
{
    constexpr uint64_t kHeaderSize = 18;
    ByteReader in(subset.Table("dttf"));
    in.Seek(kHeaderSize);
    size_t previous = 0;
    for (uint16_t glyph = 0; glyph < subset.GlyphCount(); ++glyph) {
        const size_t number = in.U16();
        // With the numbers 0, 3 and 5 the list grows to six entries, and 1, 2 and 4 stay without a
        // font. A missing table fails here too, at the first read.
        if (in.Truncated() || number < previous || number >= kMostGlyphs)
            throw CDrvException(Error::InvalidGDISubsetFont);
        glyphs.resize(std::max(glyphs.size(), number + 1));
        glyphs[number] = {&subset, glyph};
        previous = number;
    }
}

// The font with other glyphs. The budget is for their bytes, which overlap in a damaged font.
CSfntWriter Rebuild(const CTrueType& font, std::span<const TSourceGlyph> glyphs, WorkBudget budget)
{
    CSfntWriter writer(font);
    for (const char* const name : {"OS/2", "cmap", "cvt ", "fpgm", "name", "post", "prep"}) {
        if (!font.Table(name).empty()) writer.CopyTable(font, name);
    }
    // An entry without a font still adds an empty glyph, or else all later glyphs would move down
    // a number.
    for (const auto& [source, glyph] : glyphs) {
        const auto data = source ? source->GlyphData(glyph) : std::span<const uint8_t>();
        if (!data || !budget.TrySpend(data->size())) throw CDrvException(Error::InvalidGDISubsetFont);
        writer.AddGlyph(*data, source ? source->GetHMetrics(glyph) : TSfntMetrics{});
    }
    return writer;
}

// Adds the codes that aren't there yet, and tells what they mean.
TCMapEncoding AddCodes(const CTrueType& font, std::map<uint16_t, uint16_t>& glyphOfCode)
{
    const auto records = ReadCMapRecords(font.Table("cmap"));
    const auto windows =
        std::ranges::find(records, kPlatformWindows, [](const auto& record) { return record.Encoding.Platform; });
    if (windows == records.end() || U16At(windows->Data, 0) != 4) throw CDrvException(Error::InvalidGDISubsetFont);
    // The limit isn't the font's own glyph count, because the cmap of a subset holds whole-font
    // numbers, which can be larger.
    CCMapSubtable(windows->Data, kMostGlyphs).ForEachCode([&](uint32_t code, uint16_t glyph) {
        // A code that is already there keeps its glyph, so the font that is read first wins.
        glyphOfCode.emplace(static_cast<uint16_t>(code), glyph);
    });
    return windows->Encoding;
}

} // namespace

Bytes ExpandGDISubset(const CTrueType& subset)
{
    std::vector<TSourceGlyph> glyphs;
    PlaceGlyphs(subset, glyphs);
    return Rebuild(subset, glyphs, WorkBudget(subset.Table("glyf").size())).Finish();
}

Bytes MergeGDISubset(const CTrueType& font, const CTrueType& subset)
{
    std::vector<TSourceGlyph> glyphs;
    for (uint16_t glyph = 0; glyph < font.GlyphCount(); ++glyph) glyphs.push_back({&font, glyph});
    PlaceGlyphs(subset, glyphs);
    CSfntWriter writer =
        Rebuild(font, glyphs, WorkBudget(uint64_t{font.Table("glyf").size()} + subset.Table("glyf").size()));

    // The font with more glyphs goes first: the new cmap takes its encoding, and its glyph for a
    // code that both have.
    const bool subsetIsLarger = subset.GlyphCount() > font.GlyphCount();
    std::map<uint16_t, uint16_t> glyphOfCode;
    const TCMapEncoding encoding = AddCodes(subsetIsLarger ? subset : font, glyphOfCode);
    AddCodes(subsetIsLarger ? font : subset, glyphOfCode);
    writer.Table("cmap") = BuildCMapTable(encoding, glyphOfCode);

    // Glyphs of either font must fit the limits, so each becomes the larger of the two. A field
    // that the subset's table lacks counts as 0.
    Bytes& limits = writer.Table("maxp");
    for (size_t field = Maxp::kMaxPoints; field < std::min(limits.size(), Maxp::kSizeWithLimits); field += 2)
        SetU16(limits, field, std::max(U16At(limits, field), U16At(subset.Table("maxp"), field)));
    return std::move(writer).Finish();
}

} // namespace DRV_FONT
