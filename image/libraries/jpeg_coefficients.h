#pragma once

#include "image/libraries/jpeg_library.h"

namespace DOCDRV {

// Writes the image whose header the source has read as a sequential file with the very same coefficients. One that
// comes in a single scan, as cameras write it, is never in memory as a whole.
void CopyCoefficients(CJPEGDecompressor& source, CStream& out);

} // namespace DOCDRV
