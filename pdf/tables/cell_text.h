#pragma once

#include "core/text/text_string.h"
#include "pdf/tables/cell_content.h"
#include "pdf/tables/table_canvas.h"

#include <utility>

namespace Corvane {

// Formatted text that is wrapped in its cell, or a single line.
class CCellText : public ICellContent
{
public:
    CCellText(DOCDRV::CString text, TCellAlignment alignment)
        : ICellContent(PDF_TABLE_CLEAR_TEXT, true, alignment), m_text(std::move(text))
    {}

    double GetWidth(CTableCanvas& canvas, const TCellState& state, TCellSize room) override;
    double GetHeight(CTableCanvas& canvas, const TCellState& state, TCellSize room) override;
    void Draw(CTableCanvas& canvas, const TCellState& state, const TCellRect& rect) override;

private:
    TCellSize Size(CTableCanvas& canvas, const TCellState& state, TCellSize room);
    int32_t FormattedAlignment() const;

    const DOCDRV::CString m_text;
    TTextSetting m_setting; // with which the size was measured, so that the text fills it
};

} // namespace Corvane
