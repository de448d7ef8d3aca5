/*
 * Writes one line in each of several scripts, with a caption above it. AddScripts names the font
 * directory first, since the samples use fonts that have to be found there, and then goes down the
 * page from sample to sample. WriteSample sets font and direction anew each time, so nothing
 * carries over from the line before.
 */
#include "pages.h"
#include "style.h"

namespace {

constexpr const char* kFontDirectory = "/usr/share/fonts";

struct TSample {
    const char* Caption;
    const char* Font;
    const char* Text;
    bool IsRightToLeft = false;
};

constexpr TSample kSamples[] = {
    {"Czech", "DejaVuSerif", "Příliš žluťoučký kůň úpěl ďábelské ódy"},
    {"Vietnamese", "DejaVuSerif", "Con quạ bay về theo ngọn gió chiều"},
    {"Greek", "DejaVuSerif", "Γαζέες και μυρτιές δεν θα βρω πια"},
    {"Russian", "DejaVuSerif", "Съешь же ещё этих мягких булок"},
    {"Georgian", "DejaVuSans", "ყვავი ქარს მიჰყვება"},
    {"Hebrew, from right to left", "DejaVuSans", "דג סקרן שט בים מאוכזב ולפתע מצא חברה", true},
    {"Japanese", "IPAGothic", "いろはにほへと　烏は風に乗って帰る"},
    {"Mathematics, also from beyond the first 65,536 characters", "DejaVuSans", "∀ x ∈ 𝔸 ∃ y ∈ ℝ: x² ≤ ∑ y"},
};

void WriteSample(IPDF* pdf, double y, const TSample& sample)
{
    SetType(pdf, kCaption);
    pdfWriteTextA(pdf, kMargin, y + 28, sample.Caption);

    // Only the glyphs that are used go into the file.
    pdfSetFillColor(pdf, kInk);
    pdfSetFontA(pdf, sample.Font, PDF_FONT_STYLE_REGULAR, 20, 1, PDF_CP_UNICODE);
    // Turning this off again matters too, or the Japanese line would inherit the direction of the
    // Hebrew one.
    pdfSetBidiMode(pdf, sample.IsRightToLeft ? PDF_BIDI_RIGHT_TO_LEFT : PDF_BIDI_OFF);
    // A line from right to left ends at the right margin. Its width depends on the font, which
    // must be set by now.
    const double x = sample.IsRightToLeft ? Column(10) - pdfGetTextWidthA(pdf, sample.Text) : kMargin;
    pdfWriteTextA(pdf, x, y, sample.Text);
}

} // namespace

void AddScripts(IPDF* pdf)
{
    pdfAddFontSearchPathA(pdf, kFontDirectory, 1);
    BeginPage(pdf, "Scripts", "scripts.cpp");
    for (double y = 640; const TSample& sample : kSamples) {
        WriteSample(pdf, y, sample);
        // Eight samples go from 640 down to 122. A ninth would stand at 48 and run into the page
        // foot at 42.
        y -= 74;
    }
    pdfEndPage(pdf);
}
