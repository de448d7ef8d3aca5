#include "tests/annotations/annotations_test.h"
#include "tests/font_files.h"
#include "tests/picture.h"

using namespace testing;

namespace {

constexpr std::string_view kNotes = R"(%PDF-1.7
1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj
2 0 obj<</Type/Pages/Kids[3 0 R]/Count 1/MediaBox[0 0 300 300]>>endobj
3 0 obj<</Type/Page/Parent 2 0 R/Contents 4 0 R/Resources 9 0 R/Annots[5 0 R 6 0 R 7 0 R 8 0 R
<</Subtype/FreeText/Contents<FEFF0645>/DA(/Helv 9 Tf 0 g)/Rect[20 250 88 270]>>]>>endobj
4 0 obj<</Length 41>>stream
BT/Helv 10 Tf 22 206 Td(marked text)Tj ET
endstream endobj
5 0 obj<</Subtype/FreeText/F 4/IT/FreeTextTypewriter/Contents(FreeText content)/DA(/Helv 9 Tf 0 g)/Rect[20 20 88 30]
/AP<</N 10 0 R>>>>endobj
6 0 obj<</Subtype/FreeText/F 4/Border[0 0 0]/Contents(doesn't work)/DA(/Cour 12 Tf 0 g)/Rect[20 60 87 76.3]
/AP<</N 10 0 R>>>>endobj
7 0 obj<</Subtype/FreeText/F 4/Border[0 0 0]/DA(/Helv 10 Tf 0 g)/Rect[20 100 88 110]/AP<</N 10 0 R>>>>endobj
8 0 obj<</Subtype/Square/F 4/C[1 1 .5]/IC[1 1 .5]/Rect[20 200 88 220]/AP<</N 11 0 R>>>>endobj
9 0 obj<</Font<</Helv<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>>>/ExtGState<</X<</BM/Multiply>>>>>>endobj
10 0 obj<</Type/XObject/Subtype/Form/BBox[0 0 68 10]/Resources 9 0 R/Length 49>>stream
BT /Helv 9 Tf 0 2 Td (FreeText content) Tj ET   
endstream endobj
11 0 obj<</Type/XObject/Subtype/Form/BBox[0 0 68 20]/Resources 9 0 R/Length 33>>stream
/X gs 1 1 .5 rg 0 0 68 20 re f   
endstream endobj
trailer<</Root 1 0 R>>
)";

// Each shows something that its entries don't tell: a line to what it's about, styles of text, a cloud, a caption, its
// colour, the code page of its letters.
constexpr std::string_view kDrawings = R"(%PDF-1.7
1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj
2 0 obj<</Type/Pages/Kids[3 0 R]/Count 1/MediaBox[0 0 300 300]>>endobj
3 0 obj<</Type/Page/Parent 2 0 R/Annots[
<</Subtype/FreeText/CL[9 9 20 20]/Contents(A)/DA(/F 9 Tf 0 g)/Rect[0 0 68 20]/AP<</N 4 0 R>>>>
<</Subtype/FreeText/Contents(A B)/DA(/F 9 Tf 0 g)/Rect[0 30 68 50]/AP<</N 5 0 R>>>>
<</Subtype/Polygon/C[1 0 0]/BE<</S/C/I 1>>/Vertices[9 60 60 60 30 80]/Rect[0 60 68 80]/AP<</N 6 0 R>>>>
<</Subtype/Square/C[1 0 0]/Rect[0 90 68 110]/AP<</N 4 0 R>>>>
<</Subtype/Square/Rect[0 120 68 140]/AP<</N 6 0 R>>>>
<</Subtype/Highlight/QuadPoints[0 170 68 170 0 150 68 150]/Rect[0 150 68 170]/AP<</N 6 0 R>>>>
<</Subtype/FreeText/Contents<CF>/DA(/F 9 Tf 0 g)/Rect[0 180 68 200]/AP<</N 7 0 R>>>>
<</Subtype/Link/BS<</S/U/W 2>>/Rect[0 210 68 230]>>]>>endobj
4 0 obj<</Type/XObject/Subtype/Form/BBox[0 0 68 19]/Resources 8 0 R/Length 29>>stream
BT /F 9 Tf 0 2 Td (A) Tj ET  
endstream endobj
5 0 obj<</Type/XObject/Subtype/Form/BBox[0 0 68 19]/Resources 8 0 R/Length 45>>stream
BT /F 9 Tf 0 2 Td (A) Tj 1 0 0 rg ( B) Tj ET 
endstream endobj
6 0 obj<</Type/XObject/Subtype/Form/BBox[0 0 68 19]/Length 20>>stream
0 0 m 60 20 l S     
endstream endobj
7 0 obj<</Type/XObject/Subtype/Form/BBox[0 0 68 19]/Resources 8 0 R/Length 32>>stream
BT /F 9 Tf 0 2 Td <CF> Tj ET    
endstream endobj
8 0 obj<</Font<</F<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding<</Differences[207/afii10033]>>>>>>>>endobj
trailer<</Root 1 0 R>>
)";

