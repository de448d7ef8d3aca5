#pragma once

#include "core/base/restore.h"
#include "pdf/content/stack.h"
#include "pdf/ground/core.h"
#include "pdf/tables/cell_state.h"

#include <functional>

namespace Corvane {

// What decides, besides the font, how much room text takes. Cells have no setting for it, so the host's counts.
struct TTextSetting {
    float CharacterSpacing = 0, WordSpacing = 0, TextScaling = 100, TextRise = 0, Leading = 0;
    int32_t TabLength = 0;
};

// The open page or template for as long as a table is measured or drawn on it. Problems go to the error log meanwhile,
// so no callback of the host can change the table, and at the end the host has its settings and its font back.
class CTableCanvas
{
public:
    int32_t Depth = 0; // how many tables lie around the one that is measured or drawn

    explicit CTableCanvas(CPDFCore& core);

    CPDFCore& Core() const { return m_core; }
    CPDFStack& Stack() const { return m_stack; }

    // Whatever the work changes of the graphics state, also the clip, ends with it.
    void WithSavedState(const std::function<void()>& work);
    // Lets the coordinates begin at a point, turned counter-clockwise.
    void Turn(int32_t degrees, double x, double y);

    IFont& SelectFont(const TCellState& state);
    TTextSetting TextSetting() const;
    void SetTextSetting(const TTextSetting& setting);
    // Black without a colour.
    void SetFill(const TCellColor* color) { SetPaint(m_stack.State.Fill, color); }
    void SetStroke(const TCellColor* color) { SetPaint(m_stack.State.Stroke, color); }

    // The paint mode is one of PDF_PAINT_...
    void Rectangle(const TCellRect& rect, int32_t paintMode);
    void Line(double x1, double y1, double x2, double y2, double width);

private:
    struct TSelection {
        const TCellFont* Font = nullptr;
        float Size = 0;
        int32_t Mode = 0;

        friend bool operator==(const TSelection&, const TSelection&) = default;
    };

    void SetPaint(TPaint& paint, const TCellColor* color);
    void NameMissingFont(const CDetailedException& error) const;

    CPDFCore& m_core;
    CPDFStack& m_stack;
    const DOCDRV::Restore<int32_t> m_errorMode, m_fontSelMode, m_tabLength;
    const DOCDRV::Restore<bool> m_useTransparency;
    const DOCDRV::Restore<TTextState> m_textState;

    // Most cells have the font of the one before.
    TSelection m_selection;
    TTextFont m_selected;
};

// Adds a problem of a table to the error log of its document.
void LogTableProblem(CPDFCore& core, const char* text);

} // namespace Corvane
