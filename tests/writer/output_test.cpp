#include "tests/document_test.h"

#include <corvane.h>
#include <gmock/gmock.h>
#include <set>
#include <string>
#include <vector>

using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

namespace {

struct Output : DocumentTest {
    void AddPage()
    {
        EXPECT_EQ(pdfAppend(pdf), 1);
        EXPECT_EQ(pdfSetContent(pdf, "0 0 50 50 re f", 14), 1);
        EXPECT_EQ(pdfEndPage(pdf), 1);
    }
    std::string Buffer()
    {
        uint32_t size = 0;
        const uint8_t* const buffer = pdfGetBuffer(pdf, &size);
        return {reinterpret_cast<const char*>(buffer), size};
    }
};

} // namespace

TEST_F(Output, WritesDocumentsToFilesAndIntoMemory)
{
    for (const bool inMemory : {false, true}) {
        ASSERT_EQ(pdfCreateNewPDFA(pdf, inMemory ? nullptr : file.Path()), 1);
        EXPECT_EQ(pdfHaveOpenDoc(pdf), 1);
        ASSERT_EQ(pdfCloseFile(pdf), 1);
        EXPECT_EQ(pdfHaveOpenDoc(pdf), inMemory);
        if (inMemory) file.Write(Buffer().data(), Buffer().size());
        EXPECT_EQ(file.Faults(), "");
        EXPECT_THAT(file.Info(), AllOf(HasSubstr("Pages:           1\n"), HasSubstr("595 x 842"),
                                       HasSubstr("version:     1.4\n"), HasSubstr("Corvane 3.0.33.94\n")));
    }
    EXPECT_THAT(errors, IsEmpty());
}

TEST_F(Output, BeginsWithTheVersionThatTheDocumentAsksFor)
{
    const struct {
        int32_t version;
        const char* header;
    } cases[] = {
        {PDF_VERSION_1_0, "%PDF-1.0\r%\xE2\xE3\xCF\xD3\r\n"},
        {PDF_VERSION_2_0, "%PDF-2.0\r%\xE2\xE3\xCF\xD3\r\n"},
        {PDF_VERSION_X4, "%PDF-1.6\r"},
        {PDF_VERSION_A1B, "%PDF-1.4\r"},
        {PDF_VERSION_A3U, "%PDF-1.7\r"},
    };
    for (const auto& c : cases) {
        pdfSetPDFVersion(pdf, c.version);
        pdfCreateNewPDFA(pdf, nullptr);
        ASSERT_EQ(pdfCloseFile(pdf), 1);
        EXPECT_THAT(Buffer(), StartsWith(c.header));
        pdfFreePDF(pdf);
    }
}

TEST_F(Output, ReportsAFullDisk)
{
    ASSERT_EQ(pdfCreateNewPDFA(pdf, "/dev/full"), 1);
    EXPECT_EQ(pdfCloseFile(pdf), 0);
    EXPECT_THAT(errors, ElementsAre("CloseFile: Cannot write data to output file!"));
    EXPECT_EQ(lastErrorKind, PDF_ERROR_FATAL);
    EXPECT_EQ(pdfHaveOpenDoc(pdf), 0);
}

TEST_F(Output, EncryptsWithEveryCipher)
{
    const char* const revisions[] = {"R = 2\n", "R = 3\n", "R = 4\n", "R = 4\n", "R = 5\n"};
    for (int32_t cipher = 0; cipher < 5; ++cipher) {
        SCOPED_TRACE(cipher);
        Create();
        AddPage();
        ASSERT_EQ(pdfCloseFileEx(pdf, "user", "owner", cipher, PDF_DENY_PRINT), 1);
        EXPECT_EQ(file.Faults("user"), "");
        EXPECT_THAT(OutputOf(std::string("qpdf --show-encryption --password=owner ") + file.Path()),
                    AllOf(HasSubstr(revisions[cipher]), HasSubstr("print low resolution: not allowed\n"),
                          HasSubstr("modify forms: allowed\n")));
        EXPECT_THAT(file.Info("-upw user"), HasSubstr("Corvane 3.0.33.94\n"));
        EXPECT_THAT(OutputOf(std::string("mutool show -p user ") + file.Path() + " pages/1/Contents"),
                    HasSubstr("0 0 50 50 re f"));
        EXPECT_THAT(file.Faults("wrong"), HasSubstr("invalid password"));
    }
}

