#pragma once

#include "core/base/bytes.h"
#include "core/bytes/byte_reader.h"
#include "core/errors/work_budget.h"
#include "font/cff/cff_index.h"

#include <array>
#include <cstdint>
#include <optional>
#include <span>

namespace DRV_FONT {

// The operators that make a glyph. Those behind the escape byte count from 256.
enum class TType2Operator : uint16_t {
    HStem = 1,
    VStem = 3,
    VMoveTo = 4,
    RLineTo = 5,
    HLineTo = 6,
    VLineTo = 7,
    RRCurveTo = 8,
    EndChar = 14,
    HStemHM = 18,
    HintMask = 19,
    CntrMask = 20,
    RMoveTo = 21,
    HMoveTo = 22,
    VStemHM = 23,
    RCurveLine = 24,
    RLineCurve = 25,
    VVCurveTo = 26,
    HHCurveTo = 27,
    VHCurveTo = 30,
    HVCurveTo = 31,
    HFlex = 256 + 34,
    Flex = 256 + 35,
    HFlex1 = 256 + 36,
    Flex1 = 256 + 37,
};

// A glyph that consists of two others, which it names by their codes in StandardEncoding.
struct TAccentedGlyph {
    double AccentX;
    double AccentY;
    uint8_t BaseCode;
    uint8_t AccentCode;
};

// Runs a Type 2 charstring from one hint or piece of its path to the next. Subroutines, arithmetic and the width are
// dealt with on the way, so that who draws or copies a glyph sees none of them. The last operator is always EndChar.
//
//     for (CType2CharString glyph(...); glyph.Next() != TType2Operator::EndChar;) use(glyph.Operands());
class CType2CharString
{
public:
    // Operands are 16.16 fixed point.
    static constexpr int32_t kOne = 1 << 16;

    CType2CharString(std::span<const uint8_t> charString, const CCFFIndex& globalSubrs, const CCFFIndex& localSubrs,
                     DOCDRV::WorkBudget& budget);

    TType2Operator Next();
    std::span<const int32_t> Operands() const { return std::span(m_stack).first(m_count).subspan(m_first); }
    // Appends the last operator with its operands to a copy of the charstring, which is without the width.
    void CopyTo(DOCDRV::Bytes& out) const;

    // What the glyph is wider than the font's nominal width; nothing for the default width. Known after the first Next.
    std::optional<int32_t> Width() const { return m_width; }
    // What EndChar tells.
    std::optional<TAccentedGlyph> Accented() const;

    static void AppendNumber(DOCDRV::Bytes& out, int32_t value);

private:
    static constexpr size_t kMostOperands = 49;
    static constexpr size_t kMostCalls = 10;

    void PushNumber(uint8_t first);
    void Push(int32_t value);
    int32_t Pop();
    void Call(const CCFFIndex& subrs);
    void Return();
    void Calculate(uint16_t code);
    void Roll();
    TType2Operator Finish(TType2Operator op);
    void TakeWidth();

    const CCFFIndex& m_globalSubrs;
    const CCFFIndex& m_localSubrs;
    DOCDRV::WorkBudget& m_budget;

    DOCDRV::ByteReader m_in;
    std::array<std::span<const uint8_t>, kMostCalls> m_callers{}; // what each has still to run
    size_t m_depth = 0;

    std::array<int32_t, kMostOperands> m_stack{};
    size_t m_count = 0;
    size_t m_first = 0; // 1 where the width lies below the operands
    std::array<int32_t, 32> m_storage{};

    TType2Operator m_operator = TType2Operator::EndChar;
    std::span<const uint8_t> m_mask;
    size_t m_stemCount = 0;
    bool m_mayHaveWidth = true;
    std::optional<int32_t> m_width;
};

} // namespace DRV_FONT
