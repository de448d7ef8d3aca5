/*
 * Tests the reordering of text from logical into visual order, and the tables of character classes
 * and mirror images it rests on. Hand-made cases come first, then the limit of nesting, then the
 * tables, and last Unicode's own conformance file if it is installed. The expectations are those
 * of Unicode 5: brackets aren't matched in pairs, and there are no isolates.
 */
#include "font/bidi/bidi.h"
#include "font/bidi/bidi_classes.h"

#include <fstream>
#include <gtest/gtest.h>
#include <map>
#include <sstream>
#include <string>

using namespace DRV_FONT;

namespace {

// BidiReorder works in place and returns the new length, which is shorter when embedding controls
// are taken out. The resize cuts off what is left behind them: x, RLE, alef, space, abc, PDF,
// space, y are 10 units and become 8.
std::u16string Reordered(std::u16string text, uint8_t level)
{
    text.resize(BidiReorder(text, level));
    return text;
}

} // namespace

TEST(Bidi, PutsTextIntoVisualOrder)
{
    struct Case {
        uint8_t level;
        std::u16string text;
        std::u16string visual;
    };
    // The first entry names its type because the loop can't deduce it from bare braces. In the
    // second case the opening parenthesis stands between abc and x and goes with them, while the
    // closing one borders on Hebrew, takes the direction of the paragraph and is mirrored. Spaces
    // at the end of a line return to the paragraph's level: on the left in "abc " at level 1, on
    // the right after Hebrew at level 0.
    for (const Case& c : {
             Case{0, u"abc \u05D0\u05D1\u05D2 (def) 123", u"abc \u05D2\u05D1\u05D0 (def) 123"},
             {1, u"\u05D0\u05D1 abc (x) \u05D2.", u".\u05D2 (abc (x \u05D1\u05D0"},
             {0, u"\u05D0(\u05D1)", u"\u05D1)\u05D0)"},
             {1, u"\u05D0 123 \u05D1", u"\u05D1 123 \u05D0"},
             {0, u"\u0627 12 \u0628", u"\u0628 12 \u0627"},
             {0, u"\u05D0 1.5% \u05D1", u"\u05D1 1.5% \u05D0"},
             {0, u"a\u202Ebcd\u202Ce", u"adcbe"},
             {0, u"x\u202B\u05D0 abc\u202C y", u"xabc \u05D0 y"},
             {1, u"abc ", u" abc"},
             {0, u"\u05D0\u05D1  ", u"\u05D1\u05D0  "},
             {0, u"\u200E\u05D0\u05D1\r\n\u05D2\u05D3", u"\u05D1\u05D0\r\n\u05D3\u05D2"},
             {0, u"\u05D0" + std::u16string(300, u'.') + u"\u05D1a",
              u"\u05D1" + std::u16string(300, u'.') + u"\u05D0a"},
             // A paragraph separator that doesn't end the line, and a character beyond 16 bits.
             {1, u"\u05D0 \u2029\u05D1", u"\u05D1\u2029 \u05D0"},
             {0, u"\u202E\U0001F600a\u202C", u"a\U0001F600"},
             {2, u"a \u05D0\u05D1 b", u"a \u05D1\u05D0 b"},
             {1, u"\u200F", u"\u200F"},
         }) {
        EXPECT_EQ(Reordered(c.text, c.level), c.visual) << testing::PrintToString(c.text);
    }
}

TEST(Bidi, IgnoresEmbeddingsBeyondTheDeepest)
{
    // Right-to-left embeddings take the odd levels 1, 3 and so on up to 61, so 31 of these 62 nest
    // and the others are too deep. The 62 controls that close them must still lead back to level
    // 0, or bc wouldn't stay at the end. What remains is 62 times a and bc, 64 units.
    std::u16string text;
    for (int i = 0; i < 62; i++) text += u"\u202Ba";
    text += std::u16string(62, u'\u202C') + u"bc";
    const std::u16string visual = Reordered(text, 0);
    EXPECT_EQ(visual.size(), 64u);
    EXPECT_TRUE(visual.ends_with(u"bc"));
}

