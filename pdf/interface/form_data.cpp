/*
 * Loads form data in the FDF format into a document, either from a path or from memory. Both ways
 * end in the same LoadFDFData() with a source and the credentials made from the password, and both
 * report failures under one method name. The last parameter of the exported calls is unnamed and
 * has no effect.
 */
#include "pdf/import/fdf.h"
#include "pdf/import/import.h"
#include "pdf/interface/arguments.h"
#include "pdf/interface/guard.h"
#include "pdf/interface/passwords.h"

using namespace Corvane;

namespace {

template <class Char>
int32_t LoadFromFile(IPDF* pdf, const Char* path, const char* password)
{
    return Succeeded(pdf, "LoadFDFData", [&](CPDFCore& core) {
        LoadFDFData(core, core.In<CPDFImport>().SourceAt(Path(path)), Credentials(pdf, PDF_PASSWORD_OPEN, password));
    });
}

} // namespace

int32_t pdfLoadFDFDataA(IPDF* pdf, const char* path, const char* password, int32_t)
{
    return LoadFromFile(pdf, path, password);
}

int32_t pdfLoadFDFDataW(IPDF* pdf, const char16_t* path, const char* password, int32_t)
{
    return LoadFromFile(pdf, path, password);
}

int32_t pdfLoadFDFDataEx(IPDF* pdf, const void* buffer, uint32_t bufferSize, const char* password, int32_t)
{
    return Succeeded(pdf, "LoadFDFData", [&](CPDFCore& core) {
        // Without this test an empty buffer would go on as a source of no bytes.
        if (!buffer || bufferSize == 0) throw CDrvException(Error::StringIsNull);
        const auto* const bytes = static_cast<const uint8_t*>(buffer);
        LoadFDFData(core, std::make_shared<DOCDRV::CSourceFile>(DOCDRV::Bytes(bytes, bytes + bufferSize)),
                    Credentials(pdf, PDF_PASSWORD_OPEN, password));
    });
}
