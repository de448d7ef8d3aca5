/*
 * Measures the marks of a page, or merely detects them, with two finders built on CInkFinder.
 * CBoundsFinder joins the boxes it gets into Bounds for ComputeBBox. CMarkFinder overrides Add,
 * through which shapes, images and shadings all pass, so the first box that isn't empty stops the
 * interpreter and sets HasFound for IsEmptyPage.
 */
#include "pdf/reading/page_bounds.h"

#include "core/errors/error.h"
#include "pdf/interpreter/content_interpreter.h"
#include "pdf/reading/ink_finder.h"
#include "pdf/reading/path_bounds.h"

namespace Corvane {

using namespace DOCDRV;
using ras::TBox;

namespace {

class CBoundsFinder : public CInkFinder
{
public:
    using CInkFinder::CInkFinder;

    TBox Bounds;

protected:
    void SeeShape(const TBox& box, const CInk&, const TContentState&) override { Add(box); }
    void SeeImage(const TBox& box, const CPDFImage& image, bool isInline, const TContentState& state) override
    {
        // The box covers the image within the clip, blank margins included. Only the marked part
        // counts, and a blank image gives an empty box that Add ignores.
        Add(Intersection(box, ContentOf(image, isInline, state)));
    }
    void SeeShading(const TBox& box, CPDFShading&, const TContentState&) override { Add(box); }

    virtual void Add(const TBox& box)
    {
        if (!box.IsEmpty()) Bounds = Union(Bounds, box);
    }
};

// Stops at the first mark. What can't be read or drawn may be one.
class CMarkFinder final : public CBoundsFinder
{
public:
    using CBoundsFinder::CBoundsFinder;

    bool HasFound = false;

private:
    void Add(const TBox& box) override
    {
        if (!box.IsEmpty()) SeeUnknown();
    }
    void SeeUnknown() override
    {
        HasFound = true;
        Interpreter().Stop();
    }
    void SeeDamage(int32_t code) override
    {
        // Other damage may have swallowed a mark, so such a page doesn't pass for empty.
        if (!IsHarmless(code)) SeeUnknown();
    }

    // Faults of the syntax that viewers pass over.
    static bool IsHarmless(int32_t code)
    {
        return code == Error::WrongOperandCount || code == Error::UnconsumedOperands ||
               code == Error::UndefinedContentOperators || code == Error::UnbalancedSaveRestore;
    }
};

} // namespace

TRect ComputeBBox(CPDFCore& core, CPDFPage& page)
{
    CBoundsFinder finder(core);
    finder.Search(page);
    const TBox& box = finder.Bounds;
    if (box.IsEmpty()) throw CDrvException(Error::BoundingBoxDoesNotExist);
    return {box.X1, box.Y1, box.X2, box.Y2};
}

bool IsEmptyPage(CPDFCore& core, CPDFPage& page)
{
    CMarkFinder finder(core);
    finder.Search(page);
    return !finder.HasFound;
}

} // namespace Corvane