struct Restyled : AnnotationsTest {
    // Whether letters stand in a part of the page that has no border.
    static bool HasInk(const Picture& picture, int left, int bottom, int right, int top)
    {
        for (int y = bottom; y < top; ++y) {
            for (int x = left; x < right; ++x) {
                if (picture.At(x, y).Green < 128) return true;
            }
        }
        return false;
    }
};

TEST_F(Restyled, NotesOfOtherProgramsKeepTheirText)
{
    const std::function<int32_t(int32_t)> changes[] = {
        [&](int32_t annot) { return pdfSetAnnotBorderWidth(pdf, annot, 0.5); },
        [&](int32_t annot) { return pdfSetAnnotColor(pdf, annot, PDF_ANNOT_COLOR_BORDER, PDF_COLOR_SPACE_RGB, 0xFF); }};
    for (const auto& change : changes) {
        pdfEndPage(pdf);
        Create();
        pdfOpenImportBuffer(pdf, kNotes.data(), static_cast<uint32_t>(kNotes.size()), 0, nullptr);
        ASSERT_EQ(pdfImportPDFFile(pdf, 1, 1, 1), 1);
        for (int32_t annot = 0; annot < 5; ++annot) EXPECT_EQ(change(annot), 1);
        Close();
        const Picture picture(file, 1, "-q"); // which has no font with such letters either
        EXPECT_TRUE(HasInk(picture, 60, 22, 86, 28)) << "its box is as wide as its text, and tells no border";
        EXPECT_TRUE(HasInk(picture, 62, 62, 85, 74)) << "it was set in a narrower font than it names";
        EXPECT_TRUE(HasInk(picture, 22, 102, 86, 108)) << "nothing but its appearance has the text";
        EXPECT_TRUE(HasInk(picture, 22, 203, 86, 217)) << "it marks text";
        EXPECT_EQ(Show("pages/1/Annots/5/AP"), "null") << "viewers have its letters";
    }
    for (const char* const path : {"pages/1/Annots/3/DA", "pages/1/Annots/5/DA"})
        EXPECT_THAT(Show(path), HasSubstr("1 0 0 rg")) << "for viewers that draw it anew";
}

TEST_F(Restyled, KeepDrawingsThatSayMore)
{
    const std::function<int32_t(int32_t)> changes[] = {
        [&](int32_t annot) { return pdfSetAnnotBorderWidth(pdf, annot, 0.5); },
        [&](int32_t annot) {
            if (annot < 2) pdfSetAnnotColor(pdf, annot, PDF_ANNOT_COLOR_BORDER, PDF_COLOR_SPACE_RGB, 0xFF);
            return pdfChangeAnnotPos(pdf, annot, 100, annot * 30, 90, 25);
        }};
    for (const auto& change : changes) {
        pdfEndPage(pdf);
        Create();
        pdfOpenImportBuffer(pdf, kDrawings.data(), static_cast<uint32_t>(kDrawings.size()), 0, nullptr);
        ASSERT_EQ(pdfImportPDFFile(pdf, 1, 1, 1), 1);
        pdfEditPage(pdf, 1);
        for (int32_t annot = 0; annot < 7; ++annot) EXPECT_EQ(change(annot), 1);
        Finish();
        for (int annot = 1; annot <= 7; ++annot)
            EXPECT_THAT(Show("pages/1/Annots/" + std::to_string(annot) + "/AP/N"), HasSubstr("[0 0 68 19]")) << annot;
    }
    for (const char* const path : {"pages/1/Annots/1/DA", "pages/1/Annots/2/DA"})
        EXPECT_THAT(Show(path), HasSubstr(" 9 Tf 1 0 0 rg")) << "for the next text";
}

