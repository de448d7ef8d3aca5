#pragma once

#include "core/base/restore.h"
#include "pdf/forms/appearance/frame.h"
#include "pdf/forms/fields/base_field.h"

#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <string_view>

namespace Corvane {

struct TTextLayout {
    bool IsMultiline = false;
    bool IsComb = false; // each character has a cell of its own
    int32_t MaxLen = 0;
    double Shift = 0; // down and to the right
};

struct TListLine {
    std::u16string Text;
    bool IsSelected;
};

// Draws on an appearance of a widget, whose lower left corner is the origin. Text is set as the widget's default
// appearance says, with a size that fits where that has none.
class CFieldPainter
{
public:
    CFieldPainter(CPDFCore& core, CPDFBaseField& widget, CPDFStack& stack);

    CPDFStack& Stack() const { return m_stack; }

    void DrawFrame(const TFrameLook& look) { DrawFieldFrame(m_stack, m_widget, look); }
    // A gray box for what only a viewer can draw.
    void DrawPlaceholder();
    void DrawIcon(CPDFTemplate& icon, double margin, double shift);

    // Marks what a viewer replaces when the value changes.
    void DrawVariableText(const std::function<void()>& draw);
    void DrawText(std::u16string text, const TTextLayout& layout);
    // Lines of text, made smaller until they all fit.
    void DrawFittedText(std::u16string_view text);
    // Begins with one of the lines, or where the first selected one can be seen.
    void DrawList(std::span<const TListLine> lines, size_t first);
    void DrawCheckSymbol(uint8_t symbol, bool isRound);

private:
    // The distance of the text from the edge, and the least one that clears the border.
    double GetContentInset() const;
    double BorderInset() const { return m_widget.HasBevel() ? 2 * m_line : m_line; }
    double UsableWidth(double inset) const;

    // Sets the font for a text, and returns the text as it can be drawn in it.
    std::u16string SelectFont(std::u16string_view value);
    // Puts a line into the order of its glyphs. What only tells directions is gone then.
    void PutInOrder(std::u16string& line);
    void SetFontSize(double size);
    double TextWidth(DOCDRV::TextView text) const;
    double TextHeight(std::u16string_view text, double width) const;
    void Write(double x, double baseline, DOCDRV::TextView text);
    void WriteLines(double inset, double shift, int32_t align, std::u16string_view text);

    bool IsAutomatic() const { return !(m_look.FontSize > 0); }
    double HeightLimit(double inset) const;
    // The size of the default appearance, as far as the height of the widget allows it.
    double StartSize(double inset);
    void FitLines(std::u16string_view text, double inset);
    bool IsCut(std::u16string_view text, double size, double middle) const;
    double LineSize(std::u16string_view text, double inset, double middle);
    void FitLine(std::u16string_view text, double inset, double middle);
    void DrawComb(std::u16string_view text, int32_t cells);
    double Baseline(std::u16string_view text) const;
    void DrawLine(std::u16string_view text, double shift);
    void DrawCross();

    CPDFCore& m_core;
    const DOCDRV::Restore<int32_t> m_bidiMode; // values come in the order in which they're read, unlike the host's text
    const int32_t m_hostMode;
    CPDFBaseField& m_widget;
    CPDFStack& m_stack;
    const TSize m_size;
    const double m_line; // the width of the border
    TDefaultAppearance m_look;
};

// Whether the text can be drawn with all its letters, in the widget's font or in another one.
bool CanShow(CPDFCore& core, const CPDFBaseField& widget, std::u16string_view text);

// A new template with the size and the rotation of the widget. The widget gets a font if it has none, without which
// viewers couldn't fill it.
CPDFTemplate& DrawWidget(CPDFCore& core, CPDFBaseField& widget, const std::function<void(CFieldPainter&)>& draw);

} // namespace Corvane
