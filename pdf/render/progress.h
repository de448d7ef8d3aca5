#pragma once

#include "orbitel/coverage/status.h"
#include "orbitel/paint/surface.h"

#include <corvane.h>
#include <cstddef>
#include <cstdint>

namespace Corvane {

// Tells the host from time to time what was painted on the page.
class CRenderProgress
{
public:
    CRenderProgress(const TRasterParams& params, ras::CSurface& page, const ras::TStatus& status);

    void CountPath(size_t vertices);
    void CountImage(uint64_t work);
    void CountWork(uint64_t work);

    // Unless it's forced, only when something was painted.
    void ReportUpdate(bool isForced = false);
    // The next report tells at least this area, as it is.
    void Include(const TPixelRect& area);

private:
    const TUpdateProc m_callback;
    void* const m_userData;
    const uint64_t m_mostPaths, m_mostWork;
    ras::CSurface& m_page;
    const ras::TStatus& m_status;

    TPixelRect m_area;
    uint64_t m_paths = 0, m_vertices = 0, m_images = 0, m_work = 0;
};

} // namespace Corvane
