/*
 * Runs the stack program that describes a Type 1 glyph, either just to learn its width or to send
 * its outline to a pen. Run splits the bytes into numbers, which go to the stack, and operators,
 * which Calculate carries out itself or passes on to DrawStep. Without a pen the run ends at the
 * operator that gives the width. No state is reset between runs, and m_hasEnded would stop a
 * second one at once, so an object serves for one charstring.
 */
#include "font/type1/type1_charstring.h"

#include "core/bytes/big_endian.h"
#include "font/glyphs/charstring_numbers.h"
#include "font/require.h"
#include "font/type1/type1_private.h"

#include <algorithm>
#include <utility>

namespace DRV_FONT {

using namespace DOCDRV;

namespace {

// Two-byte operators are lifted above the one-byte range so that one switch can take both: 12 7
// becomes 256 + 7 = 263, which is kSBW.
constexpr uint16_t kFirstEscaped = 256;

enum : uint16_t {
    kHStem = 1,
    kVStem = 3,
    kVMoveTo = 4,
    kRLineTo = 5,
    kHLineTo = 6,
    kVLineTo = 7,
    kRRCurveTo = 8,
    kClosePath = 9,
    kCallSubr = 10,
    kReturn = 11,
    kEscape = 12,
    kHSBW = 13,
    kEndChar = 14,
    kObsolete = 15,
    kRMoveTo = 21,
    kHMoveTo = 22,
    kVHCurveTo = 30,
    kHVCurveTo = 31,
    kInt32 = 255,
    kDotSection = kFirstEscaped,
    kVStem3 = kFirstEscaped + 1,
    kHStem3 = kFirstEscaped + 2,
    kSeac = kFirstEscaped + 6,
    kSBW = kFirstEscaped + 7,
    kDiv = kFirstEscaped + 12,
    kCallOtherSubr = kFirstEscaped + 16,
    kPop = kFirstEscaped + 17,
    kSetCurrentPoint = kFirstEscaped + 33,
};

// The OtherSubrs, which are PostScript procedures of known meaning.
enum : int32_t {
    kEndFlex = 0,
    kBeginFlex = 1,
    kAddFlexPoint = 2,
    kReplaceHints = 3,
    kCounterHints1 = 12,
    kCounterHints2 = 13,
};

// The glyph itself runs at depth 1, so subroutines can nest nine deep.
constexpr int kMostDepth = 10;

void AppendNumber(Bytes& out, int32_t value)
{
    // A number that the short form refuses takes five bytes: 100000 becomes 255 0 1 134 160.
    if (AppendShortNumber(out, value)) return;
    out.push_back(kInt32);
    AppendBigEndian(out, static_cast<uint32_t>(value), 4);
}

} // namespace

int32_t CType1CharString::ReadWidth(std::span<const uint8_t> charString)
{
    Run(charString, 1);
    return m_width.value_or(0);
}

std::optional<CType1CharString::TParts> CType1CharString::Draw(std::span<const uint8_t> charString, CGlyphPen& pen)
{
    m_pen = &pen;
    Run(charString, 1);
    return m_parts;
}

Bytes CType1CharString::WithWidth(std::span<const uint8_t> charString, int32_t width)
{
    Run(charString, 1);
    // Run sets m_rest at depth 1 only, so a width that stands in a subroutine is refused here.
    if (!m_width || !m_rest) throw CDrvException(Error::InconsistentGlyphWidths);
    Bytes copy;
    if (m_sideY == 0) {
        for (const int32_t number : {m_sideX, width}) AppendNumber(copy, number);
        copy.push_back(kHSBW);
    } else {
        // Begin doesn't keep the height that "sbw" gives, so it is written as 0.
        for (const int32_t number : {m_sideX, m_sideY, width, 0}) AppendNumber(copy, number);
        copy.insert(copy.end(), {kEscape, kSBW - kFirstEscaped});
    }
    copy.insert(copy.end(), m_rest->begin(), m_rest->end());
    return copy;
}

Bytes CType1CharString::Blank(int32_t width)
{
    Bytes charString;
    for (const int32_t number : {0, width}) AppendNumber(charString, number);
    charString.insert(charString.end(), {kHSBW, kEndChar});
    return charString;
}

void CType1CharString::Run(std::span<const uint8_t> charString, int depth)
{
    if (depth > kMostDepth) throw CDrvException(Error::RecursionTooDeep);
    for (ByteReader in(charString); !in.AtEnd() && !m_hasEnded;) {
        // The depth limit alone doesn't bound the work, as subroutines that call others several
        // times multiply at each level. So every number and operator costs budget.
        Require(m_budget.TrySpend());
        const uint8_t first = in.U8();
        if (first >= 32) {
            Push(first == kInt32 ? in.I32() : ReadShortNumber(first, in));
            Require(!in.Truncated());
            continue;
        }
        const uint16_t code = first == kEscape ? kFirstEscaped + in.U8() : first;
        // At depth 1 there is no caller to return to. A subroutine may also end without this
        // operator, when its bytes run out.
        if (code == kReturn) return Require(depth > 1);
        if (code == kCallSubr) {
            Run(m_font.Subroutine(Pop<1>().front()), depth + 1);
            continue;
        }
        Calculate(code);
        // The reader stands right behind the operator that ended the run. Without a pen that is
        // the one with the width, so m_rest is what WithWidth has to copy.
        if (m_hasEnded && depth == 1) m_rest = in.Rest();
    }
}

void CType1CharString::Push(int32_t value)
{
    if (m_count == m_stack.size()) throw CDrvException(Error::StackOverflow);
    m_stack[m_count++] = value;
}

// Gives the values in the order in which they were pushed: "10 2 div" yields the dividend 10 and
// the divisor 2.
template <size_t Count>
std::array<int32_t, Count> CType1CharString::Pop()
{
    if (m_count < Count) throw CDrvException(Error::StackUnderflow);
    m_count -= Count;
    std::array<int32_t, Count> values;
    std::copy_n(m_stack.data() + m_count, Count, values.begin());
    return values;
}

void CType1CharString::Calculate(uint16_t code)
{
    switch (code) {
    case kDiv: {
        const auto [dividend, divisor] = Pop<2>();
        Require(divisor != 0);
        return Push(Quotient(dividend, divisor));
    }
    case kCallOtherSubr: return CallOtherSubr();
    case kPop:
        if (m_results.empty()) throw CDrvException(Error::StackUnderflow);
        Push(m_results.back());
        return m_results.pop_back();
    case kHSBW: {
        const auto [sideX, width] = Pop<2>();
        return Begin(sideX, 0, width);
    }
    case kSBW: {
        const auto [sideX, sideY, width, height] = Pop<4>();
        return Begin(sideX, sideY, width);
    }
    case kSeac: {
        const auto [accentSide, dx, dy, base, accent] = Pop<5>();
        // With a side bearing of 50, a dx of 120 and an accentSide of 30, the accent is shifted by
        // 50 + 120 - 30 = 140.
        m_parts = {static_cast<double>(m_sideX) + dx - accentSide, static_cast<double>(dy), base, accent};
        m_hasEnded = true;
        return;
    }
    case kEndChar: m_hasEnded = true; return;
    default:
        // Path and hint operators clear the stack, while those above leave on it what the next
        // operator may need. Unknown codes are refused in DrawStep, hence only when there is a
        // pen.
        if (m_pen) DrawStep(code);
        m_count = 0;
    }
}

void CType1CharString::Begin(int32_t sideX, int32_t sideY, int32_t width)
{
    m_sideX = sideX;
    m_sideY = sideY;
    m_width = width;
    // This ends ReadWidth and WithWidth early, before any path operator is reached.
    m_hasEnded = !m_pen;
    if (m_pen) m_pen->Move(sideX, sideY);
}

void CType1CharString::DrawStep(uint16_t code)
{
    switch (code) {
    case kHMoveTo: return Move(Pop<1>().front(), 0);
    case kVMoveTo: return Move(0, Pop<1>().front());
    case kRMoveTo: {
        const auto [dx, dy] = Pop<2>();
        return Move(dx, dy);
    }
    case kHLineTo: return m_pen->Line(Pop<1>().front(), 0);
    case kVLineTo: return m_pen->Line(0, Pop<1>().front());
    case kRLineTo: {
        const auto [dx, dy] = Pop<2>();
        return m_pen->Line(dx, dy);
    }
    case kRRCurveTo: {
        const auto [dx1, dy1, dx2, dy2, dx3, dy3] = Pop<6>();
        return m_pen->Curve(dx1, dy1, dx2, dy2, dx3, dy3);
    }
    case kHVCurveTo: {
        const auto [dx1, dx2, dy2, dy3] = Pop<4>();
        return m_pen->Curve(dx1, 0, dx2, dy2, 0, dy3);
    }
    case kVHCurveTo: {
        const auto [dy1, dx2, dy2, dx3] = Pop<4>();
        return m_pen->Curve(0, dy1, dx2, dy2, dx3, 0);
    }
    case kSetCurrentPoint: // only ever follows a flex, which has ended at that point
    case kClosePath:
    case kObsolete:
    case kDotSection:
    case kHStem:
    case kVStem:
    case kHStem3:
    case kVStem3: return;
    default: throw CDrvException(Error::ErrorReadingFont);
    }
}

void CType1CharString::Move(double dx, double dy)
{
    // Within a flex the moves describe points of curves, so they add up in the last step and don't
    // reach the pen.
    if (m_flex.empty()) return m_pen->Move(dx, dy);
    m_flex.back().X += dx;
    m_flex.back().Y += dy;
}

void CType1CharString::CallOtherSubr()
{
    const auto [count, number] = Pop<2>();
    // A negative count turns into a huge one in the cast and is refused here as well.
    if (static_cast<size_t>(count) > m_count) throw CDrvException(Error::StackUnderflow);
    m_count -= static_cast<size_t>(count);
    const auto arguments = std::span(m_stack).subspan(m_count, static_cast<size_t>(count));
    m_results.clear();
    switch (number) {
    case kBeginFlex: return m_flex.assign(1, {});
    case kAddFlexPoint:
        if (!m_flex.empty()) m_flex.emplace_back();
        return;
    case kEndFlex:
        Require(count == 3);
        // "pop" takes from the back, so after "50 100 200 3 0 callothersubr" it pushes first 100,
        // then 200. That restores the order x, y for the operator that sets the current point.
        m_results = {arguments[2], arguments[1]};
        return EndFlex();
    // The argument is the number of a subroutine, which "pop" brings back for the "callsubr"
    // behind it.
    case kReplaceHints: Require(count == 1); return m_results.push_back(arguments.front());
    case kCounterHints1:
    case kCounterHints2: return;
    default: throw CDrvException(Error::ErrorReadingFont);
    }
}

// The first of the seven points is only for reference; the others make two curves.
void CType1CharString::EndFlex()
{
    // With m_flex empty, later moves reach the pen again.
    const std::vector<TStep> steps = std::exchange(m_flex, {});
    // The beginning makes one step and each of the seven points opens another, so there are eight,
    // of which the last stays unused.
    Require(steps.size() == 8 && m_pen);
    // The first control point is relative to the start of the flex, not to the reference point, so
    // two steps are added: (0, 50) and (10, -45) make (10, 5).
    m_pen->Curve(steps[0].X + steps[1].X, steps[0].Y + steps[1].Y, steps[2].X, steps[2].Y, steps[3].X, steps[3].Y);
    m_pen->Curve(steps[4].X, steps[4].Y, steps[5].X, steps[5].Y, steps[6].X, steps[6].Y);
}

} // namespace DRV_FONT
