/*
 * Ties libjpeg's callbacks to the classes around its structures, for reading JPEG data from memory
 * and writing it to a stream. A fatal error jumps to the setjmp in CJPEGErrors::Run, which then
 * throws from our own frames. Decompressors also pass through a progress check that fails on an
 * abort or on too many scans. Calls into the library belong inside Run, as the jump needs a live
 * target.
 */
#include "image/libraries/jpeg_library.h"

#include "core/errors/error.h"
#include "image/libraries/jpeg_coefficients.h"

#include <jerror.h>

namespace DOCDRV {

namespace {

// Every scan of a progressive file passes over the whole image, however few bytes it has. Real files have a dozen.
constexpr int kMaxScans = 256;

[[noreturn]] void Fail(j_common_ptr codec)
{
    static_cast<CJPEGErrors*>(codec->err)->Jump();
}

void NoteWarning(j_common_ptr codec, int)
{
    // Where the data ends, the library makes up an end-of-image marker.
    if (codec->err->msg_code == JWRN_HIT_MARKER && reinterpret_cast<j_decompress_ptr>(codec)->unread_marker == JPEG_EOI)
        static_cast<CJPEGErrors*>(codec->err)->HasRunDry = true;
}

void WatchProgress(j_common_ptr codec)
{
    // The cast holds because only CJPEGDecompressor installs this monitor. Scan 256 still passes,
    // scan 257 fails.
    const auto& self = static_cast<CJPEGDecompressor&>(*reinterpret_cast<j_decompress_ptr>(codec));
    if (self.input_scan_number > kMaxScans || self.Context.IsAborted()) Fail(codec);
}

} // namespace

CJPEGErrors::CJPEGErrors(int32_t failure) : jpeg_error_mgr{}, m_failure(failure)
{
    jpeg_std_error(this);
    error_exit = Fail;
    output_message = [](j_common_ptr) {};
    emit_message = NoteWarning;
}

void CJPEGErrors::Throw() const
{
    // What a callback threw takes precedence; without it, the library itself has failed, and the
    // code given at construction is reported.
    if (m_thrown) std::rethrow_exception(m_thrown);
    throw CDrvException(m_failure);
}

CJPEGDecompressor::CJPEGDecompressor() : jpeg_decompress_struct{}, Errors(Error::ErrorReadingFile)
{
    err = &Errors;
    m_progress.progress_monitor = WatchProgress;
}

CJPEGDecompressor::CJPEGDecompressor(std::span<const uint8_t> data, TJPEGMarkers copied) : CJPEGDecompressor()
{
    Errors.Run([&] {
        jpeg_create_decompress(this);
        // Creating the decompressor clears the structure except for err, so progress has to be set
        // after it.
        progress = &m_progress;
        jpeg_mem_src(this, data.data(), data.size());
        jpeg_save_markers(this, JPEG_APP0 + 2, 0xFFFF); // the ICC profile
        SetupJPEGMarkerCopy(*this, copied);
        jpeg_read_header(this, TRUE);
    });
}

CJPEGCompressor::CJPEGCompressor(CStream& out, CJPEGErrors& errors)
    : jpeg_compress_struct{}, m_out(out), m_errors(errors)
{
    m_destination.init_destination = [](j_compress_ptr self) { Of(self).Flush(0); };
    m_destination.empty_output_buffer = [](j_compress_ptr self) -> boolean {
        Of(self).Flush(Of(self).m_buffer.size());
        return TRUE;
    };
    // Only the used part goes out: with 16000 bytes still free, 16384 - 16000 = 384 are written.
    m_destination.term_destination = [](j_compress_ptr self) {
        Of(self).Flush(Of(self).m_buffer.size() - self->dest->free_in_buffer);
    };
    err = &errors;
    errors.Run([&] { jpeg_create_compress(this); });
    dest = &m_destination;
}

void CJPEGCompressor::Flush(size_t count)
{
    m_errors.Callback([&] { m_out.Write(std::span<const uint8_t>(m_buffer).first(count)); });
    m_destination.next_output_byte = m_buffer.data();
    m_destination.free_in_buffer = m_buffer.size();
}

} // namespace DOCDRV
