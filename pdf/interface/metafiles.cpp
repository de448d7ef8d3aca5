/*
 * Answers every metafile call with an error. Most functions go straight to Refuse with their
 * method name and ignore their other arguments. The two spool functions go through ConvertSpool,
 * which first checks the state of the document and the file, so that a mistake there is reported
 * as such.
 */
#include "pdf/content/drawing.h"
#include "pdf/interface/arguments.h"
#include "pdf/interface/guard.h"
#include "pdf/writer/output.h"

#include <unistd.h>

using namespace Corvane;

// The library has no converter for metafiles, but programs that call it still link and run.

namespace {

// The lambda does nothing but throw, so no result parameter of a caller is written.
int32_t Refuse(IPDF* pdf, const char* method)
{
    return Succeeded(pdf, method, [](const CPDFCore&) { throw CDrvException(Error::EMFDisabled); });
}

template <class Char>
int32_t ConvertSpool(IPDF* pdf, const Char* path)
{
    // The return type is needed because each way out is a throw, which leaves nothing to deduce
    // int32_t from.
    return Value(pdf, "ConvertEMFSpool", [&](CPDFCore& core) -> int32_t {
        core.In<CPDFOutput>().RequireOpen();
        // Conversion would make pages of its own, so an open page is an error.
        if (core.In<CPDFDrawing>().IsOpen()) throw CDrvException(Error::OpenPageDetected);
        // The file is tested for read access without being opened: an unreadable path gives
        // CannotOpenFile, a readable one EMFDisabled.
        throw CDrvException(access(Path(path).c_str(), R_OK) != 0 ? Error::CannotOpenFile : Error::EMFDisabled);
    });
}

} // namespace

int32_t pdfInsertMetafile(IPDF* pdf, double, double, double, double, const char*)
{
    return Refuse(pdf, "InsertMetafile");
}
int32_t pdfInsertMetafileA(IPDF* pdf, double, double, double, double, const char*)
{
    return Refuse(pdf, "InsertMetafile");
}
int32_t pdfInsertMetafileW(IPDF* pdf, double, double, double, double, const char16_t*)
{
    return Refuse(pdf, "InsertMetafile");
}
// The Ext variants take a rectangle more and share the method name of the plain ones.
int32_t pdfInsertMetafileExt(IPDF* pdf, double, double, double, double, const char*, const TRect*)
{
    return Refuse(pdf, "InsertMetafile");
}
int32_t pdfInsertMetafileExtA(IPDF* pdf, double, double, double, double, const char*, const TRect*)
{
    return Refuse(pdf, "InsertMetafile");
}
int32_t pdfInsertMetafileExtW(IPDF* pdf, double, double, double, double, const char16_t*, const TRect*)
{
    return Refuse(pdf, "InsertMetafile");
}

int32_t pdfInsertMetafileEx(IPDF* pdf, double, double, double, double, const void*, uint32_t)
{
    return Refuse(pdf, "InsertMetafileEx");
}
int32_t pdfInsertMetafileExtEx(IPDF* pdf, double, double, double, double, const void*, uint32_t, const TRect*)
{
    return Refuse(pdf, "InsertMetafileEx");
}

int32_t pdfInsertMetafileFromHandle(IPDF* pdf, double, double, double, double, const void*)
{
    return Refuse(pdf, "InsertMetafileFromHandle");
}
int32_t pdfInsertMetafileFromHandleEx(IPDF* pdf, double, double, double, double, const void*, const TRect*)
{
    return Refuse(pdf, "InsertMetafileFromHandle");
}

// The rectangle isn't filled, so the host must not read a size from it.
int32_t pdfGetLogMetafileSize(IPDF* pdf, const char*, TRect*)
{
    return Refuse(pdf, "GetLogMetafileSize");
}
int32_t pdfGetLogMetafileSizeA(IPDF* pdf, const char*, TRect*)
{
    return Refuse(pdf, "GetLogMetafileSize");
}
int32_t pdfGetLogMetafileSizeW(IPDF* pdf, const char16_t*, TRect*)
{
    return Refuse(pdf, "GetLogMetafileSize");
}
int32_t pdfGetLogMetafileSizeEx(IPDF* pdf, const void*, uint32_t, TRect*)
{
    return Refuse(pdf, "GetLogMetafileSizeEx");
}

// The last number has no effect; the path alone is looked at.
int32_t pdfConvertEMFSpoolA(IPDF* pdf, const char* spoolFile, int32_t)
{
    return ConvertSpool(pdf, spoolFile);
}
int32_t pdfConvertEMFSpoolW(IPDF* pdf, const char16_t* spoolFile, int32_t)
{
    return ConvertSpool(pdf, spoolFile);
}
