/*
 * Drives Scanner over short texts and checks both the result of a call and the input that is left
 * after it, since a failed read has to leave the position where it was. Numbers, strings, whole
 * values, dictionary keys and backward searches have their own tests. The last two tests feed in
 * extreme nesting and random syntax, where what counts is that the scanner reaches the end.
 */
#include "core/syntax/keyword_table.h"
#include "core/syntax/scanner.h"
#include "tests/texts.h"

#include <gtest/gtest.h>
#include <random>
#include <string>
#include <string_view>
#include <vector>

using namespace DOCDRV;

namespace {

std::string_view Rest(const Scanner& in)
{
    return {reinterpret_cast<const char*>(in.Rest().data()), in.Rest().size()};
}

} // namespace

TEST(Scanner, ReadsRealNumbersAsPdfFilesWriteThem)
{
    // Repeated signs collapse, and byte 0xAD counts as a minus. An exponent behind a fraction is
    // read over without effect, so 3.25E2 stays 3.25, but 12E2 ends before the E. Digits after the
    // tenth decimal are dropped.
    const struct {
        std::string_view text;
        std::optional<double> value;
        std::string_view rest;
    } cases[] = {
        {"-.5]", -0.5, "]"},
        {"--5 ", -5.0, " "},
        {"+12 0", 12.0, " 0"},
        {"\xAD"
         "3.25/N",
         -3.25, "/N"},
        {"3.25E2 m", 3.25, " m"},
        {"1.5e-7", 1.5, ""},
        {"12E2", 12.0, "E2"},
        {".", 0.0, ""},
        {"0.123456789012345", 0.1234567890, ""},
        {"9999999999.25", 9999999999.25, ""},
        {"+", std::nullopt, "+"},
        {"-x", std::nullopt, "-x"},
        {"", std::nullopt, ""},
    };
    for (const auto& c : cases) {
        Scanner in(c.text);
        EXPECT_EQ(in.ParseReal(), c.value) << c.text;
        EXPECT_EQ(Rest(in), c.rest) << c.text;
    }
}

TEST(Scanner, ReadsIntegersUpToTheirLimits)
{
    EXPECT_EQ(Scanner("-4").ParseInt(), -4);
    // Values above INT32_MAX wrap around: 4294967292 is 2^32 - 4 and becomes -4.
    EXPECT_EQ(Scanner("4294967292").ParseInt(), -4);
    EXPECT_EQ(Scanner("-2147483648").ParseInt(), INT32_MIN);
    EXPECT_EQ(Scanner("4294967295").ParseUInt(), 4294967295);
    EXPECT_EQ(Scanner("-1").ParseUInt(), std::nullopt);
    EXPECT_EQ(Scanner("9999999999").ParseUInt<uint64_t>(), 9999999999);
    EXPECT_EQ(Scanner("20aCx").ParseHexInt(), 0x20ACU);

    // Digits that no longer fit are consumed but not counted: a tenth 9 would exceed 4294967295,
    // so the value stays at nine digits while the rest begins after all eleven.
    Scanner tooLong("99999999999 ");
    EXPECT_EQ(tooLong.ParseUInt(), 999999999);
    EXPECT_EQ(Rest(tooLong), " ");
}

TEST(Scanner, DecodesStrings)
{
    // An octal escape takes up to three digits, so \0053 is byte 5 followed by the character 3,
    // and \777 keeps its low eight bits, 0xFF. A hex string with an odd number of digits gets a
    // zero at its end: the last 6 becomes 0x60.
    const struct {
        std::string_view text;
        std::string_view value;
        std::string_view rest;
    } cases[] = {
        {"(a(b)c) Tj", "a(b)c", " Tj"},
        {"Tj", "", "Tj"},
        {R"((\(\)\\\n\r\t\b\f\q))", "()\\\n\r\t\b\fq", ""},
        {"(\\101\\60\\0053\\777)", "A0\0053\xFF", ""},
        {"(a\\\r\nb\\\nc\\\rd)", "abcd", ""},
        {"(open \\", "open ", ""},
        {"<48 65\n6C6c 6>>", "Hell`", ">"},
        {"<48zz> x", "H", " x"},
        {"<</A 1>>", "", "<</A 1>>"},
    };
    for (const auto& c : cases) {
        Scanner in(c.text);
        Bytes value;
        // Success and movement go together: when nothing was read, the rest is the whole text.
        EXPECT_EQ(in.ReadString(value), c.rest != c.text) << c.text;
        EXPECT_EQ(std::string(value.begin(), value.end()), c.value) << c.text;
        EXPECT_EQ(Rest(in), c.rest) << c.text;
    }
}

