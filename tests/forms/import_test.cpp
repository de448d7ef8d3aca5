#include "tests/import/import_test.h"

#include "core/text/utf.h"
#include "tests/font_files.h"
#include "tests/form_test.h"
#include "tests/picture.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace {

const std::string kDrawing = "/Subtype/Form/BBox[0 0 20 20]";

// A text field in a group that hands its type down, radio buttons whose order isn't that of the page, a list, and a
// field without a widget.
std::string FormFile(const std::string& formEntries = {})
{
    const std::string widget = "/Subtype/Widget/F 4/Rect";
    const std::string states = "/AP<</N<</Off 18 0 R";
    return ThreePages(
        "/AcroForm<</Fields[10 0 R 12 0 R 15 0 R 16 0 R]/DA(/F 9 Tf 0 g)/DR<</Font<</F 9 0 R>>>>" + formEntries + ">>",
        "/Annots[11 0 R 14 0 R 13 0 R 15 0 R]",
        {"<</T(addr)/FT/Tx/Kids[11 0 R]>>",
         "<</T(street)/Parent 10 0 R/V(Elm)/Odd 7" + widget + "[0 80 90 100]/AP<</N 17 0 R>>>>",
         "<</T(size)/FT/Btn/Ff 32768/Opt[(small)(large)]/V/0/Kids[13 0 R 14 0 R]>>",
         "<</Parent 12 0 R/AS/0" + widget + "[0 0 20 20]" + states + "/0 17 0 R>>>>>>",
         "<</Parent 12 0 R" + widget + "[30 0 50 20]" + states + "/1 17 0 R>>>>>>",
         "<</T(city)/FT/Ch/Ff 131072/Opt[[(be)(Berlin)][(ro)(Rome)]]/V(be)" + widget + "[0 25 90 45]>>",
         "<</T(hidden)/FT/Tx/V(kept)>>", StreamOf("1 0 0 rg 0 0 20 20 re f", kDrawing), StreamOf("", kDrawing)});
}

const std::string kGreek = "<FEFF039503BB03AD03BD03B7>"; // Ελένη

// A text field whose appearance says something in a font that has Greek letters too, as the codes 1 to 6, and Hebrew
// ones as the codes 14 to 17. The font for new text lacks them.
std::string FilledField(const std::string& entries, const std::string& shown, bool isLeftToViewers)
{
    const std::string form = isLeftToViewers ? "/NeedAppearances true" : "";
    const std::string font = "/Resources<</Font<</G 12 0 R>>>>";
    return ThreePages(
        "/AcroForm<</Fields[10 0 R]/DA(/F 9 Tf 0 g)/DR<</Font<</F 9 0 R>>>>" + form + ">>", "/Annots[10 0 R]",
        {"<</T(a)/FT/Tx/Subtype/Widget/F 4/Rect[0 0 100 20]/AP<</N 11 0 R>>" + entries + ">>",
         StreamOf("/Tx BMC BT/G 9 Tf 2 6 Td " + shown + "Tj ET EMC", "/Subtype/Form/BBox[0 0 100 20]" + font),
         "<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding<</BaseEncoding/WinAnsiEncoding"
         "/Differences[1/Epsilon/lambda/epsilontonos/nu/eta/Delta 14/uni05D0/uni05DE/uni05D9/uni05E8/uni0645]>>>>"});
}

struct ImportedForm : ImportTest {
    int32_t Load(const std::string& entries)
    {
        const std::string data = "%FDF-1.2\n1 0 obj<</FDF<<" + entries + ">>>>endobj\ntrailer<</Root 1 0 R>>\n%%EOF\n";
        return pdfLoadFDFDataEx(pdf, data.data(), static_cast<uint32_t>(data.size()), nullptr, 0);
    }
};

} // namespace

TEST_F(ImportedForm, IsWrittenAsItWasRead)
{
    Import(FormFile());
    Close();
    EXPECT_EQ(WidgetsOf(file), "addr.street=Elm size=/0:/Off size=/0:/0 city=be ");
    EXPECT_EQ(Picture(file).At(45, 90), kRed);
    EXPECT_THAT(Show("pages/1/Annots/1"), AllOf(HasSubstr("/Odd7"), Not(HasSubstr("/Border"))));
    EXPECT_THAT(Show("pages/1/Annots/4"), Not(HasSubstr("/AP")));
    EXPECT_THAT(Show("trailer/Root/AcroForm/Fields/2/Kids/1"), HasSubstr("/AS/0"));
    EXPECT_THAT(Show("trailer/Root/AcroForm/Fields/4"), HasSubstr("/V(kept)"));
}

TEST_F(ImportedForm, IsFilledByTheHostAndFromFormData)
{
    Import(FormFile());
    EXPECT_EQ(pdfSetTextFieldValueW(pdf, pdfFindFieldA(pdf, "addr.street"), u"Müller", u"", 0), 1);
    EXPECT_EQ(Load("/ID[(other)(file)]/Fields[<</T(size)/V(large)>><</T(city)/V(ro)/SetFf 1>><</T(street)/V(wrong)>>]"
                   "/Annots[<</Subtype/Text/Page 1/Rect[0 0 9 9]/Contents(note)>><</Subtype/Text/Page 7>>]"),
              1)
        << testing::PrintToString(errors);
    EXPECT_EQ(pdfGetErrLogMessageCount(pdf), 3);
    EXPECT_TRUE(pdfGetFieldFlags(pdf, pdfFindFieldA(pdf, "city")) & PDF_FIELD_FLAG_READ_ONLY);
    Close();
    EXPECT_EQ(WidgetsOf(file), "addr.street=Müller size=/1:/1 size=/1:/Off city=ro ");
    EXPECT_THAT(Words(), AllOf(HasSubstr("Müller"), HasSubstr("Rome")));
    EXPECT_THAT(Show("pages/2/Annots/1"), HasSubstr("(note)"));
}

