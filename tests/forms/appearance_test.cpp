#include "tests/font_files.h"
#include "tests/form_test.h"
#include "tests/picture.h"

#include <functional>
#include <limits>

using testing::HasSubstr;
using testing::Not;

namespace {

struct Appearances : FormTest {
    void BeginAnew()
    {
        Create();
        BeginPage();
        y = 800;
    }
    // DejaVu Sans with other measures, which stand in its table OS/2.
    void SetFontWith(size_t offset, uint16_t measure)
    {
        DOCDRV::Bytes font = DOCDRV::ReadFile(kDejaVuSans);
        const auto entry = std::string_view(reinterpret_cast<const char*>(font.data()), font.size()).find("OS/2");
        DRV_FONT::SetU16(font, DRV_FONT::U32At(font, entry + 8) + offset, measure);
        fontFile.Write(font.data(), font.size());
        pdfAddFontSearchPathA(pdf, fontFile.Path(), 0);
        ASSERT_GE(pdfSetFontA(pdf, "DejaVu Sans", 0, 12, 1, PDF_CP_1252), 0);
    }
    std::string Pixels() const { return OutputOf("mutool draw -q -F pgm -o - " + std::string(file.Path())); }

    PdfFile fontFile;
};

} // namespace

TEST_F(Appearances, ShowAMarkOnlyWhereABoxIsChecked)
{
    pdfSetCheckBoxChar(pdf, PDF_CHECK_SQUARE);
    pdfSetFieldBackColor(pdf, 0x00FF00);
    AddBox("off", "Yes", false);
    pdfSetCheckBoxChar(pdf, PDF_CHECK_CIRCLE);
    AddBox(nullptr, "L", true, AddRadio("size", "S", true));
    pdfSetCheckBoxChar(pdf, PDF_CHECK_HEAVY_BALLOT_CROSS);
    AddBox("crossed", "Yes", true);
    Finish();
    const Picture page(file);
    EXPECT_EQ(page.At(57, 777), kGreen);
    EXPECT_EQ(page.At(57, 747), kGreen);
    EXPECT_EQ(page.At(57, 717), kBlack);
    EXPECT_EQ(page.At(50, 710), kWhite); // a radio button is round
    EXPECT_EQ(page.At(57, 687), kBlack);
    EXPECT_EQ(page.At(57, 691), kGreen); // between two arms of the cross
}

