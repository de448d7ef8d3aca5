#include "pdf/files/mime_types.h"
#include "tests/annotations/annotations_test.h"
#include "tests/handmade_file.h"

using namespace testing;

namespace {

struct Attachments : AnnotationsTest {
    Attachments() { source.Write(data.data(), data.size()); }

    std::string Detached(int number, const std::string& options = {}) const
    {
        return OutputOf("pdfdetach " + options + " -save " + std::to_string(number) + " -o /dev/stdout " + file.Path());
    }
    int32_t Attach(const char* name)
    {
        return pdfAttachFileExA(pdf, name, static_cast<uint32_t>(strlen(name)), name, nullptr, 0);
    }

    const std::string data = std::string(5000, 'a') + std::string("\0\xFF\r\n", 4);
    PdfFile source;
};

TEST(MimeTypes, FollowTheExtension)
{
    const std::pair<const char*, const char*> cases[] = {{"Report.PDF", "application/pdf"},
                                                         {"a.tar.gz", "application/x-gzip"},
                                                         {"a.t", "application/x-troff"},
                                                         {"README", "application/octet-stream"},
                                                         {".txt", "application/octet-stream"}};
    for (const auto& [name, type] : cases) EXPECT_EQ(Corvane::LookupMimeType(name), type);
}

TEST_F(Attachments, ComeBackFromAnEncryptedFile)
{
    pdfSetCompressionLevel(pdf, PDF_COMPRESSION_DEFAULT);
    EXPECT_EQ(pdfAttachFileA(pdf, source.Path(), "d", 1), 0);
    EXPECT_EQ(pdfAttachFileA(pdf, source.Path(), "d", 1), 1);
    EXPECT_EQ(pdfAttachFileExW(pdf, data.data(), 5004, u"日本.txt", u"d", 0), 2);
    pdfEndPage(pdf);
    ASSERT_EQ(pdfCloseFileEx(pdf, "u", "o", PDF_CIPHER_AES_128, 0), 1);
    EXPECT_EQ(file.Faults("u"), "");
    for (int number = 1; number <= 3; ++number) EXPECT_EQ(Detached(number, "-upw u"), data);
    EXPECT_EQ(Show("Root/Names/EmbeddedFiles/Names/2/EF/F/Filter", "-p u"), "/FlateDecode");
    EXPECT_EQ(Show("Root/Names/EmbeddedFiles/Names/6/EF/F/Filter", "-p u"), "null");
    const std::string listed = OutputOf(std::string("qpdf --password=u --list-attachments --verbose ") + file.Path());
    EXPECT_THAT(listed, AllOf(HasSubstr(OutputOf(std::string("md5sum ") + source.Path()).substr(0, 32)),
                              HasSubstr("text/plain")));
}

TEST_F(Attachments, OnAPageCanBeReadAndAreStillWritten)
{
    const int32_t annot = pdfFileAttachAnnotA(pdf, 50, 700, PDF_FILE_ICON_PAPERCLIP, "A", "", source.Path(), 1);
    TEmbFileInfo info;
    ASSERT_EQ(pdfGetEmbeddedFile(pdf, Record(annot).EmbFileHandle, &info, 0), 1);
    EXPECT_TRUE(info.Compressed && info.BufSize < 100 && info.FileSize == data.size());
    ASSERT_EQ(pdfGetEmbeddedFile(pdf, Record(annot).EmbFileHandle, &info, 1), 1);
    EXPECT_EQ(std::string(static_cast<const char*>(info.Buffer), info.BufSize), data);
    EXPECT_THAT(source.Path(), EndsWith(std::string("/") + info.FileName));
    EXPECT_EQ(info.Compressed, 0);
    Finish();
    EXPECT_EQ(Detached(1), data);
    EXPECT_EQ(Show("pages/1/Annots/1/FS/EF/F/Filter"), "/FlateDecode");
}

TEST_F(Attachments, LeaveTheirOwnersWhenTheyAreDeleted)
{
    Attach("secret");
    Attach("public");
    for (const int32_t owner : {PDF_FILE_OWNER_DOCUMENT, PDF_FILE_OWNER_PAGE})
        EXPECT_EQ(pdfAssociateEmbFile(pdf, owner, 1, PDF_FILE_RELATION_DATA, 0), 1);
    for (int i = 0; i < 2; ++i) pdfAssociateEmbFile(pdf, PDF_FILE_OWNER_PAGE, 1, PDF_FILE_RELATION_SOURCE, 1);
    pdfCreateCollection(pdf, PDF_COLLECTION_DETAILS);
    pdfSetColDefFile(pdf, 0);
    EXPECT_EQ(pdfDeleteEmbeddedFile(pdf, 0), 1);
    EXPECT_EQ(pdfGetEmbeddedFileCount(pdf), 1);
    Finish();
    EXPECT_THAT(file.Bytes(), Not(HasSubstr("secret")));
    EXPECT_EQ(Show("Root/AF"), "null");
    EXPECT_EQ(Show("pages/1/AF/1/AFRelationship"), "/Source");
    EXPECT_EQ(Show("pages/1/AF/2"), "null");
}

TEST_F(Attachments, FormAPortfolioWhoseValuesAreChecked)
{
    const int32_t price = pdfCreateCollectionFieldA(pdf, PDF_COLUMN_CUSTOM_NUMBER, 0, "Price", "Price", 1, 0);
    const int32_t name = pdfCreateCollectionFieldA(pdf, PDF_COLUMN_FILE_NAME, 0, "Name", nullptr, 1, 0);
    Attach("a");
    pdfAttachFileExW(pdf, "x", 1, u"日本.txt", nullptr, 0);
    pdfCreateColItemStringA(pdf, 0, "Price", "x", "");
    EXPECT_EQ(pdfCheckCollection(pdf), 0);
    EXPECT_THAT(LastError(), HasSubstr("key \"Price\""));
    pdfCreateColItemNumber(pdf, 0, "Price", 12.5, "EUR");
    EXPECT_EQ(pdfCheckCollection(pdf), 0);
    EXPECT_THAT(LastError(), HasSubstr("index 0!"));
    EXPECT_EQ(pdfCreateCollectionFieldA(pdf, PDF_COLUMN_FILE_NAME, 1, "Name", nullptr, 0, 0), name);
    EXPECT_EQ(pdfCheckCollection(pdf), 1);
    pdfSetColSortField(pdf, price, 0);
    pdfSetColDefFile(pdf, 0);
    Finish();
    EXPECT_EQ(Show("Root/Names/EmbeddedFiles/Names/2/CI"), "<</Price<</D 12.5/P(EUR)>>>>");
    EXPECT_EQ(Show("Root/Collection"),
              "<</D<FEFF0061>/Schema<</Price<</Subtype/N/N(Price)/O 0>>/Name<</Subtype/F/N(Name)/O 1/V false>>>>"
              "/Sort<</S/Price/A false>>/View/T>>");
}

TEST_F(Attachments, HaveColumnsWhoseKeysMayBeOfAnyLetters)
{
    pdfSetGStateFlags(pdf, PDF_GSTATE_UTF8, 0);
    for (const char* const key : {"имя", "год"})
        pdfCreateCollectionFieldA(pdf, PDF_COLUMN_CUSTOM_TEXT, -1, key, key, 1, 0);
    Attach("a");
    pdfCreateColItemStringA(pdf, 0, "год", "2026", nullptr);
    Finish();
    EXPECT_EQ(Show("Root/Collection/Schema/год/Subtype"), "/S");
    EXPECT_EQ(Show("Root/Names/EmbeddedFiles/Names/2/CI/год"), "(2026)");
}

TEST_F(Attachments, OfAFileGoFromItsStructureTooAndBeginItsPortfolio)
{
    Attach("a");
    pdfEndPage(pdf);
    const std::string source =
        FileOf({"<</Pages 2 0 R/Names<</EmbeddedFiles<</Names[(a)4 0 R(b)5 0 R]>>>>/Collection<</D(a)>>/StructTreeRoot "
                "7 0 R>>",
                "<</Kids[3 0 R]/Count 1>>", "<</Type/Page/Parent 2 0 R/MediaBox[0 0 9 9]>>",
                "<</Type/Filespec/F(a)/EF<</F 6 0 R>>>>", "<</Type/Filespec/F(b)/EF<</F 6 0 R>>>>", StreamOf("secret"),
                "<</Type/StructTreeRoot/K 8 0 R>>", "<</S/Formula/P 7 0 R/Pg 3 0 R/AF[5 0 R]>>"});
    pdfOpenImportBuffer(pdf, source.data(), static_cast<uint32_t>(source.size()), 0, nullptr);
    ASSERT_EQ(pdfImportPDFFile(pdf, 2, 1, 1), 1);
    EXPECT_EQ(pdfDeleteEmbeddedFile(pdf, 2), 1);
    Close();
    EXPECT_EQ(Show("Root/Collection/D"), "(1a)");
    EXPECT_EQ(Show("Root/StructTreeRoot/K/AF"), "null");
    EXPECT_THAT(file.Bytes(), Not(HasSubstr("/F(b)")));
}

} // namespace
