#pragma once

#include "core/errors/error.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

namespace Corvane::Calculator {

// Truth values are the numbers 1 and 0, but "not" has to know them. There are no initialisers, since a stack is made
// for every pixel of a shading.
struct TValue {
    float Number;
    bool IsTruth;
};

// What the operators of a program work on. The first thing that goes wrong stays as its fault.
class CStack
{
public:
    static constexpr size_t kSize = 100;

    // Whether copying a negative number of values is a fault as well.
    bool IsStrict = false;

    void Push(TValue value)
    {
        if (m_count == kSize) return Fail(DOCDRV::Error::StackOverflow);
        m_values[m_count++] = value;
    }
    void Push(float number) { Push(TValue{number}); }
    TValue Pop()
    {
        if (m_count != 0) return m_values[--m_count];
        Fail(DOCDRV::Error::StackUnderflow);
        return {};
    }

    // All values from the bottom up.
    std::span<const TValue> Values() const { return std::span(m_values).first(m_count); }
    // The topmost values, or none when there are fewer.
    std::span<TValue> Top(size_t count)
    {
        if (count <= m_count) return std::span(m_values).subspan(m_count - count, count);
        Fail(DOCDRV::Error::StackUnderflow);
        return {};
    }

    // The code of what went wrong, or 0.
    int32_t Fault() const { return m_fault; }
    void Fail(int32_t code)
    {
        if (m_fault == 0) m_fault = code;
    }

    void FailIfStrict()
    {
        if (IsStrict) Fail(DOCDRV::Error::InvalidCalculatorFunction);
    }

private:
    std::array<TValue, kSize> m_values;
    size_t m_count = 0;
    int32_t m_fault = 0;
};

} // namespace Corvane::Calculator
