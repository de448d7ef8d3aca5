/*
 * Checks how CPDFWriter numbers reachable objects, writes them and renders kept values and stream
 * filters. The graph tests link Node objects, pass a root to Number and then to Write, and compare
 * the text collected in the fixture's stream. Numbers follow the walk, but the order of output
 * differs when an object is still growing, until CompleteObjects ends the waiting.
 */
#include "core/crypto/encrypt.h"
#include "core/objects/stream_obj.h"
#include "pdf/writer/writer.h"

#include <gmock/gmock.h>
#include <memory>
#include <string>
#include <vector>

using namespace Corvane;
using namespace DOCDRV;
using testing::ElementsAre;

namespace {

class Node : public CBaseObject
{
public:
    explicit Node(bool used = true) { SetUsed(used); }
    void ForEachChild(const Visitor& visit) const override
    {
        // Children come before kept objects, and this order fixes the numbers that the tests
        // expect. The pointers own nothing and may form cycles.
        for (Node* const child : Children) visit(*child);
        VisitKeptObjects(visit);
    }
    void Write(CPDFWriter& writer) override
    {
        writer.BeginDictionary(*this);
        writer.EndDictionary(*this);
    }
    bool IsGrowing() const override { return Growing; }

    std::vector<Node*> Children;
    bool Growing = false;
};

struct Writer : testing::Test {
    Writer() { out.Write("%PDF\r"); }

    // The numbers of the objects in the order in which they were written.
    std::vector<int> Written() const
    {
        std::vector<int> numbers;
        for (size_t at = 0; (at = out.Text().find(" 0 obj", at)) != std::string_view::npos; ++at) {
            // With the five header bytes in front, the first number starts at 5 and its match is
            // at 6, so one character is read.
            const size_t start = out.Text().rfind('\r', at) + 1;
            numbers.push_back(std::stoi(std::string(out.Text().substr(start, at - start))));
        }
        return numbers;
    }

    CStream out;
    CEncrypt security;
    TFileFormat format;
    CPDFWriter writer{out, security, format};
};

} // namespace

TEST_F(Writer, NumbersAndWritesEachObjectOnceInTheOrderOfADepthFirstWalk)
{
    writer.CompleteObjects();
    Node root, first, deep, second, kept, unused(false), behindUnused;
    // The repeated child and the link from first back to root must not add numbers. Depth first
    // gives root 1, first 2, deep 3 and second 4; kept follows as 5 from the nested dictionary.
    root.Children = {&first, &unused, &second, &first};
    first.Children = {&deep, &root};
    deep.Children = {&second};
    unused.Children = {&behindUnused};
    TKeptDictionary inner{{{"/Deep", &kept}}};
    root.KeptEntries().push_back({"/Extra", TKeptArray{{7, static_cast<CBaseObject*>(nullptr), std::move(inner)}}});

    writer.Number(root);
    writer.Number(first);
    EXPECT_EQ(writer.NextNumber(), 6);
    EXPECT_FALSE(unused.IsNumbered() || behindUnused.IsNumbered());
    writer.Write(root);
    writer.Write(second);
    EXPECT_THAT(Written(), ElementsAre(1, 2, 3, 4, 5));
    EXPECT_FALSE(writer.LacksObjects());
    EXPECT_EQ(out.Text().find("5 0 obj"), writer.Offsets()[kept.Reference().Number]);

    Node another;
    writer.Number(another);
    EXPECT_TRUE(writer.LacksObjects());
}

TEST_F(Writer, ReachesTheEndOfAVeryLongChain)
{
    std::vector<std::unique_ptr<Node>> chain;
    // A walk that recursed once per link would exhaust a usual call stack at this depth. The
    // vector owns the nodes, which keeps their destruction flat as well.
    for (int i = 0; i < 1'000'000; ++i) {
        chain.push_back(std::make_unique<Node>());
        if (i > 0) chain[chain.size() - 2]->Children.push_back(chain.back().get());
    }
    writer.Number(*chain.front());
    writer.Write(*chain.front());
    EXPECT_EQ(chain.back()->Reference().Number, 1'000'000);
    EXPECT_TRUE(chain.back()->IsWritten());
}

