#pragma once

namespace Corvane {

class CFindings;

// ISO 19005-2, 6.2.4.4: DeviceN colour spaces describe each of their spot colours by itself too.
void DescribeSpotColors(CFindings& findings);

} // namespace Corvane
