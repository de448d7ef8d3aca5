/*
 * Opens files that are encrypted, cut off, damaged, updated, very large or endless, and checks
 * what the import makes of them. Most tests build the bytes, open or import them, close the
 * document and compare the words in the written file. Whether the reader had to go into repair
 * mode is asked while the import file is still open. Messages are looked up in the collected
 * errors or in the log of the document. Tests that lower a limit of the process put it back, as
 * the tests after them run under it too.
 */
#include "tests/import/import_test.h"

#include <filesystem>
#include <fstream>
#include <sys/resource.h>

using testing::Contains;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;

using OpenTest = ImportTest;

TEST_F(OpenTest, ReadsEveryFormOfFileAlsoWithoutItsEnd)
{
    const std::string plain = ThreePages({}, {}, {"<</Title(A title)>>"}, "/Info 10 0 R");
    for (const char* const options :
         {"--object-streams=generate", "--linearize", "--encrypt u o 40 --", "--encrypt u o 128 --",
          "--encrypt u o 128 --use-aes=y --cleartext-metadata -- --object-streams=generate",
          "--encrypt u o 256 --force-R5 --"}) {
        SCOPED_TRACE(options);
        const std::string bytes = ByQpdf(plain, options);
        // The whole file gets 18 bytes in front, which puts every offset in it wrong by 18, and
        // must still open without repair. The cut one has lost its last startxref, so nothing at
        // the end tells where the table is. The two also take turns with the user and the owner
        // password.
        for (const bool isCut : {false, true}) {
            Create();
            ASSERT_GE(Open(isCut ? bytes.substr(0, bytes.rfind("startxref")) : "before the header\n" + bytes,
                           isCut ? PDF_PASSWORD_OWNER : PDF_PASSWORD_OPEN, isCut ? "o" : "u"),
                      0);
            if (!isCut) {
                EXPECT_EQ(pdfGetInRepairMode(pdf), 0);
            }
            EXPECT_EQ(pdfImportPDFFile(pdf, 1, 1, 1), 3);
            Close();
            EXPECT_EQ(Words(), "one two three ");
            EXPECT_THAT(file.Info(), HasSubstr("A title"));
        }
    }
}

TEST_F(OpenTest, TakesTheNewestOfAnUpdatedFile)
{
    std::string bytes = ThreePages();
    // Both offsets are taken before anything is appended: the first "xref" is the old table, and
    // the present size is where the new object 7 will start.
    const std::string previous = std::to_string(bytes.find("xref"));
    const std::string object = std::to_string(bytes.size());
    bytes += "7 0 obj" + StreamOf("BT/F 12 Tf 10 50 Td(new)Tj ET") + " endobj\n";
    // The section covers two objects: 7 gets its new offset, and 8 is marked as free, so the third
    // page loses its content and "three" is gone. The right side is evaluated before it is
    // appended, so bytes.size() is still the offset of this "xref". The entries are shorter than
    // the usual 20 bytes, which must not lead to repair.
    bytes += "xref\n7 2\n" + object + " 0 n\n0 1 f\ntrailer<</Root 1 0 R/Prev " + previous + ">>startxref\n" +
             std::to_string(bytes.size()) + "\n%%EOF";
    Import(bytes);
    EXPECT_EQ(pdfGetInRepairMode(pdf), 0);
    Close();
    EXPECT_EQ(Words(), "one new ");
}

TEST_F(OpenTest, ReadsObjectsBeyondFourGigabytes)
{
    constexpr int64_t kFar = 5'000'000'000; // what lies between is a hole, which takes no room on the disk
    const std::string start = ThreePages();
    const std::string object = "7 0 obj" + StreamOf("BT/F 12 Tf 10 50 Td(far)Tj ET") + " endobj\n";
    const PdfFile large;
    std::ofstream out(large.Path(), std::ios::binary);
    out << start;
    // The offset needs more than 32 bits but still fits the ten digits of a table entry. The new
    // table starts right behind the object, hence kFar plus its length. The flush is needed
    // because the stream is still open when the library reads the file.
    out.seekp(kFar) << object << "xref\n7 1\n"
                    << kFar << " 00000 n \ntrailer<</Root 1 0 R/Prev " << start.find("xref") << ">>startxref\n"
                    << kFar + std::ssize(object) << "\n%%EOF" << std::flush;

    Create();
    // Opened by its path, as Open() passes the size as 32 bits and would need the whole file in
    // memory.
    ASSERT_GE(pdfOpenImportFileA(pdf, large.Path(), PDF_PASSWORD_OPEN, nullptr), 0);
    EXPECT_EQ(pdfImportPDFFile(pdf, 1, 1, 1), 3);
    EXPECT_EQ(pdfGetInRepairMode(pdf), 0);
    Close();
    EXPECT_EQ(Words(), "one far three ");
}

