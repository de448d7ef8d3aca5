/*
 * Checks that CPDFSwapFile holds streams in memory up to its limit, which one stream of 600 bytes
 * keeps within and two exceed, and puts the others in a file.
 */
#include "core/objects/compr_stream.h"
#include "pdf/ground/swap_file.h"
#include "pdf/pdf.h"

#include <gtest/gtest.h>
#include <string_view>

using namespace Corvane;
using namespace DOCDRV;

TEST(SwapFile, HoldsWhatTheMemoryHasNoRoomFor)
{
    CPDF pdf;
    const Bytes large(600, 'x');
    CComprStream first(large), second(large), third(large);
    auto& swapFile = pdf.In<CPDFSwapFile>();
    const auto isInMemory = [](const CComprStream& stream) { return stream.Encoded().IsBorrowed(); };
    ASSERT_EQ(pdfSetUseSwapFileEx(&pdf, 1, 1, testing::TempDir().c_str()), 1);
    auto share = swapFile.Store(first);
    EXPECT_TRUE(isInMemory(first));
    EXPECT_FALSE(swapFile.Store(second));
    EXPECT_FALSE(isInMemory(second));
    // A share keeps its stream's room taken. It is cleared first because a plain assignment would
    // release it only after Store had run.
    share = {};
    share = swapFile.Store(third);
    EXPECT_TRUE(isInMemory(third)) << "the first has left its room";

    // The second stream must still find its data once the document is freed.
    pdfFreePDF(&pdf);
    EXPECT_EQ(second.Decoded(), large);
    EXPECT_EQ(second.Decoded(3), Bytes(3, 'x'));
    EXPECT_EQ(pdfSetUseSwapFileEx(&pdf, 1, 1, "/nowhere"), 0);
    EXPECT_STREQ(pdfGetErrorMessage(&pdf), "Cannot open file!");
}