TEST_F(ImportedForm, IsFilledFromFormDataInTheEncodingThatTheyName)
{
    Import(Replaced(FormFile(), "/T(street)", "/T(Stra\337e)"));
    EXPECT_EQ(Load("/Encoding/utf_8/Fields[<</T(addr.Straße)/V(Köln)>><</T(city)/V<FEFF0072006F>>>]"), 1);
    EXPECT_EQ(pdfGetErrLogMessageCount(pdf), 0);
    EXPECT_EQ(Load("/Encoding/Shift_JIS/Fields[<</T(hidden)/V(new)>>]"), 1);
    EXPECT_EQ(pdfGetErrLogMessageCount(pdf), 1);
    Close();
    EXPECT_THAT(Words(), AllOf(HasSubstr("Köln"), HasSubstr("Rome")));
}

TEST_F(ImportedForm, LeavesFreeTextsTheirFont)
{
    Import(ThreePages("/AcroForm<</Fields[10 0 R]/DA(/A 9 Tf)/DR<</Font<</A 9 0 R/B 12 0 R>>>>>>",
                      "/Annots[10 0 R 11 0 R 13 0 R]",
                      {"<</T(a)/FT/Tx/Subtype/Widget/Rect[0 0 90 20]>>",
                       "<</Subtype/FreeText/Rect[0 30 90 50]/DA(/B 9 Tf)/Contents(note)>>",
                       "<</Type/Font/Subtype/Type1/BaseFont/Courier>>",
                       "<</Subtype/FreeText/F 4/Rect[0 60 20 80]/DA(/B 9 Tf)/Contents<FEFF041F>/AP<</N 14 0 R>>>>",
                       StreamOf("1 0 0 rg 0 0 20 20 re f", kDrawing)}));
    EXPECT_EQ(pdfFlattenForm(pdf), 1);
    for (const int32_t text : {0, 1})
        EXPECT_EQ(pdfSetAnnotColor(pdf, text, PDF_ANNOT_COLOR_BACKGROUND, PDF_COLOR_SPACE_RGB, 0x00FFFF), 1);
    Close();
    EXPECT_THAT(Show("pages/1/Annots/1/AP/N/Resources/Font/*"), HasSubstr("/Courier"));
    EXPECT_EQ(Picture(file).At(10, 70), kRed); // no font has its letter, so it keeps its look
    EXPECT_THAT(Show("Root/AcroForm/DR/Font/B"), HasSubstr("/Courier"));
    EXPECT_THAT(Show("Root/AcroForm/DR/Font"), Not(HasSubstr("/A")));
}

TEST_F(ImportedForm, TakesAnotherFontForCharactersWithoutAWidth)
{
    Import(ThreePages("/AcroForm<</Fields[10 0 R]/DA(/A 9 Tf)/DR<</Font<</A 11 0 R>>>>>>", "/Annots[10 0 R]",
                      {"<</T(a)/FT/Tx/Subtype/Widget/Rect[0 0 90 20]>>",
                       "<</Type/Font/Subtype/TrueType/BaseFont/Odd/FirstChar 65/LastChar 66/Widths[600 0]>>"}));
    pdfSetTextFieldValueExA(pdf, 0, "BA");
    Close();
    EXPECT_THAT(Show("pages/1/Annots/1/AP/N/Resources/Font/*"), HasSubstr("/Helvetica"));
}

TEST_F(ImportedForm, ShowsTheCharactersOfAValueWhateverTheirCodesAreInItsFont)
{
    for (const std::string encoding : {"", "/Encoding/MacRomanEncoding", "/Encoding/WinAnsiEncoding",
                                       "/Encoding<</Differences[1/eacute 160/Euro 233/x]>>",
                                       "/Encoding<</Differences[39/quotesingle 223/germandbls]>>"}) {
        Import(ThreePages("/AcroForm<</Fields[10 0 R 12 0 R]/DA(/A 9 Tf)/DR<</Font<</A 11 0 R>>>>>>",
                          "/Annots[10 0 R 12 0 R]",
                          {"<</T(a)/FT/Tx/Subtype/Widget/Rect[0 0 90 20]>>",
                           "<</Type/Font/Subtype/Type1/BaseFont/Helvetica" + encoding + ">>",
                           "<</T(b)/FT/Tx/Subtype/Widget/Rect[0 30 90 50]>>"}));
        pdfSetTextFieldValueW(pdf, 0, u"1\u00A0000 caf\u00E9s", u"", 0);
        pdfSetTextFieldValueW(pdf, 1, u"Stra\u00DFe", u"", 0);
        Close();
        EXPECT_THAT(Words(), AllOf(HasSubstr("1 000 cafés"), HasSubstr("Straße"))) << encoding;
    }
}

