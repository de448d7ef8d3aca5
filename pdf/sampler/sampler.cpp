/*
 * Turns an image and its mask into device pixels of one common size. Sample opens the rows of
 * both, chooses the size, cuts it to the part that is seen and reads the rows through a converter.
 * Colours are either converted while the rows are read, or the samples are brought to size first,
 * freed of their matte and converted at the end. The mask has to be opened before the size is
 * chosen, as a finer one changes it.
 */
#include "pdf/sampler/sampler.h"

#include "core/objects/compr_stream.h"
#include "image/rows/scanline_decoder.h"
#include "pdf/color/color.h"
#include "pdf/color/color_context.h"
#include "pdf/sampler/image_colors.h"
#include "pdf/sampler/matte.h"
#include "pdf/sampler/reducer.h"
#include "pdf/sampler/with_pixel_size.h"

#include <algorithm>
#include <array>
#include <bit>
#include <source_location>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

using TOwnMask = TImageSource::TOwnMask;

// The size on the device has no limit, while only a part of so large an image can be seen.
constexpr uint64_t kMostEnlargedPixels = 1 << 24;
// A long thin image can stay below the limit for pixels and still have huge rows: 100000 by 100
// makes 10000000 pixels, less than 16777216, but is wider than 65536.
constexpr uint32_t kMostEnlargedWidth = 1 << 16;
constexpr uint64_t kMostPixels = 1 << 28;

struct TSize {
    uint32_t Width;
    uint32_t Height;

    // Widened before the multiplication, since 65536 by 65536 would wrap to 0 in 32 bits.
    uint64_t Pixels() const { return uint64_t{Width} * Height; }
};

// An image whose rows are ready to be read.
struct TOpenImage {
    // Stands before Rows so that it's destroyed after them, as they were opened on it.
    CEncodedData Data;
    std::unique_ptr<IScanlineDecoder> Rows;
};

bool IsDeviceCount(size_t components)
{
    return components == 1 || components == 3 || components == 4;
}

bool TellsItsOwnLayout(const CComprStream& stream)
{
    return HasFilter(stream.Filters(), TFilterKind::DCT) || HasFilter(stream.Filters(), TFilterKind::JPX);
}

// Whether the pixels get their final size before they are converted. Colours that are mixed with a matte must be freed
// of it in between, and a program that mixes inks then runs for fewer of them.
bool IsConvertedLast(const TImageSource& image, const TRasterLayout& layout, bool hasMatte)
{
    using enum TColorSpaceType;
    const IPDFColorSpace* const space = image.ColorSpace;
    if (layout.Components > kLargestPixel || (space && space->Components() != layout.Components)) return false;
    const bool hasProgram =
        space && (space->Type() == DeviceN || space->Type() == NChannel) && space->Base()->IsAdditive();
    // The samples lose the colour key on this route, as SampleRowConverter takes none. So the key
    // has to be empty here, and with a matte it is: that comes with a mask, for which Sample has
    // cleared the key.
    return hasMatte || (hasProgram && image.ColorKey.empty());
}

// With the columns that its part is made of.
TRasterLayout CutTo(const TImagePart& part, TRasterLayout image)
{
    image.Width = part.Columns.Source().Size();
    return image;
}

// The work on one image with its mask.
class CSampler
{
public:
    CSampler(const TImageTarget& target, CColorContext& colors)
        : m_target(target), m_colors(colors), m_context{&colors.ErrorLog, target.AbortFlag}
    {}

    std::optional<CRasImage> Sample(TImageSource source);

private:
    std::optional<TOpenImage> Open(const TImageSource& source, const char* wrongDepth);
    std::optional<TOpenImage> OpenMask(const TImageSource& source);
    static std::optional<TOpenImage> OpenOwnMask(const TOpenImage& image, TImageSource& source, TImageSource& mask);
    std::unique_ptr<IColorConv> CreateConverter(TImageSource source, const TRasterLayout& layout);
    std::optional<CRasImage> ConvertSamples(const CRasImage& samples, TImageSource source);
    TSize ChooseSize(const TRasterLayout& image, const TImageSource* mask) const;
    TImagePart SeenPart(const TRasterLayout& image, TSize size) const;

