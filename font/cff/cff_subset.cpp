/*
 * Builds a new CFF program from chosen glyphs of a font. The writer first puts the glyphs in order
 * and then copies their charstrings, which can add the parts of accented glyphs to the list. Only
 * then can it describe the final list in a charset, an encoding or FDSelect, and the DICTs, before
 * it lays out the whole. The steps share the member lists and depend on this order. Strings get
 * new SIDs, subroutines are left out, and offsets enter the DICTs during the layout.
 */
#include "font/cff/cff_subset.h"

#include "core/bytes/big_endian.h"
#include "core/errors/work_limits.h"
#include "font/cff/cff.h"
#include "font/cff/cff_glyph_tables.h"

#include <algorithm>
#include <map>
#include <set>
#include <utility>

namespace DRV_FONT {

using namespace DOCDRV;
using enum TCFFKey;

namespace {

// What a subset takes over from the DICTs of its font.
constexpr TCFFKey kStringKeys[] = {Version, Notice, FullName, FamilyName, Weight, Copyright, PostScript, FontName};
// These operands mean the same in any program, so their bytes are copied as they are. Keys with
// offsets, such as Charset and CharStrings, must stay out, because the layout writes them anew.
constexpr TCFFKey kNumberKeys[] = {FontBBox,  UniqueID,    IsFixedPitch,      ItalicAngle,    UnderlinePosition,
                                   PaintType, FontMatrix,  StrokeWidth,       CIDFontVersion, CIDFontRevision,
                                   UIDBase,   CIDFontType, UnderlineThickness};
// Subrs has no place here, since the subset holds no subroutines.
constexpr TCFFKey kPrivateKeys[] = {BlueValues,    OtherBlues,      FamilyBlues,       FamilyOtherBlues,
                                    BlueScale,     BlueShift,       BlueFuzz,          StdHW,
                                    StdVW,         StemSnapH,       StemSnapV,         ForceBold,
                                    LanguageGroup, ExpansionFactor, InitialRandomSeed, DefaultWidthX,
                                    NominalWidthX};

// Entries of an INDEX can overlap, so without a limit a small font could make a huge subset of one long string.
constexpr size_t kLongestString = 2048;
// An encoding counts its codes in one byte.
constexpr size_t kMostCodes = 255;
// An INDEX counts its entries in two bytes.
constexpr size_t kMostGlyphs = UINT16_MAX;
constexpr uint16_t kSpaceSID = 1;
constexpr int32_t kUsualUnits = 1000;

void Append(Bytes& out, std::span<const uint8_t> bytes)
{
    out.insert(out.end(), bytes.begin(), bytes.end());
}

// The shortest of three formats: every value, or runs of successive ones with a length of one or two bytes.
Bytes MakeCharset(std::span<const uint16_t> values)
{
    struct TRun {
        uint16_t First;
        size_t Further;
    };
    std::vector<TRun> runs;
    for (const uint16_t value : values) {
        // The sum is wider than 16 bits, so a run ends at 65535 and doesn't go on with 0.
        if (!runs.empty() && value == runs.back().First + runs.back().Further + 1)
            ++runs.back().Further;
        else
            runs.push_back({value, 0});
    }
    // This size is also the number of the format: 1 for lengths of one byte, 2 for two.
    const uint8_t lengthSize = std::ranges::any_of(runs, [](TRun run) { return run.Further > UINT8_MAX; }) ? 2 : 1;
    // The values 34, 35, 36 and 50 make two runs, which take 6 bytes against 8 for single values.
    // A tie goes to the single values.
    if (2 * values.size() <= (size_t{2} + lengthSize) * runs.size()) {
        Bytes charset{0};
        for (const uint16_t value : values) AppendBigEndian(charset, value, 2);
        return charset;
    }
    Bytes charset{lengthSize};
    for (const TRun run : runs) {
        AppendBigEndian(charset, run.First, 2);
        AppendBigEndian(charset, run.Further, lengthSize);
    }
    return charset;
}

class CSubsetWriter
{
public:
    CSubsetWriter(const CCFF& font, std::span<const TSubsetGlyph> glyphs, TCFFSubsetForm form)
        : m_font(font), m_wanted(glyphs), m_form(form), m_budget(Limits::kAllGlyphSteps.For(font.ProgramSize()))
    {}

