/*
 * Tests encryption in both directions. For writing, a small PDF is built with CEncrypt, searched
 * for text that should be hidden, and then opened by qpdf with different passwords. For reading,
 * stored entries and cipher texts of another program go through CheckPassword, which must succeed
 * before strings and streams are decrypted with the same object. FindFileKey and CreateFileKey are
 * also called directly, to compare keys and to build dictionaries whose values don't fit together.
 */
#include "core/bytes/hex.h"
#include "core/crypto/aes.h"
#include "core/crypto/encrypt.h"
#include "core/errors/error.h"
#include "tests/pdf_file.h"

#include <array>
#include <gmock/gmock.h>
#include <memory>
#include <string>
#include <vector>

using namespace DOCDRV;
using testing::AllOf;
using testing::HasSubstr;
using testing::Not;

namespace {

using Encoding = TPassword::TEncoding;

// The same bytes stand as hex in the /ID of the trailer that WriteDocument writes. The key depends
// on them in the methods before AES-256, so the two must stay equal.
constexpr std::array<uint8_t, 16> kFileID = {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15};

Bytes ToBytes(std::string_view text)
{
    return {text.begin(), text.end()};
}

// A document of one page with something secret in each place that is encrypted in its own way.
std::string WriteDocument(const CEncrypt& encrypt, int level)
{
    CStream out;
    out.Write("%PDF-1.7\n");
    // The entry at index 0 stands for object 0, so the index of each later offset is the number of
    // its object.
    std::vector<uint64_t> offsets{0};
    // Opens the next object and its dictionary, and returns the reference under which its contents
    // are encrypted. The number is the size of the list before the offset is added, so the first
    // call gives 1. References such as "4 0 R" are fixed text, hence the order of the objects
    // can't change without them.
    const auto begin = [&] {
        const TObjectRef object{static_cast<int32_t>(offsets.size()), 0};
        offsets.push_back(out.Tell());
        out.Printf("%d 0 obj\r<<", object.Number);
        return object;
    };
    begin();
    out.Write("/Type/Catalog/Pages 2 0 R/Metadata 6 0 R/Names<</EmbeddedFiles<</Names[(a) 7 0 R]>>>>>>\rendobj\r");
    begin();
    out.Write("/Type/Pages/Count 1/Kids[3 0 R]>>\rendobj\r");
    begin();
    out.Write("/Type/Page/Parent 2 0 R/MediaBox[0 0 9 9]/Contents 4 0 R>>\rendobj\r");
    // begin() is an argument, so the head of the object is in the output before WriteStream adds
    // anything.
    encrypt.WriteStream(out, CComprStream(ToBytes("0 0 m % secret content")), begin(), level);
    const TObjectRef info = begin();
    encrypt.WriteStringValue(out, "/Title", CString("secret (title)"), info);
    encrypt.WriteStringValue(out, "/Subject", CString(), info);
    out.Write(">>\rendobj\r");
    // Level 0 keeps the metadata uncompressed, so that it can be found in the file when it isn't
    // encrypted.
    encrypt.WriteStream(out, CComprStream(ToBytes("<secret-metadata/>")), begin(), 0, TStreamKind::Metadata);
    begin();
    out.Write("/Type/Filespec/F(a)/EF<</F 8 0 R>>>>\rendobj\r");
    const TObjectRef file = begin();
    out.Write("/Type/EmbeddedFile");
    encrypt.WriteStream(out, CComprStream(ToBytes("secret attachment")), file, level, TStreamKind::EmbeddedFile);
    // Object 9 is written even without encryption, but the trailer refers to it only when
    // encryption is active.
    begin();
    encrypt.WriteEncryptDict(out);
    out.Write(">>\rendobj\r");

    const uint64_t xref = out.Tell();
    out.Printf("xref\r0 %u\r0000000000 65535 f\r\n", offsets.size());
    // An entry of the table takes exactly 20 bytes, with the offset padded to ten digits. Object 1
    // follows the 9 bytes of the header, which gives "0000000009 00000 n" and the line end. An
    // offset of more than ten digits would make the count of zeros wrap around.
    for (size_t i = 1; i < offsets.size(); ++i) {
        const std::string digits = std::to_string(offsets[i]);
        out.Printf("%s%s 00000 n\r\n", std::string(10 - digits.size(), '0'), digits);
    }
    const char* const id = "<000102030405060708090A0B0C0D0E0F>";
    out.Printf("trailer\r<</Size %u/Root 1 0 R/Info 5 0 R%s/ID[%s%s]>>\rstartxref\r%u\r%%EOF", offsets.size(),
               encrypt.IsActive() ? "/Encrypt 9 0 R" : "", id, id, xref);
    return std::string(out.Text());
}

// The document as another PDF program reads it with a password, and what that has to say about it.
std::string Decrypted(const std::string& pdf, const std::string& password)
{
    // The file has to exist until qpdf has ended, so the object lives to the end of the function.
    // The password stands between single quotes in the command and must contain none itself.
    const PdfFile file;
    file.Write(pdf.data(), pdf.size());
    return OutputOf("qpdf --decrypt --qdf --no-original-object-ids --password='" + password + "' " + file.Path() +
                    " -");
}

// What qpdf has to show after it decrypted the document. The parentheses of the title come back
// escaped, the empty subject must still be an empty string, and a warning counts as a failure even
// if all texts are there.
const auto kAllSecrets =
    AllOf(HasSubstr("% secret content"), HasSubstr("(secret \\(title\\))"), HasSubstr("/Subject ()"),
          HasSubstr("<secret-metadata/>"), HasSubstr("secret attachment"), Not(HasSubstr("WARNING")));

} // namespace

