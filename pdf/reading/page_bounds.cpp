#include "pdf/reading/page_bounds.h"

#include "pdf/ground/core.h"
#include "pdf/interpreter/content_interpreter.h"
#include "pdf/reading/ink_finder.h"
#include "pdf/reading/path_bounds.h"

namespace Corvane {

using ras::TBox;

namespace {

class CBoundsFinder final : public CInkFinder
{
public:
    bool StopsAtFirst = false;
    TBox Bounds;

private:
    void SeeShape(const TBox& box, const CInk&, const TContentState&) override { Add(box); }
    void SeeImage(const TBox& box, const CPDFImage&, bool, const TContentState&) override { Add(box); }
    void SeeShading(const TBox& box, CPDFShading&, const TContentState&) override { Add(box); }

    void Add(const TBox& box)
    {
        Bounds = Union(Bounds, box);
        if (StopsAtFirst) Interpreter().Stop();
    }
};

} // namespace

TRect ComputeBBox(CPDFCore& core, CPDFPage& page)
{
    CBoundsFinder finder;
    finder.Search(core, page);
    const TBox& box = finder.Bounds;
    if (box.IsEmpty()) throw CDrvException(Error::BoundingBoxDoesNotExist);
    return {box.X1, box.Y1, box.X2, box.Y2};
}

bool IsEmptyPage(CPDFCore& core, CPDFPage& page)
{
    CBoundsFinder finder;
    finder.StopsAtFirst = true;
    finder.Search(core, page);
    return finder.Bounds.IsEmpty();
}

} // namespace Corvane
