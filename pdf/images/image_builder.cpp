#include "pdf/images/image_builder.h"

#include "icc/icc_header.h"
#include "image/decoders/image_file.h"
#include "image/decoders/jpeg2000_decoder.h"
#include "image/decoders/jpeg2000_header.h"
#include "image/decoders/jpeg_decoder.h"
#include "image/raster/pixel_conversion.h"
#include "image/raster/quantize.h"
#include "image/raster/scale.h"
#include "pdf/color/colors.h"
#include "pdf/color/indexed_color_space.h"
#include "pdf/images/color_key.h"
#include "pdf/images/image_compression.h"
#include "pdf/images/prepare_pixels.h"
#include "pdf/images/spot_images.h"

#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr int32_t kInksAsStored = -1;
constexpr int32_t kIndexesAsStored = 65535;

TDecodedImage Decode(std::span<const uint8_t> file, int32_t index)
{
    if (index == kIndexesAsStored && DetectImageFormat(file) == TImageFileKind::JPEG2000 &&
        ReadJP2Header(file).HasPalette)
        return CJP2Decoder(file, CJP2Decoder::TUse::IndexedStream).Decode();
    return CreateImageDecoder(file)->Decode();
}

// Whether JPEG data can go into the file as it is.
bool PassesThrough(const TRasterLayout& layout, const IPDFColorSpace& space)
{
    using enum TColorSpaceType;
    const TColorSpaceType type = space.Type();
    if (layout.Components == 1) return type != Indexed;
    if (layout.Components == 3) return type == RGB || type == CalRGB || type == ICCBased;
    return type == CMYK;
}

// A photograph is reduced while it's decoded, so that it's never in memory as a whole.
CRasterImage DecodeReduced(CJPEGReader& reader, CJPGDecoder::TInks inks, TRasterSize size)
{
    const TRasterLayout layout = reader.Start();
    CRasterImage row({layout.Width, 1, 8, layout.Components});
    const auto nextRow = [&](uint32_t) {
        reader.ReadRow(row.Pixels());
        if (layout.Components == 4 && inks == CJPGDecoder::TInks::Inverted) row.InvertPixels();
        return row.Pixels().data();
    };
    return ScaleRows(layout, nextRow, size.Width, size.Height);
}

} // namespace

TNewImage CImageBuilder::LoadImageFile(std::span<const uint8_t> file, int32_t index) &&
{
    if (m_space->Type() == TColorSpaceType::Lab) throw CDrvException(Error::InvalidBaseColorSpace);
    if (DetectImageFormat(file) == TImageFileKind::JPEG) return LoadJPEG(file, index);

    TDecodedImage pixels = Decode(file, index);
    TellIfCut(pixels.IsCut);
    TakeOwnColorSpace(pixels.Raster.Layout(), pixels.Raster.HasPalette(), pixels.Profile);
    return std::move(*this).LoadPixels(std::move(pixels));
}

TNewImage CImageBuilder::LoadPixels(TDecodedImage pixels) &&
{
    m_origin.Size = m_origin.Size.Resolve(pixels.Raster.Width(), pixels.Raster.Height());
    TNewImage result;
    if (pixels.Alpha) {
        result.SoftMask = CreateMask(m_core, std::move(*pixels.Alpha), m_origin);
        m_settings.ColorKey.reset();
        m_settings.MakesStencils = false;
    }
    if (!m_settings.SpotColors.empty())
        m_space = &PrepareSpotColors(m_core.In<CPDFColors>(), m_settings.SpotColors, *m_space);
    result.Image = Build(std::move(pixels.Raster));
    result.Image->SoftMask = result.SoftMask.get();
    return result;
}

std::unique_ptr<CPDFImage> CImageBuilder::CreateMask(CPDFCore& core, CRasterImage mask,
                                                     const CPDFImage::TOrigin& origin)
{
    TImageSettings settings;
    if (mask.BitsPerPixel() == 1) {
        settings.MakesStencils = true;
        mask.Inverted = true;
    }
    return CImageBuilder(core, settings, origin, core.In<CPDFColors>().Device(ColorModel::Gray)).Build(std::move(mask));
}

