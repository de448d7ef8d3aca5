/*
 * Answers questions about image files, given by path or as a block of memory, and drives the
 * writing of image files through CPDFImageOutput. The reading functions share one route: an
 * exported function hands a path or a TBuffer to a template, and the template calls the matching
 * Open overload inside the guard's lambda. The decoder lives for that one call, so nothing read is
 * kept for the next. Writing does keep state: an image output is created, given images and closed
 * by separate calls, and its buffer is fetched and discarded by two more.
 */
#include "image/decoders/image_file.h"
#include "pdf/images/image_output.h"
#include "pdf/interface/arguments.h"
#include "pdf/interface/guard.h"

#include <algorithm>
#include <memory>

using namespace Corvane;
using namespace DOCDRV;

// Questions about image files, none of which holds more than one image; and the writing of such files.

namespace {

constexpr uint32_t kLowestResolution = 72; // anything lower is taken for a number that nobody chose

// Pairs a caller's memory with its length so that both can go through the same templates as a
// path. It doesn't own the bytes, which must stay readable until the call returns.
struct TBuffer {
    const void* Data;
    uint32_t Size;
};

// Overload resolution picks this one for a TBuffer, because the template below accepts nothing but
// pointers.
std::unique_ptr<IDecoder> Open(TBuffer buffer)
{
    // A null pointer is refused here, while a size of 0 goes on to the decoder factory.
    if (!buffer.Data) throw CDrvException(Error::PointerIsNull);
    return CreateImageDecoder({static_cast<const uint8_t*>(buffer.Data), buffer.Size});
}

// Its result has another type than the overload above, but both offer ReadHeader and
// ReadResolution, which is what the templates below call.
template <class Char>
std::unique_ptr<CImageFile> Open(const Char* path)
{
    return std::make_unique<CImageFile>(Path(path));
}

// Header values are unsigned and results are signed, so large ones are capped: 3000000000 becomes
// 2147483647 and not a negative number.
int32_t ToInt(uint32_t value)
{
    return static_cast<int32_t>(std::min<uint32_t>(value, INT32_MAX));
}

template <class Source>
int32_t CountImages(IPDF* pdf, const char* method, Source source)
{
    return Value(pdf, method, [&](const CPDFCore&) {
        // The decoder is dropped at once. The call is made for the exception it may raise, and
        // without one the count is 1.
        Open(source);
        return 1;
    });
}

template <class Source>
int32_t ReadFormat(IPDF* pdf, Source source, int32_t* width, int32_t* height, int32_t* bitsPerPixel, int32_t* lowDepth)
{
    return Succeeded(pdf, "ReadImageFormat", [&](const CPDFCore&) {
        // All four pointers are checked before the source is opened, and results are stored after
        // the header is read, so a failure on the way leaves the caller's variables as they were.
        if (!width || !height || !bitsPerPixel || !lowDepth) throw CDrvException(Error::PointerIsNull);
        // The last result is 1 below 16 bits per pixel: 8 gives 1, while 16 and 24 give 0.
        const TImageHeader header = Open(source)->ReadHeader();
        *width = ToInt(header.Width);
        *height = ToInt(header.Height);
        *bitsPerPixel = ToInt(header.BitsPerPixel);
        *lowDepth = header.BitsPerPixel < 16;
    });
}

template <class Source>
int32_t ReadResolution(IPDF* pdf, const char* method, Source source, int32_t* x, int32_t* y)
{
    return Succeeded(pdf, method, [&](const CPDFCore&) {
        if (!x || !y) throw CDrvException(Error::PointerIsNull);
        // Each axis is judged by itself: 71 by 300 is reported as 0 by 300, and 72 stays 72.
        const TImageResolution resolution = Open(source)->ReadResolution();
        *x = resolution.X < kLowestResolution ? 0 : ToInt(resolution.X);
        *y = resolution.Y < kLowestResolution ? 0 : ToInt(resolution.Y);
    });
}

template <class Char>
int32_t CreateImage(IPDF* pdf, const Char* path, int32_t format)
{
    // Path is called within the lambda, so an error in converting the path is raised inside the
    // guard.
    return Succeeded(pdf, "CreateImage", [&](CPDFImageOutput& output) { output.Create(Path(path), format); });
}

} // namespace

// Takes the same 8-bit path as the A variant; all three path variants pass the guard the same
// method name.
int32_t pdfGetImageCount(IPDF* pdf, const char* path)
{
    return CountImages(pdf, "GetImageCount", path);
}
int32_t pdfGetImageCountA(IPDF* pdf, const char* path)
{
    return CountImages(pdf, "GetImageCount", path);
}
int32_t pdfGetImageCountW(IPDF* pdf, const char16_t* path)
{
    return CountImages(pdf, "GetImageCount", path);
}
int32_t pdfGetImageCountEx(IPDF* pdf, const void* buffer, uint32_t bufferSize)
{
    return CountImages(pdf, "GetImageCountEx", TBuffer{buffer, bufferSize});
}