TEST(BidiClasses, AreThoseOfUnicode5)
{
    using enum BidiClass;
    // U+061C and U+2066 became direction controls in later versions of Unicode and are plain
    // neutrals here. A surrogate on its own, such as 0xD801, counts as a left-to-right letter.
    for (const auto& [unit, bidiClass] : std::map<int, BidiClass>{
             {0x0009, S},  {0x0020, WS}, {0x0085, B},   {0x00AD, BN}, {0x0600, AL}, {0x061C, ON}, {0x07C0, R},
             {0x2066, ON}, {0x200F, R},  {0x202C, PDF}, {0x2488, EN}, {0x4E01, L},  {0x9FBB, L},  {0xD801, L},
             {0xE001, L},  {0xF8FF, L},  {0xFB29, ES},  {0xFFE6, ET}, {0xFFFD, ON},
         }) {
        EXPECT_EQ(BidiFullClass(static_cast<char16_t>(unit)), bidiClass) << std::hex << unit;
    }
    // The full class of the tab is S, as tested above; for resolving it counts as a neutral.
    EXPECT_EQ(BidiResolvingClass(u'\t'), ON);
    int mirrored = 0;
    // The counter is an int because a char16_t would wrap round after 0xFFFF and the loop would
    // never end. Mirroring twice has to give the first character again, so both halves of a pair
    // are counted.
    for (int unit = 0; unit < 0x10000; unit++) {
        const char16_t image = BidiMirrored(static_cast<char16_t>(unit));
        mirrored += image != unit;
        EXPECT_EQ(BidiMirrored(image), unit);
    }
    EXPECT_EQ(mirrored, 2 * 159);
}

// Unicode's own test names classes; every position gets a character of its class, a different one each time.
TEST(Bidi, PassesTheConformanceTestOfUnicode)
{
    std::ifstream file("/usr/share/unicode/BidiTest.txt");
    if (!file) GTEST_SKIP() << "needs Debian's unicode-data";
    // None of these characters has a mirror image, since a mirrored one would no longer equal the
    // character taken from the text.
    const std::map<std::string, std::u16string> characters{
        {"L", u"abcdefgh"},
        {"R", u"\u05D0\u05D1\u05D2\u05D3\u05D4\u05D5\u05D6\u05D7"},
        {"AL", u"\u0627\u0628\u062A\u062B\u062C\u062D\u062E\u062F"},
        {"EN", u"01234567"},
        {"AN", u"\u0660\u0661\u0662\u0663\u0664\u0665\u0666\u0667"},
        {"ES", u"+-\u207A\u207B\u208A\u208B\u2212\uFB29"},
        {"ET", u"#$%\u00A2\u00A3\u00A4\u00A5\u00B0"},
        {"CS", u",./:\u00A0\u060C\u202F\u2044"},
        {"NSM", u"\u0300\u0301\u0302\u0303\u0304\u0305\u0306\u0307"},
        {"ON", u"!\"&'*;=?"},
        {"WS", u" \f\u2000\u2001\u2002\u2003\u2004\u2005"},
        {"S", u"\t\v\x1F"},
        {"B", u"\u2029"},
        {"BN", u"\u200C\u200D"}, // these are taken out, as the test expects of the class
        {"LRE", u"\u202A"},
        {"RLE", u"\u202B"},
        {"PDF", u"\u202C"},
        {"LRO", u"\u202D"},
        {"RLO", u"\u202E"},
    };
    std::vector<size_t> order;
    int passed = 0;
    std::vector<std::string> failed;
    for (std::string line; std::getline(file, line);) {
        std::istringstream words(line);
        std::string word;
        if (line.starts_with("@Reorder:")) {
            // An order holds for the data lines that follow it, up to the next @Reorder. It can be
            // empty, when all characters of those lines are taken out.
            order.clear();
            words >> word;
            for (size_t index; words >> index;) order.push_back(index);
        }
        if (line.empty() || line[0] == '@' || line[0] == '#') continue;

        std::u16string text;
        std::map<std::string, size_t> used;
        bool known = true;
        std::istringstream classes(line.substr(0, line.find(';')));
        while (known && classes >> word) {
            const auto choice = characters.find(word);
            known = choice != characters.end(); // the isolates came later
            if (known) text += choice->second[used[word]++ % choice->second.size()];
        }
        if (!known || text.size() < 2 || text.size() > 61) continue; // later versions nest deeper
        // A separator doesn't close the embeddings here, which shows when one begins right before it.
        if (text.back() == u'\u2029' && text[text.size() - 2] >= u'\u202A' && text[text.size() - 2] <= u'\u202E')
            continue;
        // The number after the semicolon is a set of bits in hexadecimal: 2 stands for a
        // left-to-right paragraph, 4 for a right-to-left one. With 7 a line is tested twice. Bit
        // 1, for a paragraph that finds its own direction, is passed over because BidiReorder is
        // given the level.
        const int levels = std::stoi(line.substr(line.find(';') + 1), nullptr, 16);
        std::u16string visual;
        for (const size_t index : order) visual += text[index];
        for (const auto& [bit, level] : {std::pair(2, 0), std::pair(4, 1)}) {
            if (!(levels & bit)) continue;
            if (Reordered(text, static_cast<uint8_t>(level)) == visual)
                passed++;
            else
                failed.push_back(line);
        }
    }
    // Without a lower bound, a file whose lines were all passed over would count as a success.
    EXPECT_GT(passed, 100000);
    EXPECT_EQ(failed, std::vector<std::string>());
}
