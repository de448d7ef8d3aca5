/*
 * Hands the rows to the encoder of the chosen format.
 */
#include "image/encoders/encoder.h"

namespace DOCDRV {

void EncodeImage(TImageFileFormat format, const TPixelRows& rows, const TEncodeOptions& options, CStream& out)
{
    switch (format) {
    case TImageFileFormat::JPEG: return EncodeJPEG(rows, options, out);
    case TImageFileFormat::PNG: return EncodePNG(rows, options, out);
    case TImageFileFormat::BMP: return EncodeBMP(rows, options, out);
    case TImageFileFormat::JPEG2000: return EncodeJPEG2000(rows, options, out);
    }
    // Reached when a number from outside was cast to the enum without being one of its values.
    throw CDrvException(Error::EnumConstantNotDefined);
}

} // namespace DOCDRV
