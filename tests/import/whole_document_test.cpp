/*
 * Builds documents that mix imported pages, tags, layers, fonts, fields, links and encryption,
 * then inspects the saved file with outside programs and pictures, to show when one area spoils
 * another. TaggedFile supplies the imported pages of all tests but the last, and AddPage adds
 * pages drawn through the library. A test changes the open document, closes it with Close or
 * CloseEncrypted, and only then reads the file. CloseEncrypted leaves a decrypted copy in its
 * place, so the same checks serve plain and encrypted output.
 */
#include "tests/font_files.h"
#include "tests/form_test.h"
#include "tests/image_files.h"
#include "tests/import/import_test.h"
#include "tests/picture.h"

using testing::AllOf;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

namespace {

// The first page has a field, a green note, and a link that names the tag of the third. A bookmark names that too.
std::string TaggedFile()
{
    // The listed objects are numbered from 10 in their order: the field is 10, the square 11 with
    // its appearance 12, the link 13, the tag tree 14, its tag 15 and the bookmark 16. The
    // references are written by hand, so an object inserted before the end shifts those behind it.
    // Objects 4 and 5 are the second and third page.
    return ThreePages("/Version/1.7/AcroForm<</Fields[10 0 R]/DA(/F 9 Tf)/DR<</Font<</F 9 0 R>>>>>>"
                      "/StructTreeRoot 14 0 R/MarkInfo<</Marked true>>/Outlines<</First 16 0 R>>",
                      "/Annots[10 0 R 11 0 R 13 0 R]",
                      {"<</T(name)/FT/Tx/Subtype/Widget/F 4/Rect[0 80 90 100]>>",
                       "<</Subtype/Square/F 4/Rect[80 0 100 20]/AP<</N 12 0 R>>>>",
                       StreamOf("0 1 0 rg 0 0 20 20 re f", "/BBox[0 0 20 20]"),
                       "<</Subtype/Link/Rect[0 0 9 9]/Border[0 0 0]/A<</S/GoTo/D[4 0 R/Fit]>>/Own[15 0 R]>>",
                       "<</Type/StructTreeRoot/K 15 0 R>>", "<</S/P/P 14 0 R/Pg 5 0 R/Alt(Secret)>>",
                       "<</Title(Third)/Dest[5 0 R/Fit]/SE 15 0 R>>"});
}

// What the areas of a document do to each other.
struct WholeDocument : ImportTest {
    WholeDocument() { pdfAddFontSearchPathA(pdf, kDejaVuDirectory.c_str(), 0); }

    // A tagged page with a word in a font of a file, a red image on a layer, a field, and a link to the next page.
    void AddPage(const char16_t* word, const char* fieldName)
    {
        pdfAppend(pdf);
        pdfSetFontA(pdf, "DejaVu Sans", 0, 12, 1, PDF_CP_UNICODE);
        pdfOpenTagA(pdf, PDF_TAG_P, nullptr, nullptr, nullptr);
        pdfWriteTextW(pdf, 50, 700, word);
        pdfCloseTag(pdf);
        pdfBeginLayer(pdf, pdfCreateOCGA(pdf, fieldName, 1, 1, PDF_LAYER_INTENT_VIEW));
        pdfInsertImageFromBuffer(pdf, 50, 50, 20, 20, red.data(), static_cast<uint32_t>(red.size()), 1);
        pdfEndLayer(pdf);
        pdfSetFontA(pdf, "DejaVu Sans", 0, 12, 1, PDF_CP_1252);
        pdfCreateTextField(pdf, fieldName, -1, 0, 0, 50, 600, 200, 20);
        // The target does not exist yet, so the caller has to add another page afterwards. The
        // link must stay behind the field, since Links finds it as annotation 2 of its page.
        pdfPageLink(pdf, 0, 0, 9, 9, pdfGetPageNum(pdf) + 1);
        pdfEndPage(pdf);
    }
    // Closes with encryption and checks that strings known to be in the document cannot be read in
    // the raw bytes. Then the file is overwritten with its decrypted form, because later searches
    // for text would otherwise find nothing whether or not the text is there.
    void CloseEncrypted(int32_t cipher)
    {
        ASSERT_EQ(pdfCloseFileEx(pdf, "open", "owner", cipher, 0), 1) << testing::PrintToString(errors);
        EXPECT_EQ(file.Faults("open"), "");
        EXPECT_THAT(file.Bytes(), AllOf(Not(HasSubstr("Secret")), Not(HasSubstr("Third")), Not(HasSubstr("Smith"))));
        const std::string plain = ByQpdf(file.Bytes(), "--password=open --decrypt");
        file.Write(plain.data(), plain.size());
    }
    // Page and annotation numbers count from 1. The object number of the target page is taken from
    // the start of its dump and looked up in the destination of the annotation. The bracket is
    // part of the search, so that page object 12 does not match a destination that starts with
    // [112R.
    bool Links(int from, int annot, int to) const
    {
        const std::string page = FindGroup(Show("pages/" + std::to_string(to)), "^([0-9]+)obj");
        return Show("pages/" + std::to_string(from) + "/Annots/" + std::to_string(annot) + "/Dest")
                   .find("[" + page + "R") != std::string::npos;
    }

