// Renders pages into RGB beside MuPDF, opening included: two manuals of Debian, and the first pages of all files in
// the folders that are given. For files that lack their fonts, MuPDF has its own and the library those of the host.

#include "bench/ratio.h"

#include <algorithm>
#include <corvane.h>
#include <filesystem>
#include <mupdf/fitz.h>
#include <string>
#include <vector>

namespace {

struct TJob {
    std::string File;
    int Pages; // at most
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

// Each of the two is set up once, as a viewer would, and answers how many pages it has rendered.

class COwn
{
public:
    COwn()
    {
        pdfAddFontSearchPathA(m_pdf, "/usr/share/fonts", 1);
        pdfSetCMapDirA(m_pdf, "/usr/share/poppler/cMap", PDF_CMAP_DIR_RECURSIVE);
    }
    ~COwn() { pdfDeletePDF(m_pdf); }

    int Render(const TJob& job)
    {
        pdfCreateNewPDFA(m_pdf, nullptr);
        pdfSetImportFlags(m_pdf, PDF_IMPORT_AS_PAGE);
        const int count = pdfOpenImportFileA(m_pdf, job.File.c_str(), 0, "") < 0 ? 0 : pdfGetInPageCount(m_pdf);
        int rendered = 0;
        for (int number = 1; number <= std::min(count, job.Pages); ++number)
            rendered += RenderPage(number, job.Resolution / 72);
        pdfFreePDF(m_pdf);
        return rendered;
    }

private:
    bool RenderPage(int number, float scale)
    {
        if (!pdfEditPage(m_pdf, number) || pdfImportPageEx(m_pdf, number, 1, 1) < 0 || !pdfEndPage(m_pdf)) return false;
        IPage* const page = pdfGetPageObject(m_pdf, number);
        int32_t width = 0, height = 0;
        rasCalcPagePixelSize(page, PDF_FIT_SCALE, scale, 0, 0, 0, &width, &height);
        IRasterizer* rasterizer =
            rasCreateRasterizer(m_pdf, nullptr, Bitmap(width, height), width, height, 3 * width, PDF_PIXEL_RGB);
        TRasterParams params{.StructSize = sizeof params,
                             .FitMode = PDF_FIT_SCALE,
                             .FillBackground = 1,
                             .Matrix = {scale, 0, 0, scale, 0, 0}};
        const bool isDone = pdfRenderPage(m_pdf, page, rasterizer, &params);
        rasDeleteRasterizer(&rasterizer);
        return isDone;
    }

    IPDF* const m_pdf = pdfNewPDF();
};

class CPeer
{
public:
    CPeer()
    {
        fz_set_warning_callback(m_context, nullptr, nullptr);
        fz_set_error_callback(m_context, nullptr, nullptr);
        fz_disable_icc(m_context); // as the library, unless it's asked
        fz_register_document_handlers(m_context);
    }
    ~CPeer() { fz_drop_context(m_context); }

    int Render(const TJob& job)
    {
        m_rendered = 0;
        fz_document* volatile document = nullptr;
        fz_try(m_context)
        {
            document = fz_open_document(m_context, job.File.c_str());
            for (int index = 0; index < std::min(fz_count_pages(m_context, document), job.Pages); ++index)
                RenderPage(document, index, fz_scale(job.Resolution / 72, job.Resolution / 72));
        }
        fz_catch(m_context)
        {}
        fz_drop_document(m_context, document);
        return m_rendered;
    }

private:
    void RenderPage(fz_document* document, int index, fz_matrix matrix)
    {
        fz_page* const page = fz_load_page(m_context, document, index);
        const fz_irect box = fz_round_rect(fz_transform_rect(fz_bound_page(m_context, page), matrix));
        if (uint8_t* const pixels = Bitmap(box.x1 - box.x0, box.y1 - box.y0)) {
            fz_pixmap* const pixmap =
                fz_new_pixmap_with_bbox_and_data(m_context, fz_device_rgb(m_context), box, nullptr, 0, pixels);
            fz_clear_pixmap_with_value(m_context, pixmap, 255);
            fz_device* const device = fz_new_draw_device(m_context, fz_identity, pixmap);
            fz_run_page(m_context, page, device, matrix, nullptr);
            fz_close_device(m_context, device);
            fz_drop_device(m_context, device);
            fz_drop_pixmap(m_context, pixmap);
            ++m_rendered;
        }
        fz_drop_page(m_context, page);
    }

    fz_context* const m_context = fz_new_context(nullptr, nullptr, FZ_STORE_DEFAULT);
    int m_rendered = 0;
};

void CompareManual(COwn& own, CPeer& peer, const std::string& name, const TJob& job)
{
    if (own.Render(job) != job.Pages || peer.Render(job) != job.Pages) {
        std::fprintf(stderr, "Can't render %s\n", job.File.c_str());
        std::exit(EXIT_FAILURE);
    }
    PrintRatios(name, [&] { own.Render(job); }, {{"MuPDF", [&] { peer.Render(job); }}});
}

// One file can decide the sum, so the ratios of the single files are told as well.
void CompareFolder(COwn& own, CPeer& peer, const char* folder)
{
    struct TResult {
        double Ratio, Own, Peer;
        std::string Name;
    };
    std::vector<TResult> results;
    double ownSum = 0, peerSum = 0;
    for (const auto& entry : std::filesystem::directory_iterator(folder)) {
        if (entry.path().extension() != ".pdf") continue;
        const TJob job{entry.path(), 2, 150};
        const int pages = own.Render(job);
        if (pages == 0 || peer.Render(job) != pages) continue;
        const double ownTime = TimeOf([&] { own.Render(job); }, 1), peerTime = TimeOf([&] { peer.Render(job); }, 1);
        results.push_back({ownTime / peerTime, ownTime, peerTime, entry.path().filename()});
        ownSum += ownTime;
        peerSum += peerTime;
    }
    if (results.empty()) return;

    const auto print = [](const std::string& name, double time, double ratio) {
        std::printf("%-48s %10.3f ms   %.2f x MuPDF\n", name.c_str(), time * 1000, ratio);
    };
    const TResult hardest = std::ranges::max(results, {}, &TResult::Peer);
    print(std::to_string(results.size()) + " files that both render, at 150 dpi", ownSum, ownSum / peerSum);
    if (results.size() > 1)
        print("  without MuPDF's slowest", ownSum - hardest.Own, (ownSum - hardest.Own) / (peerSum - hardest.Peer));
    std::ranges::sort(results, std::greater(), &TResult::Ratio);
    print("  the median", results[results.size() / 2].Own, results[results.size() / 2].Ratio);
    results.resize(std::min<size_t>(results.size(), 10));
    for (const TResult& worst : results) print("  " + worst.Name, worst.Own, worst.Ratio);
}

} // namespace

int main(int argc, char** argv)
{
    COwn own;
    CPeer peer;
    CompareManual(own, peer, "300 pages of text at 150 dpi", {"/usr/share/R/doc/manual/fullrefman.pdf", 300, 150});
    CompareManual(own, peer, "100 Japanese pages at 300 dpi",
                  {"/usr/share/debian-reference/debian-reference.ja.pdf", 100, 300});
    for (int i = 1; i < argc; ++i) CompareFolder(own, peer, argv[i]);
}