TEST_F(Writer, LeavesWhatStillGrowsForTheEnd)
{
    Node page, nextPage, font, fontFile, image;
    font.Growing = true;
    page.Children = {&font, &image};
    nextPage.Children = {&font};
    writer.Number(page);
    writer.Write(page);
    // Font already has number 2 but is held back, so image with number 3 directly follows page.
    EXPECT_THAT(Written(), ElementsAre(1, 3));

    font.Children = {&fontFile};
    // Growing is still true here, so it is CompleteObjects that releases font. The late child
    // fontFile gets 4 before nextPage gets 5.
    for (CBaseObject* const grown : writer.CompleteObjects()) writer.Write(*grown);
    writer.Number(nextPage);
    writer.Write(nextPage);
    EXPECT_THAT(Written(), ElementsAre(1, 3, 2, 4, 5));
}

TEST_F(Writer, WritesValuesOfAnImportedFileAsTheyWere)
{
    Node owner, other, unused(false);
    const TKeptLink toOther, toGone;
    other.TakePlace(toOther);
    // The temporary node dies at the end of this statement, which leaves toGone without a target,
    // so null is expected for it.
    Node().TakePlace(toGone);
    owner.KeptEntries() = {
        {"/A B", TKeptName{"/C D"}},
        {"/Int", -5},
        {"/Array", TKeptArray{{1, 0.000488281, true, TKeptString{{'('}}, std::monostate(), TKeptName{"/N"}, 3}}},
        {"/Dict", TKeptDictionary{{{"/Other", &other}, {"/Unused", &unused}}}},
        {"/Links", TKeptArray{{toGone, toOther}}},
    };
    writer.CompleteObjects();
    writer.Number(owner);
    writer.Write(owner);
    // Separators appear only where tokens would run together. Just the start is compared, because
    // other follows as object 2.
    EXPECT_TRUE(out.Text().starts_with("%PDF\r1 0 obj\r<</A#20B/C#20D/Int -5/Array[1 .000488281 true(\\()null/N 3]"
                                       "/Dict<</Other 2 0 R/Unused null>>/Links[null 2 0 R]>>\rendobj\r"))
        << out.Text();
}

TEST_F(Writer, KeepsTheFiltersOfStreamsUnlessTheFileShouldDoWithoutThem)
{
    const std::string text = "0 0 50 50 re f";
    // The text has 14 bytes, so Length 14 shows that it was stored decoded. The DCTDecode case
    // holds Flate data under another name, which works only while the bytes are passed on
    // undecoded.
    const struct {
        int32_t level;
        const char* filter;
        TStreamKind kind = TStreamKind::Ordinary;
        const char* dictionary;
    } cases[] = {
        {1, "/FlateDecode", TStreamKind::Ordinary, "<</Filter/FlateDecode/Length "},
        {0, "/FlateDecode", TStreamKind::Ordinary, "<</Length 14>>"},
        {0, "/DCTDecode", TStreamKind::Ordinary, "<</Filter/DCTDecode/Length "},
        {1, "/FlateDecode", TStreamKind::Metadata, "<</Type/Metadata/Subtype/XML/Length 14>>"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.dictionary);
        format.CompressionLevel = c.level;
        CComprStream data(Bytes(text.begin(), text.end()));
        data.Compress(1);
        Node owner;
        writer.Number(owner);
        // Output of earlier cases stays in the stream, so the search must start behind it.
        const size_t start = out.Data().size();
        writer.BeginDictionary(owner);
        writer.EndStream(owner, CComprStream(data.Encoded().TakeData(), {FilterByName(c.filter)}), c.kind);
        EXPECT_NE(out.Text().find(c.dictionary, start), std::string_view::npos) << out.Text().substr(start);
    }
}
