#pragma once

#include "pdf/color/color_space.h"

namespace Corvane {

// DeviceGray, DeviceRGB and DeviceCMYK. A document has one of each.
class CDeviceColorSpace : public IPDFColorSpace
{
public:
    CDeviceColorSpace(CColorContext& context, DOCDRV::ColorModel model)
        : IPDFColorSpace(context, static_cast<DOCDRV::TColorSpaceType>(model))
    {}

    size_t Components() const override { return ComponentsOf(DeviceModel()); }
    void Write(CPDFWriter& writer) override;

    // A converter that goes by profiles, or null when there are none for these colours.
    TConverterPtr ManagedConverter(DOCDRV::ColorModel target, DOCDRV::TRenderingIntent intent) const;

protected:
    TConverterPtr MakeConverter(DOCDRV::ColorModel target, DOCDRV::TRenderingIntent intent) override;
};

} // namespace Corvane