TEST_F(Restyled, TextBoxesStayWithoutABorder)
{
    const int32_t plain = pdfFreeTextAnnotA(pdf, 50, 700, 200, 50, "A", "No frame", 0);
    const int32_t colorless = pdfFreeTextAnnotA(pdf, 50, 600, 200, 50, "A", "No frame", 0);
    pdfSetAnnotBorderWidth(pdf, plain, 0);
    pdfSetAnnotColor(pdf, colorless, PDF_ANNOT_COLOR_BORDER, PDF_COLOR_SPACE_GRAY, PDF_NO_COLOR);
    Reopen();
    for (const int32_t annot : {plain, colorless})
        pdfSetAnnotStringA(pdf, annot, PDF_ANNOT_STRING_CONTENTS, "Who framed this?");
    Close();
    for (const int y : {600, 700}) {
        EXPECT_TRUE(HasInk(Picture(file), 51, y + 30, 150, y + 49)) << "the text keeps its colour";
        EXPECT_FALSE(HasInk(Picture(file), 45, y - 5, 255, y + 30));
    }
}

// Its colour stands in its style, and that it has no border in its drawing alone.
TEST_F(Restyled, NotesOfOtherProgramsLookAsBeforeWithANewText)
{
    std::string note(kNotes);
    for (const std::string_view part : {"/IT/FreeTextTypewriter", "0 2 Td "}) note.erase(note.find(part), part.size());
    note.insert(note.find("(FreeText content) Tj"), "1 0 0 rg ");
    note.insert(note.find("/DA", note.find("5 0 obj")), "/DS(color:#FF0000)");
    const auto import = [&] {
        pdfOpenImportBuffer(pdf, note.data(), static_cast<uint32_t>(note.size()), 0, nullptr);
        ASSERT_EQ(pdfImportPDFFile(pdf, 1, 1, 1), 1);
    };
    pdfEndPage(pdf);
    import();
    pdfSetAnnotStringA(pdf, 0, PDF_ANNOT_STRING_CONTENTS, "Paid");
    Close();
    EXPECT_THAT(Show("pages/1/Annots/1/DA"), HasSubstr("1 0 0 rg"));
    EXPECT_FALSE(HasInk(Picture(file, 1, "-q"), 60, 18, 90, 32));

    Create();
    import();
    pdfSetAnnotBorderWidth(pdf, 0, 1);
    Close();
    EXPECT_TRUE(HasInk(Picture(file, 1, "-q"), 80, 18, 90, 22)) << "a border as wide as the one that no entry means";
}

TEST_F(Restyled, TextWithoutRoomOrInSymbolsTakesColors)
{
    pdfFreeTextAnnotA(pdf, 50, 700, 200, 20, "A", "Check\nthe total\nthe date\nthe name", 0);
    pdfSetFontA(pdf, "Symbol", 0, 12, 0, PDF_CP_SYMBOL);
    pdfFreeTextAnnotA(pdf, 50, 600, 200, 20, "A", "a = 45", 0);
    Reopen();
    for (const int32_t annot : {0, 1})
        pdfSetAnnotColor(pdf, annot, PDF_ANNOT_COLOR_BACKGROUND, PDF_COLOR_SPACE_RGB, 0x00FFFF);
    Close();
    for (const int y : {610, 710}) EXPECT_EQ(Picture(file).At(200, y), (TPixel{255, 255, 0}));
}

TEST_F(Restyled, AreDrawnAnewInAnotherSize)
{
    pdfFreeTextAnnotA(pdf, 50, 700, 120, 20, "A", "Please check this", 0);
    AddSquare(50, 500);
    Reopen();
    pdfEditPage(pdf, 1);
    pdfChangeAnnotPos(pdf, 0, 50, 620, 120, 100);
    pdfChangeAnnotPos(pdf, 1, 50, 300, 100, 250);
    Finish();
    EXPECT_EQ(Show("pages/1/Annots/1/AP/N/BBox"), "[0 0 120 100]");
    EXPECT_EQ(Picture(file).At(100, 308), (TPixel{255, 255, 0})) << "its border is as wide as before";
}