    TCFFSubset Write(std::string_view name)
    {
        OrderGlyphs();
        CopyGlyphs();
        TCFFSubset subset;
        if (m_font.IsCIDKeyed())
            DescribeCIDKeyed();
        else
            DescribeNameKeyed(subset.GlyphNames);
        subset.Program = Assemble(name);
        return subset;
    }

private:
    // The Private entry is missing from Dict until Assemble knows where the Private DICT lies.
    struct TFontDict {
        Bytes Dict; // without offsets
        Bytes Private;
    };

    void OrderGlyphs();
    void CopyGlyphs();
    Bytes CopyGlyph(TSubsetGlyph glyph);
    Bytes CopyOperators(uint16_t glyph, std::optional<int32_t>& width);
    void AddPart(uint8_t code);
    // The blank glyph isn't in the font and has no charset entry, so it passes for a space.
    uint16_t SIDOf(uint16_t glyph) const { return glyph == kBlankGlyph ? kSpaceSID : m_font.CharsetEntry(glyph); }
    void DescribeNameKeyed(std::vector<std::string>& names);
    void DescribeCIDKeyed();
    Bytes MakeEncoding(std::span<const uint16_t> sids) const;
    uint16_t AddString(std::string_view text);
    uint16_t CopyString(uint16_t sid);
    void CopyDict(Bytes& out, const CCFFDict& dict);
    TFontDict CopyFontDict(const CCFF::TFontDict& font);
    Bytes Assemble(std::string_view name) const;

    const CCFF& m_font;
    const std::span<const TSubsetGlyph> m_wanted;
    const TCFFSubsetForm m_form;
    // One budget for all glyphs together, so many costly glyphs can't each start with a full one.
    WorkBudget m_budget;

    std::vector<TSubsetGlyph> m_glyphs; // in the order of the subset
    // Glyph numbers of the old font. They keep a part from being added when it is there already.
    std::set<uint16_t> m_present;
    size_t m_codedCount = 0; // parts of accented glyphs follow
    std::vector<Bytes> m_charStrings;

