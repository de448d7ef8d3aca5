#pragma once

#include "pdf/annotations/markup.h"
#include "pdf/fonts/text_font.h"

#include <string_view>

namespace Corvane {

// A box that shows its text on the page. Its border has the colour of the text.
class CPDFFreeTextAnnot : public CPDFMarkupAnnot
{
public:
    TDefaultAppearance Text;
    int32_t Alignment = PDF_FTEXT_LEFT;

    CPDFFreeTextAnnot() : CPDFMarkupAnnot(PDF_ANNOT_FREE_TEXT) {}

    std::optional<DOCDRV::TPackedColor> BorderColor() const override { return Text.TextColor; }
    // Without a colour it has no border. The text keeps its own.
    void SetBorderColor(DOCDRV::TPackedColor color) override;
    void SetContents(DOCDRV::CString contents) override;
    IFont* DefaultFont() const override { return FindEntry("/DA") ? nullptr : Text.Font; }
    // Whether its file left it to viewers to draw a text with letters that the library lacks.
    bool IsLeftToViewers(CPDFCore& core);

private:
    void CreateAppearance(CPDFCore& core) override;
    bool IsDrawnAnewInSize() const override;
    // Takes from the old drawing what the entries of many programs don't tell.
    void TakeUntoldLook();
    bool LosesNoText(CPDFCore& core, TTextFont font, std::u16string_view text) const;
    void ScaleLengths(float factor) override;
    void WriteEntries(CEntryWriter& entries) const override;

    bool m_hasNewText = false; // from the host, which chose the box for another one
};

} // namespace Corvane
