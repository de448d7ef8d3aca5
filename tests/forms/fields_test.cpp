#include "tests/form_test.h"
#include "tests/picture.h"

#include <cstddef>
#include <cstring>
#include <string_view>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace {

struct Fields : FormTest {
    void AddFilledForm(const char* name)
    {
        AddText("name", name);
        AddBox("agree", "Yes", true);
        AddBox(nullptr, "L", true, AddRadio("size", "S", true));
        const int32_t city = pdfCreateComboBox(pdf, "city", 0, -1, 50, 100, 150, 20);
        pdfAddValToChoiceFieldA(pdf, city, "be", "Berlin", 1);
        pdfAddValToChoiceFieldA(pdf, city, "ro", "Rome", 0);
    }
};

} // namespace

TEST_F(Fields, AreFilledForOtherPrograms)
{
    AddFilledForm("Smith");
    Finish();
    EXPECT_EQ(WidgetsOf(file), "name=Smith agree=/Yes:/Yes size=/L:/Off size=/L:/L city=be ");
    EXPECT_THAT(file.Text(), AllOf(HasSubstr("Smith"), HasSubstr("Berlin")));
    EXPECT_THAT(file.Object("AcroForm"), AllOf(HasSubstr("/Helv "), HasSubstr("/ZaDb "), Not(HasSubstr("/NeedApp"))));
}

TEST_F(Fields, NameTheirStatesInUTF8AndForTheHostAsHeDid)
{
    const TFieldExRecord record = Record(AddBox("what", "f\xFCr", true));
    EXPECT_STREQ(record.ValueA, "f\xFCr");
    EXPECT_STREQ(record.ExpValueA, record.ValueA);
    Finish();
    EXPECT_EQ(WidgetsOf(file), "what=/für:/für ");
}

TEST_F(Fields, KeepTheLettersOfUTF8InWhatTheyExportAndInTheirCurrency)
{
    pdfSetGStateFlags(pdf, PDF_GSTATE_UTF8, 0);
    const int32_t country = pdfCreateComboBox(pdf, "country", 0, -1, 50, 100, 150, 20);
    pdfAddValToChoiceFieldA(pdf, country, "Россия", "Russia", 1);
    pdfAddValToChoiceFieldA(pdf, country, "", "Italy", 0);
    EXPECT_EQ(pdfSetFieldExpValue(pdf, country, 1, "Италия", "Łódź", 0), 1);
    pdfSetFieldExpValue(pdf, AddBox("agreed", "yes", true), 0, "да", nullptr, 1);
    pdfSetNumberFormat(pdf, AddText("price", nullptr), PDF_SEPARATOR_COMMA, 2, PDF_NEGATIVE_MINUS, " zł", 0);
    const void *value = nullptr, *exported = nullptr;
    int32_t selected = 0;
    pdfGetFieldExpValueEx(pdf, country, 1, &value, &exported, &selected);
    EXPECT_EQ(static_cast<const char16_t*>(value), std::u16string_view(u"Италия"));
    EXPECT_EQ(static_cast<const char16_t*>(exported), std::u16string_view(u"Łódź"));
    Finish();
    EXPECT_EQ(WidgetsOf(file), "country=Россия agreed=/да:/да price=null ");
    EXPECT_THAT(OutputOf(std::string("qpdf --json ") + file.Path()),
                HasSubstr(R"(u:AFNumber_Format(2, 3, 0, 0, \" zł\", false);)"));
}

TEST_F(Fields, ReportTheLettersThatTheirFontLacks)
{
    for (const bool isFlattened : {false, true}) {
        pdfSetTextFieldValueExW(pdf, AddText("city", nullptr), u"Łódź");
        pdfEndPage(pdf);
        if (isFlattened) pdfFlattenForm(pdf);
        EXPECT_EQ(errors.size(), isFlattened ? 1u : 0u);
        Close();
        EXPECT_THAT(errors, ElementsAre(HasSubstr("1 Glyphs not found")));
        errors.clear();
        Create();
        BeginPage();
    }
}

TEST_F(Fields, KeepALongValueInAnEncryptedFile)
{
    AddFilledForm(("\x80" + std::string(300, 'x')).c_str());
    pdfEndPage(pdf);
    ASSERT_EQ(pdfCloseFileEx(pdf, "u", "o", PDF_CIPHER_AES_128, 0), 1);
    EXPECT_EQ(file.Faults("u"), "");
    EXPECT_THAT(WidgetsOf(file, "--password=u"), HasSubstr("name=€" + std::string(300, 'x') + " agree"));
}

