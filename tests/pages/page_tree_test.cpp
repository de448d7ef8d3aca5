/*
 * Builds documents of various lengths and checks the page tree in the written bytes. Each length
 * runs once with the whole tree written at the end and once with pages flushed on the way.
 * ReadTree turns the file into numbered nodes, and the test then compares links and counts in both
 * directions.
 */
#include "tests/matches.h"
#include "tests/pages_test.h"

#include <map>
#include <numeric>

namespace {

struct TNode {
    // Stays 1 for a page, which has no /Count, so pages and inner nodes can be summed alike.
    int Count = 1;
    // 0 marks a node without a parent, the root.
    int Parent = 0;
    std::vector<int> Kids;
};

// The nodes and pages of a file by their numbers.
std::map<int, TNode> ReadTree(const std::string& bytes)
{
    std::map<int, TNode> nodes;
    const char* const pattern =
        R"((\d+) 0 obj\r<</Type/Pages?(?:/Count (\d+))?(?:/Parent (\d+) 0 R)?(?:/Kids\[([^\]]*)\])?)";
    for (const auto& match : FindMatches(bytes, pattern)) {
        TNode& node = nodes[std::stoi(match[1])];
        if (!match[2].empty()) node.Count = std::stoi(match[2]);
        if (!match[3].empty()) node.Parent = std::stoi(match[3]);
        std::istringstream kids(match[4]);
        // A reference such as "4 0 R" is three words, of which only the first is kept.
        for (std::string number, generation, letter; kids >> number >> generation >> letter;)
            node.Kids.push_back(std::stoi(number));
    }
    return nodes;
}

struct PageTree : PagesTest, testing::WithParamInterface<int> {};

} // namespace

TEST_P(PageTree, LeadsToEveryPageInItsOrder)
{
    std::vector<int> widths(static_cast<size_t>(GetParam()));
    std::iota(widths.begin(), widths.end(), 101);
    for (const bool flushes : {false, true}) {
        SCOPED_TRACE(flushes);
        Create();
        for (const int width : widths) {
            AddPage(width);
            // Widths start at 101, so the first flush comes after the fifth page, 105.
            const bool isTimeToFlush = flushes && width % 7 == 0;
            ASSERT_TRUE(!isTimeToFlush || pdfFlushPages(pdf, 0) == 1);
        }
        Close();
        EXPECT_EQ(Widths(), widths);

        const auto nodes = ReadTree(file.Bytes());
        int roots = 0;
        for (const auto& [number, node] : nodes) {
            roots += node.Parent == 0;
            if (node.Kids.empty()) continue;
            EXPECT_LE(node.Kids.size(), 10u);
            int count = 0;
            for (const int kid : node.Kids) {
                EXPECT_EQ(nodes.at(kid).Parent, number);
                count += nodes.at(kid).Count;
            }
            EXPECT_EQ(node.Count, count);
        }
        EXPECT_EQ(roots, 1);
    }
}
// 10 and 11, like 100 and 101, lie on both sides of a full level of ten kids.
INSTANTIATE_TEST_SUITE_P(Count, PageTree, testing::Values(1, 10, 11, 100, 101, 250, 1001),
                         testing::PrintToStringParamName());
