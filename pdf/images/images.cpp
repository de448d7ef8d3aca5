#include "pdf/images/images.h"

#include "core/base/saturate.h"
#include "core/bytes/random.h"
#include "image/decoders/image_file.h"
#include "pdf/color/colors.h"
#include "pdf/color/indexed_color_space.h"
#include "pdf/content/drawing.h"
#include "pdf/ground/handles.h"
#include "pdf/images/color_key.h"
#include "pdf/images/image_builder.h"
#include "pdf/images/image_digest.h"
#include "pdf/images/image_record.h"
#include "pdf/images/raw_pixels.h"
#include "pdf/writer/output.h"
#include "pdf/writer/writer.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <filesystem>
#include <system_error>
#include <unistd.h>
#include <utility>

namespace Corvane {

using namespace DOCDRV;
using TSource = CImageDigest::TSource;

namespace {

constexpr double kWorthwhile = 1.05; // how much finer an image has to be, as it's stored beside those before

// The same for places that an image of one resolution is fine enough for.
int32_t ResolutionStep(double resolution)
{
    return SaturateRound<int32_t>(std::log(resolution) / std::log(kWorthwhile));
}

} // namespace

CPDFImage& CPDFImages::Image(int32_t handle) const
{
    return *ItemAt(m_images, handle);
}

CPDFImage& CPDFImages::Add(std::unique_ptr<CPDFImage> image)
{
    image->Handle = Count();
    return *m_images.emplace_back(std::move(image));
}

void CPDFImages::SetTransparentColor(uint32_t color)
{
    m_core.Settings.Document.TransparentColor = color;
    m_keysWhite = color == kWhiteLight;
}

void CPDFImages::MakeWhiteTransparent(uint32_t whiteOfFillSpace)
{
    m_core.Settings.Document.TransparentColor = whiteOfFillSpace;
    m_keysWhite = true;
}

TImageObjRecord CPDFImages::HandOut(CPDFImage& image, int32_t flags) const
{
    return GetImageObj(image, flags, m_core.ErrorLog);
}

void CPDFImages::RequireOpenPage() const
{
    if (!m_core.In<CPDFDrawing>().IsOpen()) throw CDrvException(Error::NoOpenPage);
}

int32_t CPDFImages::InsertFile(const std::string& path, const TImagePlace& place, int32_t index)
{
    RequireOpenPage();
    if (access(path.c_str(), R_OK) != 0) throw CDrvException(Error::CannotOpenFile); // also when it's used again
    std::optional<Bytes> file;
    CImageDigest digest(TSource::Path, place.Size(), m_core.Settings);
    digest.AddFileSettings(index, m_core.Settings, m_keysWhite);
    digest.Add(BytesOf(path));
    digest.Add(ContentDigest(path, file));
    return Insert(digest, place, [&](const auto& origin) {
        return LoadFile(file ? *file : CImageFile(path).ReadAll(), index, origin);
    });
}

// Some hosts draw one chart after the other into the same file, and some write the same logo anew for each page.
MD5::Result CPDFImages::ContentDigest(const std::string& path, std::optional<Bytes>& read)
{
    using TTime = std::filesystem::file_time_type;
    constexpr auto kCoarsestClock = std::chrono::seconds(2); // by which a file system tells the time of a change
    std::error_code error;
    const auto size = std::filesystem::file_size(path, error);
    const auto time = std::filesystem::last_write_time(path, error);
    const auto known = m_files.find(path);
    if (known != m_files.end() && known->second.Size == size && known->second.Time == time) return known->second.Digest;
    read = CImageFile(path).ReadAll();
    MD5 digest;
    digest.Update(*read);
    const bool mayChangeUnseen = std::chrono::abs(TTime::clock::now() - time) <= kCoarsestClock;
    const TFile file{size, mayChangeUnseen ? TTime::min() : time, digest.Final()};
    return m_files.insert_or_assign(path, file).first->second.Digest;
}

int32_t CPDFImages::InsertBuffer(std::span<const uint8_t> file, const TImagePlace& place, int32_t index)
{
    CImageDigest digest(TSource::File, place.Size(), m_core.Settings);
    digest.AddFileSettings(index, m_core.Settings, m_keysWhite);
    digest.Add(file);
    return Insert(digest, place, [&](const auto& origin) { return LoadFile(file, index, origin); });
}

int32_t CPDFImages::InsertRawImage(const void* buffer, int32_t bitsPerPixel, int32_t flags, int32_t pixelWidth,
                                   int32_t pixelHeight, const TImagePlace& place)
{
    RequireOpenPage();
    const CRawPixels pixels(buffer, bitsPerPixel, flags, pixelWidth, pixelHeight);
    CImageDigest digest(TSource::Bitmap, place.Size(), m_core.Settings);
    digest.AddNumbers(bitsPerPixel, flags, pixelWidth, pixelHeight);
    digest.Add(pixels.Memory());
    return Insert(digest, place, [&](const auto& origin) { return LoadRawPixels(pixels, FillSpace(), origin); });
}

int32_t CPDFImages::InsertRawImage(const TRawImageRecord& record, const TImagePlace& place)
{
    RequireOpenPage();
    const CRawPixels pixels(record);
    IPDFColorSpace& space = SpaceOf(record, pixels.ColorComponents());
    CImageDigest digest(TSource::Record, place.Size(), m_core.Settings);
    digest.AddNumbers(reinterpret_cast<uintptr_t>(&space), record.BitsPerComponent, record.NumComponents,
                      record.ScanLineLength, record.HasAlpha != 0, record.BGROrder != 0, record.MinIsWhite != 0,
                      record.Width, record.Height);
    digest.Add(pixels.Memory());
    return Insert(digest, place, [&](const auto& origin) { return LoadRawPixels(pixels, space, origin); });
}

int32_t CPDFImages::Insert(CImageDigest& digest, const TImagePlace& place, const TLoad& load)
{
    CPDFStack& stack = m_core.In<CPDFDrawing>().Stack();
    const TSettings& settings = m_core.Settings;
    const auto key = digest.Final();
    const double scale = stack.Matrix().Scale() * stack.Object().UserUnit;
    auto known = m_byDigest.find(key);
    if (known == m_byDigest.end() || known->second.IsTooCoarse(scale)) {
        TNewImage loaded = load({place.Size(), settings.Resolution * scale, settings.Document.SaveNewImageFormat});
        CPDFImage& image = Add(std::move(loaded.Image));
        if (loaded.SoftMask) Add(std::move(loaded.SoftMask));
        if (image.HasSharedColorSpace()) stack.Object().Resources.Use(*image.ColorSpace);
        image.SetUsed(false); // until it's drawn
        image.Origin->Digest = key;
        known = m_byDigest.insert_or_assign(key, TKnown{&image, scale}).first;
    }
    // The digest holds the size, so it's the same as the first time.
    CPDFImage& image = *known->second.Image;
    if (m_object.Object() != &stack.Object()) {
        m_inserted.clear();
        m_object = {};
        stack.Object().TakePlace(m_object);
    }
    const auto before = m_inserted.find(image.Handle);
    const bool isElsewhere = before != m_inserted.end() ? before->second.IsElsewhere : image.IsUsed();
    if (!image.IsUsed()) image.Origin->Resolution = settings.Resolution * scale; // for its mask
    Draw(image, place.X, place.Y, image.Origin->Size);
    m_inserted.insert_or_assign(image.Handle, TInserted{stack.Object().Resources.Use(image), isElsewhere});
    return image.Handle;
}

bool CPDFImages::TKnown::IsTooCoarse(double scale) const
{
    return Image->Origin->IsReduced && scale > Scale * kWorthwhile;
}

void CPDFImages::StopReuse(CPDFImage& image)
{
    if (!image.Origin) return;
    m_byDigest.erase(image.Origin->Digest);
    FillRandom(image.Origin->Digest); // as nothing else looks like it any more
}

TNewImage CPDFImages::LoadFile(std::span<const uint8_t> file, int32_t index, const CPDFImage::TOrigin& origin)
{
    return CImageBuilder(m_core, TImageSettings::Of(m_core.Settings, m_keysWhite), origin, FillSpace())
        .LoadImageFile(file, index);
}

TNewImage CPDFImages::LoadRawPixels(const CRawPixels& pixels, IPDFColorSpace& space, const CPDFImage::TOrigin& origin)
{
    TImageSettings settings = TImageSettings::Of(m_core.Settings, m_keysWhite);
    pixels.Limit(settings);
    return CImageBuilder(m_core, settings, origin, space).LoadPixels(pixels.Read());
}

IPDFColorSpace& CPDFImages::FillSpace() const
{
    return m_core.In<CPDFColors>().SpaceOf(m_core.In<CPDFDrawing>().State().Fill.Color);
}

IPDFColorSpace& CPDFImages::SpaceOf(const TRawImageRecord& record, size_t components) const
{
    auto& colors = m_core.In<CPDFColors>();
    const bool isDevice = record.ColorSpace >= PDF_COLOR_SPACE_RGB && record.ColorSpace <= PDF_COLOR_SPACE_GRAY;
    IPDFColorSpace& space =
        isDevice ? colors.Device(static_cast<ColorModel>(record.ColorSpace)) : colors.Space(record.ColorSpaceHandle);
    if (space.Components() != components) throw CDrvException(Error::WrongComponentCount);
    if (isDevice && (record.BitsPerComponent == 2 || record.BitsPerComponent == 4))
        throw CDrvException(Error::InvalidBaseColorSpace);
    return space;
}

void CPDFImages::Place(int32_t handle, const TImagePlace& place)
{
    RequireOpenPage();
    CPDFImage& image = Image(handle);
    if (&m_core.In<CPDFDrawing>().Object() != m_object.Object()) SetElsewhere(image);
    TOutputSize size = place.Size().Resolve(image.Width, image.Height);
    // Here a side that is mirrored gives no length to the other.
    if (place.Width == 0 && size.Height < 0) size.Width = 0;
    if (place.Height == 0 && size.Width < 0) size.Height = 0;
    Draw(image, place.X, place.Y, size);
}

void CPDFImages::Draw(CPDFImage& image, double x, double y, TOutputSize size)
{
    // A mirrored image covers the same rectangle as a plain one.
    if (size.Width < -1) x -= size.Width;
    if (size.Height < -1) y -= size.Height;
    CPDFStack& stack = m_core.In<CPDFDrawing>().Stack();
    if (stack.State.PageCoords == PDF_COORDS_TOP_DOWN)
        stack.PlaceXObject({size.Width, 0, 0, -size.Height, x, y + size.Height}, image);
    else
        stack.PlaceXObject({size.Width, 0, 0, size.Height, x, y}, image);
}

void CPDFImages::DropMasks(CPDFImage& image) const
{
    image.DropAsRead();
    image.SoftMask = image.MaskImage = nullptr;
    image.ColorKeyRanges.clear();
    if (image.Origin) image.Origin->HasColorKey = false;
    // A stencil can't have a mask, and becomes black and white.
    if (std::exchange(image.IsImageMask, false)) {
        image.ColorSpace = &m_core.In<CPDFColors>().Device(ColorModel::Gray);
        image.BitsPerComponent = 1;
    }
}

// What a mask can change without the earlier pages. Once the page has ended, a mask for an image that several have is
// meant for all of them.
const CPDFImages::TInserted* CPDFImages::NewDrawingOf(int32_t handle) const
{
    const auto inserted = m_inserted.find(handle);
    const auto* const object = static_cast<const CPDFTemplate*>(m_object.Object());
    if (inserted == m_inserted.end() || !object || object->IsWritten()) return nullptr;
    const auto& drawing = m_core.In<CPDFDrawing>();
    const bool isOpen = drawing.IsOpen() && object == &drawing.Object();
    return isOpen || !inserted->second.IsElsewhere ? &inserted->second : nullptr;
}

// Hosts insert the same logo on each page and give it the same mask there, and icons of the same black with masks of
// their own. So an image that becomes like another one gives way to it, and one that others draw is copied.
void CPDFImages::Mask(int32_t handle, CImageDigest& change, const std::function<void(CPDFImage&)>& setMask)
{
    CPDFImage& image = Image(handle);
    const TInserted* const drawing = NewDrawingOf(handle);
    const CPDFImage::TOrigin origin = image.Origin.value_or(CPDFImage::TOrigin());
    change.Add(origin.Digest);
    change.AddNumbers(ResolutionStep(origin.Resolution), reinterpret_cast<uintptr_t>(image.OptionalContent));
    const auto key = change.Final();
    const auto known = m_byDigest.find(key);
    const bool isPlain = image.KeptEntries().empty(); // without associated files
    if (drawing && isPlain && known != m_byDigest.end()) return Replace(handle, *known->second.Image);
    if (image.IsWritten()) throw CDrvException(Error::InvalidHandle);

    const bool isShared = drawing && drawing->IsElsewhere;
    CPDFImage& masked = isShared ? Add(CopyOf(image)) : image;
    if (!isShared) StopReuse(image);
    DropMasks(masked);
    setMask(masked);
    if (isShared) Replace(handle, masked);
    if (!masked.Origin) return;
    masked.Origin->Digest = key;
    m_byDigest.insert_or_assign(key, TKnown{&masked});
}

// Lets its new drawing and the handle mean another image. This one stands for what is inserted later.
void CPDFImages::Replace(int32_t handle, CPDFImage& other)
{
    CPDFImage& image = Image(handle);
    TInserted& inserted = m_inserted.at(handle);
    m_images.push_back(m_images[static_cast<size_t>(handle)]); // before anything changes, as it may fail
    static_cast<CPDFTemplate*>(m_object.Object())->Resources.Replace(TResourceKind::Image, inserted.Name, other);
    image.Handle = Count() - 1;
    image.SetName({}); // which means the other one here
    image.SetUsed(inserted.IsElsewhere);
    if (!image.IsUsed()) image.OptionalContent = nullptr;

    m_images[static_cast<size_t>(handle)] = m_images[static_cast<size_t>(other.Handle)];
    const bool isElsewhere = other.IsUsed();
    if (isElsewhere) SetElsewhere(other);
    inserted.IsElsewhere = isElsewhere;
    other.SetUsed();
}

void CPDFImages::SetElsewhere(const CPDFImage& image)
{
    for (auto& [handle, inserted] : m_inserted) inserted.IsElsewhere |= &Image(handle) == &image;
}

std::unique_ptr<CPDFImage> CPDFImages::CopyOf(const CPDFImage& image) const
{
    auto copy = std::make_unique<CPDFImage>();
    copy->Width = image.Width;
    copy->Height = image.Height;
    copy->BitsPerComponent = image.BitsPerComponent;
    copy->ColorSpace = image.ColorSpace;
    copy->IsImageMask = image.IsImageMask;
    copy->Decode = image.Decode;
    copy->OptionalContent = image.OptionalContent;
    copy->Origin = image.Origin;
    copy->KeptEntries() = image.KeptEntries();
    copy->Stream = CComprStream(image.Stream.Encoded().TakeData(), image.Stream.Filters());
    copy->MemoryShare = m_core.In<CPDFSwapFile>().Store(copy->Stream);
    const auto* const palette = dynamic_cast<const CIndexedColorSpace*>(image.ColorSpace);
    if (palette && !image.HasSharedColorSpace()) {
        const auto colors = palette->Colors();
        copy->SetPalette(std::make_unique<CIndexedColorSpace>(m_core.In<CPDFColors>().Context(), *palette->Base(),
                                                              palette->MaxIndex(),
                                                              CComprStream(Bytes(colors.begin(), colors.end()))));
    }
    return copy;
}

void CPDFImages::AddMask(int32_t handle, std::span<const uint8_t> rows, int32_t stride, int32_t bitsPerPixel,
                         TRasterSize size)
{
    if (rows.empty() || stride == 0) throw CDrvException(Error::BufferIsNull);
    if (bitsPerPixel != 1 && bitsPerPixel != 8) throw CDrvException(Error::UnsupportedColorDepth);
    const TRasterLayout layout{size.Width, size.Height, static_cast<uint32_t>(bitsPerPixel), 1};
    layout.Check(Error::InvalidValue);

    CRasterImage pixels = CRasterImage::FromRows(layout, rows, stride);
    CImageDigest change;
    change.AddNumbers(size.Width, size.Height, bitsPerPixel);
    change.Add(pixels.Pixels());
    Mask(handle, change, [&](CPDFImage& masked) {
        auto origin = masked.Origin.value_or(CPDFImage::TOrigin());
        origin.Digest = {}; // it's no picture of that kind
        CPDFImage& mask = Add(CImageBuilder::CreateMask(m_core, std::move(pixels), origin));
        (mask.IsImageMask ? masked.MaskImage : masked.SoftMask) = &mask;
    });
}

void CPDFImages::SetColorMask(int32_t handle, std::span<const int32_t> ranges)
{
    CPDFImage& image = Image(handle);
    const bool hasOwnRanges = !image.ColorKeyRanges.empty() && !(image.Origin && image.Origin->HasColorKey);
    if (ranges.empty() && !hasOwnRanges) return;
    if (!ranges.empty() && ranges.size() != 2 * image.GetComponentCount())
        throw CDrvException(Error::WrongComponentCount);
    CImageDigest change;
    for (const int32_t sample : ranges) change.AddNumbers(sample);
    CPDFImage* const softMask = ranges.empty() ? image.SoftMask : nullptr; // an imported image may have both
    Mask(handle, change, [&](CPDFImage& masked) {
        masked.ColorKeyRanges.assign(ranges.begin(), ranges.end());
        masked.SoftMask = softMask;
    });
}

void CPDFImages::Flush()
{
    m_core.In<CPDFOutput>().WriteEarly([&](CPDFWriter& writer) {
        for (const auto& image : m_images) writer.Number(*image);
        for (const auto& image : m_images) writer.Write(*image);
    });
}

bool CPDFImages::UsesTransparency() const
{
    return std::ranges::any_of(m_images, [](const auto& image) {
        return image->IsUsed() && (image->SoftMask || image->SMaskInData.value_or(0) != 0);
    });
}

void CPDFImages::Free() noexcept
{
    m_keysWhite = true;
    m_byDigest.clear();
    m_inserted.clear();
    m_files.clear();
    Imported.Clear();
    m_images.clear();
}

} // namespace Corvane
