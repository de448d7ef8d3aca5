#pragma once

#include "core/base/bytes.h"
#include "core/bytes/byte_reader.h"
#include "core/errors/work_budget.h"
#include "font/glyphs/glyph_pen.h"

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

namespace DRV_FONT {

class CType1Private;

// Runs the charstring of one Type 1 glyph, in whole units. Too deep a nesting throws RecursionTooDeep.
class CType1CharString
{
public:
    // A glyph that consists of two others, which it names by their codes in StandardEncoding.
    struct TParts {
        double AccentX;
        double AccentY;
        int32_t BaseCode;
        int32_t AccentCode;
    };

    CType1CharString(const CType1Private& font, DOCDRV::WorkBudget& budget) : m_font(font), m_budget(budget) {}

    // Runs only as far as the width.
    int32_t ReadWidth(std::span<const uint8_t> charString);
    // The pen stands at the glyph's origin. The parts of an accented glyph are left to the caller.
    std::optional<TParts> Draw(std::span<const uint8_t> charString, CGlyphPen& pen);
    // The charstring with another width. Throws unless the width stands in the charstring itself.
    DOCDRV::Bytes WithWidth(std::span<const uint8_t> charString, int32_t width);
    // One that draws nothing.
    static DOCDRV::Bytes Blank(int32_t width);

private:
    struct TStep {
        double X = 0;
        double Y = 0;
    };

    void Run(std::span<const uint8_t> charString, int depth);
    void Push(int32_t value);
    template <size_t Count>
    std::array<int32_t, Count> Pop();
    void Calculate(uint16_t code);
    void Begin(int32_t sideX, int32_t sideY, int32_t width);
    void DrawStep(uint16_t code);
    void Move(double dx, double dy);
    void CallOtherSubr();
    void EndFlex();

    const CType1Private& m_font;
    DOCDRV::WorkBudget& m_budget;
    CGlyphPen* m_pen = nullptr;

    std::array<int32_t, 31> m_stack{};
    size_t m_count = 0;
    std::vector<int32_t> m_results; // of the last of the OtherSubrs, for "pop"
    bool m_hasEnded = false;
    std::optional<std::span<const uint8_t>> m_rest; // of the glyph's own charstring, when it ended there

    int32_t m_sideX = 0;
    int32_t m_sideY = 0;
    std::optional<int32_t> m_width;
    std::optional<TParts> m_parts;
    std::vector<TStep> m_flex; // to each of its points so far and to the next one; empty outside a flex
};

} // namespace DRV_FONT
