/*
 * Reads and changes the graphics state that later drawing uses. Most calls go straight to one
 * field through a member pointer and the small Get() and Set() helpers, which report nothing and
 * only answer 0 for a null instance. Calls that can refuse a value, set dashes or save and restore
 * the state run through Succeeded(), so their failures are reported on the document.
 */
#include "core/syntax/scanner.h"
#include "pdf/content/drawing.h"
#include "pdf/interface/guard.h"

#include <algorithm>
#include <vector>

using namespace Corvane;

namespace {

// Dereferences pdf without a test, so callers must have ruled out null, as Get() and Set() do.
TGraphicsState& State(IPDF* pdf)
{
    return static_cast<CPDFCore&>(*pdf).In<CPDFDrawing>().State();
}

// What is only kept until something is drawn can't fail.
double Get(IPDF* pdf, float TGraphicsState::*number)
{
    return pdf ? State(pdf).*number : 0;
}

// The type of the member pointer chooses between the overloads: a float field is read as double,
// an int32_t field as int32_t. A field of another type needs its own pair.
int32_t Get(IPDF* pdf, int32_t TGraphicsState::*option)
{
    return pdf ? State(pdf).*option : 0;
}

int32_t Set(IPDF* pdf, float TGraphicsState::*number, double value)
{
    if (!pdf) return 0;
    // The field is narrower than the argument, so a value can read back slightly changed: 0.1
    // returns as about 0.1000000015.
    State(pdf).*number = static_cast<float>(value);
    return 1;
}

int32_t Set(IPDF* pdf, int32_t TGraphicsState::*option, int32_t value)
{
    if (!pdf) return 0;
    // Stored without a range check, so a style or mode that means nothing is kept and read back as
    // it is.
    State(pdf).*option = value;
    return 1;
}

// Collects numbers until ParseReal() finds none, so "3 2" gives 3 and 2. What follows the first
// thing that isn't a number is ignored without an error.
std::vector<double> ReadNumbers(const char* text)
{
    std::vector<double> numbers;
    DOCDRV::Scanner in(text);
    while (const auto number = in.ParseReal()) {
        numbers.push_back(*number);
        in.SkipSpaces();
    }
    return numbers;
}

} // namespace

int32_t pdfSaveGraphicState(IPDF* pdf)
{
    return Succeeded(pdf, "SaveGraphicState", [](CPDFDrawing& drawing) { drawing.Stack().SaveGraphicState(); });
}

int32_t pdfRestoreGraphicState(IPDF* pdf)
{
    return Succeeded(pdf, "RestoreGraphicState", [](CPDFDrawing& drawing) { drawing.Stack().RestoreGraphicState(); });
}

// Lines

int32_t pdfSetLineWidth(IPDF* pdf, double width)
{
    return Set(pdf, &TGraphicsState::LineWidth, width);
}

double pdfGetLineWidth(IPDF* pdf)
{
    return Get(pdf, &TGraphicsState::LineWidth);
}

int32_t pdfSetLineCapStyle(IPDF* pdf, int32_t style)
{
    return Set(pdf, &TGraphicsState::LineCap, style);
}

int32_t pdfGetLineCapStyle(IPDF* pdf)
{
    return Get(pdf, &TGraphicsState::LineCap);
}

int32_t pdfSetLineJoinStyle(IPDF* pdf, int32_t style)
{
    return Set(pdf, &TGraphicsState::LineJoin, style);
}

int32_t pdfGetLineJoinStyle(IPDF* pdf)
{
    return Get(pdf, &TGraphicsState::LineJoin);
}

int32_t pdfSetMiterLimit(IPDF* pdf, double limit)
{
    // A limit below 1 is raised to 1 and not refused: 0.5 is stored as 1 and the call still
    // answers 1.
    return Set(pdf, &TGraphicsState::MiterLimit, std::max(limit, 1.0));
}

double pdfGetMiterLimit(IPDF* pdf)
{
    return Get(pdf, &TGraphicsState::MiterLimit);
}

int32_t pdfSetLineDashPattern(IPDF* pdf, const char* dash, int32_t phase)
{
    return Succeeded(pdf, "SetLineDashPattern", [&](CPDFDrawing& drawing) {
        TGraphicsState& state = drawing.Stack().State;
        // A null or empty string is a valid request for a solid line, unlike a string without a
        // number, which is refused below.
        if (!dash || !*dash) return state.SetDash({}, 0);
        const std::vector<double> lengths = ReadNumbers(dash);
        if (lengths.empty()) throw CDrvException(Error::InvalidValue);
        state.SetDash(lengths, phase);
    });
}

