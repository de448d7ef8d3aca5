#include "tests/annotations/annotations_test.h"

#include <functional>

using namespace testing;

namespace {

using Annotations = AnnotationsTest;

TEST_F(Annotations, NoteComesBackInItsRecordAndGoesWithItsWindow)
{
    EXPECT_EQ(pdfTextAnnotA(pdf, 100, 700, 200, 150, "Me", "Hi", PDF_TEXT_ICON_NOTE, 1), 0);
    EXPECT_EQ(pdfTextAnnotW(pdf, 100, 500, 200, 150, nullptr, u"Paweł ı", PDF_TEXT_ICON_KEY, 0), 2);
    const TAnnotRecordEx note = Record(0);
    EXPECT_THAT(note.Rect, IsRect(100, 700, 124, 724));
    EXPECT_THAT((std::vector{note.Type, note.Popup, note.Open, note.Icon, note.PageNum, note.Parent}),
                ElementsAre(15, 1, 1, 5, 1, -1));
    EXPECT_STREQ(note.AuthorA, "Me");
    EXPECT_EQ(note.BorderColor, PDF_NO_COLOR);
    EXPECT_THAT(Record(1).Rect, IsRect(100, 700, 300, 850));
    EXPECT_EQ(Record(1).Parent, 0);
    EXPECT_EQ(std::u16string(Record(2).ContentsW), u"Paweł ı");

    EXPECT_EQ(pdfDeleteAnnotation(pdf, 0), 1);
    EXPECT_EQ(pdfGetAnnotCount(pdf), 4);
    EXPECT_EQ(Record(0).NotInUse + Record(1).NotInUse, 2);
    Finish();
    EXPECT_EQ(Show("pages/1/Annots/1/Name"), "/Key");
    EXPECT_EQ(Show("pages/1/Annots/3"), "null");
    EXPECT_THAT(OutputOf(std::string("qpdf --json ") + file.Path()), HasSubstr("u:Paweł ı"));
}

TEST_F(Annotations, AreWrittenAsTheHostChangedThem)
{
    const int32_t square = AddSquare();
    pdfSetAnnotBorderStyle(pdf, square, PDF_BORDER_DASHED);
    pdfSetAnnotBorderWidth(pdf, square, 2);
    pdfSetAnnotColor(pdf, square, PDF_ANNOT_COLOR_BORDER, PDF_COLOR_SPACE_CMYK, 0xFF0000FF);
    pdfSetAnnotStringA(pdf, square, PDF_ANNOT_STRING_AUTHOR, nullptr);
    pdfChangeAnnotNameA(pdf, square, "n");
    pdfSetAnnotOpenState(pdf, square, 1);
    pdfSetAnnotOrFieldDate(pdf, square, 0, PDF_DATE_CREATION, 1'000'000'000);
    pdfStampAnnotA(pdf, PDF_STAMP_TOP_SECRET, 10, 10, 100, 30, "A", "S", "C");
    const int32_t line = AddLine(0, 0, 100, 0, 20, PDF_LINE_END_SLASH);
    const TLineAnnotParms parms{.Caption = 1, .CaptionOffsetY = 30, .CaptionPos = 1, .LeaderExtension = 5};
    pdfSetLineAnnotParms(pdf, line, -1, 0, &parms);
    EXPECT_STREQ(Record(line).Intent, "LineDimension");
    EXPECT_EQ(Record(line).BorderWidth, 12);
    Finish();
    EXPECT_THAT(errors, IsEmpty());
    const std::pair<const char*, const char*> expected[] = {{"1/BS/D", "[6]"},
                                                            {"1/C", "[1 0 0 1]"},
                                                            {"1/T", "null"},
                                                            {"1/NM", "(n)"},
                                                            {"1/Popup/Open", "true"},
                                                            {"3/Name", "/TopSecret"},
                                                            {"5/LE", "[/Slash/Slash]"},
                                                            {"5/CO", "[0 30]"},
                                                            {"5/CP", "/Top"},
                                                            {"5/LL", "0"}};
    for (const auto& [path, value] : expected) EXPECT_EQ(Show(std::string("pages/1/Annots/") + path), value) << path;
    EXPECT_THAT(Show("pages/1/Annots/1/CreationDate"), StartsWith("(D:200109"));
    EXPECT_THAT(Show("pages/1/Annots/1/M"), StartsWith("(D:20"));
}

TEST_F(Annotations, RefuseWhatTheyCannotDoAndTheDocumentStays)
{
    const int32_t stamp = pdfStampAnnotA(pdf, 0, 10, 10, 100, 30, "A", "S", "C");
    const int32_t link = pdfPageLink(pdf, 50, 600, 99, 20, 1);
    const TFloatPoint point{};
    const std::pair<std::function<int32_t()>, const char*> cases[] = {
        {[&] { return pdfTextAnnotA(pdf, 0, 0, 9, 9, "", "", PDF_TEXT_ICON_USER, 0); }, "Enum constant"},
        {[&] { return pdfFreeTextAnnotA(pdf, 0, 0, 1, 9, "", "x", 0); }, "too small"},
        {[&] { return pdfHighlightAnnotA(pdf, PDF_ANNOT_INK, 0, 0, 9, 9, 0, "", "", ""); }, "Enum constant"},
        {[&] { return pdfPolygonAnnotA(pdf, &point, 1, 1, 0, 0, 0, "", "", ""); },
         "PolygonOrPolyLineAnnot: Invalid value"},
        {[&] { return pdfFileAttachAnnotA(pdf, 0, 0, 0, "", "", "no such file", 0); }, "Cannot open"},
        {[&] { return pdfPageLink(pdf, 0, 0, 9, 9, 0); }, "Page does not exist"},
        {[&] { return pdfPageLink2(pdf, 0, 0, 9, 9, 0); }, "Invalid handle"},
        {[&] { return pdfGetAnnotType(pdf, -1); }, "Invalid handle"},
        {[&] { return pdfGetAnnotBBox(pdf, 99, nullptr); }, "Pointer"},
        {[&] { return pdfSetAnnotColor(pdf, stamp, PDF_ANNOT_COLOR_BACKGROUND, 0, 0); }, "not supported"},
        {[&] { return pdfSetAnnotIcon(pdf, stamp, 1); }, "not supported"},
        {[&] { return pdfSetAnnotLineEndStyle(pdf, stamp, 1, 1); }, "Invalid handle"},
        {[&] { return pdfSetAnnotSubjectA(pdf, link, "x"); }, "not supported"},
        {[&] { return pdfSetAnnotOrFieldDate(pdf, stamp, 0, 1, INT64_MAX); }, "Invalid date"},
        {[&] { return pdfCreateAnnotAP(pdf, link); }, "Invalid handle"},
    };
    for (const auto& [call, message] : cases) {
        pdfGetActionTypeEx(pdf, PDF_OBJECT_DOCUMENT, 0, 0); // no error is reported twice in a row
        EXPECT_LE(call(), 0) << message;
        EXPECT_THAT(LastError(), HasSubstr(message));
    }
    EXPECT_EQ(pdfGetAnnotCount(pdf), 3);
    Finish();
}

TEST_F(Annotations, GoWithTheirPage)
{
    AddSquare();
    pdfEndPage(pdf);
    pdfAppend(pdf);
    const int32_t second = AddSquare();
    pdfEndPage(pdf);
    pdfDeletePage(pdf, 1);
    EXPECT_EQ(Record(0).NotInUse, 1);
    EXPECT_EQ(Record(1).PageNum, 0);
    EXPECT_EQ(Record(second).PageNum, 1);
    Close();
}

} // namespace