TEST(Encryption, IsReadByOtherProgramsWithEitherPassword)
{
    // Restrictions are bits taken away from -4: 4 gives -8 and 2048 gives -2052. RC4_128 has no
    // crypt filters, so kEmbeddedFilesOnly changes nothing there and the content stays hidden.
    // With RC4_128Filter the same flag leaves /P at -4, although 4 was passed too.
    const struct {
        TEncryption encryption;
        int32_t restrictions;
        const char* entries;
        const char* plain; // what everyone may read
    } cases[] = {
        {TEncryption::RC4_40, 4, "/P -8/Length 40>>", ""},
        {TEncryption::RC4_128, 0, "/P -4/Length 128>>", ""},
        {TEncryption::RC4_128, CEncrypt::kEmbeddedFilesOnly | 4, "/P -8/Length 128>>", ""},
        {TEncryption::RC4_128Filter, 0, "/CF<</StdCF<</Length 16/CFM/V2/AuthEvent/DocOpen>>>>/StmF/StdCF/StrF/StdCF>>",
         ""},
        {TEncryption::RC4_128Filter, CEncrypt::kEmbeddedFilesOnly | 4, "/P -4/Length 128/CF", "content"},
        {TEncryption::AES_128, 0, "/CFM/AESV2", ""},
        {TEncryption::AES_128, CEncrypt::kPlainMetadata | 2048, "/P -2052/Length 128/CF", "metadata"},
        {TEncryption::AES_128, CEncrypt::kEmbeddedFilesOnly, "/EFF/StdCF/StmF/Identity/StrF/Identity", "content"},
        {TEncryption::AES_256, 0, "/Length 32/CFM/AESV3", ""},
        {TEncryption::AES_256, CEncrypt::kPlainMetadata, "/EncryptMetadata false", "metadata"},
        {TEncryption::AES_256, CEncrypt::kEmbeddedFilesOnly, "/EFF/StdCF", "content"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << static_cast<int>(c.encryption) << " " << c.restrictions);
        CEncrypt encrypt;
        encrypt.InitForWriting(c.encryption, kFileID, {"reader"}, {"owner"}, c.restrictions);
        // Without compression a text that isn't encrypted can be found by a plain search. At level
        // 1 it might be missing just because it was compressed.
        const std::string pdf = WriteDocument(encrypt, 0);
        EXPECT_THAT(pdf, HasSubstr(c.entries));
        for (const std::string part : {"content", "metadata", "attachment"}) {
            // When only attachments are encrypted, the metadata is readable together with the
            // content. No case leaves the attachment readable.
            const bool isPlain = part == c.plain || (part == "metadata" && std::string(c.plain) == "content");
            EXPECT_EQ(pdf.find("secret " + part) != pdf.npos || pdf.find("secret-" + part) != pdf.npos, isPlain)
                << part;
        }
        EXPECT_THAT(Decrypted(pdf, "reader"), kAllSecrets);
        // The second document is compressed before it is encrypted, and is opened with the other
        // password.
        EXPECT_THAT(Decrypted(WriteDocument(encrypt, 1), "owner"), kAllSecrets);
        EXPECT_THAT(Decrypted(pdf, ""), HasSubstr("invalid password"));
    }
}

