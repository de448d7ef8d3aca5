#pragma once

#include "image/libraries/jpeg_library.h"

namespace DOCDRV {

// Writes the image whose header the source has read as a sequential file with the very same coefficients. One that
// comes in a single scan, as cameras write it, is never in memory as a whole.
void CopyCoefficients(CJPEGDecompressor& source, CStream& out, TJPEGMarkers copied = TJPEGMarkers::None);

// The two steps of taking over its markers: before the header is read, and behind the tables of the copy. What the
// library writes anew isn't written twice.
void SetupJPEGMarkerCopy(jpeg_decompress_struct& source, TJPEGMarkers copied);
void CopyJPEGMarkers(const jpeg_decompress_struct& source, jpeg_compress_struct& copy, TJPEGMarkers copied);

} // namespace DOCDRV
