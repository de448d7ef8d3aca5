/*
 * Finds the shared device colour space by a count of components, as for the alternate of an ICC
 * profile.
 */
#include "pdf/color/color_context.h"

#include "core/errors/error.h"

namespace Corvane {

using namespace DOCDRV;

CDeviceColorSpace& CColorContext::DeviceWith(size_t components)
{
    switch (components) {
    case 1: return Device(ColorModel::Gray);
    case 3: return Device(ColorModel::RGB);
    case 4: return Device(ColorModel::CMYK);
    default: throw CDrvException(Error::InvalidBaseColorSpace);
    }
}

} // namespace Corvane
