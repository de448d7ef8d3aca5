/*
 * Opens PDF files as sources, takes pages, bookmarks and other parts from them into the document,
 * and answers questions about them. Opening makes a source known to CPDFImport; a handle can later
 * make it current again or close it. The functions that take no handle work on the current file,
 * so one must be opened first. The questions go through import.File() and from there to the
 * catalog, the page list or the security settings.
 */
#include "pdf/import/import.h"

#include "core/parser/pdf_file.h"
#include "core/parser/walk_tree.h"
#include "pdf/import/properties.h"
#include "pdf/interface/arguments.h"
#include "pdf/interface/guard.h"
#include "pdf/interface/passwords.h"

using namespace Corvane;
using namespace DOCDRV;

namespace {

// Char covers the path alone, since the password is 8-bit in both variants. Path, SourceAt and
// Credentials all run inside the guard, so their errors are raised there.
template <class Char>
int32_t OpenImportFile(IPDF* pdf, const Char* path, int32_t passwordType, const char* password)
{
    return Value(pdf, "OpenImportFile", [&](CPDFImport& import) {
        return import.Open(import.SourceAt(Path(path)), Credentials(pdf, passwordType, password));
    });
}

// Shared by the questions about boxes, rotation and metadata, so that all three number pages
// alike: PageIndex turns the caller's number into a position in the page list.
TFilePage PageOf(const CPDFImport& import, int32_t number)
{
    return import.File().Pages().Page(import.PageIndex(number));
}

// Callers look up entries in the result without testing it first, so they count on a missing form
// to answer like an empty one.
CFileValue FormOf(const CPDFImport& import)
{
    return import.File().Catalog()["/AcroForm"];
}

// A field may leave its type to its parent.
bool IsSignedField(const CFileValue& field)
{
    // The field's own type wins, and the parent is asked when there is none.
    const CFileValue type = field["/FT"] ? field["/FT"] : field["/Parent"]["/FT"];
    // A signature field without a value dictionary is still waiting to be signed and doesn't
    // count.
    return type.Is("/Sig") && field["/V"].IsDictionary();
}

} // namespace

int32_t pdfOpenImportFileA(IPDF* pdf, const char* path, int32_t passwordType, const char* password)
{
    return OpenImportFile(pdf, path, passwordType, password);
}

int32_t pdfOpenImportFileW(IPDF* pdf, const char16_t* path, int32_t passwordType, const char* password)
{
    return OpenImportFile(pdf, path, passwordType, password);
}

int32_t pdfOpenImportBuffer(IPDF* pdf, const void* buffer, uint32_t bufferSize, int32_t passwordType,
                            const char* password)
{
    return Value(pdf, "OpenImportBuffer", [&](CPDFImport& import) {
        // Raises BufferIsNull, not the PointerIsNull that other null arguments in this interface
        // get.
        if (!buffer) throw CDrvException(Error::BufferIsNull);
        const auto* const bytes = static_cast<const uint8_t*>(buffer);
        // Wraps the memory as a source file, so that opening goes on as it does for a path.
        return import.Open(std::make_shared<CSourceFile>(Bytes(bytes, bytes + bufferSize)),
                           Credentials(pdf, passwordType, password));
    });
}

int32_t pdfReOpenImportFile(IPDF* pdf, int32_t handle)
{
    return Succeeded(pdf, "ReOpenImportFile", [&](CPDFImport& import) { import.MakeCurrent(handle); });
}

int32_t pdfCloseImportFile(IPDF* pdf)
{
    // Closing the current file is closing by handle, with the handle looked up first.
    return Succeeded(pdf, "CloseImportFile", [](CPDFImport& import) { import.Close(import.CurrentHandle()); });
}

int32_t pdfCloseImportFileEx(IPDF* pdf, int32_t handle)
{
    return Succeeded(pdf, "CloseImportFileEx", [&](CPDFImport& import) { import.Close(handle); });
}

int32_t pdfImportPage(IPDF* pdf, int32_t pageNumber)
{
    return Value(pdf, "ImportPage", [&](CPDFImport& import) { return import.ImportPage(pageNumber); });
}

int32_t pdfImportPageEx(IPDF* pdf, int32_t pageNumber, double scaleX, double scaleY)
{
    // Unlike pdfImportPage, this goes to the page that is open and takes a scale for each axis.
    return Value(pdf, "ImportPageEx", [&](CPDFImport& import) {
        return import.ImportOntoOpenPage(pageNumber, {scaleX, scaleY});
    });
}

int32_t pdfImportPDFFile(IPDF* pdf, int32_t destPage, double scaleX, double scaleY)
{
    return Value(pdf, "ImportPDFFile", [&](CPDFImport& import) {
        return import.ImportFile(destPage, {scaleX, scaleY});
    });
}

int32_t pdfImportBookmarks(IPDF* pdf)
{
    return Value(pdf, "ImportBookmarks", [](CPDFImport& import) { return import.ImportBookmarks(); });
}

int32_t pdfImportCatalogObjects(IPDF* pdf)
{
    return Succeeded(pdf, "ImportCatalogObjects", [](CPDFImport& import) { import.ImportCatalogObjects(); });
}

int32_t pdfImportDocInfo(IPDF* pdf)
{
    return Succeeded(pdf, "ImportDocInfo", [](CPDFImport& import) { import.ImportDocInfo(); });
}

int32_t pdfGetInPageCount(IPDF* pdf)
{
    return Value(pdf, "GetInPageCount",
                 [](const CPDFImport& import) { return static_cast<int32_t>(import.File().Pages().Count()); });
}

