/*
 * Connects libpng to a byte reader or a stream, with handlers that jump instead of printing. The
 * codec registers itself as the I/O pointer, by which the static callbacks find it again. A
 * failure jumps to the setjmp in Run, where Throw turns it into an exception.
 */
#include "image/libraries/png_library.h"

#include <algorithm>

namespace DOCDRV {

namespace {

// The library's own handlers print.
[[noreturn]] void FailPNG(png_structp png, png_const_charp)
{
    png_longjmp(png, 1);
}

void IgnoreWarning(png_structp, png_const_charp)
{}

CPNGCodec& CodecOf(png_structp png)
{
    return *static_cast<CPNGCodec*>(png_get_io_ptr(png));
}

} // namespace

// Info is null when either structure can't be made, so Run checks just that. Png must stay
// declared before Info, which is made from it.
CPNGCodec::CPNGCodec(std::span<const uint8_t> file)
    : Png(png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, FailPNG, IgnoreWarning)),
      Info(png_create_info_struct(Png)),
      m_in(file)
{
    png_set_read_fn(Png, this, Read);
}

CPNGCodec::CPNGCodec(CStream& out)
    : Png(png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, FailPNG, IgnoreWarning)),
      Info(png_create_info_struct(Png)),
      m_out(&out)
{
    // Given no flush function, libpng could fall back on its own, which takes the I/O pointer for
    // a FILE.
    png_set_write_fn(Png, this, Write, [](png_structp) {});
}

CPNGCodec::~CPNGCodec()
{
    if (m_out)
        png_destroy_write_struct(&Png, &Info);
    else
        png_destroy_read_struct(&Png, &Info, nullptr);
}

void CPNGCodec::Read(png_structp png, png_bytep data, size_t length)
{
    const auto part = CodecOf(png).m_in.Take(length);
    if (part.size() < length) png_longjmp(png, 1);
    std::ranges::copy(part, data);
}

void CPNGCodec::Write(png_structp png, png_bytep data, size_t length)
{
    try {
        return CodecOf(png).m_out->Write(std::span<const uint8_t>(data, length));
    } catch (...) {
        CodecOf(png).m_thrown = std::current_exception();
    }
    // Jumps only after the handler has been left, so that no exception is still being handled.
    png_longjmp(png, 1);
}

void CPNGCodec::Throw() const
{
    if (m_thrown) std::rethrow_exception(m_thrown);
    throw CDrvException(m_out ? Error::PixelFormatNotEncodable : Error::ErrorReadingFile);
}

} // namespace DOCDRV
