// An image file: inserted into a document, which is written. JPEG and JPEG 2000 are also read as the data of filters.

#include "core/bytes/byte_reader.h"
#include "fuzz/host.h"
#include "fuzz/rows.h"
#include "image/decoders/image_file.h"

#include <zlib.h>

using namespace DOCDRV;
using namespace Fuzz;

namespace {

// Or else no changed chunk would be read.
void MendChecksums(Bytes& png)
{
    constexpr uint64_t kSignature = 8, kChunkType = 4, kChecksum = 4;
    ByteReader in(png);
    // The loop has no condition of its own and ends at the return inside. A chunk is a length, a
    // type, data and a checksum, which covers type and data but not the length.
    for (in.Skip(kSignature); true; in.Skip(kChecksum)) {
        // The sum has 64 bits, so even the greatest length can't wrap round.
        const auto chunk = in.Take(in.U32() + kChunkType);
        if (in.Left() < kChecksum) return;
        const auto checksum = crc32_z(0, chunk.data(), chunk.size());
        // The highest byte comes first: 0x12345678 is stored as 12 34 56 78. The reader stands at
        // the old checksum, which is overwritten in place and then skipped.
        for (size_t i = 0; i < kChecksum; ++i) png[in.Position() + i] = static_cast<uint8_t>(checksum >> (24 - 8 * i));
    }
}

void Insert(TInput file)
{
    const TInstance instance = NewDocument();
    IPDF* const pdf = instance.get();
    const auto size = static_cast<uint32_t>(file.size());
    int32_t width = 0, height = 0, depth = 0, isOfLowDepth = 0, resolutionX = 0, resolutionY = 0;
    pdfReadImageFormatFromBuffer(pdf, file.data(), size, 1, &width, &height, &depth, &isOfLowDepth);
    pdfReadImageResolutionEx(pdf, file.data(), size, 1, &resolutionX, &resolutionY);

    constexpr int32_t kFilters[] = {PDF_FILTER_FLATE, PDF_FILTER_JPEG, PDF_FILTER_FAX_G4};
    // The remainders by 3 and 2 vary apart, so six sizes in a row cover each filter with both
    // settings of the image format.
    pdfSetCompressionFilter(pdf, kFilters[size % std::size(kFilters)]);
    pdfSetSaveNewImageFormat(pdf, size % 2);
    pdfAppend(pdf);
    pdfInsertImageFromBuffer(pdf, 0, 0, 20, 0, file.data(), size, 1);
    pdfEndPage(pdf);
    pdfCloseFile(pdf);
}

} // namespace

void Fuzz::Run(TInput input)
{
    // A copy, because the input is constant and mending writes into the file.
    Bytes file(input.begin(), input.end());
    const TImageFileKind kind = DetectImageFormat(file);
    if (kind == TImageFileKind::PNG) MendChecksums(file);
    Insert(file);

    const TScanlineRequest request{.LeastWidth = 32, .LeastHeight = 32, .IsIndexed = input.size() % 4 == 0};
    if (kind == TImageFileKind::JPEG) ReadRows(file, {TFilterKind::DCT}, request);
    if (kind == TImageFileKind::JPEG2000) ReadRows(file, {TFilterKind::JPX}, request);
}
