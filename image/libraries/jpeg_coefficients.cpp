#include "image/libraries/jpeg_coefficients.h"

#include <cstring>
#include <new>

namespace DOCDRV {

namespace {

// libjpeg reads all coefficients into "virtual arrays", three to six bytes for each pixel, before it writes the first.
// It reaches them only through its memory manager, though, and a single scan is read and written in the same order.
// So a strip stands in for the array of a component: it holds one row of MCUs, which is read when the writer asks for
// it.
struct TStrip {
    j_decompress_ptr Source;
    JBLOCKARRAY Rows;
    JDIMENSION BlocksPerRow;
};

jvirt_barray_ptr NewStrip(j_common_ptr source, int pool, boolean, JDIMENSION blocksPerRow, JDIMENSION,
                          JDIMENSION rowsAtOnce)
{
    const JBLOCKARRAY rows = source->mem->alloc_barray(source, pool, blocksPerRow, rowsAtOnce);
    void* const place = source->mem->alloc_small(source, pool, sizeof(TStrip));
    auto* const strip = new (place) TStrip{reinterpret_cast<j_decompress_ptr>(source), rows, blocksPerRow};
    return reinterpret_cast<jvirt_barray_ptr>(strip);
}

// The reader stores only the coefficients that aren't 0.
JBLOCKARRAY EmptiedRows(j_common_ptr, jvirt_barray_ptr array, JDIMENSION, JDIMENSION count, boolean)
{
    const TStrip& strip = *reinterpret_cast<TStrip*>(array);
    for (const JBLOCKROW row : std::span(strip.Rows, count)) std::memset(row, 0, strip.BlocksPerRow * sizeof(JBLOCK));
    return strip.Rows;
}

// The first component to be asked for lets the reader fill the strips of all.
JBLOCKARRAY FilledRows(j_common_ptr, jvirt_barray_ptr array, JDIMENSION first, JDIMENSION count, boolean)
{
    const TStrip& strip = *reinterpret_cast<TStrip*>(array);
    if (strip.Source->input_iMCU_row == first / count) jpeg_consume_input(strip.Source);
    return strip.Rows;
}

void ReadOnDemand(CJPEGDecompressor& source, CJPEGCompressor& copy)
{
    source.mem->request_virt_barray = NewStrip;
    source.mem->access_virt_barray = EmptiedRows;
    copy.mem->access_virt_barray = FilledRows;
    source.buffered_image = TRUE; // hands out the arrays before it has read anything
    source.raw_data_out = TRUE;   // no pixels are made, so every kind of subsampling will do
    jpeg_start_decompress(&source);
}

} // namespace

void SetupJPEGMarkerCopy(jpeg_decompress_struct& source, TJPEGMarkers copied)
{
    constexpr unsigned kWhole = 0xFFFF;
    if (copied != TJPEGMarkers::None) jpeg_save_markers(&source, JPEG_COM, kWhole);
    for (int i = 0; copied == TJPEGMarkers::All && i < 16; ++i) jpeg_save_markers(&source, JPEG_APP0 + i, kWhole);
}

void CopyJPEGMarkers(const jpeg_decompress_struct& source, jpeg_compress_struct& copy, TJPEGMarkers copied)
{
    for (const jpeg_marker_struct* marker = source.marker_list; marker; marker = marker->next) {
        const auto begins = [&](const char* text) {
            return marker->data_length >= 5 && std::memcmp(marker->data, text, 5) == 0;
        };
        const bool isWrittenAnew = (marker->marker == JPEG_APP0 && copy.write_JFIF_header && begins("JFIF")) ||
                                   (marker->marker == JPEG_APP0 + 14 && copy.write_Adobe_marker && begins("Adobe"));
        const bool isWanted =
            copied == TJPEGMarkers::All || (copied == TJPEGMarkers::Comments && marker->marker == JPEG_COM);
        if (isWanted && !isWrittenAnew) jpeg_write_marker(&copy, marker->marker, marker->data, marker->data_length);
    }
}

void CopyCoefficients(CJPEGDecompressor& source, CStream& out, TJPEGMarkers copied)
{
    CJPEGCompressor copy(out, source.Errors);
    source.Errors.Run([&] {
        // Deeper samples are written in two passes, the first of which finds their code tables.
        if (!jpeg_has_multiple_scans(&source) && source.data_precision == 8) ReadOnDemand(source, copy);
        jvirt_barray_ptr* const coefficients = jpeg_read_coefficients(&source);
        jpeg_copy_critical_parameters(&source, &copy);
        jpeg_write_coefficients(&copy, coefficients);
        CopyJPEGMarkers(source, copy, copied);
        jpeg_finish_compress(&copy);
        jpeg_finish_decompress(&source); // damage that has cut the scan short shows here
    });
}

} // namespace DOCDRV
