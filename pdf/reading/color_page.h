#pragma once

namespace Corvane {

class CPDFCore;
class CPDFPage;

// Whether anything on a page is painted in a colour other than black, white and gray.
bool IsColorPage(CPDFCore& core, CPDFPage& page);

} // namespace Corvane
