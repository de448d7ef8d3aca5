#pragma once

#include "core/errors/error.h"

#include <cstdint>

namespace DOCDRV {

// What a piece of outside data may cost at most. Operations that nest in each other share one budget,
// so a small file can neither end the stack nor keep the processor busy for ever.
//
//     void ReadArray(Scanner& in, WorkBudget& budget)
//     {
//         const auto level = budget.Descend();   // throws when nested too deeply; ends with the scope
//         while (...) { budget.Spend(); ... }    // throws when the work is used up
//     }
class WorkBudget
{
public:
    static constexpr uint64_t kSteps = 1'000'000'000;
    static constexpr int kDepth = 200;

    explicit WorkBudget(uint64_t steps = kSteps, int depth = kDepth) : m_steps(steps), m_depth(depth) {}

    // One level of nesting, left again when this object ends.
    class [[nodiscard]] Level
    {
    public:
        explicit Level(WorkBudget& budget) : m_budget(budget)
        {
            if (m_budget.m_depth <= 0) throw CDrvException(Error::RecursionTooDeep);
            --m_budget.m_depth;
        }
        ~Level() { ++m_budget.m_depth; }
        Level(const Level&) = delete;
        Level& operator=(const Level&) = delete;

    private:
        WorkBudget& m_budget;
    };
    Level Descend() { return Level(*this); }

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

private:
    uint64_t m_steps;
    int m_depth;
};

} // namespace DOCDRV