    // The default argument is evaluated where Report is called, so the log gets the line of the
    // caller. The result converts to any std::optional, which lets a caller log and give up in one
    // statement.
    std::nullopt_t Report(const char* text, uint32_t line = std::source_location::current().line())
    {
        m_colors.ErrorLog.Add({"image/drv_scanline_decoder", line}, text);
        return std::nullopt;
    }

    const TImageTarget& m_target;
    CColorContext& m_colors;
    const TDecodeContext m_context;
};

std::optional<CRasImage> CSampler::Sample(TImageSource source)
{
    const auto image = Open(source, "Invalid bits per component!");
    if (!image) return std::nullopt;
    auto mask = source.Mask && !source.IsImageMask ? OpenMask(*source.Mask) : std::nullopt;
    // Has to live until the mask is read, as source.Mask points to it once OpenOwnMask has
    // succeeded.
    TImageSource ownMask;
    if (!source.Mask && source.OwnMask != TOwnMask::Unused) mask = OpenOwnMask(*image, source, ownMask);
    // A usable mask replaces the colour key. When the mask failed, the key still holds.
    if (mask) source.ColorKey = {};
    const TRasterLayout& layout = image->Rows->Layout();
    const TSize size = ChooseSize(layout, mask ? source.Mask : nullptr);
    const TImagePart part = SeenPart(layout, size);
    const Bytes matte = mask ? MatteOf(source, layout) : Bytes();
    const bool isConvertedLast = IsConvertedLast(source, layout, !matte.empty());
    const TRasterLayout row = CutTo(part, layout);
    const auto converter =
        isConvertedLast ? SampleRowConverter(row, MapComponents(source, row)) : CreateConverter(source, row);
    if (!converter) return Report("Invalid image color space!");
    // Tested before the pixels are read, and for the seen part alone. 20000 by 20000 would be
    // 400000000 pixels, more than the 268435456 allowed.
    if (uint64_t{part.Columns.Size()} * part.Rows.Size() > kMostPixels) return Report("Error decompressing image!");

    CRasImage result = ReadPixels(*image->Rows, *converter, part, m_context);
    std::unique_ptr<CRasImage> opacity;
    if (mask) {
        const TRasterLayout& maskLayout = mask->Rows->Layout();
        // Covers the same device pixels as the part of the image, because these follow from the
        // size and the seen box alone. So a colour and its opacity have the same place in both
        // results.
        const TImagePart maskPart = SeenPart(maskLayout, size);
        const auto opacities = CreateMaskConverter(*source.Mask, CutTo(maskPart, maskLayout));
        opacity = std::make_unique<CRasImage>(ReadPixels(*mask->Rows, *opacities, maskPart, m_context));
    }
    if (m_context.IsAborted()) return std::nullopt;
    if (isConvertedLast) {
        // The matte is mixed into the samples, so it has to go before they become colours. The
        // opacity can't be null here, as a matte is looked up only when there is a mask.
        if (!matte.empty()) RemoveMatte(result, matte, *opacity);
        auto colors = ConvertSamples(result, source);
        if (!colors) return Report("Invalid image color space!");
        result = *std::move(colors);
    }
    // Set after the conversion, whose image replaces the whole result and these fields with it.
    result.MaskImage = std::move(opacity);
    result.IsCut = image->Rows->HasEnded();
    result.Left = part.Columns.Begin;
    result.Top = part.Rows.Begin;
    result.WholeWidth = size.Width;
    result.WholeHeight = size.Height;
    // Compares the image with the device, not with the result: an image 100 wide that covers 300
    // pixels may keep its width of 100, and ScaleX is 3.
    result.ScaleX = static_cast<double>(m_target.Width) / layout.Width;
    result.ScaleY = static_cast<double>(m_target.Height) / layout.Height;
    return result;
}