TEST_F(ImportedForm, KeepsAWidgetThatIsTheParentOfOneOnAnEarlierPage)
{
    const std::string widget = "/Subtype/Widget/Rect[0 0 90 20]";
    Import(Replaced(
        ThreePages("/AcroForm<</Fields[10 0 R]>>", "/Annots[11 0 R]",
                   {"<</T(a)/FT/Tx/V(value)/Kids[11 0 R]" + widget + ">>", "<</Parent 10 0 R" + widget + ">>"}),
        "/Contents 7 0 R", "/Annots[10 0 R]"));
    Close();
    EXPECT_EQ(WidgetsOf(file), "a=value a=value ");
}

TEST_F(ImportedForm, TakesNoAppearanceForAParent)
{
    Import(ThreePages({}, "/Annots[10 0 R]",
                      {"<</T(a)/FT/Tx/Parent 11 0 R/Subtype/Widget/Rect[0 0 20 20]/AP<</N 11 0 R>>>>",
                       StreamOf("1 0 0 rg 0 0 20 20 re f", kDrawing)}));
    Close();
    EXPECT_EQ(Picture(file).At(10, 10), kRed);
}

TEST_F(ImportedForm, JoinsFieldsThatAgreeAndRenamesOthers)
{
    Import(FormFile());
    Import(Replaced(Replaced(FormFile(), "(Elm)", "(Oak)"), "/Ff 131072", "/Ff 000000"));
    Import(Replaced(Replaced(FormFile(), "/V(Elm)", "/X(Elm)"), "/V/0", "/V/1"));
    Close();
    EXPECT_THAT(WidgetsOf(file),
                testing::MatchesRegex("addr.street=Elm size=/0:/Off size=/0:/0 city=be "
                                      "addr.street_[0-9]+=Oak size_[0-9]+=/0:/Off size_[0-9]+=/0:/0 city_[0-9]+=be "
                                      "addr.street_[0-9]+=null size_[0-9]+=/1:/1 size_[0-9]+=/1:/0 city=be "));
    EXPECT_THAT(Show("trailer/Root/AcroForm/Fields/4/T"), testing::StartsWith("(size_"));
    EXPECT_THAT(Show("trailer/Root/AcroForm/Fields/5/T"), testing::StartsWith("(city_"));
}

TEST_F(ImportedForm, GetsNewNamesThatNoneOfItsFieldsHas)
{
    const std::string widget = "/FT/Tx/Subtype/Widget/Rect[0 0 90 20]";
    const std::string bill =
        ThreePages("/AcroForm<</Fields[10 0 R]>>", "/Annots[10 0 R]", {"<</T(net)/V(1)" + widget + ">>"});
    std::string older = bill;
    for (const char* const value : {"(2)", "(3)", "(4)"}) {
        Import(Replaced(bill, "(1)", value));
        Import(older);
        EXPECT_EQ(pdfCheckFieldNames(pdf), -1);
        Close();
        older = file.Bytes();
    }
    EXPECT_THAT(WidgetsOf(file), testing::MatchesRegex("net=4 net_[0-9_]+=3 net_[0-9_]+=2 net_[0-9_]+=1 "));
}

TEST_F(ImportedForm, SharesItsSumsWithCopiesAndKeepsThemBesideOthers)
{
    const std::string text = "/FT/Tx/Subtype/Widget/F 4/Rect[0 0 90 20]";
    const std::string total =
        "<</T(total)/V(119)" + text + R"(/AA<</C<</S/JavaScript/JS(AFSimple_Calculate\("SUM", "net, tax"\))>>>>>>)";
    const std::string bill =
        ThreePages("/AcroForm<</Fields[10 0 R 11 0 R 12 0 R]/CO[10 0 R]>>", "/Annots[10 0 R 11 0 R 12 0 R]",
                   {total, "<</T(net)/V(100)" + text + ">>", "<</T(tax)/V(19)" + text + ">>"});
    Import(bill);
    Import(bill);
    Import(Replaced(Replaced(bill, "(100)", "(200)"), "(119)", "(219)"));
    Close();
    EXPECT_THAT(WidgetsOf(file), testing::MatchesRegex("(total=119 net=100 tax=19 ){2}"
                                                       "total_[0-9]+=219 net_[0-9]+=200 tax=19 "));
    EXPECT_THAT(Show("Root/AcroForm/Fields/1"), HasSubstr("/AA"));
    EXPECT_THAT(Show("pages/7/Annots/1"), Not(HasSubstr("/AA"))); // which would add up the first bill
}

TEST_F(ImportedForm, IsFlattenedWithItsValuesWhenViewersWereToDrawThem)
{
    Import(Replaced(FormFile("/NeedAppearances true"), "/V(Elm)", "/V(Oak)"));
    EXPECT_EQ(pdfFlattenForm(pdf), 1);
    Close();
    EXPECT_THAT(Words(), AllOf(HasSubstr("Oak"), HasSubstr("Berlin")));
}

TEST_F(ImportedForm, IsDrawnForViewersBesideOneWithItsOwnLooks)
{
    const std::string left = Replaced(FormFile("/NeedAppearances true"), "/V(Elm)", "/V(Oak)");
    for (const int drawnPage : {1, 4}) {
        Import(drawnPage == 1 ? FormFile() : left);
        EXPECT_EQ(pdfGetNeedAppearance(pdf), drawnPage == 4);
        Import(drawnPage == 1 ? left : FormFile());
        EXPECT_EQ(pdfGetNeedAppearance(pdf), 0);
        Close();
        EXPECT_EQ(Picture(file, drawnPage).At(45, 90), kRed);
        EXPECT_THAT(Words(), HasSubstr("Oak"));
    }
}

