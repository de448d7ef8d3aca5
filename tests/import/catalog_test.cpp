#include "tests/import/import_test.h"
#include "tests/matches.h"
#include "tests/picture.h"

using testing::HasSubstr;
using testing::Not;

namespace {

// The first page links to the third by a name in UTF-16, and to the second directly.
std::string Manual()
{
    return ThreePages("/Names<</Dests<</Kids[<</Names[<FEFF0041><</D[5 0 R/XYZ 0 7 null]>>]>>]>>>>/Outlines 12 0 R"
                      "/PageLabels<</Nums[0<</S/r>>2<</P(Index)>>]>>",
                      "/Annots[10 0 R 11 0 R]",
                      {"<</Subtype/Link/Rect[0 0 9 9]/Dest<FEFF0041>>>",
                       "<</Subtype/Link/Rect[0 0 9 9]/Dest[4 0 R/Fit]>>", "<</First 13 0 R/Last 13 0 R/Count 1>>",
                       "<</Title(Last)/Parent 12 0 R/A<</S/GoTo/D<FEFF0041>>>>>"});
}

struct ImportedCatalogTest : ImportTest {
    // The numbers of the pages that the links of a page lead to, as another program finds them.
    std::string Targets(int page) const
    {
        const std::string script = "var d=new Document(scriptArgs[0]);d.loadPage(" + std::to_string(page - 1) +
                                   ").getLinks().forEach(function(l){print(l.uri)})";
        const PdfFile program;
        program.Write(script.data(), script.size());
        std::string pages;
        for (const auto& match :
             FindMatches(OutputOf("mutool run " + std::string(program.Path()) + " " + file.Path()), "page=(\\d+)"))
            pages += match[1];
        return pages;
    }
};

} // namespace

TEST_F(ImportedCatalogTest, OfTwoFilesLeadsToTheRightPages)
{
    Import(Manual());
    Import(Manual());
    pdfEditPage(pdf, 2);
    EXPECT_GE(pdfPageLink3A(pdf, 0, 0, 9, 9, "A"), 0);
    pdfEndPage(pdf);
    Close();
    EXPECT_EQ(Targets(1), "32");
    EXPECT_EQ(Show("pages/2/Annots/1/Dest"), "<FEFF0041>");
    EXPECT_EQ(Targets(4), "65");
    EXPECT_THAT(OutputOf("mutool show " + std::string(file.Path()) + " outline | tr -d '\\n'"),
                testing::ContainsRegex("Last.*page=3.*Last.*page=6"));
    EXPECT_THAT(Show("Root/PageLabels/Nums/8"), HasSubstr("/P(Index)"));
    EXPECT_THAT(Show("Root/PageLabels/Nums/8"), Not(HasSubstr("/S/")));
}

// As when a document was split and is put together again.
TEST_F(ImportedCatalogTest, LeadsToAnotherPartByANameThatOnlyThatHas)
{
    Import(ThreePages({}, "/Annots[<</Subtype/Link/Rect[0 0 9 9]/Dest<FEFF0041>>>]"));
    Import(Manual());
    Close();
    EXPECT_EQ(Targets(1), "6");
}

TEST_F(ImportedCatalogTest, FindsNamesInEitherOfTheirPlaces)
{
    Import(ThreePages("/Dests<</old[4 0 R/Fit]>>", "/Annots[<</Subtype/Link/Rect[0 0 9 9]/Dest(old)>>]"));
    Close();
    EXPECT_EQ(Targets(1), "2");
}

TEST_F(ImportedCatalogTest, LeadsToItsOwnPagesAlsoByTheirNumbers)
{
    const std::string numbered = ThreePages({}, "/Annots[<</Subtype/Link/Rect[0 0 9 9]/Dest[2/Fit]>>]");
    Import(numbered);
    Import(numbered);
    Close();
    EXPECT_EQ(Targets(1) + Targets(4), "36");
}

