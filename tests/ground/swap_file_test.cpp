#include "core/objects/compr_stream.h"
#include "pdf/ground/swap_file.h"
#include "pdf/pdf.h"

#include <gtest/gtest.h>
#include <string_view>

using namespace Corvane;
using namespace DOCDRV;

TEST(SwapFile, HoldsTheDataOfLargeStreamsOutsideTheMemory)
{
    CPDF pdf;
    const Bytes large(1024, 'x'), small(1023, 'y');
    CComprStream first(large), second(large), third(small);
    const auto store = [&](CComprStream& stream) {
        pdf.In<CPDFSwapFile>().Store(stream);
        return !stream.Encoded().IsBorrowed();
    };
    EXPECT_FALSE(store(first));
    ASSERT_EQ(pdfSetUseSwapFileEx(&pdf, 1, 1, testing::TempDir().c_str()), 1);
    first.Compress(1);
    EXPECT_FALSE(store(first)) << "it's small now";
    EXPECT_TRUE(store(second));
    EXPECT_FALSE(store(third));

    pdfFreePDF(&pdf);
    EXPECT_EQ(second.Decoded(), large);
    EXPECT_EQ(second.Decoded(3), Bytes(3, 'x'));
    EXPECT_EQ(pdfSetUseSwapFileEx(&pdf, 1, 1, "/nowhere"), 0);
    EXPECT_STREQ(pdfGetErrorMessage(&pdf), "Cannot open file!");
}