TEST_F(ImportedForm, KeepsWhatSaysItsValuesWhenViewersDoNotDrawThemAnyMore)
{
    const std::string script = "/AA<</F<</S/JavaScript/JS(format)>>>>";
    const struct {
        std::string Entries, Shown, Expected;
    } cases[] = {
        {"/V(1234.5)" + script, "(1.234,50 \200)", "1.234,50 €"},
        {"/V(0.25)" + script, "(25 %)", "25 %"},
        {"/V(1234567890)" + script, "(\\(123\\) 456-7890)", "(123) 456-7890"},
        {"/V(1234567891)" + script, "(\\(123\\) 456-7890)", "1234567891"},
        {"/V(-5)" + script, "(5,00)", "-5"},
        {"/V(5)" + script, "(5,00-)", " 5 "},
        {"/V(5)", "(\2555)", " 5 "}, // with a soft hyphen for a minus
        {"/V(1)" + script, "(1.000)", "one 1 two"},
        {"/V(.5)" + script, "($5.00)", " .5 "},
        {"/V(.5)" + script, "($.50)", "$.50"},
        {"/V(1.12.2024)" + script, "(11.2.2024)", "1.12.2024"},
        {"/V(5.3.24)" + script, "(05.03.2024)", "05.03.2024"},
        {"/V(19.95)", "(19.9)", "19.95"},
        {"/V(12)", "(1-2)", "12"},
        {"/V(Christopher)/MaxLen 5", "(Christopher)", "Christopher"},
        {"/V(Christopher)/MaxLen 5", "(Chris)", "Christopher"},
        {"/V" + kGreek, "(\001\002\003\004\005)", "Ελένη"},
        {"/V<FEFF039403AD03BD03B7>", "(\006\003\004\005)", "ένη"}, // Δένη, whose Δ the font takes for a sign
        {"/V(secret)/Ff 8192", "(secret)", "******"},
        {"/DV(Germany)", "()", "one two"},
    };
    for (const auto& [entries, shown, expected] : cases) {
        for (const bool isFlattened : {false, true}) {
            Import(FilledField(entries, shown, true));
            if (isFlattened)
                pdfFlattenForm(pdf);
            else
                Import(FormFile());
            Close();
            EXPECT_THAT(Words(), HasSubstr(expected)) << entries << isFlattened;
        }
    }
    // A new value ends where the program counts on it.
    for (const auto& [value, expected] : {std::pair("1234", "1,234.00 two"), std::pair("12345", "one 1234 two")}) {
        Import(FilledField("/V(1234)/MaxLen 4" + script, "(1,234.00)", false));
        pdfSetTextFieldValueExA(pdf, 0, value);
        pdfSetFieldColor(pdf, 0, PDF_FIELD_COLOR_TEXT, PDF_COLOR_SPACE_RGB, 0x0000FF);
        Close();
        EXPECT_THAT(Words(), HasSubstr(expected));
    }
    EXPECT_TRUE(errors.empty()) << testing::PrintToString(errors);
}

// Its letters stand in the order of their glyphs.
TEST_F(ImportedForm, KeepsHebrewOnlyWhereItSaysTheValue)
{
    const std::string amir123 = "05D005DE05D905E80020003100320033", amirMi = "05D005DE05D905E8002005DE05D9",
                      amir12 = "05D005DE00200031002005D905E800200032";
    std::string huge; // beyond all numbers
    for (int i = 0; i < 40; ++i) huge += "1 0 0 1000000000 0 0 cm ";
    const struct {
        std::string Value, Shown;
        bool IsKept;
    } cases[] = {
        {amir123, "(123 \021\020\017\016)", true},
        {amir123, "(\021\020\017\016)Tj 0 -9 Td(123)", true},
        {amir123, "(132 \021\020\017\016)", false},
        {amir123, "(123 \021\020\016\017)", false}, // another name of the same letters
        {amirMi, "(\020\017 \021\020\017\016)", true},
        {amirMi, "(\021\020\017\016)Tj 0 -9 Td(\020\017)", true},
        {amirMi, "(\021\020\017\016 \020\017)", false},
        {amir12, "(2 \021\020 1 \017\016)", true},
        {amir12, "(1 \021\020 2 \017\016)", false},
        {amirMi, "(\020\017)Tj ET BT 40 6 Td(\021\020\017\016)", true}, // each word by itself
        {amir123, "(\021\020\017\016)Tj -9 0 Td(3)Tj -9 0 Td(2)Tj -9 0 Td(1)", true},
        {amir123, "(\021\020\017\016)Tj -9 0 Td(1)Tj -9 0 Td(2)Tj -9 0 Td(3)", false}, // shows 321
        {amir123, huge + "(1)", false},
        {"05D005DE00AD05D905E8", "(\021\020-\017\016)", true},                  // with a soft hyphen
        {amir123, "-1 0 0 -1 99 9 cm(123 )Tj 20 0 Td(\021\020\017\016)", true}, // turned
        {amir123, "-1 0 0 -1 99 9 cm(\021\020\017\016)Tj 20 0 Td(321)", false},
        {"064506450020003100320030002D00330034", "(34-120 \022\022)",
         true}, // an Arabic letter turns the groups of a number
        {"05D005DE05D9002000610062002C002000630064002005E8", "(ab, \020\017\016)Tj 0 -9 Td(\021 cd)",
         true}, // the words on both sides of the comma keep it with them
    };
    for (const auto& [value, shown, isKept] : cases) {
        Import(FilledField("/V<FEFF" + value + ">", shown, true));
        pdfFlattenForm(pdf);
        Close();
        EXPECT_EQ(Words().find("??") == std::string::npos, isKept) << value << shown;
    }
}