int32_t pdfReadImageFormat(IPDF* pdf, const char* path, int32_t* width, int32_t* height, int32_t* bitsPerPixel,
                           int32_t* lowDepth)
{
    return ReadFormat(pdf, path, width, height, bitsPerPixel, lowDepth);
}
int32_t pdfReadImageFormatA(IPDF* pdf, const char* path, int32_t* width, int32_t* height, int32_t* bitsPerPixel,
                            int32_t* lowDepth)
{
    return ReadFormat(pdf, path, width, height, bitsPerPixel, lowDepth);
}
int32_t pdfReadImageFormatW(IPDF* pdf, const char16_t* path, int32_t* width, int32_t* height, int32_t* bitsPerPixel,
                            int32_t* lowDepth)
{
    return ReadFormat(pdf, path, width, height, bitsPerPixel, lowDepth);
}
// The unnamed number has no effect, so the result is that of pdfReadImageFormatA.
int32_t pdfReadImageFormat2(IPDF* pdf, const char* path, int32_t, int32_t* width, int32_t* height,
                            int32_t* bitsPerPixel, int32_t* lowDepth)
{
    return ReadFormat(pdf, path, width, height, bitsPerPixel, lowDepth);
}
int32_t pdfReadImageFormat2A(IPDF* pdf, const char* path, int32_t, int32_t* width, int32_t* height,
                             int32_t* bitsPerPixel, int32_t* lowDepth)
{
    return ReadFormat(pdf, path, width, height, bitsPerPixel, lowDepth);
}
int32_t pdfReadImageFormat2W(IPDF* pdf, const char16_t* path, int32_t, int32_t* width, int32_t* height,
                             int32_t* bitsPerPixel, int32_t* lowDepth)
{
    return ReadFormat(pdf, path, width, height, bitsPerPixel, lowDepth);
}
// Passes the guard the method name of the path variants, since ReadFormat has it built in.
int32_t pdfReadImageFormatFromBuffer(IPDF* pdf, const void* buffer, uint32_t bufferSize, int32_t, int32_t* width,
                                     int32_t* height, int32_t* bitsPerPixel, int32_t* lowDepth)
{
    return ReadFormat(pdf, TBuffer{buffer, bufferSize}, width, height, bitsPerPixel, lowDepth);
}

// Leaves the result pointers untouched, because the lambda does nothing but throw.
int32_t pdfReadImageFormatEx(IPDF* pdf, const void*, int32_t*, int32_t*, int32_t*, int32_t*)
{
    return Succeeded(pdf, "ReadImageFormatEx",
                     [](const CPDFCore&) { throw CDrvException(Error::ThisFunctionSupportedOnWindowsOnly); });
}

int32_t pdfReadImageResolution(IPDF* pdf, const char* path, int32_t, int32_t* resolutionX, int32_t* resolutionY)
{
    return ReadResolution(pdf, "ReadImageResolution", path, resolutionX, resolutionY);
}
int32_t pdfReadImageResolutionA(IPDF* pdf, const char* path, int32_t, int32_t* resolutionX, int32_t* resolutionY)
{
    return ReadResolution(pdf, "ReadImageResolution", path, resolutionX, resolutionY);
}
int32_t pdfReadImageResolutionW(IPDF* pdf, const char16_t* path, int32_t, int32_t* resolutionX, int32_t* resolutionY)
{
    return ReadResolution(pdf, "ReadImageResolution", path, resolutionX, resolutionY);
}
int32_t pdfReadImageResolutionEx(IPDF* pdf, const void* buffer, uint32_t bufferSize, int32_t, int32_t* resolutionX,
                                 int32_t* resolutionY)
{
    return ReadResolution(pdf, "ReadImageResolutionEx", TBuffer{buffer, bufferSize}, resolutionX, resolutionY);
}

int32_t pdfCreateImageA(IPDF* pdf, const char* path, int32_t format)
{
    return CreateImage(pdf, path, format);
}
int32_t pdfCreateImageW(IPDF* pdf, const char16_t* path, int32_t format)
{
    return CreateImage(pdf, path, format);
}

int32_t pdfAddImage(IPDF* pdf, int32_t filter, int32_t, TImageObjRecord* image)
{
    return Succeeded(pdf, "AddImage", [&](CPDFImageOutput& output) {
        // The state of the output is checked before the argument, so when both are wrong the error
        // is about the state.
        output.RequireOpen();
        if (!image) throw CDrvException(Error::PointerIsNull);
        output.AddImage(*image, filter);
    });
}

int32_t pdfCloseImage(IPDF* pdf)
{
    return Succeeded(pdf, "CloseImage", [](CPDFImageOutput& output) { output.Close(); });
}

const uint8_t* pdfGetImageBuffer(IPDF* pdf, uint32_t* bufferSize)
{
    return Value(pdf, "GetImageBuffer", [&](const CPDFImageOutput& output) {
        if (!bufferSize) throw CDrvException(Error::PointerIsNull);
        const auto buffer = output.Buffer();
        // The size goes back in 32 bits, so a larger buffer is refused instead of being given a
        // cut-off length.
        if (buffer.size() > UINT32_MAX) throw CDrvException(Error::InvalidValue);
        *bufferSize = static_cast<uint32_t>(buffer.size());
        return buffer.data();
    });
}

int32_t pdfFreeImageBuffer(IPDF* pdf)
{
    // The guard's result is dropped: the caller gets 0 whether or not Discard succeeded.
    Succeeded(pdf, "FreeImageBuffer", [](CPDFImageOutput& output) { output.Discard(); });
    return 0;
}
