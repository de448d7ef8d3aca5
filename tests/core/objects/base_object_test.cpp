/*
 * Checks that entries kept with an object are found and removed by comparing whole keys, so that a
 * part of a key matches nothing.
 */
#include "core/objects/base_object.h"

#include <gtest/gtest.h>

using namespace DOCDRV;

namespace {

struct Node : CBaseObject {
    void Write(Corvane::CPDFWriter&) override {}
};

} // namespace

TEST(KeptEntries, AreFoundAndRemovedByTheirWholeKey)
{
    Node object;
    object.KeptEntries() = {{"/A", 1}, {"/AB", 2}, {"/C", 3}};
    EXPECT_EQ(object.FindEntry("/B"), nullptr);
    EXPECT_EQ(std::get<int32_t>(*object.FindEntry("/AB")), 2);
    // "/" begins every key here but equals none.
    EXPECT_FALSE(object.RemoveEntry("/"));
    EXPECT_TRUE(object.RemoveEntry("/A"));
    EXPECT_EQ(object.FindEntry("/A"), nullptr);
    EXPECT_EQ(object.KeptEntries().size(), 2u);
}
