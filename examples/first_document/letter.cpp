/*
 * Sets a letter of formatted text over as many pages as it needs, then puts a crow, links, remarks
 * and an attachment after its end. AddLetter opens the first page and hands over the text in one
 * call; when a page is full, the library calls ContinueLetter, which closes it and opens the next.
 * The IPDF pointer reaches that callback as its user data. LetterText builds the text for the page
 * and again for the attached file, so both say the same.
 */
#include "pages.h"
#include "style.h"

#include <string>

namespace {

// Formatted text obeys commands that begin with a backslash: \FT chooses a font, \LI begins a list item with a bullet
// or a number, and \EL ends it.

std::string Heading(const std::string& text)
{
    // The font goes back to Times-Roman here, or the text after a heading would stay bold.
    return "\n\\FT[Times-Bold]" + text + "\\FT[Times-Roman]\n";
}

std::string Bullet(const std::string& text)
{
    return "\\LI[0]" + text + "\\EL#";
}

std::string Step(int number, const std::string& text)
{
    // Step(2, ...) begins with \LI[0,1002], where Bullet writes \LI[0] and no number.
    return "\\LI[0," + std::to_string(1000 + number) + "]" + text + "\\EL#";
}

std::string Note(const std::string& subject, const std::string& text)
{
    return "\\FT[Times-Italic]" + subject + ".\\FT[Times-Roman] " + text + "\n\n";
}

std::string LetterText()
{
    std::string text =
        "This document was made on your computer a moment ago. A small program called the functions of libcorvane.so, "
        "and the library wrote the file that you are reading. Every letter, curve and colour in it comes from a call "
        "that you can look up, change and run again. The foot of each page names the file that draws it, in the "
        "folder examples/first_document.\n";

    text += Heading("What you will find");
    text += Bullet("This letter is formatted text. The library breaks its lines, justifies them, hangs the lists from "
                   "their bullets and goes on to the next page.");
    text += Bullet("The drawing has gradients, patterns, clipping paths and transparency.");
    text += Bullet("A page of lettering shows how text is painted, spaced and turned.");
    text += Bullet("The price list is a table, which repeats its header on the next page.");
    text += Bullet("Ten charts show the colour spaces, from plain gray to spot inks.");

    text += Heading("How to go on");
    text += Step(1, "Change a sentence of this letter in letter.cpp, run the command again and look at the result.");
    text += Step(2, "Write the first program of the README. It makes a page that says hello.");
    text += Step(3, "Keep corvane.h open beside your editor. It tells what every function does, what it answers and "
                    "when it fails.");

    text += Heading("What is good to know");
    text += Note("Units", "A unit is 1/72 inch. Coordinates begin in the lower left corner of the page and grow "
                          "upwards; pdfSetPageCoords moves them to the upper left corner for those who think from the "
                          "top.");
    text += Note("Errors", "Every function answers whether it did its work. You need not ask each time: this program "
                           "sets one error callback, which hears of every failure in a sentence that names the "
                           "function.");
    text += Note("Text", "After one call of pdfSetGStateFlags all text is UTF-8, so that “quotes”, dashes – like "
                         "these – and names such as Zoë or Søren need no special care.");
    text += Note("Fonts", "The fourteen standard fonts are always there and take no room in the file. This document "
                          "needs no others.");
    text += Note("Templates", "What appears more than once is drawn once. The crow on the cover, the one in the "
                              "drawing and the one below this letter are the same few curves, stored a single time.");
    text += Note("Memory", "A document can also be made in memory: give no path, and fetch the bytes with "
                           "pdfGetBuffer. A very long one can be written while it grows; pdfFlushPages sends the "
                           "finished pages to the file and frees what they held.");
    text += Note("Passwords", "Close the document with pdfCloseFileEx in place of pdfCloseFile, and it is encrypted "
                              "with the cipher and the permissions that you choose.");
    return text + "Fair winds!";
}

void BeginLetterPage(IPDF* pdf, const char* title)
{
    BeginPage(pdf, title, "letter.cpp");
    // BeginPage leaves the small type of the page foot behind, so the type of the letter has to be
    // set after it.
    SetType(pdf, kText);
    // This covers columns 2 to 10, from x = 155 to 535. A height of 585 below 700 ends at 115.
    pdfSetTextRect(pdf, Column(2), 700, 8 * kColumn, 585);
}

// The library calls this when a page of the letter is full.
int32_t ContinueLetter(void* pdf, double, double, int32_t)
{
    // The full page has to be closed before the next one is appended. The empty title keeps the
    // new page from getting a bookmark of its own.
    pdfEndPage(static_cast<IPDF*>(pdf));
    BeginLetterPage(static_cast<IPDF*>(pdf), "");
    return PDF_PAGE_BREAK_GO_ON;
}

// Remarks lie on top of the page, where a reader can open, change and delete them. Links take their border from the
// line width.
void AddPostscript(IPDF* pdf, double y)
{
    const auto write = [&](const char* text) {
        // y is captured by reference: it goes down by 18 before each line and stays there, so a
        // box that starts at y - 3 belongs to the line written just before it.
        y -= 18;
        pdfWriteTextA(pdf, Column(5), y, text);
        return pdfGetTextWidthA(pdf, text);
    };
    pdfSaveGraphicState(pdf);
    // A border of width 0 isn't drawn. The restore below brings the former line width back.
    pdfSetLineWidth(pdf, 0);
    double width = write("P.S. This line leads back to the cover,");
    pdfPageLink(pdf, Column(5), y - 3, width, 14, 1);
    width = write("this one to the world of PDF.");
    pdfWebLinkA(pdf, Column(5), y - 3, width, 14, "https://pdfa.org/");
    width = write("A note waits in the margin.");
    // The colour has red in its lowest byte, as Rgb packs it: red 255, green 255 and blue 153 make
    // a pale yellow.
    pdfHighlightAnnotA(pdf, PDF_ANNOT_HIGHLIGHT, Column(5), y - 3, width, 14, 0x99FFFF, "Corvane", "Marker", nullptr);
    pdfTextAnnotA(pdf, Column(10), y - 6, 150, 80, "Corvane", "The letter is attached to this document too.",
                  PDF_TEXT_ICON_COMMENT, 0);
    pdfRestoreGraphicState(pdf);

    const std::string text = LetterText();
    pdfAttachFileExA(pdf, text.data(), static_cast<uint32_t>(text.size()), "letter.txt", "The letter with its commands",
                     1);
}

} // namespace

void AddLetter(IPDF* pdf, int32_t crow)
{
    BeginLetterPage(pdf, "Dear reader,");
    pdfSetOnPageBreakProc(pdf, pdf, ContinueLetter);
    pdfWriteFTextA(pdf, PDF_FTEXT_JUSTIFY, LetterText().c_str());
    // Formatted text on later pages would otherwise call ContinueLetter too when it overflows.
    pdfSetOnPageBreakProc(pdf, nullptr, nullptr);
    const double end = pdfGetLastTextPosY(pdf);
    // The end is measured on the page where the letter stopped. If the text reaches down to 115,
    // the crow stands at 45, still above the foot at 42. The postscript goes beside it, with its
    // lines at end - 28, end - 46 and end - 64.
    pdfPlaceTemplate(pdf, crow, Column(2), end - 70, 2 * kColumn, 0);
    AddPostscript(pdf, end - 10);
    pdfEndPage(pdf);
}
