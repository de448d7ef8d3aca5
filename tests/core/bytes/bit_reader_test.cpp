/*
 * Reads a byte array in pieces of up to 32 bits, highest bit first, across byte borders and past
 * the end.
 */
#include "core/bytes/bit_reader.h"

#include <array>
#include <gtest/gtest.h>

using DOCDRV::TBitReader;

TEST(BitReader, ReadsNumbersAcrossBytes)
{
    const std::array<uint8_t, 7> data{0xAB, 0xCD, 0xFF, 0x12, 0x34, 0x56, 0x78};
    TBitReader in(data);
    EXPECT_EQ(in.ReadBits(12), 0xABCu);
    EXPECT_EQ(in.ReadBits(1), 1u);
    // Takes 3 bits of 0xCD, three whole bytes and 5 bits of 0x56.
    EXPECT_EQ(in.ReadBits(32), 0xBFE2468Au);
    in.AlignToByte();
    EXPECT_EQ(in.ReadBits(4), 7u);
    // Only 4 bits are left; the failed read uses them up.
    EXPECT_FALSE(in.ReadBits(5));
    EXPECT_FALSE(in.ReadBits(1)); // the rest is used up
    EXPECT_EQ(in.ReadBits(0), 0u);
}
