#pragma once

#include "core/errors/work_budget.h"
#include "core/errors/work_limits.h"
#include "core/objects/base_object.h"
#include "core/syntax/scanner.h"

#include <cstddef>
#include <vector>

namespace DOCDRV {

// Reads PDF values, and makes the best of damaged ones: what is no value counts as null, an array or dictionary ends
// with its object at the latest, and of a key that stands twice the last counts.
class CValueParser
{
public:
    static constexpr int kMaxDepth = 100; // values are visited, written and destroyed by recursion
    static constexpr size_t kMaxNameLength = 4096;
    static constexpr size_t kFewValues = 64; // in one object; more of them count, as a few bytes can make millions

    explicit CValueParser(uint64_t memory = Limits::kImportedBytes.Free) : m_memory(memory) {}

    // The value at the cursor. Throws when it's beyond one of the limits, and then it costs no memory.
    TKeptValue Parse(Scanner& in);

private:
    TKeptValue Value(Scanner& in, int depth);
    TKeptArray Array(Scanner& in, int depth);
    TKeptDictionary Dictionary(Scanner& in, int depth);

    // Of all that are open, so that each array and dictionary is allocated once, in its size.
    std::vector<TKeptValue> m_items;
    std::vector<TKeptEntry> m_entries;
    size_t m_count = 0;
    WorkBudget m_memory; // for all values together
};

} // namespace DOCDRV
