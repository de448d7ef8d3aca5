#pragma once

#include "core/bytes/byte_reader.h"
#include "core/errors/error.h"
#include "core/syntax/stream.h"

#include <cstdint>
#include <exception>
#include <png.h>
#include <span>

namespace DOCDRV {

// The two structures of libpng for reading one file from memory, or for writing one to a stream.
class CPNGCodec
{
public:
    explicit CPNGCodec(std::span<const uint8_t> file);
    explicit CPNGCodec(CStream& out);
    ~CPNGCodec();
    CPNGCodec(const CPNGCodec&) = delete;
    CPNGCodec& operator=(const CPNGCodec&) = delete;

    // Runs calls of the library, and throws when it fails. It leaves them by a long jump, so they must hold nothing
    // that has a destructor.
    template <class Calls>
    void Run(const Calls& calls)
    {
        if (!Info) throw CDrvException(Error::OutOfMemory);
        if (setjmp(png_jmpbuf(Png)) != 0) Throw();
        calls();
    }

    png_structp Png = nullptr;
    png_infop Info = nullptr;

private:
    static void Read(png_structp png, png_bytep data, size_t length);
    static void Write(png_structp png, png_bytep data, size_t length);
    [[noreturn]] void Throw() const;

    ByteReader m_in{{}};
    CStream* m_out = nullptr;
    std::exception_ptr m_thrown; // by the stream; it goes round the library's frames
};

} // namespace DOCDRV
