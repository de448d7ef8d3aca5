/*
 * Checks random bytes and generated names for repeats and for their alphabet, within one generator
 * and between two.
 */
#include "core/bytes/random.h"

#include <algorithm>
#include <array>
#include <gtest/gtest.h>

using namespace DOCDRV;

TEST(Random, DiffersFromOneUseToTheNext)
{
    std::array<uint8_t, 16> first{}, second{};
    FillRandom(first);
    // Two equal fills of 16 bytes are too unlikely to matter.
    FillRandom(second);
    EXPECT_NE(first, second);

    NameGenerator names, others;
    const std::string name = names.Letters();
    EXPECT_EQ(name.size(), 8u);
    EXPECT_NE(name, names.Letters());
    EXPECT_NE(name, others.Letters());
}

TEST(Random, NamesHaveLettersAndTagsHaveCapitals)
{
    NameGenerator names;
    // The letter V doesn't occur among the capitals.
    const auto isCapital = [](char c) { return c >= 'A' && c <= 'Z' && c != 'V'; };
    // With 5000 characters, a wrong one in the alphabet would hardly stay hidden.
    EXPECT_TRUE(std::ranges::all_of(names.Capitals(5000), isCapital));
    EXPECT_TRUE(
        std::ranges::all_of(names.Letters(5000), [&](char c) { return isCapital(c) || (c >= 'a' && c <= 'z'); }));
}