TEST_F(ImportedForm, KeepsJapaneseBesideAPicture)
{
    // Its font names another dash than keyboards write, and a variant of a letter.
    const std::string form = FilledField("/V<FEFF67714EACFF5E>", "<67714EACDB40DD00301C>Tj/P Do()", true);
    Import(Replaced(form.substr(0, form.rfind("/Encoding")), "/Subtype/Type1/BaseFont/Helvetica",
                    "/Subtype/Type0/BaseFont/IPAGothic/Encoding/UniJIS-UCS2-H/DescendantFonts[<</Type/Font"
                    "/Subtype/CIDFontType2/BaseFont/IPAGothic/CIDSystemInfo<</Registry(Adobe)/Ordering(Japan1)"
                    "/Supplement 2>>>>]>>\nendobj"));
    EXPECT_EQ(pdfFlattenForm(pdf), 1);
    Close();
    EXPECT_THAT(Words(), HasSubstr("東京"));
}

// They may say an older value.
TEST_F(ImportedForm, KeepsNoLettersThatItsFontDoesNotName)
{
    const std::string form = FilledField("/V" + kGreek, "(abcde)", true);
    Import(Replaced(form, "/BaseFont/Helvetica/Encoding<<", "/BaseFont/X/FontDescriptor<</FontFile 11 0 R>>/X<<"));
    EXPECT_EQ(pdfFlattenForm(pdf), 1);
    Close();
    EXPECT_THAT(Words(), HasSubstr("?????"));
}

TEST_F(ImportedForm, DrawsListsAnewWhoseSelectionMayBeOld)
{
    const std::string entries = "/Opt[" + kGreek + "(Rome)]/V(Rome)/DA(/F 8 Tf 0 g)";
    Import(Replaced(FilledField(entries, "(\001\002\003\004\005 Rome)", true), "/FT/Tx", "/FT/Ch"));
    EXPECT_EQ(pdfFlattenForm(pdf), 1);
    Close();
    EXPECT_EQ(Picture(file).At(90, 15), kWhite);
    EXPECT_NE(Picture(file).At(90, 5), kWhite);
}

TEST_F(ImportedForm, ShowsAChoiceThatStandsFarDownAList)
{
    const std::string entries = "/Opt[(Austria)(Belgium)(Chile)(Denmark)(Estonia)]/DA(/F 8 Tf 0 g)";
    const struct {
        const char *Entries, *Shown;
    } kCases[] = {{"/V(Austria)", "Austria Belgium "},
                  {"/V(Belgium)/TI 3", "Belgium Chile "},
                  {"/V(Denmark)/TI 3", "Denmark Estonia "},
                  {"/V[(Estonia)(Denmark)]", "Chile Denmark "},
                  {"/V(Estonia)", "Denmark Estonia "}};
    for (const auto& [more, shown] : kCases) {
        Import(Replaced(FilledField(entries + more, "(old)", true), "/FT/Tx", "/FT/Ch"));
        EXPECT_EQ(pdfFlattenForm(pdf), 1);
        Close();
        EXPECT_THAT(Words(), testing::StartsWith("one " + std::string(shown) + "two")) << more;
    }
}

TEST_F(ImportedForm, LosesOnlyTheLettersThatNoFontHas)
{
    const struct {
        const char16_t *Value, *Expected;
    } cases[] = {
        {u"Привет 中", u"Привет ?"},  {u"Ελένη\u200B\uFEFF", u"Ελένη"}, {u"1\u202F234,56 €", u"1 234,56 €"},
        {u"\u200Fשלום", u"שלום"},     {u"Kauf\u00ADhaus", u"Kaufhaus"}, {u"\u00AD500", u"-500"},
        {u"E-\u00ADMail", u"E-Mail"}, {u"\u00AD\u00ADhelp", u"--help"},
    };
    pdfAddFontSearchPathA(pdf, kDejaVuDirectory.c_str(), 0);
    for (const auto& [value, expected] : cases) {
        Import(FilledField("/V(old)", "(old)", false));
        EXPECT_EQ(pdfSetTextFieldValueExW(pdf, 0, value), 1);
        pdfFlattenForm(pdf);
        Close();
        EXPECT_THAT(Words(), HasSubstr(DOCDRV::ConvUTF16ToUTF8(expected)));
    }
    // No font has the letters of both choices.
    pdfAddFontSearchPathA(pdf, "/usr/share/fonts/opentype/ipafont-gothic", 0);
    const std::string entries = "/Opt[<FEFF05D005D505DF><FEFF67714EAC>]/DA(/F 5 Tf 0 g)";
    Import(Replaced(FilledField(entries, "(old)", true), "/FT/Tx", "/FT/Ch"));
    pdfFlattenForm(pdf);
    Close();
    EXPECT_THAT(Words(), AllOf(HasSubstr("און"), HasSubstr("東京")));
}

