#pragma once

#include "core/objects/base_object.h"
#include "core/text/text_string.h"

#include <corvane.h>
#include <cstdint>
#include <optional>
#include <vector>

// What the host program holds of a view.
struct I3DView {};

namespace Corvane {

struct T3DProjection {
    int32_t Type = PDF_3D_ORTHOGRAPHIC;
    int32_t ScaleType = PDF_3D_SCALE_VALUE;
    double Scale = 0;
    double Value = 0; // the field of view of a perspective one, else the scale of the model
};

// One way to look at a 3D model.
class CPDF3DView : public DOCDRV::CBaseObject, public I3DView
{
public:
    DOCDRV::CString Name;
    std::vector<float> Camera; // twelve numbers, or none when the model has a view of that name
    double CenterOfOrbit = 0;
    int32_t RenderMode = PDF_3D_RENDER_NOT_SET;
    int32_t Lighting = PDF_3D_LIGHT_NOT_SET;
    std::optional<uint32_t> BackColor; // RGB

    CPDF3DView() { SetUsed(); }

    void SetProjection(const T3DProjection& projection);
    void Write(CPDFWriter& writer) override;

private:
    std::optional<T3DProjection> m_projection;
};

} // namespace Corvane
