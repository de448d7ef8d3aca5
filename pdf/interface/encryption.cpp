#include "core/base/restore.h"
#include "core/parser/pdf_file.h"
#include "pdf/import/import.h"
#include "pdf/interface/arguments.h"
#include "pdf/interface/guard.h"
#include "pdf/interface/passwords.h"
#include "pdf/writer/output.h"

#include <optional>

using namespace Corvane;
using namespace DOCDRV;

namespace {

struct TProtection {
    TPassword Open, Owner;
    int32_t KeyLength, Restrictions;
};

TProtection Protection(IPDF* pdf, const char* open, const char* owner, int32_t keyLength, int32_t restrictions)
{
    if (keyLength < PDF_CIPHER_RC4_40 || keyLength > PDF_CIPHER_AES_256)
        throw CDrvException(Error::EnumConstantNotDefined);
    return {Password(pdf, open), Password(pdf, owner), keyLength, restrictions};
}

void DropOpenDocument(CPDFCore& core)
{
    if (core.IsShared()) throw CDrvException(Error::NotSupported);
    if (!core.In<CPDFOutput>().IsOpen()) return;
    core.SetError(Error::OpenDocumentInMemory);
    core.FreePDF();
    core.ClearLastError();
}

// The file may be the user's only copy. It's replaced only by one that is complete and has all that it had.
int32_t Rewrite(CPDFCore& core, const std::string& path, const TCredentials& credentials,
                const std::optional<TProtection>& protection)
{
    core.Settings.ImportFlags |= PDF_IMPORT_AS_PAGE;
    auto& import = core.In<CPDFImport>();
    auto& output = core.In<CPDFOutput>();
    const int32_t handle = import.Open(import.SourceAt(path), credentials);
    try {
        output.Create({});
        if (import.ImportFile(1, {}) == 0) throw CDrvException(Error::ErrorReadingPageTree);
        if (const int32_t loss = import.File().Log().FirstLoss()) throw CDrvException(loss);
        output.MoveTo(path);
        if (protection)
            output.Encrypt(protection->Open, protection->Owner, protection->KeyLength, protection->Restrictions);
        output.Close();
    } catch (...) {
        core.EmptyLater();
        import.Close(handle);
        throw;
    }
    import.Close(handle);
    return 0;
}

template <class Char>
int32_t DecryptPDF(IPDF* pdf, const Char* path, int32_t passwordType, const char* password)
{
    return Value(pdf, "DecryptPDF", [&](CPDFCore& core) {
        DropOpenDocument(core);
        return Rewrite(core, Path(path), Credentials(pdf, passwordType, password), std::nullopt);
    });
}

template <class Char>
int32_t EncryptPDF(IPDF* pdf, const Char* path, const char* open, const char* owner, int32_t keyLength,
                   int32_t restrictions)
{
    return Value(pdf, "EncryptPDF", [&](CPDFCore& core) {
        if (core.In<CPDFOutput>().IsOpen()) throw CDrvException(Error::OpenDocumentInMemory);
        const TProtection protection = Protection(pdf, open, owner, keyLength, restrictions);
        DropOpenDocument(core);
        return Rewrite(core, Path(path), Credentials(pdf, PDF_PASSWORD_OWNER, nullptr), protection);
    });
}

template <class Char>
int32_t ReEncryptPDF(IPDF* pdf, const Char* path, int32_t passwordType, const char* password, const char* open,
                     const char* owner, int32_t keyLength, int32_t restrictions)
{
    return Value(pdf, "ReEncryptPDF", [&](CPDFCore& core) {
        const Restore flags(core.Settings.ImportFlags);
        DropOpenDocument(core);
        const TProtection protection = Protection(pdf, open, owner, keyLength, restrictions);
        return Rewrite(core, Path(path), Credentials(pdf, passwordType, password), protection);
    });
}

} // namespace

int32_t pdfDecryptPDFA(IPDF* pdf, const char* path, int32_t passwordType, const char* password)
{
    return DecryptPDF(pdf, path, passwordType, password);
}

int32_t pdfDecryptPDFW(IPDF* pdf, const char16_t* path, int32_t passwordType, const char* password)
{
    return DecryptPDF(pdf, path, passwordType, password);
}

int32_t pdfEncryptPDFA(IPDF* pdf, const char* path, const char* openPassword, const char* ownerPassword,
                       int32_t keyLength, int32_t restrictions)
{
    return EncryptPDF(pdf, path, openPassword, ownerPassword, keyLength, restrictions);
}

int32_t pdfEncryptPDFW(IPDF* pdf, const char16_t* path, const char* openPassword, const char* ownerPassword,
                       int32_t keyLength, int32_t restrictions)
{
    return EncryptPDF(pdf, path, openPassword, ownerPassword, keyLength, restrictions);
}

int32_t pdfReEncryptPDFA(IPDF* pdf, const char* path, int32_t passwordType, const char* password,
                         const char* newOpenPassword, const char* newOwnerPassword, int32_t keyLength,
                         int32_t restrictions)
{
    return ReEncryptPDF(pdf, path, passwordType, password, newOpenPassword, newOwnerPassword, keyLength, restrictions);
}

int32_t pdfReEncryptPDFW(IPDF* pdf, const char16_t* path, int32_t passwordType, const char* password,
                         const char* newOpenPassword, const char* newOwnerPassword, int32_t keyLength,
                         int32_t restrictions)
{
    return ReEncryptPDF(pdf, path, passwordType, password, newOpenPassword, newOwnerPassword, keyLength, restrictions);
}
