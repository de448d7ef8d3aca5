/*
 * Changes an input by swapping whole tokens of its text for others, taken from the same text or
 * from lists of awkward values. Each round picks a token or the number of a reference, picks a
 * substitute and puts it in the same place; the number of rounds is left to chance. Part of the
 * inputs goes to libFuzzer's own mutation instead. The picks are views into the text, so they hold
 * only until the text is next replaced.
 */
#include "fuzz/syntax_mutator.h"

#include "core/base/bytes.h"

#include <algorithm>
#include <random>
#include <string>
#include <string_view>

namespace Fuzz {

namespace {

// Small counts, the limits of integers of 8 to 64 bits with some neighbours, tiny fractions, and
// numbers too long for 64 bits.
constexpr std::string_view kEdgeNumbers[] = {"0",
                                             "1",
                                             "-1",
                                             "2",
                                             "3",
                                             "4",
                                             "8",
                                             "16",
                                             "32",
                                             "33",
                                             "255",
                                             "256",
                                             "4096",
                                             "32767",
                                             "32768",
                                             "-32768",
                                             "65535",
                                             "65536",
                                             "1000000",
                                             "16777216",
                                             "2147483647",
                                             "-2147483648",
                                             "4294967295",
                                             "9223372036854775807",
                                             "0.5",
                                             "0.001",
                                             "0.0000001",
                                             "-0.0000001",
                                             "340000000000000000000000000000000000000",
                                             "-999999999999999999999999999999999999999999"};
constexpr std::string_view kOtherValues[] = {"null", "true", "[]", "<<>>", "()", "/", "1 0 R"};

// Of these the slash also begins a token, while the others merely part tokens.
constexpr std::string_view kDelimiters = " \r\n/[]<>(){}";

// This checks the characters and not their order, so "1-2" passes too. An empty token would pass
// as well, which is why PickToken tests for that first.
bool IsNumber(std::string_view token)
{
    return token.find_first_not_of("+-.0123456789") == token.npos;
}

// A lone slash is no name, and bytes outside printable ASCII rule out most of what turns up in
// binary data.
bool IsName(std::string_view token)
{
    return token.size() > 1 && token[0] == '/' &&
           std::ranges::all_of(token, [](char c) { return c > ' ' && c <= '~'; });
}

// A token of a kind, picked by chance; empty when none turned up.
std::string_view PickToken(std::string_view text, bool (*isOfKind)(std::string_view), std::minstd_rand& random)
{
    constexpr int kTries = 200;
    for (int i = 0; i < kTries; ++i) {
        // The text must not be empty, or the remainder would divide by zero; MutateSyntax sees to
        // that. The token taken is the one at the next delimiter, so one at the very start counts
        // only if a slash begins it.
        const size_t delimiter = text.find_first_of(kDelimiters, random() % text.size());
        if (delimiter == text.npos) continue;
        // In "/Type 1" the slash gives start 0 and the token "/Type"; the space at 5 gives start 6
        // and "1", which runs to the end of the text.
        const size_t start = text[delimiter] == '/' ? delimiter : delimiter + 1;
        const std::string_view token = text.substr(start, text.find_first_of(kDelimiters, delimiter + 1) - start);
        if (!token.empty() && isOfKind(token)) return token;
    }
    return {};
}

// The object number of a reference, picked by chance; empty when there is none.
std::string_view PickReference(std::string_view text, std::minstd_rand& random)
{
    constexpr std::string_view kEnd = " 0 R";
    size_t end = text.find(kEnd, random() % text.size());
    // Nothing behind the random place, so the search starts over from the front.
    if (end == text.npos) end = text.find(kEnd);
    if (end == text.npos) return {};
    // In "[12 0 R" the end is 3 and the bracket at 0 is the last character before it that is no
    // digit, so "12" is the answer.
    const size_t before = text.find_last_not_of("0123456789", end - 1);
    const size_t begin = before == text.npos ? 0 : before + 1;
    return text.substr(begin, end - begin);
}

} // namespace

size_t MutateSyntax(std::span<uint8_t> buffer, size_t size, unsigned seed)
{
    std::minstd_rand random(seed);
    const auto chance = [&](unsigned oneIn) { return random() % oneIn == 0; };
    const auto anyOf = [&](std::span<const std::string_view> values) { return values[random() % values.size()]; };
    // An empty input has no tokens to pick from, and the remainders by its size would divide by
    // zero.
    if (size == 0 || chance(3)) return LLVMFuzzerMutate(buffer.data(), size, buffer.size());

    std::string text(DOCDRV::TextOf(buffer.first(size)));
    do {
        const bool isReference = chance(3);
        const auto kind = chance(3) ? IsName : IsNumber;
        // The kind is settled once a round, so that a name gives way to a name and a number to a
        // number, unless a value from the lists steps in.
        const auto pick = [&] { return isReference ? PickReference(text, random) : PickToken(text, kind, random); };
        const std::string_view old = pick();
        if (old.empty()) break;
        // The substitute is copied into a string of its own, because the replacement below may
        // move the text that a view points into. If the second pick finds nothing, the old token
        // is blanked.
        std::string token(isReference                     ? pick()
                          : chance(16)                    ? anyOf(kOtherValues)
                          : kind == IsNumber && chance(2) ? anyOf(kEdgeNumbers)
                                                          : pick());
        // "12345" turned into "8" is padded with four spaces. A longer substitute does shift what
        // follows: "65536" in the place of "8" moves it by four bytes.
        token.resize(std::max(token.size(), old.size()), ' '); // what follows keeps its offset
        text.replace(static_cast<size_t>(old.data() - text.data()), old.size(), token);
    } while (!chance(3));

    // Longer tokens may have made the text outgrow the buffer, so its tail is cut.
    text.resize(std::min(text.size(), buffer.size()));
    std::ranges::copy(text, buffer.begin());
    return text.size();
}

} // namespace Fuzz
