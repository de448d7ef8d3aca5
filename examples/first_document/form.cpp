#include "pages.h"
#include "style.h"

#include <initializer_list>
#include <string_view>

namespace {

constexpr double kLineHeight = 22, kBoxSide = 14;
constexpr TType kEntry{"Helvetica", 11, kInk};

// Fields get the font that is active when they are made, so each label ends by choosing theirs.
void WriteLabel(IPDF* pdf, double x, double y, const char* label)
{
    SetType(pdf, kText);
    pdfWriteTextA(pdf, x, y + 3, label);
    SetType(pdf, kEntry);
}

void AddFields(IPDF* pdf)
{
    const double x = Column(2), width = Column(7) - x;
    pdfSetFieldBackColor(pdf, kPaper);
    pdfSetFieldBorderColor(pdf, kGray);
    pdfSetFieldTextColor(pdf, kInk);
    pdfSetLineWidth(pdf, 1);

    WriteLabel(pdf, Column(0), 654, "Observer");
    pdfSetTextFieldValueExA(pdf, pdfCreateTextField(pdf, "observer", -1, 0, 0, x, 650, width, kLineHeight),
                            "Zoë Marsh");

    WriteLabel(pdf, Column(0), 614, "Bird");
    const int32_t bird = pdfCreateComboBox(pdf, "bird", 1, -1, x, 610, width, kLineHeight);
    for (const char* const name : {"Rook", "Raven", "Jackdaw", "Carrion crow"})
        pdfAddValToChoiceFieldA(pdf, bird, nullptr, name, name == std::string_view("Rook"));

    WriteLabel(pdf, Column(0), 574, "Seen");
    pdfSetCheckBoxChar(pdf, PDF_CHECK_CIRCLE);
    const int32_t seen = pdfCreateRadioButton(pdf, "seen", "alone", 0, -1, x, 574, kBoxSide, kBoxSide);
    pdfCreateCheckBox(pdf, nullptr, "flock", 1, seen, Column(4), 574, kBoxSide, kBoxSide);
    WriteLabel(pdf, x + 20, 574, "alone");
    WriteLabel(pdf, Column(4) + 20, 574, "in a flock");

    WriteLabel(pdf, Column(0), 538, "Calling");
    pdfSetCheckBoxChar(pdf, PDF_CHECK_MARK);
    pdfCreateCheckBox(pdf, "calling", "Yes", 1, -1, x, 538, kBoxSide, kBoxSide);

    WriteLabel(pdf, Column(0), 498, "Notes");
    pdfSetTextFieldValueExA(pdf, pdfCreateTextField(pdf, "notes", -1, 1, 0, x, 436, width, 80),
                            "About forty of them came over the field at dusk and settled in the poplars by the river.");

    const int32_t clear = pdfCreateButtonA(pdf, "clear", "Clear", -1, x, 396, 2 * kColumn, kLineHeight);
    pdfAddActionToObj(pdf, PDF_OBJECT_FIELD, PDF_EVENT_MOUSE_UP, pdfCreateResetAction(pdf), clear);
}

void AddHints(IPDF* pdf)
{
    pdfBeginLayer(pdf, pdfCreateOCGA(pdf, "Hints", 1, 1, PDF_LAYER_INTENT_VIEW));
    SetType(pdf, {kCaption.Font, kCaption.Size, kSignal});
    pdfWriteFTextExA(
        pdf, Column(7.5), 674, 2.5 * kColumn, 0, PDF_FTEXT_LEFT,
        "Click into a field and change it.\n\nThese hints lie on a layer, which your viewer can switch off.");
    pdfEndLayer(pdf);
}

} // namespace

void AddForm(IPDF* pdf)
{
    BeginPage(pdf, "A sighting", "form.cpp");
    AddFields(pdf);
    AddHints(pdf);
    pdfEndPage(pdf);
}
