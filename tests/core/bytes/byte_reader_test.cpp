/*
 * Drives byte reading, number conversion and the work budget to their limits, where unchecked code
 * would read past the data, overflow or run on.
 */
#include "core/base/saturate.h"
#include "core/bytes/byte_reader.h"
#include "core/errors/work_budget.h"

#include <array>
#include <gtest/gtest.h>
#include <limits>

using namespace DOCDRV;

TEST(ByteReader, StopsAtTheEndWhateverTheFileClaims)
{
    const std::array<uint8_t, 5> data{0x12, 0x34, 0x56, 0x78, 0x9A};
    ByteReader in(data);
    EXPECT_EQ(in.U32(), 0x12345678u);
    // One byte is left, too few for the number. The read gives 0 and uses that byte up, so the
    // next one finds nothing.
    EXPECT_EQ(in.U16(), 0);
    EXPECT_TRUE(in.Truncated());
    EXPECT_FALSE(in.Byte());

    ByteReader other(data);
    EXPECT_EQ(other.U16LE(), 0x3412);
    EXPECT_FALSE(other.Skip(std::numeric_limits<uint64_t>::max()));
    EXPECT_TRUE(other.AtEnd());
    // A window counts from the start of the data, not from the reading position, and is cut to the
    // 2 bytes behind offset 3.
    EXPECT_EQ(other.Window(3, std::numeric_limits<uint64_t>::max()).size(), 2u);
    EXPECT_TRUE(other.Window(std::numeric_limits<uint64_t>::max(), 1).empty());
}

TEST(Saturate, ClampsWhatACastLeavesUndefined)
{
    EXPECT_EQ(Saturate<int32_t>(1e30), std::numeric_limits<int32_t>::max());
    EXPECT_EQ(Saturate<int32_t>(-1e30), std::numeric_limits<int32_t>::min());
    EXPECT_EQ(Saturate<int32_t>(std::numeric_limits<double>::quiet_NaN()), 0);
    EXPECT_EQ(Saturate<int32_t>(-2.9), -2);
    EXPECT_EQ(Saturate<uint8_t>(-0.5), 0);
    // This double is 2^64, one more than the largest value.
    EXPECT_EQ(Saturate<uint64_t>(1.8446744073709552e19), std::numeric_limits<uint64_t>::max());
    // Halves are rounded away from zero.
    EXPECT_EQ(SaturateRound<int32_t>(-2.5), -3);
    // The true quotient, 2^31, doesn't fit.
    EXPECT_EQ(Quotient(std::numeric_limits<int32_t>::min(), -1), 0);
}

TEST(WorkBudget, IsUsedUpByItsSteps)
{
    WorkBudget budget(10);
    budget.Spend(10);
    EXPECT_THROW(budget.Spend(), CDrvException);
}