TEST_F(OpenTest, GetsOverDamage)
{
    const std::string sound = ThreePages();
    // Replacements of equal length leave the offsets alone, so the table still leads to the
    // objects. The comment line in "objects moved" shifts what follows by 12 bytes. In "one offset
    // wrong" 8 bytes are added before object 7 and 8 are taken out of object 9: the table itself
    // keeps its place, but objects 7 to 9 start 8 bytes behind their entries. The /Prev that leads
    // to itself can use the offset from the sound file, because the trailer stands behind the
    // table.
    const struct {
        const char* Damage;
        std::string Bytes;
        int32_t IsRepaired;
    } cases[] = {
        {"wrong length", Replaced(sound, "/Length 31", "/Length 99"), 0},
        {"no endstream", Replaced(sound, "endstream", "         "), 0},
        {"wrong count", Replaced(sound, "/Count 3", "/Count 9"), 0},
        {"table counts from 1", Replaced(sound, "xref\n0 10", "xref\n1 10"), 0},
        {"table leads to itself", ThreePages({}, {}, {}, "/Prev " + std::to_string(sound.find("xref"))), 0},
        {"objects moved", Replaced(sound, "4 0 obj", "% a comment\n4 0 obj"), 1},
        {"one offset wrong",
         Replaced(Replaced(sound, "7 0 obj", "0 0 xxx 7 0 obj"),
                  "/Type/Font/Subtype/Type1/BaseFont/Helvetica>>\nendobj\n",
                  "/Subtype/Type1/BaseFont/Helvetica>>\nendobj\n  "),
         1},
        {"no trailer", sound.substr(0, sound.find("xref")), 1},
        {"no page tree", Replaced(sound, "/Kids", "/Xids"), 1},
        {"a kid without an array",
         Replaced(sound, "[3 0 R 4 0 R 5 0 R]/Resources<</Font<</F 9 0 R>>>>>>",
                  "<</Kids[3 0 R 4 0 R 5 0 R]/Resources<</Font<</F 9 0 R>>>>>>>>"),
         1},
        {"reference to no possible object", ThreePages({}, "/Own[2147483647 0 R]"), 0},
        {"tree leads to itself", Replaced(sound, "/Type/Pages/Count 3/Kids[", "/Count 3    /Kids[ 2 0 R "), 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Damage);
        Import(c.Bytes);
        // Asked before Close(), while the import file is the current one. Close() also makes the
        // next Import() start a new document.
        EXPECT_EQ(pdfGetInRepairMode(pdf), c.IsRepaired);
        Close();
        EXPECT_EQ(Words(), "one two three ");
    }
}

TEST_F(OpenTest, KeepsWhatAnUpdateThatBrokeOffWasToReplace)
{
    const std::string sound = ThreePages();
    // Without the table the objects must be found by searching, and then a later object with the
    // same number competes with the earlier one.
    const std::string before = sound.substr(0, sound.find("xref"));
    const std::string page = "<</Type/Page/Parent 2 0 R/MediaBox[0 0 103 100]/Contents ";
    std::string member = page + "8 0 R>>";
    // Padded so that the second object in the stream starts at 80, as its header "4 0 3 80 " says;
    // that header is 9 bytes long, which is the /First. Object 4 is complete and counts, so page
    // two shows "three", while object 3 breaks off and the older page stays.
    member.resize(80, ' ');
    const std::pair<std::string, const char*> cases[] = {
        {"2 0 obj<</Type/Pages/Kids[3 0 R", "one two three "},
        {"3 0 obj" + page + "7 0 R>>endo", "one two three "},
        {"7 0 obj<</Length 99>>stream\nBT/F 12 Tf", "one two three "},
        {"10 0 obj<</Type/ObjStm/N 2/First 9>>stream\n4 0 3 80 " + member + page, "one three three "},
        {"4 0 obj" + page + "8 0 R>> 10 0 obj 1 endobj", "one three three "}, // only lacks its "endobj"
    };
    for (const auto& [update, words] : cases) {
        Import(before + update);
        Close();
        EXPECT_EQ(Words(), words) << update;
    }
    // Here the sound version of object 4 is in an object stream, and the broken one at the end
    // must not displace it.
    Import(before.substr(0, before.find("4 0 obj")) + "10 0 obj<</Type/ObjStm/N 1/First 4/Length 99>>stream\n4 0 " +
           page + "7 0 R>>\nendstream endobj\n" + before.substr(before.find("5 0 obj")) + "4 0 obj<</Type/Pa");
    Close();
    EXPECT_EQ(Words(), "one two three ") << "with a page that was in an object stream";
    // An object that breaks off is still better than none: the font ends inside its dictionary and
    // is used all the same.
    Import(before.substr(0, before.find("9 0 obj")) + "9 0 obj<</Type/Font/Subtype/Type1/BaseFont/Helvetica");
    Close();
    EXPECT_EQ(Words(), "one two three ") << "with half a font, as there is no other";
}

