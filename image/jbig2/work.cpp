#include "image/jbig2/work.h"

#include <algorithm>
#include <limits>

namespace DOCDRV {

namespace {

// The dictionaries of the globals may serve a whole book. A page has small ones, and a few layers at most.
constexpr uint64_t kBytesOfGlobals = 32 << 20;
constexpr uint64_t kBytesOfAnyPage = 4 << 20;
constexpr uint64_t kLayersOfPage = 8;
// Time is counted in bytes that are drawn.
constexpr uint64_t kDrawingsOfMemory = 32;
constexpr uint64_t kBytesOfStep = 64;

uint64_t MemoryFor(uint64_t pageBytes)
{
    if (pageBytes == 0) return kBytesOfGlobals;
    return std::min<uint64_t>(kBytesOfAnyPage + kLayersOfPage * pageBytes, 1 << 30);
}

} // namespace

void FailJBIG2()
{
    throw CDrvException(Error::ErrorReadingImage);
}

CJB2Work::CJB2Work(const TDecodeContext& context, uint64_t pageBytes)
    : m_context(context), m_memory(MemoryFor(pageBytes)), m_steps(kDrawingsOfMemory * MemoryFor(pageBytes))
{}

CJB2Bitmap CJB2Work::NewBitmap(int64_t width, int64_t height)
{
    constexpr int64_t kLongestSide = std::numeric_limits<int32_t>::max();
    if (width < 0 || width > kLongestSide || height < 0 || height > kLongestSide) FailJBIG2();
    // Rows without pixels take their time as well.
    SpendMemory(sizeof(CJB2Bitmap) + static_cast<uint64_t>((width / 8 + 1) * std::max<int64_t>(height, 1)));
    return {static_cast<int32_t>(width), static_cast<int32_t>(height)};
}

CJB2Bitmap CJB2Work::ExtractBitmap(const CJB2Bitmap& source, int64_t x, int64_t y, int64_t width, int64_t height)
{
    CJB2Bitmap part = NewBitmap(width, height);
    if (x >= 0 && y >= 0) part.Combine(source, -x, -y, TJB2Operator::Replace);
    return part;
}

void CJB2Work::CombineBitmap(CJB2Bitmap& target, const CJB2Bitmap& source, int64_t x, int64_t y, TJB2Operator how)
{
    const uint64_t rowBytes = std::min(source.Stride(), target.Stride()) + sizeof(uint64_t);
    SpendStep(rowBytes * static_cast<uint64_t>(std::min(source.Height(), target.Height())));
    target.Combine(source, x, y, how);
}

void CJB2Work::SpendMemory(uint64_t bytes)
{
    if (!m_memory.TrySpend(bytes)) FailJBIG2();
}

void CJB2Work::SpendStep(uint64_t bytes)
{
    CheckStop();
    if (!m_steps.TrySpend(kBytesOfStep + bytes)) FailJBIG2();
}

void CJB2Work::Log(std::string_view text, uint32_t line) const
{
    if (m_context.Log) m_context.Log->Add({"image/drv_jbig2", line}, text);
}

} // namespace DOCDRV
