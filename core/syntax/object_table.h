#pragma once

#include "core/syntax/object_ref.h"

#include <array>
#include <cassert>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

namespace DOCDRV {

// Values by the numbers of objects. Files number theirs with few gaps, so neighbours share a block of memory, but a
// damaged one may claim any number. A value stays in its place while others come.
template <class Value>
class ObjectTable
{
public:
    // Null where there is none.
    const Value* Find(int32_t number) const
    {
        const size_t block = static_cast<size_t>(number) / kBlockSize;
        if (block >= m_blocks.size() || !m_blocks[block]) return nullptr;
        const auto& value = (*m_blocks[block])[static_cast<size_t>(number) % kBlockSize];
        return value ? &*value : nullptr;
    }
    Value* Find(int32_t number) { return const_cast<Value*>(std::as_const(*this).Find(number)); }

    // A new one where there is none.
    Value& operator[](int32_t number)
    {
        assert(number >= 0 && number <= kMaxObjectNumber);
        const size_t block = static_cast<size_t>(number) / kBlockSize;
        if (block >= m_blocks.size()) m_blocks.resize(block + 1);
        if (!m_blocks[block]) m_blocks[block] = std::make_unique<TBlock>();
        auto& value = (*m_blocks[block])[static_cast<size_t>(number) % kBlockSize];
        if (value) return *value;
        ++m_size;
        return value.emplace();
    }

    size_t Size() const { return m_size; }

    // Calls the function with each number and its value, in their order.
    void ForEach(const auto& visit) const
    {
        for (size_t block = 0; block < m_blocks.size(); ++block) {
            for (size_t i = 0; m_blocks[block] && i < kBlockSize; ++i) {
                if (const auto& value = (*m_blocks[block])[i])
                    visit(static_cast<int32_t>(block * kBlockSize + i), *value);
            }
        }
    }

private:
    static constexpr size_t kBlockSize = 16;
    using TBlock = std::array<std::optional<Value>, kBlockSize>;

    std::vector<std::unique_ptr<TBlock>> m_blocks;
    size_t m_size = 0;
};

} // namespace DOCDRV
