/*
 * Runs a Type 2 charstring step by step and can write each step out again without subroutines.
 * Next reads bytes until it meets an operator that makes a glyph: numbers go onto a stack as 16.16
 * values, calls swap the reader for a subroutine's, and Calculate works on the stack. Finish then
 * splits off the width, counts stems and takes the mask bytes. Operands, Accented and CopyTo
 * describe that one operator until Next is called again, while the stem count, the width and the
 * storage carry over between calls.
 */
#include "font/cff/type2_charstring.h"

#include "core/base/saturate.h"
#include "core/bytes/big_endian.h"
#include "font/glyphs/charstring_numbers.h"

#include <algorithm>
#include <cmath>

namespace DRV_FONT {

using namespace DOCDRV;
using enum TType2Operator;

namespace {

constexpr uint16_t kFirstEscaped = 256;

// The operators that only serve the others.
enum : uint16_t {
    kCallSubr = 10,
    kReturn = 11,
    kEscape = 12,
    kBlend = 16,
    kInt16 = 28,
    kCallGSubr = 29,
    kFixed = 255,
    kDotSection = kFirstEscaped,
    kAnd = kFirstEscaped + 3,
    kOr = kFirstEscaped + 4,
    kNot = kFirstEscaped + 5,
    kStore = kFirstEscaped + 8,
    kAbs = kFirstEscaped + 9,
    kAdd = kFirstEscaped + 10,
    kSub = kFirstEscaped + 11,
    kDiv = kFirstEscaped + 12,
    kLoad = kFirstEscaped + 13,
    kNeg = kFirstEscaped + 14,
    kEq = kFirstEscaped + 15,
    kDrop = kFirstEscaped + 18,
    kPut = kFirstEscaped + 20,
    kGet = kFirstEscaped + 21,
    kIfElse = kFirstEscaped + 22,
    kRandom = kFirstEscaped + 23,
    kMul = kFirstEscaped + 24,
    kSqrt = kFirstEscaped + 26,
    kDup = kFirstEscaped + 27,
    kExch = kFirstEscaped + 28,
    kIndex = kFirstEscaped + 29,
    kRoll = kFirstEscaped + 30,
};

constexpr int32_t kOne = CType2CharString::kOne;

bool MakesGlyph(uint16_t code)
{
    // Codes that aren't listed here go to Calculate, which throws for those that it doesn't know
    // either.
    switch (static_cast<TType2Operator>(code)) {
    case HStem:
    case VStem:
    case VMoveTo:
    case RLineTo:
    case HLineTo:
    case VLineTo:
    case RRCurveTo:
    case EndChar:
    case HStemHM:
    case HintMask:
    case CntrMask:
    case RMoveTo:
    case HMoveTo:
    case VStemHM:
    case RCurveLine:
    case RLineCurve:
    case VVCurveTo:
    case HHCurveTo:
    case VHCurveTo:
    case HVCurveTo:
    case HFlex:
    case Flex:
    case HFlex1:
    case Flex1: return true;
    }
    return false;
}

// The two mask operators belong here because they may carry the operands of a vertical stem hint
// whose own operator was left out.
bool DeclaresStems(TType2Operator op)
{
    return op == HStem || op == VStem || op == HStemHM || op == VStemHM || op == HintMask || op == CntrMask;
}

// The shift rounds down, not towards zero: -1.5 is stored as -98304 and gives -2.
int32_t IntegerPart(int32_t value)
{
    return value >> 16;
}

int32_t Truth(bool value)
{
    return value ? kOne : 0;
}

// The result of an operator that makes one number of two.
int32_t Combine(uint16_t code, double a, double b)
{
    // Both numbers are raw 16.16 values, so a sum keeps the scale, a product must lose one factor
    // of kOne and a quotient must gain one: 1.5 times 2 is 98304 * 131072 / 65536 = 196608, which
    // is 3. Doubles hold what would overflow an int32_t on the way. Division by zero gives the
    // largest number with the sign of a.
    switch (code) {
    case kAnd: return Truth(a != 0 && b != 0);
    case kOr: return Truth(a != 0 || b != 0);
    case kEq: return Truth(a == b);
    case kAdd: return Saturate<int32_t>(a + b);
    case kSub: return Saturate<int32_t>(a - b);
    case kMul: return SaturateRound<int32_t>(a * b / kOne);
    default: return b != 0 ? SaturateRound<int32_t>(a * kOne / b) : a < 0 ? -INT32_MAX : INT32_MAX;
    }
}

} // namespace

// The indexes and the budget are held by reference, so they must outlive this object.
CType2CharString::CType2CharString(std::span<const uint8_t> charString, const CCFFIndex& globalSubrs,
                                   const CCFFIndex& localSubrs, WorkBudget& budget)
    : m_globalSubrs(globalSubrs), m_localSubrs(localSubrs), m_budget(budget), m_in(charString)
{}

TType2Operator CType2CharString::Next()
{
    // This drops the operands of the previous operator, so a caller must be done with them before
    // it calls again.
    m_count = m_first = 0;
    while (true) {
        // Each number, operator and return costs one unit, which bounds subroutines that call
        // others many times over.
        if (!m_budget.TrySpend()) throw CDrvException(Error::ErrorReadingFont);
        if (m_in.AtEnd()) {
            // Fonts that are cut down leave out the last "return" or "endchar".
            if (m_depth == 0) {
                // Numbers left over at the end aren't operands of EndChar. One is kept while the
                // width is still open, so that TakeWidth finds it; four or more would otherwise
                // pass for an accented glyph.
                m_count = std::min<size_t>(m_count, m_mayHaveWidth);
                return Finish(EndChar);
            }
            Return();
            continue;
        }
        uint16_t code = m_in.U8();
        if (code >= 32 || code == kInt16) {
            PushNumber(static_cast<uint8_t>(code));
            continue;
        }
        // The second byte counts from 256: 12 34 becomes 290, which is HFlex.
        if (code == kEscape) code = kFirstEscaped + m_in.U8();
        if (m_in.Truncated()) throw CDrvException(Error::ErrorReadingFont);
        if (MakesGlyph(code)) return Finish(static_cast<TType2Operator>(code));
        Calculate(code);
    }
}

TType2Operator CType2CharString::Finish(TType2Operator op)
{
    // The order matters: TakeWidth looks at m_operator and moves m_first, and only then does
    // Operands hold pairs that can be counted as stems. The mask has one bit for each stem so far,
    // including those that this very operator declares, so 9 stems take 2 bytes.
    m_operator = op;
    if (m_mayHaveWidth) TakeWidth();
    if (DeclaresStems(op)) m_stemCount += Operands().size() / 2;
    const size_t maskSize = op == HintMask || op == CntrMask ? (m_stemCount + 7) / 8 : 0;
    m_mask = m_in.Take(maskSize);
    if (m_mask.size() < maskSize || !m_budget.TrySpend(maskSize)) throw CDrvException(Error::ErrorReadingFont);
    return op;
}

// The width is one operand more than the first operator takes.
void CType2CharString::TakeWidth()
{
    // Only the first operator can carry the width, so the question is settled here even if there
    // is none. Stems and RMoveTo take even counts, so an odd one gives it away; EndChar takes none
    // or four. For HMoveTo with 500 and 20, the width is 500 and the operand 20.
    m_mayHaveWidth = false;
    if (DeclaresStems(m_operator) || m_operator == RMoveTo)
        m_first = m_count % 2;
    else if (m_operator == HMoveTo || m_operator == VMoveTo)
        m_first = m_count >= 2;
    else if (m_operator == EndChar)
        m_first = m_count == 1 || m_count == 5;
    if (m_first != 0) m_width = m_stack.front();
}

void CType2CharString::PushNumber(uint8_t first)
{
    // The long form is 16.16 already; the others are whole numbers to be scaled. Even -32768 times
    // kOne still fits, as it is exactly the lowest int32_t.
    if (first == kFixed)
        Push(m_in.I32());
    else
        Push((first == kInt16 ? m_in.I16() : ReadShortNumber(first, m_in)) * kOne);
    if (m_in.Truncated()) throw CDrvException(Error::ErrorReadingFont);
}

void CType2CharString::Push(int32_t value)
{
    if (m_count == m_stack.size()) throw CDrvException(Error::StackOverflow);
    m_stack[m_count++] = value;
}

int32_t CType2CharString::Pop()
{
    if (m_count == 0) throw CDrvException(Error::StackUnderflow);
    return m_stack[--m_count];
}

void CType2CharString::Call(const CCFFIndex& subrs)
{
    // Numbers of subroutines are stored less a bias that depends on how many there are, so that
    // small operands reach more of them. With 200 subroutines, operand -107 calls the first one.
    const int32_t bias = subrs.Count() < 1240 ? 107 : subrs.Count() < 33900 ? 1131 : 32768;
    const auto number = static_cast<size_t>(IntegerPart(Pop()) + bias);
    if (number > subrs.Count() + 1) throw CDrvException(Error::ErrorReadingFont);
    if (m_depth == m_callers.size()) throw CDrvException(Error::TooManyNestedSubrCallsInCharstring);
    // Only the unread rest of the caller is kept, which is all that Return needs. The operands
    // stay on the stack, so a subroutine can use those of its caller and leave its own behind.
    m_callers[m_depth++] = m_in.Rest();
    m_in = ByteReader(subrs[number]);
}

void CType2CharString::Return()
{
    if (m_depth == 0) throw CDrvException(Error::ErrorReadingFont);
    m_in = ByteReader(m_callers[--m_depth]);
}

void CType2CharString::Calculate(uint16_t code)
{
    switch (code) {
    case kCallSubr: return Call(m_localSubrs);
    case kCallGSubr: return Call(m_globalSubrs);
    case kReturn: return Return();
    // These have no effect on the glyph here, but their operands must go, or the next operator
    // would take them for its own.
    case kBlend:
    case kDotSection:
    case kStore:
    case kLoad: m_count = 0; return;
    case kAnd:
    case kOr:
    case kEq:
    case kAdd:
    case kSub:
    case kMul:
    case kDiv: {
        // The right operand lies on top, so it has to be popped before the left one.
        const int32_t second = Pop();
        return Push(Combine(code, Pop(), second));
    }
    case kNot: return Push(Truth(Pop() == 0));
    // The detour through double matters for the lowest int32_t, whose positive counterpart doesn't
    // fit and is clamped.
    case kAbs: return Push(Saturate<int32_t>(std::fabs(Pop())));
    case kNeg: return Push(Combine(kSub, 0, Pop()));
    // The extra factor of kOne keeps the scale: 4 is 262144, and the root of 262144 * 65536 is
    // 131072, which is 2.
    case kSqrt: return Push(Saturate<int32_t>(std::sqrt(double{kOne} * Pop())));
    // The constant makes a glyph come out the same each time.
    case kRandom: return Push(0);
    case kDrop: Pop(); return;
    // Duplicating is copying the value at depth 0, so that depth is pushed for the code below to
    // pop. A negative depth also counts as 0.
    case kDup: Push(0); [[fallthrough]];
    case kIndex: {
        const auto depth = static_cast<size_t>(std::max(IntegerPart(Pop()), 0));
        if (depth >= m_count) throw CDrvException(Error::StackUnderflow);
        return Push(m_stack[m_count - 1 - depth]);
    }
    case kExch:
        if (m_count < 2) throw CDrvException(Error::StackUnderflow);
        return std::swap(m_stack[m_count - 1], m_stack[m_count - 2]);
    case kRoll: return Roll();
    case kIfElse: {
        // The stack holds first, second, the value to compare and the limit, with the limit on
        // top.
        const int32_t limit = Pop();
        const bool takesFirst = Pop() <= limit;
        const int32_t second = Pop();
        const int32_t first = Pop();
        return Push(takesFirst ? first : second);
    }
    case kPut: {
        // A negative place turns into a huge one, so the check against the size catches it too.
        // Writes outside the storage are dropped, and reads there give 0.
        const auto place = static_cast<size_t>(IntegerPart(Pop()));
        const int32_t value = Pop();
        if (place < m_storage.size()) m_storage[place] = value;
        return;
    }
    case kGet: {
        const auto place = static_cast<size_t>(IntegerPart(Pop()));
        return Push(place < m_storage.size() ? m_storage[place] : 0);
    }
    default: throw CDrvException(Error::CharstringContainsUnknownCFFOperators);
    }
}

void CType2CharString::Roll()
{
    const int32_t steps = IntegerPart(Pop());
    const int32_t count = IntegerPart(Pop());
    // The cast makes a negative count fail here as well. A count of 0 must return before the
    // remainder below divides by it.
    if (static_cast<size_t>(count) > m_count) throw CDrvException(Error::StackUnderflow);
    if (count == 0) return;
    int32_t* const end = m_stack.data() + m_count;
    // The double remainder brings negative steps into range. With three values a b c, 1 step gives
    // c a b, and -1 becomes 2 and gives b c a.
    std::rotate(end - count, end - (steps % count + count) % count, end);
}

std::optional<TAccentedGlyph> CType2CharString::Accented() const
{
    // The last four are the accent's offset in x and y, then the codes of base and accent.
    // Negative codes become large ones and are refused with those above 255.
    if (Operands().size() < 4) return std::nullopt;
    const auto operands = Operands().last(4);
    const auto base = static_cast<uint32_t>(IntegerPart(operands[2]));
    const auto accent = static_cast<uint32_t>(IntegerPart(operands[3]));
    if (base > UINT8_MAX || accent > UINT8_MAX) throw CDrvException(Error::ErrorReadingFont);
    return TAccentedGlyph{operands[0] / double{kOne}, operands[1] / double{kOne}, static_cast<uint8_t>(base),
                          static_cast<uint8_t>(accent)};
}

void CType2CharString::CopyTo(Bytes& out) const
{
    // A glyph must not begin with a line or curve, which would take a width for an operand.
    const bool isMove = m_operator == RMoveTo || m_operator == HMoveTo || m_operator == VMoveTo;
    // An empty buffer is what marks the first operator, so out must hold nothing but this glyph.
    if (out.empty() && !isMove && !DeclaresStems(m_operator) && m_operator != EndChar) {
        AppendNumber(out, 0);
        out.push_back(static_cast<uint8_t>(HMoveTo));
    }
    for (const int32_t operand : Operands()) AppendNumber(out, operand);
    if (static_cast<uint16_t>(m_operator) >= kFirstEscaped) out.push_back(kEscape);
    // The cast drops the 256 of an escaped operator, so 290 goes out as 34 behind the escape byte.
    out.push_back(static_cast<uint8_t>(m_operator));
    out.insert(out.end(), m_mask.begin(), m_mask.end());
}

void CType2CharString::AppendNumber(Bytes& out, int32_t value)
{
    // Tries the shortest form first, then three bytes for a whole number and five for a fraction:
    // 0.5 is 32768 and becomes 255 0 0 128 0.
    const bool isWhole = value % kOne == 0;
    if (isWhole && AppendShortNumber(out, IntegerPart(value))) return;
    out.push_back(isWhole ? kInt16 : kFixed);
    AppendBigEndian(out, static_cast<uint32_t>(isWhole ? IntegerPart(value) : value), isWhole ? 2 : 4);
}

} // namespace DRV_FONT