    const std::string red = OutputOf("convert -size 4x4 xc:red png24:-");
};

} // namespace

TEST_F(WholeDocument, IsTheSameWhetherItIsFlushedOrEncryptedAndWhateverCameBefore)
{
    constexpr int32_t kFlushed = -1;
    // The rounds alternate between flushing and encrypting on one instance, so that state left by
    // either kind would show up in the next.
    for (const int32_t cipher : {kFlushed, int32_t{PDF_CIPHER_AES_256}, kFlushed, int32_t{PDF_CIPHER_RC4_40}}) {
        SCOPED_TRACE(cipher);
        // The condition stops at its first half in an encrypted round, so pdfFlushPages is called
        // only when the pages are to be written early.
        const auto flush = [&] { EXPECT_TRUE(cipher != kFlushed || pdfFlushPages(pdf, 0)); };
        Create();
        pdfCreateStructureTree(pdf);
        Import(TaggedFile());
        flush();
        AddPage(u"Жук", "first");
        flush();
        AddPage(u"Ωμέγα", "second");
        flush();
        // This is page 6, after three imported and two drawn ones, and the link on page 5 needs it
        // as its target.
        AddPages(1);
        // In the flushed rounds the pages of both fields were already flushed, so a value set this
        // late must still reach the file. The field "second" gets none and is expected as null.
        for (const char* const name : {"name", "first"})
            pdfSetTextFieldValueExA(pdf, pdfFindFieldA(pdf, name), "Smith");
        cipher == kFlushed ? Close() : CloseEncrypted(cipher);

        EXPECT_THAT(errors, IsEmpty());
        EXPECT_EQ(Words(), "one Smith two three Жук Smith Ωμέγα ");
        EXPECT_EQ(WidgetsOf(file), "name=Smith first=Smith second=null ");
        EXPECT_EQ(Picture(file, 5).At(60, 60), kRed);
        EXPECT_TRUE(Links(4, 2, 5) && Links(5, 2, 6));
        EXPECT_THAT(file.Info("-struct-text"), AllOf(HasSubstr("Жук"), HasSubstr("Ωμέγα")));
        EXPECT_EQ(Show("pages/1/Annots/3/Own/1/Alt"), "(Secret)");
        EXPECT_EQ(Show("Root/OCProperties/OCGs/2/Name"), "(second)");
    }
}