TEST_F(Fields, OfOneNameShareTheirValueAlsoInAGroupWhoseLookChanges)
{
    const int32_t group = pdfCreateGroupField(pdf, "addr", -1);
    const int32_t street = AddText("street", "Elm", group);
    AddText(nullptr, nullptr, street);
    AddText("street", nullptr, group);
    pdfSetFieldBorderWidth(pdf, group, 2);
    pdfCreateGroupField(pdf, "inner", pdfCreateGroupField(pdf, "childless", -1));

    EXPECT_EQ(pdfFindFieldA(pdf, "addr.street"), street);
    EXPECT_EQ(pdfGetFieldGroupType(pdf, street), PDF_FIELD_GROUP);
    for (const char* const name : {"addr.x.street", "x.addr.street", "addr.", "street"})
        EXPECT_EQ(pdfFindFieldA(pdf, name), -1);
    EXPECT_EQ(pdfCheckFieldNames(pdf), -1);
    Finish();
    EXPECT_EQ(WidgetsOf(file), "addr.street=Elm addr.street=Elm addr.street=Elm ");
    EXPECT_EQ(FindMatches(file.Text(), "Elm").size(), 3u);
    EXPECT_THAT(file.Bytes(), Not(HasSubstr("childless")));
}

TEST_F(Fields, ThatHaveSeveralWidgetsAreChangedAndReadAsOne)
{
    const int32_t group = AddRadio("pick", "A", false);
    AddBox(nullptr, "B", true, group);
    AddText("twice", "seen");
    AddText("twice", nullptr);
    EXPECT_EQ(pdfSetFieldFlags(pdf, pdfFindFieldA(pdf, "twice"), PDF_FIELD_FLAG_HIDDEN, 0), 1);
    pdfSetFieldColor(pdf, group, PDF_FIELD_COLOR_BACKGROUND, PDF_COLOR_SPACE_RGB, 0x00FF00);
    pdfSetFieldBorderStyle(pdf, group, PDF_BORDER_DASHED);

    const TFieldExRecord record = Record(group);
    EXPECT_EQ(record.Checked, 1);
    EXPECT_STREQ(record.ValueA, "B");
    EXPECT_EQ(record.BorderStyle, PDF_BORDER_DASHED);
    const void* value = nullptr;
    EXPECT_EQ(pdfGetFieldExpValue(pdf, group, &value), 1);
    EXPECT_STREQ(static_cast<const char*>(value), "B");
    pdfEndPage(pdf);
    pdfFlattenForm(pdf);
    Close();
    const Picture page(file);
    EXPECT_EQ(page.At(54, 777), kGreen);
    EXPECT_EQ(page.At(54, 752), kGreen);
    EXPECT_THAT(file.Text(), Not(HasSubstr("seen")));
}

TEST_F(Fields, ThatAreRefusedLeaveNoTrace)
{
    AddText("taken", nullptr);
    EXPECT_LT(AddBox("taken", "Yes", false), 0);
    EXPECT_LT(AddText("a.b", nullptr), 0);
    EXPECT_LT(AddText("", nullptr), 0);
    EXPECT_LT(AddBox("box", "", false), 0);
    EXPECT_LT(pdfCreateGroupField(pdf, "own parent", 1), 0);
    EXPECT_LT(pdfCreateRadioButton(pdf, "small", "A", 0, -1, 0, 0, 4.9, 10), 0);
    EXPECT_EQ(pdfGetFieldCount(pdf), 1);
    EXPECT_THAT(errors, ElementsAre(HasSubstr("must be the same"), HasSubstr("period"), HasSubstr("field name"),
                                    HasSubstr("export value"), HasSubstr("Parent field"), HasSubstr("too small")));
}

TEST_F(Fields, RadioButtonsOfOneValueGetNumbersAndKeepTheirDefault)
{
    const int32_t group = AddRadio("pick", "A", false);
    const int32_t second = AddBox(nullptr, "B", false, group);
    AddBox(nullptr, "A", true, group);
    pdfSetCheckBoxDefState(pdf, second, 1);
    EXPECT_EQ(pdfGetCheckBoxDefState(pdf, second), 1);
    Finish();
    EXPECT_EQ(WidgetsOf(file), "pick=/2:/Off pick=/2:/Off pick=/2:/2 ");
    EXPECT_THAT(file.Object("AcroForm/Fields/1"), HasSubstr("/DV/1/Opt[(A)(B)(A)]"));
    EXPECT_THAT(file.Object("AcroForm/Fields/1/Kids/3/AP/D"), HasSubstr("/2 "));
}

