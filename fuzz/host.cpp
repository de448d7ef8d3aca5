/*
 * Drives the C interface as a host would, with the variant in the place of the host's choices, so
 * the same number leads to the same calls. An instance comes from NewDocument and gets its file
 * through Open; pages are then rendered and read by number. ChangeAndWrite belongs at the end,
 * since it closes the document and opens the result in a second instance.
 */
#include "fuzz/host.h"

#include <vector>

namespace Fuzz {

namespace {

// The buffer has exactly the length that the record states, so a translation that writes more
// leaves its memory block, which a sanitizer can see.
int32_t TakeText(void*, const TContentTextRecord* text)
{
    std::vector<char16_t> characters(text->Length);
    fntTranslateString(text, characters.data(), text->Length);
    return 0;
}

int32_t TakeImage(void*, TImageObjRecord* image)
{
    Touch(image->Buffer, image->BufSize);
    return 0;
}

void ReplaceText(IPDF* pdf)
{
    TPageTextRecord record;
    if (!pdfInitStack(pdf, &record)) return;
    for (int i = 0; pdfGetPageText(pdf, &record); ++i) {
        // The first eight texts are replaced, in turn by nothing and by a new string. The loop
        // still walks through the rest, and the changes are flushed once after it.
        if (i < 8) pdfReplacePageTextA(pdf, i % 2 ? "New text" : nullptr, &record);
    }
    pdfFlushPageContent(pdf, &record);
}

// Variant 7 has no case, so the document is also written unchanged.
void Change(IPDF* pdf, size_t variant)
{
    switch (variant % 8) {
    case 0: pdfOptimize(pdf, 0, nullptr); break;
    case 1: pdfConvertColors(pdf, PDF_COLOR_SPACE_GRAY); break;
    case 2: pdfConvertColors(pdf, PDF_COLOR_SPACE_CMYK); break;
    case 3: pdfCheckAndRepairFonts(pdf); break;
    case 4: pdfCheckConformance(pdf, PDF_VERSION_A1B, 0, nullptr, nullptr, nullptr); break;
    case 5:
        pdfFlattenForm(pdf);
        pdfFlattenAnnots(pdf, 0);
        break;
    case 6: pdfDeletePage(pdf, 1); break;
    }
}

} // namespace

TInstance NewDocument()
{
    TInstance pdf(pdfNewPDF(), pdfDeletePDF);
    pdfSetUseSystemFonts(pdf.get(), 0);
    pdfSetCompressionLevel(pdf.get(), PDF_COMPRESSION_FASTEST);
    // Without a file name the result stays in memory, where ChangeAndWrite fetches it with
    // pdfGetBuffer.
    pdfCreateNewPDFA(pdf.get(), nullptr);
    return pdf;
}

bool Open(IPDF* pdf, TInput file)
{
    return pdfOpenImportBuffer(pdf, file.data(), static_cast<uint32_t>(file.size()), PDF_PASSWORD_OPEN, "") >= 0;
}

void RenderPage(IPDF* pdf, int32_t page, size_t variant)
{
    struct TFormat {
        int32_t Format;
        int32_t Bits;
    };
    // Four formats and the zoom's cycle of three share no factor, so twelve variants in a row give
    // each pair once; variant 6 is RGB at zoom 4.
    constexpr TFormat kFormats[] = {
        {PDF_PIXEL_BILEVEL, 1}, {PDF_PIXEL_GRAY, 8}, {PDF_PIXEL_RGB, 24}, {PDF_PIXEL_BGRA, 32}};
    constexpr int32_t kSide = 96;
    const auto [format, bits] = kFormats[variant % std::size(kFormats)];
    // The side is a multiple of 8, so even one bit per pixel fills whole bytes: 12 a row, against
    // 384 for BGRA.
    const int32_t rowSize = kSide * bits / 8;
    std::vector<uint8_t> pixels(static_cast<size_t>(kSide * rowSize));

    IRasterizer* rasterizer = rasCreateRasterizer(pdf, nullptr, pixels.data(), kSide, kSide, rowSize, format);
    const double zoom = variant % 3 == 0 ? 4 : 1;
    TRasterParams params{
        .StructSize = sizeof params, .FitMode = PDF_FIT_FRAME, .FillBackground = 1, .Matrix = {zoom, 0, 0, zoom, 0, 0}};
    pdfRenderPage(pdf, pdfGetPageObject(pdf, page), rasterizer, &params);
    // The rasterizer draws into the pixels and so has to go before they do.
    rasDeleteRasterizer(&rasterizer);
}

void ReadPage(IPDF* pdf, int32_t page, size_t variant)
{
    constexpr TContentCallbacks kCallbacks{sizeof kCallbacks, TakeText, TakeImage};
    constexpr int32_t kConversions[] = {0, PDF_IMAGE_TO_BILEVEL, PDF_IMAGE_TO_GRAY, PDF_IMAGE_TO_RGB,
                                        PDF_IMAGE_TO_CMYK};
    TRect box;
    // The page stays open for the chosen way of reading and is closed again after it, whichever
    // that was.
    pdfEditPage(pdf, page);
    switch (variant % 4) {
    case 0: ReplaceText(pdf); break;
    case 1: pdfComputeBBox(pdf, page, &box); break;
    case 2: pdfIsColorPage(pdf, page); break;
    case 3:
        // This case gets variants 3, 7, 11, 15 and 19, whose remainders by 5 are 3, 2, 1, 0 and 4,
        // so each conversion has its turn.
        pdfParseContent(pdf, nullptr, &kCallbacks,
                        PDF_PARSE_DECOMPRESS_ALL_IMAGES | kConversions[variant % std::size(kConversions)]);
        break;
    }
    pdfEndPage(pdf);
}

void ChangeAndWrite(IPDF* pdf, size_t variant)
{
    Change(pdf, variant);
    // A document that can't be closed leaves no file to check, which counts as a refusal and not
    // as a finding.
    if (!pdfCloseFile(pdf)) return;
    uint32_t size = 0;
    const uint8_t* const file = pdfGetBuffer(pdf, &size);
    const TInstance reader = NewDocument();
    Require(Open(reader.get(), {file, size}) && !pdfGetInRepairMode(reader.get()),
            "a file that was written opens without repair");
}

void Touch(const void* block, size_t size)
{
    // The volatile access keeps the compiler from dropping a read whose value nobody uses. An
    // empty block isn't read, so its pointer may be null.
    if (size > 0) static_cast<void>(+static_cast<const volatile uint8_t*>(block)[size - 1]);
}

} // namespace Fuzz
