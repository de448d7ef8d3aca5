/*
 * Makes the decoding of one stream pay for memory and steps from two budgets, and ends it with an
 * exception when one runs out. The sums grow with the page and the data up to a fixed limit.
 * Bitmaps are made, cut out and combined through CJB2Work, which charges before it does the work.
 */
#include "image/jbig2/work.h"

#include "core/errors/work_limits.h"

#include <algorithm>
#include <limits>

namespace DOCDRV {

namespace {

uint64_t MemoryFor(uint64_t pageBytes, uint64_t dataSize)
{
    return std::min(Limits::kJBIG2DataBytes.For(dataSize) + Limits::kJBIG2Layers * pageBytes, Limits::kJBIG2MostBytes);
}

} // namespace

void FailJBIG2()
{
    throw CDrvException(Error::ErrorReadingImage);
}

CJB2Work::CJB2Work(const TDecodeContext& context, uint64_t pageBytes, uint64_t dataSize)
    : m_context(context),
      m_memory(MemoryFor(pageBytes, dataSize)),
      m_steps(Limits::kJBIG2DrawnBytesPerByte * MemoryFor(pageBytes, dataSize))
{}

CJB2Bitmap CJB2Work::NewBitmap(int64_t width, int64_t height)
{
    constexpr int64_t kLongestSide = std::numeric_limits<int32_t>::max();
    // Checked before the multiplication below, which then stays near 2^59 at most and can't
    // overflow.
    if (width < 0 || width > kLongestSide || height < 0 || height > kLongestSide) FailJBIG2();
    // Rows without pixels take their time as well.
    SpendMemory(sizeof(CJB2Bitmap) + static_cast<uint64_t>((width / 8 + 1) * std::max<int64_t>(height, 1)));
    return {static_cast<int32_t>(width), static_cast<int32_t>(height)};
}

CJB2Bitmap CJB2Work::ExtractBitmap(const CJB2Bitmap& source, int64_t x, int64_t y, int64_t width, int64_t height)
{
    CJB2Bitmap part = NewBitmap(width, height);
    // Moves the point x, y of the source to the corner of the part.
    if (x >= 0 && y >= 0) part.Combine(source, -x, -y, TJB2Operator::Replace);
    return part;
}

void CJB2Work::CombineBitmap(CJB2Bitmap& target, const CJB2Bitmap& source, int64_t x, int64_t y, TJB2Operator how)
{
    const uint64_t rowBytes = std::min(source.Stride(), target.Stride()) + sizeof(uint64_t);
    // The overlap is no larger than the smaller of the two in either direction; the extra bytes
    // give even the narrowest row a price.
    SpendStep(rowBytes * static_cast<uint64_t>(std::min(source.Height(), target.Height())));
    target.Combine(source, x, y, how);
}

void CJB2Work::SpendMemory(uint64_t bytes)
{
    if (!m_memory.TrySpend(bytes)) FailJBIG2();
    m_spentMemory += bytes;
}

void CJB2Work::SpendStep(uint64_t bytes)
{
    // Long loops pay here, so an abort is noticed between their steps.
    CheckStop();
    if (!m_steps.TrySpend(Limits::kJBIG2PriceOfStep + bytes)) FailJBIG2();
}

void CJB2Work::Log(std::string_view text, uint32_t line) const
{
    if (m_context.Log) m_context.Log->Add({"image/drv_jbig2", line}, text);
}

} // namespace DOCDRV
