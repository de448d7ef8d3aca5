#pragma once

#include "core/errors/error_log.h"
#include "core/errors/work_budget.h"
#include "image/decode_context.h"
#include "image/jbig2/bitmap.h"

#include <cstdint>
#include <source_location>
#include <string_view>

namespace DOCDRV {

// Ends the segment that is being decoded, and with it the stream.
[[noreturn]] void FailJBIG2();

// Thrown when the owner of the work wants no more of it.
struct TJB2Stopped {};

// Watches over the decoding of one stream. A few bytes of JBIG2 can ask for any number of pixels, symbols and
// instances, so each bitmap and each round of a loop is paid for here, from a sum that grows with the page and the
// data.
class CJB2Work
{
public:
    // The globals have no page.
    CJB2Work(const TDecodeContext& context, uint64_t pageBytes, uint64_t dataSize);

    // A white bitmap. Paying for its memory pays for decoding its pixels too.
    CJB2Bitmap NewBitmap(int64_t width, int64_t height);
    CJB2Bitmap ExtractBitmap(const CJB2Bitmap& source, int64_t x, int64_t y, int64_t width, int64_t height);
    void CombineBitmap(CJB2Bitmap& target, const CJB2Bitmap& source, int64_t x, int64_t y, TJB2Operator how);

    // Memory isn't paid back.
    void SpendMemory(uint64_t bytes);
    uint64_t SpentMemory() const { return m_spentMemory; }
    // For reading a few values, and for going over so many bytes.
    void SpendStep(uint64_t bytes = 0);

    void CheckStop() const
    {
        if (m_context.IsAborted()) throw TJB2Stopped();
    }
    void Log(std::string_view text, uint32_t line = std::source_location::current().line()) const;

private:
    TDecodeContext m_context;
    WorkBudget m_memory;
    WorkBudget m_steps;
    uint64_t m_spentMemory = 0;
};

} // namespace DOCDRV
