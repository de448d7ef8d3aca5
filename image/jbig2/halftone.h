#pragma once

#include "image/jbig2/segment.h"

namespace DOCDRV {

// T.88, 7.4.4 and 6.7.
TJB2PatternDictionary ReadPatternDictionarySegment(TJB2Segment& segment);

// Fills a white bitmap from the data that follows the region's information (7.4.5 and 6.6).
void ReadHalftoneRegionSegment(CJB2Bitmap& region, TJB2Segment& segment);

} // namespace DOCDRV
