/*
 * Signs documents in two steps and has outside tools judge the result. Closing for signing hands
 * out the bytes to be signed through the params, openssl makes a signature over them, and
 * finishing puts it into the space reserved in the document. The tests vary the digest,
 * appearance, encryption and output target, and cover failures in either step.
 */
#include "tests/form_test.h"
#include "tests/picture.h"

#include <string>

using testing::HasSubstr;

namespace {

struct Signing : FormTest {
    // A PKCS#7 object over what the library handed out, by a certificate that is made for it.
    std::string SignatureOf(const TSigningParams& params) const
    {
        // The bytes come in up to two pieces, which must be joined in this order because the
        // signature covers them as one run.
        std::string data(reinterpret_cast<const char*>(params.Data1), params.Length1);
        if (params.Data2) data.append(reinterpret_cast<const char*>(params.Data2), params.Length2);
        PdfFile signedData, key, signature;
        signedData.Write(data.data(), data.size());
        const std::string keyPath = key.Path();
        // The private key and the certificate both go to standard output and so into one file,
        // which is why the signing command needs only -signer.
        OutputOf("openssl req -x509 -newkey ec -pkeyopt ec_paramgen_curve:P-256 -nodes -subj /CN=Test -keyout - >" +
                 keyPath + " && echo");
        // The -binary option keeps openssl from converting line ends, which would change the
        // digest. The signature is detached by default, but the SHA-1 mode embeds the signed data
        // in it.
        OutputOf("openssl smime -sign -binary -outform DER -signer " + keyPath + " -in " + signedData.Path() +
                 " -out " + signature.Path() + (params.DigestMode == PDF_DIGEST_SHA1 ? " -nodetach -md sha1" : ""));
        return signature.Bytes();
    }
    // Takes a copy because the library fills in the data pointers, which SignatureOf then reads. A
    // failed ASSERT leaves only this function, and the calling test goes on.
    void Sign(TSigningParams params)
    {
        params.StructSize = sizeof params;
        params.SignatureSize = 4096;
        ASSERT_EQ(pdfCloseAndSignFileExt(pdf, &params), 1) << testing::PrintToString(errors);
        // Between the two steps the document can be neither continued nor closed.
        EXPECT_EQ(pdfAppend(pdf), 0);
        EXPECT_EQ(pdfCloseFile(pdf), 0);
        const std::string signature = SignatureOf(params);
        ASSERT_EQ(pdfFinishSignature(pdf, signature.data(), static_cast<uint32_t>(signature.size())), 1);
    }
    // The certificate is self-signed, so -nocert skips its validation. The second phrase requires
    // that the signed range spans the whole file.
    void ExpectValid(const std::string& options = {}) const
    {
        EXPECT_THAT(OutputOf("pdfsig -nocert " + options + " " + file.Path()),
                    AllOf(HasSubstr("Signature is Valid"), HasSubstr("Total document signed")));
    }
};

} // namespace

TEST_F(Signing, CoversThePagesThatWereWrittenEarly)
{
    for (const int32_t mode : {PDF_DIGEST_CALLER, PDF_DIGEST_SHA1}) {
        // Deleting the group also has to remove its child First, which leaves two fields that
        // share the name Sig.
        const int32_t deleted = pdfCreateGroupField(pdf, "deleted", -1);
        pdfCreateSigField(pdf, "First", deleted, 50, 600, 200, 60);
        for (const double y : {500.0, 400.0}) pdfCreateSigField(pdf, "Sig", -1, 50, y, 200, 60);
        pdfDeleteField(pdf, deleted);
        pdfEndPage(pdf);
        pdfFlushPages(pdf, 0);
        Sign({.DigestMode = mode, .ReasonA = "Agreed", .SignerW = u"Ann"});
        ExpectValid();
        EXPECT_EQ(file.Faults(), "");
        EXPECT_THAT(file.Text(), HasSubstr("Digitally signed by: Ann\nReason: Agreed"));
        EXPECT_EQ(pdfHaveOpenDoc(pdf), 0);
        // The signed document is no longer open, so the next round needs a new one with a page.
        Create();
        BeginPage();
    }
}