TEST_F(Output, WritesNoPlainFileWhenItCantEncrypt)
{
    ASSERT_EQ(pdfCreateNewPDFA(pdf, file.Path()), 1);
    for (const int32_t cipher : {-1, 5}) EXPECT_EQ(pdfCloseFileEx(pdf, "user", "owner", cipher, 0), 0);
    pdfAppend(pdf);
    EXPECT_EQ(pdfCloseFileEx(pdf, "user", "owner", PDF_CIPHER_RC4_128, 0), 0);
    pdfEndPage(pdf);
    pdfSetGStateFlags(pdf, PDF_GSTATE_UTF8, 0);
    EXPECT_EQ(pdfCloseFileEx(pdf, "user", "\xD0\x96", PDF_CIPHER_RC4_128, 0), 0) << "RC4 knows no Cyrillic";
    EXPECT_EQ(file.Bytes(), "");
    EXPECT_EQ(pdfCloseFile(pdf), 1) << "the document is still there";
    EXPECT_EQ(file.Faults(), "");

    EXPECT_THAT(errors, ElementsAre("CloseFileEx: Enum constant is not defined!", "CloseFileEx: Open page detected!",
                                    "CloseFileEx: Either the Open or Owner password is not reversible!"));
}

TEST_F(Output, EncryptsNothingThatIsWrittenInPart)
{
    for (const bool inMemory : {false, true}) {
        ASSERT_EQ(pdfCreateNewPDFA(pdf, inMemory ? nullptr : file.Path()), 1);
        AddPage();
        ASSERT_EQ(inMemory ? pdfCloseFile(pdf) : pdfFlushPages(pdf, 0), 1);
        EXPECT_EQ(pdfCloseFileEx(pdf, "user", "owner", PDF_CIPHER_AES_256, 0), 0);
        EXPECT_THAT(errors, ElementsAre("CloseFileEx: Feature or value not supported!"));
        errors.clear();
        pdfFreePDF(pdf);
    }
}

TEST_F(Output, TellsWhatItsEncryptionPermits)
{
    EXPECT_EQ(pdfGetUserRights(pdf), -1);
    pdfCreateNewPDFA(pdf, nullptr);
    EXPECT_EQ(pdfGetUserRights(pdf), -1);
    ASSERT_EQ(pdfCloseFileEx(pdf, "", "owner", PDF_CIPHER_AES_128, PDF_DENY_PRINT | PDF_DENY_CHANGE), 1);
    EXPECT_EQ(pdfGetUserRights(pdf), ~(PDF_DENY_PRINT | PDF_DENY_CHANGE) & ~3);
}

TEST_F(Output, MakesNewKeysAndIdentifiersForEveryDocument)
{
    std::set<std::string> keys;
    for (int i = 0; i < 3; ++i) {
        pdfCreateNewPDFA(pdf, file.Path());
        ASSERT_EQ(pdfCloseFileEx(pdf, "", "owner", PDF_CIPHER_AES_256, 0), 1);
        keys.insert(OutputOf(std::string("qpdf --show-encryption-key --show-encryption ") + file.Path() +
                             " | grep 'Encryption key'"));
        keys.insert(OutputOf(std::string("grep -ao '/ID.*>' ") + file.Path()));
    }
    EXPECT_EQ(keys.size(), 6u) << testing::PrintToString(keys);
}

TEST_F(Output, GoesOnInAnotherFileWithWhatIsWrittenAlready)
{
    ASSERT_EQ(pdfCreateNewPDFA(pdf, nullptr), 1);
    ASSERT_EQ(pdfCloseFile(pdf), 1);
    const std::string written = Buffer();
    EXPECT_EQ(pdfCloseFile(pdf), 1);
    EXPECT_EQ(Buffer(), written);
    EXPECT_EQ(pdfOpenOutputFileA(pdf, "/nowhere/file.pdf"), 0);
    EXPECT_EQ(Buffer(), written);

    ASSERT_EQ(pdfOpenOutputFileA(pdf, file.Path()), 1);
    EXPECT_EQ(Buffer(), "");
    ASSERT_EQ(pdfCloseFile(pdf), 1);
    EXPECT_EQ(file.Bytes(), written);
    EXPECT_EQ(pdfHaveOpenDoc(pdf), 0);
    EXPECT_THAT(errors,
                ElementsAre("OpenOutputFile: Cannot open file!", "GetBuffer: The PDF file was not created in memory!"));
}

