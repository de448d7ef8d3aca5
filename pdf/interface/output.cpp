/*
 * Lets a host create a document, choose its output file, add comments, encrypt, close it and fetch
 * the result from memory. Nearly all of it is passed on to CPDFOutput, while the swap file
 * settings go to CPDFSwapFile. Narrow and wide paths meet in templates that convert them with
 * Path.
 */
#include "pdf/writer/output.h"

#include "core/crypto/encrypt.h"
#include "pdf/ground/swap_file.h"
#include "pdf/interface/arguments.h"
#include "pdf/interface/guard.h"
#include "pdf/interface/passwords.h"

#include <algorithm>
#include <limits>

using namespace Corvane;

namespace {

// Both widths use one operation name, so the guard isn't told which was called.
template <class Char>
int32_t CreateNewPDF(IPDF* pdf, const Char* path)
{
    return Succeeded(pdf, "CreateNewPDF", [&](CPDFOutput& output) { output.Create(Path(path)); });
}

template <class Char>
int32_t OpenOutputFile(IPDF* pdf, const Char* path)
{
    return Succeeded(pdf, "OpenOutputFile", [&](CPDFOutput& output) { output.MoveTo(Path(path)); });
}

} // namespace

int32_t pdfCreateNewPDFA(IPDF* pdf, const char* path)
{
    return CreateNewPDF(pdf, path);
}

int32_t pdfCreateNewPDFW(IPDF* pdf, const char16_t* path)
{
    return CreateNewPDF(pdf, path);
}

int32_t pdfHaveOpenDoc(IPDF* pdf)
{
    return Value(pdf, "HaveOpenDoc", [](const CPDFOutput& output) { return output.IsOpen(); });
}

int32_t pdfOpenOutputFileA(IPDF* pdf, const char* path)
{
    return OpenOutputFile(pdf, path);
}

int32_t pdfOpenOutputFileW(IPDF* pdf, const char16_t* path)
{
    return OpenOutputFile(pdf, path);
}

int32_t pdfCloseFile(IPDF* pdf)
{
    return Succeeded(pdf, "CloseFile", [](CPDFOutput& output) { output.Close(); });
}

int32_t pdfCloseFileEx(IPDF* pdf, const char* openPassword, const char* ownerPassword, int32_t keyLength,
                       int32_t restrictions)
{
    return Succeeded(pdf, "CloseFileEx", [&](CPDFOutput& output) {
        // Encryption has to be set before Close. If it throws, Close isn't reached.
        output.Encrypt(Password(pdf, openPassword), Password(pdf, ownerPassword), keyLength, restrictions);
        output.Close();
    });
}

int32_t pdfGetUserRights(IPDF* pdf)
{
    return Value(pdf, "GetUserRights", [](const CPDFOutput& output) { return output.Permissions(); });
}

const uint8_t* pdfGetBuffer(IPDF* pdf, uint32_t* size)
{
    // Cleared ahead of the guarded call, so a failure leaves 0 behind. A null pointer is skipped
    // here and turned into an error inside.
    if (size) *size = 0;
    return Value(pdf, "GetBuffer", [&](const CPDFOutput& output) {
        if (!size) throw CDrvException(Error::PointerIsNull);
        const auto buffer = output.Buffer();
        // A larger size would be cut off by the cast: 4294967296 bytes would be reported as 0.
        if (buffer.size() > std::numeric_limits<uint32_t>::max()) throw CDrvException(Error::NotSupported);
        *size = static_cast<uint32_t>(buffer.size());
        return buffer.data();
    });
}

int32_t pdfAddFileCommentA(IPDF* pdf, const char* comment)
{
    return Succeeded(pdf, "AddFileComment", [&](CPDFOutput& output) { output.AddComment(View(comment)); });
}

int32_t pdfAddFileCommentW(IPDF* pdf, const char16_t* comment)
{
    // The wide comment is converted to Ansi first, as the narrow variant passes on its characters
    // directly.
    return Succeeded(pdf, "AddFileComment", [&](CPDFOutput& output) { output.AddComment(Text(pdf, comment).Ansi()); });
}

int32_t pdfSetUseSwapFile(IPDF* pdf, int32_t use, int32_t limitInKilobytes)
{
    return pdfSetUseSwapFileEx(pdf, use, limitInKilobytes, nullptr);
}

int32_t pdfSetUseSwapFileEx(IPDF* pdf, int32_t use, int32_t limitInKilobytes, const char* directory)
{
    return Succeeded(pdf, "SetUseSwapFile", [&](CPDFSwapFile& swapFile) {
        // A negative limit becomes 0. The product is formed in 64 bits, since 4194304 kilobytes
        // already make 4294967296 bytes, one more than 32 bits can hold.
        swapFile.Set(use != 0, uint64_t{1024} * static_cast<uint64_t>(std::max(limitInKilobytes, 0)), Path(directory));
    });
}

// Signing with a certificate isn't part of the library. The document stays open, to be signed by someone else.
int32_t pdfCloseAndSignFile(IPDF* pdf, const char*, const char*, const char*, const char*)
{
    // The arguments are unnamed because none is used: the callable does nothing but throw.
    return Succeeded(pdf, "CloseAndSignFile", [](CPDFCore&) {
        throw CDrvException(InClass(DOCDRV::ErrorClass::State, Error::SignatureHandlerDisabled));
    });
}

int32_t pdfCloseAndSignFileEx(IPDF* pdf, const char*, const char*, const char*, const char*, const char*, const char*,
                              int32_t, int32_t)
{
    // Drops its own arguments too, and so fails under the name CloseAndSignFile.
    return pdfCloseAndSignFile(pdf, nullptr, nullptr, nullptr, nullptr);
}
