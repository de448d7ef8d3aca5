/*
 * Has three libraries write the same lines to /dev/null and compares their memory, then their
 * time. A TDocument describes the job, and each writer takes its text through Line, so that all
 * get the same sequence. Memory comes first, measured in forked children that would inherit
 * whatever this process had grown to. A last, separate comparison sets the library's scan of the
 * font folder against fc-scan.
 */
#include "bench/ratio.h"
#include "core/text/utf.h"

#include <cairo-pdf.h>
#include <corvane.h>
#include <filesystem>
#include <hpdf.h>
#include <random>
#include <string>
#include <unistd.h>
#include <vector>

// What pages of Unicode text in an embedded font cost, beside libharu and cairo. Each writes the same lines into a
// compressed file with a subset of the font, from which the text can be extracted again.

namespace {

// Baselines go down from 800 in steps of 14, so the fiftieth is at 114.
constexpr int kLinesOnPage = 50;
constexpr double kSize = 10, kLeft = 50, kTop = 800, kLeading = 14;

struct TDocument {
    const char* Title;
    // The library and libharu load this file, while cairo looks its font up by Family. Both must
    // name the same font, or the comparison is void.
    const char* FontFile;
    const char* Family;
    int Pages;
    std::vector<std::string> Lines; // in UTF-8, taken round and round

