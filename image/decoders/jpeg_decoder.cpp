/*
 * Opens JPEG data with libjpeg and gives out its size, density, colour profile and rows, or a copy
 * made without decoding. The reader's constructor refuses images that can't be handled, Start
 * fixes the scale, and each ReadRow then takes the next row down. All of these share one
 * decompressor, whose state moves on as data is read. The decoder class opens the data anew for
 * each call and puts the rows together into a raster.
 */
#include "image/decoders/jpeg_decoder.h"

#include "image/decoders/require.h"
#include "image/libraries/jpeg_coefficients.h"
#include "image/libraries/jpeg_library.h"

#include <algorithm>
#include <optional>
#include <string_view>
#include <vector>

namespace DOCDRV {

namespace {

constexpr uint8_t kDotsPerCentimeter = 2;

// A profile is cut into APP2 segments, each of which tells its number and how many there are (ICC.1, annex B.4).
struct TProfileChunk {
    size_t Number; // from 1
    size_t Count;
    std::span<const uint8_t> Data;
};

// Takes a marker for a chunk only when the signature and both counting bytes are there. The size
// is tested first, since first() must not reach past the data. The result points into the marker's
// memory.
std::optional<TProfileChunk> ReadProfileChunk(const jpeg_marker_struct& marker)
{
    // The length is given because the closing zero belongs to the signature: without it the view
    // would end after 11 characters.
    constexpr std::string_view kSignature("ICC_PROFILE\0", 12);
    const std::span<const uint8_t> data(marker.data, marker.data_length);
    if (data.size() < kSignature.size() + 2 || !std::ranges::equal(data.first(kSignature.size()), BytesOf(kSignature)))
        return std::nullopt;
    return TProfileChunk{data[kSignature.size()], data[kSignature.size() + 1], data.subspan(kSignature.size() + 2)};
}

} // namespace

CJPEGReader::CJPEGReader(std::span<const uint8_t> data)
    : m_jpeg(std::make_unique<CJPEGDecompressor>(data)), m_size(data.size())
{
    const TRasterLayout layout = Layout();
    if (layout.Components == 2 || layout.Components > 4) throw CDrvException(Error::ErrorReadingImage);
    if (jpeg_has_multiple_scans(m_jpeg.get())) layout.Check(); // they are put together in memory
    RequireDataFor(layout.Width, layout.Height, m_size);
}

CJPEGReader::~CJPEGReader() = default;

TRasterLayout CJPEGReader::Layout() const
{
    return {m_jpeg->image_width, m_jpeg->image_height, 8, static_cast<uint32_t>(m_jpeg->num_components)};
}

Bytes CJPEGReader::Profile() const
{
    // One place for each chunk, so that they can come in any order: 2 of 2 and then 1 of 2 fill
    // places 1 and 0.
    std::vector<std::optional<std::span<const uint8_t>>> parts;
    for (const jpeg_marker_struct* marker = m_jpeg->marker_list; marker; marker = marker->next) {
        const auto chunk = ReadProfileChunk(*marker);
        if (!chunk) continue;
        if (parts.empty()) parts.resize(chunk->Count);
        // The first count other than 0 sets the number of places; chunks that disagree with it are
        // passed over.
        if (chunk->Count == 0 || chunk->Count != parts.size()) continue;
        // A number out of range or seen before gives up the whole profile.
        if (chunk->Number == 0 || chunk->Number > parts.size() || parts[chunk->Number - 1]) return {};
        parts[chunk->Number - 1] = chunk->Data;
    }

    Bytes profile;
    for (const auto& part : parts) {
        if (!part) return {};
        profile.insert(profile.end(), part->begin(), part->end());
    }
    return profile;
}

TRasterLayout CJPEGReader::Start(const TOptions& options)
{
    // Must be set before jpeg_start_decompress, which may already read all scans.
    m_jpeg->Context = options.Context;
    m_jpeg->scale_num = 1;
    m_jpeg->scale_denom = options.Reduction;
    m_jpeg->Errors.Run([&] { jpeg_start_decompress(m_jpeg.get()); });
    // The library rounds up: a width of 1001 with a reduction of 8 gives 126.
    return {m_jpeg->output_width, m_jpeg->output_height, 8, static_cast<uint32_t>(m_jpeg->output_components)};
}

void CJPEGReader::ReadRow(std::span<uint8_t> row)
{
    // The library isn't told how much room there is, so a short row has to be caught here.
    if (row.size() < size_t{m_jpeg->output_width} * static_cast<size_t>(m_jpeg->output_components))
        throw CDrvException(Error::BufferTooShort);
    JSAMPROW target = row.data();
    JDIMENSION count = 0;
    m_jpeg->Errors.Run([&] { count = jpeg_read_scanlines(m_jpeg.get(), &target, 1); });
    if (count == 0) throw CDrvException(Error::ErrorReadingFile);
}

bool CJPEGReader::HasRunDry() const
{
    // Each of several scans has something for all rows.
    return m_jpeg->Errors.HasRunDry && !jpeg_has_multiple_scans(m_jpeg.get());
}

bool CJPEGReader::IsCut() const
{
    return m_jpeg->Errors.HasRunDry;
}

Bytes CJPEGReader::CopyLossless()
{
    Bytes room;
    room.reserve(m_size + m_size / 8); // the standard code tables may fit less well than the file's
    CStream out(std::move(room));
    CopyCoefficients(*m_jpeg, out);
    return out.TakeData();
}

TImageHeader CJPGDecoder::ReadHeader() const
{
    const CJPEGDecompressor jpeg(m_data);
    return {jpeg.image_width, jpeg.image_height, 8 * static_cast<uint32_t>(jpeg.num_components)};
}

TImageResolution CJPGDecoder::ReadResolution() const
{
    const CJPEGDecompressor jpeg(m_data);
    if (!jpeg.saw_JFIF_marker) return {};
    // A density without a unit counts as one per inch.
    const uint32_t percent = jpeg.density_unit == kDotsPerCentimeter ? 254 : 100;
    // 118 dots per centimetre give 118 * 254 / 100 = 299 per inch, with the fraction dropped.
    return {jpeg.X_density * percent / 100, jpeg.Y_density * percent / 100};
}

TDecodedImage CJPGDecoder::Decode() const
{
    CJPEGReader reader(m_data);
    TDecodedImage image{.Profile = reader.Profile()};
    image.Raster = CRasterImage(reader.Start());
    for (uint32_t y = 0; y < image.Raster.Height(); ++y) reader.ReadRow(image.Raster.Row(y));
    if (image.Raster.Components() == 4 && m_inks == TInks::Inverted) image.Raster.InvertPixels();
    // Asked after the last row, since any of them may be the one that finds the end.
    image.IsCut = reader.IsCut();
    return image;
}

} // namespace DOCDRV