TEST_F(ImportedForm, SwitchesButtonsOfPagesThatComeAfterItWasFilled)
{
    const auto button = [](const std::string& field, const std::string& state, const std::string& name) {
        return "<</Subtype/Widget/F 4/Rect[0 0 20 20]/Parent " + field + " 0 R/AS/" + state + "/AP<</N<</Off 11 0 R/" +
               name + " 11 0 R>>>>>>";
    };
    const std::string page = "<</Type/Page/Parent 2 0 R/MediaBox[0 0 100 100]/Annots";
    const std::string form = FileOf(
        {"<</Type/Catalog/Pages 2 0 R/AcroForm<</Fields[5 0 R 6 0 R]>>>>", "<</Type/Pages/Count 2/Kids[3 0 R 4 0 R]>>",
         page + "[7 0 R 8 0 R]>>", page + "[9 0 R 10 0 R]>>", "<</T(ok)/FT/Btn/V/Yes/Kids[7 0 R 9 0 R]>>",
         "<</T(size)/FT/Btn/Ff 32768/V/B/Kids[8 0 R 10 0 R]>>", button("5", "Yes", "Yes"), button("6", "Off", "A"),
         button("5", "Yes", "Yes"), button("6", "B", "B"), StreamOf("", kDrawing)});
    for (const bool isSwitched : {false, true}) {
        Create();
        Open(form);
        ImportOntoNewPage(1);
        EXPECT_EQ(pdfSetCheckBoxState(pdf, pdfFindFieldA(pdf, "ok"), !isSwitched), 1);
        EXPECT_EQ(pdfSetFieldExpValueEx(pdf, pdfFindFieldA(pdf, "size"), 0, isSwitched, 0), 1);
        ImportOntoNewPage(2);
        Close();
        EXPECT_EQ(Show("pages/*/Annots/*/AS"), isSwitched ? "/Off/A/Off/Off" : "/Yes/Off/Yes/B");
    }
    Create();
    Open(form);
    ImportOntoNewPage(1);
    EXPECT_EQ(Load("/Fields[<</T(ok)/V/Off>><</T(size)/V/B>>]"), 1);
    ImportOntoNewPage(2);
    Close();
    EXPECT_EQ(Show("pages/*/Annots/*/AS"), "/Off/Off/Off/B");
    // Both buttons of the group are on in this file.
    Create();
    Open(Replaced(form, "/AS/Off", "/AS/A"));
    ImportOntoNewPage(1);
    EXPECT_EQ(pdfSetFieldExpValueEx(pdf, pdfFindFieldA(pdf, "size"), 0, 1, 0), 1);
    ImportOntoNewPage(2);
    Close();
    EXPECT_EQ(Show("pages/*/Annots/*/AS"), "/Yes/A/Yes/Off");
}

TEST_F(ImportedForm, ListsAFontForViewersThatOnlyAnAppearanceHas)
{
    Import(FilledField("/V" + kGreek + "/DA(/G 9 Tf 0 g)/DR<</Font<</F 9 0 R>>>>", "(\\001)", true));
    Close();
    EXPECT_THAT(Show("pages/1/Annots/1"), Not(HasSubstr("/DR")));
    const std::string name = FindGroup(Show("pages/1/Annots/1/DA"), R"x((/[A-Za-z0-9]+?)9Tf)x");
    EXPECT_THAT(Show("trailer/Root/AcroForm/DR/Font" + name), HasSubstr("/epsilontonos"));

    // An embedded one may have the letters of this value alone.
    const std::string form = FilledField("/V" + kGreek + "/DA(/G 9 Tf 0 g)", "(\\001)", true);
    Import(Replaced(form, "/BaseFont/Helvetica/Encoding<<", "/FontDescriptor<</FontFile 11 0 R>>/Encoding<<"));
    Close();
    EXPECT_THAT(Show("trailer/Root/AcroForm/DR/Font"), Not(HasSubstr(name)));
}

TEST_F(ImportedForm, KeepsItsTextWhenItsLookChanges)
{
    for (const std::string& shown : {"/V" + kGreek, std::string("/V(1234.5)")}) {
        const bool isGreek = shown.ends_with('>');
        Import(FilledField(shown, isGreek ? "(\001\002\003\004\005)" : "(1.234,50 \200)", false));
        EXPECT_EQ(pdfSetFieldColor(pdf, 0, PDF_FIELD_COLOR_BACKGROUND, PDF_COLOR_SPACE_RGB, 0x0000FF), 1);
        EXPECT_EQ(pdfSetFieldBorderWidth(pdf, 0, 2), 1);
        if (isGreek) pdfSetTextFieldValueExW(pdf, 0, u"Ελένη"); // as before
        Close();
        EXPECT_THAT(Words(), HasSubstr(isGreek ? "Ελένη" : "1.234,50 €"));
        EXPECT_EQ(Picture(file).At(90, 10), isGreek ? kWhite : kRed); // no other font has the letters
    }
    Import(FilledField("/DV(Germany)", "(Germany)", false));
    EXPECT_EQ(pdfSetFieldBorderWidth(pdf, 0, 2), 1);
    Close();
    EXPECT_THAT(Words(), HasSubstr("Germany"));
    Import(FilledField("/V(Germany)/DV(Germany)", "(Germany)", false));
    EXPECT_EQ(pdfSetTextFieldValueExA(pdf, 0, ""), 1);
    Close();
    EXPECT_THAT(Words(), Not(HasSubstr("Germany")));
}

