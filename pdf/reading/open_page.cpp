/*
 * Checks that drawing goes to the page itself before ending the stack's sequence, so a refused
 * call leaves that as it was.
 */
#include "pdf/reading/open_page.h"

#include "pdf/content/drawing.h"
#include "pdf/pages/page.h"

namespace Corvane {

CPDFPage& OpenPageToRead(CPDFCore& core)
{
    const auto& drawing = core.In<CPDFDrawing>();
    CPDFPage* const page = drawing.Page();
    if (page != &drawing.Object()) throw CDrvException(Error::NoOpenPage);
    drawing.Stack().EndSequence();
    return *page;
}

} // namespace Corvane
