#include "pdf/annotations/kinds/free_text.h"

#include "pdf/annotations/painting.h"
#include "pdf/content/stack.h"
#include "pdf/fonts/fonts.h"
#include "pdf/text/text.h"
#include "pdf/writer/entry_writer.h"

#include <algorithm>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

// For text without a size of its own.
constexpr double kSizePerHeight = 0.8;
constexpr double kLargestSize = 12;

} // namespace

void CPDFFreeTextAnnot::SetBorderColor(TPackedColor color)
{
    if (color == kNoAnnotColor) {
        TAnnotBorder none = Border;
        none.Width = 0;
        return SetBorder(std::move(none));
    }
    ChangeColor(Text.TextColor, "/DS", color);
}

void CPDFFreeTextAnnot::SetContents(CString contents)
{
    CPDFMarkupAnnot::SetContents(std::move(contents));
    DeleteAppearance();
}

void CPDFFreeTextAnnot::CreateAppearance(CPDFCore& core)
{
    const std::u16string text = Contents->UTF16();
    if (!Text.Font) Text.Font = &core.In<CPDFFonts>().SetFormFont("Helvetica");
    IFont& font = IsNew ? *Text.Font : FontForText(core, Text.Font, text);
    // The old appearance is better than one that lacks characters.
    if (!IsNew && !Appearances.IsEmpty() && !ShowsText(font, text)) return SetChanged(false);
    if (Flags & PDF_ANNOT_FLAG_NO_ROTATE) Rotation = 0;
    RemoveEntry("/DA");
    BuildAppearance(core, [&](CPDFStack& stack, TSize size) {
        PaintBorderAndBackground(stack, *this, size);
        const double margin = Border.Width;
        const double width = size.Width - 2 * margin;
        if (Contents->IsEmpty() || !(width > 0 && size.Height > 0)) return;

        stack.State.Font = {&font,
                            Text.FontSize > 0 ? Text.FontSize : std::min(kSizePerHeight * size.Height, kLargestSize)};
        SetFill(stack, Text.TextColor);
        const int32_t alignment =
            Alignment >= PDF_FTEXT_LEFT && Alignment <= PDF_FTEXT_JUSTIFY ? Alignment : PDF_FTEXT_LEFT;
        core.In<CPDFText>().WriteFTextEx(margin, size.Height - margin, width, -1, alignment | PDF_FTEXT_NO_COMMANDS,
                                         Contents->UTF16());
    });
}

void CPDFFreeTextAnnot::WriteEntries(CEntryWriter& entries) const
{
    CPDFMarkupAnnot::WriteEntries(entries);
    Text.Write(entries);
    entries.Integer("/Q", Alignment);
    if (Rotation != 0) entries.Integer("/Rotate", Rotation);
}

} // namespace Corvane