TEST_F(ImportedForm, KeepsTheTextOfAChoiceThatIsSelectedAgain)
{
    for (const int32_t choice : {0, 1}) {
        const std::string entries = "/Ff 131072/Opt[" + kGreek + "(Rome)]/V" + kGreek;
        Import(Replaced(FilledField(entries, "(\001\002\003\004\005)", false), "/FT/Tx", "/FT/Ch"));
        EXPECT_EQ(pdfSetFieldExpValueEx(pdf, 0, choice, 1, 0), 1);
        pdfFlattenForm(pdf);
        Close();
        EXPECT_EQ(Words(), choice == 0 ? "one Ελένη two three " : "one Rome two three ");
    }
}

TEST_F(ImportedForm, IsDrawnWithTheFontsOfTheHostOrLeftToViewersWhereItsOwnLackLetters)
{
    const std::u16string value = u"Łódź Привет";
    for (const bool hasFonts : {false, true}) {
        for (const bool isFlattened : {false, true}) {
            if (hasFonts) pdfAddFontSearchPathA(pdf, kDejaVuDirectory.c_str(), 0);
            Import(FilledField("/V(old)", "(old)", false));
            EXPECT_EQ(pdfSetTextFieldValueExW(pdf, 0, value.c_str()), 1);
            if (isFlattened) pdfFlattenForm(pdf);
            Close();
            EXPECT_EQ(errors.empty(), hasFonts);
            errors.clear();
            if (hasFonts || isFlattened)
                EXPECT_THAT(Words(), HasSubstr(hasFonts ? "Łódź Привет" : "d? ??????"));
            else
                EXPECT_THAT(Show("pages/1/Annots/1"), AllOf(HasSubstr("/V"), Not(HasSubstr("/AP"))));
        }
    }
    EXPECT_THAT(OutputOf("pdffonts " + std::string(file.Path())), HasSubstr("+DejaVuSans"));
}

TEST_F(ImportedForm, ShowsTickedBoxesWhoseStateHasNoDrawing)
{
    Import(ThreePages("/AcroForm<</Fields[10 0 R]>>", "/Annots[10 0 R]",
                      {"<</T(a)/FT/Btn/Subtype/Widget/F 4/Rect[0 0 20 20]/V/Yes/AS/Yes/MK<</CA(n)>>"
                       "/AP<</N<</Off 11 0 R/ja 11 0 R>>>>>>",
                       StreamOf(" ", "/Subtype/Form/BBox[0 0 20 20]")}));
    EXPECT_EQ(pdfFlattenForm(pdf), 1);
    Close();
    EXPECT_NE(Picture(file).At(10, 10), kWhite);
}

TEST_F(ImportedForm, CanBeChangedWhateverItsWidgetsSayThemselves)
{
    const std::string widget = "/Subtype/Widget/F 4/Rect[0 ";
    Import(ThreePages("/AcroForm<</Fields[10 0 R 12 0 R 13 0 R 14 0 R]>>", "/Annots[11 0 R 12 0 R 13 0 R 14 0 R]",
                      {"<</T(a)/FT/Tx/Kids[11 0 R]>>", "<</Parent 10 0 R/Ff 4096" + widget + "0 100 20]>>",
                       "<</T(b)/FT/Ch/Ff 131072/Opt[[()(Choose)][(be)(Berlin)]]" + widget + "20 100 40]>>",
                       "<</T(c)/FT/Btn" + widget + "40 20 60]>>",
                       "<</T(d)/FT/Tx/DA(/X 12 Tf)/DR<</Font<</X 15 0 R>>>>" + widget + "60 100 80]>>",
                       "<</Type/Font/Subtype/Type1/BaseFont/Courier>>"}),
           0.5);
    const int32_t secret = pdfFindFieldA(pdf, "a"), text = pdfFindFieldA(pdf, "d");
    pdfSetTextFieldValueExA(pdf, secret, "secret");
    pdfSetFieldFlags(pdf, secret, PDF_FIELD_FLAG_PASSWORD, 0);
    pdfSetFieldExpValueEx(pdf, pdfFindFieldA(pdf, "b"), 1, 1, 0);
    pdfSetCheckBoxState(pdf, pdfFindFieldA(pdf, "c"), 1);
    pdfSetTextFieldValueExA(pdf, text, "plain");
    Close();
    EXPECT_THAT(Words(), AllOf(HasSubstr("******"), HasSubstr("Berlin"), HasSubstr("plain")));
    EXPECT_EQ(Show("pages/1/Annots/2/Opt"), "[[()(Choose)][(be)(Berlin)]]");
    EXPECT_THAT(Show("pages/1/Annots/3/AP/N/Yes/Resources/Font/*"), HasSubstr("/ZapfDingbats"));
    EXPECT_THAT(Show("pages/1/Annots/4/AP/N/Resources/Font/*"), HasSubstr("/Courier"));
    EXPECT_THAT(Show("pages/1/Annots/4/DA"), HasSubstr("6Tf"));
}