TEST_F(ImportedCatalogTest, LeadsToItsOwnAttachments)
{
    const std::string embedding =
        ThreePages("/Names<</EmbeddedFiles<</Names[(a)10 0 R]>>/Dests<</Names[(b)[4 0 R/Fit]]>>>>",
                   "/Annots[<</Subtype/Link/Rect[0 0 9 9]/A<</S/GoToE/D[0/Fit]/T<</R/C/N(a)/T<</R/C/N(a)>>>>>>>>"
                   "<</Subtype/Link/Rect[0 0 9 9]/A<</S/GoToE/D[0/Fit]/T<</R/C/P 2/A(note)>>>>>>"
                   "<</Subtype/Link/Rect[0 0 9 9]/A<</S/GoToE/D[0/Fit]/T<</R/C/P(b)/A(note)>>>>>>]",
                   {"<</Type/Filespec/F(a)/EF<</F 11 0 R>>>>", StreamOf("attached", "/Type/EmbeddedFile")});
    Import(embedding);
    Import(embedding);
    pdfMovePage(pdf, 6, 5);
    Close();
    const auto targets = [&](const std::string& page) {
        const std::string links = "pages/" + page + "/Annots/";
        return Show(links + "1/A/T/N") + Show(links + "2/A/T/P") + Show(links + "3/A/T/P");
    };
    EXPECT_EQ(targets("1"), "(a)2(b)");
    EXPECT_EQ(targets("4"), "(1a)45");
    EXPECT_EQ(Show("Root/Names/EmbeddedFiles/Names/1"), "(1a)");
}

TEST_F(ImportedCatalogTest, BringsNoTagsOfOtherPages)
{
    Create();
    pdfSetImportFlags(pdf, PDF_IMPORT_AS_PAGE);
    Open(ThreePages("/StructTreeRoot<</K 10 0 R/ParentTree<</Nums[0[11 0 R]1[12 0 R]]>>>>", "/StructParents 0",
                    {"<</S/Document/K[11 0 R 12 0 R 13 0 R]>>", "<</S/P/P 10 0 R/Pg 3 0 R/K 0/Alt(First)>>",
                     "<</S/P/P 10 0 R/Pg 4 0 R/K 0/Alt(Second)>>",
                     "<</S/P/P 10 0 R/Pg 3 0 R/K[1<</Type/MCR/Pg 4 0 R/MCID 1>>]/Alt(Both)>>"}));
    ImportOntoNewPage(1);
    pdfImportCatalogObjects(pdf);
    Close();
    EXPECT_THAT(file.Bytes(), testing::AllOf(HasSubstr("First"), HasSubstr("Both"), Not(HasSubstr("Second"))));
    EXPECT_EQ(Show("Root/StructTreeRoot/K/1/K/2/K"), "[1]");
    EXPECT_EQ(Show("Root/StructTreeRoot/ParentTree/Nums/3"), "null");
}

// Hidden content would show, or the reverse.
TEST_F(ImportedCatalogTest, JoinsLayersOfTheSameStateOnly)
{
    const auto layered = [](const std::string& state) {
        return ThreePages("/OCProperties<</OCGs[10 0 R]/D<<" + state + ">>>>", "/Resources<</Properties<</L 10 0 R>>>>",
                          {"<</Type/OCG/Name(Plan)>>"});
    };
    Import(layered({}));
    Import(layered("/BaseState/OFF"));
    Import(layered({}));
    Close();
    EXPECT_EQ(FindMatches(Show("Root/OCProperties/OCGs"), "\\d+0R").size(), 2u);
    EXPECT_EQ(FindMatches(Show("Root/OCProperties/D/OFF"), "\\d+0R").size(), 1u);
}

TEST_F(ImportedCatalogTest, FollowsPagesThatAreMovedOrDeleted)
{
    Import(Manual());
    pdfMovePage(pdf, 3, 1);
    pdfDeletePage(pdf, 3);
    TNamedDestRecord named{.StructSize = sizeof named};
    EXPECT_EQ(pdfGetNamedDest(pdf, 0, &named), 1);
    EXPECT_EQ(named.DestPage, 1);
    Close();
    EXPECT_EQ(Targets(2), "1");
    EXPECT_THAT(file.Info("-dests"), HasSubstr("XYZ    0    7 null"));
}

TEST_F(ImportedCatalogTest, TellsTheFilesThatNamesLeadTo)
{
    Import(ThreePages("/Names<</Dests<</Names[(a)<</S/GoToR/F(other.pdf)/D[4/FitH 9]>>"
                      "(b)<</S/GoToR/F<</F(?)/UF<FEFF0416>>>/D(there)>>(c)<</S/GoTo/D[4 0 R/Fit]>>]>>>>"));
    const auto named = [&](int32_t index) {
        TNamedDestRecord record{.StructSize = sizeof record};
        EXPECT_EQ(pdfGetNamedDest(pdf, index, &record), 1);
        return record;
    };
    EXPECT_STREQ(named(0).DestFileA, "other.pdf");
    EXPECT_EQ(named(0).DestFileLen, 9u);
    EXPECT_EQ(named(0).DestPage, 5);
    EXPECT_EQ(named(1).DestFileW, std::u16string(u"\u0416"));
    EXPECT_EQ(named(1).DestPage, 0);
    EXPECT_EQ(named(2).DestFileLen, 0u);
    EXPECT_EQ(named(2).DestPage, 2);
}

