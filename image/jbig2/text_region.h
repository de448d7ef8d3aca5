#pragma once

#include "image/jbig2/segment.h"
#include "image/jbig2/values.h"

#include <cstdint>

namespace DOCDRV {

// The defaults are those for symbols that a dictionary puts together from others (T.88, table 17).
struct TJB2TextParams {
    uint64_t Instances = 0;
    int LogStripSize = 0;
    // The corner of a symbol that its coordinates are those of.
    bool IsAtTop = true;
    bool IsAtRight = false;
    bool IsTransposed = false; // the strips are columns
    TJB2Operator Operator = TJB2Operator::Or;
    int32_t DeltaSOffset = 0;
    CJB2Refiner* Refiner = nullptr;
};

// The text region decoding procedure (6.4). It ends early when the data does.
void DecodeTextRegionBitmap(CJB2Bitmap& region, const TJB2TextParams& params, const TJB2Symbols& symbols,
                            IJB2Values& values, CJB2Work& work);

// Chooses the tables by the Huffman flags of a text region (7.4.3.1.2).
void ChooseTextTables(CJB2HuffmanValues& values, uint32_t flags);

// Fills a white bitmap from the data that follows the region's information (7.4.3).
void ReadTextRegionSegment(CJB2Bitmap& region, TJB2Segment& segment);

} // namespace DOCDRV