TEST(Scanner, SkipsValuesAsWholes)
{
    // A reference is skipped as one value, but in "12 0 RG" the R belongs to a longer word, so
    // only the 12 goes. Brackets inside strings and comments don't close anything, and an array
    // without its end runs to the end of the data.
    const struct {
        std::string_view text;
        std::string_view rest;
    } cases[] = {
        {" 12 0 R/B", "/B"},
        {"12 0 RG", " 0 RG"},
        {"12.5 13", " 13"},
        {"/Name/Other", "/Other"},
        {"(a\\)b)c", "c"},
        {"<</A[1 2(])<</B 3>>]/C<414>>>/D", "/D"},
        {"[% ]\n1]2", "2"},
        {"{dup {pop} if}x", "x"},
        {"[1 2 >> } ] 3", " 3"},
        {"true false", " false"},
        {">>", ">>"},
        {"[1 2", ""},
    };
    for (const auto& c : cases) {
        Scanner in(c.text);
        EXPECT_EQ(in.SkipValue(), !c.rest.starts_with(">>")) << c.text;
        EXPECT_EQ(Rest(in), c.rest) << c.text;
    }
}

TEST(Scanner, FindsTheKeysOfADictionary)
{
    enum class Key { Colors, Columns };
    constexpr auto kKeys = MakeKeywordTable<Key>({{"/Colors", Key::Colors}, {"/Columns", Key::Columns}});
    static_assert(kKeys.Find("/Col") == std::nullopt);

    // The loop does nothing for unknown keys, so LookupKey itself has to pass them with their
    // values or the loop would never end. The inner /Colors 8 belongs to the value of /ColumnsX
    // and must not replace the 3.
    Scanner in("/Col[9]/Colors 3/ColumnsX<</Colors 8>>/Columns\r\n40>>");
    std::vector<int32_t> values(2);
    while (in.Peek() == '/') {
        if (const auto key = in.LookupKey(kKeys)) values[static_cast<size_t>(*key)] = in.ParseInt().value_or(-1);
    }
    EXPECT_EQ(values, (std::vector{3, 40}));
    EXPECT_EQ(Rest(in), ">>");
    EXPECT_FALSE(Scanner("objx").MatchKeyword("obj"));
    EXPECT_TRUE(Scanner("obj<<").MatchKeyword("obj"));
}

TEST(Scanner, FindsAWordBackwardOutsideOfGroups)
{
    Scanner in("xref 1 xrefs <</A[xref <41>]>> startxref 99");
    // Position 30 lies just behind the dictionary. The search has to pass the xref inside it and
    // the longer word xrefs, and it stops behind the first word, at 4.
    in.Seek(30);
    ASSERT_TRUE(in.FindKeywordBackward("xref"));
    EXPECT_EQ(in.Position(), 4);
    EXPECT_FALSE(in.FindKeywordBackward("trailer"));
    EXPECT_EQ(in.Position(), 4);
}

TEST(Scanner, EndsCleanlyHoweverDeeplyDataNests)
{
    // One stack frame for each open bracket could exhaust the stack at this depth.
    for (const std::string& text : {std::string(5'000'000, '['), Repeat(200'000, "<</A[{(")}) {
        Scanner in(text);
        EXPECT_TRUE(in.SkipValue());
        EXPECT_TRUE(in.AtEnd());
    }
}

// Each text stands in a block of exactly its size, where the sanitizers see a byte read beyond the end.
TEST(Scanner, ReachesTheEndOfDamagedData)
{
    constexpr std::string_view kSyntax = "()<>[]{}/%\\\r\n 0019.+-eERafZ\x80";
    // The fixed seed gives the same texts in every run, so a failure can be repeated.
    std::mt19937 random(1);
    for (int round = 0; round < 20'000; ++round) {
        std::vector<uint8_t> data(random() % 24);
        for (uint8_t& byte : data) byte = static_cast<uint8_t>(kSyntax[random() % kSyntax.size()]);
        Scanner in(data);
        Bytes text;
        size_t tokens = 0;
        for (in.SkipSpacesAndComments(); !in.AtEnd(); in.SkipSpacesAndComments()) {
            // Each round has to consume at least one byte, so there can't be more tokens than
            // bytes. This turns an endless loop into a failure.
            ASSERT_LE(++tokens, data.size());
            if (random() % 4 == 0 && in.SkipValue()) continue;
            if (!in.ParseReference() && !in.ParseReal() && !in.ReadString(text)) in.ReadToken();
        }
        ASSERT_LE(text.size(), data.size());
    }
}