TEST_F(ImportedCatalogTest, ForgetsADeletedPageWhereverItIsNamed)
{
    // Only the two trees of pages name it rightly.
    Import(ThreePages("/Names<</Pages<</Names[(a)3 0 R(b)4 0 R]>>/Templates<</Names[(a)3 0 R]>>/AP<</Names[(a)3 0 R]>>"
                      "/Dests<</Names[(a)3 0 R]>>>>/AcroForm<</Fields[<</FT/Tx/T(a)>>]/DR<</Font<</F 3 0 R>>>>>>"));
    EXPECT_EQ(pdfDeletePage(pdf, 1), 2);
    Close();
    EXPECT_THAT(Show("trailer/Root/Names"), testing::MatchesRegex(".*<</Pages[0-9]+R>>.*"));
    EXPECT_THAT(Show("trailer/Root/Names/Pages/Names"), testing::MatchesRegex("\\[\\(b\\)[0-9]+R\\]"));
}

TEST_F(ImportedCatalogTest, LeadsToPagesThatComeAfterOthersWereWritten)
{
    Create();
    Open(Manual());
    EXPECT_EQ(pdfImportCatalogObjects(pdf), 1);
    EXPECT_EQ(pdfImportBookmarks(pdf), 1);
    for (const int32_t page : {1, 3, 2}) {
        ImportOntoNewPage(page);
        EXPECT_EQ(pdfFlushPages(pdf, 0), 1);
    }
    EXPECT_EQ(pdfImportBookmarks(pdf), 0);
    Close();
    EXPECT_EQ(Targets(1), "23");
    EXPECT_THAT(Show("Root/PageLabels/Nums/6"), HasSubstr("/St2"));
}

TEST_F(ImportedCatalogTest, KeepsItsSettingsUnlessTheDocumentHasItsOwn)
{
    Create();
    pdfSetLanguage(pdf, "de");
    Import(ThreePages("/Lang(fr)/PageMode/UseThumbs/Version/1.7/Own(key)/Threads[10 0 R]"
                      "/ViewerPreferences<</ViewArea/ArtBox/PrintArea/TrimBox/Own 1>>"
                      "/OutputIntents[<</S/GTS_PDFX/OutputConditionIdentifier(FOGRA39)>>]",
                      "/B[12 0 R]",
                      {"<</F 11 0 R/I<</Title(Story)>>>>", "<</T 10 0 R/N 12 0 R/V 12 0 R/P 5 0 R/R[0 0 1 1]>>",
                       "<</N 11 0 R/V 11 0 R/P 3 0 R/R[0 0 2 2]>>"}));
    Close();
    EXPECT_TRUE(file.Bytes().starts_with("%PDF-1.7"));
    const std::pair<const char*, const char*> expected[] = {
        {"Lang", "(de)"},
        {"PageMode", "/UseThumbs"},
        {"Own", "(key)"},
        {"ViewerPreferences/PrintArea", "/TrimBox"},
        {"OutputIntents/1/OutputConditionIdentifier", "(FOGRA39)"},
        {"Threads/1/I/Title", "(Story)"},
        {"Threads/1/F/N/P/MediaBox", "[00101100]"},
    };
    for (const auto& [path, value] : expected) EXPECT_EQ(Show(std::string("Root/") + path), value) << path;
}

TEST_F(ImportedCatalogTest, GivesUpItsOutputIntentForThatOfTheHost)
{
    const std::string profiles = "/usr/share/color/icc/ghostscript/";
    Import(ThreePages("/OutputIntents[10 0 R]", {},
                      {"<</S/GTS_PDFA1/DestOutputProfile 11 0 R/OutputConditionIdentifier(old)/Info(old)/Own(old)>>",
                       StreamOf(OutputOf("cat " + profiles + "srgb.icc"), "/N 3")}));
    EXPECT_GE(pdfAddOutputIntentA(pdf, (profiles + "a98.icc").c_str()), 0);
    Close();
    EXPECT_THAT(Show("Root/OutputIntents/1"), AllOf(HasSubstr("/S/GTS_PDFA1"), Not(HasSubstr("(old)"))));
    EXPECT_EQ(Show("Root/OutputIntents/2"), "null");
}

