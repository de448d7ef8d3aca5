/*
 * Sets and reads the colours and colour spaces for filling and stroking. The setters name their
 * targets as a list of member pointers into the graphics state, so one helper serves fill, stroke
 * or both. Colours go through SetPaint to the TPaint itself, while colour spaces go through
 * SetSpace, which replaces the colour and also tells the images which value is white when the fill
 * changes. Since a colour is read in the space that the paint has, the space has to be set before
 * the colour.
 */
#include "pdf/color/colors.h"
#include "pdf/content/drawing.h"
#include "pdf/images/images.h"
#include "pdf/interface/guard.h"

#include <algorithm>
#include <initializer_list>
#include <optional>
#include <span>

using namespace Corvane;
using DOCDRV::ColorModel;
using DOCDRV::TColorSpaceType;

namespace {

using TPaints = std::initializer_list<TPaint TGraphicsState::*>;
// The lists are constants at namespace scope, so the arrays behind them last as long as the
// program. An initializer_list doesn't own its array, so one built from a temporary mustn't be
// kept.
constexpr TPaints kFill{&TGraphicsState::Fill};
constexpr TPaints kStroke{&TGraphicsState::Stroke};
constexpr TPaints kBoth{&TGraphicsState::Fill, &TGraphicsState::Stroke};

// Runs change once for each listed paint, on the state in place. It has to work for a fill as well
// as for a stroke, as it isn't told which one it got.
template <class Change>
int32_t SetPaint(IPDF* pdf, const char* method, TPaints paints, const Change& change)
{
    return Succeeded(pdf, method, [&](CPDFDrawing& drawing) {
        for (const auto paint : paints) change(drawing.State().*paint);
    });
}

template <class Component>
int32_t SetComponents(IPDF* pdf, const char* method, TPaints paints, const Component* components, int32_t count)
{
    return SetPaint(pdf, method, paints, [&](TPaint& paint) {
        // Tested before the cast to size_t, which would turn -1 into an enormous length. A count
        // of 0 with a valid pointer passes on as an empty span.
        if (!components || count < 0) throw CDrvException(Error::WrongComponentCount);
        paint.SetComponents(std::span(components, static_cast<size_t>(count)));
    });
}

// The packed colour that is white in the colour space, if it has one that's known.
std::optional<uint32_t> White(const IPDFColorSpace& space)
{
    // White is full light in additive spaces, hence all bits set for one or three components, and
    // no ink in subtractive ones, hence 0. An ICC profile is judged by its number of components: 1
    // is taken as gray, 3 as RGB, others as inks. Lab has 100, the highest lightness, in its low
    // byte. An indexed colour depends on its table and a pattern has no colour value, so neither
    // has an answer.
    switch (space.Type()) {
    case TColorSpaceType::RGB:
    case TColorSpaceType::CalRGB: return 0xFFFFFF;
    case TColorSpaceType::Gray:
    case TColorSpaceType::CalGray: return 0xFF;
    case TColorSpaceType::CMYK:
    case TColorSpaceType::Separation:
    case TColorSpaceType::DeviceN:
    case TColorSpaceType::NChannel: return 0;
    case TColorSpaceType::Lab: return 0x808064;
    case TColorSpaceType::ICCBased: return space.Components() == 1 ? 0xFF : space.Components() == 3 ? 0xFFFFFF : 0;
    case TColorSpaceType::Pattern:
    case TColorSpaceType::Indexed: return std::nullopt;
    }
    // Reached only by a value outside the cases above.
    return std::nullopt;
}

// A pattern stays until a colour is chosen.
void SetSpace(CPDFCore& core, TPaints paints, IPDFColorSpace& space)
{
    // Only the Color member is assigned, with a fresh colour made from the space. Any colour value
    // that was set before is lost, so callers must choose one again.
    for (const auto paint : paints) (core.In<CPDFDrawing>().State().*paint).Color = TPDFColor(space);
    // Images make white transparent in the colour space that they're filled with.
    if (std::ranges::find(paints, &TGraphicsState::Fill) != paints.end())
        if (const auto white = White(space)) core.In<CPDFImages>().MakeWhiteTransparent(*white);
}

int32_t SetDeviceSpace(IPDF* pdf, const char* method, TPaints paints, int32_t colorSpace)
{
    return Succeeded(pdf, method, [&](CPDFCore& core) {
        // The range test guards the cast below and relies on the constants from RGB to GRAY being
        // consecutive and numbered like ColorModel.
        if (colorSpace < PDF_COLOR_SPACE_RGB || colorSpace > PDF_COLOR_SPACE_GRAY)
            throw CDrvException(Error::EnumConstantNotDefined);
        SetSpace(core, paints, core.In<CPDFColors>().Device(static_cast<ColorModel>(colorSpace)));
    });
}

int32_t SetExtSpace(IPDF* pdf, const char* method, TPaints paints, int32_t handle)
{
    return Succeeded(pdf, method, [&](CPDFCore& core) {
        // The result is dropped. Calling it first means that a missing page is reported before the
        // handle is looked at and before any paint changes.
        core.In<CPDFDrawing>().Stack(); // throws without an open page
        SetSpace(core, paints, core.In<CPDFColors>().Space(handle));
    });
}

} // namespace

