/*
 * Puts images into a document, places and masks them, and hands out their data. The functions
 * check raw pointers and counts, bundle coordinates into a TImagePlace and leave the work to
 * CPDFImages. An image is named either by a number, which CPDFImages looks up, or by an IImage
 * pointer, which ImageOf casts; both ways end at a CPDFImage and share FillRecord. The two free
 * functions reset the ConvBuffer of an image and leave the image itself in the document.
 */
#include "pdf/images/images.h"

#include "core/bytes/byte_reader.h"
#include "pdf/images/image_pixels.h"
#include "pdf/interface/arguments.h"
#include "pdf/interface/guard.h"

using namespace Corvane;

namespace {

// Serves all four path variants, so each of them passes the guard the name InsertImageEx,
// pdfInsertImage included.
template <class Char>
int32_t InsertImage(IPDF* pdf, const TImagePlace& place, const Char* path, int32_t index)
{
    return Value(pdf, "InsertImageEx", [&](CPDFImages& images) { return images.InsertFile(Path(path), place, index); });
}

// Its header tells how long it is.
uint32_t SizeOfBMP(const uint8_t* file)
{
    if (!file) throw CDrvException(Error::PointerIsNull);
    // The caller gives no length, so at least six bytes must be readable. The two letters are
    // tested before the size field is used.
    if (file[0] != 'B' || file[1] != 'M') throw CDrvException(Error::UnsupportedImageFile);
    // Bytes 2 to 5 hold the size, lowest byte first: 36 10 0E 00 is 0x0E1036, or 921654 bytes.
    return DOCDRV::ByteReader({file + 2, 4}).U32LE();
}

// The cast checks nothing at run time, so the pointer must be to a CPDFImage that still exists.
CPDFImage& ImageOf(IImage* image)
{
    if (!image) throw CDrvException(Error::PointerIsNull);
    return static_cast<CPDFImage&>(*image);
}

// The old content of the record isn't read: both assignments replace it as a whole, so a caller
// needn't prepare it.
void FillRecord(const CPDFImages& images, CPDFImage& image, int32_t flags, TImageObjRecord& record)
{
    record = {}; // is what a failure leaves
    record = images.HandOut(image, flags);
}

} // namespace

// Has no index parameter and passes 1, as pdfInsertBMPFromBuffer also does.
int32_t pdfInsertImage(IPDF* pdf, double x, double y, double width, double height, const char* path)
{
    return InsertImage(pdf, {x, y, width, height}, path, 1);
}
int32_t pdfInsertImageEx(IPDF* pdf, double x, double y, double width, double height, const char* path, int32_t index)
{
    return InsertImage(pdf, {x, y, width, height}, path, index);
}
int32_t pdfInsertImageExA(IPDF* pdf, double x, double y, double width, double height, const char* path, int32_t index)
{
    return InsertImage(pdf, {x, y, width, height}, path, index);
}
int32_t pdfInsertImageExW(IPDF* pdf, double x, double y, double width, double height, const char16_t* path,
                          int32_t index)
{
    return InsertImage(pdf, {x, y, width, height}, path, index);
}

int32_t pdfInsertImageFromBuffer(IPDF* pdf, double x, double y, double width, double height, const void* buffer,
                                 uint32_t bufferSize, int32_t index)
{
    return Value(pdf, "InsertImageFromBuffer", [&](CPDFImages& images) {
        // Comes before the pointer check, so without an open page the error is about the page even
        // if the buffer is null too.
        images.RequireOpenPage();
        if (!buffer) throw CDrvException(Error::PointerIsNull);
        return images.InsertBuffer({static_cast<const uint8_t*>(buffer), bufferSize}, {x, y, width, height}, index);
    });
}

int32_t pdfInsertBMPFromBuffer(IPDF* pdf, double x, double y, double width, double height, const void* buffer)
{
    return Value(pdf, "InsertBMPFromBuffer", [&](CPDFImages& images) {
        images.RequireOpenPage();
        const uint32_t size = SizeOfBMP(static_cast<const uint8_t*>(buffer));
        // Calls another exported function from inside the guard, so the guard is entered twice for
        // one document and has to allow that. The inner call passes it the name
        // InsertImageFromBuffer, and its result becomes the result of this function.
        return pdfInsertImageFromBuffer(pdf, x, y, width, height, buffer, size, 1);
    });
}

int32_t pdfInsertBMPFromHandle(IPDF* pdf, double, double, double, double, const void* bitmap)
{
    // The return type is spelled out because the lambda has no return statement; it would
    // otherwise be deduced as void, and Value would have no number to give.
    return Value(pdf, "InsertBMPFromHandle", [&](CPDFImages& images) -> int32_t {
        images.RequireOpenPage();
        // Both outcomes are errors: a null bitmap is an invalid handle, and any other meets the
        // Windows-only limit.
        throw CDrvException(bitmap ? Error::ThisFunctionSupportedOnWindowsOnly : Error::InvalidHandle);
    });
}