// An empty image and ended work give null without a report, other failures are logged. An image
// mask counts as one component of 1 bit, whatever the source says.
std::optional<TOpenImage> CSampler::Open(const TImageSource& source, const char* wrongDepth)
{
    if (source.Width == 0 || source.Height == 0 || source.Stream->IsEmpty()) return std::nullopt;
    const IPDFColorSpace* const space = source.IsImageMask ? nullptr : source.ColorSpace;
    const size_t components = space ? space->Components() : 1;
    const uint32_t bits = source.IsImageMask ? 1 : source.BitsPerComponent;
    if (components == 0 || components > TPDFColor::kMaxComponents) return Report("Invalid image color space!");
    // Leaves 1, 2, 4, 8 and 16 bits; 0 has no bit set and is refused like 12. JPEG and JPEG 2000
    // data state their own depth.
    if ((!std::has_single_bit(bits) || bits > 16) && !TellsItsOwnLayout(*source.Stream)) return Report(wrongDepth);

    const TScanlineRequest request{
        .Layout = {source.Width, source.Height, bits, static_cast<uint32_t>(components)},
        .LeastWidth = m_target.Width,
        .LeastHeight = m_target.Height,
        .IsIndexed = space && space->Type() == TColorSpaceType::Indexed,
        .Context = m_context,
    };
    // Not below, where damaged JPEG data has the code of a file that can't be read.
    TOpenImage image{source.Stream->Encoded()};
    try {
        image.Rows = OpenScanlineDecoder(image.Data, request);
        return image;
    } catch (const CDrvException& error) {
        if (error.Code() == Error::ThisImageFormatCurrentlyDisabled) throw;
        return m_context.IsAborted() ? std::nullopt : Report("Error decompressing image!");
    }
}

// The image is drawn without a mask that is of no use.
std::optional<TOpenImage> CSampler::OpenMask(const TImageSource& source)
{
    auto mask = Open(source, "Image mask with invalid bits per component!");
    if (!mask) return std::nullopt;
    const size_t components = mask->Rows->Layout().Components;
    // Logged but not refused yet: a mask with 3 or 4 components is still used, one with 2 is
    // dropped below.
    if (components != 1)
        Report(HasFilter(source.Stream->Filters(), TFilterKind::DCT) ? "Wrong soft mask color space!"
                                                                     : "Image mask with invalid number of components!");
    if (!IsDeviceCount(components)) return std::nullopt;
    return mask;
}

// Describes the mask, and makes it that of the image.
std::optional<TOpenImage> CSampler::OpenOwnMask(const TOpenImage& image, TImageSource& source, TImageSource& mask)
{
    static constexpr std::array<float, TPDFColor::kMaxComponents> kZeros{};
    auto rows = image.Rows->TakeOpacity();
    if (!rows) return std::nullopt;
    // With a matte of zeros, a sample of 200 at half opacity is stored as 100, which is just what
    // premultiplied pixels hold.
    if (source.OwnMask == TOwnMask::Premultiplied)
        mask.Matte = std::span(kZeros).first(image.Rows->Layout().Components);
    source.Mask = &mask;
    return TOpenImage{CEncodedData(Bytes(), {}), std::move(rows)};
}

// Where the colour space fails, the samples are taken for those of a device. Null when they can't be.
std::unique_ptr<IColorConv> CSampler::CreateConverter(TImageSource source, const TRasterLayout& layout)
{
    // Such as JPEG data with 3 components under a colour space that has 1. The samples are then
    // taken for RGB.
    if (source.ColorSpace && source.ColorSpace->Components() != layout.Components) {
        Report("Incompatible image and PDF color space!");
    } else if (source.ColorSpace) {
        try {
            return CreateColorConverter(source, layout, m_target, m_colors);
        } catch (const CDrvException& error) {
            if (IsOfClass(error.Code(), ErrorClass::Fatal)) throw;
            Report("Damaged image color space!");
        }
    }
    source.ColorSpace = nullptr;
    return IsDeviceCount(layout.Components) ? CreateColorConverter(source, layout, m_target, m_colors) : nullptr;
}

