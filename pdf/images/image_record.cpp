#include "pdf/images/image_record.h"

#include "core/errors/work_limits.h"
#include "core/objects/object_metadata.h"
#include "image/raster/dither.h"
#include "image/raster/pixel_conversion.h"
#include "image/rows/image_stream.h"
#include "image/rows/scanline_decoder.h"
#include "pdf/color/indexed_color_space.h"
#include "pdf/images/image.h"
#include "pdf/images/image_pixels.h"
#include "pdf/images/image_sampling.h"
#include "pdf/sampler/image_colors.h"

#include <algorithm>
#include <bit>
#include <iterator>
#include <optional>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr size_t kMostKeyValues = 8;

std::optional<ColorModel> WantedModel(int32_t flags)
{
    if (flags & (PDF_IMAGE_TO_BILEVEL | PDF_IMAGE_TO_GRAY)) return ColorModel::Gray;
    if (flags & PDF_IMAGE_TO_RGB) return ColorModel::RGB;
    if (flags & PDF_IMAGE_TO_CMYK) return ColorModel::CMYK;
    return std::nullopt;
}

// Undoes the general filters, but for a last one of Flate, which is the compression of the image itself.
CEncodedData WithoutGeneralFilters(CEncodedData data)
{
    CFilterChain filters = data.Filters();
    std::optional<TFilterNode> last;
    if (!filters.empty() && filters.back().Kind == TFilterKind::Flate) {
        last = filters.back();
        filters.pop_back();
    }
    CEncodedData leading(data.TakeData(), std::move(filters));
    leading.DecodeLeading();
    filters = leading.Filters();
    if (last) filters.push_back(*last);
    return {leading.TakeData(), std::move(filters)};
}

// Fills a record and what it points to.
class CRecordMaker
{
public:
    CRecordMaker(CPDFImage& image, TImagePixels& held)
        : m_image(image),
          m_space(image.ColorSpace),
          m_held(held),
          m_hasDecode(image.Decode.size() == 2 * image.GetComponentCount())
    {}

    TImageObjRecord Make(int32_t flags, CErrorLog& log)
    {
        TImageData data = DataOf(m_image);
        DescribeImage();
        if (flags & PDF_IMAGE_KEEP_ENCODED) {
            data.Data = WithoutGeneralFilters(std::move(data.Data));
        } else {
            const bool decodesAll = flags & PDF_PARSE_DECOMPRESS_ALL_IMAGES;
            DecodeImageStream(data, {decodesAll, decodesAll && !(flags & PDF_PARSE_KEEP_JPEG2000)}, &log);
        }

        if ((flags & PDF_IMAGE_KEEP_ENCODED) || !data.Data.Filters().empty()) {
            DescribeEncoded(std::move(data));
        } else {
            CRasterImage samples = Samples(std::move(data));
            CheckConversion(samples.Layout(), flags);
            m_held.Raster = Convert(ToDevicePixels(std::move(samples), WantedModel(flags)), flags);
            DescribePixels();
        }
        if (m_held.ColorKeyPairs.size() != 2 * static_cast<size_t>(m_record.NumComponents))
            m_record.ColorKeyPairs = nullptr;
        return m_record;
    }

private:
    const CIndexedColorSpace* Indexed() const { return dynamic_cast<const CIndexedColorSpace*>(m_space); }
    bool IsDecodeInverted() const { return m_hasDecode && m_image.Decode[0] > m_image.Decode[1]; }
    // Samples of a profile count as what they are close to.
    bool HasDeviceSamples() const
    {
        return !m_space || m_space->IsDevice() || (m_space->Type() == TColorSpaceType::ICCBased && !m_space->IsLab());
    }
    TRenderingIntent Intent() const { return m_image.IntentOr(TRenderingIntent::RelativeColorimetric); }

    void DescribeImage()
    {
        const CFilterChain& filters = m_image.Stream.Filters();
        if (!filters.empty()) m_record.Filter = static_cast<int32_t>(filters.back().Kind);
        if (m_space && !(Indexed() ? m_space->Base() : m_space)->IsDevice()) m_record.ColorSpace = m_space;
        m_record.MaskFlag = m_image.IsImageMask || m_image.MaskImage || !m_image.ColorKeyRanges.empty();
        if (m_image.ColorKeyRanges.size() <= kMostKeyValues) {
            m_held.ColorKeyPairs.assign(m_image.ColorKeyRanges.begin(), m_image.ColorKeyRanges.end());
            m_record.ColorKeyPairs = m_held.ColorKeyPairs.data();
        }
        m_record.MaskImage = m_image.MaskImage;
        m_record.SoftMask = m_image.SoftMask;
        if (m_hasDecode) {
            m_held.Decode = m_image.Decode;
            m_record.DecodeArray = m_held.Decode.data();
        }
        m_record.Intent = m_image.Intent;
        m_record.SMaskInData = m_image.SMaskInData.value_or(PDF_NOT_SET);
        m_record.OC = m_image.OptionalContent;
        m_record.Owner = &m_image;
        try {
            const auto metadata = MetadataOf(m_image);
            m_record.MetadataData = metadata.data();
            m_record.MetadataSize = static_cast<uint32_t>(metadata.size());
        } catch (const CDrvException&) {
            // The pixels are of use without it.
        }
    }

