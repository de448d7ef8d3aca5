#include "pdf/pages/pages.h"

#include "pdf/content/drawing.h"
#include "pdf/images/images.h"
#include "pdf/interface/guard.h"
#include "pdf/pages/pixel_size.h"

#include <limits>

using namespace Corvane;

namespace {

constexpr float kLeastUserUnit = 0.01f;
constexpr float kGreatestUserUnit = 75;

const CPDFTemplate* Template(const IPage* page)
{
    return static_cast<const CPDFTemplate*>(page);
}

} // namespace

int32_t pdfAppend(IPDF* pdf)
{
    return Succeeded(pdf, "Append", [](CPDFPages& pages) { pages.Append(); });
}

int32_t pdfEditPage(IPDF* pdf, int32_t pageNumber)
{
    return Succeeded(pdf, "EditPage", [&](CPDFPages& pages) { pages.Edit(pageNumber); });
}

int32_t pdfEndPage(IPDF* pdf)
{
    return Succeeded(pdf, "EndPage", [](CPDFDrawing& drawing) {
        drawing.Stack();
        drawing.EndAll();
    });
}

int32_t pdfHaveOpenPage(IPDF* pdf)
{
    return Value(pdf, "HaveOpenPage", [](const CPDFDrawing& drawing) { return drawing.IsOpen(); });
}

int32_t pdfGetPageCount(IPDF* pdf)
{
    return Value(pdf, "GetPageCount", [](const CPDFPages& pages) { return pages.Count(); });
}

int32_t pdfGetPageNum(IPDF* pdf)
{
    return Value(pdf, "GetPageNum", [](const CPDFDrawing& drawing) { return drawing.Object().Handle; });
}

int32_t pdfDeletePage(IPDF* pdf, int32_t pageNumber)
{
    return Value(pdf, "DeletePage", [&](CPDFPages& pages) {
        pages.Delete(pageNumber);
        return pages.Count();
    });
}

int32_t pdfMovePage(IPDF* pdf, int32_t source, int32_t target)
{
    return Succeeded(pdf, "MovePage", [&](CPDFPages& pages) { pages.Move(source, target); });
}

int32_t pdfExchangePages(IPDF* pdf, int32_t first, int32_t second)
{
    return Succeeded(pdf, "ExchangePages", [&](CPDFPages& pages) { pages.Exchange(first, second); });
}

int32_t pdfFlushPages(IPDF* pdf, int32_t flags)
{
    return Succeeded(pdf, "FlushPages", [&](CPDFCore& core) {
        auto& pages = core.In<CPDFPages>();
        if ((flags & PDF_FLUSH_IMAGES) && pages.Count() > 0)
            core.In<CPDFImages>().Flush();
        else
            pages.Flush(flags);
    });
}

int32_t pdfSetPageFormat(IPDF* pdf, int32_t format)
{
    return Succeeded(pdf, "SetPageFormat", [&](CPDFPages& pages) { pages.SetFormat(format); });
}

int32_t pdfSetPageWidth(IPDF* pdf, double width)
{
    return Succeeded(pdf, "SetPageWidth", [&](CPDFPages& pages) { pages.SetWidth(width); });
}

int32_t pdfSetPageHeight(IPDF* pdf, double height)
{
    return Succeeded(pdf, "SetPageHeight", [&](CPDFPages& pages) { pages.SetHeight(height); });
}

double pdfGetPageWidth(IPDF* pdf)
{
    return Value(pdf, "GetPageWidth", [](const CPDFPages& pages) { return pages.Width(); });
}

double pdfGetPageHeight(IPDF* pdf)
{
    return Value(pdf, "GetPageHeight", [](const CPDFPages& pages) { return pages.Height(); });
}

int32_t pdfSetOrientation(IPDF* pdf, int32_t degrees)
{
    return Succeeded(pdf, "SetOrientation", [&](CPDFPages& pages) { pages.SetOrientation(degrees); });
}

