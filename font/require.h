#pragma once

#include "core/errors/error.h"

namespace DRV_FONT {

// Ends the reading of a font program that is damaged.
inline void Require(bool isSound)
{
    if (!isSound) throw DOCDRV::CDrvException(DOCDRV::Error::ErrorReadingFont);
}

} // namespace DRV_FONT
