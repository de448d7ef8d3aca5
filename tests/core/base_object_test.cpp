/*
 * Numbers graphs of small test objects and looks up the entries kept with an object. The numbering
 * reaches other objects through ForEachChild, which gives it the children first and then the
 * objects inside kept entries. An object takes part only if it is marked as used.
 */
#include "core/base_object.h"
#include "core/base_resource.h"

#include <gmock/gmock.h>
#include <memory>
#include <string>
#include <vector>

using namespace DOCDRV;
using testing::ElementsAre;

namespace {

class Node : public CBaseObject
{
public:
    explicit Node(bool used = true) { SetUsed(used); }
    void Write(Corvane::CPDFWriter&) override {}
    void ForEachChild(const Visitor& visit) const override
    {
        // Children are borrowed pointers that may repeat or form cycles; the walk has to cope with
        // both.
        for (Node* child : Children) visit(*child);
        // Without this call, objects that are referred to only by kept entries would get no
        // number.
        VisitKeptObjects(visit);
    }

    std::vector<Node*> Children;
};

int32_t Number(const CBaseObject& object)
{
    return object.Reference().Number;
}

} // namespace

TEST(ObjectNumbers, FollowADepthFirstWalkThroughChildrenAndKeptEntries)
{
    Node root, first, deep, second, kept, unused(false), behindUnused;
    // Here "first" occurs twice, and below it points back to the root, yet each object gets one
    // number.
    root.Children = {&first, &unused, &second, &first};
    first.Children = {&deep, &root};
    deep.Children = {&second};
    unused.Children = {&behindUnused};
    TKeptDictionary inner{{{"/Deep", &kept}}};
    root.KeptEntries().push_back({"/Extra", TKeptArray{{7, static_cast<CBaseObject*>(nullptr), std::move(inner)}}});

    // Five objects take 5 to 9, and the result is the next free number. "second" is numbered
    // behind "deep", which reaches it before the root does. "behindUnused" stays at 0 because only
    // an unused object leads to it.
    EXPECT_EQ(AssignNumbers(root, 5), 10);
    EXPECT_THAT((std::vector{Number(root), Number(first), Number(deep), Number(second), Number(kept), Number(unused),
                             Number(behindUnused)}),
                ElementsAre(5, 6, 7, 8, 9, 0, 0));
    // Everything reachable has its number already, so none is used up.
    EXPECT_EQ(AssignNumbers(root, 10), 10);
}

TEST(ObjectNumbers, ReachTheEndOfAVeryLongChain)
{
    // A walk that called itself for each child would run out of stack here.
    std::vector<std::unique_ptr<Node>> chain;
    for (int i = 0; i < 1'000'000; ++i) {
        chain.push_back(std::make_unique<Node>());
        if (i > 0) chain[chain.size() - 2]->Children.push_back(chain.back().get());
    }
    EXPECT_EQ(AssignNumbers(*chain.front(), 1), 1'000'001);
    EXPECT_EQ(Number(*chain.back()), 1'000'000);
}

TEST(KeptEntries, AreFoundAndRemovedByTheirWholeKey)
{
    Node object;
    object.KeptEntries() = {{"/A", 1}, {"/AB", 2}, {"/C", 3}};
    EXPECT_EQ(object.FindEntry("/B"), nullptr);
    EXPECT_EQ(std::get<int32_t>(*object.FindEntry("/AB")), 2);
    // The beginning of a key isn't enough, just as "/B" doesn't match "/AB" above.
    EXPECT_FALSE(object.RemoveEntry("/"));
    EXPECT_TRUE(object.RemoveEntry("/A"));
    EXPECT_EQ(object.FindEntry("/A"), nullptr);
    EXPECT_EQ(object.KeptEntries().size(), 2u);
}

TEST(Resource, BecomesPartOfTheFileOnlyWhenItsNameIsUsed)
{
    struct Resource : CBaseResource {
        void Write(Corvane::CPDFWriter&) override {}
    } resource;
    resource.SetName("/F1");
    EXPECT_EQ(resource.Name(), "/F1");
    // Reading the name mustn't mark the resource as used, so this check stands before UseName.
    EXPECT_FALSE(resource.IsUsed());
    EXPECT_EQ(resource.UseName(), "/F1");
    EXPECT_TRUE(resource.IsUsed());
}