TEST_F(Output, HoldsCommentsWhereNoReaderStumblesOverThem)
{
    const struct {
        int32_t version;
        std::vector<std::string> comments;
        const char* lines;
        bool atEnd;
    } cases[] = {
        {PDF_VERSION_1_4, {"a", "b\nc"}, "%a\r\n%b\r\n%c\r\n", true},
        {PDF_VERSION_1_4, {"startxref"}, "%startxref\r\n", false},
        {PDF_VERSION_1_4, {std::string(1000, 'x'), "z"}, "%z\r\n", false},
        {PDF_VERSION_A2B, {"a"}, "%a\r\n", false},
    };
    for (const auto& c : cases) {
        pdfSetPDFVersion(pdf, c.version);
        pdfCreateNewPDFA(pdf, file.Path());
        for (const std::string& comment : c.comments) EXPECT_EQ(pdfAddFileCommentA(pdf, comment.c_str()), 1);
        ASSERT_EQ(pdfCloseFile(pdf), 1);
        EXPECT_EQ(file.Faults(), "");
        if (c.atEnd)
            EXPECT_THAT(file.Bytes(), EndsWith(std::string("%%EOF") + c.lines));
        else
            EXPECT_THAT(file.Bytes(), AllOf(HasSubstr(std::string(c.lines) + "xref\r"), EndsWith("%%EOF")));
    }
}

TEST_F(Output, TellsWhichPageIsWritten)
{
    std::vector<int32_t> pages;
    pdfSetProgressProc(pdf, &pages, nullptr, [](void* data, int32_t page) {
        static_cast<std::vector<int32_t>*>(data)->push_back(page);
        return 0;
    });
    Create();
    for (int i = 0; i < 5; ++i) {
        AddPage();
        if (i == 2) {
            ASSERT_EQ(pdfFlushPages(pdf, PDF_FLUSH_KEEP_LAST_PAGE), 1);
        }
    }
    Close();
    EXPECT_THAT(pages, ElementsAre(1, 3, 4, 5)); // 1 for the beginning
}

TEST_F(Output, CanBeCanceledAndProtectsTheDocumentFromItsCallbacks)
{
    struct TProgress {
        Output& self;
        bool frees;
        std::vector<int32_t> pages{};
    };
    const TProgressProc onProgress = [](void* data, int32_t page) {
        auto& [self, frees, pages] = *static_cast<TProgress*>(data);
        pages.push_back(page);
        EXPECT_EQ(pdfCloseFile(self.pdf), 0);
        EXPECT_EQ(pdfCloseFileEx(self.pdf, "", "owner", PDF_CIPHER_AES_256, 0), 0);
        EXPECT_EQ(pdfCreateNewPDFA(self.pdf, nullptr), 0);
        EXPECT_EQ(pdfOpenOutputFileA(self.pdf, self.file.Path()), 0);
        EXPECT_LT(pdfCreateNamedDestA(self.pdf, "late", 1, PDF_DEST_FIT_PAGE, 0, 0, 0, 0), 0);
        if (frees) return 1 - pdfFreePDF(self.pdf);
        return 1;
    };
    for (const bool frees : {false, true}) {
        errors.clear();
        TProgress progress{*this, frees};
        pdfSetProgressProc(
            pdf, &progress,
            [](void* data, int32_t kind, int32_t count) {
                static_cast<TProgress*>(data)->pages = {-kind, -count};
            },
            onProgress);
        ASSERT_EQ(pdfCreateNewPDFA(pdf, nullptr), 1);
        EXPECT_EQ(pdfCloseFile(pdf), 0);
        EXPECT_EQ(pdfHaveOpenDoc(pdf), 0);
        EXPECT_THAT(progress.pages, ElementsAre(-1, -1, 1));
        EXPECT_EQ(errors.back() == "CloseFile: Operation canceled!", !frees);
    }
}

TEST_F(Output, EncryptsAfterAFlushThatWroteNothing)
{
    Create();
    AddPages(1);
    EXPECT_EQ(pdfFlushPages(pdf, PDF_FLUSH_KEEP_LAST_PAGE), 1);
    EXPECT_EQ(pdfCloseFileEx(pdf, "u", "o", PDF_CIPHER_AES_256, 0), 1);
    EXPECT_EQ(file.Faults("u"), "");
    EXPECT_EQ(file.Bytes().substr(0, 8), "%PDF-1.7");
}