TEST(Encryption, OpensWithoutAPasswordOnlyWhenNoneWasSet)
{
    // The numbers are cast to TEncryption, so a method added with a higher value needs a higher
    // limit here.
    for (int i = 0; i <= 4; ++i) {
        SCOPED_TRACE(i);
        CEncrypt encrypt;
        // With a reader password but no owner password, the file must still refuse the empty one.
        encrypt.InitForWriting(static_cast<TEncryption>(i), kFileID, {"reader"}, {}, 0);
        const std::string closed = WriteDocument(encrypt, 1);
        EXPECT_THAT(Decrypted(closed, ""), HasSubstr("invalid password"));
        EXPECT_THAT(Decrypted(closed, "reader"), kAllSecrets);

        // The same object is set up again, and nothing of the earlier password may remain.
        encrypt.InitForWriting(static_cast<TEncryption>(i), kFileID, {}, {}, 0);
        EXPECT_THAT(Decrypted(WriteDocument(encrypt, 1), ""), kAllSecrets);
    }
    // An object that was never set up writes a plain document without /Encrypt in the trailer.
    EXPECT_THAT(Decrypted(WriteDocument(CEncrypt(), 1), ""), kAllSecrets);
}

TEST(Encryption, TakesOnlyPasswordsThatItCanKeepApart)
{
    // The one-byte encoding of passwords in the older methods has no Cyrillic letters. Replacing
    // them would make different passwords equal, so both roles must refuse them; AES-256 takes
    // passwords as UTF-8.
    const TPassword cyrillic{"пароль", Encoding::UTF8};
    CEncrypt encrypt;
    EXPECT_THROW(encrypt.InitForWriting(TEncryption::AES_128, kFileID, cyrillic, {"owner"}, 0), CDrvException);
    EXPECT_THROW(encrypt.InitForWriting(TEncryption::AES_128, kFileID, {"reader"}, cyrillic, 0), CDrvException);
    // The failed calls must not leave the object half set up.
    EXPECT_FALSE(encrypt.IsActive());
    encrypt.InitForWriting(TEncryption::AES_256, kFileID, cyrillic, {"owner"}, 0);
    EXPECT_THAT(Decrypted(WriteDocument(encrypt, 1), "пароль"), kAllSecrets);
}

TEST(Encryption, NeverRepeatsItsCipherText)
{
    CEncrypt encrypt;
    encrypt.InitForWriting(TEncryption::AES_256, kFileID, {"reader"}, {}, 0);
    const CComprStream shared(ToBytes("shared by two pages"));
    CStream first, second;
    // Key, object number and data are the same in both calls, so only a new vector for each can
    // make the outputs differ. With equal vectors, equal data would show as equal cipher text.
    encrypt.WriteStream(first, shared, {1, 0}, 0);
    encrypt.WriteStream(second, shared, {1, 0}, 0);
    EXPECT_NE(first.Text(), second.Text());
    // The stream may be written again for another page, so encryption must not change its own
    // data.
    EXPECT_EQ(shared.Decoded(), ToBytes("shared by two pages"));
}

