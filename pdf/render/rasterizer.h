#pragma once

#include "core/errors/error_log.h"
#include "orbitel/paint/painter.h"
#include "orbitel/pixels/bitmap.h"

#include <cstdint>
#include <utility>

// What the host program holds of a rasterizer.
struct IRasterizer {};

namespace Corvane {

// A bitmap that pages are rendered into, with what is kept from one page to the next.
class CRasterizer : public IRasterizer
{
public:
    ras::CBitmap Bitmap;
    ras::TStatus Status = 0;
    ras::CPainter Painter{Status};
    int32_t Resolution = 72; // of the last page, in dots per inch
    DOCDRV::CErrorLog& ErrorLog;

    CRasterizer(ras::CBitmap bitmap, DOCDRV::CErrorLog& log) : Bitmap(std::move(bitmap)), ErrorLog(log) {}

    // From any thread.
    void Abort() { Status.store(-1, std::memory_order_relaxed); }
};

// The name by which the error log knows rendering.
inline constexpr const char* kRasterizerSource = "orbitel/obt_rasterizer";

} // namespace Corvane
