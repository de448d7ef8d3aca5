#pragma once

#include "core/errors/error.h"

namespace DOCDRV {

// Ends the reading of an image file that is damaged.
inline void Require(bool isSound)
{
    if (!isSound) throw CDrvException(Error::ErrorReadingImage);
}

} // namespace DOCDRV
