#pragma once

#include "core/base/bytes.h"
#include "core/syntax/stream.h"
#include "image/decode_context.h"

#include <array>
#include <csetjmp>
#include <cstdint>
#include <cstdio> // libjpeg's header needs it
#include <exception>
#include <jpeglib.h>
#include <span>

namespace DOCDRV {

// Turns the failures of libjpeg into exceptions, and keeps the library from printing.
class CJPEGErrors : public jpeg_error_mgr
{
public:
    explicit CJPEGErrors(int32_t failure);

    // Runs calls of the library. It leaves them by a long jump, so they must hold nothing that has a destructor.
    template <class Calls>
    void Run(const Calls& calls)
    {
        if (setjmp(m_jump) != 0) Throw();
        calls();
    }

    // Runs code of ours for the library. What it throws goes round the library's frames, and comes out of Run.
    template <class Work>
    void Callback(const Work& work)
    {
        try {
            return work();
        } catch (...) {
            m_thrown = std::current_exception();
        }
        Jump();
    }

    [[noreturn]] void Jump() { std::longjmp(m_jump, 1); }

    bool HasRunDry = false; // a scan needed more data than there is

private:
    [[noreturn]] void Throw() const;

    std::jmp_buf m_jump;
    std::exception_ptr m_thrown;
    int32_t m_failure;
};

// What a copy of JPEG data takes over beside the image: nothing, the comments, or the data of applications too.
enum class TJPEGMarkers { None, Comments, All };

// A decompressor that has read the header of JPEG data. Data that ends early is decoded as far as it goes.
class CJPEGDecompressor : public jpeg_decompress_struct
{
public:
    explicit CJPEGDecompressor(std::span<const uint8_t> data, TJPEGMarkers copied = TJPEGMarkers::None);
    ~CJPEGDecompressor() { jpeg_destroy_decompress(this); }
    CJPEGDecompressor(const CJPEGDecompressor&) = delete;
    CJPEGDecompressor& operator=(const CJPEGDecompressor&) = delete;

    CJPEGErrors Errors;
    TDecodeContext Context; // an abort makes decoding fail

private:
    CJPEGDecompressor(); // makes the object complete, so that it's destroyed when reading the header fails

    jpeg_progress_mgr m_progress{};
};

// A compressor that writes to a stream. It may share the errors of a decompressor that it reads from.
class CJPEGCompressor : public jpeg_compress_struct
{
public:
    CJPEGCompressor(CStream& out, CJPEGErrors& errors);
    ~CJPEGCompressor() { jpeg_destroy_compress(this); }
    CJPEGCompressor(const CJPEGCompressor&) = delete;
    CJPEGCompressor& operator=(const CJPEGCompressor&) = delete;

private:
    static CJPEGCompressor& Of(j_compress_ptr compressor) { return static_cast<CJPEGCompressor&>(*compressor); }
    void Flush(size_t count);

    CStream& m_out;
    CJPEGErrors& m_errors;
    jpeg_destination_mgr m_destination{};
    std::array<uint8_t, 16384> m_buffer;
};

} // namespace DOCDRV
