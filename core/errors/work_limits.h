#pragma once

#include "core/base/saturate.h"

#include <cstddef>
#include <cstdint>
#include <limits>

// What the data of others may cost: the limits on work and memory that grow with a file or a bitmap, and the prices at
// which work is counted. The fixed limits of one algorithm, such as the scans of a JPEG file, stand beside it.
//
// - The allowance grows with the bytes that a file really brings and with the size of the bitmap, never with what the
//   file claims. Its free part is there for honest files that say much in few bytes, such as a blank scan.
// - A larger `kPriceOf...` allows a file less, a larger `k...PerOperator` allows it more. An operator stands for about
//   half a microsecond, so the free ones are gone after ten seconds.
// - A limit that changes the result is told in the error log. After a change, no honest file may log
//   "Content takes too much work, so that some of it was left out!".
// - A loop that can run long also asks whether it was aborted: a price is no substitute for that.
namespace DOCDRV::Limits {

struct TAllowance {
    uint64_t Free;
    double PerByte;

    uint64_t For(uint64_t bytes) const
    {
        return Saturate<uint64_t>(static_cast<double>(Free) + PerByte * static_cast<double>(bytes));
    }
};

// Files: bytes that are read, some of them again and again. Damage can make each of a million objects reach to the end.
inline constexpr TAllowance kReadBytes{256 << 20, 64};

// Import: values that stand in shared arrays are made once for each way that leads to them, which can be billions. Any
// number of objects may name one text or array, which each of them gets in full.
inline constexpr TAllowance kNestedValues{200'000, 64};     // by the number of objects
inline constexpr TAllowance kImportedBytes{192 << 20, 512}; // in memory; a few compressed bytes make many numbers
inline constexpr uint64_t kPriceOfAnnotation = 1024;        // with all short values that it has
inline constexpr uint64_t kPriceOfItem = 96;                // of a list or dictionary, with what is made of it
inline constexpr uint64_t kPriceOfTextByte = 4;             // no honest file repeats long texts
inline constexpr uint64_t kFontArrayItems = 16'000'000;

// Streams: what all filters of one make together, by its bytes in the file. Only data that is compressed once more can
// be longer. The interface counts bytes in 31 bits.
inline constexpr TAllowance kDecodedBytes{8 << 20, 1032};
inline constexpr size_t kMostDecodedBytes = std::numeric_limits<int32_t>::max();
inline constexpr TAllowance kImageDataBytes{16 << 20, 4}; // for each filter, by the bytes of the pixels
inline constexpr uint64_t kBlankImageBytes = 120 << 20;   // that an image may have above the others

// Content: counted in operators. Those that run for the first time are free, and their bytes pay for others: for what
// is repeated, and for what takes longer than an operator.
inline constexpr TAllowance kContentOperators{20'000'000, 4};
inline constexpr uint64_t kPriceOfRun = 16;
inline constexpr uint64_t kBytesPerOperator = 64; // content may be long and have none
inline constexpr uint64_t kPriceOfOutline = 8;
inline constexpr uint64_t kGlyphStepsPerOperator = 32;
inline constexpr uint64_t kStepsOfCostlyGlyph = 10'000; // no honest one has so many
inline constexpr uint64_t kVerticesPerOperator = 8;
inline constexpr uint64_t kPriceOfFoundText = 32;
inline constexpr uint64_t kReadPixelsPerOperator = 128; // of images that the host reads
inline constexpr uint64_t kReadBytesPerOperator = 64;   // that they become, in blocks that the system must fill:
inline constexpr size_t kLargeBlock = 64 << 20;
inline constexpr size_t kPathVertices = 1 << 23;
inline constexpr size_t kKeptContentBytes = 32 << 20;
inline constexpr TAllowance kInlineDataBytes{128 << 20, 2}; // decoded only to find where inline images end

// Painting: counted in pixels, of which an operator is worth the more the larger the bitmap is, since what is drawn
// mustn't depend on the resolution.
inline constexpr uint64_t kPixelsPerOperator = 512;
inline constexpr uint64_t kPriceOfPage = 2048;
inline constexpr uint64_t kPriceOfColorPixel = 32;   // of images and shadings
inline constexpr uint64_t kPriceOfComposedPixel = 2; // of a group or soft mask, within the box that was painted
inline constexpr uint64_t kPriceOfBlendedPixel = 12;
inline constexpr uint64_t kPriceOfBlendedHue = 64;   // by a mode that looks at all components together
inline constexpr uint64_t kPriceOfBackdropPixel = 6; // of each group that the blend mode sees through
inline constexpr uint64_t kPriceOfMeshPixel = 16;
inline constexpr uint64_t kPriceOfShadingColor = 256; // and so many for each step of a calculator:
inline constexpr uint64_t kPriceOfCalculatorStep = 16;
// Steps of the calculators that give images and inks their colours, by the bytes of the document's images.
inline constexpr TAllowance kColorSteps{2'000'000'000, 100};
inline constexpr uint64_t kPriceOfTilePixel = 4;
inline constexpr uint64_t kDecodedPixelsPerOperator = 256;
inline constexpr uint64_t kMaskBytes = 256 << 20;
inline constexpr uint64_t kMasksOfPage = 32; // or more bytes than these, if so many cover the page

// Fonts: counted in operators or points of a glyph, with all that it calls and is made of.
inline constexpr uint64_t kGlyphSteps = 500'000;
inline constexpr uint64_t kWidthSteps = 2000; // a width stands at the beginning, and is asked of many glyphs in a row
inline constexpr TAllowance kAllGlyphSteps{kGlyphSteps, 64};

// Images: what the data must be in proportion to. Fax, JBIG2 and Flate need next to none for blank pixels, such as
// those of a sheet of A0 at 600 dpi.
inline constexpr uint64_t kFreeBits = 600 << 20;
inline constexpr uint64_t kFreeSamples = 1 << 26;
inline constexpr uint64_t kBitsOfFlateByte = 8 * 1032;
inline constexpr TAllowance kConvertedBytes{600 << 20, 1032}; // such a sheet as gray
inline constexpr TAllowance kFilePixels{1 << 26, 1024}; // Huffman-coded JPEG has at most 512 to the byte, runs 128
inline constexpr TAllowance kJPXSamples{1 << 27, 1024};
inline constexpr TAllowance kJPXTiles{1024, 1.0 / 14}; // the least that a whole one takes
inline constexpr TAllowance kJPXCodeBlocks{1 << 18, 4};
inline constexpr TAllowance kJPXPackets{1 << 20, 4};
inline constexpr TAllowance kJPXBytesOfTile{1 << 26, 16};

// JBIG2: bytes of bitmaps and tables. A page may be drawn in a few layers, and its data may bring more. Globals have no
// page, but may serve a whole book; those that were decoded last are kept. Time is counted in bytes that are drawn.
inline constexpr TAllowance kJBIG2DataBytes{4 << 20, 1032};
inline constexpr uint64_t kJBIG2Layers = 3;
inline constexpr uint64_t kJBIG2MostBytes = 1 << 30;
inline constexpr uint64_t kJBIG2KeptGlobalBytes = 64 << 20;
inline constexpr uint64_t kJBIG2PageBytes = 1 << 28;
inline constexpr uint64_t kJBIG2DrawnBytesPerByte = 32;
inline constexpr uint64_t kJBIG2PriceOfStep = 64;

} // namespace DOCDRV::Limits