TEST_F(WholeDocument, HasTheVersionOfWhatCameAfterItsFirstPagesWereWritten)
{
    Create();
    AddPages(1);
    pdfFlushPages(pdf, 0);
    // The catalog of this file asks for 1.7, which arrives after a page has already been flushed.
    Import(TaggedFile());
    Close();
    EXPECT_THAT(file.Info(), testing::ContainsRegex("PDF version: +1.7"));
}

TEST_F(WholeDocument, LosesItsTagsWithAPageEvenIfAWrittenPageNamesOne)
{
    Import(TaggedFile());
    // The third page, which the tag belongs to, is held back so that it can still be deleted. The
    // first page is flushed, and its link names that tag through /Own.
    pdfFlushPages(pdf, PDF_FLUSH_KEEP_LAST_PAGE);
    EXPECT_EQ(pdfDeletePage(pdf, 3), 2);
    Close();
    EXPECT_THAT(file.Bytes(), Not(HasSubstr("Secret")));
}

TEST_F(WholeDocument, IsSavedAsItWasRenderedAfterItsImportedPagesWereChanged)
{
    Import(TaggedFile());
    pdfSetTextFieldValueExA(pdf, 0, "Smith");
    // The order one, two, three becomes two, three, one, and deleting page 1 leaves three, one.
    // Page 2 is therefore the former first page with the field and the green note.
    pdfMovePage(pdf, 1, 3);
    pdfDeletePage(pdf, 1);
    pdfEditPage(pdf, 2);
    pdfSetFillColor(pdf, 0xFF0000);
    pdfRectangle(pdf, 40, 0, 20, 20, PDF_PAINT_FILL);
    pdfEndPage(pdf);
    pdfFlattenForm(pdf);
    pdfFlattenAnnots(pdf, PDF_FLATTEN_VISIBLE);
    const PdfFile rendered;
    // At 72 dpi the picture has one pixel per point, which is also the default of mutool draw, so
    // both can be compared pixel by pixel below.
    EXPECT_EQ(pdfRenderPageToImageA(pdf, 2, rendered.Path(), PDF_IMAGE_FILE_PNG, PDF_PIXEL_RGB, 72, nullptr), 1);
    CloseEncrypted(PDF_CIPHER_AES_256);

    EXPECT_THAT(errors, IsEmpty());
    EXPECT_EQ(Words(), "three one Smith ");
    EXPECT_THAT(file.Bytes(), AllOf(Not(HasSubstr("/Annots")), Not(HasSubstr("Secret"))));
    const Picture saved(file, 2);
    EXPECT_EQ(saved.At(50, 10), kBlue);
    EXPECT_EQ(saved.At(90, 10), kGreen);
    const std::string byMuPDF = OutputOf("mutool draw -q -F png -o - " + std::string(file.Path()) + " 2 2>/dev/null");
    EXPECT_LT(MeanDifference(PixelsOf(rendered.Bytes()), PixelsOf(byMuPDF)), 2);
}

TEST_F(WholeDocument, KeepsAnnotationsOnTheirLayerWhenTheyAreFlattened)
{
    Import(Replaced(OnePage("/Annots[<</Subtype/Stamp/F 4/Rect[0 0 100 100]/OC 5 0 R/AP<</N 6 0 R>>>>]", {},
                            {"<</Type/OCG/Name(Answers)>>", StreamOf("0 0 9 9 re f", "/Subtype/Form/BBox[0 0 9 9]")}),
                    "/Pages 2 0 R", "/Pages 2 0 R/OCProperties<</OCGs[5 0 R]/D<</OFF[5 0 R]>>>>"));
    // The 9 by 9 appearance is stretched over the whole 100 by 100 rectangle. Point 50, 50 would
    // be painted if the flattened stamp lost its layer, which is off.
    EXPECT_EQ(pdfFlattenAnnots(pdf, PDF_FLATTEN_PRINTED), 0);
    Close();
    EXPECT_EQ(Picture(file).At(50, 50), kWhite);
    EXPECT_EQ(Show("Root/OCProperties/OCGs/1/Name"), "(Answers)");
}
