/*
 * Reads a font's names, style, bounding box, matrix and encoding from the clear text of a Type 1
 * program. CHeaderReader goes through the tokens and, at a known key, lets ReadValue take the
 * value behind it; other words are passed over. Broken number arrays and encodings go to Refuse,
 * which throws for a font file but lets the reading of an embedded program go on. Names that come
 * from the font's own encoding are views into the clear text, so that text must outlive the
 * header.
 */
#include "font/type1/type1_header.h"

#include "core/base/bytes.h"
#include "core/base/saturate.h"
#include "core/errors/error.h"
#include "core/syntax/keyword_table.h"
#include "core/syntax/scanner.h"
#include "font/cff/cff_glyph_tables.h"
#include "font/encodings/glyph_names.h"
#include "font/type1/type1_parts.h"

#include <charconv>
#include <cmath>
#include <utility>

namespace DRV_FONT {

using namespace DOCDRV;

namespace {

enum class TKey : uint8_t {
    Blend,
    Encoding,
    FamilyName,
    FontBBox,
    FontMatrix,
    FontName,
    FullName,
    IsFixedPitch,
    ItalicAngle,
    UnderlinePosition,
    UnderlineThickness,
    Weight,
};

constexpr auto kKeys = MakeKeywordTable<TKey>({
    {"/Blend", TKey::Blend},
    {"/Encoding", TKey::Encoding},
    {"/FamilyName", TKey::FamilyName},
    {"/FontBBox", TKey::FontBBox},
    {"/FontMatrix", TKey::FontMatrix},
    {"/FontName", TKey::FontName},
    {"/FullName", TKey::FullName},
    {"/isFixedPitch", TKey::IsFixedPitch},
    {"/ItalicAngle", TKey::ItalicAngle},
    {"/UnderlinePosition", TKey::UnderlinePosition},
    {"/UnderlineThickness", TKey::UnderlineThickness},
    {"/Weight", TKey::Weight},
});

// For a weight that is given but whose first word isn't in the table.
constexpr uint16_t kUnknownWeight = 500;
constexpr auto kWeights = MakeKeywordTable<uint16_t>({
    {"Thin", 100},     {"UltraLight", 200}, {"ExtraLight", 200}, {"Light", 300},     {"Book", 400},
    {"Regular", 400},  {"Normal", 400},     {"Medium", 500},     {"Demi", 600},      {"Semi", 600},
    {"DemiBold", 600}, {"SemiBold", 600},   {"Bold", 700},       {"ExtraBold", 800}, {"Heavy", 800},
    {"Black", 900},    {"Ultra", 900},      {"UltraBlack", 900}, {"Fat", 1000},      {"ExtraBlack", 900},
});

std::string_view Latin1GlyphName(uint8_t code)
{
    // The codes of Latin-1 are those of Unicode, so no table is needed. Control codes below the
    // space get no name.
    return code >= ' ' ? UnicodeToGlyphName(code) : "";
}

using TGlyphNames = std::string_view (*)(uint8_t code);
constexpr auto kEncodings = MakeKeywordTable<TGlyphNames>({
    {"StandardEncoding", StdEncodingGlyphName},
    {"ExpertEncoding", ExpertEncodingGlyphName},
    {"ISOLatin1Encoding", Latin1GlyphName},
});

class CHeaderReader
{
public:
    CHeaderReader(std::span<const uint8_t> text, TType1Origin origin) : m_in(text), m_origin(origin) {}

    TType1Header Read();

private:
    std::string_view Token();
    std::optional<double> Number();
    std::vector<double> Numbers(size_t count);
    CString Text();
    void ReadValue(TKey key);
    void ReadEncoding();
    void ReadEncodingEntry();
    void UseEncoding(TGlyphNames names);
    void Refuse(int32_t error) const;