int32_t pdfSetOrientationEx(IPDF* pdf, int32_t degrees)
{
    return Succeeded(pdf, "SetOrientationEx", [&](CPDFDrawing& drawing) {
        if (degrees % 90 != 0) throw CDrvException(Error::OrientationNotMultipleOf90);
        drawing.Stack().SetOrientation(degrees);
    });
}

int32_t pdfGetOrientation(IPDF* pdf)
{
    return Value(pdf, "GetOrientation", [](const CPDFPages& pages) { return pages.Orientation(); });
}

int32_t pdfSetBBox(IPDF* pdf, int32_t boxType, double x1, double y1, double x2, double y2)
{
    return Succeeded(pdf, "SetBBox", [&](CPDFPages& pages) {
        pages.SetBox(boxType,
                     {static_cast<float>(x1), static_cast<float>(y1), static_cast<float>(x2), static_cast<float>(y2)});
    });
}

int32_t pdfGetBBox(IPDF* pdf, int32_t boxType, TRect* box)
{
    int32_t isSet = 0;
    Succeeded(pdf, "GetBBox", [&](const CPDFDrawing& drawing) {
        const CPDFTemplate& object = drawing.Object();
        if (!box) throw CDrvException(Error::PointerIsNull);
        const TFloatRect* const found = object.Box(boxType);
        if (!found) return;
        *box = {found->Left, found->Bottom, found->Right, found->Top};
        isSet = 1;
    });
    return isSet;
}

int32_t pdfSetUserUnit(IPDF* pdf, float unit)
{
    return Succeeded(pdf, "SetUserUnit", [&](CPDFDrawing& drawing) {
        if (!(unit >= kLeastUserUnit && unit <= kGreatestUserUnit)) throw CDrvException(Error::InvalidValue);
        if (const auto page = dynamic_cast<CPDFPage*>(&drawing.Object())) page->UserUnit = unit;
    });
}

double pdfGetUserUnit(IPDF* pdf)
{
    double unit = pdf ? 1 : 0;
    Succeeded(pdf, "GetUserUnit", [&](const CPDFDrawing& drawing) {
        if (const auto page = dynamic_cast<CPDFPage*>(&drawing.Object())) unit = page->UserUnit;
    });
    return unit;
}

int32_t pdfGetContent(IPDF* pdf, const uint8_t** content)
{
    return Value(pdf, "GetContent", [&](CPDFDrawing& drawing) {
        drawing.Stack();
        if (!content) throw CDrvException(Error::PointerIsNull);
        const auto bytes = drawing.GetContent();
        *content = bytes.data();
        return static_cast<int32_t>(bytes.size()); // the decoder makes no more than this can count
    });
}

int32_t pdfSetContent(IPDF* pdf, const void* content, uint32_t length)
{
    return Succeeded(pdf, "SetContent", [&](CPDFDrawing& drawing) {
        drawing.Stack();
        if (!content && length != 0) throw CDrvException(Error::BufferTooShort);
        drawing.SetContent({static_cast<const uint8_t*>(content), length});
    });
}

IPage* pdfGetPageObject(IPDF* pdf, int32_t pageNumber)
{
    return Value(pdf, "GetPageObject", [&](const CPDFPages& pages) -> IPage* { return &pages.Page(pageNumber); });
}

int32_t pdfGetPageOrientation(IPage* page)
{
    return page ? Template(page)->Rotation : 0;
}

int32_t pdfGetPageBBox(IPage* page, int32_t boxType, TFloatRect* box)
{
    if (!page || !box) return 0;
    const TFloatRect* const found = Template(page)->Box(boxType);
    *box = found ? *found : TFloatRect{};
    return found != nullptr;
}

int32_t rasCalcPagePixelSize(IPage* page, int32_t fitMode, float scale, int32_t frameWidth, int32_t frameHeight,
                             int32_t flags, int32_t* width, int32_t* height)
{
    if (!page || !width || !height) return 0;
    const TPixelSize size = CalcPagePixelSize(*Template(page), fitMode, scale, {frameWidth, frameHeight}, flags);
    *width = size.Width;
    *height = size.Height;
    return std::max(size.Width, size.Height);
}
