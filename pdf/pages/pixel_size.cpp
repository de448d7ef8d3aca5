#include "pdf/pages/pixel_size.h"

#include "core/base/saturate.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr int32_t kMediaBoxFlags = 0x003;
constexpr int32_t kViewAngleFlags = 0x700;

int32_t ViewAngle(int32_t flags)
{
    switch (flags & kViewAngleFlags) {
    case 0x100: return 90;
    case 0x200: return 180;
    case 0x400: return 270;
    default: return 0;
    }
}

} // namespace

const TFloatRect& ShownBox(const CPDFTemplate& page, int32_t flags)
{
    return flags & kMediaBoxFlags ? page.BBox : page.VisibleBox();
}

int32_t ShownAngle(const CPDFTemplate& page, int32_t flags)
{
    return page.Rotation - ViewAngle(flags);
}

TPixelSize CalcPagePixelSize(const CPDFTemplate& page, int32_t fitMode, float scale, TPixelSize frame, int32_t flags)
{
    const TFloatRect& box = ShownBox(page, flags);
    double width = std::abs(box.Right - box.Left);
    double height = std::abs(box.Top - box.Bottom);
    if (ShownAngle(page, flags) % 180 != 0) std::swap(width, height);
    width = std::max(width, kLeastPageExtent);
    height = std::max(height, kLeastPageExtent);

    const TPixelSize wide{frame.Width, SaturateRound<int32_t>(height * frame.Width / width)};
    const TPixelSize high{SaturateRound<int32_t>(width * frame.Height / height), frame.Height};
    switch (fitMode) {
    case PDF_FIT_WIDTH: return wide;
    case PDF_FIT_HEIGHT: return high;
    case PDF_FIT_FRAME: return wide.Height > frame.Height ? high : wide;
    default: return {SaturateRound<int32_t>(width * scale), SaturateRound<int32_t>(height * scale)};
    }
}

} // namespace Corvane
