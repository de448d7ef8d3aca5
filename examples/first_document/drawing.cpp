#include "pages.h"
#include "style.h"

#include <string>

namespace {

constexpr uint32_t kNight = Rgb(56, 66, 112), kGlow = Rgb(252, 204, 150);

// The scene is a template that ends at the waterline. The page shows it twice: as it is, and mirrored in the lake.
constexpr double kWidth = 10 * kColumn, kHeight = 330;

void DrawSky(IPDF* pdf)
{
    pdfApplyShading(pdf, pdfCreateAxialShading(pdf, 0, kHeight, 0, 40, 1, kNight, kGlow, 1, 1));
    pdfApplyShading(
        pdf, pdfCreateRadialShading(pdf, 150, 110, 0, 150, 110, 62, 1, Rgb(255, 240, 200), Rgb(232, 106, 60), 0, 0));
}

void SetFillOpacity(IPDF* pdf, float opacity)
{
    TExtGStateRecord state;
    pdfInitExtGState(&state);
    state.FillOpacity = opacity;
    pdfSetExtGState(pdf, pdfCreateExtGState(pdf, &state));
}

void DrawClouds(IPDF* pdf)
{
    pdfSaveGraphicState(pdf);
    SetFillOpacity(pdf, 0.25f);
    pdfSetFillColor(pdf, kPaper);
    pdfRoundRect(pdf, 60, 205, 190, 18, 9, PDF_PAINT_FILL);
    pdfRoundRect(pdf, 120, 214, 160, 18, 9, PDF_PAINT_FILL);
    pdfRoundRect(pdf, 40, 128, 130, 14, 7, PDF_PAINT_FILL);
    pdfRestoreGraphicState(pdf);
}

void DrawHill(IPDF* pdf, double left, double right, double height)
{
    const double middle = (left + right) / 2, bend = (right - left) / 5;
    pdfMoveTo(pdf, left, 0);
    pdfBezier_1_2_3(pdf, left + bend, 0, middle - bend, height, middle, height);
    pdfBezier_1_2_3(pdf, middle + bend, height, right - bend, 0, right, 0);
    pdfClosePath(pdf, PDF_PAINT_FILL);
}

void DrawFarHills(IPDF* pdf)
{
    pdfSaveGraphicState(pdf);
    SetFillOpacity(pdf, 0.55f);
    pdfSetFillColor(pdf, Rgb(64, 84, 104));
    DrawHill(pdf, -120, 260, 92);
    DrawHill(pdf, 60, 420, 70);
    pdfRestoreGraphicState(pdf);
}

// A pattern draws one tile; the library repeats it.
int32_t CreateForest(IPDF* pdf)
{
    const int32_t forest = pdfBeginPattern(pdf, PDF_PATTERN_COLORED, PDF_TILING_CONSTANT_SPACING, 12, 14);
    pdfSetFillColor(pdf, Rgb(214, 152, 120));
    pdfTriangle(pdf, 1, 1, 5, 1, 3, 6, PDF_PAINT_FILL);
    pdfTriangle(pdf, 7, 8, 11, 8, 9, 13, PDF_PAINT_FILL);
    pdfEndPattern(pdf);
    return forest;
}

void DrawNearHill(IPDF* pdf)
{
    pdfSetFillColor(pdf, kInk);
    DrawHill(pdf, 180, 640, 60);
    pdfApplyPattern(pdf, CreateForest(pdf), PDF_APPLY_FILL, PDF_NO_COLOR);
    DrawHill(pdf, 180, 640, 60);
}

void DrawVane(IPDF* pdf, int32_t crow)
{
    pdfSetFillColor(pdf, kInk);
    pdfRectangle(pdf, 328, 0, 3, 180, PDF_PAINT_FILL);
    pdfRectangle(pdf, 260, 180, 140, 3, PDF_PAINT_FILL);
    pdfPlaceTemplate(pdf, crow, 275, 183, 120, 0);
}

int32_t CreateScene(IPDF* pdf, int32_t crow)
{
    const int32_t scene = pdfBeginTemplate(pdf, kWidth, kHeight);
    DrawSky(pdf);
    DrawClouds(pdf);
    DrawFarHills(pdf);
    DrawNearHill(pdf);
    DrawVane(pdf, crow);
    pdfEndTemplate(pdf);
    return scene;
}

// A group fades as a whole. Without it each object would fade by itself, and the far hills show through the near one.
int32_t CreateGroup(IPDF* pdf, int32_t scene)
{
    const int32_t group = pdfBeginTransparencyGroup(pdf, 0, 0, kWidth, kHeight, 1, 0, PDF_COLOR_SPACE_RGB, -1);
    pdfPlaceTemplate(pdf, scene, 0, 0, 0, 0);
    pdfEndTemplate(pdf);
    return group;
}

// The lighter the mask, the more it shows of what is drawn through it.
void SetFading(IPDF* pdf, double top, double bottom)
{
    const int32_t mask = pdfBeginTransparencyGroup(pdf, 0, bottom, kPageWidth, top, 1, 0, PDF_COLOR_SPACE_GRAY, -1);
    pdfSetFillColorSpace(pdf, PDF_COLOR_SPACE_GRAY);
    pdfApplyShading(pdf, pdfCreateAxialShading(pdf, 0, top, 0, bottom, 1, 200, 0, 0, 0));
    pdfEndTemplate(pdf);

    TExtGStateRecord state;
    pdfInitExtGState(&state);
    state.SoftMaskObj = pdfCreateSoftMask(pdf, mask, PDF_SOFT_MASK_LUMINOSITY, 0);
    pdfSetExtGState(pdf, pdfCreateExtGState(pdf, &state));
}

void DrawLake(IPDF* pdf, int32_t scene, double waterline)
{
    pdfSetFillColor(pdf, kNight);
    pdfRectangle(pdf, 0, 0, kPageWidth, waterline, PDF_PAINT_FILL);

    pdfSaveGraphicState(pdf);
    SetFading(pdf, waterline, 200);
    pdfPlaceTemplate(pdf, CreateGroup(pdf, scene), Column(0), waterline - kHeight, kWidth, -kHeight);
    pdfRestoreGraphicState(pdf);

    SetFillOpacity(pdf, 0.3f);
    const int32_t ripples = pdfCreateStdPattern(pdf, PDF_HATCH_HORIZONTAL, 0.5, 9, kPaper, PDF_NO_COLOR);
    pdfApplyPattern(pdf, ripples, PDF_APPLY_FILL, PDF_NO_COLOR);
    pdfRectangle(pdf, 0, 0, kPageWidth, waterline, PDF_PAINT_FILL);
}

void WriteNote(IPDF* pdf, double x, const std::string& subject, const std::string& text)
{
    const std::string note = "\\FT[Helvetica-Bold]" + subject + "\\FT[Helvetica]\n" + text;
    pdfWriteFTextExA(pdf, x, 190, 1.75 * kColumn, 0, PDF_FTEXT_LEFT, note.c_str());
}

void WriteNotes(IPDF* pdf)
{
    SetType(pdf, kCaption);
    WriteNote(pdf, Column(0), "Clipping", "A path in the form of a circle cuts off what lies beyond it.");
    WriteNote(pdf, Column(2), "Gradients", "The sky runs along a line, the sun from one circle to another.");
    WriteNote(pdf, Column(4), "Transparency", "Hills and clouds let through a part of what lies behind.");
    WriteNote(pdf, Column(6), "Patterns", "Two trees make the forest, a ready-made hatch the ripples.");
    WriteNote(pdf, Column(8), "Soft mask", "The lake mirrors the whole scene and lets it fade away.");
}

} // namespace

void AddDrawing(IPDF* pdf, int32_t crow)
{
    constexpr double kWaterline = 390;
    BeginPage(pdf, "Evening wind", "drawing.cpp");
    const int32_t scene = CreateScene(pdf, crow);

    pdfSaveGraphicState(pdf);
    pdfDrawCircle(pdf, Column(5), 455, 5 * kColumn, PDF_PAINT_CLOSE);
    pdfClipPath(pdf, PDF_CLIP_NONZERO, PDF_PAINT_NONE);
    pdfPlaceTemplate(pdf, scene, Column(0), kWaterline, 0, 0);
    DrawLake(pdf, scene, kWaterline);
    pdfRestoreGraphicState(pdf);

    WriteNotes(pdf);
    pdfEndPage(pdf);
}