TEST_F(ImportedForm, BeginsAnewWithPagesThatComeAfterFlattening)
{
    const std::string field = "/FT/Tx/Subtype/Widget/Rect[0 0 90 20]>>";
    Create();
    Open(Replaced(ThreePages("/AcroForm<</Fields[10 0 R 11 0 R]/DA(/F 9 Tf)/DR<</Font<</F 9 0 R>>>>>>",
                             "/Annots[10 0 R]", {"<</T(a)" + field, "<</T(b)" + field}),
                  "/Contents 7 0 R", "/Annots[11 0 R]"));
    ImportOntoNewPage(1);
    pdfFlattenForm(pdf);
    ImportOntoNewPage(2);
    Close();
    EXPECT_THAT(Show("trailer/Root/AcroForm"), AllOf(HasSubstr("/DA(/F9Tf)"), HasSubstr("/DR<</Font<</F")));
}

TEST_F(ImportedForm, WithXFADataCanBeChangedOnceThatIsDeleted)
{
    Import(FormFile("/XFA[(template) 18 0 R]"));
    const int32_t street = pdfFindFieldA(pdf, "addr.street");
    EXPECT_EQ(pdfSetTextFieldValueExA(pdf, street, "new"), 0);
    pdfDeleteXFAForm(pdf);
    EXPECT_EQ(pdfSetTextFieldValueExA(pdf, street, "new"), 1);
    Close();
    EXPECT_THAT(Show("trailer/Root/AcroForm"), Not(HasSubstr("/XFA")));
}

TEST_F(ImportedForm, LosesItsSignatureAndKeepsThePictureForFlattening)
{
    const std::string signedFile =
        ThreePages("/AcroForm<</Fields[10 0 R 12 0 R]/SigFlags 3>>", "/Annots[10 0 R 12 0 R]",
                   {"<</T(done)/FT/Sig/Subtype/Widget/F 4/Rect[0 0 20 20]/AP<</N 11 0 "
                    "R>>/V<</Contents<3082>/ByteRange[0 1 2 3]/Name(Ann)>>>>",
                    StreamOf("1 0 0 rg 0 0 20 20 re f", kDrawing),
                    "<</T(open)/FT/Sig/Subtype/Widget/Rect[0 0 0 0]/SV<</Ff 1>>>>"});
    Import(signedFile);
    TFieldExRecord field{.StructSize = sizeof field};
    TSigDictRecord signature{.StructSize = sizeof signature};
    pdfGetFieldEx(pdf, 0, &field);
    ASSERT_EQ(pdfGetSigDict(field.Signature, &signature), 1);
    EXPECT_STREQ(signature.NameA, "Ann");
    Close();
    EXPECT_THAT(errors, ElementsAre(HasSubstr("digital signatures")));
    EXPECT_THAT(file.Bytes(), AllOf(Not(HasSubstr("/ByteRange")), HasSubstr("/SV<<")));
    EXPECT_EQ(Picture(file).At(10, 10), kWhite);

    Import(signedFile);
    pdfFlattenForm(pdf);
    Close();
    EXPECT_EQ(Picture(file).At(10, 10), kRed);
}

TEST_F(ImportedForm, EndsWhereItsTreesRunInCircles)
{
    Import(
        ThreePages("/AcroForm<</Fields[10 0 R]>>/Outlines<</First 13 0 R>>/OCProperties<</OCGs[]/D<</Order 14 0 R>>>>",
                   "/Annots[12 0 R 12 0 R]",
                   {"<</T(a)/Parent 11 0 R/Kids[11 0 R]>>", "<</T(b)/FT/Tx/Parent 10 0 R/Kids[10 0 R 12 0 R]>>",
                    "<</Subtype/Widget/Rect[0 0 9 9]/Parent 11 0 R>>", "<</Title(loop)/First 13 0 R/Next 13 0 R>>",
                    "[14 0 R 14 0 R]"}));
    EXPECT_EQ(pdfGetBookmarkCount(pdf), 1);
    Close();
    EXPECT_EQ(WidgetsOf(file), "a.b=null a.b=null ");
}

TEST_F(ImportedForm, KeepsFieldsBelowAParentThatTheyDoNotName)
{
    Import(ThreePages("/AcroForm<</Fields[10 0 R]>>", "/Annots[12 0 R]",
                      {"<</T(a)/Kids[11 0 R]>>", "<</T(b)/Kids[12 0 R]>>",
                       "<</T(c)/FT/Tx/V(value)/Subtype/Widget/Rect[0 0 90 20]>>"}));
    Close();
    EXPECT_EQ(WidgetsOf(file), "a.b.c=value ");
}

TEST_F(ImportedForm, KeepsFieldsThatAreStreams)
{
    Import(ThreePages("/AcroForm<</Fields[10 0 R]>>", "/Annots[11 0 R]",
                      {StreamOf("", "/T(a)/FT/Tx/V(value)/Kids[11 0 R]"),
                       StreamOf("", "/Parent 10 0 R/Subtype/Widget/F 4/Rect[0 0 20 20]/AP<</N 12 0 R>>"),
                       StreamOf("1 0 0 rg 0 0 20 20 re f", kDrawing)}));
    Close();
    EXPECT_EQ(WidgetsOf(file), "a=value ");
    EXPECT_EQ(Picture(file).At(10, 10), kRed);
}