    void DescribeLayout(const TRasterLayout& layout, std::span<const uint8_t> data, TColorSpaceType kind)
    {
        m_record.Buffer = data.data();
        m_record.BufSize = static_cast<uint32_t>(data.size());
        m_record.Width = layout.Width;
        m_record.Height = layout.Height;
        m_record.BitsPerPixel = layout.BitsPerPixel();
        m_record.NumComponents = static_cast<int32_t>(layout.Components);
        m_record.ScanLineLength = static_cast<uint32_t>(layout.RowBytes());
        m_record.ColorSpaceKind = static_cast<int32_t>(kind);
        if (const TPalette& palette = m_held.Raster.Palette; palette.Count() > 0) {
            m_record.ColorTable = palette.Colors.data();
            m_record.ColorCount = static_cast<int32_t>(palette.Count());
            m_record.ColorSpaceKind = static_cast<int32_t>(palette.Model);
        }
    }

    void DescribeEncoded(TImageData data)
    {
        if (!data.Data.Filters().empty()) {
            m_record.RemainingFilter = static_cast<int32_t>(data.Data.Filters().front().Kind);
            m_held.Globals = JBIG2GlobalsOf(data.Data.Filters().front());
            m_record.GlobalsData = m_held.Globals.data();
            m_record.GlobalsSize = static_cast<uint32_t>(m_held.Globals.size());
        }
        m_record.Inverted = IsDecodeInverted();
        if (Indexed()) m_held.Raster.Palette = Palette();
        m_held.Encoded = data.Data.TakeData();
        // The host reads whole rows of data that has no filter.
        if (m_record.RemainingFilter == 0) m_held.Encoded = CRasterImage(LayoutOf(data), m_held.Encoded).TakePixels();
        DescribeLayout(LayoutOf(data), m_held.Encoded, data.ColorSpace);
    }

    void DescribePixels()
    {
        const CRasterImage& pixels = m_held.Raster;
        m_record.Inverted = pixels.Inverted;
        DescribeLayout(pixels.Layout(), pixels.Pixels(), static_cast<TColorSpaceType>(ModelWith(pixels.Components())));
    }

    // With all rows, however short the data is.
    CRasterImage Samples(TImageData data) const
    {
        const TRasterLayout layout = LayoutOf(data);
        if (m_space && layout.Components != m_space->Components()) throw CDrvException(Error::BufferTooShort);
        if (!std::has_single_bit(layout.BitsPerComponent) || layout.BitsPerComponent > (Indexed() ? 8 : 16))
            throw CDrvException(Error::UnsupportedColorDepth);
        CheckImageData(layout, data.Data.Data().size());
        CRasterImage samples(layout, data.Data.TakeData());
        if (data.BlackIs1) samples.InvertPixels();
        return samples;
    }

    // RGB unless its colours are closer to CMYK.
    TPalette Palette() const
    {
        const CIndexedColorSpace& space = *Indexed();
        IPDFColorSpace& base = *space.Base();
        const ColorModel model = base.DeviceModel() == ColorModel::CMYK ? ColorModel::CMYK : ColorModel::RGB;
        const size_t count = static_cast<size_t>(space.MaxIndex()) + 1;
        Bytes colors(space.Colors().begin(), space.Colors().end());
        colors.resize(count * base.Components());
        if (base.IsDevice()) return {ConvertPixels(colors, base.DeviceModel(), model), model};

        TPalette palette{Bytes(count * ComponentsOf(model)), model};
        base.Converter(model, Intent())->ConvertPixels(colors, palette.Colors);
        return palette;
    }

    // Afterwards the samples run over the whole range of their components, from the lowest value to the highest.
    CRasterImage ApplyDecode(CRasterImage samples)
    {
        if (!m_hasDecode) return samples;
        m_record.DecodeArray = nullptr;
        m_record.ColorKeyPairs = nullptr; // they are samples as they were
        samples = WidenSamples(std::move(samples));
        const auto maps = MapComponents(SourceOf(m_image), samples.Layout());
        const auto bytes = samples.Pixels();
        for (size_t c = 0; c < maps.size(); ++c) {
            for (size_t i = c; i < bytes.size(); i += maps.size()) bytes[i] = maps[c].Decoded[bytes[i]];
        }
        return samples;
    }

