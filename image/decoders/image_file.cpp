/*
 * Tells the format of an image by its first bytes, makes the decoder for it, and answers questions
 * about a file on disk without reading more than needed. CImageFile rejects unusable formats in
 * its constructor; Ask then gives a fresh decoder a growing beginning of the file until the
 * question is answered. ReadAll gives up the reader, so it comes last.
 */
#include "image/decoders/image_file.h"

#include "core/base/bytes.h"
#include "image/decoders/bmp_decoder.h"
#include "image/decoders/jpeg2000_decoder.h"
#include "image/decoders/jpeg_decoder.h"
#include "image/decoders/png_decoder.h"

#include <algorithm>
#include <string_view>
#include <utility>

namespace DOCDRV {

namespace {

using namespace std::string_view_literals;
using enum TImageFileKind;

constexpr size_t kHeadSize = 8;
// Profiles and previews may stand before what an image file tells of itself.
constexpr size_t kFirstLook = 1 << 16, kFarthestLook = 1 << 25;

// The literals need their sv suffix, because some signatures contain zeros that would end a plain
// string.
constexpr std::pair<std::string_view, TImageFileKind> kSignatures[] = {
    {"\x89PNG\r\n\x1A\n"sv, PNG},   {"8BPS\0\1"sv, PSD}, {"\xFF\xD8\xFF"sv, JPEG}, {"\xFF\x4F\xFF\x51"sv, JPEG2000},
    {"\0\0\0\x0CjP  "sv, JPEG2000}, {"PG ML "sv, PGX},   {"PG LM "sv, PGX},        {"BM"sv, BMP},
    {"\x28\0\0\0"sv, DIB},
};

} // namespace

TImageFileKind DetectImageFormat(std::span<const uint8_t> file)
{
    if (file.size() < kHeadSize) return Unknown;
    const std::string_view head = TextOf(file.first(kHeadSize));
    for (const auto& [signature, kind] : kSignatures) {
        if (head.starts_with(signature)) return kind;
    }
    // Setting bit 0x20 makes capital letters small, so GIF is found in either case.
    const auto lower = [&](size_t i) { return head[i] | 0x20; };
    if (lower(0) == 'g' && lower(1) == 'i' && lower(2) == 'f') return GIF;
    return head[0] == 'P' && head[1] >= '1' && head[1] <= '6' ? PNM : Unknown;
}

std::unique_ptr<IDecoder> CreateImageDecoder(std::span<const uint8_t> file, uint64_t fileSize)
{
    // A caller that gives no size, or one too small, gets the size of the data.
    fileSize = std::max<uint64_t>(fileSize, file.size());
    switch (DetectImageFormat(file)) {
    case BMP: return std::make_unique<CBMPDecoder>(file, CBMPDecoder::TForm::File, fileSize);
    case DIB: return std::make_unique<CBMPDecoder>(file, CBMPDecoder::TForm::DIB, fileSize);
    case JPEG: return std::make_unique<CJPGDecoder>(file);
    case JPEG2000:
    case PGX: return std::make_unique<CJP2Decoder>(file);
    case PNG: return std::make_unique<CPNGDecoder>(file);
    case Unknown: throw CDrvException(Error::UnsupportedImageFormat);
    default: throw CDrvException(Error::ThisImageFormatCurrentlyDisabled);
    }
}

CImageFile::CImageFile(const std::string& path) : m_file(path)
{
    // The decoder is thrown away; making it is what rejects a format that can't be decoded.
    CreateImageDecoder(m_file.ReadTo(kHeadSize), m_file.Size());
}

template <class Question>
auto CImageFile::Ask(const Question& question)
{
    // Looks at 64 KB, 512 KB, 4 MB and at last 32 MB, each time from the beginning.
    for (size_t size = kFirstLook;; size *= 8) {
        const auto beginning = m_file.ReadTo(size);
        try {
            return question(*CreateImageDecoder(beginning, m_file.Size()));
        } catch (const CDrvException&) {
            // An error may just mean that the beginning was too short, so it counts only when
            // there is no more to read or the last look has failed.
            if (m_file.HasEnded() || size >= kFarthestLook) throw;
        }
    }
}

TImageHeader CImageFile::ReadHeader()
{
    return Ask([](const IDecoder& decoder) { return decoder.ReadHeader(); });
}

TImageResolution CImageFile::ReadResolution()
{
    return Ask([](const IDecoder& decoder) { return decoder.ReadResolution(); });
}

Bytes CImageFile::ReadAll() &&
{
    return std::move(m_file).ReadAll();
}

} // namespace DOCDRV
