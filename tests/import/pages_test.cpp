/*
 * Imports pages and checks in what shape they arrive: as objects of the library that the host can
 * change, as bytes in the written file, and as a rendered picture. Whole files come in through
 * Import(), while single pages are placed on a page of the host or kept as a template. Objects and
 * handles are looked at while the document is open; Show, Words and Picture need it closed.
 * Compression is switched off where a test searches the file for text that stands in streams.
 */
#include "pdf/color/color_space.h"
#include "pdf/images/image.h"
#include "pdf/pages/page.h"
#include "pdf/paint/pattern.h"
#include "pdf/paint/soft_mask.h"
#include "tests/import/import_test.h"
#include "tests/matches.h"
#include "tests/picture.h"

using namespace Corvane;
using DOCDRV::TResourceKind;
using testing::EndsWith;
using testing::HasSubstr;
using testing::Not;

using ImportedPagesTest = ImportTest;

TEST_F(ImportedPagesTest, KeepWhatTheLibraryDoesNotKnow)
{
    pdfSetCompressionLevel(pdf, PDF_COMPRESSION_NONE);
    Import(OnePage("/Own#20Key[--5 0.000488281 4294967296 (\\(\\000) /A#2fB 6 0 R]/Twice 1/Twice 2/UserUnit "
                   "2/CropBox[0 0 99.123456 90]/Annots[<</Subtype/Square/F 4/Rect[88.9198 21.08 70.9198 3.08]>>]"
                   "/Resources<</XObject<</Bad 5 0 R>>/Strange<</K 1>>>>",
                   {}, {StreamOf("data", "/Subtype/Image/Filter/Strange/DecodeParms<</Key(value)>>"), "(shared)"}));
    ASSERT_EQ(pdfCloseFile(pdf), 1);
    // Values keep their meaning but get one spelling: "--5" becomes -5, the zero before the point
    // goes, \000 becomes the byte itself, and #2f is written as #2F. 4294967296 does not fit 32
    // bits and must come through whole.
    EXPECT_THAT(file.Bytes(), HasSubstr("/Own#20Key[-5 .000488281 4294967296(\\(" + std::string(1, 0) + ")/A#2FB "));
    EXPECT_THAT(file.Bytes(), HasSubstr("(shared)"));
    EXPECT_THAT(file.Bytes(), HasSubstr("/CropBox[0 0 99.123456 90]"));
    // The corners were given the other way round and are written as lower left and upper right.
    EXPECT_THAT(file.Bytes(), HasSubstr("/Rect[70.9198 3.08 88.9198 21.08]"));
    // Of a key that is there twice, the last value counts.
    EXPECT_EQ(Show("pages/1/Twice"), "2");
    EXPECT_EQ(Show("pages/1/UserUnit"), "2");
    EXPECT_EQ(Show("pages/1/Resources/Strange/K"), "1");
    EXPECT_EQ(Show("pages/1/Resources/XObject/Bad/DecodeParms/Key"), "(value)");
}