TEST_F(Restyled, BordersAndTextFollowTheScaleOfTheirPage)
{
    pdfSetFontA(pdf, "Helvetica", 0, 12, 0, PDF_CP_1252);
    pdfFreeTextAnnotA(pdf, 50, 700, 160, 34, "A", "The total isn't right, please ask the supplier", 0);
    AddSquare();
    pdfCreateTextField(pdf, "field", -1, 0, 0, 50, 500, 100, 20);
    Reopen(0.5);
    Close();
    EXPECT_THAT(Show("pages/1/Annots/1/DA"), HasSubstr(" 6 Tf"));
    const std::pair<const char*, const char*> borders[] = {{"1", "[0 0 .5]"}, {"2", "[0 0 2]"}, {"4", "[0 0 .5]"}};
    for (const auto& [annot, border] : borders)
        EXPECT_EQ(Show(std::string("pages/1/Annots/") + annot + "/Border"), border);
}

TEST_F(Restyled, LinksKeepABorderWithoutAColor)
{
    pdfEndPage(pdf);
    Create();
    pdfOpenImportBuffer(pdf, kDrawings.data(), static_cast<uint32_t>(kDrawings.size()), 0, nullptr);
    ASSERT_EQ(pdfImportPDFFile(pdf, 1, 0.5, 0.5), 1);
    Close();
    EXPECT_EQ(Show("pages/1/Annots/8/BS"), "<</S/U/W 1>>");
}

TEST_F(Restyled, TextIsInTheCodePageOfItsFont)
{
    pdfAddFontSearchPathA(pdf, kDejaVuDirectory.c_str(), 0);
    const int32_t unchosen = pdfFreeTextAnnotA(pdf, 50, 50, 160, 20, "A", "draft", 0);
    pdfSetAnnotStringA(pdf, unchosen, PDF_ANNOT_STRING_CONTENTS, "\x93Total\x94");
    const std::pair<int32_t, const char*> texts[] = {{PDF_CP_1250, "\xA3\xF3\x64\x9F"}, {PDF_CP_850, "Gr\x94\xE1\x65"}};
    for (const auto& [codePage, text] : texts) {
        pdfSetFontA(pdf, "DejaVu Sans", 0, 12, 1, codePage);
        pdfFreeTextAnnotA(pdf, 50, 700 - codePage, 160, 20, "A", text, 0);
    }
    pdfSetFontA(pdf, "DejaVu Sans", 0, 12, 1, PDF_CP_1250);
    pdfFreeTextAnnotW(pdf, 50, 100, 160, 20, u"A", u"żaba £5", 0);
    const int32_t changed = pdfFreeTextAnnotA(pdf, 50, 200, 160, 20, "A", "draft", 0);
    pdfSetAnnotStringA(pdf, changed, PDF_ANNOT_STRING_CONTENTS, "wr\xF3\xE6 \x9Cwie\xBFo");
    pdfSetFontA(pdf, "Symbol", 0, 12, 0, PDF_CP_SYMBOL);
    pdfFreeTextAnnotA(pdf, 50, 150, 160, 20, "A", "\xA3", 0);
    EXPECT_EQ(std::u16string(Record(1).ContentsW), u"Łódź");
    EXPECT_STREQ(Record(2).ContentsA, "Gr\xF6\xDF\x65") << "for hosts that read no other text";
    Finish();
    const std::string text = file.Text();
    for (const char* const shown : {"“Total”", "Łódź", "Größe", "żaba ?5", "wróć świeżo", "≤"})
        EXPECT_THAT(text, HasSubstr(shown));
}

TEST_F(Restyled, TextStaysInAFontForUnicode)
{
    pdfAddFontSearchPathA(pdf, kDejaVuDirectory.c_str(), 0);
    pdfSetFontA(pdf, "DejaVu Sans", 0, 12, 1, PDF_CP_UNICODE);
    pdfFreeTextAnnotW(pdf, 50, 500, 160, 34, u"A", u"Größe", 0);
    Reopen();
    pdfSetAnnotColor(pdf, 0, PDF_ANNOT_COLOR_BORDER, PDF_COLOR_SPACE_RGB, 0x0000FF);
    Close();
    EXPECT_THAT(OutputOf(std::string("pdffonts ") + file.Path()),
                AllOf(HasSubstr("DejaVuSans"), Not(HasSubstr("Helv"))));
}

TEST_F(Restyled, ColorsComeBackAsTheyWereSet)
{
    pdfSetAnnotColor(pdf, AddSquare(), PDF_ANNOT_COLOR_BORDER, PDF_COLOR_SPACE_RGB, 0x2A2952);
    Reopen();
    EXPECT_EQ(Record(0).BorderColor, 0x2A2952);
    Close();
}

} // namespace
