#include "pdf/reading/page_bounds.h"

#include "image/raster/content_box.h"
#include "pdf/ground/core.h"
#include "pdf/images/image.h"
#include "pdf/interpreter/content_interpreter.h"
#include "pdf/reading/image_pixels.h"
#include "pdf/reading/ink_finder.h"
#include "pdf/reading/path_bounds.h"

#include <algorithm>
#include <unordered_map>
#include <utility>

namespace Corvane {

using namespace DOCDRV;
using ras::TBox;

namespace {

// The part of the unit square with pixels that are neither white nearly nor clear.
TBox ContentOf(const CRasImage& image)
{
    const auto components = static_cast<uint32_t>(image.PixelSize - image.HasAlpha);
    CRasterImage pixels({image.Width, image.Height, 8, components});
    const uint8_t white = components == 4 ? 0 : 255;
    const uint8_t* const opacities = image.MaskImage ? image.MaskImage->Pixels() : nullptr;
    const uint8_t* pixel = image.Pixels();
    uint8_t* out = pixels.Pixels().data();
    for (size_t i = 0; i < size_t{image.Width} * image.Height; ++i, pixel += image.PixelSize, out += components) {
        const bool isClear = (image.HasAlpha && pixel[components] == 0) || (opacities && opacities[i] == 0);
        std::transform(pixel, pixel + components, out, [&](uint8_t sample) { return isClear ? white : sample; });
    }
    const auto box = GetContentBBox(std::move(pixels));
    if (!box) return {};
    const double width = image.Width, height = image.Height;
    return {box->Left / width, 1 - box->Bottom / height, box->Right / width, 1 - box->Top / height};
}

class CBoundsFinder : public CInkFinder
{
public:
    explicit CBoundsFinder(CPDFCore& core) : m_core(core) {}

    TBox Bounds;

protected:
    void SeeShape(const TBox& box, const CInk&, const TContentState&) override { Add(box); }
    void SeeImage(const TBox& box, const CPDFImage& image, bool isInline, const TContentState& state) override
    {
        Add(Intersection(box, ContentOf(image, isInline, state.Intent).Transformed(state.CTM)));
    }
    void SeeShading(const TBox& box, CPDFShading&, const TContentState&) override { Add(box); }

    // An image that can't be read counts as a whole.
    TBox ContentOf(const CPDFImage& image, bool isInline, TRenderingIntent intent)
    {
        constexpr TBox kWhole{0, 0, 1, 1};
        if (const auto known = m_images.find(&image); known != m_images.end()) return known->second;
        if (image.IsWritten() || !Interpreter().Spend(CostOf(image))) return kWhole;
        const auto pixels = ReadPixels(m_core, image, intent);
        const TBox content = pixels ? Corvane::ContentOf(*pixels) : kWhole;
        if (!isInline) m_images.emplace(&image, content);
        return content;
    }

    virtual void Add(const TBox& box)
    {
        if (!box.IsEmpty()) Bounds = Union(Bounds, box);
    }

    CPDFCore& m_core;
    std::unordered_map<const CPDFImage*, TBox> m_images; // what they have in the unit square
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
    finder.Search(core, page);
    const TBox& box = finder.Bounds;
    if (box.IsEmpty()) throw CDrvException(Error::BoundingBoxDoesNotExist);
    return {box.X1, box.Y1, box.X2, box.Y2};
}

bool IsEmptyPage(CPDFCore& core, CPDFPage& page)
{
    CMarkFinder finder(core);
    finder.Search(core, page);
    return !finder.HasFound;
}

} // namespace Corvane