TEST_F(Fields, BoxesMayHaveAnyTextForTheirValue)
{
    AddBox("sure", "Not (yet) #1", true);
    Finish();
    EXPECT_EQ(WidgetsOf(file), "sure=/Not (yet) #1:/Not (yet) #1 ");
    EXPECT_THAT(file.Bytes(), HasSubstr("/N<</Not#20#28yet#29#20#231 "));
}

TEST_F(Fields, OfAllKindsCanBeRequiredAndReadOnly)
{
    for (const int32_t field : {AddText("text", nullptr), AddBox("box", "Yes", false), AddRadio("radio", "A", false),
                                pdfCreateSigField(pdf, "signature", -1, 50, 100, 100, 30)}) {
        EXPECT_EQ(pdfSetFieldFlags(pdf, field, PDF_FIELD_FLAG_READ_ONLY | PDF_FIELD_FLAG_REQUIRED, 0), 1);
        EXPECT_EQ(pdfGetFieldFlags(pdf, field) & 3, 3) << field;
    }
    Finish();
    for (const char* const index : {"1", "2", "3", "4"})
        EXPECT_EQ(std::stoi(file.Object("AcroForm/Fields/" + std::string(index) + "/Ff")) & 3, 3) << index;
}

TEST_F(Fields, ChoicesFollowTheirFlags)
{
    const int32_t list = pdfCreateListBox(pdf, "list", 1, -1, 50, 500, 100, 60);
    const int32_t combo = pdfCreateComboBox(pdf, "combo", 0, -1, 50, 400, 100, 20);
    pdfSetFieldFlags(pdf, list, PDF_FIELD_FLAG_MULTI_SELECT, 0);
    for (const int32_t field : {list, combo}) {
        for (const char* const text : {"c", "b", "a", "gone"})
            pdfAddValToChoiceFieldA(pdf, field, nullptr, text, *text != 'b');
        EXPECT_EQ(pdfSetFieldExpValue(pdf, field, 3, "", "", 0), 1);
        EXPECT_EQ(pdfSetFieldExpValue(pdf, field, 0, "a", "", 0), 0);
    }
    EXPECT_EQ(pdfSetFieldExpValue(pdf, combo, 9, "typed", "", 1), 0);
    pdfSetFieldFlags(pdf, combo, PDF_FIELD_FLAG_EDIT, 0);
    EXPECT_EQ(pdfSetFieldExpValue(pdf, combo, 9, "typed", "", 1), 1);
    Finish();
    EXPECT_THAT(file.Object("AcroForm/Fields/1"), HasSubstr("/Opt[(a)(b)(c)]/I[0 2]/V[(c)(a)]"));
    EXPECT_THAT(file.Object("AcroForm/Fields/2"), HasSubstr("/Opt[(c)(b)(a)]/V(typed)"));
}

TEST_F(Fields, OnPagesThatAreWrittenCanBeChangedButNotDeleted)
{
    const int32_t text = AddText("early", "old");
    const int32_t group = AddRadio("page", "1", true);
    for (const char* const value : {"2", "3"}) {
        pdfEndPage(pdf);
        ASSERT_EQ(pdfFlushPages(pdf, 0), 1);
        BeginPage();
        AddBox(nullptr, value, true, group);
    }
    pdfEndPage(pdf);
    pdfSetTextFieldValueExW(pdf, text, u"new");
    EXPECT_EQ(pdfDeleteField(pdf, group), 0);
    EXPECT_EQ(pdfFlattenForm(pdf), 0);
    Close();
    EXPECT_EQ(WidgetsOf(file), "early=new page=/3:/Off page=/3:/Off page=/3:/3 ");
    EXPECT_THAT(file.Object("AcroForm/Fields/2/Kids/1"), HasSubstr("/AP"));
}

