#pragma once

#include "core/errors/error_log.h"
#include "orbitel/paint/painter.h"
#include "orbitel/pixels/bitmap.h"

#include <atomic>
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

    // From any thread. Ends each rendering that was asked for by now, also one that waits for another thread.
    void Abort()
    {
        ++m_aborts;
        Status = -1;
    }
    uint32_t Aborts() const { return m_aborts; }
    // Whether to render, when it was asked for after so many aborts.
    bool Begin(uint32_t aborts)
    {
        Status = 0;
        return m_aborts == aborts;
    }

private:
    std::atomic<uint32_t> m_aborts = 0;
};

// The name by which the error log knows rendering.
inline constexpr const char* kRasterizerSource = "orbitel/obt_rasterizer";

} // namespace Corvane
