#pragma once

#include "core/errors/error.h"

#include <cstdint>

namespace DOCDRV {

// What a piece of outside data may cost at most. Operations that nest in each other share one budget, so a small file
// can't keep the processor busy for ever.
//
//     while (...) { budget.Spend(); ... }    // throws when the work is used up
class WorkBudget
{
public:
    explicit WorkBudget(uint64_t steps) : m_steps(steps) {}

    // For callers that can go on without the part that costs too much.
    [[nodiscard]] bool TrySpend(uint64_t steps = 1)
    {
        if (steps > m_steps) {
            m_steps = 0;
            return false;
        }
        m_steps -= steps;
        return true;
    }
    void Spend(uint64_t steps = 1)
    {
        if (!TrySpend(steps)) throw CDrvException(Error::RecursionTooDeep);
    }

    uint64_t Left() const { return m_steps; }

private:
    uint64_t m_steps;
};

} // namespace DOCDRV