int32_t pdfSetLineDashPatternEx(IPDF* pdf, const double* lengths, int32_t count, int32_t phase)
{
    return Succeeded(pdf, "SetLineDashPatternEx", [&](CPDFDrawing& drawing) {
        TGraphicsState& state = drawing.Stack().State;
        if (!lengths || count == 0) return state.SetDash({}, 0);
        // A single length is refused here, though the text form accepts one. The test also stops
        // negative counts, which the cast below would turn into huge sizes.
        if (count < 2) throw CDrvException(Error::InvalidValue);
        state.SetDash({lengths, static_cast<size_t>(count)}, phase);
    });
}

int32_t pdfResetLineDashPattern(IPDF* pdf)
{
    return Succeeded(pdf, "ResetLineDashPattern", [](CPDFDrawing& drawing) { drawing.State().SetDash({}, 0); });
}

// Text

int32_t pdfSetCharacterSpacing(IPDF* pdf, double spacing)
{
    return Set(pdf, &TGraphicsState::CharacterSpacing, spacing);
}

double pdfGetCharacterSpacing(IPDF* pdf)
{
    return Get(pdf, &TGraphicsState::CharacterSpacing);
}

int32_t pdfSetWordSpacing(IPDF* pdf, double spacing)
{
    return Set(pdf, &TGraphicsState::WordSpacing, spacing);
}

double pdfGetWordSpacing(IPDF* pdf)
{
    return Get(pdf, &TGraphicsState::WordSpacing);
}

int32_t pdfSetLeading(IPDF* pdf, double leading)
{
    return Set(pdf, &TGraphicsState::Leading, leading);
}

double pdfGetLeading(IPDF* pdf)
{
    return Get(pdf, &TGraphicsState::Leading);
}

int32_t pdfSetTextRise(IPDF* pdf, double rise)
{
    return Set(pdf, &TGraphicsState::TextRise, rise);
}

double pdfGetTextRise(IPDF* pdf)
{
    return Get(pdf, &TGraphicsState::TextRise);
}

int32_t pdfSetTextScaling(IPDF* pdf, double percent)
{
    return Succeeded(pdf, "SetTextScaling", [&](CPDFDrawing& drawing) {
        // Written as a negation so that NaN is refused too; percent <= 0 would let it pass.
        if (!(percent > 0)) throw CDrvException(Error::InvalidValue);
        drawing.State().TextScaling = static_cast<float>(percent);
    });
}

double pdfGetTextScaling(IPDF* pdf)
{
    return Get(pdf, &TGraphicsState::TextScaling);
}

int32_t pdfSetTextDrawMode(IPDF* pdf, int32_t mode)
{
    return Set(pdf, &TGraphicsState::TextDrawMode, mode);
}

int32_t pdfGetTextDrawMode(IPDF* pdf)
{
    return Get(pdf, &TGraphicsState::TextDrawMode);
}

int32_t pdfSetFontOrigin(IPDF* pdf, int32_t origin)
{
    return Set(pdf, &TGraphicsState::FontOrigin, origin);
}

int32_t pdfGetFontOrigin(IPDF* pdf)
{
    return Get(pdf, &TGraphicsState::FontOrigin);
}

int32_t pdfSetFontWeight(IPDF* pdf, int32_t weight)
{
    return Set(pdf, &TGraphicsState::FontWeight, weight);
}

int32_t pdfGetFontWeight(IPDF* pdf)
{
    return Get(pdf, &TGraphicsState::FontWeight);
}

// Others

int32_t pdfSetDrawDirection(IPDF* pdf, int32_t direction)
{
    return Set(pdf, &TGraphicsState::DrawDirection, direction);
}

int32_t pdfGetDrawDirection(IPDF* pdf)
{
    return Get(pdf, &TGraphicsState::DrawDirection);
}

int32_t pdfSetOpacity(IPDF* pdf, double opacity)
{
    return Succeeded(pdf, "SetOpacity", [&](CPDFDrawing& drawing) {
        // Both ends of the range are allowed. The negated form again catches NaN, for which each
        // comparison is false.
        if (!(opacity >= 0 && opacity <= 1)) throw CDrvException(Error::InvalidValue);
        drawing.State().Opacity = static_cast<float>(opacity);
    });
}

double pdfGetOpacity(IPDF* pdf)
{
    return Get(pdf, &TGraphicsState::Opacity);
}
