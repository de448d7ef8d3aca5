// Renders pages into RGB beside MuPDF, opening included: two manuals of Debian, and the first pages of all files in
// the folders that are given.

#include "bench/ratio.h"

#include <algorithm>
#include <corvane.h>
#include <filesystem>
#include <mupdf/fitz.h>
#include <string>
#include <vector>

namespace {

struct TJob {
    std::vector<std::string> Files;
    int Pages; // of each, at most
    float Resolution;
};

// Pages that would take more pixels are left out.
constexpr int64_t kLargestPage = 30'000'000;

// Both paint into this, so that neither pays for fresh memory.
uint8_t* Bitmap(int width, int height)
{
    static std::vector<uint8_t> pixels(3 * kLargestPage);
    return width > 0 && height > 0 && int64_t{width} * height <= kLargestPage ? pixels.data() : nullptr;
}

void RenderOwnPage(IPDF* pdf, int number, float scale)
{
    pdfEditPage(pdf, number);
    pdfImportPageEx(pdf, number, 1, 1);
    pdfEndPage(pdf);
    IPage* const page = pdfGetPageObject(pdf, number);
    int32_t width = 0, height = 0;
    rasCalcPagePixelSize(page, PDF_FIT_SCALE, scale, 0, 0, 0, &width, &height);
    IRasterizer* rasterizer =
        rasCreateRasterizer(pdf, nullptr, Bitmap(width, height), width, height, 3 * width, PDF_PIXEL_RGB);
    TRasterParams params{.StructSize = sizeof params,
                         .FitMode = PDF_FIT_SCALE,
                         .FillBackground = 1,
                         .Matrix = {scale, 0, 0, scale, 0, 0}};
    pdfRenderPage(pdf, page, rasterizer, &params);
    rasDeleteRasterizer(&rasterizer);
}

void RenderOwn(const TJob& job)
{
    IPDF* const pdf = pdfNewPDF();
    pdfSetCMapDirA(pdf, "/usr/share/poppler/cMap", PDF_CMAP_DIR_RECURSIVE | PDF_CMAP_DIR_LATER);
    for (const std::string& file : job.Files) {
        pdfCreateNewPDFA(pdf, nullptr);
        pdfSetImportFlags(pdf, PDF_IMPORT_AS_PAGE);
        const int count = pdfOpenImportFileA(pdf, file.c_str(), 0, "") < 0 ? 0 : pdfGetInPageCount(pdf);
        for (int number = 1; number <= std::min(count, job.Pages); ++number)
            RenderOwnPage(pdf, number, job.Resolution / 72);
        pdfFreePDF(pdf);
    }
    pdfDeletePDF(pdf);
}

void RenderPeerPage(fz_context* context, fz_document* document, int index, fz_matrix matrix)
{
    fz_page* const page = fz_load_page(context, document, index);
    const fz_irect box = fz_round_rect(fz_transform_rect(fz_bound_page(context, page), matrix));
    if (uint8_t* const pixels = Bitmap(box.x1 - box.x0, box.y1 - box.y0)) {
        fz_pixmap* const pixmap =
            fz_new_pixmap_with_bbox_and_data(context, fz_device_rgb(context), box, nullptr, 0, pixels);
        fz_clear_pixmap_with_value(context, pixmap, 255);
        fz_device* const device = fz_new_draw_device(context, fz_identity, pixmap);
        fz_run_page(context, page, device, matrix, nullptr);
        fz_close_device(context, device);
        fz_drop_device(context, device);
        fz_drop_pixmap(context, pixmap);
    }
    fz_drop_page(context, page);
}

void RenderPeerFile(fz_context* context, const char* path, const TJob& job)
{
    fz_try(context)
    {
        fz_document* const document = fz_open_document(context, path);
        for (int index = 0; index < std::min(fz_count_pages(context, document), job.Pages); ++index)
            RenderPeerPage(context, document, index, fz_scale(job.Resolution / 72, job.Resolution / 72));
        fz_drop_document(context, document);
    }
    fz_catch(context)
    {}
}

void RenderPeer(const TJob& job)
{
    fz_context* const context = fz_new_context(nullptr, nullptr, FZ_STORE_DEFAULT);
    fz_set_warning_callback(context, nullptr, nullptr);
    fz_set_error_callback(context, nullptr, nullptr);
    fz_disable_icc(context); // as the library, unless it's asked
    fz_register_document_handlers(context);
    for (const std::string& file : job.Files) RenderPeerFile(context, file.c_str(), job);
    fz_drop_context(context);
}

void Compare(const std::string& name, const TJob& job)
{
    PrintRatios(name, [&] { RenderOwn(job); }, {{"MuPDF", [&] { RenderPeer(job); }}});
}

} // namespace

int main(int argc, char** argv)
{
    Compare("300 pages of text at 150 dpi", {{"/usr/share/R/doc/manual/fullrefman.pdf"}, 300, 150});
    Compare("100 Japanese pages at 300 dpi", {{"/usr/share/debian-reference/debian-reference.ja.pdf"}, 100, 300});
    for (int i = 1; i < argc; ++i) {
        TJob job{{}, 2, 150};
        for (const auto& entry : std::filesystem::directory_iterator(argv[i])) {
            if (entry.path().extension() == ".pdf") job.Files.push_back(entry.path());
        }
        Compare(std::to_string(job.Files.size()) + " files at 150 dpi", job);
    }
}
