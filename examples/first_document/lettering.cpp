/*
 * Draws one page that shows ways to paint, space, decorate and turn text. AddLettering places the
 * samples from top to bottom, and each helper writes a caption in small gray type before its
 * sample. Settings that would spoil what follows, such as draw mode, clipping, spacing and rise,
 * are made between a save and a restore of the graphics state. Type and fill colour are simply set
 * anew by the next helper.
 */
#include "pages.h"
#include "style.h"

#include <initializer_list>
#include <string>

namespace {

constexpr TType Bold(uint32_t color)
{
    return {"Times-Bold", 72, color};
}

void WriteCaption(IPDF* pdf, double x, double y, const char* text)
{
    SetType(pdf, kCaption);
    pdfWriteTextA(pdf, x, y, text);
}

void WritePainted(IPDF* pdf, double x, double y, int32_t mode, const char* word, const char* caption)
{
    WriteCaption(pdf, x, y - 26, caption);
    pdfSaveGraphicState(pdf);
    SetType(pdf, Bold(kSignal));
    pdfSetStrokeColor(pdf, kInk);
    pdfSetTextDrawMode(pdf, mode);
    pdfWriteTextA(pdf, x, y, word);
    pdfRestoreGraphicState(pdf);
}

// Text that clips is a window to what is drawn next.
void WriteWindow(IPDF* pdf, double x, double y)
{
    // The caption has to come before the clipping: after it, only what falls inside the letters of
    // the word would show.
    WriteCaption(pdf, x, y - 26, "As a clipping path, before a gradient");
    pdfSaveGraphicState(pdf);
    SetType(pdf, Bold(kSignal));
    pdfSetTextDrawMode(pdf, PDF_TEXT_MODE_CLIP);
    pdfWriteTextA(pdf, x, y, "Clip");
    // Both ends of the axis have y = 0, so the colour changes only from left to right, over three
    // columns or 142.5 units. The restore that follows is what ends the clipping.
    pdfApplyShading(pdf, pdfCreateAxialShading(pdf, x, 0, x + 3 * kColumn, 0, 1, kSignal, kInk, 1, 1));
    pdfRestoreGraphicState(pdf);
}

struct TPart {
    // This is handed to the setter that WriteParts receives, so its unit depends on that setter:
    // 100 is the usual text scaling, but 0 the usual spacing and rise.
    double Value;
    const char* Text;
};

// Writes one line whose parts differ in one setting.
void WriteParts(IPDF* pdf, double y, const char* caption, int32_t (*set)(IPDF*, double),
                std::initializer_list<TPart> parts)
{
    WriteCaption(pdf, Column(0), y, caption);
    pdfSaveGraphicState(pdf);
    SetType(pdf, kLead);
    double x = Column(2);
    for (const TPart& part : parts) {
        set(pdf, part.Value);
        pdfWriteTextA(pdf, x, y, part.Text);
        // The next part starts where this one really ended, with its spacing or scaling counted
        // in. A blank between two parts must therefore be in the text itself.
        x = pdfGetLastTextPosX(pdf);
    }
    pdfRestoreGraphicState(pdf);
}

void WriteDecorated(IPDF* pdf, double y)
{
    WriteCaption(pdf, Column(0), y, "Lines");
    SetType(pdf, kLead);
    // The y of formatted text is the top of its box, not a baseline. One leading, 1.5 * 18 = 27,
    // is added to bring the line level with its caption, so SetType must have run before.
    pdfWriteFTextExA(pdf, Column(2), y + pdfGetLeading(pdf), 8 * kColumn, 0, PDF_FTEXT_LEFT,
                     "\\ul#underlined\\ul#, \\st#struck out\\st#, \\us#or both\\us#");
}

void WriteInvisible(IPDF* pdf, double y)
{
    WriteCaption(pdf, Column(0), y, "Invisible");
    pdfSaveGraphicState(pdf);
    SetType(pdf, kLead);
    pdfWriteTextA(pdf, Column(2), y, "Select what stands here: ");
    pdfSetTextDrawMode(pdf, PDF_TEXT_MODE_INVISIBLE);
    pdfWriteTextA(pdf, pdfGetLastTextPosX(pdf), y, "the wind itself");
    pdfRestoreGraphicState(pdf);
}

void WriteShadow(IPDF* pdf, double x, double y)
{
    WriteCaption(pdf, x, y - 45, "Through a matrix");
    // A point (px, py) of the text goes to (x + px + 0.7 py, y - 0.45 py). The baseline stays in
    // place, while a point 50 above it lands 35 to the right and 22.5 below: a slanted mirror
    // image. The upright word is written second, to lie over it.
    const TMatrix fallen{1, 0, 0.7, -0.45, x, y};
    SetType(pdf, Bold(kShadow));
    pdfWriteTextMatrixA(pdf, &fallen, "Vane");
    SetType(pdf, Bold(kInk));
    pdfWriteTextA(pdf, x, y, "Vane");
}

void WriteFan(IPDF* pdf, double x, double y)
{
    WriteCaption(pdf, x, y - 25, "Turned about a point");
    SetType(pdf, kLead);
    for (int angle = 0; angle <= 75; angle += 15) {
        const std::string text = std::to_string(angle) + " degrees";
        pdfWriteAngleTextA(pdf, text.c_str(), angle, x, y, 70, 0);
    }
}

} // namespace

void AddLettering(IPDF* pdf)
{
    BeginPage(pdf, "Lettering", "lettering.cpp");
    WritePainted(pdf, Column(0), 640, PDF_TEXT_MODE_FILL, "Fill", "Filled, as usual");
    WritePainted(pdf, Column(5), 640, PDF_TEXT_MODE_STROKE, "Stroke", "Stroked");
    WritePainted(pdf, Column(0), 535, PDF_TEXT_MODE_FILL_STROKE, "Both", "Filled and stroked");
    WriteWindow(pdf, Column(5), 535);

    WriteParts(pdf, 460, "Character spacing", pdfSetCharacterSpacing,
               {{-0.7, "close, "}, {0, "as usual, "}, {5, "far apart"}});
    WriteParts(pdf, 430, "Text scaling", pdfSetTextScaling, {{70, "narrow, "}, {100, "as usual, "}, {150, "wide"}});
    WriteParts(pdf, 400, "Text rise", pdfSetTextRise,
               {{0, "a kite "}, {4, "goes "}, {8, "up "}, {4, "and "}, {0, "down"}});
    WriteDecorated(pdf, 370);
    WriteInvisible(pdf, 340);

    WriteShadow(pdf, Column(0), 150);
    WriteFan(pdf, Column(5), 130);
    pdfEndPage(pdf);
}