// The meaning of the packed value depends on the fill's colour space: 0xFFFFFF is white in RGB, 0
// is white in CMYK.
int32_t pdfSetFillColor(IPDF* pdf, uint32_t color)
{
    return SetPaint(pdf, "SetFillColor", kFill, [&](TPaint& paint) { paint.SetPacked(color); });
}

int32_t pdfSetStrokeColor(IPDF* pdf, uint32_t color)
{
    return SetPaint(pdf, "SetStrokeColor", kStroke, [&](TPaint& paint) { paint.SetPacked(color); });
}

int32_t pdfSetColors(IPDF* pdf, uint32_t color)
{
    return SetPaint(pdf, "SetColors", kBoth, [&](TPaint& paint) { paint.SetPacked(color); });
}

int32_t pdfSetFillColorEx(IPDF* pdf, const uint8_t* components, int32_t count)
{
    return SetComponents(pdf, "SetFillColorEx", kFill, components, count);
}

int32_t pdfSetStrokeColorEx(IPDF* pdf, const uint8_t* components, int32_t count)
{
    return SetComponents(pdf, "SetStrokeColorEx", kStroke, components, count);
}

int32_t pdfSetFillColorF(IPDF* pdf, const float* components, int32_t count)
{
    return SetComponents(pdf, "SetFillColorF", kFill, components, count);
}

int32_t pdfSetStrokeColorF(IPDF* pdf, const float* components, int32_t count)
{
    return SetComponents(pdf, "SetStrokeColorF", kStroke, components, count);
}

uint32_t pdfGetFillColor(IPDF* pdf)
{
    return Value(pdf, "GetFillColor",
                 [](const CPDFDrawing& drawing) { return drawing.State().Fill.Color.GetPacked(); });
}

uint32_t pdfGetStrokeColor(IPDF* pdf)
{
    return Value(pdf, "GetStrokeColor",
                 [](const CPDFDrawing& drawing) { return drawing.State().Stroke.Color.GetPacked(); });
}

int32_t pdfSetColorSpace(IPDF* pdf, int32_t colorSpace)
{
    return SetDeviceSpace(pdf, "SetColorSpace", kBoth, colorSpace);
}

int32_t pdfSetFillColorSpace(IPDF* pdf, int32_t colorSpace)
{
    return SetDeviceSpace(pdf, "SetFillColorSpace", kFill, colorSpace);
}

int32_t pdfSetStrokeColorSpace(IPDF* pdf, int32_t colorSpace)
{
    return SetDeviceSpace(pdf, "SetStrokeColorSpace", kStroke, colorSpace);
}

int32_t pdfSetExtColorSpace(IPDF* pdf, int32_t handle)
{
    return SetExtSpace(pdf, "SetExtColorSpace", kBoth, handle);
}

int32_t pdfSetExtFillColorSpace(IPDF* pdf, int32_t handle)
{
    return SetExtSpace(pdf, "SetExtFillColorSpace", kFill, handle);
}

int32_t pdfSetExtStrokeColorSpace(IPDF* pdf, int32_t handle)
{
    return SetExtSpace(pdf, "SetExtStrokeColorSpace", kStroke, handle);
}

// Answers for the fill alone, so a stroke space that was set separately doesn't show. For a space
// set by handle this is its type, not the handle.
int32_t pdfGetColorSpace(IPDF* pdf)
{
    return Value(pdf, "GetColorSpace",
                 [](const CPDFDrawing& drawing) { return static_cast<int32_t>(drawing.State().Fill.Color.Type()); });
}
