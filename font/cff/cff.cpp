/*
 * Reads a CFF font program and hands out the widths and outlines of its glyphs. The constructor
 * reads the head and the global subroutines in stream order, then follows offsets to the
 * charstrings, the charset and the Font DICTs. A name-keyed font gets one Font DICT made from its
 * Top DICT, so that the glyph methods treat both kinds alike: they pick the glyph's Font DICT and
 * run its charstring within a budget of steps. The constructor throws on a structure it can't use,
 * while a damaged glyph is logged when its width or outline is asked for, and the font stays
 * usable.
 */
#include "font/cff/cff.h"

#include "core/base/bytes.h"
#include "core/errors/work_limits.h"
#include "font/cff/cff_glyph_tables.h"
#include "font/cff/type2_path.h"
#include "font/encodings/glyph_names.h"

#include <algorithm>
#include <functional>

namespace DRV_FONT {

using namespace DOCDRV;

namespace {

constexpr const char* kLogSource = "font/drv_cff";
constexpr size_t kMostFontDicts = 256; // that FDSelect can name

uint64_t OffsetOf(const CCFFDict& dict, TCFFKey key)
{
    // Within 32 bits, the sum of two such offsets, as for the local subroutines, can't overflow 64
    // bits.
    return Saturate<uint32_t>(dict.Number(key));
}

// The reader comes by value, so that the seek doesn't need a caller's reader that can be changed.
CCFFIndex ReadIndexAt(ByteReader in, uint64_t offset)
{
    in.Seek(offset);
    return CCFFIndex(in);
}

// The usual one where it can't be used.
std::optional<CMatrix> ReadMatrix(const CCFFDict& dict, const CMatrix& usual)
{
    // An absent matrix differs from an unusable one: ReadFontDict joins two matrices only when
    // both DICTs have an entry.
    if (!dict.Has(TCFFKey::FontMatrix)) return std::nullopt;
    const auto numbers = dict.Numbers(TCFFKey::FontMatrix, 6);
    const CMatrix matrix{numbers[0], numbers[1], numbers[2], numbers[3], numbers[4], numbers[5]};
    // A determinant of 0 would squash each glyph to a line or a point.
    return matrix.Determinant() != 0 ? matrix : usual;
}

// A glyph of a CID-keyed font goes through the matrix of its Font DICT and then through that of the Top DICT. Many
// fonts have the step from units to ems in both, and mean it once.
CMatrix JoinMatrices(const CMatrix& own, const CMatrix& top)
{
    // With 0.001 in both, the product is 0.000001, and the factor 1000 brings it back to 0.001.
    // With 0.001 and 1, only one leads to ems and the product stays as it is.
    const auto leadsToEms = [](const CMatrix& matrix) { return matrix.Scale() < 0.01; };
    CMatrix product = CMatrix::Product(own, top);
    if (leadsToEms(own) && leadsToEms(top)) product.Multiply({1000, 0, 0, 1000, 0, 0});
    return product;
}

void ReadPrivateDict(const ByteReader& in, CCFF::TFontDict& font)
{
    if (!font.Dict.Has(TCFFKey::Private)) return;
    const auto place = font.Dict.Numbers(TCFFKey::Private, 2);
    const uint64_t size = Saturate<uint32_t>(place[0]);
    const uint64_t offset = Saturate<uint32_t>(place[1]);
    if (size == 0 || offset == 0) return;
    const auto data = in.Window(offset, size);
    // A Private DICT cut off by the end of the data is refused, not read in part.
    if (data.size() < size) throw CDrvException(Error::ErrorReadingFont);
    font.Private = CCFFDict(data);
    font.DefaultWidth = font.Private.Number(TCFFKey::DefaultWidthX);
    font.NominalWidth = font.Private.Number(TCFFKey::NominalWidthX);
    // This offset counts from the start of the Private DICT, not of the font; 0 means that there
    // are no local subroutines.
    if (const uint64_t subrs = OffsetOf(font.Private, TCFFKey::Subrs)) font.Subrs = ReadIndexAt(in, offset + subrs);
}

} // namespace

TCFFHead::TCFFHead(ByteReader& in)
{
    const uint8_t majorVersion = in.U8();
    MinorVersion = in.U8();
    const uint8_t headerSize = in.U8();
    const uint8_t offsetSize = in.U8();
    if (majorVersion != 1 || headerSize < 4 || offsetSize > 4) throw CDrvException(Error::ErrorReadingFont);
    // The header gives its own size and may be longer than the four bytes read so far.
    in.Seek(headerSize);
    const CCFFIndex names(in);
    const CCFFIndex topDicts(in);
    if (names.Count() == 0 || topDicts.Count() == 0) throw CDrvException(Error::ErrorReadingFont);
    Name = WithoutSubsetTags(TextOf(names[0]));
    TopDict = CCFFDict(topDicts[0]);
    Strings = CCFFIndex(in);
}

std::optional<TCIDSystemInfo> TCFFHead::CIDSystemInfo() const
{
    if (!TopDict.Has(TCFFKey::ROS)) return std::nullopt;
    const auto numbers = TopDict.Numbers(TCFFKey::ROS, 3);
    const auto text = [&](double sid) { return std::string(GetCFFString(Strings, Saturate<uint16_t>(sid))); };
    return TCIDSystemInfo{text(numbers[0]), text(numbers[1]), Saturate<int32_t>(numbers[2])};
}

// Members are initialized in the order of their declaration, so m_head must be declared before
// m_globalSubrs: it leaves the reader behind the strings, where the global subroutines begin.
CCFF::CCFF(ByteReader in, CErrorLog& log, uint16_t unitsPerEm)
    : m_log(log),
      m_programSize(static_cast<size_t>(in.Size())),
      m_usualMatrix{1.0 / unitsPerEm, 0, 0, 1.0 / unitsPerEm, 0, 0},
      m_head(in),
      m_globalSubrs(in)
{
    const CCFFDict& top = m_head.TopDict;
    if (top.Has(TCFFKey::CharStrings)) m_charStrings = ReadIndexAt(in, OffsetOf(top, TCFFKey::CharStrings));
    if (GlyphCount() == 0) throw CDrvException(Error::ErrorReadingFont);
    m_charset = ReadCFFCharset(in, OffsetOf(top, TCFFKey::Charset), GlyphCount(), IsCIDKeyed());
    // Both ways need the charset: one for names and encoding, the other to map CIDs to glyphs.
    // They also fill m_fontDicts, whose first entry Describe uses.
    if (IsCIDKeyed())
        ReadCIDKeyed(in);
    else
        ReadNameKeyed(in);
    Describe();
}

CCFF::TFontDict CCFF::ReadFontDict(const ByteReader& in, CCFFDict dict) const
{
    TFontDict font;
    font.Dict = std::move(dict);
    const auto own = ReadMatrix(font.Dict, m_usualMatrix);
    // In a name-keyed font the Font DICT is the Top DICT itself, and taking its matrix here too
    // would apply it twice.
    const auto top = IsCIDKeyed() ? ReadMatrix(m_head.TopDict, m_usualMatrix) : std::nullopt;
    font.Matrix = own && top ? JoinMatrices(*own, *top) : own.value_or(top.value_or(m_usualMatrix));
    font.UnitsPerEm = UnitsPerEm(font.Matrix.a); // of widths: a narrowed font has others upwards
    const double type = font.Dict.Number(TCFFKey::CharstringType, 2);
    if (type != 1 && type != 2) throw CDrvException(Error::UnknownCharstringFormat);
    font.HasType1CharStrings = type == 1;
    ReadPrivateDict(in, font);
    return font;
}

void CCFF::ReadNameKeyed(const ByteReader& in)
{
    m_fontDicts.push_back(ReadFontDict(in, m_head.TopDict));
    const uint64_t encoding = OffsetOf(m_head.TopDict, TCFFKey::Encoding);
    m_encoding = ReadCFFEncoding(in, encoding, m_charset);
    // Up to kCFFExpertEncoding the number names a predefined encoding; above that it's the offset
    // of the font's own.
    m_info.IsSymbolic = encoding > kCFFExpertEncoding;

    std::vector<std::string_view> names;
    for (const uint16_t sid : m_charset) names.push_back(GetCFFString(m_head.Strings, sid));
    SetGlyphNames(std::move(names));
}

void CCFF::ReadCIDKeyed(ByteReader in)
{
    const CCFFDict& top = m_head.TopDict;
    const CCFFIndex fdArray =
        top.Has(TCFFKey::FDArray) ? ReadIndexAt(in, OffsetOf(top, TCFFKey::FDArray)) : CCFFIndex();
    if (fdArray.Count() == 0) throw CDrvException(Error::ErrorReadingFont);
    for (size_t i = 0; i < std::min(fdArray.Count(), kMostFontDicts); ++i)
        m_fontDicts.push_back(ReadFontDict(in, CCFFDict(fdArray[i])));

    m_fdSelect = ReadFDSelect(in, OffsetOf(top, TCFFKey::FDSelect), GlyphCount());
    // Such an index is only logged, because FontDictIndex replaces it with 0.
    if (std::ranges::max(m_fdSelect) >= m_fontDicts.size())
        m_log.Add(kLogSource, "CFF font contains an invalid FDSelect index!");

    // CIDs 0, 5 and 9 give ten entries: 5 leads to glyph 1, 9 to glyph 2 and the others to glyph
    // 0. If a CID comes twice, the later glyph wins.
    m_glyphOfCID.resize(std::ranges::max(m_charset) + size_t{1});
    for (size_t glyph = 1; glyph < m_charset.size(); ++glyph)
        m_glyphOfCID[m_charset[glyph]] = static_cast<uint16_t>(glyph);
}

void CCFF::Describe()
{
    const CCFFDict& top = m_head.TopDict;
    const int32_t unitsUpwards = UnitsPerEm(m_fontDicts.front().Matrix.d);
    // With 2048 units per em, -205 units become -100. The defaults below are in glyph units too
    // and are scaled alike.
    const auto thousandths = [&](double units) { return SaturateRound<int16_t>(units * 1000 / unitsUpwards); };
    m_info.Name = m_head.Name;
    m_info.IsFixedPitch = top.Number(TCFFKey::IsFixedPitch) != 0;
    m_info.ItalicAngle = Saturate<int16_t>(top.Number(TCFFKey::ItalicAngle));
    m_info.Style.Italic = m_info.ItalicAngle != 0;
    m_info.UnderlinePos = thousandths(top.Number(TCFFKey::UnderlinePosition, -100));
    m_info.UnderlineSize = thousandths(top.Number(TCFFKey::UnderlineThickness, 50));
    const auto box = top.Numbers(TCFFKey::FontBBox, 0);
    if (box.size() == m_info.BoundingBox.size()) std::ranges::transform(box, m_info.BoundingBox.begin(), thousandths);
    m_info.Descent = m_info.BoundingBox[1];
    m_info.Ascent = m_info.BoundingBox[3];
}

uint16_t CCFF::CIDToGID(uint16_t cid) const
{
    if (!IsCIDKeyed()) return IRasterFont::CIDToGID(cid);
    return cid < m_glyphOfCID.size() ? m_glyphOfCID[cid] : 0;
}

size_t CCFF::FontDictIndex(uint16_t glyph) const
{
    // Index 0 is there in every constructed font, since ReadCIDKeyed throws when it finds no Font
    // DICT.
    return glyph < m_fdSelect.size() && m_fdSelect[glyph] < m_fontDicts.size() ? m_fdSelect[glyph] : 0;
}

CType2CharString CCFF::CharString(uint16_t glyph, WorkBudget& budget) const
{
    const TFontDict& font = m_fontDicts[FontDictIndex(glyph)];
    // Thrown for each glyph and not on loading, so such a font still opens and its glyphs get the
    // default width.
    if (font.HasType1CharStrings) throw CDrvException(Error::NotImplemented);
    return {m_charStrings[glyph], m_globalSubrs, font.Subrs, budget};
}

uint16_t CCFF::FindStandardGlyph(uint8_t code) const
{
    return FindGlyphByName(StdEncodingGlyphName(code));
}

void CCFF::LogDamagedGlyph(const CDrvException& error) const
{
    m_log.Add(kLogSource, LogText(error.Code()));
}

uint16_t CCFF::GetGlyphWidth(uint16_t glyph) const
{
    if (glyph >= GlyphCount()) return 0;
    const TFontDict& font = m_fontDicts[FontDictIndex(glyph)];
    double width = font.DefaultWidth;
    try {
        WorkBudget budget(Limits::kWidthSteps);
        CType2CharString charString = CharString(glyph, budget);
        // A Type 2 charstring has its width before the operands of its first operator that clears
        // the stack, so it needn't run to its end.
        charString.Next();
        // The charstring holds the difference from the nominal width: 20 with a nominal width of
        // 500 gives 520. Without one, or after an error, the default width stays.
        if (const auto own = charString.Width()) width = font.NominalWidth + *own / double{CType2CharString::kOne};
    } catch (const CDrvException& error) {
        LogDamagedGlyph(error);
    }
    return WidthInThousandths(width, font.UnitsPerEm);
}

void CCFF::GetGlyphOutline(uint16_t glyph, const TGlyphMatrix& matrix, TGlyphOutline& outline) const
{
    const size_t sizeBefore = outline.size();
    WorkBudget budget(Limits::kGlyphSteps);
    try {
        Draw(glyph, matrix, outline, budget);
    } catch (const CDrvException& error) {
        // Takes back what the broken glyph had added, but keeps what the caller had in the outline
        // before.
        outline.resize(sizeBefore);
        LogDamagedGlyph(error);
    }
    // Steps of a failed glyph count as well, as they cost the same work.
    outline.Steps += Limits::kGlyphSteps - budget.Left();
}

bool CCFF::CanDrawMostGlyphs() const
{
    constexpr size_t kSample = 32;
    // At most 32 glyphs are tried, spread over the font: 1000 glyphs give a step of 32 and 32
    // tries, 20 glyphs a step of 1 and 20 tries.
    const size_t step = GlyphCount() / kSample + 1;
    WorkBudget budget(Limits::kGlyphSteps);
    size_t drawn = 0, damaged = 0;
    for (size_t glyph = 0; glyph < GlyphCount() && budget.Left() > 0; glyph += step) {
        TGlyphOutline outline;
        try {
            // Fonts are also cut down by overwriting the glyphs that nobody shows with zeros.
            const auto charString = m_charStrings[glyph];
            // No two neighbouring bytes differ, so the charstring is one repeated byte or empty;
            // it counts as drawn.
            const bool isBlanked = std::ranges::adjacent_find(charString, std::not_equal_to()) == charString.end();
            if (!isBlanked) Draw(static_cast<uint16_t>(glyph), {}, outline, budget);
            ++drawn;
        } catch (const CDrvException&) {
            ++damaged;
        }
    }
    return damaged <= drawn;
}

// Draws a glyph and, where its charstring names a base and an accent by their standard codes, adds
// both to the same outline. Errors pass to the caller, which has to deal with an outline drawn in
// part.
void CCFF::Draw(uint16_t glyph, const TGlyphMatrix& matrix, TGlyphOutline& outline, WorkBudget& budget) const
{
    CGlyphPen pen(m_fontDicts[FontDictIndex(glyph)].Matrix, matrix, outline);
    const auto drawAt = [&](uint16_t part, double x, double y) {
        CType2CharString charString = CharString(part, budget);
        // Type 2 moves are relative to the current point, so each part needs its own start;
        // otherwise the accent would begin where the base ended.
        pen.MoveTo(x, y);
        DrawType2Path(charString, pen);
        return charString.Accented();
    };
    const auto accented = drawAt(glyph, 0, 0);
    if (!accented || IsCIDKeyed()) return;
    // The parts can't have parts themselves.
    if (drawAt(FindStandardGlyph(accented->BaseCode), 0, 0) ||
        drawAt(FindStandardGlyph(accented->AccentCode), accented->AccentX, accented->AccentY))
        throw CDrvException(Error::ErrorReadingFont);
}

} // namespace DRV_FONT
