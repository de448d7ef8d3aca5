#pragma once

#include "core/base/bytes.h"
#include "core/objects/filter_chain.h"

#include <cstdint>
#include <span>

namespace DOCDRV {

struct TFlateMemory;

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

    // Undoes all filters. Throws when there is one that the library doesn't undo itself, as those of images.
    void Decode();
    // Undoes the filters up to the first that the library can't undo, or whose data is damaged.
    void DecodeLeading();
    // Whether a filter that was undone gave only the beginning of its data.
    bool IsDamaged() const { return m_isDamaged; }

    // Gives the data the form in which it is written: without encodings for transport, and compressed unless it
    // is so already. Level 0 compresses nothing.
    void Pack(int level, TFlateMemory* memory = nullptr);

private:
    void UndoFirst();
    bool TryUndoFirst();
    void Own(Bytes&& data);

    Bytes m_own;
    std::span<const uint8_t> m_data;
    CFilterChain m_filters;
    uint64_t m_sizeInFile; // before any filter was undone
    bool m_isDamaged = false;
};

} // namespace DOCDRV