TEST_F(OpenTest, CopiesNoMoreThanTheFileIsWorth)
{
    // The page tree names one page 400 times. Copied in full, its 400 notes would become 160,000,
    // each with a text of 10,000 characters, and its array of numbers would grow to eight million
    // entries. The pages must all arrive, but part of what they carry is left out and the log says
    // so.
    std::string numbers, pages, notes;
    for (int i = 0; i < 20'000; ++i) numbers += "0 ";
    for (int i = 0; i < 400; ++i) pages += "3 0 R ";
    for (int i = 0; i < 400; ++i) notes += "<</Subtype/Text/Rect[0 0 9 9]/Contents 5 0 R>>";
    Import(Replaced(OnePage("/Own[" + numbers + "]/Annots[" + notes + "]", {}, {"(" + std::string(10'000, 'a') + ")"}),
                    "[3 0 R]", "[" + pages + "]"));
    EXPECT_EQ(pdfGetPageCount(pdf), 400);
    EXPECT_THAT(Log(), Contains(HasSubstr("too often was left out")));
}

TEST_F(OpenTest, ReadsWhatObjectsShareNoMoreOftenThanTheFileIsWorth)
{
    // All 25 fields name the same array of 100,000 options, which would make 2.5 million entries
    // if it were read anew for each field. The log must hold a single message about it.
    std::string options, fields;
    for (int i = 0; i < 100'000; ++i) options += "(a)";
    for (int i = 0; i < 25; ++i)
        fields += "<</Subtype/Widget/FT/Ch/T(" + std::to_string(i) + ")/Rect[0 0 9 9]/Opt 10 0 R>>";
    Import(ByQpdf(ThreePages("/AcroForm<</Fields[]>>", "/Annots[" + fields + "]", {"[" + options + "]"}),
                  "--object-streams=generate"));
    EXPECT_THAT(Log(), ElementsAre(HasSubstr("too often was left out")));
}

TEST_F(OpenTest, LeavesOutAnObjectThatWantsTooMuchMemory)
{
    // Run-length data: the byte 4 announces five literal bytes, "9 0 [", and 0x81 (129) repeats
    // the next byte 257 - 129 = 128 times, so 24,000 runs give 3,072,000 names. The literal is
    // split because "\x049" would be read as one escape.
    std::string names = "\x04"
                        "9 0 ["; // three million empty ones, in runs
    for (int i = 0; i < 24'000; ++i) names += "\x81/";
    const std::string bytes =
        OnePage("/Own 9 0 R", {}, {StreamOf(names, "/Type/ObjStm/N 1/First 4/Filter/RunLengthDecode")});
    // Object 9 exists just inside the object stream, and the table does not know it. Without the
    // table the file is searched, and the object is found there.
    Import(bytes.substr(0, bytes.find("xref")));
    EXPECT_THAT(Log(), Contains("Object exceeds maximum recursion depth!"));
    Close();
    EXPECT_EQ(Show("pages/1/Own"), "null");
}

TEST_F(OpenTest, KeepsThePlaceOfAPageThatIsLost)
{
    // Equally long, so the other objects stay where the table says. Page two cannot be read, yet
    // it still counts as a page, which keeps the third one third.
    Import(Replaced(ThreePages(), "4 0 obj", "4 0 xxx"));
    EXPECT_THAT(errors, ElementsAre(EndsWith("Error reading page object!")));
    EXPECT_EQ(pdfGetPageCount(pdf), 3);
    Close();
    EXPECT_EQ(Words(), "one three ");
}

TEST_F(OpenTest, ReadsFilesWhoseHeaderLacksASign)
{
    for (const char* const header : {"%PDF1.4", "PDF-1.4"}) {
        // Both headers are one byte shorter than the eight they replace, so everything behind them
        // also moves up by one byte.
        std::string bytes = ThreePages();
        ASSERT_GE(Open(bytes.replace(0, 8, header), 0, nullptr), 0);
        EXPECT_EQ(pdfGetInPageCount(pdf), 3);
    }
}

TEST_F(OpenTest, TellsWhyAFileCannotBeRead)
{
    const std::string locked = ByQpdf(ThreePages(), "--encrypt u o 128 --");
    // A header behind 2000 bytes is not looked for, unlike one behind a short line of text. With
    // exact passwords the owner password does not pass as the one for opening, nor the other way
    // round. The last case is the newer form of 256-bit encryption, which qpdf writes unless it is
    // told to use R5.
    const struct {
        std::string Bytes;
        int32_t PasswordType;
        const char* Password;
        const char* Message;
    } cases[] = {
        {"%PDF-1.4", 0, nullptr, "File size is shorter than expected!"},
        {std::string(2000, ' ') + ThreePages(), 0, nullptr, "Invalid file header!"},
        {"%PDF-1.4\n" + std::string(100, 'x'), 0, nullptr, "Error reading xref!"},
        {locked, PDF_PASSWORD_OPEN, nullptr, "Need a password to decrypt the file!"},
        {locked, PDF_PASSWORD_OPEN, "o", "Wrong password!"},
        {locked, PDF_PASSWORD_OWNER, "u", "Incorrect owner password!"},
        {ByQpdf(ThreePages(), "--encrypt u o 256 --"), 0, "u", "Unsupported encryption filter!"},
    };
    for (const auto& c : cases) {
        EXPECT_LT(Open(c.Bytes, c.PasswordType, c.Password), 0);
        EXPECT_THAT(errors.back(), EndsWith(c.Message));
    }
    EXPECT_LT(pdfGetInPageCount(pdf), 0);
    EXPECT_THAT(errors.back(), EndsWith("No open import file!"));

    // From here on the owner password is also accepted where the one for opening is expected; the
    // same call failed above.
    pdfSetUseExactPwd(pdf, 0);
    EXPECT_GE(Open(locked, PDF_PASSWORD_OPEN, "o"), 0);
    EXPECT_EQ(pdfGetInIsEncrypted(pdf), 1);
}

TEST_F(OpenTest, AnswersQuestionsWithoutADocument)
{
    ASSERT_GE(Open(ThreePages("/Version/1.6/Metadata 11 0 R/ViewerPreferences<</NumCopies 3/Duplex/Simplex>>"
                              "/AcroForm<</XFA[(a)11 0 R]/Fields[<</FT/Sig/Kids[<</T(b)/FT/Sig/V<<>>>>]>>]>>",
                              "/Rotate -90/CropBox[200 90 10 20]",
                              {"<</Author(Ann)/Trapped/True/My#20Key(x)>>", StreamOf("<xmp/>")}, "/Info 10 0 R")),
              0);
    TRect box{};
    EXPECT_EQ(pdfGetInBBox(pdf, 1, PDF_BOX_CROP, &box), 1);
    // The corners are given in the wrong order, right and top first. They are sorted, and the
    // right edge at 200 is cut to the 101 of the media box.
    EXPECT_THAT((std::vector{box.Left, box.Bottom, box.Right, box.Top}), ElementsAre(10, 20, 101, 90));
    // Page two has no crop box of its own, which is answered with 0; the media box is not put in
    // its place.
    EXPECT_EQ(pdfGetInBBox(pdf, 2, PDF_BOX_CROP, &box), 0);
    EXPECT_EQ(pdfGetInOrientation(pdf, 1), 270);
    EXPECT_LT(pdfGetInOrientation(pdf, 4), 0);
    EXPECT_EQ(pdfGetInPDFVersion(pdf), PDF_VERSION_1_6);
    EXPECT_EQ(pdfGetInEncryptionFlags(pdf), -1);
    EXPECT_EQ(pdfGetInFieldCount(pdf), 1);
    EXPECT_EQ(pdfGetInIsSigned(pdf) + pdfGetInIsXFAForm(pdf) + pdfGetInIsTrapped(pdf), 3);
    EXPECT_EQ(pdfGetInIsCollection(pdf), 0);

    const char16_t* author = nullptr;
    // /Trapped is not counted among the entries, which leaves the author and the key of the file's
    // own. That one has index 1, and its #20 is decoded to a space.
    EXPECT_EQ(pdfGetInDocInfoCount(pdf), 2);
    ASSERT_EQ(pdfGetInDocInfo(pdf, PDF_INFO_AUTHOR, &author), 3);
    EXPECT_EQ(std::u16string(author), u"Ann");
    int32_t kind = 0, isUnicode = 0;
    const char* key = nullptr;
    const void* value = nullptr;
    ASSERT_EQ(pdfGetInDocInfoEx(pdf, 1, &kind, &key, &value, &isUnicode), 1);
    EXPECT_STREQ(key, "My Key");

    const uint8_t* packet = nullptr;
    uint32_t size = 0;
    ASSERT_EQ(pdfGetInMetadata(pdf, PDF_METADATA_DOCUMENT, 0, &packet, &size), 1);
    EXPECT_EQ(std::string(packet, packet + size), "<xmp/>");
    TPrintSettingsRecord print{};
    EXPECT_EQ(pdfGetInPrintSettings(pdf, &print), 1);
    EXPECT_EQ(print.NumCopies, 3);
    EXPECT_EQ(print.DuplexMode, PDF_DUPLEX_SIMPLEX);
}

TEST_F(OpenTest, ReadsFromManyFilesThatMayBeDeletedButNotChanged)
{
    // The iterator needs a descriptor itself. It is counted in both calls, so the difference
    // between them is right.
    const auto descriptors = [] { return std::distance(std::filesystem::directory_iterator("/proc/self/fd"), {}); };
    const std::string bytes = ThreePages();
    rlimit limit{};
    getrlimit(RLIMIT_NOFILE, &limit);
    enum class TChange { None, Deleted, Changed };
    for (const auto change : {TChange::None, TChange::Deleted, TChange::Changed}) {
        const PdfFile sources[30];
        Create();
        const auto before = descriptors();
        // Thirty files do not fit into 20 further descriptors, so the library cannot keep one open
        // for each of them.
        const rlimit few{static_cast<rlim_t>(before + 20), limit.rlim_max};
        if (change == TChange::None) setrlimit(RLIMIT_NOFILE, &few);
        for (const PdfFile& source : sources) {
            source.Write(bytes.data(), bytes.size());
            EXPECT_GE(pdfOpenImportFileA(pdf, source.Path(), 0, nullptr), 0);
            ImportOntoNewPage(2);
            EXPECT_EQ(pdfCloseImportFile(pdf), 1);
            if (change == TChange::Deleted) std::filesystem::remove(source.Path());
        }
        if (change == TChange::None) {
            EXPECT_LE(descriptors(), before + 12) << "the others are for the host";
        }
        // Cut to 100 bytes after its page was imported. Closing then has to fail, because part of
        // the content is read as late as that.
        if (change == TChange::Changed) sources[0].Write(bytes.data(), 100);
        EXPECT_EQ(pdfCloseFile(pdf), change != TChange::Changed);
        setrlimit(RLIMIT_NOFILE, &limit);
    }
    EXPECT_THAT(errors, ElementsAre(EndsWith("Error reading file!")));
}

TEST_F(OpenTest, ReadsTheFileThatTheDocumentReplacesAlsoWhenAnotherWasLeftInMemory)
{
    const std::string bytes = ThreePages();
    file.Write(bytes.data(), bytes.size());
    ASSERT_EQ(pdfCreateNewPDFA(pdf, nullptr), 1);
    ASSERT_GE(pdfOpenImportFileA(pdf, file.Path(), 0, nullptr), 0);
    Create();
    // The import file has the same path as the new document, so its bytes must still be there
    // until the pages have been read.
    EXPECT_EQ(file.Bytes(), bytes);
    EXPECT_EQ(pdfImportPDFFile(pdf, 1, 1, 1), 3);
    Close();
    EXPECT_EQ(Words(), "one two three ");
}

TEST_F(OpenTest, KeepsGlobalFilesForTheNextDocument)
{
    pdfSetUseGlobalImpFiles(pdf, 1);
    const int32_t handle = Open(ThreePages());
    // Makes another file the current one, so the handle has to lead back to the first.
    Open(OnePage({}, {}));
    for (int round = 0; round < 2; ++round) {
        Create();
        EXPECT_EQ(pdfReOpenImportFile(pdf, handle), 1);
        EXPECT_EQ(pdfImportPDFFile(pdf, 1, 1, 1), 3);
        Close();
        EXPECT_EQ(Words(), "one two three ");
    }
    // With the setting off, freeing the document also drops the files, and the old handle is no
    // longer valid.
    pdfSetUseGlobalImpFiles(pdf, 0);
    pdfFreePDF(pdf);
    EXPECT_EQ(pdfReOpenImportFile(pdf, handle), 0);
}

// What a file may cost counts for each document, and so does what its log tells.
TEST_F(OpenTest, BringsTheSameIntoEachDocumentFromAFileThatStaysOpen)
{
    std::string notes;
    for (int i = 0; i < 40; ++i) notes += "<</Subtype/Text/Rect[0 0 9 9]/Contents 5 0 R>>";
    std::string text; // of a megabyte
    // 8192 runs of 128 give 1,048,576 characters. The literal is split because "a" is a
    // hexadecimal digit and would become part of the escape.
    for (int i = 0; i < 8192; ++i)
        text += "\x81"
                "a";
    const std::string stream = StreamOf(text, "/Filter/RunLengthDecode");
    pdfSetUseGlobalImpFiles(pdf, 1);
    // Turns the length 16384 of the text stream into 26384, which brings one message into the log.
    // The 40 notes share this text, about 40 megabytes per document; if the cost added up over the
    // seven rounds, a later one would get a further message.
    const int32_t handle = Open(Replaced(OnePage("/Annots[" + notes + "]", {}, {stream}), "/Length 1", "/Length 2"));
    for (int round = 0; round < 7; ++round) {
        Create();
        EXPECT_EQ(pdfReOpenImportFile(pdf, handle), 1);
        EXPECT_EQ(pdfImportPDFFile(pdf, 1, 1, 1), 1);
        ASSERT_THAT(Log(), ElementsAre("Stream length is invalid or cannot be found!"));
        pdfFreePDF(pdf);
    }
}

TEST_F(OpenTest, SurvivesWhatLeadsOnWithoutEnd)
{
    // Numbered from 5 on. Object 5 is a reference to itself, 6 a colour space based on itself, 7
    // an array nested 100,000 deep, 8 an array of functions that names itself, and 10 an image
    // that is its own mask and length. The forms from 11 on make a chain of almost 20,000.
    std::vector<std::string> objects = {
        "5 0 R",
        "[/Indexed 6 0 R 1<0000>]",
        std::string(100'000, '['),
        "[" + std::string("<</FunctionType 3/Functions 9 0 R>><</FunctionType 3/Functions 8 0 R>>]"),
        "[<</FunctionType 2>>]",
        "<</Subtype/Image/Width 1/Height 1/ImageMask true/Mask 10 0 R/Length 10 0 R>>stream\nx\nendstream"};
    // Each form draws the next.
    for (int number = 11; number < 20'000; ++number)
        objects.push_back(
            StreamOf({}, "/Subtype/Form/Resources<</XObject<</X " + std::to_string(number + 1) + " 0 R>>>>"));
    Import(OnePage("/Resources<</ColorSpace<</A 5 0 R/B 6 0 R/C 7 0 R/D[/Separation/S/DeviceGray<</FunctionType 3"
                   "/Functions 8 0 R>>]>>/XObject<</I 10 0 R/X 11 0 R>>>>",
                   {}, objects));
    // The actions are no objects, and name the array in which they stand.
    std::string actions;
    // Each of the 500 actions goes on with the whole array, so without a check the number of ways
    // would grow 500-fold with every step.
    for (int i = 0; i < 500; ++i) actions += "<</S/Named/N/NextPage/Next 5 0 R>>";
    Import(OnePage("/Annots[<</Subtype/Link/Rect[0 0 9 9]/A<</S/Named/Next 5 0 R>>>>]", {}, {"[" + actions + "]"}));
    EXPECT_THAT(Log(), Contains("Actions follow each other in a circle!"));
    Close();
}