    Scanner m_in;
    const TType1Origin m_origin;
    bool m_mayStepBack = true; // once, or the text would be read over and over
    TType1Header m_header;
};

TType1Header CHeaderReader::Read()
{
    // A font without an encoding of its own keeps these names and counts as symbolic. ReadEncoding
    // changes both.
    UseEncoding(StdEncodingGlyphName);
    m_header.Info.IsSymbolic = true;
    while (!m_in.AtEnd()) {
        if (const auto key = kKeys.Find(Token())) ReadValue(*key);
    }
    TFontInfo& info = m_header.Info;
    if (info.FamilyNames.First().IsEmpty()) info.FamilyNames.AddName(CString(info.Name));
    info.Style.Weight = info.Weight;
    // "DemiBold" with 600 isn't bold yet, "Bold" with 700 is.
    info.IsBold = info.Weight > 600;
    info.Style.Italic = std::fabs(info.ItalicAngle) > 0.01F;
    // The header is moved out, so a reader can be used only once.
    return std::move(m_header);
}

// Empty for a string or a procedure, in which nothing counts.
std::string_view CHeaderReader::Token()
{
    m_in.SkipSpacesAndComments();
    if (m_in.Peek() != '(' && m_in.Peek() != '{') return m_in.ReadToken();
    // Some fonts define themselves inside a procedure, which ends only in the encrypted part.
    const size_t start = m_in.Position();
    m_in.SkipValue();
    // The exchange is evaluated only when the skip has reached the end, so a procedure that closes
    // earlier doesn't use up the one step back. From start + 1, behind the bracket, the content is
    // read as ordinary tokens.
    if (m_in.AtEnd() && std::exchange(m_mayStepBack, false)) m_in.Seek(start + 1);
    return {};
}

// Unlike PDF, PostScript has exponents.
std::optional<double> CHeaderReader::Number()
{
    m_in.SkipSpacesAndComments();
    const std::string_view text = TextOf(m_in.Rest());
    double value = 0;
    const auto result = std::from_chars(text.data(), text.data() + text.size(), value);
    // ParseReal gets what from_chars refuses, such as "+5" with its leading plus. In turn,
    // from_chars accepts "inf" and "nan", which must not get into the font's measures.
    if (result.ec != std::errc() || !std::isfinite(value)) return m_in.ParseReal();
    m_in.Skip(static_cast<size_t>(result.ptr - text.data()));
    return value;
}

// None, unless there are that many.
std::vector<double> CHeaderReader::Numbers(size_t count)
{
    std::vector<double> numbers;
    // Both brackets occur, as in "/FontBBox {-168 -218 1000 898}". The closing one is no number
    // and so ends the loop. Without an opening one the result is empty, but nothing is refused.
    if (!m_in.Accept('[') && !m_in.Accept('{')) return numbers;
    while (const auto number = Number()) numbers.push_back(*number);
    // Surplus numbers stay in the result, so callers must take just as many as they need.
    if (numbers.size() >= count) return numbers;
    Refuse(Error::ErrorReadingFont);
    return {};
}

CString CHeaderReader::Text()
{
    Bytes text;
    m_in.ReadString(text);
    // A byte order mark of UTF-16, in either order, decides how the string is converted.
    const bool hasMark = TextOf(text).starts_with("\xFE\xFF") || TextOf(text).starts_with("\xFF\xFE");
    return hasMark ? CString::FromPdf(text) : CString(TextOf(text));
}

void CHeaderReader::ReadValue(TKey key)
{
    TFontInfo& info = m_header.Info;
    m_in.SkipSpacesAndComments();
    switch (key) {
    // This doesn't go through Refuse, so it stops embedded programs too.
    case TKey::Blend: throw CDrvException(Error::MultipleMasterFontsNotSupported);
    case TKey::Encoding: return ReadEncoding();
    case TKey::FontName:
        // The view of the token still has its slash, which is cut off after unescaping.
        if (m_in.Peek() == '/') info.Name = UnescapeName(m_in.ReadToken()).substr(1);
        return;
    case TKey::FamilyName: return info.FamilyNames.AddName(Text());
    case TKey::FullName: return info.FullNames.AddName(Text());
    case TKey::FontBBox:
        // An empty result leaves the bounding box as it was.
        if (const auto box = Numbers(4); !box.empty())
            std::ranges::transform(std::span(box).first(4), info.BoundingBox.begin(), Saturate<int16_t>);
        return;
    case TKey::FontMatrix:
        // A matrix whose determinant is zero would flatten all glyphs to a line or a point, so the
        // default of 0.001 stays in place.
        if (const auto m = Numbers(6); !m.empty() && m[0] * m[3] != m[1] * m[2])
            m_header.Matrix = {m[0], m[1], m[2], m[3], m[4], m[5]};
        return;
    case TKey::IsFixedPitch: info.IsFixedPitch = m_in.MatchKeyword("true"); return;
    case TKey::ItalicAngle:
        info.ItalicAngle = static_cast<float>(std::clamp(Number().value_or(0), -360.0, 360.0));
        return;
    case TKey::UnderlinePosition: info.UnderlinePos = Saturate<int16_t>(Number().value_or(0)); return;
    case TKey::UnderlineThickness: info.UnderlineSize = Saturate<int16_t>(Number().value_or(0)); return;
    case TKey::Weight: {
        const std::string words = Text().Ansi();
        // Only the first word counts: "(Bold Condensed)" gives 700.
        info.Weight = kWeights.Find(Scanner(words).ReadToken()).value_or(kUnknownWeight);
        return;
    }
    }
}

void CHeaderReader::UseEncoding(TGlyphNames names)
{
    for (size_t code = 0; code < m_header.Encoding.size(); ++code)
        m_header.Encoding[code] = names(static_cast<uint8_t>(code));
}

// The name of an encoding, an array of names, or an empty array with an entry "dup 65 /A put" for each glyph.
void CHeaderReader::ReadEncoding()
{
    auto& names = m_header.Encoding;
    const std::string_view first = Token();
    const auto standard = kEncodings.Find(first);
    // This comes before any change, so an embedded program with an unknown encoding keeps the
    // standard names.
    if (!standard && first != "[" && !ParsePostScriptInteger(first))
        return Refuse(Error::FontContainsInvalidOrDamagedEncoding);
    m_header.Info.IsSymbolic = !standard;
    // The standard names from Read must go, or codes that the font leaves out would keep them.
    names = {};
    if (standard) UseEncoding(*standard);

    // A usual form is "256 array 0 1 255 {1 index exch /.notdef put} for dup 65 /A put readonly
    // def". Token skips the procedure as a whole, so the words in it are neither taken for entries
    // nor for the end.
    for (size_t code = 0; !m_in.AtEnd();) {
        const std::string_view token = Token();
        if (token == "def" || token == "readonly" || token == "]") break;
        // Names in a literal array get their codes by position, from 0 on; those behind the 256th
        // are dropped.
        if (first == "[" && token.starts_with('/') && code < names.size()) names[code++] = token.substr(1);
        if (token == "dup") ReadEncodingEntry();
    }
    // In an embedded program Refuse returns, and the encoding stays empty.
    if (std::ranges::all_of(names, &std::string_view::empty)) Refuse(Error::FontContainsInvalidOrDamagedEncoding);
}

void CHeaderReader::ReadEncodingEntry()
{
    const auto code = ParsePostScriptInteger(Token());
    // A "dup" may also stand before something other than a code, so this is no error.
    if (!code) return;
    const std::string_view name = Token();
    // The range must be checked before the cast below, as the code becomes an index: -1 and 256
    // are both refused.
    if (*code < 0 || *code > UINT8_MAX || !name.starts_with('/'))
        return Refuse(Error::FontContainsInvalidOrDamagedEncoding);
    m_header.Encoding[static_cast<size_t>(*code)] = name.substr(1);
    // Even an encoding given by name counts as symbolic once a single entry changes it.
    m_header.Info.IsSymbolic = true;
}

void CHeaderReader::Refuse(int32_t error) const
{
    // For embedded programs this returns, so callers must go on with usable values.
    if (m_origin == TType1Origin::File) throw CDrvException(error);
}

} // namespace

TType1Header ReadType1Header(std::span<const uint8_t> clearText, TType1Origin origin)
{
    const std::string_view text = TextOf(clearText);
    if (origin == TType1Origin::File && !text.starts_with("%!PS-AdobeFont-1") && !text.starts_with("%!FontType"))
        throw CDrvException(Error::ErrorReadingFont);
    return CHeaderReader(clearText, origin).Read();
}

TFontInfo ReadType1HeaderInfo(std::span<const uint8_t> file)
{
    // The clear text lives only to the end of this statement and the names in Encoding point into
    // it, so just Info may leave.
    return ReadType1Header(SplitType1Program(file).ClearText, TType1Origin::File).Info;
}

} // namespace DRV_FONT
