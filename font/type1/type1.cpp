/*
 * Turns a Type 1 program into a font that can be measured, drawn and written out again. The
 * constructor reads the header and the glyph names, resolves the encoding and then derives the
 * font's description, partly by drawing glyphs. Draw runs the charstrings for outlines and throws
 * on damage; GetGlyphOutline and GetGlyphWidth catch that and log it, while MeasureAllGlyphs lets
 * it end the loading. Each of these runs spends from a WorkBudget, which bounds the work that a
 * program can demand.
 */
#include "font/type1/type1.h"

#include "core/errors/work_limits.h"
#include "core/graphics/flatten_bezier.h"
#include "font/encodings/glyph_names.h"
#include "font/type1/type1_charstring.h"

#include <algorithm>
#include <utility>

namespace DRV_FONT {

using namespace DOCDRV;

namespace {

using TBox = std::array<int16_t, 4>;

// Coordinates come in 1/64 units, so 44800 counts as 700. Curves are followed along their
// vertices, because control points may lie outside the shape. The box only grows, and callers
// start it with zeros, so it includes the origin.
void Widen(TBox& box, const TGlyphOutline& outline)
{
    const auto add = [&](int32_t x, int32_t y) {
        const auto left = Saturate<int16_t>(x / 64.0);
        const auto bottom = Saturate<int16_t>(y / 64.0);
        box = {std::min(box[0], left), std::min(box[1], bottom), std::max(box[2], left), std::max(box[3], bottom)};
    };
    for (size_t i = 0; i < outline.size(); ++i) {
        if (outline[i].kind != TPointKind::Cubic) {
            add(outline[i].x, outline[i].y);
            continue;
        }
        // A curve starts at the point before its three cubic ones, so an outline mustn't begin
        // with a cubic point. Adding 2 below, besides the step of the loop, passes over all three.
        const auto p = std::span(outline).subspan(i - 1, 4);
        TCubicSteps steps(p[0].x, p[0].y, p[1].x, p[1].y, p[2].x, p[2].y, p[3].x, p[3].y);
        for (int32_t x = 0, y = 0; steps.NextVertex(x, y);) add(x, y);
        i += 2;
    }
}

const char* TextOfDamage(int32_t error)
{
    switch (error) {
    case Error::StackOverflow: return "Type1 font causes a stack overflow!";
    case Error::StackUnderflow: return "Type1 font causes a stack underflow!";
    case Error::RecursionTooDeep: return "Type1 font exceeds maximum recursion depth!";
    default: return LogText(error);
    }
}

} // namespace

// The header is read from m_clearText, not from the parts, whose text has been moved away by then.
// This relies on the order in which the members are declared.
CType1::CType1(TType1Parts parts, CErrorLog& log, TType1Origin origin)
    : m_log(log),
      m_clearText(std::move(parts.ClearText)),
      m_header(ReadType1Header(m_clearText, origin)),
      m_private(std::move(parts.Private)),
      m_unitsPerEm(UnitsPerEm(m_header.Matrix.a))
{
    // A font file must be complete, while a program of another origin may end early.
    if (origin == TType1Origin::File && m_private.IsCutOff()) throw CDrvException(Error::ErrorReadingFont);
    std::vector<std::string_view> names;
    for (const CType1Private::TGlyph& glyph : m_private.Glyphs()) names.push_back(glyph.Name);
    // Has to come before the encoding, which is resolved by searching these names. Their order is
    // that of the glyphs.
    SetGlyphNames(std::move(names));
    std::ranges::transform(m_header.Encoding, m_encoding.begin(), [&](auto name) { return FindGlyphByName(name); });
    if (m_header.Info.IsSymbolic) TakeCodesForCharacters();
    Describe(origin);
}

// Runs last in the constructor, since it looks up glyphs and measures them. Lengths become
// thousandths of an em.
void CType1::Describe(TType1Origin origin)
{
    m_info = m_header.Info;
    const auto scale = [&](int16_t& length) { length = Saturate<int16_t>(length * 1000.0 / m_unitsPerEm); };
    std::ranges::for_each(m_info.BoundingBox, scale);
    scale(m_info.UnderlinePos);
    scale(m_info.UnderlineSize);
    // References into m_info, so top and bottom below already have the measured values when the
    // box gets replaced.
    auto& [left, bottom, right, top] = m_info.BoundingBox;
    if (origin == TType1Origin::File) {
        // Measured even when the header has a usable box, because this is also the check that
        // throws for damaged glyphs.
        const TBox measured = MeasureAllGlyphs();
        if (left >= right || bottom >= top) m_info.BoundingBox = measured;
    }

    // The bottom is usually negative: 750 and -250 give 500. That stands in for a missing cap
    // height, 350 for the x-height, and the strikeout line goes to 250.
    const auto height = Saturate<int16_t>(top + bottom);
    m_info.Ascent = top;
    m_info.Descent = bottom;
    m_info.CapHeight = TopOf('H', height);
    m_info.XHeight = Saturate<uint16_t>(TopOf('x', Saturate<int16_t>(height * 0.7)));
    m_info.StrikeOutPos = static_cast<int16_t>(height >> 1);
    m_info.MissingWidth = GetGlyphWidth(0);
    if (m_info.UnderlineSize < 1) m_info.UnderlineSize = 50;
    if (m_info.UnderlinePos == 0) m_info.UnderlinePos = -100;
    // Taken after the default for the underline is set, so that it gets a usable size too.
    m_info.StrikeOutSize = m_info.UnderlineSize;

    m_info.FirstChar = ' ';
    const auto& names = m_header.Encoding;
    const auto isNamed = [](std::string_view name) { return !name.empty(); };
    if (m_info.IsSymbolic && std::ranges::any_of(names, isNamed)) {
        m_info.FirstChar = static_cast<uint8_t>(std::ranges::find_if(names, isNamed) - names.begin());
        // The distance to rend() is one more than the index: with the last name at code 251 it's
        // 252. The test above ensures that both searches find something.
        m_info.LastChar = static_cast<uint8_t>(names.rend() - std::find_if(names.rbegin(), names.rend(), isNamed) - 1);
    }
}

// Throws for a damaged glyph: such a font shouldn't go into a document.
TBox CType1::MeasureAllGlyphs() const
{
    // One budget for all glyphs together, so that many costly glyphs can't add up without limit.
    WorkBudget budget(Limits::kAllGlyphSteps.For(m_private.Size()));
    TBox box{};
    TGlyphOutline outline;
    try {
        for (size_t glyph = 0; glyph < GlyphCount(); ++glyph) {
            outline.clear();
            Draw(static_cast<uint16_t>(glyph), {}, outline, budget);
            Widen(box, outline);
        }
    } catch (const CDrvException& error) {
        throw CDrvException(error.Code() == Error::RecursionTooDeep ? Error::StackOverflow : error.Code());
    }
    return box;
}

// The height of a letter over the baseline. A symbolic font, a missing or damaged glyph, or one
// that doesn't rise above the baseline yields the substitute.
int16_t CType1::TopOf(char32_t character, int16_t missing) const
{
    const uint16_t glyph = m_info.IsSymbolic ? 0 : FindGlyph(character);
    TGlyphOutline outline;
    if (glyph != 0) GetGlyphOutline(glyph, {}, outline);
    TBox box{};
    Widen(box, outline);
    return box[3] != 0 ? box[3] : missing;
}

void CType1::LogDamagedGlyph(const CDrvException& error) const
{
    m_log.Add("font/drv_type1", TextOfDamage(error.Code()));
}

// Gives 0 for an index out of range and for a damaged glyph, which is also logged.
uint16_t CType1::GetGlyphWidth(uint16_t glyph) const
{
    if (glyph >= GlyphCount()) return 0;
    try {
        WorkBudget budget(Limits::kWidthSteps);
        CType1CharString charString(m_private, budget);
        return WidthInThousandths(charString.ReadWidth(m_private.Glyphs()[glyph].CharString), m_unitsPerEm);
    } catch (const CDrvException& error) {
        LogDamagedGlyph(error);
        return 0;
    }
}

void CType1::GetGlyphOutline(uint16_t glyph, const TGlyphMatrix& matrix, TGlyphOutline& outline) const
{
    if (glyph >= GlyphCount()) return;
    // The outline may already hold points of the caller. On damage, just those added here are
    // removed.
    const size_t sizeBefore = outline.size();
    WorkBudget budget(Limits::kGlyphSteps);
    try {
        Draw(glyph, matrix, outline, budget);
    } catch (const CDrvException& error) {
        outline.resize(sizeBefore);
        LogDamagedGlyph(error);
    }
    // Counted after a failure as well, so the caller learns of work that led to nothing.
    outline.Steps += Limits::kGlyphSteps - budget.Left();
}

// Draws a glyph, and when its charstring names a base and an accent, both of those with the same
// pen and budget. What was drawn before an exception stays in the outline for the caller to
// discard.
void CType1::Draw(uint16_t glyph, const TGlyphMatrix& matrix, TGlyphOutline& outline, WorkBudget& budget) const
{
    CGlyphPen pen(m_header.Matrix, matrix, outline);
    const auto drawAt = [&](uint16_t part, double x, double y) {
        pen.MoveTo(x, y);
        return CType1CharString(m_private, budget).Draw(m_private.Glyphs()[part].CharString, pen);
    };
    // The codes refer to the standard encoding, not to that of the font. One outside 0 to 255
    // leads to glyph 0, which counts as not found.
    const auto findPart = [&](int32_t code) -> uint16_t {
        return std::in_range<uint8_t>(code) ? FindGlyphByName(StdEncodingGlyphName(static_cast<uint8_t>(code))) : 0;
    };
    const auto parts = drawAt(glyph, 0, 0);
    if (!parts) return;
    const uint16_t base = findPart(parts->BaseCode);
    const uint16_t accent = findPart(parts->AccentCode);
    if (base == 0 || accent == 0) return;
    // The parts can't have parts themselves.
    if (drawAt(base, 0, 0) || drawAt(accent, parts->AccentX, parts->AccentY))
        throw CDrvException(Error::ErrorReadingFont);
}

TType1FontFile CType1::WriteFontProgram(std::span<const TSubsetGlyph> glyphs) const
{
    std::map<uint16_t, Bytes> changed;
    for (const TSubsetGlyph& glyph : glyphs) {
        // Tested before the range check below, which could otherwise skip it. A blank without a
        // width gets 0.
        if (glyph.Glyph == kBlankGlyph) {
            changed[kBlankGlyph] = CType1CharString::Blank(WidthInUnits(glyph.Width.value_or(0), m_unitsPerEm));
            continue;
        }
        if (!glyph.Width || glyph.Glyph >= GlyphCount() || *glyph.Width == GetGlyphWidth(glyph.Glyph)) continue;
        const auto charString = m_private.Glyphs()[glyph.Glyph].CharString;
        if (charString.empty()) continue;
        WorkBudget budget(Limits::kWidthSteps);
        // A later entry for the same glyph replaces an earlier one, as the program has one
        // charstring per glyph.
        changed[glyph.Glyph] =
            CType1CharString(m_private, budget).WithWidth(charString, WidthInUnits(*glyph.Width, m_unitsPerEm));
    }
    Bytes encrypted = m_private.Text(changed);
    EncryptType1(encrypted, kEexecKey);
    // The second length is taken after encryption, so it's that of the bytes appended next. Both
    // lengths together make up the size of the data.
    TType1FontFile file{m_clearText, m_clearText.size(), encrypted.size()};
    file.Data.insert(file.Data.end(), encrypted.begin(), encrypted.end());
    return file;
}

} // namespace DRV_FONT
