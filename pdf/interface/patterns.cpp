#include "pdf/paint/patterns.h"

#include "pdf/content/drawing.h"
#include "pdf/interface/arguments.h"
#include "pdf/interface/guard.h"
#include "pdf/paint/shadings.h"

using namespace Corvane;

int32_t pdfBeginPattern(IPDF* pdf, int32_t patternType, int32_t tilingType, double width, double height)
{
    return Value(pdf, "BeginPattern", [&](CPDFPatterns& patterns) {
        CheckEnum(patternType, PDF_PATTERN_UNCOLORED);
        CheckEnum(tilingType, PDF_TILING_FASTER);
        const auto type = patternType == PDF_PATTERN_COLORED ? TPatternType::Colored : TPatternType::Uncolored;
        return patterns.Begin(type, tilingType, width, height).Handle;
    });
}

int32_t pdfEndPattern(IPDF* pdf)
{
    return Succeeded(pdf, "EndPattern", [](CPDFPatterns& patterns) { patterns.End(); });
}

int32_t pdfCreateStdPattern(IPDF* pdf, int32_t hatch, double lineWidth, double distance, uint32_t lineColor,
                            uint32_t backColor)
{
    return Value(pdf, "CreateStdPattern", [&](CPDFPatterns& patterns) {
        CheckEnum(hatch, PDF_HATCH_DIAGONAL_CROSS);
        if (!(distance > 0)) throw CDrvException(Error::InvalidValue);
        if (!(lineWidth < distance / 2)) throw CDrvException(Error::LineWidthTooLarge);
        THatch lines{hatch, lineWidth, distance, lineColor, std::nullopt};
        if (backColor != PDF_NO_COLOR) lines.BackColor = backColor;
        return patterns.CreateHatch(lines).Handle;
    });
}

int32_t pdfApplyPattern(IPDF* pdf, int32_t pattern, int32_t target, uint32_t color)
{
    return Succeeded(pdf, "ApplyPattern", [&](CPDFPatterns& patterns) { patterns.Apply(pattern, target, color); });
}

int32_t pdfCreateAxialShading(IPDF* pdf, double x1, double y1, double x2, double y2, double exponent,
                              uint32_t startColor, uint32_t endColor, int32_t extendStart, int32_t extendEnd)
{
    return Value(pdf, "CreateAxialShading", [&](CPDFShadings& shadings) {
        return shadings.Create(
            TShadingType::Axial,
            {{x1, y1, 0, startColor, extendStart != 0}, {x2, y2, 0, endColor, extendEnd != 0}, exponent});
    });
}

int32_t pdfCreateRadialShading(IPDF* pdf, double x1, double y1, double radius1, double x2, double y2, double radius2,
                               double exponent, uint32_t startColor, uint32_t endColor, int32_t extendStart,
                               int32_t extendEnd)
{
    return Value(pdf, "CreateRadialShading", [&](CPDFShadings& shadings) {
        return shadings.Create(
            TShadingType::Radial,
            {{x1, y1, radius1, startColor, extendStart != 0}, {x2, y2, radius2, endColor, extendEnd != 0}, exponent});
    });
}

int32_t pdfApplyShading(IPDF* pdf, int32_t shading)
{
    return Succeeded(pdf, "ApplyShading", [&](CPDFCore& core) {
        core.In<CPDFDrawing>().Stack().PaintShading(core.In<CPDFShadings>().Shading(shading));
    });
}