namespace {

// Files of another program, each with the open password "Mü€", the owner password "owner", the string "string"
// in object 2 and the stream "0 0 m (stream)" in object 5.
const struct TForeignFile {
    // The key length counts bytes here. TCryptMethod::None marks versions without crypt filters,
    // and entries that a version doesn't have are empty texts. For the AES methods, String and
    // Stream begin with their vector: the 6 bytes of "string" become 16 + 16 = 32 bytes, while RC4
    // keeps them at 6.
    int32_t Version, Revision, KeyLength;
    TCryptMethod Method;
    bool EncryptMetadata;
    const char *O, *U, *OE, *UE, *Perms, *String, *Stream;
} kForeignFiles[] = {
    {1, 2, 5, TCryptMethod::None, true, "AC67CC1E8E973A677FBD30224A7387B0EC2A39CA098A6660A62E403D2CDFE1B5",
     "1BBFAFB945CC9B3463A27ACCCF56F5531A4A9721322CA552D340B9A5E68CDC42", "", "", "", "9D6634F3AF67",
     "FB46DA5FA88C798C076A3A8B8248"},
    {2, 3, 16, TCryptMethod::None, true, "332C46051F081398DCB19F7D256BD6BD2E1BD702C69E6511FEB6CB17B2D031EB",
     "CA1B0600BFE6FBEC038DC24EAA87D4880122456A91BAE5134273A6DB134C87C4", "", "", "", "5B495BE4E7AD",
     "5E7852ACA95EC8C2B00380DCF0CC"},
    // A key length beyond what the version knows is no reason to refuse a file.
    {4, 4, 256, TCryptMethod::RC4, true, "332C46051F081398DCB19F7D256BD6BD2E1BD702C69E6511FEB6CB17B2D031EB",
     "CA1B0600BFE6FBEC038DC24EAA87D4880122456A91BAE5134273A6DB134C87C4", "", "", "", "5B495BE4E7AD",
     "5E7852ACA95EC8C2B00380DCF0CC"},
    {4, 4, 16, TCryptMethod::AES128, false, "332C46051F081398DCB19F7D256BD6BD2E1BD702C69E6511FEB6CB17B2D031EB",
     "5CA18F8C028B2D1E62D9ED60424780880122456A91BAE5134273A6DB134C87C4", "", "", "",
     "0E1C2A38465462707E8C9AA8B6C4D2E067CF087DE35FE94784A59654CA94F4DA",
     "0E1C2A38465462707E8C9AA8B6C4D2E0B2DDF9920880DEB2AC271AF9B748D8DD"},
    {5, 5, 32, TCryptMethod::AES256, true,
     "F95D4577E3532DC033B9C2FF0722CB7CC719202F47612656687B44779C923FD72222FA201E7714BE0F04D98DC5822DC0",
     "4A8AD9EDAF575148436CA3E2C520561745F29C31B1DC1D71C79F430F12BF9F0FD7A97AB4FCB7EDB96DBF40193320E456",
     "5AB966C424C6DFB30476A0641FD1DF15DA210FB16478E70B1379F95FAF356BC4",
     "D2F3B7344E10435E043723E0D337659951BC23EB595970AED329AF8B8B41429A", "313DDC1A50FD75738272B90B34C7DCBE",
     "0E1C2A38465462707E8C9AA8B6C4D2E01016E887416ED795F015543FBC693773",
     "0E1C2A38465462707E8C9AA8B6C4D2E089BA315E270DC209B2927A097175B0CD"},
};

Bytes Hex(const char* digits)
{
    return HexToBin(ToBytes(digits));
}

TEncryptDict DictOf(const TForeignFile& file)
{
    TEncryptDict dict{file.Version, file.Revision, file.KeyLength, -4, file.EncryptMetadata};
    // Versions 1 and 2 know no crypt filters, so for them the filter list and both names stay at
    // their defaults.
    if (file.Method != TCryptMethod::None) {
        dict.CryptFilters = {{"/StdCF", file.Method}};
        // Strings and streams share one filter; attachments get none of their own here.
        dict.StmF = dict.StrF = "/StdCF";
    }
    dict.O = Hex(file.O);
    dict.U = Hex(file.U);
    dict.OE = Hex(file.OE);
    dict.UE = Hex(file.UE);
    dict.Perms = Hex(file.Perms);
    return dict;
}

} // namespace

