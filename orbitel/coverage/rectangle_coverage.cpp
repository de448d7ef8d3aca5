/*
 * Works out cover directly, as the width times the height of a pixel's overlap with the rectangle,
 * and hands the sink one span per row.
 */
#include "orbitel/coverage/rectangle_coverage.h"

#include <algorithm>

namespace ras {

namespace {

// From one edge to the other, in 1/256 pixel.
struct TExtent {
    TExtent(double from, double to) : From(Nearest(from * 256)), To(Nearest(to * 256)) {}

    // An extent from 0.5 to 2.25 is 128 to 576, which gives 128, 256 and 64 for pixels 0 to 2.
    int32_t Within(int32_t pixel) const { return std::min(To, (pixel + 1) * 256) - std::max(From, pixel * 256); }

    int32_t From, To;
};

} // namespace

void SweepRectangle(const TBox& box, bool isClockwise, const TPixelBox& wanted, std::vector<uint8_t>& buffer,
                    ICoverageSink& sink)
{
    const TPixelBox area = Intersection(box.Pixels(), wanted);
    if (area.IsEmpty()) return;
    const TExtent columns(box.X1, box.X2), rows(box.Y1, box.Y2);
    int32_t height = -1; // that the buffer is filled for
    for (int32_t y = area.Y1; y < area.Y2; ++y) {
        // Rows of equal height share one filling, so even a tall rectangle needs at most three:
        // top, inside and bottom.
        if (height != rows.Within(y)) {
            height = rows.Within(y);
            const auto cover = [&](int32_t width) {
                // A full pixel gives 65536 >> 8 = 256, which would wrap to 0 without the limit.
                return static_cast<uint8_t>(std::min((width * height + (isClockwise ? 255 : 0)) >> 8, 255));
            };
            buffer.assign(static_cast<size_t>(area.Width()), cover(256));
            buffer.front() = cover(columns.Within(area.X1));
            buffer.back() = cover(columns.Within(area.X2 - 1));
        }
        sink.AddSpan(area.X1, y, buffer);
    }
}

} // namespace ras