// Into colours. The samples are decoded.
std::optional<CRasImage> CSampler::ConvertSamples(const CRasImage& samples, TImageSource source)
{
    // The first converter has applied it already. Twice would undo an array that inverts: 0 became
    // 255 and would be 0 again.
    source.Decode = {};
    source.BitsPerComponent = 8;
    const TRasterLayout row{samples.Width, 1, 8, static_cast<uint32_t>(samples.PixelSize)};
    const auto converter = CreateConverter(source, row);
    if (!converter) return std::nullopt;
    CRasImage colors(samples.Width, samples.Height, converter->PixelSize(), converter->HasAlpha());
    for (uint32_t y = 0; y < samples.Height; ++y)
        converter->ConvertRow({samples.Pixels() + y * samples.RowBytes, samples.RowBytes},
                              {colors.Pixels() + y * colors.RowBytes, colors.RowBytes});
    return colors;
}

// Picks one size for image and mask. 1000 by 800 on a device area of 500 by 400 is reduced to that
// area. 100 by 100 on 300 by 300 stays as it is, but with a mask of 200 by 200 both get 300 by
// 300, so that the mask keeps its detail.
TSize CSampler::ChooseSize(const TRasterLayout& image, const TImageSource* mask) const
{
    const TSize device{m_target.Width, m_target.Height};
    const TSize finest{std::max(image.Width, mask ? mask->Width : 0), std::max(image.Height, mask ? mask->Height : 0)};
    const bool hasFinerMask = finest.Width > image.Width || finest.Height > image.Height;
    if (!hasFinerMask && device.Width >= image.Width && device.Height >= image.Height)
        return {image.Width, image.Height}; // it's interpolated when it's drawn
    if (device.Pixels() <= kMostEnlargedPixels && device.Width <= kMostEnlargedWidth) return device;
    // Neither side goes beyond the finest source: 100 by 100 on 100000 by 50 becomes 100 by 50.
    return {std::min(device.Width, finest.Width), std::min(device.Height, finest.Height)};
}

// Gives the device pixels to make and the length of the source on either axis. The size must not
// be 0, or target - 1 would wrap.
TImagePart CSampler::SeenPart(const TRasterLayout& image, TSize size) const
{
    // Pixels at the edges are mixed with their neighbours. An image that keeps its size is cut between two bytes.
    constexpr double kMargin = 2;
    // Eight pixels fill whole bytes at any depth, even at 1 bit.
    constexpr uint32_t kWholeBytes = 8;
    const auto partOf = [](uint32_t source, uint32_t target, double from, double to) {
        // With a target of 400, seen from 0.25 to 0.5, begin is 100 - 2 = 98, rounded down to 96,
        // and end is 200 + 3 = 203. A box outside the image still leaves one pixel.
        const uint32_t begin = std::min(Saturate<uint32_t>(from * target - kMargin), target - 1);
        const uint32_t end = std::min(Saturate<uint32_t>(to * target + kMargin + 1), target);
        return TAxisPart{source, target, begin / kWholeBytes * kWholeBytes, std::max(end, begin + 1)};
    };
    const ras::TBox& seen = m_target.Seen;
    // The box has y upwards while rows count downwards, so its upper edge gives the first row.
    return {partOf(image.Width, size.Width, seen.X1, seen.X2),
            partOf(image.Height, size.Height, 1 - seen.Y2, 1 - seen.Y1)};
}

} // namespace

std::optional<CRasImage> DecodeImage(const TImageSource& image, const TImageTarget& target, CColorContext& context)
{
    if (target.Width == 0 || target.Height == 0) return std::nullopt;
    return CSampler(target, context).Sample(image);
}

} // namespace Corvane
