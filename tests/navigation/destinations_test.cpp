/*
 * Creates named destinations through the PDF functions, closes the file and compares what foreign
 * tools read in it: pdfinfo lists the destinations, while a script for mutool walks the name tree
 * and checks its limits and order. Other tests ask the library itself with pdfGetNamedDest, or
 * reach behind its functions into the core object for the old kind of destinations and for name
 * trees of other objects. Failing calls leave their messages in errors, which is compared in the
 * order of the calls.
 */
#include "pdf/navigation/destinations.h"
#include "pdf/trees/name_trees.h"
#include "tests/document_test.h"

#include <gmock/gmock.h>
#include <string>
#include <string_view>

using namespace Corvane;
using DOCDRV::CString;
using DOCDRV::TNameValue;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// Walks through a name tree as readers do. Prints what would lead them astray, and the number of names.
constexpr std::string_view kReadNames = R"(
function text(object) {
    return object.asByteString().map(function (byte) { return (256 + byte).toString(16); }).join("");
}
function walk(node) {
    var names = [], i;
    for (i = 0; node.Kids && i < node.Kids.length; ++i) names = names.concat(walk(node.Kids[i]));
    for (i = 0; node.Names && i < node.Names.length; i += 2) names.push(text(node.Names[i]));
    if (node.Limits && text(node.Limits[0]) + text(node.Limits[1]) != names[0] + names[names.length - 1])
        print("wrong limits");
    return names;
}
var doc = new PDFDocument(scriptArgs[0]);
var names = walk(doc.getTrailer().Root.Names[scriptArgs[1]]);
for (var i = 1; i < names.length; ++i) if (names[i - 1] >= names[i]) print("wrong order");
print(names.length);
)";

struct Destinations : DocumentTest {
    Destinations() { script.Write(kReadNames.data(), kReadNames.size()); }

    // Gives the number of names and a line break; a complaint of the script would stand before it,
    // so comparing with the bare number also checks limits and order. The script turns a byte into
    // three hex digits, as 0x41 into 256 + 65 = "141", so comparing these strings compares the
    // names byte by byte, a shorter one before its continuations.
    std::string ReadNames(const std::string& tree) const
    {
        return OutputOf(std::string("mutool run ") + script.Path() + " " + file.Path() + " " + tree);
    }
    // "Page 2 [ XYZ 0 700 null ] "name"", a line for each.
    std::string Read() const
    {
        // tail drops the heading and tr squeezes each run of blanks to one, so the widths of the
        // columns don't matter and a line still starts with a blank.
        return OutputOf("pdfinfo -dests " + std::string(file.Path()) + " | tail -n +2 | tr -s ' '");
    }

    PdfFile script;
};

} // namespace

TEST_F(Destinations, LeadToTheirPageAndShowThePartThatTheyName)
{
    Create();
    AddPages(3);
    // The index of a name is passed as its type, so the names must stay in the order of the type
    // values.
    const char* const names[] = {"XYZ", "Fit", "FitH", "FitV", "FitR", "FitB", "FitBH", "FitBV"};
    // Handles count up from 0, so here they equal the type. The same four numbers go to every
    // type, and the file shows which of them it takes: FitH keeps the 1, FitR all four.
    for (int32_t type = 0; type < 8; ++type)
        EXPECT_EQ(pdfCreateNamedDestA(pdf, names[type], 2, type, 1, 2, 3, 4), type);
    pdfCreateNamedDestA(pdf, "corner", 3, PDF_DEST_FIT_RECT, 0, 0, 3, 4);
    pdfSetPageCoords(pdf, PDF_COORDS_TOP_DOWN);
    // The page is 842 high, so 42 from the top becomes 800 from the bottom. Zeros turn into null
    // for XYZ, while the rectangle of "corner" keeps them.
    pdfCreateNamedDestA(pdf, "top", 3, PDF_DEST_XYZ, 0, 42, 0, 0);
    Close();
    // The lines follow the bytes of the names and not the order of creation, so capitals come
    // before small letters.
    EXPECT_EQ(Read(), " 2 [ Fit ] \"Fit\"\n"
                      " 2 [ FitB ] \"FitB\"\n"
                      " 2 [ FitBH 1 ] \"FitBH\"\n"
                      " 2 [ FitBV 1 ] \"FitBV\"\n"
                      " 2 [ FitH 1 ] \"FitH\"\n"
                      " 2 [ FitR 1 2 3 4] \"FitR\"\n"
                      " 2 [ FitV 1 ] \"FitV\"\n"
                      " 2 [ XYZ 1 2 3.00 ] \"XYZ\"\n"
                      " 3 [ FitR 0 0 3 4] \"corner\"\n"
                      " 3 [ XYZ null 800 null ] \"top\"\n");
}