TEST_F(ImportedPagesTest, HaveResourcesOfTheirClassesThatTheHostCanChange)
{
    // The keys are in alphabetical order, because the written dictionary is compared with this
    // very text below.
    const std::string fax = "/BlackIs1 true/Columns 2/DamagedRowsBeforeError 3/EncodedByteAlign true/EndOfBlock false"
                            "/EndOfLine true/K -1/Rows 1";
    Import(OnePage(
        "/Resources<</ColorSpace<</C[/Indexed/DeviceRGB 0<FF0000>]/Bad[/Separation]>>/XObject<</F 5 0 R/I 6 0 R/Fax 8 "
        "0 R>>"
        "/ExtGState<</G<</ca .5/BM[/Odd/Multiply]/SMask<</S/Luminosity/G 5 0 R>>>>>>"
        "/Pattern<</P<</PatternType 2/Shading<</ShadingType 2/ColorSpace/DeviceGray/Coords[0 0 1 1]/Function 7 0 "
        "R>>>>>>>>",
        "/F Do",
        {StreamOf("/S cs 1 scn 0 0 9 9 re f", "/Subtype/Form/BBox[9 9 0 0]/Group<</S/Transparency/I true>>"
                                              "/Resources<</ColorSpace<</S[/Separation/Gold/DeviceGray 7 0 R]>>>>"),
         StreamOf("x", "/Subtype/Image/Width 1/Height 1/BitsPerComponent 8/ColorSpace/DeviceGray/Mask[0 9]"),
         "<</FunctionType 2/Domain[0 1]/N 1/C0[1]/C1[0]>>",
         StreamOf("x",
                  "/Subtype/Image/Width 2/Height 1/ImageMask true/Filter/CCITTFaxDecode/DecodeParms<<" + fax + ">>")}));
    const CResourceList& resources = static_cast<CPDFPage*>(pdfGetPageObject(pdf, 1))->Resources;
    // A cast to a reference throws if the object is of another class, so each of these lines
    // checks the class as well as the value.
    auto& form = dynamic_cast<CPDFTemplate&>(*resources.Find(TResourceKind::Template, "/F"));
    EXPECT_EQ(form.BBox.Right, 9);
    EXPECT_EQ(dynamic_cast<CPDFImage&>(*resources.Find(TResourceKind::Image, "/I")).ColorKeyRanges.size(), 2u);
    EXPECT_EQ(dynamic_cast<IPDFColorSpace&>(*resources.Find(TResourceKind::ColorSpace, "/C")).Base()->Components(), 3u);
    // A separation without its other parts gives no colour space object, yet the array is still
    // written as it was, as the check after Close() shows.
    EXPECT_EQ(resources.Find(TResourceKind::ColorSpace, "/Bad"), nullptr);
    const auto& state = dynamic_cast<CPDFExtGState&>(*resources.Find(TResourceKind::ExtGState, "/G")).Settings;
    // Of the blend modes in the array the unknown one is left out.
    EXPECT_THAT(state.BlendModes, testing::ElementsAre(DOCDRV::TBlendMode::Multiply));
    // The soft mask and the page name the same form, and both must get the one object, or a change
    // to it would reach just one of them.
    EXPECT_EQ(&state.SoftMask->Template, &form);
    EXPECT_EQ(dynamic_cast<CPDFPattern&>(*resources.Find(TResourceKind::Pattern, "/P")).Shading->Functions.size(), 1u);

    // The colour is used inside the form, in resources that belong to the form and not to the
    // page.
    EXPECT_EQ(pdfRenameSpotColor(pdf, "Gold", "Silver"), 1);
    Close();
    EXPECT_THAT(Show("pages/1/Resources/XObject/F/Resources/ColorSpace/S"), HasSubstr("/Silver"));
    EXPECT_THAT(Show("pages/1/Resources/ColorSpace/Bad"), HasSubstr("[/Separation]"));
    EXPECT_THAT(file.Bytes(), HasSubstr("/DecodeParms<<" + fax));
    // The function runs from 1 to 0, so the full tint gives grey 0, which is black.
    EXPECT_EQ(Picture(file).At(5, 5), kBlack);
}

TEST_F(ImportedPagesTest, HaveResourcesOfTheirClassesAlsoWhenTheyListThemInAWrongPlaceToo)
{
    // R is the name in the right place and is looked up; A names an object under a kind it does
    // not belong to. An object that is first met in the wrong list must still become what it is.
    const struct {
        std::string Resources;
        TResourceKind Kind;
    } cases[] = {
        {"/Shading<</A 5 0 R/R 6 0 R>>", TResourceKind::Shading},
        {"/ExtGState<</A 5 0 R/B 6 0 R>>/Shading<</R 6 0 R>>", TResourceKind::Shading},
        {"/ExtGState<</A 7 0 R>>/Pattern<</A 7 0 R>>/XObject<</R 7 0 R>>", TResourceKind::Image},
        {"/ColorSpace<</A 8 0 R>>/ExtGState<</A 8 0 R>>/Font<</R 8 0 R>>", TResourceKind::Font},
        {"/ExtGState<</R 9 0 R>>", TResourceKind::ExtGState},
    };
    for (const auto& [entries, kind] : cases) {
        Import(OnePage("/Resources<<" + entries + ">>", "",
                       {"<</FunctionType 2/Domain[0 1]/N 1/C0[1]/C1[0]>>",
                        "<</ShadingType 2/ColorSpace/DeviceGray/Coords[0 0 9 9]/Function 5 0 R>>",
                        StreamOf("x", "/Subtype/Image/Width 1/Height 1/BitsPerComponent 8/ColorSpace/DeviceGray"),
                        "<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>", "<</Type/ExtGState/Subtype/X/ca .5>>"}));
        EXPECT_TRUE(static_cast<CPDFPage*>(pdfGetPageObject(pdf, 1))->Resources.Find(kind, "/R")) << entries;
        Close();
    }
}