TEST_F(Fields, ThatAreDeletedTakeTheActionsAlongThatListedNoOther)
{
    const int32_t outer = pdfCreateGroupField(pdf, "outer", -1);
    const int32_t nested = AddText("nested", "x", pdfCreateGroupField(pdf, "inner", outer));
    const int32_t button = pdfCreateButtonA(pdf, "send", "Send", -1, 300, 700, 80, 20);
    pdfEndPage(pdf);
    BeginPage();
    const int32_t onSecondPage = AddText("leaf", "y", pdfCreateGroupField(pdf, "emptied", -1));
    pdfEndPage(pdf);
    const int32_t submit = pdfCreateSubmitAction(pdf, 0, "http://x/");
    for (const int32_t field : {nested, onSecondPage}) pdfAddFieldToFormAction(pdf, submit, field, 1);
    for (const int32_t action : {submit, pdfCreateHideAction(pdf, nested, 1), pdfCreateJSActionA(pdf, "stays()")})
        pdfAddActionToObj(pdf, PDF_OBJECT_FIELD, PDF_EVENT_MOUSE_UP, action, button);

    EXPECT_EQ(pdfDeleteFieldEx(pdf, "outer"), 1);
    EXPECT_EQ(pdfGetObjActionCount(pdf, PDF_OBJECT_FIELD, button), 2);
    pdfDeletePage(pdf, 2);
    EXPECT_EQ(pdfFindFieldA(pdf, "emptied"), -1);
    Close();
    EXPECT_EQ(WidgetsOf(file), "send=null ");
    EXPECT_THAT(file.Bytes(), AllOf(HasSubstr("stays"), Not(HasSubstr("/SubmitForm")), Not(HasSubstr("/Hide"))));
}

TEST_F(Fields, AreSortedByTheirIndex)
{
    for (const auto& [name, index] : {std::pair("c", 3), {"a", 1}, {"b", 2}})
        pdfSetFieldIndex(pdf, AddText(name, "-"), index);
    EXPECT_EQ(pdfSortFieldsByIndex(pdf), 1);
    Finish();
    EXPECT_EQ(WidgetsOf(file), "a=- b=- c=- ");
}

