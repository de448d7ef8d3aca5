#include "pdf/images/image_sampling.h"

#include "pdf/color/color_context.h"
#include "pdf/images/image.h"

namespace Corvane {

using namespace DOCDRV;

namespace {

bool HasUnsupportedFilter(const CPDFImage& image)
{
    const CFilterChain& filters = image.Stream.Filters();
    return HasFilter(filters, TFilterKind::Other) || (HasFilter(filters, TFilterKind::LZW) && !CORVANE_LZW);
}

TImageSource::TOwnMask OwnMaskOf(const CPDFImage& image)
{
    using enum TImageSource::TOwnMask;
    switch (image.SMaskInData.value_or(0)) {
    case 1: return Plain;
    case 2: return Premultiplied;
    default: return Unused;
    }
}

} // namespace

TImageSource SourceOf(const CPDFImage& image)
{
    return {.Stream = &image.Stream,
            .Width = image.Width,
            .Height = image.Height,
            .BitsPerComponent = image.BitsPerComponent,
            .ColorSpace = image.ColorSpace,
            .Decode = image.Decode,
            .ColorKey = image.ColorKeyRanges,
            .IsImageMask = image.IsImageMask,
            .Matte = image.Matte,
            .OwnMask = OwnMaskOf(image)};
}

std::optional<CRasImage> DecodeToRasImage(const CPDFImage& image, TImageTarget target, CColorContext& context)
{
    const auto canDecode = [&](const CPDFImage& part) {
        if (!HasUnsupportedFilter(part)) return true;
        context.ErrorLog.Add({"pdf_image", 1237}, "Image uses an unsupported or disabled compression filter!");
        return false;
    };
    if (!canDecode(image)) return std::nullopt;
    target.Intent = image.IntentOr(target.Intent);

    TImageSource source = SourceOf(image);
    TImageSource mask;
    if (const CPDFImage* const part = image.SoftMask ? image.SoftMask : image.MaskImage; part && canDecode(*part)) {
        mask = SourceOf(*part);
        source.Mask = &mask;
    }
    return DecodeImage(source, target, context);
}

} // namespace Corvane
