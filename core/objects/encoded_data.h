#pragma once

#include "core/base/bytes.h"
#include "core/errors/work_budget.h"
#include "core/objects/filter_chain.h"

#include <cstdint>
#include <span>

namespace DOCDRV {

struct TFlateMemory;

// What the filters of data of that size may make of it, all together.
WorkBudget DecodedBytesFor(uint64_t encodedSize);

// Data together with the filters that it is encoded with. It looks at the data of someone else until a filter
// makes new data of it, so nothing done here changes the source.
class CEncodedData
{
public:
    CEncodedData(std::span<const uint8_t> borrowed, CFilterChain filters);
    CEncodedData(Bytes&& data, CFilterChain filters);
    CEncodedData(CEncodedData&&) = default;
    CEncodedData& operator=(CEncodedData&&) = default;

    std::span<const uint8_t> Data() const { return m_data; }
    const CFilterChain& Filters() const { return m_filters; }
    bool IsBorrowed() const { return m_data.data() != m_own.data(); }
    Bytes TakeData();

    // Undoes all filters. Throws when there is one that isn't known here, as those of images, or when the data would be
    // out of all proportion to what it was before the first.
    void Decode() { Decode(m_bytesLeft); }
    // The same with a sum that several streams draw on.
    void Decode(WorkBudget& bytesLeft);
    // Undoes the filters up to the first that the library can't undo, or whose data is damaged.
    void DecodeLeading();
    // Undoes only the first, of an image with so many bytes of pixels. What it doesn't need is left out.
    void UndoFirstOfImage(uint64_t pixelBytes);
    // For who undoes the first filter himself.
    void ReplaceFirst(Bytes&& decoded);
    void PassFirst() { m_filters.erase(m_filters.begin()); }
    // Whether a filter that was undone gave only the beginning of its data.
    bool IsDamaged() const { return m_isDamaged; }

    // Gives the data the form in which it is written: without encodings for transport, and compressed unless it
    // is so already. Level 0 compresses nothing.
    void Pack(int level, TFlateMemory* memory = nullptr);

private:
    // Where a size is expected, the beginning of longer data will do.
    void UndoFirst(WorkBudget& bytesLeft, size_t expectedSize = 0);
    bool TryUndoFirst();
    void Own(Bytes&& data);

    Bytes m_own;
    std::span<const uint8_t> m_data;
    CFilterChain m_filters;
    WorkBudget m_bytesLeft; // that all filters together may make
    bool m_isDamaged = false;
};

} // namespace DOCDRV
