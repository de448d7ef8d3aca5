/*
 * Compares the table and trailer that WriteXRefTrailer appends with the exact expected bytes, and
 * checks that an offset too large for an entry throws.
 */
#include "core/errors/error.h"
#include "pdf/writer/xref.h"

#include <gtest/gtest.h>
#include <vector>

using namespace Corvane;
using namespace DOCDRV;

TEST(XRefTrailer, ListsNumbersWithoutAnObjectAsFree)
{
    CStream out;
    out.Write("%PDF-1.4\r");
    // The index is the object number, and 0 marks a number without an object. The fourth value is
    // the largest that ten digits can hold.
    const std::vector<uint64_t> offsets{0, 1234, 0, 9'999'999'999, 9};
    const std::vector<uint8_t> id{0x01, 0xAB};
    WriteXRefTrailer(out, offsets, {.Catalog = {4, 0}, .Info = {1, 0}, .Encrypt = {3, 0}, .FileID = id});
    EXPECT_EQ(out.Text(), "%PDF-1.4\rxref\r0 5\r"
                          "0000000000 65535 f\r\n0000001234 00000 n\r\n0000000000 65535 f\r\n"
                          "9999999999 00000 n\r\n0000000009 00000 n\r\n"
                          "trailer\r<</Size 5/Root 4 0 R/Info 1 0 R/Encrypt 3 0 R/ID[<01AB><01AB>]>>\r"
                          "startxref\r9\r%%EOF");
}

TEST(XRefTrailer, RefusesOffsetsThatTheTableCantHold)
{
    CStream out;
    // This needs eleven digits, one more than the fixed width of an entry allows.
    const std::vector<uint64_t> offsets{0, 10'000'000'000};
    EXPECT_THROW(WriteXRefTrailer(out, offsets, {}), CDrvException);
}
