#pragma once

#include "core/objects/base_object.h"
#include "pdf/color/function.h"
#include "pdf/pages/template.h"

#include <vector>

// What the host program holds of a soft mask.
struct ISoftMask {};

namespace Corvane {

// Makes what is drawn as opaque as a template is in the same place, or as light.
class CPDFSoftMask : public DOCDRV::CBaseObject, public ISoftMask
{
public:
    CPDFTemplate& Template; // has a transparency group
    bool IsLuminosity;
    std::vector<float> Backdrop;              // in the group's colour space, for the light around the template
    IPDFFunction* TransferFunction = nullptr; // changes the opacity, or null

    CPDFSoftMask(CPDFTemplate& templ, bool isLuminosity) : Template(templ), IsLuminosity(isLuminosity)
    {
        SetUsed();
        templ.SetUsed();
    }

    void ForEachChild(const Visitor& visit) const override;
    void Write(CPDFWriter& writer) override;
};

} // namespace Corvane
