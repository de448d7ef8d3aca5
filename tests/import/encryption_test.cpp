/*
 * Encrypts, re-encrypts and decrypts a finished file where it stands and reads the result back
 * with other tools. The fixture first puts a three-page file on disk, and the calls then work on
 * its path. One test hands the passwords on from call to call; the other makes calls fail and
 * compares the bytes on disk with those from before.
 */
#include "tests/import/import_test.h"

#include <csignal>
#include <sys/resource.h>

using testing::HasSubstr;

namespace {

struct RewritingTest : ImportTest {
    RewritingTest() { file.Write(original.data(), original.size()); }

    // The extra objects become numbers 10 and 11, which the catalog names. The initializer runs
    // before the constructor body that writes the text.
    const std::string original = ThreePages(
        "/Own(secret)/Metadata 10 0 R/Names<</EmbeddedFiles<</Names[(a)<</Type/Filespec/F(a)/EF<</F 11 0 R>>>>]>>>>",
        {}, {StreamOf("<rights/>", "/Type/Metadata/Subtype/XML"), StreamOf("attached", "/Type/EmbeddedFile")});
};

} // namespace

TEST_F(RewritingTest, EncryptsAndDecryptsInPlace)
{
    ASSERT_EQ(pdfEncryptPDFA(pdf, file.Path(), "open", "owner", PDF_CIPHER_RC4_128, 0), 0);
    EXPECT_THAT(file.Bytes(), testing::Not(HasSubstr("secret")));
    EXPECT_EQ(file.Faults("open"), "");
    ASSERT_EQ(pdfReEncryptPDFA(pdf, file.Path(), PDF_PASSWORD_OWNER, "owner", "new", "boss", PDF_CIPHER_AES_256, 0), 0);
    EXPECT_EQ(file.Faults("new"), "");
    ASSERT_EQ(pdfDecryptPDFA(pdf, file.Path(), PDF_PASSWORD_OPEN, "new"), 0);
    EXPECT_EQ(pdfHaveOpenDoc(pdf), 0);

    EXPECT_EQ(file.Faults(), "");
    EXPECT_EQ(Words(), "one two three ");
    EXPECT_EQ(Show("Root/Own"), "(secret)");
    EXPECT_THAT(file.Info("-meta"), HasSubstr("<rights/>"));
    EXPECT_EQ(OutputOf("qpdf --show-attachment=a " + std::string(file.Path())), "attached");
}

TEST_F(RewritingTest, LeavesTheFileWhenItFails)
{
    ASSERT_EQ(pdfEncryptPDFA(pdf, file.Path(), "open", "owner", PDF_CIPHER_AES_128, 0), 0);
    const std::string encrypted = file.Bytes();
    EXPECT_LT(pdfDecryptPDFA(pdf, file.Path(), PDF_PASSWORD_OPEN, "wrong"), 0);

    // A disk that is full after 500 bytes.
    rlimit limit{};
    getrlimit(RLIMIT_FSIZE, &limit);
    const rlimit full{500, limit.rlim_max};
    // By default SIGXFSZ ends the process when a write passes the limit; ignored, it lets the
    // write fail with an error.
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &full);
    const int32_t answer = pdfDecryptPDFA(pdf, file.Path(), PDF_PASSWORD_OPEN, "open");
    setrlimit(RLIMIT_FSIZE, &limit);
    std::signal(SIGXFSZ, handler);
    EXPECT_LT(answer, 0);
    EXPECT_EQ(file.Bytes(), encrypted);
    // The pattern also finds names that merely begin with the path, such as a temporary file left
    // beside it.
    EXPECT_EQ(OutputOf("ls " + std::string(file.Path()) + "*"), file.Path() + std::string("\n"));

    // The first three replacements keep the length, so the offsets in the table still hold and
    // just one page, content stream or kid is missing.
    const std::string losses[] = {Replaced(original, "4 0 obj", "0 0 xxx"), Replaced(original, "7 0 obj", "0 0 xxx"),
                                  Replaced(original, "4 0 R 5 0 R]", "4 0 R      ]"),
                                  original.substr(0, original.find("xref")) + "4 0 obj<</Type/Pa"};
    for (const std::string& damaged : losses) {
        file.Write(damaged.data(), damaged.size());
        EXPECT_LT(pdfEncryptPDFA(pdf, file.Path(), "open", "owner", PDF_CIPHER_AES_128, 0), 0);
        EXPECT_EQ(file.Bytes(), damaged);
        EXPECT_EQ(pdfHaveOpenDoc(pdf), 0);
    }
}