TEST_F(Destinations, AreFoundByTheirNamesHoweverManyThereAre)
{
    // Powers of 64 and their neighbours, where a tree with 64 entries in a node would need another
    // level.
    for (const int32_t count : {1, 64, 65, 4095, 4096, 10000}) {
        SCOPED_TRACE(count);
        Create();
        AddPages(1);
        for (int32_t i = 0; i < count; ++i) {
            // 7919 is a prime that divides none of the counts, so each number below count turns up
            // once, but out of order: with 65 they start 0, 54, 43.
            const std::string digits = std::to_string(i * int64_t{7919} % count);
            // Names of all forms, which aren't sorted as their characters are.
            const std::u16string_view starts[] = {u"", u"\u00FC", u"\u20AC", u"\u0416", u"\U0001F600"};
            // The digits differ for each i, so names are unique whatever start they get.
            std::u16string name(starts[i % 5]);
            name.append(digits.begin(), digits.end());
            if (i % 5 == 0)
                pdfCreateNamedDestA(pdf, digits.c_str(), 1, PDF_DEST_FIT_PAGE, 0, 0, 0, 0);
            else
                pdfCreateNamedDestW(pdf, name.c_str(), 1, PDF_DEST_FIT_PAGE, 0, 0, 0, 0);
        }
        // Each node has a key of its own.
        ASSERT_EQ(pdfCloseFileEx(pdf, "", "owner", PDF_CIPHER_AES_128, 0), 1);
        EXPECT_EQ(file.Faults(), "");
        EXPECT_EQ(ReadNames("Dests"), std::to_string(count) + "\n");
    }
}

TEST_F(Destinations, ReadBackAndFollowTheirPages)
{
    Create();
    AddPages(3);
    pdfCreateNamedDestA(pdf, "a", 3, PDF_DEST_FIT_RECT, 1, 2, 3, 4);
    pdfCreateNamedDestW(pdf, u"\u0416", 1, PDF_DEST_XYZ, 1, 2, 3, 4);
    // The wide "a" is the same name as the narrow one, so it's refused. Refused calls take up no
    // handle, which leaves the count at 2.
    EXPECT_LT(pdfCreateNamedDestW(pdf, u"a", 1, PDF_DEST_XYZ, 0, 0, 0, 0), 0);
    EXPECT_LT(pdfCreateNamedDestA(pdf, "b", 0, PDF_DEST_XYZ, 0, 0, 0, 0), 0);
    EXPECT_LT(pdfCreateNamedDestA(pdf, "", 1, PDF_DEST_XYZ, 0, 0, 0, 0), 0);
    // Page 3 moves up to 2, and the destination "a" has to go with it.
    pdfDeletePage(pdf, 2);
    ASSERT_EQ(pdfGetNamedDestCount(pdf), 2);

    TNamedDestRecord record{.StructSize = sizeof(record)};
    ASSERT_EQ(pdfGetNamedDest(pdf, 0, &record), 1);
    EXPECT_STREQ(record.NameA, "a");
    EXPECT_EQ(record.DestPage, 2);
    EXPECT_EQ(record.DestType, PDF_DEST_FIT_RECT);
    EXPECT_THAT(record.DestCoords, ElementsAre(1, 2, 3, 4));
    ASSERT_EQ(pdfGetNamedDest(pdf, 1, &record), 1);
    // A name beyond the narrow characters comes back in NameW, the plain one above in NameA.
    EXPECT_EQ(record.NameW, std::u16string(u"\u0416"));
    EXPECT_EQ(record.DestPage, 1);
    EXPECT_EQ(pdfGetNamedDest(pdf, 2, &record), 0);
    EXPECT_THAT(errors, ElementsAre("CreateNamedDest: The document contains already a destination with this name!",
                                    "CreateNamedDest: Invalid page number!",
                                    "CreateNamedDest: String value cannot be NULL!", "GetNamedDest: Invalid handle!"));
}

