#include "tests/annotations/annotations_test.h"
#include "tests/picture.h"

using namespace testing;

namespace {

constexpr std::string_view kFile = R"(%PDF-1.7
1 0 obj<</Type/Catalog/Pages 2 0 R/OpenAction[4 0 R/Fit]/AF[20 0 R]/Collection<</View/H/D(a)/Split<</Position 30>>>>
/Names<</EmbeddedFiles<</Names[(a)20 0 R]>>/Dests<</Names[(end)[4 0 R/FitH 70]]>>>>
/OCProperties<</OCGs[40 0 R]/D<</OFF[40 0 R]>>>>>>endobj
2 0 obj<</Type/Pages/Kids[3 0 R 4 0 R]/Count 2/MediaBox[0 0 300 300]>>endobj
3 0 obj<</Type/Page/Parent 2 0 R/AA<</C 30 0 R>>/Annots[5 0 R 6 0 R 7 0 R 8 0 R 9 0 R 10 0 R 11 0 R
<</Subtype/Link/Rect[0 0 9 9]/A<</S/GoTo/D(end)>>>> <</Subtype/Link/Rect[0 0 9 9]/A<</S/URI/URI(http://a/)>>>>
<</C[1 0 0]/Subtype/Odd/Rect[0 0 9 9]/Odd[1.25]>> <</Subtype/Movie/Rect[0 0 9 9]/A<</Rate 2>>/Movie<</F(m.avi)>>>>
<</Subtype/Line/Rect[0 0 9 9]/L[1 2 3 4]/LE[/None/OpenArrow]/Cap true/CO[5 6]/CP/Top/LL 7/LLE 8/LLO 9>>
<</Subtype/Polygon/Rect[0 0 9 9]/Vertices[0 0 9 0 9 9]>>
<</Subtype/FileAttachment/Rect[0 0 9 9]/FS(b)/Name/Paperclip>>]>>endobj
4 0 obj<</Type/Page/Parent 2 0 R>>endobj
5 0 obj<</Subtype/Text/Rect[0 250 20 270]/Contents(Pawe\233)/C[.123 .5 1]/Popup 6 0 R/IRT 7 0 R/Name/Star>>endobj
6 0 obj<</Subtype/Popup/Rect[0 0 9 9]/Parent 5 0 R/Open true>>endobj
7 0 obj<</Subtype/Text/Rect[30 250 50 270]/IRT 5 0 R>>endobj
8 0 obj<</Subtype/Square/F 4/Rect[100 200 140 240]/AP<</N 12 0 R>>>>endobj
9 0 obj<</Subtype/Square/F 4/Rect[200 200 240 240]/AP<</N 12 0 R>>/BS<</W 0>>>>endobj
10 0 obj<</Subtype/Highlight/F 4/Rect[50 50 250 150]/C[1 1 0]
/QuadPoints[50 150 250 150 50 130 250 130 50 70 150 70 50 50 150 50]>>endobj
11 0 obj<</Subtype/Ink/Rect[0 0 10 10]/InkList[13 0 R]>>endobj
12 0 obj<</OC 40 0 R/BBox[100 200 140 240]/Matrix[1 0 0 1 0 0]/Length 29>>stream
0 1 0 rg 100 200 40 40 re f  
endstream endobj
13 0 obj[0 0 10 10]endobj
20 0 obj<</Type/Filespec/F<FEFF0061>/EF<</F 21 0 R>>/CI<</Price 3>>>>endobj
21 0 obj<</Filter/ASCIIHexDecode/Length 13>>stream
736563726574>
endstream endobj
40 0 obj<</Type/OCG/Name(off)>>endobj
30 0 obj<</S/JavaScript/JS(one)/Next[<</S/Hide/Hide false/T(x)>> 31 0 R]>>endobj
31 0 obj<</S/Sound/Volume .5/Next 30 0 R>>endobj
trailer<</Root 1 0 R>>
)";

struct ImportedAnnotations : AnnotationsTest {
    ImportedAnnotations()
    {
        pdfEndPage(pdf);
        pdfOpenImportBuffer(pdf, kFile.data(), static_cast<uint32_t>(kFile.size()), 0, nullptr);
        EXPECT_GE(pdfImportPDFFile(pdf, 1, 1, 1), 0);
    }
};

TEST_F(ImportedAnnotations, AreReportedAndWrittenAsTheyWere)
{
    const TAnnotRecordEx note = Record(0);
    EXPECT_EQ(std::u16string(note.ContentsW), u"Paweł");
    EXPECT_THAT((std::vector{note.Icon, note.Popup, note.Open, note.Parent}), ElementsAre(PDF_TEXT_ICON_USER, 1, 1, 2));
    EXPECT_EQ(Record(7).DestPage, 2);
    EXPECT_STREQ(Record(8).Target, "http://a/");
    EXPECT_STREQ(Record(9).SubtypeName, "Odd");
    EXPECT_EQ(Record(10).Type, PDF_ANNOT_MOVIE);
    const TAnnotRecordEx line = Record(11), polygon = Record(12), attachment = Record(13);
    EXPECT_THAT(std::vector(line.Vertices, line.Vertices + line.VertexValueCount), ElementsAre(1, 2, 3, 4));
    EXPECT_THAT((std::vector{line.LineStart, line.LineEnd, line.Caption, line.CaptionTop}),
                ElementsAre(PDF_LINE_END_NONE, PDF_LINE_END_OPEN_ARROW, 1, 1));
    EXPECT_THAT((std::vector{line.CaptionOffset[1], line.LeaderLength, line.LeaderExtension, line.LeaderOffset}),
                ElementsAre(6, 7, 8, 9));
    EXPECT_EQ(polygon.VertexValueCount, 6);
    EXPECT_EQ(attachment.Icon, PDF_FILE_ICON_PAPERCLIP);
    EXPECT_EQ(pdfGetActionTypeEx(pdf, PDF_OBJECT_PAGE, 1, 0), PDF_ACTION_JAVASCRIPT);
    TEmbFileInfo info;
    ASSERT_EQ(pdfGetEmbeddedFile(pdf, attachment.EmbFileHandle, &info, 1), 1);
    EXPECT_STREQ(info.FileName, "b");
    ASSERT_EQ(pdfGetEmbeddedFile(pdf, 0, &info, 1), 1);
    EXPECT_STREQ(info.FileName, "a");
    EXPECT_EQ(std::string(static_cast<const char*>(info.Buffer), info.BufSize), "secret");
    Close();

    const std::pair<const char*, const char*> expected[] = {{"Annots/1/C", "[.123 .5 1]"},
                                                            {"Annots/1/M", "null"},
                                                            {"Annots/1/IRT/IRT/Popup/Parent/Name", "/Star"},
                                                            {"Annots/6/AP", "null"},
                                                            {"Annots/8/A", "<</S/GoTo/D(end)>>"},
                                                            {"Annots/10/Odd", "[1.25]"},
                                                            {"Annots/11/A/Rate", "2"},
                                                            {"AA/C/Next/1/H", "false"},
                                                            {"AA/C/Next/2", "<</S/Sound/Volume .5>>"}};
    for (const auto& [path, value] : expected) EXPECT_EQ(Show(std::string("pages/1/") + path), value) << path;
    EXPECT_THAT(OutputOf(std::string("qpdf --json ") + file.Path()), HasSubstr("u:Paweł"));
    EXPECT_EQ(Show("Root/Collection/Split/Position"), "30");
    EXPECT_EQ(Show("Root/AF/1/CI/Price"), "3");
}

TEST_F(ImportedAnnotations, CanBeChangedOneByOne)
{
    pdfSetAnnotColor(pdf, 4, PDF_ANNOT_COLOR_BACKGROUND, PDF_COLOR_SPACE_RGB, 0xFF0000);
    pdfSetAnnotColor(pdf, 5, PDF_ANNOT_COLOR_BACKGROUND, PDF_COLOR_SPACE_RGB, 0x0000FF);
    const char* const subtype = Record(9).SubtypeName;
    EXPECT_EQ(pdfSetAnnotColor(pdf, 9, PDF_ANNOT_COLOR_BORDER, PDF_COLOR_SPACE_RGB, 0x0000FF), 1);
    EXPECT_STREQ(subtype, "Odd");
    pdfChangeLinkAnnot(pdf, 8, "http://b/");
    pdfAddActionToObj(pdf, PDF_OBJECT_DOCUMENT, PDF_EVENT_OPEN, pdfCreateJSActionA(pdf, "two"), 0);
    pdfDeleteEmbeddedFile(pdf, 0);
    pdfEditPage(pdf, 1);
    pdfChangeAnnotPos(pdf, 6, 280, 20, 20, 10);
    Finish();
    const Picture picture(file);
    EXPECT_EQ(picture.At(120, 220), kGreen);
    EXPECT_EQ(picture.At(220, 220), kBlue);
    EXPECT_EQ(picture.At(200, 140), kRed);
    EXPECT_EQ(picture.At(200, 100), kWhite);
    EXPECT_EQ(Show("pages/1/Annots/7/InkList"), "[[280 20 300 30]]");
    EXPECT_EQ(Show("pages/1/Annots/9/A/URI"), "(http://b/)");
    EXPECT_EQ(Show("Root/OpenAction/D/2"), "/Fit");
    EXPECT_EQ(Show("Root/OpenAction/Next/JS"), "(two)");
    EXPECT_THAT(file.Bytes(), Not(HasSubstr("Filespec")));
}

// The layer of an appearance, other than that of its annotation, doesn't hide it.
TEST_F(ImportedAnnotations, StayInPlaceWhenFlattened)
{
    EXPECT_EQ(pdfFlattenAnnots(pdf, PDF_FLATTEN_PRINTED), 0);
    Close();
    EXPECT_EQ(Picture(file).At(120, 220), kGreen);
    EXPECT_EQ(Picture(file).At(220, 220), kGreen);
    EXPECT_EQ(Show("pages/1/Annots"), "null");
}

TEST_F(ImportedAnnotations, AreAsLargeAsTheirPageWhenFlattened)
{
    pdfOpenImportBuffer(pdf, kFile.data(), static_cast<uint32_t>(kFile.size()), 0, nullptr);
    EXPECT_EQ(pdfImportPDFFile(pdf, 3, 2, 2), 2);
    EXPECT_EQ(pdfFlattenAnnots(pdf, PDF_FLATTEN_PRINTED), 0);
    Close();
    EXPECT_EQ(Picture(file, 3).At(270, 470), kGreen);
}

TEST_F(ImportedAnnotations, RefuseAFollowerThatComesTooLateForTheFile)
{
    int32_t inLink = 0;
    while (inLink < pdfGetActionCount(pdf) && pdfGetActionType(pdf, inLink) != PDF_ACTION_URI) ++inLink;
    ASSERT_EQ(pdfFlushPages(pdf, 0), 1);
    EXPECT_EQ(pdfAddActionToObj(pdf, PDF_OBJECT_ACTION, 1, inLink, pdfCreateResetAction(pdf)), 0);
    EXPECT_THAT(LastError(), HasSubstr("not supported"));
}

TEST_F(ImportedAnnotations, LoseOneOfSeveralFollowersOfAnAction)
{
    int32_t script = 0;
    while (pdfGetActionType(pdf, script) != PDF_ACTION_JAVASCRIPT) ++script;
    EXPECT_EQ(pdfGetObjActionCount(pdf, PDF_OBJECT_ACTION, script), 3);
    pdfAddActionToObj(pdf, PDF_OBJECT_ANNOT, PDF_EVENT_MOUSE_UP, script, 7);
    EXPECT_EQ(pdfGetActionTypeEx(pdf, PDF_OBJECT_ANNOT, 7, 2), PDF_ACTION_HIDE);
    EXPECT_EQ(pdfDeleteActionFromObjEx(pdf, PDF_OBJECT_ANNOT, 7, 2), 1);
    EXPECT_EQ(pdfDeleteActionFromObj(pdf, PDF_OBJECT_ANNOT, script, 7), 1);
    Close();
    EXPECT_EQ(Show("pages/1/Annots/8/A/Next"), "<</S/Sound/Volume .5>>");
    EXPECT_EQ(Show("pages/1/AA/C/Next"), "<</S/Sound/Volume .5>>");
}

} // namespace
