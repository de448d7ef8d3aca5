/*
 * Turns device colours into those of another device model: through a transform of the colour
 * management where there is one for the pair and intent, by fixed formulas otherwise.
 */
#include "pdf/color/device_color_space.h"

#include "pdf/color/color_context.h"
#include "pdf/color/device_converter.h"
#include "pdf/color/transform_converter.h"
#include "pdf/writer/writer.h"

namespace Corvane {

using namespace DOCDRV;

void CDeviceColorSpace::Write(CPDFWriter& writer)
{
    writer.BeginValue(*this);
    WriteReference(writer.Out());
    writer.EndValue();
}

TConverterPtr CDeviceColorSpace::ManagedConverter(ColorModel target, TRenderingIntent intent) const
{
    auto transform = m_context.Management.FromDevice(DeviceModel(), target, intent);
    // Null isn't a failure here: it tells MakeConverter that no profile applies, so that it falls
    // back to the formulas.
    return transform ? TransformConverter(std::move(transform), Components(), target) : nullptr;
}

TConverterPtr CDeviceColorSpace::MakeConverter(ColorModel target, TRenderingIntent intent)
{
    auto managed = ManagedConverter(target, intent);
    return managed ? managed : DeviceConverter(DeviceModel(), target);
}

} // namespace Corvane