TNewImage CImageBuilder::LoadJPEG(std::span<const uint8_t> file, int32_t index)
{
    CJPEGReader reader(file);
    const TRasterLayout layout = reader.Layout();
    m_origin.Size = m_origin.Size.Resolve(layout.Width, layout.Height);
    const bool fits = (m_core.Settings.GStateFlags & PDF_GSTATE_IMAGE_COLORS) || PassesThrough(layout, *m_space);
    TakeOwnColorSpace(layout, false, reader.Profile());
    RequireFit(layout, false, *m_space);

    const auto target = Downscale(layout);
    if (fits && !target && !m_settings.NoPassThrough) {
        // JPEG files count light, also those with inks.
        const bool isInverted = layout.Components == 4 || CountsInk(*m_space);
        CComprStream copy(reader.CopyLossless(), {{TFilterKind::DCT}});
        TellIfCut(reader.IsCut());
        return {Describe(layout, {}, std::move(copy), isInverted)};
    }

    const auto inks = index == kInksAsStored ? CJPGDecoder::TInks::AsStored : CJPGDecoder::TInks::Inverted;
    if (!target) {
        TDecodedImage pixels = CJPGDecoder(file, inks).Decode();
        TellIfCut(pixels.IsCut);
        return {Finish(std::move(pixels.Raster))};
    }

    m_origin.IsReduced = true;
    CRasterImage pixels = DecodeReduced(reader, inks, *target);
    TellIfCut(reader.IsCut());
    return {Finish(ReduceColors(std::move(pixels), layout.BitsPerPixel()))};
}

void CImageBuilder::TellIfCut(bool isCut) const
{
    if (isCut) m_core.ErrorLog.Add("pdf_image", LogText(Error::FileTooShort));
}

void CImageBuilder::TakeOwnColorSpace(const TRasterLayout& layout, bool hasPalette, std::span<const uint8_t> profile)
{
    const int32_t flags = m_core.Settings.GStateFlags;
    if (!(flags & PDF_GSTATE_IMAGE_COLORS)) return;
    const bool takesProfile = !(flags & PDF_GSTATE_IGNORE_PROFILES) && layout.BitsPerComponent == 8 && !hasPalette;
    m_space = takesProfile && !profile.empty() ? SpaceOfProfile(profile, layout.Components) : nullptr;
    if (m_space) return;

    const bool isGray = !hasPalette && (layout.BitsPerPixel() == 1 || layout.BitsPerPixel() == 8);
    m_space = &Device(isGray ? ColorModel::Gray : layout.Components >= 4 ? ColorModel::CMYK : ColorModel::RGB);
}

// Null for a profile that is damaged or describes other pixels.
IPDFColorSpace* CImageBuilder::SpaceOfProfile(std::span<const uint8_t> profile, size_t components) const
{
    try {
        const TColorSpaceType type = CLR::ReadICCHeader(profile).ColorSpace;
        if ((type == TColorSpaceType::Lab ? 3 : ComponentsOf(static_cast<ColorModel>(type))) != components)
            return nullptr;
        auto& colors = m_core.In<CPDFColors>();
        return &colors.Space(colors.CreateICCBased(profile));
    } catch (const CDrvException& error) {
        if (IsOfClass(error.Code(), ErrorClass::Fatal)) throw;
        return nullptr;
    }
}

IPDFColorSpace& CImageBuilder::Device(ColorModel model) const
{
    return m_core.In<CPDFColors>().Device(model);
}

std::optional<TRasterSize> CImageBuilder::Downscale(const TRasterLayout& layout) const
{
    if (!m_origin.MayResample || !AllowsResampling(*m_space)) return std::nullopt;
    return ComputeDownscale(layout, m_origin.Size, m_origin.Resolution);
}

std::unique_ptr<CPDFImage> CImageBuilder::Build(CRasterImage pixels)
{
    // A stencil has no colours, but two indexes stand for some.
    const bool isStencil = pixels.BitsPerPixel() == 1 && m_settings.MakesStencils;
    if (isStencil && !m_space->IsDevice() && m_space->Type() != TColorSpaceType::Lab &&
        m_space->Type() != TColorSpaceType::Indexed)
        m_space = &Device(ColorModel::Gray);
    RequireFit(pixels.Layout(), pixels.HasPalette(), *m_space);

    if (const auto target = Downscale(pixels.Layout())) {
        const uint32_t bits = pixels.BitsPerPixel();
        m_origin.IsReduced = true;
        if (!m_space->IsDevice()) pixels = ConvertPalette(std::move(pixels), ColorModel::Gray);
        pixels = ReduceColors(ScaleRasterImage(std::move(pixels), target->Width, target->Height), bits);
    }
    return Finish(std::move(pixels));
}

