#include "tests/matches.h"
#include "tests/pages_test.h"

#include <string>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace {

struct Structure : PagesTest {
    Structure() { pdfCreateStructureTree(pdf); }

    void Open(int32_t tag) { EXPECT_EQ(pdfOpenTagA(pdf, tag, nullptr, nullptr, nullptr), 1); }
    void Write(const char* text)
    {
        pdfSetFontA(pdf, "Helvetica", 0, 12, 0, PDF_CP_1252);
        pdfWriteTextA(pdf, 10, m_y -= 20, text);
    }
    // The elements and their texts as a screen reader gets them, each behind a dot for every level above it.
    std::string Tree() const
    {
        std::string tree;
        for (const auto& line : FindMatches(file.Info("-struct-text 2>/dev/null"), R"(( *)("[^"]*"|\w+).*\n)")) {
            if (line[2] != "Syntax") tree += std::string(line[1].size() / 2, '.') + line[2] + " ";
        }
        return tree;
    }
    // The operators that begin and end something.
    std::string Nesting()
    {
        std::string nesting;
        for (const auto& match : FindMatches(Content(), R"(\b(BDC|BMC|EMC|BT|ET|q|Q)\n)")) nesting += match[1] + " ";
        return nesting;
    }

private:
    double m_y = 400;
};

} // namespace

TEST_F(Structure, HasAllTextOnceAndInOrderButNoArtifact)
{
    pdfAppend(pdf);
    Open(PDF_TAG_DOCUMENT);
    pdfOpenTagA(pdf, PDF_TAG_P, "en", nullptr, nullptr);
    Write("See");
    Open(PDF_TAG_LINK);
    Write("there");
    pdfCloseTag(pdf);
    Write("today");
    pdfCloseTag(pdf);
    Open(PDF_TAG_ARTIFACT);
    Open(PDF_TAG_P);
    Write("page 1");
    for (int i = 0; i < 3; ++i) pdfCloseTag(pdf);
    pdfEndPage(pdf);
    pdfEditPage(pdf, 1);
    Write("untagged");
    pdfEndPage(pdf);
    pdfFlushPages(pdf, 0);
    Close();

    EXPECT_EQ(Tree(), R"(Document .P .."See" ..Link ..."there" .."today" P ."untagged" )");
    EXPECT_THAT(file.Info(), testing::ContainsRegex("Tagged: +yes"));
    EXPECT_THAT(file.Object("StructTreeRoot/ParentTree/Nums/2/2"), HasSubstr("/S/Link"));
    EXPECT_THAT(errors, ElementsAre());
}

TEST_F(Structure, SequencesEndBeforeLayersAndSavedStatesThatWouldCrossThem)
{
    pdfAppend(pdf);
    pdfBeginLayer(pdf, pdfCreateOCGA(pdf, "Off", 1, 0, 0));
    Open(PDF_TAG_P);
    Write("hidden");
    pdfEndLayer(pdf);
    Write("shown");
    pdfSaveGraphicState(pdf);
    pdfRectangle(pdf, 0, 0, 500, 500, PDF_PAINT_NONE);
    pdfClipPath(pdf, 0, PDF_PAINT_NONE);
    Write("clipped");
    pdfRestoreGraphicState(pdf);
    pdfCloseTag(pdf);
    EXPECT_EQ(Nesting(), "BDC BDC BT ET EMC EMC BDC BT ET EMC q BDC BT ET EMC Q ");
}

TEST_F(Structure, HasTheElementsOfATemplateWhereItIsShownFirst)
{
    const auto makeTemplate = [&](const char* text) {
        const int32_t templ = pdfBeginTemplate(pdf, 500, 500);
        Write(text);
        pdfEndTemplate(pdf);
        return templ;
    };
    makeTemplate("never shown");
    const int32_t shown = makeTemplate("shown");
    AddPages(1);
    for (int i = 0; i < 2; ++i) {
        pdfAppend(pdf);
        Open(PDF_TAG_SECT);
        pdfPlaceTemplate(pdf, shown, 0, 0, 0, 0);
        pdfCloseTag(pdf);
        pdfEndPage(pdf);
    }
    Close();

    EXPECT_EQ(Tree(), R"(Sect .P .."shown" Sect )");
    EXPECT_EQ(file.Object("StructTreeRoot/K/1/K/K/Pg"), file.Object("Pages/Kids/2"));
    EXPECT_THAT(file.Object("StructTreeRoot/K/1/K/K/Stm"), HasSubstr("/StructParents 1"));
}

TEST_F(Structure, ReportsTagsThatDoNotMatchAndGoesOn)
{
    pdfAppend(pdf);
    EXPECT_EQ(pdfCloseTag(pdf), 0);
    for (int i = 0; i < 31; ++i) Open(PDF_TAG_DIV);
    EXPECT_EQ(pdfOpenTagA(pdf, PDF_TAG_DIV, nullptr, nullptr, nullptr), 0);
    Write("deep");
    EXPECT_EQ(pdfEndPage(pdf), 1);
    EXPECT_THAT(errors, ElementsAre(HasSubstr("No open tag"), HasSubstr("Too many"), HasSubstr("Open tag found")));
    Close();
    EXPECT_THAT(Tree(), HasSubstr("deep"));
}

TEST_F(Structure, GoesWithADeletedPageWhileAnotherIsOpen)
{
    AddPages(1);
    pdfAppend(pdf);
    Open(PDF_TAG_P);
    Write("before");
    pdfDeletePage(pdf, 1);
    Write("after");
    EXPECT_EQ(pdfGetIsTaggingEnabled(pdf), 0);
    EXPECT_EQ(pdfCloseTag(pdf), 1);
    EXPECT_EQ(Nesting(), "BDC BT ET EMC ");
    pdfEndPage(pdf);
    EXPECT_EQ(pdfCreateStructureTree(pdf), 0);
    Close();
    EXPECT_THAT(file.Bytes(), Not(HasSubstr("/Struct")));
}

TEST_F(Structure, TakesNoAnnotationOfAnotherTreeForItsOwn)
{
    const std::string other = "%PDF-1.4\n1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj\n"
                              "2 0 obj<</Type/Pages/Count 1/Kids[3 0 R]>>endobj\n"
                              "3 0 obj<</Type/Page/Parent 2 0 R/MediaBox[0 0 595 842]/Annots[4 0 R]>>endobj\n"
                              "4 0 obj<</Subtype/Link/Rect[0 0 9 9]/StructParent 0>>endobj\ntrailer<</Root 1 0 R>>";
    ASSERT_GE(pdfOpenImportBuffer(pdf, other.data(), static_cast<uint32_t>(other.size()), 0, nullptr), 0);
    EXPECT_EQ(pdfImportPDFFile(pdf, 1, 1, 1), 1);
    pdfAppend(pdf);
    Open(PDF_TAG_P);
    Write("mine");
    pdfCloseTag(pdf);
    pdfEndPage(pdf);
    EXPECT_EQ(pdfDeleteAnnotation(pdf, 0), 1); // which would take the tree along
    Close();
    EXPECT_THAT(Tree(), HasSubstr("mine"));
}