TEST_F(ImportedCatalogTest, KeepsTheMetadataOfAWholeFileAsLongAsTheyAreTrue)
{
    const auto withPacket = [](const std::string& packet) {
        return ThreePages("/Metadata 10 0 R", {}, {StreamOf(packet, "/Type/Metadata/Subtype/XML")});
    };
    const std::pair<std::function<void()>, bool> cases[] = {
        {[&] { Import(withPacket("<rights/>")); }, true},
        {[&] { Import(withPacket("<rights/> http://www.aiim.org/pdfa/ns/id/")); }, false},
        {[&] { Import(withPacket("<rights/>")), Import(ThreePages()); }, false},
        {[&] { Import(withPacket("<rights/>")), pdfSetDocInfoA(pdf, PDF_INFO_TITLE, "New"); }, false},
    };
    for (const auto& [make, isKept] : cases) {
        make();
        Close();
        EXPECT_EQ(file.Info("-meta").find("<rights/>") != std::string::npos, isKept);
    }
}

TEST_F(ImportedCatalogTest, TakesNoUsageDictionaryForALayer)
{
    Import(ThreePages("/OCProperties<</OCGs[10 0 R]/D<<>>>>", {},
                      {"<</Type/OCG/Name(Only)/Usage 11 0 R>>", "<</Type/OCG/CreatorInfo<</Subtype/Artwork>>>>"}));
    Close();
    EXPECT_THAT(Show("trailer/Root/OCProperties/OCGs"), testing::MatchesRegex(R"(\[[0-9]+R\])"));
}

TEST_F(ImportedCatalogTest, MakesNoLayerOfAGroupThatTheCatalogDoesNotList)
{
    Import(OnePage("/Resources<</Properties<</M 5 0 R>>>>", "/OC/M BDC 0 0 50 50 re f EMC",
                   {"<</Type/OCMD/OCGs 6 0 R>>", "<</Type/OCG/Name(Draft)/Usage<</View<</ViewState/OFF>>>>>>"}));
    EXPECT_EQ(pdfIsEmptyPage(pdf, 1), 0);
    Close();
    EXPECT_EQ(Show("trailer/Root/OCProperties"), "null");
    EXPECT_THAT(Show("pages/1/Resources/Properties/M/OCGs"), HasSubstr("/Name(Draft)"));
}

TEST_F(ImportedCatalogTest, BringsLayersBookmarksAndAStructureThatCanBeExtended)
{
    const std::string source = Replaced(
        ThreePages("/OCProperties<</OCGs[10 0 R 11 0 R]/D<</OFF[11 0 R]/Order[10 0 R[(More)11 0 "
                   "R]]>>>>/Outlines<</First 12 0 R>>"
                   "/StructTreeRoot 13 0 R/MarkInfo<</Marked true>>",
                   "/StructParents 4/Resources<</Font<</F 9 0 R>>/Properties<</L 11 0 R>>>>/Contents 15 0 R",
                   {"<</Type/OCG/Name(Twin)>>", "<</Type/OCG/Name(Twin)/Usage<</User<</Type/Odd>>>>>>",
                    "<</Title(Third)/Dest[5 0 R/Fit]/SE 14 0 R>>",
                    "<</Type/StructTreeRoot/K 14 0 R/ParentTree<</Nums[4[14 0 R]]>>>>",
                    "<</Type/StructElem/S/H1/P 13 0 R/Pg 3 0 R/K 0>>",
                    StreamOf("/H1<</MCID 0>>BDC BT/F 9 Tf 9 70 Td(Title)Tj ET EMC/OC/L BDC 0 0 20 20 re f EMC")}),
        "/Contents 6 0 R", "               ");
    Import(source);
    EXPECT_EQ(pdfCreateStructureTree(pdf), 1);
    pdfEditPage(pdf, 1);
    pdfSetFontA(pdf, "Helvetica", 0, 9, 0, PDF_CP_1252);
    pdfWriteTextA(pdf, 9, 40, "Added");
    pdfEndPage(pdf);
    Import(source);
    EXPECT_EQ(pdfCreateStructureTree(pdf), 0);
    EXPECT_EQ(pdfFindBookmarkA(pdf, 6, nullptr), 1);
    Close();

    EXPECT_THAT(file.Info("-struct-text"), testing::ContainsRegex("H1[^\"]*\"Title\"[^\"]*P[^\"]*\"Added\""));
    EXPECT_EQ(FindMatches(file.Bytes(), "/Type/OCG").size(), 2u);
    EXPECT_EQ(Picture(file, 4).At(10, 10), kWhite);
    EXPECT_THAT(Show("trailer/Root/OCProperties/D/Order"), testing::MatchesRegex(R"(\[[0-9]+R\[\(More\)[0-9]+R\]\])"));
}
