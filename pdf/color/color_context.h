#pragma once

#include "core/errors/error_log.h"
#include "core/errors/work_budget.h"
#include "icc/color_management.h"
#include "pdf/color/device_color_space.h"

#include <array>
#include <cstdint>

namespace Corvane {

// What the colour spaces of a document share: the three device colour spaces and the management of colours.
class CColorContext
{
public:
    explicit CColorContext(DOCDRV::CErrorLog& log) : Management(log), ErrorLog(log) {}

    DOCDRV::CLR::CColorManagement Management;
    DOCDRV::CErrorLog& ErrorLog;
    // What the functions of colour spaces may do, in operators of a calculator. Who draws a page sets a limit to it.
    DOCDRV::WorkBudget Calculations{UINT64_MAX};

    CDeviceColorSpace& Device(DOCDRV::ColorModel model) { return m_devices[static_cast<size_t>(model)]; }
    // The one whose colours have so many components. Throws unless they are 1, 3 or 4.
    CDeviceColorSpace& DeviceWith(size_t components);

    // Converters made at another revision are out of date.
    uint64_t Revision() const { return m_revision + Management.Revision(); }
    // The colours of some colour space mean something else from now on.
    void Changed() { ++m_revision; }

private:
    std::array<CDeviceColorSpace, 3> m_devices{CDeviceColorSpace(*this, DOCDRV::ColorModel::RGB),
                                               CDeviceColorSpace(*this, DOCDRV::ColorModel::CMYK),
                                               CDeviceColorSpace(*this, DOCDRV::ColorModel::Gray)};
    uint64_t m_revision = 1;
};

} // namespace Corvane