    // With 997 lines, page 20 begins at 1000 % 997 = 3, so pages don't repeat after each other.
    // Lines mustn't be empty, as the remainder would divide by zero, and the pointer holds only
    // while Lines stays unchanged.
    const char* Line(int page, int line) const
    {
        return Lines[size_t(page * kLinesOnPage + line) % Lines.size()].c_str();
    }
};

// The generator has its default seed, so every run gets the same 997 lines of 14 words.
std::vector<std::string> LinesOfWords()
{
    const char* const words[] = {"the",    "quick", "brown", "fox",    "jumps", "Größe",  "déjà",  "żółć",
                                 "съешь",  "ещё",   "этих",  "мягких", "булок", "γαζέες", "και",   "μυρτιές",
                                 "příliš", "kůň",   "tiếng", "Việt",   "2026",  "€",      "naïve", "señor"};
    std::minstd_rand random;
    std::vector<std::string> lines(997);
    for (std::string& line : lines) {
        for (int i = 0; i < 14; ++i) line.append(words[random() % std::size(words)]).append(" ");
    }
    return lines;
}

// The first 6,000 that the font has.
std::vector<std::string> LinesOfIdeographs(const char* fontFile)
{
    IPDF* const pdf = pdfNewPDF();
    pdfCreateNewPDFA(pdf, nullptr);
    pdfAppend(pdf);
    pdfLoadFontExA(pdf, fontFile, 0, 0, kSize, 1, PDF_CP_UNICODE);
    std::u16string ideographs;
    // The array is a string of one character, which is stepped through the code points from
    // U+4E00. The loop ends only after 6,000 hits, so the font must have that many from there on.
    for (char16_t text[] = u"\u4E00"; ideographs.size() < 6000; ++text[0]) {
        uint32_t before = 0, after = 0;
        pdfGetMissingGlyphs(pdf, &before);
        // Only the side effect counts: measuring a character that the font lacks raises the number
        // of missing glyphs, so an unchanged number means that it is there.
        pdfGetTextWidthW(pdf, text);
        pdfGetMissingGlyphs(pdf, &after);
        if (after == before) ideographs += text;
    }
    pdfDeletePDF(pdf);

    std::minstd_rand random;
    // 1,999 lines of 40 make 79,960 draws, about 13 for each ideograph, so practically all 6,000
    // end up in the subset.
    std::vector<std::string> lines(1999);
    for (std::string& line : lines) {
        for (int i = 0; i < 40; ++i) DOCDRV::AppendUTF8(line, ideographs[random() % ideographs.size()]);
    }
    return lines;
}

void Write(const TDocument& document)
{
    IPDF* const pdf = pdfNewPDF();
    pdfSetGStateFlags(pdf, PDF_GSTATE_UTF8, 0);
    pdfCreateNewPDFA(pdf, "/dev/null");
    const int32_t font = pdfLoadFontExA(pdf, document.FontFile, 0, 0, kSize, 1, PDF_CP_UNICODE);
    for (int page = 0; page < document.Pages; ++page) {
        pdfAppend(pdf);
        pdfChangeFont(pdf, font);
        for (int i = 0; i < kLinesOnPage; ++i) pdfWriteTextA(pdf, kLeft, kTop - kLeading * i, document.Line(page, i));
        pdfEndPage(pdf);
    }
    // A font that failed to load is noticed only here, after the pages, but still before a time
    // could be printed for them.
    if (font < 0 || !pdfCloseFile(pdf)) std::exit(EXIT_FAILURE);
    pdfDeletePDF(pdf);
}

void WriteWithHaru(const TDocument& document)
{
    const HPDF_Doc pdf = HPDF_New(nullptr, nullptr);
    HPDF_SetCompressionMode(pdf, HPDF_COMP_ALL);
    HPDF_UseUTFEncodings(pdf);
    // The encoding "UTF-8" is known only after HPDF_UseUTFEncodings, so that call has to come
    // before. HPDF_TRUE embeds the font.
    const HPDF_Font font = HPDF_GetFont(pdf, HPDF_LoadTTFontFromFile(pdf, document.FontFile, HPDF_TRUE), "UTF-8");
    for (int number = 0; number < document.Pages; ++number) {
        const HPDF_Page page = HPDF_AddPage(pdf);
        HPDF_Page_BeginText(page);
        HPDF_Page_SetFontAndSize(page, font, kSize);
        for (int i = 0; i < kLinesOnPage; ++i)
            HPDF_Page_TextOut(page, kLeft, static_cast<HPDF_REAL>(kTop - kLeading * i), document.Line(number, i));
        HPDF_Page_EndText(page);
    }
    if (HPDF_SaveToFile(pdf, "/dev/null") != HPDF_OK) std::exit(EXIT_FAILURE);
    HPDF_Free(pdf);
}

void WriteWithCairo(const TDocument& document)
{
    cairo_surface_t* const surface = cairo_pdf_surface_create("/dev/null", 595, 842);
    cairo_t* const cairo = cairo_create(surface);
    cairo_select_font_face(cairo, document.Family, CAIRO_FONT_SLANT_NORMAL, CAIRO_FONT_WEIGHT_NORMAL);
    cairo_set_font_size(cairo, kSize);
    for (int page = 0; page < document.Pages; ++page) {
        for (int i = 0; i < kLinesOnPage; ++i) {
            // In cairo y grows downwards from the top, so the lines start at 50, with kLeft
            // serving as the upper margin too, and the offset is added instead of subtracted.
            cairo_move_to(cairo, kLeft, kLeft + kLeading * i);
            cairo_show_text(cairo, document.Line(page, i));
        }
        cairo_show_page(cairo);
    }
    // A cairo context keeps its first error and ignores later drawing, so one check after all
    // pages is enough for them.
    if (cairo_status(cairo) != CAIRO_STATUS_SUCCESS) std::exit(EXIT_FAILURE);
    cairo_destroy(cairo);
    cairo_surface_destroy(surface);
}

void PrintMemory(const TDocument& document)
{
    // The peak of a child that does nothing, which is what each child inherits from this process.
    // Subtracting it leaves the writer's own share.
    const double idle = MemoryOf([] {});
    const auto memoryOf = [&](void (*write)(const TDocument&)) { return MemoryOf([&] { write(document); }) - idle; };
    std::printf("%-48s %10.1f MB, %.1f of them the font file   libharu %.1f MB   cairo %.1f MB\n", document.Title,
                memoryOf(Write), static_cast<double>(std::filesystem::file_size(document.FontFile)) / (1 << 20),
                memoryOf(WriteWithHaru), memoryOf(WriteWithCairo));
    std::fflush(stdout);
}

} // namespace

int main()
{
    const char* const japanese = "/usr/share/fonts/opentype/ipafont-gothic/ipag.ttf";
    const TDocument documents[] = {
        {"1,000 pages of Unicode text", "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf", "DejaVu Sans", 1000,
         LinesOfWords()},
        {"300 pages with 6,000 different ideographs", japanese, "IPAGothic", 300, LinesOfIdeographs(japanese)},
    };
    for (const TDocument& document : documents) PrintMemory(document); // before this process has grown
    for (const TDocument& document : documents) {
        PrintRatios(document.Title, [&] { Write(document); },
                    {{"libharu", [&] { WriteWithHaru(document); }}, {"cairo", [&] { WriteWithCairo(document); }}});
    }

    const auto scan = [] {
        IPDF* const pdf = pdfNewPDF();
        pdfAddFontSearchPathA(pdf, "/usr/share/fonts", 1);
        pdfDeletePDF(pdf);
    };
    // The final 1 asks for a single round instead of three.
    PrintRatios("Finding the fonts in /usr/share/fonts", scan,
                {{"fc-scan", [] { RunOrExit("fc-scan /usr/share/fonts >/dev/null"); }}}, 1);
}
