/*
 * Turns a flat record of graphics state values into a reusable state and applies it. A caller
 * fills the record with pdfInitExtGState, changes the fields it wants, gets a handle from
 * pdfCreateExtGState and passes that to pdfSetExtGState. Fields left at their markers become empty
 * optionals. A mask from pdfCreateSoftMask can be put into the record before the state is created.
 */
#include "pdf/content/drawing.h"
#include "pdf/interface/guard.h"
#include "pdf/pages/templates.h"
#include "pdf/paint/ext_gstates.h"

#include <optional>

using namespace Corvane;
using DOCDRV::TBlendMode;
using DOCDRV::TRenderingIntent;

namespace {

// Just 1 means on; any other value except the marker means off, so 2 gives false.
std::optional<bool> ToSwitch(int32_t value)
{
    if (value == PDF_NOT_SET) return std::nullopt;
    return value == 1;
}

std::optional<float> ToNumber(float value)
{
    // Written as a negation so that NaN counts as unset too. 0 is a real value and is kept, while
    // -1 is not.
    if (!(value >= 0)) return std::nullopt;
    return value;
}

// Both ends belong to the range. A value outside it is treated as unset, not as an error.
template <class Type>
std::optional<Type> ToEnum(int32_t value, int32_t first, int32_t last)
{
    if (value < first || value > last) return std::nullopt;
    return static_cast<Type>(value);
}

TExtGState ToSettings(const TExtGStateRecord& record)
{
    TExtGState settings;
    if (const auto mode = ToEnum<TBlendMode>(record.BlendModeCode, PDF_BLEND_NORMAL, PDF_BLEND_SOFT_LIGHT))
        settings.BlendModes = {*mode};
    settings.FillAlpha = ToNumber(record.FillOpacity);
    settings.StrokeAlpha = ToNumber(record.StrokeOpacity);
    settings.AlphaIsShape = ToSwitch(record.AlphaShape);
    settings.TextKnockout = ToSwitch(record.Knockout);
    // A plain flag without an unset state: 0 leaves it false, as in a fresh TExtGState.
    settings.EndsSoftMask = record.NoSoftMask != 0;
    settings.FillOverprint = ToSwitch(record.FillOverprint);
    settings.StrokeOverprint = ToSwitch(record.StrokeOverprint);
    if (record.OverprintMode != PDF_NOT_SET) settings.OverprintMode = record.OverprintMode;
    settings.Intent = ToEnum<TRenderingIntent>(record.Intent, PDF_INTENT_ABSOLUTE_COLORIMETRIC, PDF_INTENT_SATURATION);
    settings.StrokeAdjust = ToSwitch(record.StrokeAdjust);
    settings.Flatness = ToNumber(record.Flatness);
    settings.Smoothness = ToNumber(record.Smoothness);
    return settings;
}

} // namespace

int32_t pdfInitExtGState(TExtGStateRecord* record)
{
    if (!record) return 0;
    *record = {};
    // These fields need a marker because the zeros from the line above would be real settings: an
    // opacity of 0 is fully transparent, and a switch of 0 is off.
    record->StrokeAdjust = record->FillOverprint = record->StrokeOverprint = record->OverprintMode = PDF_NOT_SET;
    record->AlphaShape = record->Knockout = PDF_NOT_SET;
    record->Flatness = record->Smoothness = record->FillOpacity = record->StrokeOpacity = -1.0f;
    record->Intent = PDF_INTENT_NOT_SET;
    return 1;
}

int32_t pdfCreateExtGState(IPDF* pdf, const TExtGStateRecord* record)
{
    return Value(pdf, "CreateExtGState", [&](CPDFExtGStates& states) {
        if (!record) throw CDrvException(Error::PointerIsNull);
        TExtGState settings = ToSettings(*record);
        if (record->SoftMaskObj) settings.SoftMask = &states.SoftMask(*record->SoftMaskObj);
        // Compared after the soft mask is set, so a record with nothing but a mask is accepted.
        // One that still equals a fresh TExtGState is refused.
        if (settings == TExtGState()) throw CDrvException(Error::NoGraphicsStateValues);
        return states.Create(settings);
    });
}

int32_t pdfSetExtGState(IPDF* pdf, int32_t gstate)
{
    return Succeeded(pdf, "SetExtGState", [&](CPDFCore& core) {
        // The handle is looked up among the created states, and the result goes to the current
        // drawing stack.
        core.In<CPDFDrawing>().Stack().SetExtGState(core.In<CPDFExtGStates>().ExtGState(gstate));
    });
}

ISoftMask* pdfCreateSoftMask(IPDF* pdf, int32_t templateHandle, int32_t maskType, uint32_t backdrop)
{
    return Value(pdf, "CreateSoftMask", [&](CPDFCore& core) -> ISoftMask* {
        CPDFTemplate& templ = core.In<CPDFTemplates>().Template(templateHandle);
        // The backdrop matters for luminosity masks alone; for other types it is dropped, whatever
        // the caller passed.
        const auto color = maskType == PDF_SOFT_MASK_LUMINOSITY ? std::optional(backdrop) : std::nullopt;
        // Answers the address of an object that CreateSoftMask returns by reference, so the caller
        // does not own it.
        return &core.In<CPDFExtGStates>().CreateSoftMask(templ, maskType != PDF_SOFT_MASK_ALPHA, color);
    });
}