TEST_F(ImportedPagesTest, HaveFormsThatTheHostDrawsInWhateverTheyInherit)
{
    const std::string form = "/Subtype/Form/BBox[0 0 100 100]";
    // Neither form has resources of its own, so C and F are found in those of the page. A and B
    // are the same object, which is why two templates are counted and not three.
    Import(OnePage("/Resources<</XObject<</A 5 0 R/B 5 0 R/C 6 0 R>>/ColorSpace<</S/DeviceRGB>>/Font<</F 7 0 R>>>>",
                   "30 w/A Do",
                   {StreamOf("/C Do", form), StreamOf("BT/F 12 Tf 10 80 Td(old)Tj ET", form),
                    "<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>"}));
    pdfEditPage(pdf, 1);
    EXPECT_EQ(pdfGetTemplCount(pdf), 2);
    ASSERT_EQ(pdfEditTemplate(pdf, 0), 1);
    pdfSetFontA(pdf, "Courier", 0, 10, 0, PDF_CP_1252);
    pdfWriteTextA(pdf, 10, 5, "new");
    pdfMoveTo(pdf, 0, 50);
    pdfLineTo(pdf, 100, 50);
    pdfStrokePath(pdf);
    pdfEndTemplate(pdf);
    pdfEndPage(pdf);
    Close();
    EXPECT_EQ(Words(), "old new ");
    // The form now has its own resources: the font that the inner form draws with came along, but
    // not the colour space that neither form uses.
    EXPECT_THAT(Show("pages/1/Resources/XObject/A/Resources"), Not(HasSubstr("/ColorSpace")));
    EXPECT_THAT(Show("pages/1/Resources/XObject/A/Resources/Font/F"), HasSubstr("/Helvetica"));
    // The page sets a line width of 30 before it draws the form. A line at 50 that took it over
    // would reach from 35 to 65 and cover this point.
    EXPECT_EQ(Picture(file).At(50, 40), kWhite);
}

TEST_F(ImportedPagesTest, ShareTheirResourcesUntilOneAddsToThem)
{
    Import(ThreePages());
    pdfEditPage(pdf, 2);
    pdfSetFontA(pdf, "Courier", 0, 12, 0, PDF_CP_1252);
    pdfWriteTextA(pdf, 10, 10, "stamp");
    pdfEndPage(pdf);
    Close();
    EXPECT_EQ(Words(), "one two stamp three ");
    EXPECT_EQ(FindMatches(file.Bytes(), "/Font<<").size(), 1u);
    // Pages 1 and 3 can go on sharing their entry for /F, while page two needs its own beside
    // Courier; a copy for each page would make three.
    EXPECT_EQ(FindMatches(file.Bytes(), "/F \\d+ 0 R").size(), 2u);
}

TEST_F(ImportedPagesTest, BringNoOtherPages)
{
    pdfSetCompressionLevel(pdf, PDF_COMPRESSION_NONE);
    Create();
    // The page leads to the others in three ways: through the page tree, the /P of its link and
    // the destination of that link. Following one of them too far would bring the text of page
    // three into the file.
    Open(ThreePages({}, "/Annots[10 0 R]/Tree 2 0 R",
                    {"<</Subtype/Link/Rect[0 0 9 9]/P 3 0 R/A<</S/GoTo/D[5 0 R/Fit]>>>>"}));
    ImportOntoNewPage(1);
    Close();
    EXPECT_THAT(file.Bytes(), HasSubstr("(one)"));
    EXPECT_THAT(file.Bytes(), Not(HasSubstr("(three)")));
}