TEST_F(Appearances, StandUprightWhereARectangleOfTheSameNumbersLies)
{
    pdfEndPage(pdf);
    pdfSetFieldBackColor(pdf, 0x00FF00);
    for (const int32_t coords : {PDF_COORDS_BOTTOM_UP, PDF_COORDS_TOP_DOWN}) {
        pdfSetPageCoords(pdf, coords);
        BeginPage();
        pdfSetOrientationEx(pdf, 90);
        pdfSetTextFieldValueExA(pdf, pdfCreateTextField(pdf, "turned", -1, 0, 0, 100, 50, 200, 20), "upright");
        pdfEndPage(pdf);
    }
    Close();
    EXPECT_EQ(Picture(file, 2).At(290, 60), kGreen);
    EXPECT_EQ(Picture(file, 3).At(290, 595 - 60), kGreen);
    EXPECT_THAT(file.Text("-bbox -f 3"), testing::ContainsRegex(R"(xMin="10[0-9]\.[0-9]+" yMin="5[0-9][^>]*>upright)"));
}

TEST_F(Appearances, HideAPasswordAlsoWhenTheFormIsFlattened)
{
    pdfSetFieldFlags(pdf, AddText("pin", "secret"), PDF_FIELD_FLAG_PASSWORD, 0);
    pdfEndPage(pdf);
    EXPECT_EQ(pdfFlattenForm(pdf), 1);
    Close();
    EXPECT_THAT(file.Text(), HasSubstr("******"));
    EXPECT_THAT(file.Bytes(), Not(HasSubstr("secret")));
}

TEST_F(Appearances, AreAllThatFlatteningLeavesAndDeletingLeavesNothing)
{
    const auto write = [&](const std::function<void()>& change) {
        AddText("name", "Smith");
        AddBox(nullptr, "L", true, AddRadio("size", "S", false));
        const int32_t hidden = AddText("hidden", "unseen");
        pdfSetFieldFlags(pdf, hidden, PDF_FIELD_FLAG_HIDDEN, 0);
        const int32_t reset = pdfCreateResetAction(pdf);
        pdfAddFieldToFormAction(pdf, reset, hidden, 1);
        pdfAddActionToObj(pdf, PDF_OBJECT_BOOKMARK, PDF_EVENT_MOUSE_UP, reset, pdfAddBookmarkA(pdf, "Reset", -1, 1, 0));
        pdfEndPage(pdf);
        change();
        Close();
    };
    write([] {});
    const std::string interactive = Pixels();

    BeginAnew();
    write([&] { EXPECT_EQ(pdfFlattenForm(pdf), 1); });
    EXPECT_TRUE(Pixels() == interactive);
    for (const char* const gone : {"/AcroForm", "/Annots", "unseen", "/ResetForm"})
        EXPECT_THAT(file.Bytes(), Not(HasSubstr(gone)));

    BeginAnew();
    write([&] { pdfDeleteAcroForm(pdf); });
    for (const char* const gone : {"/AcroForm", "Smith", "/ResetForm"}) EXPECT_THAT(file.Bytes(), Not(HasSubstr(gone)));
}

TEST_F(Appearances, FitTextWithoutASizeAndNameAFontEvenWithoutText)
{
    pdfSetFontA(pdf, nullptr, 0, 0, 0, 0);
    AddText("empty", nullptr);
    AddText("short", "short");
    const int32_t lines = pdfCreateTextField(pdf, "lines", -1, 1, 0, 50, 100, 100, 60);
    pdfSetTextFieldValueExA(pdf, lines,
                            "All of these words have to find their place in a box that is narrow, to the end");
    Finish();
    // Browsers need to be told of the border.
    EXPECT_THAT(file.Object("AcroForm/Fields/1"), AllOf(HasSubstr("/DA(/Helv 0 Tf"), HasSubstr("/Border[0 0 1]")));
    EXPECT_THAT(file.Bytes(), HasSubstr("12.92")); // 0.718 × (20 − 2)
    EXPECT_GT(std::stod(FindGroup(file.Text("-bbox"), R"x(yMax="([0-9.]+)">end)x")), 842 - 160);
    EXPECT_LT(std::stod(FindGroup(file.Text("-bbox"), R"x(yMax="([0-9.]+)">end)x")), 842 - 100);
}

TEST_F(Appearances, ShowWideLettersInNarrowFields)
{
    pdfSetTextFieldValueExA(pdf, pdfCreateTextField(pdf, "X", -1, 1, 0, 50, 100, 10, 20), "W");
    Finish();
    EXPECT_THAT(file.Text(), HasSubstr("W"));
}

TEST_F(Appearances, LeaveRoomForAccentsAndTailsAlsoInFontsThatDoNotTellTheirCapHeight)
{
    SetFontWith(68, 1901); // the typographic ascent becomes that for Windows
    pdfSetFieldFontSize(pdf, AddText("name", "Egypt"), 0);
    Finish();
    EXPECT_THAT(file.Bytes(), HasSubstr(" 15.4")); // (20 − 2) / (0.928 + 0.24)
}

TEST_F(Appearances, ShowMarksAndTailsThatReachFartherThanTheFontTells)
{
    SetFontWith(70, 20); // the descent
    const int32_t tails = pdfCreateTextField(pdf, "tails", -1, 0, 0, 50, 700, 90, 14);
    const int32_t marks = pdfCreateTextField(pdf, "marks", -1, 0, 0, 50, 600, 90, 12);
    pdfSetTextFieldValueExW(pdf, tails, u"gyp");
    pdfSetTextFieldValueExW(pdf, marks, u"n\u0302x\u0323");
    Finish();
    EXPECT_THAT(file.Bytes(), HasSubstr(" 3.5 Tm")); // 1 + 12 × 0.208
    EXPECT_THAT(file.Bytes(), HasSubstr(" 10.17"));  // (12 − 2) / (0.8 + 0.183)
}

TEST_F(Appearances, ShrinkALongChoiceLikeAText)
{
    const int32_t combo = pdfCreateComboBox(pdf, "country", 0, -1, 50, 700, 120, 20);
    pdfSetFieldFontSize(pdf, combo, 0);
    pdfAddValToChoiceFieldA(pdf, combo, "", "United States of America", 1);
    Finish();
    EXPECT_LT(std::stod(FindGroup(file.Text("-bbox"), R"x(xMax="([0-9.]+)"[^>]*>America)x")), 169);
}

TEST_F(Appearances, EndWithNumbersThatMakeNoSense)
{
    const int32_t comb = AddText("comb", "AB");
    pdfSetFieldFlags(pdf, comb, PDF_FIELD_FLAG_COMB, 0);
    pdfSetMaxFieldLen(pdf, comb, std::numeric_limits<int32_t>::max());
    pdfSetFieldFontSize(pdf, AddText("large", "AB"), 1e30);
    pdfSetCheckBoxChar(pdf, PDF_CHECK_CIRCLE);
    pdfSetLineWidth(pdf, 50);
    for (int32_t style = PDF_BORDER_SOLID; style <= PDF_BORDER_DASHED; ++style) {
        pdfSetBorderStyle(pdf, style);
        AddRadio(std::to_string(style).c_str(), "A", true);
    }
    Finish();
    EXPECT_LT(file.Bytes().size(), 30'000u);
}

TEST_F(Appearances, KeepTheImageOfAButtonWhenItsLookChanges)
{
    const PdfFile image;
    OutputOf("convert -size 8x8 xc:blue png24:" + std::string(image.Path()));
    const int32_t button = pdfCreateButtonA(pdf, "button", "", -1, 100, 100, 100, 40);
    EXPECT_EQ(pdfAddButtonImageA(pdf, button, PDF_BUTTON_NORMAL, "", "/no/such/file"), 0);
    EXPECT_EQ(pdfAddButtonImageA(pdf, button, PDF_BUTTON_NORMAL, "", image.Path()), 1);
    EXPECT_EQ(pdfAddButtonImageA(pdf, button, PDF_BUTTON_DOWN, "Pressed", image.Path()), 1);
    const TFieldExRecord record = Record(button);
    EXPECT_STREQ(record.DownCaptionA, "Pressed");
    EXPECT_TRUE(record.Image >= 0 && record.DownImage >= 0 && record.RollImage == -1);
    pdfSetFieldColor(pdf, button, PDF_FIELD_COLOR_BACKGROUND, PDF_COLOR_SPACE_RGB, 0x00FF00);
    pdfAddObjectToLayer(pdf, pdfCreateOCGA(pdf, "Off", 0, 0, 0), PDF_LAYER_OBJECT_FIELD, AddText("unseen", "layered"));
    Finish();
    EXPECT_EQ(Picture(file).At(150, 120), kBlue);
    EXPECT_EQ(Picture(file).At(110, 120), kGreen);
    EXPECT_THAT(file.Text(), Not(HasSubstr("layered")));
}