TEST_F(Destinations, KeepTheNamesOfOldFiles)
{
    auto& core = static_cast<CPDFCore&>(*pdf);
    // This reference is used after Create, so the test relies on the document keeping the same
    // object when it starts a new file.
    auto& destinations = core.In<CPDFDestinations>();
    Create();
    AddPages(2);
    // Enters the destination in the old list directly, without pdfCreateNamedDestA, which puts its
    // names elsewhere.
    destinations.OldDests.Entries.emplace(TNameValue("old name"), &destinations.Create(2, PDF_DEST_FIT_PAGE, {}));
    pdfCreateNamedDestA(pdf, "new", 1, PDF_DEST_FIT_PAGE, 0, 0, 0, 0);
    TNamedDestRecord record{.StructSize = sizeof(record)};
    // Handles of old destinations follow the new ones: "old name" gets 1 although it was added
    // first.
    ASSERT_EQ(pdfGetNamedDest(pdf, 1, &record), 1);
    EXPECT_STREQ(record.NameA, "old name");
    EXPECT_EQ(record.DestPage, 2);
    Close();
    EXPECT_THAT(Read(), AllOf(HasSubstr("1 [ Fit ] \"new\"\n"), HasSubstr("2 [ Fit ] \"old name\"\n")));
}

TEST_F(Destinations, ShareNameTreesWithObjectsOfOtherKinds)
{
    auto& core = static_cast<CPDFCore&>(*pdf);
    for (const bool isMixed : {false, true}) {
        Create();
        AddPages(1);
        CPDFNameTree& tree = core.In<CPDFNameTrees>().Get("/EmbeddedFiles");
        auto& object = core.In<CPDFDestinations>().Create(1, PDF_DEST_FIT_PAGE, {});
        // The byte FC and the wide U+00FC are the same character, so these three names collide and
        // the later two get a number in front.
        tree.AddUnique(CString("\xFC.txt"), object);
        tree.AddUnique(CString(u"\u00FC.txt"), object);
        tree.AddUnique(CString("\xFC.txt"), object);
        const std::string longName(600, 'x');
        tree.AddUnique(CString(longName), object);
        tree.AddUnique(CString(longName), object);
        EXPECT_EQ(tree.At(1).Name, CString("1\xFC.txt"));
        EXPECT_EQ(tree.At(2).Name, CString("2\xFC.txt"));
        // A numbered name is cut as well: of the 600 letters 506 stay behind the "1", 507
        // characters in all.
        EXPECT_EQ(tree.At(4).Name, CString("1" + longName.substr(0, 506)));
        // This letter has no narrow form. One such name turns the others into UTF-16 too, which
        // shows by the mark FE FF.
        if (isMixed) tree.AddUnique(CString(u"\u0416"), object);
        Close();
        // Three short names and two long ones, and the mixed one if there is any.
        EXPECT_EQ(ReadNames("EmbeddedFiles"), isMixed ? "6\n" : "5\n");
        // All names have the same form.
        EXPECT_EQ(file.Bytes().find("\xFE\xFF") != std::string::npos, isMixed);
    }
}