TEST(Decryption, ReadsFilesOfOtherPrograms)
{
    const Bytes fileID = Hex("31415926535897932384626433832795");
    for (const auto& file : kForeignFiles) {
        SCOPED_TRACE(testing::Message() << file.Version << " " << static_cast<int>(file.Method));
        const TEncryptDict dict = DictOf(file);
        EXPECT_TRUE(CEncrypt::Supports(dict));

        CEncrypt encrypt;
        // The refused attempts come first on the same object, so they must not spoil the one that
        // succeeds. A correct password is refused too when it is offered as the other kind.
        EXPECT_FALSE(encrypt.CheckPassword(dict, fileID, TPasswordKind::Open, {""}));
        EXPECT_FALSE(encrypt.CheckPassword(dict, fileID, TPasswordKind::Open, {"owner"}));
        EXPECT_FALSE(encrypt.CheckPassword(dict, fileID, TPasswordKind::Owner, {"M\xFC\x80"}));
        // FC and 80 are "ü" and "€" in code page 1252. Both spellings must lead to the same
        // password, whichever of them the revision hashes.
        EXPECT_TRUE(encrypt.CheckPassword(dict, fileID, TPasswordKind::Open, {"Mü€", Encoding::UTF8}));
        for (const auto& [kind, password] :
             {std::pair(TPasswordKind::Open, "M\xFC\x80"), {TPasswordKind::Owner, "owner"}}) {
            // A new object for each password, so that the decryption below can't profit from a key
            // found earlier.
            CEncrypt reader;
            ASSERT_TRUE(reader.CheckPassword(dict, fileID, kind, {password}));
            Bytes string = Hex(file.String);
            // The numbers must be those of the objects in which the texts were encrypted, as the
            // methods before AES-256 derive a key for each object from them.
            reader.DecryptString(string, {2, 0});
            EXPECT_EQ(string, ToBytes("string"));
            Bytes stream = Hex(file.Stream);
            reader.DecryptStream(stream, {5, 0}, {});
            EXPECT_EQ(stream, ToBytes("0 0 m (stream)"));
        }
    }
}

TEST(Decryption, KnowsBothWaysToHashTheOwnerPasswordOfAShortKey)
{
    // Both pairs belong to the same two passwords and differ in how the owner password was hashed
    // for a key of 5 bytes.
    const std::pair<const char*, const char*> entries[] = {
        {"CF2662E6FB01997CC7651E17056D4DFAD2C78DD5F3F4109BDFFB50433BB04670", "6991EB9D17E386F1BD83095BD13F2CD6"},
        {"3C482162008FAFCB228B7DB3C43A1090BC5B56E9B1556E89FC0656FD291F4908", "A81933111FC2FBDB18BC987EE78A9CF6"},
    };
    const Bytes fileID = ToBytes("id");
    for (const auto& [o, u] : entries) {
        TEncryptDict dict{2, 3, 5, -4};
        dict.O = Hex(o);
        dict.U = Hex(u);
        // The open password doesn't depend on that hash, so its key is the measure for the one
        // found through the owner password. That one must be equal in both files, and the user
        // password must not pass for the owner's.
        const auto key = FindFileKey(dict, fileID, TPasswordKind::Open, {"user"});
        ASSERT_TRUE(key);
        EXPECT_EQ(FindFileKey(dict, fileID, TPasswordKind::Owner, {"owner"}), key);
        EXPECT_FALSE(FindFileKey(dict, fileID, TPasswordKind::Owner, {"user"}));
    }
}

