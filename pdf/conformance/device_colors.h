#pragma once

#include <array>
#include <corvane.h>
#include <unordered_set>

namespace DOCDRV {
class CBaseObject;
}

namespace Corvane {

class CFindings;

// By ColorModel: the pages, forms, patterns and fonts whose content has colours of that device.
using TDeviceColorUse = std::array<std::unordered_set<const DOCDRV::CBaseObject*>, 3>;

// Gives the document an output intent, and a default colour space to content with device colours that it doesn't cover.
// The callback may be null.
void DefineDeviceColors(CFindings& findings, const TDeviceColorUse& use, void* userData,
                        TProfileNeededProc onProfileNeeded);

} // namespace Corvane
