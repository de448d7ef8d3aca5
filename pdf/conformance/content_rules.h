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

// Finds the operators that PDF/A forbids, and mends content that lacks resources of its own.
TContentUse MendAndCheckContent(CFindings& findings);

} // namespace Corvane
