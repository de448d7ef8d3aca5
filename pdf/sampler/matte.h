#pragma once

#include "core/base/bytes.h"
#include "pdf/sampler/ras_image.h"

namespace Corvane {

// The colours of an image may have been mixed with a matte by the opacities of its soft mask (ISO 32000-1, 11.6.5.3).
// This gives them back as they were. The matte has a byte for each component; the opacities are as many as the pixels.
void RemoveMatte(DOCDRV::CRasImage& mixed, const DOCDRV::Bytes& matte, const DOCDRV::CRasImage& opacities);

} // namespace Corvane
