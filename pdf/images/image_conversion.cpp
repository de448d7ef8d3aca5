#include "pdf/images/image_conversion.h"

#include "image/raster/dither.h"
#include "image/rows/image_stream.h"
#include "image/rows/scanline_decoder.h"
#include "pdf/color/colors.h"
#include "pdf/color/indexed_color_space.h"
#include "pdf/images/image_builder.h"
#include "pdf/images/image_compression.h"
#include "pdf/images/image_record.h"
#include "pdf/images/image_sampling.h"
#include "pdf/images/images.h"

#include <numeric>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

void Replace(CPDFImage& image, const CRasterImage& samples)
{
    image.Stream = EncodeToStream(samples, TFilterKind::Flate, {});
    image.DropAsRead();
    image.MemoryShare = {};
    image.Width = samples.Width();
    image.Height = samples.Height();
    image.BitsPerComponent = samples.BitsPerComponent();
}

void RecolorPalette(CIndexedColorSpace& palette, IPDFColorSpace& device, TRenderingIntent intent)
{
    Bytes indexes(static_cast<size_t>(palette.MaxIndex()) + 1);
    std::iota(indexes.begin(), indexes.end(), 0);
    Bytes colors(indexes.size() * device.Components());
    palette.Converter(device.DeviceModel(), intent)->ConvertPixels(indexes, colors);
    palette.Recolor(device, std::move(colors));
    palette.DropAsRead();
}

void ConvertMatte(const CPDFImage& image, ColorModel target, TRenderingIntent intent)
{
    CPDFImage* const mask = image.SoftMask;
    if (!mask || !image.ColorSpace || mask->Matte.size() != image.GetComponentCount()) return;
    const auto color = image.ColorSpace->Converter(target, intent)->Convert(mask->Matte);
    mask->DropAsRead();
    mask->Matte.clear();
    for (const uint8_t level : std::span(color).first(ComponentsOf(target))) mask->Matte.push_back(level / 255.0f);
}

bool HasFaxData(const CPDFImage& image)
{
    return HasFilter(image.Stream.Filters(), TFilterKind::CCITTFax);
}

// JPEG and JPEG 2000 data stay as they are.
void RecompressToFlate(CPDFImage& image)
{
    if (image.Stream.IsEmpty()) return;
    TImageData data = DataOf(image);
    DecodeImageStream(data, {});
    if (!data.Data.Filters().empty()) return;
    CheckImageData(LayoutOf(data), data.Data.Data().size());
    CRasterImage samples(LayoutOf(data), data.Data.TakeData());
    if (data.BlackIs1) samples.InvertPixels();
    Replace(image, samples);
}

} // namespace

bool ConvertColorSpace(CPDFCore& core, CPDFImage& image, ColorModel target, TRenderingIntent defaultIntent)
{
    auto& colors = core.In<CPDFColors>();
    IPDFColorSpace& device = colors.Device(target);
    auto* const palette = dynamic_cast<CIndexedColorSpace*>(image.ColorSpace);
    const IPDFColorSpace* const space = palette ? palette->Base() : image.ColorSpace;
    // The dictionary of an imported image may spell out its palette, which another image may have had converted.
    if (palette) image.DropAsRead();
    if (image.IsImageMask || space == &device || space == &colors.Device(ColorModel::Gray)) return true;

    core.In<CPDFImages>().StopReuse(image);
    const TRenderingIntent intent = image.IntentOr(defaultIntent);
    if (palette) {
        RecolorPalette(*palette, device, intent);
        return true;
    }

    const auto sampled = DecodeImage(SourceOf(image), {target, image.Width, image.Height, intent}, colors.Context());
    if (!sampled) return false;
    const std::span bytes(sampled->Pixels(), sampled->RowBytes * sampled->Height);
    CRasterImage pixels({sampled->Width, sampled->Height, 8, static_cast<uint32_t>(sampled->PixelSize)},
                        Bytes(bytes.begin(), bytes.end()));
    if (sampled->HasAlpha) {
        CRasterImage opacity = DitherToBilevel(pixels.DetachAlpha());
        if (!image.SoftMask && !image.MaskImage)
            image.MaskImage = &core.In<CPDFImages>().Add(CImageBuilder::CreateMask(core, std::move(opacity), {}));
    }
    // JPEG 2000 data held it.
    if (const CRasImage* const own = sampled->MaskImage.get(); own && !image.SoftMask && !image.MaskImage) {
        CRasterImage opacity({own->Width, own->Height},
                             Bytes(own->Pixels(), own->Pixels() + own->RowBytes * own->Height));
        image.SoftMask = &core.In<CPDFImages>().Add(CImageBuilder::CreateMask(core, std::move(opacity), {}));
    }
    ConvertMatte(image, target, intent);
    Replace(image, pixels);
    image.ColorSpace = &device;
    image.Decode.clear();
    image.ColorKeyRanges.clear();
    image.SMaskInData.reset();
    return true;
}

void RecompressCCITT(CPDFImage& image)
{
    if (!HasFaxData(image)) return;
    for (CPDFImage* const each : {&image, image.MaskImage, image.SoftMask}) {
        if (each) RecompressToFlate(*each);
    }

    // An alternate is a dictionary with its image, in the array itself or as an object of its own.
    const auto recompress = [](CBaseObject& object) {
        if (auto* const alternate = dynamic_cast<CPDFImage*>(&object); alternate && HasFaxData(*alternate))
            RecompressToFlate(*alternate);
    };
    if (const TKeptValue* const alternates = image.FindEntry("/Alternates")) {
        VisitObjects(*alternates, [&](CBaseObject& object) {
            recompress(object);
            object.ForEachWrittenChild(recompress);
        });
    }
}

} // namespace Corvane
