#include "pdf/images/images.h"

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
#include "pdf/pages/page.h"
#include "pdf/pages/templates.h"
#include "pdf/writer/output.h"
#include "pdf/writer/writer.h"

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <system_error>
#include <unistd.h>
#include <utility>

namespace Corvane {

using namespace DOCDRV;
using TSource = CImageDigest::TSource;

namespace {

// Lets names of content lead to other images, where there are some.
void Redirect(CResourceList& resources, const std::function<CPDFImage*(const CBaseResource&)>& other)
{
    const auto entries = resources.Entries(TResourceKind::Image);
    if (std::ranges::none_of(entries, [&](const auto& entry) { return other(*entry.Resource) != nullptr; })) return;
    CResourceList redirected;
    for (const auto& [resource, name] : entries) {
        CPDFImage* const image = other(*resource);
        if (image) image->SetUsed();
        redirected.Add(TResourceKind::Image, image ? *image : *resource, name);
    }
    resources.Share(TResourceKind::Image, redirected);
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
    CImageDigest digest(TSource::Path, place.Size(), FillSpace(), m_core.Settings);
    digest.AddNumbers(index);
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
    CImageDigest digest(TSource::File, place.Size(), FillSpace(), m_core.Settings);
    digest.AddNumbers(index);
    digest.Add(file);
    return Insert(digest, place, [&](const auto& origin) { return LoadFile(file, index, origin); });
}

int32_t CPDFImages::InsertRawImage(const void* buffer, int32_t bitsPerPixel, int32_t flags, int32_t pixelWidth,
                                   int32_t pixelHeight, const TImagePlace& place)
{
    RequireOpenPage();
    const CRawPixels pixels(buffer, bitsPerPixel, flags, pixelWidth, pixelHeight);
    CImageDigest digest(TSource::Bitmap, place.Size(), FillSpace(), m_core.Settings);
    digest.AddNumbers(bitsPerPixel, flags, pixelWidth, pixelHeight);
    digest.Add(pixels.Memory());
    return Insert(digest, place, [&](const auto& origin) { return LoadRawPixels(pixels, FillSpace(), origin); });
}

int32_t CPDFImages::InsertRawImage(const TRawImageRecord& record, const TImagePlace& place)
{
    RequireOpenPage();
    const CRawPixels pixels(record);
    IPDFColorSpace& space = SpaceOf(record, pixels.ColorComponents());
    CImageDigest digest(TSource::Record, place.Size(), space, m_core.Settings);
    digest.AddNumbers(record.BitsPerComponent, record.NumComponents, record.ScanLineLength, record.HasAlpha != 0,
                      record.BGROrder != 0, record.MinIsWhite != 0, record.Width, record.Height);
    digest.Add(pixels.Memory());
    return Insert(digest, place, [&](const auto& origin) { return LoadRawPixels(pixels, space, origin); });
}

int32_t CPDFImages::Insert(CImageDigest& digest, const TImagePlace& place, const TLoad& load)
{
    CPDFStack& stack = m_core.In<CPDFDrawing>().Stack();
    const TSettings& settings = m_core.Settings;
    const bool keysColor = settings.Document.UseTransparency && !m_keysWhite;
    digest.AddNumbers(keysColor, keysColor ? settings.Document.TransparentColor : 0);
    const auto key = digest.Final();
    const double scale = stack.Matrix().Scale() * stack.Object().UserUnit;
    auto known = m_byDigest.find(key);
    if (known == m_byDigest.end() || known->second.IsTooCoarse(scale)) {
        TNewImage loaded = load({place.Size(), settings.Resolution * scale, settings.Document.SaveNewImageFormat});
        CPDFImage& image = Add(std::move(loaded.Image));
        if (loaded.SoftMask) Add(std::move(loaded.SoftMask));
        if (image.HasSharedColorSpace()) stack.Object().Resources.Use(*image.ColorSpace);
        if (known != m_byDigest.end()) StopReuse(*known->second.Image);
        known = m_byDigest.emplace(key, TKnown{&image, scale}).first;
        m_digests.emplace(&image, key);
    } else if (known->second.Object != &stack.Object()) {
        known->second.IsElsewhere = true;
    }
    known->second.Object = &stack.Object();
    m_last = known->second.Image;
    m_copy = nullptr;
    // The digest holds the size, so it's the same as the first time.
    CPDFImage& image = *known->second.Image;
    Draw(image, place.X, place.Y, image.Origin->Size);
    return image.Handle;
}

bool CPDFImages::TKnown::IsTooCoarse(double scale) const
{
    constexpr double kWorthwhile = 1.05; // each finer one is stored beside those before
    return Image->Origin->IsReduced && scale > Scale * kWorthwhile;
}

void CPDFImages::StopReuse(const CPDFImage& image)
{
    const auto digest = m_digests.extract(&image);
    const auto known = digest ? m_byDigest.find(digest.mapped()) : m_byDigest.end();
    if (known != m_byDigest.end() && known->second.Image == &image) m_byDigest.erase(known);
}

void CPDFImages::Change(CPDFImage& image, CImageDigest& change)
{
    const auto digest = m_digests.find(&image);
    if (digest == m_digests.end()) return;
    change.Add(digest->second);
    change.AddNumbers(image.Origin->Resolution);
    StopReuse(image);
    const auto key = change.Final();
    m_digests.emplace(&image, key);
    m_hasEqual |= !m_byDigest.emplace(key, TKnown{&image, 0}).second;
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

// An image that is in the file already can't be changed.
CPDFImage& CPDFImages::Unwritten(int32_t handle) const
{
    CPDFImage& image = Image(handle);
    if (image.IsWritten()) throw CDrvException(Error::InvalidHandle);
    return image;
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

CPDFImage* CPDFImages::FirstEqual(const CBaseResource& resource) const
{
    const auto digest = m_digests.find(&resource);
    const auto known = digest != m_digests.end() ? m_byDigest.find(digest->second) : m_byDigest.end();
    if (known == m_byDigest.end() || known->second.Image == &resource) return nullptr;
    CPDFImage& first = *known->second.Image;
    const auto& image = static_cast<const CPDFImage&>(resource);
    const bool isPlain = first.KeptEntries().empty() && image.KeptEntries().empty();
    return isPlain && first.OptionalContent == image.OptionalContent ? &first : nullptr;
}

// Hosts may insert a logo and give it the same mask on each page. That's known only after the logo was drawn, and the
// mask can change until the page is written.
void CPDFImages::PreparePage(CPDFPage& page)
{
    if (m_hasEqual) Redirect(page.Resources, [&](const auto& resource) { return FirstEqual(resource); });
}

// The same for templates.
void CPDFImages::PrepareFile()
{
    const auto& templates = m_core.In<CPDFTemplates>();
    for (int32_t i = 0; m_hasEqual && i < templates.Count(); ++i) {
        CPDFTemplate& object = templates.Template(i);
        if (!object.IsWritten()) Redirect(object.Resources, [&](const auto& image) { return FirstEqual(image); });
    }
}

// Where the host has just inserted it on the open page, other pages keep it as it is, and the handle goes on to mean a
// copy.
CPDFImage& CPDFImages::ImageToMask(CPDFImage& image)
{
    const auto& drawing = m_core.In<CPDFDrawing>();
    const auto digest = m_digests.find(&image);
    const auto known = digest != m_digests.end() ? m_byDigest.find(digest->second) : m_byDigest.end();
    const bool isShared = known != m_byDigest.end() && known->second.Image == &image && known->second.IsElsewhere;
    if (!isShared || m_last != &image || !drawing.IsOpen() || known->second.Object != &drawing.Object()) return image;
    CPDFImage& copy = Add(CopyOf(image));
    std::swap(m_images[static_cast<size_t>(image.Handle)], m_images[static_cast<size_t>(copy.Handle)]);
    std::swap(image.Handle, copy.Handle);
    m_digests.emplace(&copy, digest->second);
    Redirect(drawing.Object().Resources, [&](const auto& resource) { return &resource == &image ? &copy : nullptr; });
    m_copy = &copy;
    return copy;
}

void CPDFImages::Mask(CPDFImage& image, const CImageDigest& change, const std::function<void(CPDFImage&)>& setMask)
{
    // Hosts may draw an image on several pages first, and then give it its mask once for each.
    CPDFImage* const earlier = &image == m_copy && !m_last->IsWritten() ? m_last : nullptr;
    const auto digest = m_digests.find(earlier);
    if (digest != m_digests.end() && m_digests.contains(&image) && image.ColorSpace == earlier->ColorSpace) {
        const MD5::Result same = digest->second; // without the mask that goes
        StopReuse(image);
        m_digests.emplace(&image, same);
    }
    for (CPDFImage* const masked : {&ImageToMask(image), earlier}) {
        if (!masked) continue;
        CImageDigest own = change;
        Change(*masked, own);
        DropMasks(*masked);
        setMask(*masked);
    }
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
    copy->SetUsed();
    return copy;
}

void CPDFImages::AddMask(int32_t handle, std::span<const uint8_t> rows, int32_t stride, int32_t bitsPerPixel,
                         TRasterSize size)
{
    CPDFImage& image = Unwritten(handle);
    if (rows.empty() || stride == 0) throw CDrvException(Error::BufferIsNull);
    if (bitsPerPixel != 1 && bitsPerPixel != 8) throw CDrvException(Error::UnsupportedColorDepth);
    const TRasterLayout layout{size.Width, size.Height, static_cast<uint32_t>(bitsPerPixel), 1};
    layout.Check(Error::InvalidValue);

    CRasterImage pixels = CRasterImage::FromRows(layout, rows, stride);
    CImageDigest change;
    change.AddNumbers(size.Width, size.Height, bitsPerPixel);
    change.Add(pixels.Pixels());
    CPDFImage& mask =
        Add(CImageBuilder::CreateMask(m_core, std::move(pixels), image.Origin.value_or(CPDFImage::TOrigin())));
    Mask(image, change, [&](CPDFImage& masked) { (mask.IsImageMask ? masked.MaskImage : masked.SoftMask) = &mask; });
}

void CPDFImages::SetColorMask(int32_t handle, std::span<const int32_t> ranges)
{
    CPDFImage& image = Unwritten(handle);
    if (ranges.empty()) {
        if (image.ColorKeyRanges.empty() || (image.Origin && image.Origin->HasColorKey)) return;
        StopReuse(image);
        image.DropAsRead();
        return image.ColorKeyRanges.clear();
    }
    if (ranges.size() != 2 * image.GetComponentCount()) throw CDrvException(Error::WrongComponentCount);
    CImageDigest change;
    for (const int32_t sample : ranges) change.AddNumbers(sample);
    Mask(image, change, [&](CPDFImage& masked) {
        for (const int32_t sample : ranges) masked.ColorKeyRanges.push_back(static_cast<uint16_t>(sample));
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
    m_digests.clear();
    m_hasEqual = false;
    m_last = m_copy = nullptr;
    m_files.clear();
    Imported.Clear();
    m_images.clear();
}

} // namespace Corvane
