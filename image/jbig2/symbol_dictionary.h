#pragma once

#include "image/jbig2/segment.h"

namespace DOCDRV {

// T.88, 7.4.2 and 6.5.
TJB2SymbolDictionary ReadSymbolDictionarySegment(TJB2Segment& segment);

} // namespace DOCDRV
