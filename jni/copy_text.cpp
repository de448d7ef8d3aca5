/*
 * Copies the text of one document invisibly onto the pages of another with as many pages, so that
 * for instance scanned pages can be searched. CopyText opens the same page in both documents,
 * CopyOpenPage walks through the text records of the source, and WriteText sets the font and
 * writes each run at its transformed place. Translate turns the codes of a run into UTF-16, and
 * FitToWidth stretches the result to the width it had in the source. The first failure ends the
 * work, and COpenPage closes whatever pages are still open; pages finished before keep their text.
 */
#include "core/graphics/matrix.h"
#include "jni/wrapper.h"
#include "pdf/ground/host_matrix.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <utility>

using namespace Corvane::Java;
using Corvane::FromHost;
using DOCDRV::CMatrix;

namespace {

constexpr int32_t kFontStyle = 0x500; // of normal width
// Keeps the font size above zero when a matrix flattens the text or the record has the size 0.
constexpr double kLeastFontSize = 0.11;

// Takes at most two tries. The first has room for one unit per code; if the library reports more,
// the string has already been resized to that length for the second. With 3 codes that make 5
// units, the first try answers 5 and the second has room for 5. A negative answer gives an empty
// string.
std::u16string Translate(IFont* font, const TPageTextRun& run)
{
    std::u16string text(run.Length, u'\0');
    const auto translate = [&] {
        const auto room = static_cast<uint32_t>(text.size());
        const int32_t length = fntTranslateString2(font, run.Text, run.Length, text.data(), room);
        text.resize(static_cast<size_t>(std::max(length, 0)));
        return text.size() <= room;
    };
    if (!translate()) translate(); // ligatures make it longer than its codes
    return text;
}

// The font isn't that of the source. In its own widths the pieces of a word would fall apart or run into the next
// word, and a search would find neither.
void FitToWidth(IPDF* pdf, const std::u16string& text, double width)
{
    // The scaling left by the run before would distort the measurement, so it goes back to 100
    // percent first. A natural width of 50 for a run that was 40 wide then gives 80 percent. When
    // either width is 0 it stays at 100, which also avoids a division by zero.
    pdfSetTextScaling(pdf, 100);
    const double natural = pdfGetTextWidthExW(pdf, text.data(), static_cast<uint32_t>(text.size()));
    if (natural > 0 && width > 0) pdfSetTextScaling(pdf, 100 * width / natural);
}

// It stands about where the source has it, and always upright.
bool WriteText(IPDF* pdf, const TPageTextRecord& record, const char* fontName)
{
    // Joins the matrix of the text with that of its surroundings. The length of (c, d) is the
    // vertical scale, so a font size of 12 at a scale of 0.5 becomes 6; the length of (a, b) is
    // the horizontal scale, used for the widths below. Lengths have no direction, so rotation is
    // lost here.
    const CMatrix matrix = CMatrix::Product(FromHost(record.TextMatrix), FromHost(record.Matrix));
    const double size = std::max(kLeastFontSize, std::abs(std::hypot(matrix.c, matrix.d) * record.FontSize));
    if (pdfSetFontExA(pdf, fontName, kFontStyle, size, 1, PDF_CP_UNICODE) < 0) return false;
    pdfSetCharacterSpacing(pdf, record.CharSpacing);
    pdfSetWordSpacing(pdf, record.WordSpacing);
    pdfSetTextRise(pdf, record.TextRise);
    pdfSetLeading(pdf, record.Leading);
    pdfSetLineWidth(pdf, record.LineWidth);

    for (const TPageTextRun& run : std::span(record.Runs, static_cast<size_t>(record.RunCount))) {
        double x = run.StartPos, y = 0;
        matrix.transform(x, y);
        const std::u16string text = Translate(record.Font, run);
        FitToWidth(pdf, text, std::abs(run.Width) * std::hypot(matrix.a, matrix.b));
        if (!pdfWriteTextExW(pdf, x, y, text.data(), static_cast<uint32_t>(text.size()))) return false;
    }
    return true;
}

bool CopyOpenPage(IPDF* source, IPDF* destination, const char* fontName)
{
    // Fits the height of the source page to that of the destination: 421 onto 842 gives a scale of
    // 2. The width follows the same factor, so pages of other proportions don't match at the
    // sides.
    const double scale = pdfGetPageHeight(destination) / pdfGetPageHeight(source);
    const TMatrix matrix{scale, 0, 0, scale, 1, 1};
    pdfSetMatrix(destination, &matrix);
    TPageTextRecord record{};
    if (!pdfSetTextDrawMode(destination, PDF_TEXT_MODE_INVISIBLE) || !pdfInitStack(source, &record)) return false;
    while (pdfGetPageText(source, &record))
        if (record.HaveText && !WriteText(destination, record, fontName)) return false;
    return true;
}

// A page that is open, with a saved graphics state, and doesn't stay so however the work ends.
class COpenPage
{
public:
    // When the page can't be opened, m_pdf stays null and the later calls get a null document, to
    // which the library answers 0.
    COpenPage(IPDF* pdf, int32_t page) : m_pdf(pdfEditPage(pdf, page) ? pdf : nullptr) { pdfSaveGraphicState(m_pdf); }
    ~COpenPage() { End(); }
    COpenPage(const COpenPage&) = delete;
    COpenPage& operator=(const COpenPage&) = delete;

    bool IsOpen() const { return m_pdf != nullptr; }
    bool End()
    {
        pdfRestoreGraphicState(m_pdf);
        // Clearing m_pdf makes a second End harmless, so the destructor may follow an explicit
        // call.
        return pdfEndPage(std::exchange(m_pdf, nullptr));
    }

private:
    IPDF* m_pdf;
};

} // namespace

NATIVE_METHOD(jboolean, CopyText)
(JNIEnv* env, jclass, jlong sourceHandle, jlong destinationHandle, jstring fontFolder, jstring fontName)
{
    if (!sourceHandle) return JNI_FALSE;
    const TWrapperInstance& source = *InstanceOf(sourceHandle);
    return Guarded(destinationHandle, [&](TWrapperInstance& destination) {
        if (source.PageCount() != destination.PageCount()) {
            LOG_ERROR("Pages count of source document does not match pages count of destination document");
            return false;
        }
        pdfAddFontSearchPathA(destination.Document, CJavaString(env, fontFolder), 1);
        const CJavaString name(env, fontName);
        for (int32_t page = 1; page <= source.PageCount(); ++page) {
            COpenPage from(source.Document, page), to(destination.Document, page);
            const bool isCopied =
                from.IsOpen() && to.IsOpen() && CopyOpenPage(source.Document, destination.Document, name);
            // End is called here for its result, which a destructor couldn't report. A page that
            // fails to close counts as a failure of the whole copy.
            if (!isCopied || !from.End() || !to.End()) return false;
        }
        return true;
    });
}
