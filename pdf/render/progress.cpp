#include "pdf/render/progress.h"

#include <algorithm>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr uint64_t kMostVertices = 100'000;
constexpr uint64_t kMostImages = 500;
constexpr TPixelRect kNothing{INT32_MAX, INT32_MAX, -INT32_MAX, -INT32_MAX};

// 0 is none.
uint64_t LimitOf(double setting)
{
    const auto limit = Saturate<uint64_t>(setting);
    return limit == 0 ? UINT64_MAX : limit;
}

} // namespace

CRenderProgress::CRenderProgress(const TRasterParams& params, ras::CSurface& page, const ras::TStatus& status)
    : m_callback(params.OnUpdate),
      m_userData(params.UserData),
      m_mostPaths(LimitOf(params.UpdateThreshold)),
      m_mostWork(LimitOf(params.UpdateInterval * 1e6)),
      m_page(page),
      m_status(status),
      m_area(kNothing)
{}

void CRenderProgress::CountPath(size_t vertices)
{
    m_vertices += vertices;
    if (++m_paths <= m_mostPaths && m_vertices <= kMostVertices) return;
    m_paths = m_vertices = 0;
    ReportUpdate();
}

void CRenderProgress::CountImage(uint64_t work)
{
    ++m_images;
    CountWork(work);
}

void CRenderProgress::CountWork(uint64_t work)
{
    m_work += work;
    if (m_work <= m_mostWork && m_images <= kMostImages) return;
    m_work = m_images = 0;
    ReportUpdate();
}

void CRenderProgress::Include(const TPixelRect& area)
{
    m_area = {std::min(m_area.x1, area.x1), std::min(m_area.y1, area.y1), std::max(m_area.x2, area.x2),
              std::max(m_area.y2, area.y2)};
}

void CRenderProgress::ReportUpdate(bool isForced)
{
    if (!m_callback || ras::IsAborted(m_status)) return;
    if (const ras::TPixelBox& box = m_page.Painted(); !box.IsEmpty()) Include({box.X1, box.Y1, box.X2 - 1, box.Y2 - 1});
    m_page.ForgetPainted();
    if (m_area.x2 < m_area.x1 && !isForced) return;
    const TPixelRect area = std::exchange(m_area, kNothing);
    m_callback(m_userData, &area);
}

} // namespace Corvane