TEST_F(Fields, CanBeMovedTurnedAndDescribed)
{
    const int32_t field = AddText("city", "Rome");
    const TRect place{100, 200, 180, 220};
    const auto box = [&] { return Record(field).BBox; };
    EXPECT_EQ(pdfSetFieldBBox(pdf, field, &place), 1);
    EXPECT_EQ(pdfSetFieldOrientation(pdf, field, 90), 1);
    EXPECT_THAT((std::array{box().Left, box().Bottom, box().Right, box().Top}), ElementsAre(80, 200, 100, 280));
    EXPECT_EQ(pdfSetFieldOrientation(pdf, field, 0), 1);
    EXPECT_THAT((std::array{box().Left, box().Bottom, box().Right, box().Top}), ElementsAre(100, 200, 180, 220));
    pdfSetFieldMapNameA(pdf, field, "town");
    pdfSetFieldToolTipW(pdf, field, u"Straße");
    Finish();
    EXPECT_THAT(file.Object("AcroForm/Fields/1"), AllOf(HasSubstr("/TM(town)"), HasSubstr("/TU<FEFF0053")));
    EXPECT_THAT(file.Text("-bbox"), testing::ContainsRegex(R"(xMin="10[0-9]\.[0-9]+" yMin="62[^>]*>Rome)"));
}

TEST_F(Fields, RecordsLeadThroughTheTreeAndStayWithinTheirSize)
{
    AddFilledForm("Smith");
    EXPECT_STREQ(Record(0).ValueA, "Smith");
    EXPECT_STREQ(Record(0).FontName, "Helvetica");
    EXPECT_STREQ(Record(5).ValueA, "be");
    const TFieldExRecord button = Record(4);
    EXPECT_THAT((std::array{button.FieldType, button.Checked, button.PageNum}), ElementsAre(PDF_FIELD_CHECK_BOX, 1, 1));

    TFieldExRecord record{.StructSize = sizeof record};
    ASSERT_EQ(pdfGetFieldEx2(button.Parent, &record), 1);
    EXPECT_STREQ(record.NameA, "size");
    ASSERT_EQ(pdfGetFieldEx2(record.Kids[0], &record), 1);
    EXPECT_STREQ(record.ExpValueA, "S");

    record = {.StructSize = sizeof record - 1, .Handle = 77, .Image = 77};
    EXPECT_EQ(pdfGetFieldEx(pdf, 0, &record), 0);
    EXPECT_EQ(record.Handle, 77);
    record.StructSize = offsetof(TFieldExRecord, Barcode);
    EXPECT_EQ(pdfGetPageFieldEx(pdf, 0, &record), 1);
    EXPECT_THAT((std::array{record.Handle, record.Image}), ElementsAre(0, 77));

    TFieldRecord shorter{};
    ASSERT_EQ(pdfGetField(pdf, 5, &shorter), 1);
    EXPECT_EQ(std::string(static_cast<const char*>(shorter.Value), shorter.ValueLen), "be");
    ASSERT_EQ(pdfGetField(pdf, 4, &shorter), 1);
    EXPECT_EQ(std::string(static_cast<const char*>(shorter.Value), shorter.ValueLen), "L");
    EXPECT_THAT((std::array{shorter.Checked, shorter.Parent}), ElementsAre(1, 2));

    TChoiceValueRecord choice{.StructSize = sizeof choice};
    ASSERT_EQ(pdfGetFieldChoiceValue(pdf, 5, 1, &choice), 1);
    EXPECT_STREQ(choice.ValueA, "Rome");
    EXPECT_EQ(pdfGetFieldChoiceValue(pdf, 5, 2, &choice), 0);
}

TEST_F(Fields, WithABarcodeAskForTheExtensionThatHasThem)
{
    TBarcodeRecord barcode{.StructSize = sizeof barcode, .CaptionW = u"Scan", .Resolution = 300, .Symbology = "QRCode"};
    const int32_t field = pdfCreateBarcodeField(pdf, "code", -1, 50, 50, 80, 80, &barcode);
    barcode = {.StructSize = sizeof barcode};
    ASSERT_EQ(pdfGetBarcodeDict(Record(field).Barcode, &barcode), 1);
    EXPECT_STREQ(barcode.Symbology, "QRCode");
    Finish();
    EXPECT_THAT(file.Object("AcroForm/Fields/1/PMD"), HasSubstr("/Symbology/QRCode"));
    EXPECT_THAT(file.Object("AcroForm/Fields/1"), HasSubstr("/MK<</BG[.75294]>>"));
    EXPECT_THAT(file.Object("Extensions"), HasSubstr("/ExtensionLevel 3"));
}

TEST_F(Fields, FormatsAreScriptsThatNoTextCanBreak)
{
    const auto script = [&](int32_t field, int32_t index) {
        uint32_t length = 0;
        int32_t isUnicode = 0, event = 0;
        return static_cast<const char*>(
            pdfGetJavaScriptAction2(pdf, PDF_OBJECT_FIELD, field, index, &length, &isUnicode, &event));
    };
    pdfSetNumberFormat(pdf, AddText("price", nullptr), 1, 2, 3, "\"\\\n", 1);
    pdfSetDateTimeFormat(pdf, AddText("date", nullptr), PDF_DATE_FORMAT_M_D_YY_24H);
    pdfSetDateTimeFormat(pdf, AddText("time", nullptr), PDF_TIME_FORMAT_12H);
    EXPECT_STREQ(script(0, 0), R"(AFNumber_Keystroke(2, 1, 3, 0, "\"\\\x0A", true);)");
    EXPECT_STREQ(script(1, 1), R"(AFDate_FormatEx("m/d/yy HH:MM");)");
    EXPECT_STREQ(script(2, 1), R"(AFTime_Format("1");)");
    EXPECT_EQ(pdfSetDateTimeFormat(pdf, 0, 18), 0);
}

TEST_F(Fields, HaveOneFormatBesideTheScriptsOfTheHost)
{
    const int32_t price = AddText("price", nullptr);
    for (const char* const script :
         {"check()", " AFSpecial_Format( 0 ) ;\n", "AFNumber_Format(2, 0, 0, 0, \"(')\", true)",
          "AFNumber_Format(2, 0, 0, 0, \"\", true); paint()"})
        pdfAddActionToObj(pdf, PDF_OBJECT_FIELD, PDF_EVENT_FORMAT, pdfCreateJSActionA(pdf, script), price);
    pdfSetNumberFormat(pdf, price, PDF_SEPARATOR_POINT_COMMA, 2, PDF_NEGATIVE_MINUS, " EUR", 0);
    pdfSetDateTimeFormat(pdf, price, PDF_TIME_FORMAT_24H);
    Finish();
    EXPECT_THAT(file.Object("AcroForm/Fields/1/AA/F/JS"), HasSubstr("check"));
    EXPECT_THAT(file.Object("AcroForm/Fields/1/AA/F/Next/JS"), HasSubstr("paint"));
    EXPECT_THAT(file.Object("AcroForm/Fields/1/AA/F/Next/Next/JS"), HasSubstr("AFTime_Format"));
    EXPECT_EQ(file.Object("AcroForm/Fields/1/AA/F/Next/Next/Next"), "null\n");
    EXPECT_THAT(file.Object("AcroForm/Fields/1/AA/K/JS"), HasSubstr("AFTime_Keystroke"));
}
