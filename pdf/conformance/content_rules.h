#pragma once

#include "pdf/conformance/device_colors.h"
#include "pdf/conformance/shown_codes.h"

namespace Corvane {

class CFindings;

// What the content of a document needs.
struct TContentUse {
    CShownCodes Codes;
    TDeviceColorUse Colors;
};

// Finds the operators that PDF/A forbids. Content that relies on the resources around it gets them as its own.
TContentUse CheckContent(CFindings& findings);

} // namespace Corvane