int32_t pdfGetInBBox(IPDF* pdf, int32_t pageNumber, int32_t boxType, TRect* box)
{
    return Succeeded(pdf, "GetInBBox", [&](const CPDFImport& import) {
        // The page and the box type are evaluated before the pointer check, so an error in either
        // of them comes first even if box is null.
        const auto found = ReadPageBox(PageOf(import, pageNumber), boxType);
        if (!box) throw CDrvException(Error::PointerIsNull);
        // A page may lack a box of the wanted type. The caller's rectangle then keeps its old
        // content.
        if (!found) throw CDrvException(Error::BoundingBoxDoesNotExist);
        *box = {found->Left, found->Bottom, found->Right, found->Top};
    });
}

int32_t pdfGetInOrientation(IPDF* pdf, int32_t pageNumber)
{
    return Value(pdf, "GetInOrientation",
                 [&](const CPDFImport& import) { return ReadPageRotation(PageOf(import, pageNumber)); });
}

int32_t pdfGetInMetadata(IPDF* pdf, int32_t objectType, int32_t pageNumber, const uint8_t** buffer,
                         uint32_t* bufferSize)
{
    return Succeeded(pdf, "GetInMetadata", [&](const CPDFImport& import) {
        // Once both pointers are known to be valid, the results are cleared, so that any later
        // failure leaves null and 0.
        if (!buffer || !bufferSize) throw CDrvException(Error::PointerIsNull);
        *buffer = nullptr;
        *bufferSize = 0;
        // The catalog is the owner for document metadata. The page number is looked at for page
        // metadata alone, so any value will do otherwise.
        CFileValue owner = import.File().Catalog();
        if (objectType == PDF_METADATA_PAGE)
            owner = PageOf(import, pageNumber).Dictionary;
        else if (objectType != PDF_METADATA_DOCUMENT)
            throw CDrvException(Error::EnumConstantNotDefined);
        // The decoded bytes are stored with the import because the caller receives a pointer into
        // them. The next call overwrites them, so the caller must use or copy the packet before
        // that.
        const Bytes& packet = import.Answers().Metadata = owner["/Metadata"].Stream().Decoded();
        // Without this test an empty packet could give a pointer that isn't null, as data() of an
        // empty container may be anything.
        if (!packet.empty()) *buffer = packet.data();
        *bufferSize = static_cast<uint32_t>(packet.size());
    });
}

int32_t pdfGetInNamedDest(IPDF* pdf, int32_t, TNamedDestRecord*)
{
    // File() is called before the throw, so an error it raises takes precedence over the invalid
    // handle.
    return Succeeded(pdf, "GetInNamedDest", [](const CPDFImport& import) {
        import.File();
        throw CDrvException(Error::InvalidHandle); // their count is always 0
    });
}

int32_t pdfGetInPDFVersion(IPDF* pdf)
{
    return Value(pdf, "GetInPDFVersion", [](const CPDFImport& import) { return ReadVersion(import.File()); });
}

int32_t pdfGetInEncryptionFlags(IPDF* pdf)
{
    return Value(pdf, "GetInEncryptionFlags",
                 [](const CPDFImport& import) { return import.File().Security().Permissions(); });
}

int32_t pdfGetInFieldCount(IPDF* pdf)
{
    // Counts the entries of /Fields itself and not their kids: one entry with three kids counts as
    // 1.
    return Value(pdf, "GetInFieldCount",
                 [](const CPDFImport& import) { return static_cast<int32_t>(FormOf(import)["/Fields"].Size()); });
}

int32_t pdfGetInIsEncrypted(IPDF* pdf)
{
    return Value(pdf, "GetInIsEncrypted", [](const CPDFImport& import) { return import.File().Security().IsActive(); });
}

int32_t pdfGetInIsSigned(IPDF* pdf)
{
    return Value(pdf, "GetInIsSigned", [](const CPDFImport& import) {
        bool isSigned = false;
        // Signature fields can sit at any depth, so the tree is walked through /Kids. One signed
        // field is enough, and |= keeps the answer true whatever follows.
        WalkTree(FormOf(import)["/Fields"], "/Kids",
                 [&](const CFileValue& field) { isSigned |= IsSignedField(field); });
        return isSigned;
    });
}

int32_t pdfGetInIsCollection(IPDF* pdf)
{
    return Value(pdf, "GetInIsCollection",
                 [](const CPDFImport& import) { return import.File().Catalog()["/Collection"].IsDictionary(); });
}

int32_t pdfGetInIsTrapped(IPDF* pdf)
{
    // Only an answer equal to true counts; anything else that ReadTrapped returns gives 0.
    return Value(pdf, "GetInIsTrapped", [](const CPDFImport& import) { return ReadTrapped(import.File()) == true; });
}

int32_t pdfGetInIsXFAForm(IPDF* pdf)
{
    return Value(pdf, "GetInIsXFAForm", [](const CPDFImport& import) {
        const CFileValue xfa = FormOf(import)["/XFA"];
        // XFA data may be one stream or an array of parts, so both forms are tested; an empty
        // array counts as no XFA.
        return xfa.IsStream() || xfa.Size() != 0;
    });
}

int32_t pdfGetInRepairMode(IPDF* pdf)
{
    return Value(pdf, "GetInRepairMode", [](const CPDFImport& import) {
        import.File().Pages(); // a damaged tree shows only when it's walked
        return import.File().IsRepaired();
    });
}