    // Has the colour of each sample, so the samples needn't be decoded.
    TPalette DecodedPalette(const TRasterLayout& layout)
    {
        const TPalette palette = Palette();
        if (!m_hasDecode) return palette;
        m_record.DecodeArray = nullptr;
        const TComponentMap map = MapComponents(SourceOf(m_image), layout).front();
        TPalette decoded{{}, palette.Model};
        for (const uint8_t index : std::span(map.Decoded).first(size_t{1} << layout.BitsPerComponent))
            std::ranges::copy(palette.Color(index), std::back_inserter(decoded.Colors));
        return decoded;
    }

    // Conversion makes bytes of bits, of which a file may have any number for nothing.
    void CheckConversion(const TRasterLayout& samples, int32_t flags) const
    {
        const auto model = WantedModel(flags);
        const bool staysBilevel = samples.BitsPerPixel() == 1 && (!model || (flags & PDF_IMAGE_TO_BILEVEL));
        if (staysBilevel && (Indexed() || HasDeviceSamples())) return;
        const size_t components = ComponentsOf(model ? *model : m_space ? m_space->DeviceModel() : ColorModel::Gray);
        if (1.0 * samples.Width * samples.Height * components > Limits::kConvertedBytes.For(m_image.Stream.Length()))
            throw CDrvException(Error::ErrorReadingImage);
    }

    // Gray, RGB or CMYK samples, or indexes of such colours.
    CRasterImage ToDevicePixels(CRasterImage samples, std::optional<ColorModel> wanted)
    {
        if (Indexed()) {
            samples.Palette = DecodedPalette(samples.Layout());
            return samples;
        }
        if (HasDeviceSamples()) {
            if (samples.BitsPerPixel() > 1) return ApplyDecode(std::move(samples));
            samples.Inverted = IsDecodeInverted();
            return samples;
        }

        m_record.ColorKeyPairs = nullptr;
        samples = WidenSamples(ApplyDecode(std::move(samples)));
        const ColorModel model = wanted.value_or(m_space->DeviceModel());
        CRasterImage pixels({samples.Width(), samples.Height(), 8, static_cast<uint32_t>(ComponentsOf(model))});
        m_space->Converter(model, Intent())->ConvertPixels(samples.Pixels(), pixels.Pixels());
        return pixels;
    }

    CRasterImage Convert(CRasterImage pixels, int32_t flags)
    {
        const auto model = WantedModel(flags);
        if (!model || ((flags & PDF_IMAGE_TO_BILEVEL) && pixels.BitsPerPixel() == 1)) return pixels;
        m_record.DecodeArray = nullptr;
        const bool areSame = !pixels.HasPalette() && pixels.BitsPerPixel() == 8 * ComponentsOf(*model);
        if (!areSame || (flags & PDF_IMAGE_TO_BILEVEL)) m_record.ColorKeyPairs = nullptr;
        pixels = ConvertToModel(std::move(pixels), *model);
        return flags & PDF_IMAGE_TO_BILEVEL ? DitherToBilevel(std::move(pixels)) : std::move(pixels);
    }

    CPDFImage& m_image;
    IPDFColorSpace* const m_space;
    TImagePixels& m_held;
    const bool m_hasDecode;
    TImageObjRecord m_record{};
};

} // namespace

TImageData DataOf(const CPDFImage& image)
{
    if (image.Stream.IsEmpty()) throw CDrvException(Error::BufferTooShort);
    if (image.GetComponentCount() == 0) throw CDrvException(Error::ErrorReadingImage); // the colour space is /Pattern
    return {.Data = image.Stream.Encoded(),
            .Width = static_cast<int32_t>(image.Width),
            .Height = static_cast<int32_t>(image.Height),
            .BitsPerComponent = image.IsImageMask ? 1 : static_cast<int32_t>(image.BitsPerComponent),
            .Components = static_cast<int32_t>(image.GetComponentCount()),
            .ColorSpace = image.ColorSpace ? image.ColorSpace->Type() : TColorSpaceType::Gray};
}

TRasterLayout LayoutOf(const TImageData& data)
{
    return {static_cast<uint32_t>(data.Width), static_cast<uint32_t>(data.Height),
            static_cast<uint32_t>(data.BitsPerComponent), static_cast<uint32_t>(data.Components)};
}

TImageObjRecord GetImageObj(CPDFImage& image, int32_t flags, CErrorLog& log)
{
    auto held = std::make_unique<TImagePixels>();
    const TImageObjRecord record = CRecordMaker(image, *held).Make(flags, log);
    image.ConvBuffer = std::move(held);
    return record;
}

} // namespace Corvane