// They encrypted attachments in an otherwise plain file with the key of the file instead of that of the object.
TEST(Decryption, ReadsLoneAttachmentsOfEarlierVersions)
{
    const Bytes fileID = Hex("31415926535897932384626433832795");
    TEncryptDict dict = DictOf(kForeignFiles[3]);
    // EFF takes over "/StdCF" while streams become plain, which leaves attachments as the only
    // encrypted streams.
    dict.EFF = std::exchange(dict.StmF, "/Identity");
    CEncrypt encrypt;
    ASSERT_TRUE(encrypt.CheckPassword(dict, fileID, TPasswordKind::Owner, {"owner"}));

    // The key of the file is used directly here, without deriving one from the object number.
    const AES cipher(*FindFileKey(dict, fileID, TPasswordKind::Owner, {"owner"}));
    Bytes attachment;
    AESEncrypt(cipher, {}, ToBytes("an attachment"), [&](std::span<const uint8_t> piece) {
        attachment.insert(attachment.end(), piece.begin(), piece.end());
    });
    encrypt.DecryptStream(attachment, {5, 0}, {}, TStreamKind::EmbeddedFile);
    EXPECT_EQ(attachment, ToBytes("an attachment"));

    // This one was encrypted with the key of object 5. The arguments are the same as for the
    // attachment above, so DecryptStream has to find out from the data which key fits.
    Bytes newer = Hex(kForeignFiles[3].Stream);
    encrypt.DecryptStream(newer, {5, 0}, {}, TStreamKind::EmbeddedFile);
    EXPECT_EQ(newer, ToBytes("0 0 m (stream)"));
    // As an ordinary stream it falls under "/Identity", and the text that is already readable must
    // stay unchanged.
    encrypt.DecryptStream(newer, {5, 0}, {});
    EXPECT_EQ(newer, ToBytes("0 0 m (stream)"));
}

// Combines versions, revisions and key lengths that don't belong together, 4 * 4 * 4 = 64
// dictionaries, with two filters of different key sizes. The key that CreateFileKey made must
// still be found again through the owner password.
TEST(Decryption, SurvivesADictionaryThatContradictsItself)
{
    for (const int32_t version : {1, 2, 4, 5}) {
        for (const int32_t revision : {2, 3, 4, 5}) {
            for (const int32_t length : {-1, 0, 7, 1'000'000}) {
                TEncryptDict dict{version, revision, length};
                dict.CryptFilters = {{"/A", TCryptMethod::AES128}, {"/B", TCryptMethod::AES256}};
                dict.StmF = "/A";
                dict.StrF = dict.EFF = "/B";
                CreateFileKey(dict, kFileID, {"reader"}, {"owner"});
                CEncrypt encrypt;
                ASSERT_TRUE(encrypt.CheckPassword(dict, kFileID, TPasswordKind::Owner, {"owner"}));
                // 77 bytes are no whole number of blocks, and they were never encrypted. The
                // results aren't compared; the calls just have to return.
                Bytes data(77, 'x');
                encrypt.DecryptString(data, {1, 0});
                encrypt.DecryptStream(data, {1, 0}, {});
                encrypt.DecryptStream(data, {1, 0}, {}, TStreamKind::EmbeddedFile);

                // Longer entries are cut to 13 bytes and empty ones are filled up to 13. The check
                // must then fail instead of reading past their ends.
                for (Bytes* const entry : {&dict.O, &dict.U, &dict.OE, &dict.UE, &dict.Perms}) entry->resize(13);
                EXPECT_FALSE(encrypt.CheckPassword(dict, kFileID, TPasswordKind::Owner, {"owner"}));
            }
        }
    }
}
