// A PDF file: opened, imported, rendered, read, changed and written. Its size picks among the ways to do that.

#include "fuzz/host.h"
#include "fuzz/syntax_mutator.h"

#include <algorithm>

using namespace Fuzz;

namespace {

// Caps the work on files that claim many pages.
constexpr int32_t kPagesUsed = 2;
constexpr int32_t kObjectsUsed = 32; // of each kind

// Only then are the profiles of a file used.
void ManageColors(IPDF* pdf)
{
    const TColorProfiles builtIn{};
    pdfInitColorManagement(pdf, &builtIn, PDF_COLOR_SPACE_RGB, 0);
}

// The last page of the open file is placed as a template and its first page imported onto the same
// new page, which has to be open from pdfAppend to pdfEndPage. Run calls this before the whole
// file is imported from page 1 on.
void ImportOntoOnePage(IPDF* pdf)
{
    pdfAppend(pdf);
    pdfPlaceTemplate(pdf, pdfImportPage(pdf, pdfGetInPageCount(pdf)), 0, 0, 100, 0);
    pdfImportPageEx(pdf, 1, 0.5, 2);
    pdfEndPage(pdf);
    pdfImportCatalogObjects(pdf);
}

template <class Record>
void ReadRecords(IPDF* pdf, int32_t (*count)(IPDF*), int32_t (*get)(IPDF*, int32_t, Record*))
{
    // Of 100 objects this reads 31 down to 0. A count of 0 or less starts below 0 and reads
    // nothing.
    for (int32_t i = std::min(count(pdf), kObjectsUsed) - 1; i >= 0; --i) {
        Record record{};
        // Not every record has this field; the test is made at compile time, so one template
        // serves both sorts.
        if constexpr (requires { record.StructSize; }) record.StructSize = sizeof record;
        get(pdf, i, &record);
    }
}

void ReadObjects(IPDF* pdf)
{
    ReadRecords(pdf, pdfGetAnnotCount, pdfGetAnnotEx);
    ReadRecords(pdf, pdfGetBookmarkCount, pdfGetBookmark);
    ReadRecords(pdf, pdfGetColorSpaceCount, pdfGetColorSpaceObj);
    ReadRecords(pdf, pdfGetFieldCount, pdfGetFieldEx);
    ReadRecords(pdf, pdfGetNamedDestCount, pdfGetNamedDest);
    ReadRecords(pdf, pdfGetOutputIntentCount, pdfGetOutputIntent);
    ReadRecords(pdf, pdfGetPageLabelCount, pdfGetPageLabel);
    // The file is asked for with its data, whose stated size is then checked by touching the last
    // byte.
    if (TEmbFileInfo file{}; pdfGetEmbeddedFile(pdf, 0, &file, 1)) Touch(file.Buffer, file.BufSize);
}

void ReadImages(IPDF* pdf)
{
    constexpr int32_t kFlags[] = {0, PDF_IMAGE_KEEP_ENCODED, PDF_IMAGE_TO_RGB, PDF_PARSE_DECOMPRESS_ALL_IMAGES};
    for (int32_t i = std::min(pdfGetImageObjCount(pdf), kObjectsUsed) - 1; i >= 0; --i) {
        // One image is fetched in four ways, and a failure of one doesn't keep the others from
        // being tried. It is freed after the last.
        for (const int32_t flags : kFlags) {
            TImageObjRecord image;
            if (!pdfGetImageObj(pdf, i, flags, &image)) continue;
            Touch(image.Buffer, image.BufSize);
            // A pair for each component: three components make 6 bytes.
            if (image.ColorKeyPairs) Touch(image.ColorKeyPairs, 2 * static_cast<size_t>(image.NumComponents));
        }
        pdfFreeImageObj(pdf, i);
    }
}

// Their appearances are made anew, from what the file says about them.
void FillFields(IPDF* pdf)
{
    // The type of a field isn't looked at, so calls that don't suit it are made too.
    for (int32_t field = std::min(pdfGetFieldCount(pdf), kObjectsUsed) - 1; field >= 0; --field) {
        pdfSetTextFieldValueExA(pdf, field, "A new value");
        pdfSetCheckBoxState(pdf, field, 1);
        pdfSetFieldBorderWidth(pdf, field, 2);
    }
}

} // namespace

// Flags and color management are set before the file is opened, and the import comes before
// everything that reads the document. Writing comes last, as it closes the document.
void Fuzz::Run(TInput input)
{
    // With 34 bytes the import flag is set, one page is made by ImportOntoOnePage, the file is
    // imported at full scale and then closed, and form data is loaded.
    const size_t size = input.size();
    const TInstance instance = NewDocument();
    IPDF* const pdf = instance.get();
    if (size % 7 != 0) pdfSetImportFlags(pdf, PDF_IMPORT_AS_PAGE);
    if (size % 13 == 0) ManageColors(pdf);
    if (!Open(pdf, input)) return;
    if (size % 17 == 0) ImportOntoOnePage(pdf);
    pdfImportPDFFile(pdf, 1, size % 3 == 0 ? 0.5 : 1, 1);
    // What was imported must do without its file.
    if (size % 2 == 0) pdfCloseImportFile(pdf);

    ReadObjects(pdf);
    // By the remainder of 5, size 0 fills fields, 1 reads images and fills fields, 2 does neither,
    // and 3 and 4 load the input itself as form data.
    if (size % 5 == 1) ReadImages(pdf);
    if (size % 5 < 2) FillFields(pdf);
    if (size % 5 > 2) pdfLoadFDFDataEx(pdf, input.data(), static_cast<uint32_t>(size), "", 0);
    for (int32_t page = 1; page <= std::min(pdfGetPageCount(pdf), kPagesUsed); ++page) {
        RenderPage(pdf, page, size);
        // A third of the size lets the way of reading vary apart from the format of rendering.
        ReadPage(pdf, page, size / 3);
    }
    ChangeAndWrite(pdf, size / 11);
}

size_t LLVMFuzzerCustomMutator(uint8_t* data, size_t size, size_t capacity, unsigned seed)
{
    return MutateSyntax({data, capacity}, size, seed);
}