TEST_F(ImportedPagesTest, ArePlacedAsAViewerShowsThem)
{
    Create();
    // Turned to the right, the red corner of what is visible comes to the upper left.
    Open(OnePage("/Rotate 90/CropBox[20 20 100 60]", "0 0 1 rg 0 0 100 100 re f 1 0 0 rg 20 20 20 20 re f"));
    const int32_t handle = pdfImportPage(pdf, 1);
    // A page that is imported again gives the template it already has.
    EXPECT_EQ(pdfImportPage(pdf, 1), handle);
    pdfAppend(pdf);
    // The visible part is 80 by 40, turned 40 by 80. A width of 20 with height 0 makes it 20 by
    // 40, so it covers 100 to 120 across and 100 to 140 upwards, with the red corner 10 by 10 at
    // the upper left.
    pdfPlaceTemplateEx(pdf, handle, 100, 100, 20, 0);
    pdfEndPage(pdf);
    Close();
    const Picture picture(file);
    EXPECT_EQ(picture.At(105, 135), kRed);
    EXPECT_EQ(picture.At(115, 105), kBlue);
    EXPECT_EQ(picture.At(95, 135), kWhite);

    Create();
    Open(OnePage("/UserUnit 2", "1 0 0 rg 0 0 100 100 re f"));
    pdfAppend(pdf);
    pdfPlaceTemplateEx(pdf, pdfImportPage(pdf, 1), 0, 0, 0, 0);
    pdfEndPage(pdf);
    Close();
    // With a user unit of 2 the page of 100 is 200 points wide, so its red reaches this point.
    EXPECT_EQ(Picture(file).At(190, 190), kRed);
}

TEST_F(ImportedPagesTest, AreScaledWithTheirDestinationsWhateverTheHostHasSet)
{
    Create();
    pdfSetPageCoords(pdf, PDF_COORDS_TOP_DOWN);
    Open(OnePage("/To[3 0 R/XYZ 10 20 3]", "0 0 10 10 re f"));
    pdfAppend(pdf);
    EXPECT_GE(pdfImportPageEx(pdf, 1, 2, 3), 0);
    pdfEndPage(pdf);
    Close();
    EXPECT_EQ(Show("pages/1/MediaBox"), "[00200300]");
    // The position is scaled with the page, 10 * 2 = 20 and 20 * 3 = 60, but the zoom of 3 stays.
    EXPECT_THAT(Show("pages/1/To"), EndsWith("/XYZ20603]"));
    // The square of 10 by 10 becomes 20 by 30, so 18 lies inside and 22 outside. The coordinates
    // set by the host must not turn it over.
    EXPECT_EQ(Picture(file).At(18, 28), kBlack);
    EXPECT_EQ(Picture(file).At(22, 28), kWhite);
}

TEST_F(ImportedPagesTest, NeedTheRightMoment)
{
    // Looks at the latest error, so it has to run right after the call whose answer it gets.
    const auto fails = [&](int32_t answer, const char* message) {
        EXPECT_LT(answer, 0);
        EXPECT_THAT(errors.back(), HasSubstr(message));
    };
    Create();
    Open(ThreePages());
    fails(pdfImportPageEx(pdf, 1, 1, 1), "No open page!");
    fails(pdfImportPage(pdf, 4), "Page does not exist!");
    fails(pdfImportPDFFile(pdf, 1, 0, 1), "Scale factor");
    // From here on a page becomes the open page itself and not a template on it. That needs an
    // open page, takes the same page just once, and leaves no XObject in its resources.
    pdfSetImportFlags(pdf, PDF_IMPORT_AS_PAGE);
    fails(pdfImportPageEx(pdf, 1, 1, 1), "you must open a page");
    pdfAppend(pdf);
    fails(pdfImportPDFFile(pdf, 1, 1, 1), "Open page detected!");
    EXPECT_EQ(pdfImportPageEx(pdf, 1, 1, 1), 0);
    fails(pdfImportPageEx(pdf, 1, 1, 1), "Page is already imported!");
    pdfEndPage(pdf);
    Close();
    EXPECT_EQ(Show("pages/1/Resources/XObject"), "null");
}

TEST_F(ImportedPagesTest, KeepOneImageForAllFilesThatHaveIt)
{
    const auto logo = [](const std::string& pixels) {
        const std::string entries = "/Subtype/Image/Width 2/Height 1/BitsPerComponent 8/ColorSpace[/ICCBased 6 0 R]";
        return OnePage("/Resources<</XObject<</I 5 0 R>>>>", "/I Do",
                       {StreamOf(pixels, entries), StreamOf("no profile", "/N 1")});
    };
    // The image is the same in three of the four files and differs by one byte in the other, hence
    // two images. Closing the import file each time means that the match has to come from the
    // content and not from an object number in one file.
    for (const char* const pixels : {"ab", "ab", "ac", "ab"}) {
        Import(logo(pixels));
        pdfCloseImportFile(pdf);
    }
    EXPECT_EQ(pdfGetImageObjCount(pdf), 2);
    Close();
    EXPECT_EQ(Show("pages/1/Resources/XObject"), Show("pages/4/Resources/XObject"));
}
