#pragma once

#include <corvane.h>
#include <cstdint>

namespace DOCDRV {
class CErrorLog;
struct TImageData;
struct TRasterLayout;
} // namespace DOCDRV

namespace Corvane {

class CPDFImage;

// The encoded data of an image with its description, for DecodeImageStream. Throws when it has none any more.
DOCDRV::TImageData DataOf(const CPDFImage& image);
DOCDRV::TRasterLayout LayoutOf(const DOCDRV::TImageData& data);

// Describes an image for the host, with its pixels in the form that the flags PDF_IMAGE_... and PDF_PARSE_... ask for.
// They lie in the image's ConvBuffer, in the place of those that were there.
TImageObjRecord GetImageObj(CPDFImage& image, int32_t flags, DOCDRV::CErrorLog& log);

} // namespace Corvane