    std::vector<Bytes> m_strings;
    // From the SIDs of the old font to those of the subset, so a string used twice is stored once.
    std::map<uint16_t, uint16_t> m_newSIDs;
    Bytes m_topDict;
    std::vector<TFontDict> m_fontDicts;
    Bytes m_charset;
    Bytes m_encoding; // or FDSelect
};

void CSubsetWriter::OrderGlyphs()
{
    const bool isSimple = m_form == TCFFSubsetForm::Simple;
    if (isSimple && m_font.IsCIDKeyed()) throw CDrvException(Error::UnknownError);
    // A font without CIDs is asked for a glyph by its place.
    const bool placesByCode = m_form == TCFFSubsetForm::ByCode && !m_font.IsCIDKeyed();
    for (TSubsetGlyph glyph : m_wanted) {
        // A glyph that the font doesn't have becomes glyph 0.
        if (glyph.Glyph >= m_font.GlyphCount() && glyph.Glyph != kBlankGlyph) glyph.Glyph = 0;
        // The insertion has to come first in the condition, because AddPart needs the set in every
        // form. Only the simple form drops a repeated glyph, and MakeEncoding finds its further
        // codes in m_wanted.
        if (!m_present.insert(glyph.Glyph).second && isSimple) continue;
        // By code, a glyph with code 5 goes to place 5, and places that no code claims keep a
        // default entry.
        const size_t place = placesByCode ? glyph.Code : m_glyphs.size();
        if (place >= kMostGlyphs) throw CDrvException(Error::MaximumGlyphCountReached);
        if (place >= m_glyphs.size()) m_glyphs.resize(place + 1);
        m_glyphs[place] = glyph;
    }
    // Later steps skip place 0 or take the maximum over all glyphs, so there must be at least one.
    if (m_glyphs.empty()) m_glyphs.emplace_back();
    if (isSimple) {
        // Place 0 stays put, since a charset has no entry for it. Rising SIDs let MakeCharset join
        // neighbours into runs.
        std::ranges::stable_sort(std::span(m_glyphs).subspan(1), {},
                                 [&](const TSubsetGlyph& glyph) { return SIDOf(glyph.Glyph); });
    }
    m_codedCount = m_glyphs.size();
}

// Goes by index and hands over each glyph by value, because AddPart can move the list in memory
// while a glyph is being copied. The charstrings end up in the same order as the glyphs.
void CSubsetWriter::CopyGlyphs()
{
    // The list grows by the parts of accented glyphs.
    for (size_t place = 0; place < m_glyphs.size(); ++place) m_charStrings.push_back(CopyGlyph(m_glyphs[place]));
}

Bytes CSubsetWriter::CopyGlyph(TSubsetGlyph glyph)
{
    const CCFF::TFontDict& font = m_font.FontDicts()[m_font.FontDictIndex(glyph.Glyph)];
    // CharstringType isn't taken over, so the charstrings of the subset count as Type 2, the
    // default.
    if (font.HasType1CharStrings) throw CDrvException(Error::NotImplemented);
    std::optional<int32_t> width;
    if (glyph.Width) {
        // A charstring holds its width as the difference from NominalWidthX, which the subset
        // keeps. With a nominal width of 550, a width of 600 units is written as 50.
        const double beyondNominal = WidthInUnits(*glyph.Width, font.UnitsPerEm) - font.NominalWidth;
        width = SaturateRound<int32_t>(beyondNominal * CType2CharString::kOne);
    }
    // Must run before the width is written, because it may fill in the glyph's own. If the width
    // is still unset, no number is written and DefaultWidthX applies.
    const Bytes operators = CopyOperators(glyph.Glyph, width);
    Bytes copy;
    if (width) CType2CharString::AppendNumber(copy, *width);
    Append(copy, operators);
    return copy;
}

// The width is set to that of the glyph, beyond the nominal one, unless there is a wanted one.
Bytes CSubsetWriter::CopyOperators(uint16_t glyph, std::optional<int32_t>& width)
{
    const Bytes nothing{static_cast<uint8_t>(TType2Operator::EndChar)};
    if (glyph == kBlankGlyph) return nothing;
    try {
        Bytes operators;
        CType2CharString charString = m_font.CharString(glyph, m_budget);
        // The copy is the last step of each round, so EndChar is copied too before the loop stops.
        for (bool ended = false; !ended; charString.CopyTo(operators)) {
            ended = charString.Next() == TType2Operator::EndChar;
            if (!width) width = charString.Width();
        }
        // The glyph names its parts by standard codes and not by place, so its operators can stay
        // unchanged as long as both parts are in the subset.
        if (const auto accented = charString.Accented()) {
            AddPart(accented->BaseCode);
            AddPart(accented->AccentCode);
        }
        return operators;
    } catch (const CDrvException& error) {
        // A damaged glyph becomes blank and doesn't stop the subset. What was copied of it is
        // dropped, but a width already read is kept.
        m_font.LogDamagedGlyph(error);
        return nothing;
    }
}

// A part can be an accented glyph itself, whose own parts follow when CopyGlyphs reaches it. Each
// glyph enters m_present once, so this comes to an end. When the list is full, the part is left
// out.
void CSubsetWriter::AddPart(uint8_t code)
{
    const uint16_t glyph = m_font.FindStandardGlyph(code);
    if (glyph != 0 && m_glyphs.size() < kMostGlyphs && m_present.insert(glyph).second)
        m_glyphs.emplace_back().Glyph = glyph;
}

uint16_t CSubsetWriter::AddString(std::string_view text)
{
    // SIDs have 16 bits. When they are used up, the string falls back to SID 0, which is .notdef.
    if (kStandardStringCount + m_strings.size() > UINT16_MAX) return 0;
    Append(m_strings.emplace_back(), BytesOf(text.substr(0, kLongestString)));
    return static_cast<uint16_t>(kStandardStringCount + m_strings.size() - 1);
}

uint16_t CSubsetWriter::CopyString(uint16_t sid)
{
    // Standard strings have the same SID in every program.
    if (sid < kStandardStringCount) return sid;
    const auto [entry, isNew] = m_newSIDs.try_emplace(sid);
    if (isNew) entry->second = AddString(GetCFFString(m_font.Head().Strings, sid));
    return entry->second;
}

void CSubsetWriter::CopyDict(Bytes& out, const CCFFDict& dict)
{
    // The operand is a SID of the old font, so it can't be copied as bytes like the numbers below.
    for (const TCFFKey key : kStringKeys) {
        if (dict.Has(key)) AppendDictEntry(out, key, {CopyString(Saturate<uint16_t>(dict.Number(key)))});
    }
    for (const TCFFKey key : kNumberKeys) dict.CopyTo(out, key);
}

// A reader takes 1000 units where no FontMatrix is given. Without the one added here, a font of
// 2048 units would come out about twice as large. A matrix in the font's own DICTs is already
// copied by CopyDict.
CSubsetWriter::TFontDict CSubsetWriter::CopyFontDict(const CCFF::TFontDict& font)
{
    TFontDict copy;
    CopyDict(copy.Dict, font.Dict);
    // The rest of an OpenType font, which may be all that tells its units, isn't in the subset.
    if (!font.Dict.Has(FontMatrix) && !m_font.Head().TopDict.Has(FontMatrix) && font.UnitsPerEm != kUsualUnits)
        AppendDictMatrix(copy.Dict, FontMatrix, font.Matrix);
    for (const TCFFKey key : kPrivateKeys) font.Private.CopyTo(copy.Private, key);
    return copy;
}

void CSubsetWriter::DescribeNameKeyed(std::vector<std::string>& names)
{
    std::vector<uint16_t> sids;
    // SID 0 belongs to glyph 0, so no other glyph may keep it.
    std::set<uint16_t> named{0};
    for (const TSubsetGlyph& glyph : std::span(m_glyphs).subspan(1)) {
        // No name may stand twice.
        const std::string_view name = NameInSubset(m_font, glyph.Glyph);
        const uint16_t sid = SIDOf(glyph.Glyph);
        const bool keepsName = !name.empty() && named.insert(sid).second;
        // The number is the glyph's place in the subset: with two SIDs stored, the next glyph is
        // at place 3 and becomes copy.3. The names leave out glyph 0, as the SIDs do.
        names.push_back(keepsName ? std::string(name) : "copy." + std::to_string(sids.size() + 1));
        sids.push_back(keepsName ? CopyString(sid) : AddString(names.back()));
    }
    m_charset = MakeCharset(sids);
    m_fontDicts.push_back(CopyFontDict(m_font.FontDicts().front()));
    m_topDict = m_fontDicts.front().Dict;
    if (m_form == TCFFSubsetForm::Simple && !m_font.Info().IsSymbolic)
        m_font.Head().TopDict.CopyTo(m_topDict, Encoding);
    else
        m_encoding = MakeEncoding(sids);
}

Bytes CSubsetWriter::MakeEncoding(std::span<const uint16_t> sids) const
{
    // Glyph 0 and the parts of accented glyphs get no code.
    const auto coded = std::span(m_glyphs).subspan(1, std::min(m_codedCount - 1, kMostCodes));
    const auto count = static_cast<uint8_t>(coded.size());
    // A single range from code 1 makes each code equal to its place. Three glyphs give 1, 1, 1, 2,
    // which is codes 1 to 3.
    if (m_form != TCFFSubsetForm::Simple && count != 0) return {1, 1, 1, static_cast<uint8_t>(count - 1)};

    Bytes encoding{0, count};
    Bytes supplements; // the further codes of a glyph
    for (size_t i = 0; i < coded.size(); ++i) {
        encoding.push_back(static_cast<uint8_t>(coded[i].Code));
        // If a glyph is wanted for codes 65 and 97, the list holds it with 65, and 97 becomes a
        // supplement of three bytes, the code and the SID. The SIDs begin at place 1 like the
        // coded glyphs, so both share the index.
        for (const TSubsetGlyph& other : m_wanted) {
            if (other.Glyph != coded[i].Glyph || other.Code == coded[i].Code) continue;
            supplements.push_back(static_cast<uint8_t>(other.Code));
            AppendBigEndian(supplements, sids[i], 2);
        }
    }
    if (supplements.empty()) return encoding;
    encoding.front() = kCFFHasSupplements;
    encoding.push_back(static_cast<uint8_t>(supplements.size() / 3));
    Append(encoding, supplements);
    return encoding;
}

void CSubsetWriter::DescribeCIDKeyed()
{
    std::vector<uint16_t> cids;
    std::map<size_t, uint8_t> newFontDicts;
    Bytes fdSelect{0};
    for (const TSubsetGlyph& glyph : m_glyphs) {
        // Unless the codes serve as CIDs, each CID is the glyph's place.
        cids.push_back(m_form == TCFFSubsetForm::ByCode ? glyph.Code : static_cast<uint16_t>(cids.size()));
        const size_t index = m_font.FontDictIndex(glyph.Glyph);
        // Only Font DICTs in use are copied, numbered as they first appear: glyphs with the old
        // DICTs 7, 2, 7 get 0, 1, 0.
        const auto [entry, isNew] = newFontDicts.try_emplace(index, static_cast<uint8_t>(m_fontDicts.size()));
        if (isNew) m_fontDicts.push_back(CopyFontDict(m_font.FontDicts()[index]));
        fdSelect.push_back(entry->second);
    }
    if (m_fontDicts.size() == 1 && m_glyphs.size() >= 4) {
        fdSelect = {3, 0, 1, 0, 0, 0}; // one range, from glyph 0 on
        // The glyph count closes the range, as ReadFDSelect expects behind the last Font DICT.
        AppendBigEndian(fdSelect, m_glyphs.size(), 2);
    }
    m_encoding = std::move(fdSelect);
    m_charset = MakeCharset(std::span(cids).subspan(1));

    // ROS must be the first key in the Top DICT of a CID-keyed font, so it goes in before the
    // copied ones.
    AppendDictEntry(m_topDict, ROS, {AddString("Adobe"), AddString("Identity"), 0});
    CopyDict(m_topDict, m_font.Head().TopDict);
    // One more than the highest CID, added as size_t so that 65535 gives 65536 and not 0.
    AppendDictEntry(m_topDict, CIDCount, {std::ranges::max(cids) + size_t{1}});
}

// The DICTs tell where things lie that follow them, and grow with these numbers. So the program is laid out again
// until nothing moves any more. The Private DICTs stand before the FDArray, which therefore needs no such care.
Bytes CSubsetWriter::Assemble(std::string_view name) const
{
    // The last byte, the size of offsets, is filled in when the length of the program is known.
    Bytes start{1, m_font.Head().MinorVersion, 4, 0};
    AppendCFFIndex(start, std::array{Bytes(name.begin(), name.end())});
    Bytes strings;
    AppendCFFIndex(strings, m_strings);
    AppendCFFIndex(strings, {}); // the global subroutines
    Bytes charStrings;
    AppendCFFIndex(charStrings, m_charStrings);

    for (size_t headSize = 0;;) {
        Bytes top = m_topDict;
        Bytes body;
        const auto place = [&](TCFFKey key, const Bytes& table) {
            // The offset is taken before the table is appended, so it is where the table begins.
            AppendDictEntry(top, key, {headSize + body.size()});
            Append(body, table);
        };
        place(Charset, m_charset);
        if (!m_encoding.empty()) place(m_font.IsCIDKeyed() ? FDSelect : Encoding, m_encoding);
        place(CharStrings, charStrings);
        std::vector<Bytes> fontDicts;
        for (const TFontDict& font : m_fontDicts) {
            // A CID-keyed font has a Private DICT for each Font DICT, while the other kind names
            // its only one in the Top DICT.
            Bytes& owner = m_font.IsCIDKeyed() ? fontDicts.emplace_back(font.Dict) : top;
            AppendDictEntry(owner, Private, {font.Private.size(), headSize + body.size()});
            Append(body, font.Private);
        }
        if (m_font.IsCIDKeyed()) {
            Bytes fdArray;
            AppendCFFIndex(fdArray, fontDicts);
            place(FDArray, fdArray);
        }

        Bytes program = start;
        AppendCFFIndex(program, std::array{top});
        Append(program, strings);
        // The offsets above assumed the head size of the previous round. If the head came out as
        // 200 bytes, the next round counts from 200, which may lengthen the Top DICT and need
        // another round. A larger head never shortens an offset, so the sizes settle, and the body
        // is appended only when they agree.
        if (std::exchange(headSize, program.size()) != program.size()) continue;
        Append(program, body);
        program[3] = CFFOffsetSize(program.size() + 1);
        return program;
    }
}

} // namespace

// The writer refers to the font and the glyphs without copying them, so it lives only for this
// call.
TCFFSubset WriteCFFSubset(const CCFF& font, std::span<const TSubsetGlyph> glyphs, std::string_view name,
                          TCFFSubsetForm form)
{
    return CSubsetWriter(font, glyphs, form).Write(name);
}

} // namespace DRV_FONT