// Resampling makes many colours of few, which Flate compresses badly.
CRasterImage CImageBuilder::ReduceColors(CRasterImage scaled, uint32_t bitsBefore) const
{
    constexpr uint32_t kTrueColor = 24;
    const bool wantsFewColors = bitsBefore < kTrueColor || m_settings.DefBitsPerPixel < int32_t{kTrueColor};
    if (!wantsFewColors || m_settings.Compression != PDF_FILTER_FLATE || m_space->Type() != TColorSpaceType::RGB ||
        scaled.IsDeepGray())
        return scaled;
    CRasterImage indexed = Quantize(ConvertToModel(std::move(scaled), ColorModel::RGB));
    if (m_settings.ColorKey) SetColorNear(m_settings.KeysWhite ? kWhiteLight : *m_settings.ColorKey, indexed.Palette);
    return indexed;
}

std::unique_ptr<CPDFImage> CImageBuilder::Finish(CRasterImage pixels)
{
    pixels = PreparePixels(std::move(pixels), *m_space);
    // An index that is a little off is another colour altogether.
    const TFilterKind filter =
        m_space->Type() == TColorSpaceType::Indexed ? TFilterKind::Flate : ChooseFilter(pixels, m_settings);
    if (filter != TFilterKind::Flate && pixels.HasPalette()) {
        const ColorModel model = pixels.Palette.Model;
        pixels = ConvertToModel(std::move(pixels), model);
    }
    return Describe(pixels.Layout(), pixels.Palette, EncodeToStream(pixels, filter, m_settings), pixels.Inverted);
}

// What the pixels of a device colour space have where the document's transparent colour is.
std::vector<uint16_t> CImageBuilder::KeyRanges(const TRasterLayout& layout, const TPalette& palette,
                                               bool isInverted) const
{
    if (!m_settings.ColorKey) return {};
    const bool hasPalette = palette.Count() > 0;
    const bool hasInks = hasPalette ? palette.Model == ColorModel::CMYK : layout.Components == 4;
    // Gray stays gray, also where it was to become inks; and no ink is white there.
    const bool isGrayForInks = !hasPalette && !hasInks && m_space == &Device(ColorModel::CMYK);
    const bool isWhite = m_settings.KeysWhite || (isGrayForInks && *m_settings.ColorKey == kNoInk);
    const uint32_t white = hasInks ? kNoInk : kWhiteLight;
    return ColorKeyRanges(isWhite ? white : *m_settings.ColorKey, layout, palette, isInverted);
}

std::unique_ptr<CPDFImage> CImageBuilder::Describe(const TRasterLayout& layout, const TPalette& palette,
                                                   CComprStream data, bool isInverted)
{
    auto image = std::make_unique<CPDFImage>();
    image->Width = layout.Width;
    image->Height = layout.Height;
    image->BitsPerComponent = layout.BitsPerComponent;
    image->Origin = m_origin;
    for (uint32_t i = 0; isInverted && i < layout.Components; ++i) image->Decode.insert(image->Decode.end(), {1, 0});

    if (!m_space->IsDevice()) {
        image->ColorSpace = m_space;
        m_space->SetUsed();
    } else if (palette.Count() > 0) {
        image->SetPalette(std::make_unique<CIndexedColorSpace>(m_core.In<CPDFColors>().Context(), *m_space,
                                                               static_cast<int32_t>(palette.Count()) - 1,
                                                               CComprStream(palette.Colors)));
    } else if (layout.BitsPerPixel() == 1 && m_settings.MakesStencils) {
        image->IsImageMask = true;
    } else {
        image->ColorSpace = &Device(ModelWith(layout.Components));
    }
    if (m_space->IsDevice() && !image->IsImageMask) image->ColorKeyRanges = KeyRanges(layout, palette, isInverted);
    image->Origin->HasColorKey = !image->ColorKeyRanges.empty();

    image->Stream = std::move(data);
    image->MemoryShare = m_core.In<CPDFSwapFile>().Store(image->Stream);
    image->SetUsed();
    return image;
}

} // namespace Corvane