int32_t pdfInsertRawImage(IPDF* pdf, const void* buffer, int32_t bitsPerPixel, int32_t flags, int32_t pixelWidth,
                          int32_t pixelHeight, double x, double y, double width, double height)
{
    return Value(pdf, "InsertRawImage", [&](CPDFImages& images) {
        // The buffer comes without a length, so the caller must supply enough bytes for the given
        // dimensions and depth.
        if (!buffer) throw CDrvException(Error::PointerIsNull);
        return images.InsertRawImage(buffer, bitsPerPixel, flags, pixelWidth, pixelHeight, {x, y, width, height});
    });
}

int32_t pdfInsertRawImageEx(IPDF* pdf, double x, double y, double width, double height, const TRawImageRecord* image)
{
    return Value(pdf, "InsertRawImageEx", [&](CPDFImages& images) {
        // The record is tested first, since its Buffer can't be read through a null pointer.
        if (!image || !image->Buffer) throw CDrvException(Error::PointerIsNull);
        return images.InsertRawImage(*image, {x, y, width, height});
    });
}

int32_t pdfPlaceImage(IPDF* pdf, int32_t image, double x, double y, double width, double height)
{
    return Succeeded(pdf, "PlaceImage", [&](CPDFImages& images) { images.Place(image, {x, y, width, height}); });
}

// Runs without the guard, because the calculation takes nothing from the document; pdf is merely
// tested, and null gives 0.
double pdfCalcWidthHeight(IPDF* pdf, double pixelWidth, double pixelHeight, double width, double height)
{
    return pdf ? CalcWidthHeight(pixelWidth, pixelHeight, {width, height}) : 0;
}

int32_t pdfAddMaskImage(IPDF* pdf, int32_t image, const void* buffer, uint32_t bufferSize, int32_t stride,
                        int32_t bitsPerPixel, int32_t pixelWidth, int32_t pixelHeight)
{
    // A null buffer gives an empty span whatever bufferSize says.
    const std::span rows(static_cast<const uint8_t*>(buffer), buffer ? bufferSize : 0);
    // Negative dimensions become 0 before the cast, which would otherwise turn -1 into 4294967295.
    const TRasterSize size{static_cast<uint32_t>(std::max(pixelWidth, 0)),
                           static_cast<uint32_t>(std::max(pixelHeight, 0))};
    // Programs in use don't expect to hear of its failures.
    return Value(pdf, "AddMaskImage", [&](CPDFImages& images) {
               // The 1 comes back when AddMask finishes. Comparing with 1 turns every other value,
               // from Unreported or from Value, into 0.
               return Unreported([&] {
                   images.AddMask(image, rows, stride, bitsPerPixel, size);
                   return 1;
               });
           }) == 1;
}

int32_t pdfSetColorMask(IPDF* pdf, int32_t image, const int32_t* ranges, int32_t valueCount)
{
    return Succeeded(pdf, "SetColorMask", [&](CPDFImages& images) {
        // With null ranges the count isn't looked at and the span is empty. With ranges a negative
        // count must be stopped here, because the cast to size_t would make it enormous.
        if (ranges && valueCount < 0) throw CDrvException(Error::WrongComponentCount);
        images.SetColorMask(image, {ranges, ranges ? static_cast<size_t>(valueCount) : 0});
    });
}

int32_t pdfGetImageObjCount(IPDF* pdf)
{
    return Value(pdf, "GetImageObjCount", [](const CPDFImages& images) { return images.Count(); });
}

int32_t pdfGetImageWidth(IPDF* pdf, int32_t image)
{
    return Value(pdf, "GetImageWidth",
                 [&](const CPDFImages& images) { return static_cast<int32_t>(images.Image(image).Width); });
}

int32_t pdfGetImageHeight(IPDF* pdf, int32_t image)
{
    return Value(pdf, "GetImageHeight",
                 [&](const CPDFImages& images) { return static_cast<int32_t>(images.Image(image).Height); });
}

int32_t pdfGetImageObj(IPDF* pdf, int32_t image, int32_t flags, TImageObjRecord* record)
{
    return Succeeded(pdf, "GetImageObj", [&](const CPDFImages& images) {
        if (!record) throw CDrvException(Error::PointerIsNull);
        // The image is looked up before FillRecord starts, so an error in the lookup leaves the
        // record as it was, while one in HandOut leaves it cleared.
        FillRecord(images, images.Image(image), flags, *record);
    });
}

int32_t pdfGetImageObjEx(IPDF* pdf, IImage* image, int32_t flags, TImageObjRecord* record)
{
    return Succeeded(pdf, "GetImageObjEx", [&](const CPDFImages& images) {
        if (!record) throw CDrvException(Error::PointerIsNull);
        FillRecord(images, ImageOf(image), flags, *record);
    });
}

int32_t pdfFreeImageObj(IPDF* pdf, int32_t image)
{
    // Pointers into the ConvBuffer end here, so the host must be done with them.
    return Succeeded(pdf, "FreeImageObj", [&](const CPDFImages& images) { images.Image(image).ConvBuffer.reset(); });
}

int32_t pdfFreeImageObjEx(IPDF* pdf, IImage* image)
{
    // The image is found from the pointer alone, and pdf serves the guard.
    return Succeeded(pdf, "FreeImageObjEx", [&](const CPDFImages&) { ImageOf(image).ConvBuffer.reset(); });
}
