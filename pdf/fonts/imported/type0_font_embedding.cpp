/*
 * Gives a composite font a new program with the glyphs of its used codes. Embed drives it:
 * GlyphsIn turns the codes into glyphs in the order of their CIDs, MakeNewProgram builds the
 * program from them, and a copy of the CIDFont dictionary gets the widths, map and descriptor that
 * fit. The CIDs stay as they are, so /Encoding isn't touched. Helpers that size their result by
 * the last glyph need that order and at least one glyph, which the entry for CID 0 ensures.
 */
#include "core/objects/written_value.h"
#include "font/truetype/sfnt_writer.h"
#include "font/truetype/truetype.h"
#include "pdf/fonts/imported/new_program.h"
#include "pdf/fonts/imported/type0_font.h"
#include "pdf/writer/writer.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <utility>

// How a composite imported font gets a new program.
namespace Corvane {

using namespace DOCDRV;
using namespace DRV_FONT;

namespace {

// A glyph can't have two widths, but a program can have it twice.
auto GlyphAndWidth(const TSubsetGlyph& glyph)
{
    return std::pair(glyph.Glyph, glyph.Width);
}

std::vector<TSubsetGlyph> WithoutRepetitions(std::span<const TSubsetGlyph> glyphs)
{
    std::vector<TSubsetGlyph> once;
    std::set<decltype(GlyphAndWidth({}))> known;
    for (const TSubsetGlyph& glyph : glyphs) {
        // The first of equal pairs stays and the order is kept, so a place in the result can serve
        // as a glyph number.
        if (known.insert(GlyphAndWidth(glyph)).second) once.push_back(glyph);
    }
    return once;
}

// The glyphs stand in the order of their CIDs.
Bytes CIDSetOf(std::span<const TSubsetGlyph> glyphs)
{
    // CID 0 is the highest bit of the first byte. The CIDs 0, 3 and 10 need 10 / 8 + 1 = 2 bytes,
    // 0x90 and 0x20.
    Bytes bits(glyphs.back().Code / 8U + 1);
    for (const TSubsetGlyph& glyph : glyphs) bits[glyph.Code / 8U] |= static_cast<uint8_t>(0x80 >> glyph.Code % 8);
    return bits;
}

// Two bytes for each CID up to the last one, with the place of its glyph in the subset. CIDs
// without a glyph here keep 0. If the CIDs 5 and 9 share a glyph and width at place 1, the numbers
// at the offsets 10 and 18 are both 1.
Bytes CIDToGIDMapOf(std::span<const TSubsetGlyph> glyphs, std::span<const TSubsetGlyph> subset)
{
    std::map<decltype(GlyphAndWidth({})), size_t> places;
    for (size_t place = 0; place < subset.size(); ++place) places[GlyphAndWidth(subset[place])] = place;
    Bytes map(2 * (glyphs.back().Code + size_t{1}));
    for (const TSubsetGlyph& glyph : glyphs) SetU16(map, 2 * size_t{glyph.Code}, places[GlyphAndWidth(glyph)]);
    return map;
}

// The collections have spaces of several widths, of which most fonts have just one.
bool IsSpace(char32_t character)
{
    return character == ' ' || character == 0xA0 || (character >= 0x2000 && character <= 0x200A) || character == 0x3000;
}

TKeptDictionary KeptCollection(const TCIDSystemInfo& collection)
{
    const auto text = [](std::string_view value) { return TKeptString{Bytes(value.begin(), value.end())}; };
    return {{{"/Registry", text(collection.Registry)},
             {"/Ordering", text(collection.Ordering)},
             {"/Supplement", std::max(collection.Supplement, 0)}}};
}

// The CIDFont dictionary of a font that was changed.
class CDescendant : public CBaseObject
{
public:
    CDescendant() { SetUsed(); }
    void Write(CPDFWriter& writer) override
    {
        writer.BeginDictionary(*this);
        writer.EndDictionary(*this);
    }
};

} // namespace

std::vector<TSubsetGlyph> CPDFType0::GlyphsIn(const IRasterFont& source, const std::set<uint32_t>& usedCodes) const
{
    std::map<uint16_t, uint32_t> codeOfCID;
    // The codes come in ascending order and emplace keeps what is there, so of several codes for
    // one CID the lowest is looked up.
    for (const uint32_t code : usedCodes) codeOfCID.emplace(CodeMap().MapCode(code), code);
    // CID 0 has a fixed entry below, which puts it first and must not be repeated.
    codeOfCID.erase(0);

    const bool isSubstitute = &source != Program();
    const bool showsMissing = isSubstitute || !HasEmptyNotdef(source);
    std::vector<TSubsetGlyph> glyphs{{0, 0, 0, Saturate<uint16_t>(m_descendant.WidthOf(0))}};
    for (const auto& [cid, code] : codeOfCID) {
        const char32_t character = isSubstitute ? ToldCharacter(code) : 0;
        // A substitute numbers its glyphs in its own way, so it's searched by character. The CID
        // serves there only when no character is told and the collection is one of identity.
        const bool goesByCID = !isSubstitute || (character == 0 && Collection().IsIdentityOrdering());
        uint16_t glyph = goesByCID ? GlyphOfCID(source, cid) : GlyphOfCharacter(source, character);
        // A space that a substitute lacks becomes blank instead of a visible glyph 0. So does a
        // missing glyph when glyph 0 of the font's own program is empty.
        if (glyph == 0 && (IsSpace(character) || !showsMissing)) glyph = kBlankGlyph;
        glyphs.push_back(GlyphWithWidth({&source, glyph}, cid, m_descendant.WidthOf(cid), isSubstitute));
    }
    return glyphs;
}

// Those of the file may be more than an array can hold.
TKeptArray CPDFType0::ListOfWidths(std::span<const TSubsetGlyph> glyphs) const
{
    TKeptArray list;
    // The CID that would continue the open list; -1 fits none. With a default of 1000, the widths
    // 500, 600, 1000 and 700 for the CIDs 3 to 6 give 3 [500 600] 6 [700].
    for (int32_t next = -1; const TSubsetGlyph& glyph : glyphs) {
        const float width = m_descendant.WidthOf(glyph.Code);
        if (width == m_descendant.DefaultWidth) continue;
        if (glyph.Code != next) {
            list.Items.emplace_back(int32_t{glyph.Code});
            list.Items.emplace_back(TKeptArray());
        }
        std::get<TKeptArray>(list.Items.back()).Items.emplace_back(double{width});
        next = glyph.Code + 1;
    }
    return list;
}

void CPDFType0::Embed(const IRasterFont& source, const std::set<uint32_t>& usedCodes)
{
    const bool isTrueType = dynamic_cast<const CTrueType*>(&source) != nullptr;
    const std::vector<TSubsetGlyph> glyphs = GlyphsIn(source, usedCodes);
    // Through /CIDToGIDMap several CIDs can share a TrueType glyph. Other programs don't get that
    // map here, so each CID keeps a glyph of its own.
    const std::vector<TSubsetGlyph> subset = isTrueType ? WithoutRepetitions(glyphs) : glyphs;
    TNewProgram made = MakeNewProgram(source, subset, TProgramCodes::CIDs,
                                      &source != Program() ? source.Info().Name : m_dict.DescendantName);

    BeginChange();
    auto& descendant = AddPart<CDescendant>();
    // Starts from the entries of the old dictionary, so that those not set or removed below are
    // carried over.
    std::ranges::copy(CWrittenValue(*this)["/DescendantFonts"].First().Entries(),
                      std::back_inserter(descendant.KeptEntries()));
    descendant.SetEntry("/Subtype", TKeptName{isTrueType ? "/CIDFontType2" : "/CIDFontType0"});
    descendant.SetEntry("/BaseFont", TKeptName{"/" + made.FontName});
    // A CMap is only right for its own collection, but for those of identity.
    if (const TCIDSystemInfo& collection = CodeMap().Info().Collection;
        !collection.IsIdentityOrdering() && !collection.IsSameCollection(m_descendant.Collection))
        descendant.SetEntry("/CIDSystemInfo", KeptCollection(collection));
    descendant.SetEntry("/W", ListOfWidths(glyphs));
    descendant.RemoveEntry("/CIDToGIDMap");
    // Has to match the new program from here on, and the characters found for the glyphs of the
    // old one are dropped with it.
    m_cidToGID = isTrueType ? CIDToGIDMapOf(glyphs, subset) : Bytes();
    if (isTrueType) descendant.SetEntry("/CIDToGIDMap", &AddStream(*m_cidToGID));
    m_characterOfGlyphs.reset();

    CPDFFontDescriptor& descriptor = TakeProgram(std::move(made), source.Info(), true);
    descriptor.CIDSet = &AddStream(CIDSetOf(glyphs));
    descendant.SetEntry("/FontDescriptor", &descriptor);
    SetEntry("/DescendantFonts", TKeptArray{{&descendant}});
}

} // namespace Corvane
