#include "pages.h"
#include "style.h"

#include <cmath>
#include <initializer_list>
#include <vector>

namespace {

// Each chart has a row of the page: its text on the left, its fields on the right.
constexpr double kChartSize = 2.4 * kColumn, kRowHeight = 126, kFirstRowTop = 705;
constexpr TType kChartTitle{"Times-Bold", 12, kInk};

// The coordinates begin at the upper left corner of the row.
void BeginChart(IPDF* pdf, const char* title, const char* text, const char* axes)
{
    SetType(pdf, kChartTitle);
    pdfWriteTextA(pdf, 0, -9, title);
    SetType(pdf, kText);
    pdfWriteFTextExA(pdf, 0, -9, 6.5 * kColumn, 0, PDF_FTEXT_LEFT, text);
    SetType(pdf, kCaption);
    pdfWriteTextA(pdf, 0, pdfGetLastTextPosY(pdf) - 18, axes);
}

// The colour of a field, in the colour space of the chart. Both x and y run from 0 to 1.
using TColorAt = std::vector<float> (*)(float x, float y);

void DrawChart(IPDF* pdf, TColorAt colorAt)
{
    constexpr double kGap = 0.8, kStep = (kChartSize + kGap) / 10;
    for (int row = 0; row < 10; ++row) {
        for (int column = 0; column < 10; ++column) {
            const std::vector<float> color = colorAt(column / 9.0f, row / 9.0f);
            pdfSetFillColorF(pdf, color.data(), static_cast<int32_t>(color.size()));
            pdfRectangle(pdf, 10 * kColumn - kChartSize + column * kStep, row * kStep - kChartSize, kStep - kGap,
                         kStep - kGap, PDF_PAINT_FILL);
        }
    }
}

// A hundred steps, row by row.
std::vector<float> StepAt(float x, float y)
{
    return {(x + 10 * y) / 11};
}

void AddGray(IPDF* pdf)
{
    BeginChart(pdf, "Gray", "One number from black to white. Text and plain drawings need no more.",
               "A hundred steps from black to white");
    pdfSetFillColorSpace(pdf, PDF_COLOR_SPACE_GRAY);
    DrawChart(pdf, StepAt);
}

void AddRgb(IPDF* pdf)
{
    BeginChart(pdf, "RGB", "Red, green and blue light, as screens mix it. Every page begins with this colour space.",
               "To the right: red. Upwards: blue. Green stays at 35 %");
    pdfSetFillColorSpace(pdf, PDF_COLOR_SPACE_RGB);
    DrawChart(pdf, [](float x, float y) { return std::vector{x, 0.35f, y}; });
}

void AddCmyk(IPDF* pdf)
{
    BeginChart(pdf, "CMYK", "Cyan, magenta, yellow and black ink, as presses print it.",
               "To the right: cyan. Upwards: yellow. Magenta stays at 20 %, black at 0 %");
    pdfSetFillColorSpace(pdf, PDF_COLOR_SPACE_CMYK);
    DrawChart(pdf, [](float x, float y) { return std::vector{x, 0.2f, y, 0.0f}; });
}

void AddCalibratedGray(IPDF* pdf)
{
    BeginChart(pdf, "Calibrated gray", "Gray whose steps are told exactly, by a white point and a gamma value.",
               "The same hundred steps with a gamma value of 1.6");
    const float white[] = {1, 1, 1}, gamma = 1.6f;
    pdfSetExtFillColorSpace(pdf,
                            pdfCreateCIEColorSpace(pdf, PDF_COLOR_SPACE_CAL_GRAY, white, nullptr, &gamma, nullptr));
    DrawChart(pdf, StepAt);
}

constexpr float kDaylight[] = {0.9505f, 1, 1.089f};

void AddCalibratedRgb(IPDF* pdf)
{
    BeginChart(pdf, "Calibrated RGB", "RGB that says which white, which gamma values and which primaries it means.",
               "To the right: red. Upwards: blue. Green stays at 75 %");
    const float gamma[] = {2.2f, 2.2f, 2.2f};
    const float primaries[] = {0.4124f, 0.2126f, 0.0193f, 0.3576f, 0.7152f, 0.1192f, 0.1805f, 0.0722f, 0.9505f};
    pdfSetExtFillColorSpace(pdf,
                            pdfCreateCIEColorSpace(pdf, PDF_COLOR_SPACE_CAL_RGB, kDaylight, nullptr, gamma, primaries));
    DrawChart(pdf, [](float x, float y) { return std::vector{x, 0.75f, y}; });
}

void AddLab(IPDF* pdf)
{
    BeginChart(pdf, "Lab", "Colours as the eye compares them: a lightness and two axes between opposite colours.",
               "To the right: from green to red. Upwards: from blue to yellow. The lightness stays at 70");
    const float range[] = {-100, 100, -100, 100};
    pdfSetExtFillColorSpace(pdf, pdfCreateCIEColorSpace(pdf, PDF_COLOR_SPACE_LAB, kDaylight, nullptr, range, nullptr));
    DrawChart(pdf, [](float x, float y) { return std::vector{70.0f, 120 * x - 60, 120 * y - 60}; });
}

void AddIccBased(IPDF* pdf)
{
    BeginChart(pdf, "ICC-based",
               "The colours of a device that an ICC profile describes, here a screen with strong ones.",
               "To the right: green. Upwards: blue. Both from 30 to 90 %; red stays at 80 %");
    pdfSetExtFillColorSpace(pdf, pdfCreateICCBasedColorSpaceA(pdf, COLOR_PROFILE));
    DrawChart(pdf, [](float x, float y) { return std::vector{0.8f, 0.3f + 0.6f * x, 0.3f + 0.6f * y}; });
}

void AddIndexed(IPDF* pdf)
{
    BeginChart(pdf, "Indexed", "A palette. The page names its colours by their numbers.",
               "Five colours, numbered from the middle");
    const uint8_t palette[] = {250, 222, 160, 236, 150, 84, 214, 72, 40, 104, 72, 92, 29, 42, 53};
    pdfSetExtFillColorSpace(pdf, pdfCreateIndexedColorSpace(pdf, PDF_COLOR_SPACE_RGB, -1, palette, 5));
    DrawChart(pdf, [](float x, float y) { return std::vector{std::floor(6 * std::hypot(x - 0.5f, y - 0.5f))}; });
}

void AddSeparation(IPDF* pdf)
{
    BeginChart(pdf, "Separation", "One spot ink. A press has a plate for it; a screen shows the colour given here.",
               "A hundred steps of one ink");
    const uint32_t signalRed = 0x00D0E000; // in CMYK
    pdfSetExtFillColorSpace(pdf, pdfCreateSeparationCS(pdf, "Signal Red", PDF_COLOR_SPACE_CMYK, -1, signalRed));
    DrawChart(pdf, StepAt);
}

void AddDeviceN(IPDF* pdf)
{
    BeginChart(pdf, "DeviceN", "Several inks on top of each other. A small program tells how a screen mixes them.",
               "To the right: Signal Red. Upwards: Night Blue");
    const char* const inks[] = {"Signal Red", "Night Blue"};
    // From r and b to cyan 0.9 b, magenta 0.8 r + 0.2 b, yellow 0.9 r and black 0.4 b.
    const char* const toCmyk =
        "{ dup 0.9 mul 3 1 roll 2 copy 0.2 mul exch 0.8 mul add 3 1 roll 0.4 mul exch 0.9 mul exch }";
    pdfSetExtFillColorSpace(pdf, pdfCreateDeviceNColorSpace(pdf, inks, 2, toCmyk, PDF_COLOR_SPACE_CMYK, -1));
    DrawChart(pdf, [](float x, float y) { return std::vector{x, y}; });
}

void AddChartPage(IPDF* pdf, const char* title, std::initializer_list<void (*)(IPDF*)> charts)
{
    BeginPage(pdf, title, "color_charts.cpp");
    double top = kFirstRowTop;
    for (const auto addChart : charts) {
        pdfSaveGraphicState(pdf);
        pdfTranslateCoords(pdf, Column(0), top);
        addChart(pdf);
        pdfRestoreGraphicState(pdf);
        top -= kRowHeight;
    }
    pdfEndPage(pdf);
}

} // namespace

void AddColorCharts(IPDF* pdf)
{
    AddChartPage(pdf, "Colours", {AddGray, AddRgb, AddCmyk, AddCalibratedGray, AddCalibratedRgb});
    AddChartPage(pdf, "Profiles, palettes and inks", {AddLab, AddIccBased, AddIndexed, AddSeparation, AddDeviceN});
}
