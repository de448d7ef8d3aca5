// Prints the text of one page of a PDF file as UTF-8, in the order in which the page draws it:
//
//     page_text IN.pdf PAGE

#include <cmath>
#include <corvane.h>
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <optional>
#include <string>

namespace {

// In parts of an em.
constexpr double kLeastWordGap = 0.15;
constexpr double kLeastLineStep = 0.6;
constexpr double kWidestCharacter = 1.5;
// Longer ones that are spaced apart are headings.
constexpr size_t kLongestSplitRun = 4;

struct Point {
    double x, y;
};

Point Transform(Point p, const TMatrix& m)
{
    return {m.a * p.x + m.c * p.y + m.x, m.b * p.x + m.d * p.y + m.y};
}

void PrintUTF8(char32_t character)
{
    const int trailing = character < 0x80 ? 0 : character < 0x800 ? 1 : character < 0x10000 ? 2 : 3;
    constexpr char32_t kLeads[] = {0, 0xC0, 0xE0, 0xF0};
    std::putchar(static_cast<int>(kLeads[trailing] | character >> 6 * trailing));
    for (int i = trailing - 1; i >= 0; --i) std::putchar(static_cast<int>(0x80 | (character >> 6 * i & 0x3F)));
}

void Print(const std::u16string& text)
{
    for (size_t i = 0; i < text.size(); ++i) {
        const char32_t unit = text[i];
        if ((unit & 0xFC00) == 0xD800 && (text[i + 1] & 0xFC00) == 0xDC00)
            PrintUTF8(0x10000 + ((unit & 0x3FF) << 10 | (text[++i] & 0x3FFU)));
        else if (unit != 0 && (unit & 0xF800) != 0xD800)
            PrintUTF8(unit);
    }
}

std::u16string TextOf(IFont* font, const TPageTextRun& run)
{
    std::u16string text; // a code may stand for several characters, so the first call asks how many there are
    const auto translate = [&] {
        return fntTranslateString2(font, run.Text, run.Length, text.data(), static_cast<uint32_t>(text.size()));
    };
    text.resize(static_cast<size_t>(translate()));
    translate();
    return text;
}

// A file needn't have blanks, and has no lines: only the places of its strings tell them.
class Printer
{
public:
    void Add(const TPageTextRecord& record, const TPageTextRun& run)
    {
        std::u16string text = TextOf(record.Font, run);
        if (text.empty()) return;
        // Only the runs of a vertical font go against the sign of its size.
        const bool isVertical = run.Width * record.FontSize * record.TextScaling < 0;
        const auto onPage = [&](double place) {
            return Transform(Transform(isVertical ? Point{0, place} : Point{place, 0}, record.TextMatrix),
                             record.Matrix);
        };
        const double em = EmOf(record, run.Width / static_cast<double>(text.size()), isVertical);
        const Point start = onPage(run.StartPos);
        const Point next = onPage(run.StartPos + em);
        const bool goesOn = !Separate(start, {next.x - start.x, next.y - start.y}, text.front() == ' ');
        // Some programs space two letters apart in place of the blank between them.
        if (goesOn && text.size() <= kLongestSplitRun && record.CharSpacing > kLeastWordGap * std::abs(em))
            text = Split(text);
        Print(text);
        m_end = onPage(run.StartPos + run.Width);
        m_endsWithBlank = text.back() == ' ';
    }

private:
    // As long as the font is large, and in the direction of writing. Old bitmap fonts are larger than they say.
    static double EmOf(const TPageTextRecord& record, double meanWidth, bool isVertical)
    {
        const double glyphWidth = std::abs(meanWidth) - std::abs(record.CharSpacing) - std::abs(record.WordSpacing);
        if (glyphWidth > kWidestCharacter * std::abs(record.FontSize)) return std::copysign(2 * glyphWidth, meanWidth);
        return isVertical ? -record.FontSize : record.FontSize;
    }

    static std::u16string Split(const std::u16string& text)
    {
        std::u16string split;
        for (const char16_t unit : text) {
            const bool isSecondHalf = (unit & 0xFC00) == 0xDC00;
            if (!split.empty() && split.back() != ' ' && unit != ' ' && !isSecondHalf) split += ' ';
            split += unit;
        }
        return split;
    }

    // Prints what stands between the last string and the next, and tells whether that is anything.
    bool Separate(Point start, Point em, bool beginsWithBlank) const
    {
        if (!m_end) return true;
        const Point step{start.x - m_end->x, start.y - m_end->y};
        const double square = em.x * em.x + em.y * em.y;
        const double along = (step.x * em.x + step.y * em.y) / square;
        const double across = (step.x * em.y - step.y * em.x) / square;
        const bool isNewLine = std::abs(across) > kLeastLineStep;
        const bool isNewWord = along > kLeastWordGap || along < -1;
        if (isNewLine)
            std::putchar('\n');
        else if (isNewWord && !m_endsWithBlank && !beginsWithBlank)
            std::putchar(' ');
        return isNewLine || isNewWord;
    }

    std::optional<Point> m_end; // of the last string
    bool m_endsWithBlank = false;
};

int32_t PrintError(void*, int32_t, const char* message, int32_t)
{
    std::fprintf(stderr, "%s\n", message);
    return 0; // warnings don't stop the work
}

} // namespace

int main(int argc, char** argv)
{
    if (argc != 3) {
        std::fprintf(stderr, "usage: page_text IN.pdf PAGE\n");
        return 1;
    }
    const std::unique_ptr<IPDF, decltype(&pdfDeletePDF)> instance(pdfNewPDF(), pdfDeletePDF);
    IPDF* const pdf = instance.get();
    pdfSetOnErrorProc(pdf, nullptr, PrintError);

    // Chinese, Japanese and Korean files leave it to these what their codes mean.
    pdfSetCMapDirA(pdf, "/usr/share/poppler/cMap", PDF_CMAP_DIR_RECURSIVE | PDF_CMAP_DIR_LATER);

    TPageTextRecord record;
    const bool isOpen = pdfCreateNewPDFA(pdf, nullptr) && pdfSetImportFlags(pdf, PDF_IMPORT_AS_PAGE) &&
                        pdfOpenImportFileA(pdf, argv[1], 0, "") >= 0 && pdfEditPage(pdf, 1) &&
                        pdfImportPageEx(pdf, std::atoi(argv[2]), 1, 1) >= 0 && pdfInitStack(pdf, &record);
    if (!isOpen) return 1;

    Printer printer;
    while (pdfGetPageText(pdf, &record)) {
        for (int32_t i = 0; i < record.RunCount; ++i) printer.Add(record, record.Runs[i]);
    }
    std::putchar('\n');
}
