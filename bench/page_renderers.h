/*
 * Gives the library and MuPDF the same Open and Render, so that one template can drive either.
 * Open has to succeed before Render, which counts pages from 1 and answers whether the page was
 * painted. Both paint into the one static buffer behind Bitmap, so a picture lasts only until the
 * next rendering, and two renderings mustn't run at the same time.
 */
#pragma once

#include <algorithm>
#include <corvane.h>
#include <cstdint>
#include <mupdf/fitz.h>
#include <string>
#include <vector>

// Render pages into RGB. Each is set up once, as a viewer would, and keeps a file open until the next.

// The part of the bitmap's plane that is painted, with the scale of the page on it.
struct TWindow {
    // Pixels for each point of the page: 150 / 72, about 2.08, gives 150 pixels per inch.
    float Scale;
    // In pixels of the scaled page, not in points.
    int X = 0, Y = 0;
    int Width = 0, Height = 0; // 0 for the whole page
};

// Pages that would take more pixels are left out.
constexpr int64_t kLargestPage = 30'000'000;

// All paint into this, so that none pays for fresh memory.
inline uint8_t* Bitmap(int width, int height)
{
    static std::vector<uint8_t> pixels(3 * kLargestPage);
    // The product is formed in 64 bits, since 50,000 x 50,000 would overflow an int. Empty and too
    // large sizes give null.
    return width > 0 && height > 0 && int64_t{width} * height <= kLargestPage ? pixels.data() : nullptr;
}

class COwn
{
public:
    COwn()
    {
        pdfAddFontSearchPathA(m_pdf, "/usr/share/fonts", 1);
        pdfSetCMapDirA(m_pdf, "/usr/share/poppler/cMap", PDF_CMAP_DIR_RECURSIVE);
    }
    ~COwn() { pdfDeletePDF(m_pdf); }

    // Answers the number of its pages, 0 when it can't be read.
    int Open(const std::string& file)
    {
        pdfFreePDF(m_pdf);
        pdfCreateNewPDFA(m_pdf, nullptr);
        pdfSetImportFlags(m_pdf, PDF_IMPORT_AS_PAGE);
        return pdfOpenImportFileA(m_pdf, file.c_str(), 0, "") < 0 ? 0 : pdfGetInPageCount(m_pdf);
    }
    // A page is imported when it is first rendered, while the document still has fewer pages than
    // its number. Later calls, such as for another window of it, only paint.
    bool Render(int number, TWindow window)
    {
        if (pdfGetPageCount(m_pdf) < number &&
            (!pdfEditPage(m_pdf, number) || pdfImportPageEx(m_pdf, number, 1, 1) < 0 || !pdfEndPage(m_pdf)))
            return false;
        IPage* const page = pdfGetPageObject(m_pdf, number);
        // Fills in the size of the whole page. The window is a copy, so the caller's still says 0.
        if (window.Width == 0)
            rasCalcPagePixelSize(page, PDF_FIT_SCALE, window.Scale, 0, 0, 0, &window.Width, &window.Height);
        IRasterizer* rasterizer = rasCreateRasterizer(m_pdf, nullptr, Bitmap(window.Width, window.Height), window.Width,
                                                      window.Height, 3 * window.Width, PDF_PIXEL_RGB);
        // The matrix scales first and then moves the window's corner to the bitmap's origin: with
        // a scale of 8 and X = 1428, the point 178.5 lands on 0.
        TRasterParams params{.StructSize = sizeof params,
                             .FitMode = PDF_FIT_SCALE,
                             .FillBackground = 1,
                             .Matrix = {window.Scale, 0, 0, window.Scale, -1.0 * window.X, -1.0 * window.Y}};
        const bool isDone = pdfRenderPage(m_pdf, page, rasterizer, &params);
        rasDeleteRasterizer(&rasterizer);
        return isDone;
    }

private:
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
    ~CPeer()
    {
        // The document goes before the context that it was opened with; dropping a null one does
        // nothing.
        fz_drop_document(m_context, m_document);
        fz_drop_context(m_context);
    }

    int Open(const std::string& file)
    {
        fz_drop_document(m_context, m_document);
        // If opening the next file throws, the old pointer would otherwise be dropped a second
        // time.
        m_document = nullptr;
        int count = 0;
        fz_try(m_context)
        {
            m_document = fz_open_document(m_context, file.c_str());
            count = fz_count_pages(m_context, m_document);
        }
        fz_catch(m_context)
        {}
        return count;
    }
    bool Render(int number, TWindow window)
    {
        // A member and not a local, because MuPDF throws with longjmp, after which a changed local
        // may have lost its value. It stays false when RenderPage throws or finds the page too
        // large.
        m_isDone = false;
        fz_try(m_context) RenderPage(number, window);
        fz_catch(m_context)
        {}
        return m_isDone;
    }

private:
    void RenderPage(int number, TWindow window)
    {
        // MuPDF counts pages from 0.
        fz_page* const page = fz_load_page(m_context, m_document, number - 1);
        const fz_matrix matrix = fz_scale(window.Scale, window.Scale);
        fz_irect box = fz_round_rect(fz_transform_rect(fz_bound_page(m_context, page), matrix));
        if (window.Width != 0) box = {window.X, window.Y, window.X + window.Width, window.Y + window.Height};
        if (uint8_t* const pixels = Bitmap(box.x1 - box.x0, box.y1 - box.y0)) {
            // The box carries the window's position, so the matrix needs no offset as it does in
            // COwn. Without alpha a pixel takes three bytes, the same as there.
            fz_pixmap* const pixmap =
                fz_new_pixmap_with_bbox_and_data(m_context, fz_device_rgb(m_context), box, nullptr, 0, pixels);
            fz_clear_pixmap_with_value(m_context, pixmap, 255);
            fz_device* const device = fz_new_draw_device(m_context, fz_identity, pixmap);
            fz_run_page(m_context, page, device, matrix, nullptr);
            // Closing finishes the drawing, so it has to come before the drop and before the page
            // counts as done.
            fz_close_device(m_context, device);
            fz_drop_device(m_context, device);
            fz_drop_pixmap(m_context, pixmap);
            m_isDone = true;
        }
        fz_drop_page(m_context, page);
    }

    fz_context* const m_context = fz_new_context(nullptr, nullptr, FZ_STORE_DEFAULT);
    fz_document* m_document = nullptr;
    bool m_isDone = false;
};