TEST_F(Signing, ShowsThePictureOfTheHostAndItsIconWhereTheyBelong)
{
    const int32_t field = pdfCreateSigField(pdf, "Sig", -1, 50, 600, 200, 60);
    ASSERT_GE(pdfCreateSigFieldAP(pdf, field), 0);
    pdfSetFillColor(pdf, 0x0000FF);
    // Fills the right half of the 200 by 60 template. With the field at x 50 that is 150 to 250 on
    // the page, so the sample at 200, 630 lies in its middle.
    pdfRectangle(pdf, 100, 0, 100, 60, PDF_PAINT_FILL);
    pdfEndTemplate(pdf);
    // The icon is placed relative to the field, so it covers 60 to 100 by 610 to 650 on the page.
    EXPECT_EQ(pdfPlaceSigFieldValidateIcon(pdf, field, 10, 10, 40, 40), 1);
    pdfEndPage(pdf);
    Sign({.ReasonA = "Agreed"});
    const Picture page(file);
    EXPECT_EQ(page.At(200, 630), kRed);
    EXPECT_EQ(page.At(80, 618), (TPixel{255, 255, 102})); // the dot of the question mark
    EXPECT_THAT(file.Text(), testing::Not(HasSubstr("Agreed")));
}

TEST_F(Signing, AddsAnInvisibleFieldToAnEncryptedDocumentInMemory)
{
    pdfFreePDF(pdf);
    pdfCreateNewPDFA(pdf, nullptr);
    BeginPage();
    // No signature field is created here, so signing has to add one beside a text field already
    // named Signature.
    AddText("Signature", nullptr);
    pdfEndPage(pdf);
    Sign({.ReasonA = "Agreed",
          .Encrypt = 1,
          .OpenPassword = "u",
          .OwnerPassword = "o",
          .KeyLength = PDF_CIPHER_AES_128});
    uint32_t size = 0;
    // Without a file name the result stays in memory, and it is copied to a file for pdfsig to
    // read.
    const uint8_t* const buffer = pdfGetBuffer(pdf, &size);
    file.Write(buffer, size);
    ExpectValid("-upw u");
}

TEST_F(Signing, AddsAFieldThatPDFAAllows)
{
    pdfEndPage(pdf);
    pdfSetPDFVersion(pdf, PDF_VERSION_A2B);
    Sign({.ReasonA = "Agreed"});
    ExpectValid();
    // 132 is 128 for Locked plus 4 for Print.
    EXPECT_THAT(OutputOf("mutool show " + std::string(file.Path()) + " pages/1/Annots/1"),
                AllOf(HasSubstr("/F 132"), testing::Not(HasSubstr("/AP"))));
}

TEST_F(Signing, LeavesNoFieldWhenThePasswordDoesNotFitTheCipher)
{
    pdfEndPage(pdf);
    TSigningParams params{.StructSize = sizeof params,
                          .SignatureSize = 4096,
                          .Encrypt = 1,
                          .OpenPassword = "пароль",
                          .KeyLength = PDF_CIPHER_AES_128};
    // Makes the password read as UTF-8. Its Cyrillic letters have no place in PDFDocEncoding,
    // which passwords for AES-128 use.
    pdfSetGStateFlags(pdf, PDF_GSTATE_UTF8, 0);
    EXPECT_EQ(pdfCloseAndSignFileExt(pdf, &params), 0);
    // The field that signing would add must not stay behind after the failure.
    EXPECT_EQ(pdfGetFieldCount(pdf), 0);
    Close();
}

TEST_F(Signing, FailsWithoutRoomAndLeavesNoGapInTheNextDocument)
{
    pdfEndPage(pdf);
    TSigningParams params{.StructSize = sizeof params, .SignatureSize = 0x80000000};
    // Nothing has been prepared for signing yet, so there is nothing to finish.
    EXPECT_EQ(pdfFinishSignature(pdf, "sig", 3), 0);
    EXPECT_EQ(pdfCloseAndSignFileExt(pdf, &params), 0);
    // The same document can still be signed after the refused size, now with room for two bytes,
    // one fewer than the signature below.
    params.SignatureSize = 2;
    EXPECT_EQ(pdfCloseAndSignFileExt(pdf, &params), 1);
    EXPECT_EQ(pdfFinishSignature(pdf, "sig", 3), 0);
    EXPECT_THAT(errors.back(), HasSubstr("Expected length: 2, Current length: 3"));

    // Writes to this device fail for lack of space, and either step may be the one to report it.
    pdfCreateNewPDFA(pdf, "/dev/full");
    EXPECT_FALSE(pdfCloseAndSignFileExt(pdf, &params) && pdfFinishSignature(pdf, "s", 1));

    Create();
    BeginPage();
    pdfCreateSigField(pdf, "Sig", -1, 50, 500, 200, 60);
    Finish();
    // An unsigned field in a later document must not inherit the reserved range of the failed
    // ones.
    EXPECT_THAT(file.Bytes(), testing::Not(HasSubstr("/ByteRange")));
}
