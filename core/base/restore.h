#pragma once

#include <utility>

namespace DOCDRV {

// Gives a variable back the value that it had, at the end of the block.
template <class Type>
class Restore
{
public:
    explicit Restore(Type& variable) : m_variable(variable), m_value(variable) {}
    // With another value until then.
    Restore(Type& variable, Type value) : m_variable(variable), m_value(std::exchange(variable, std::move(value))) {}
    ~Restore() { m_variable = std::move(m_value); }
    Restore(const Restore&) = delete;
    Restore& operator=(const Restore&) = delete;

private:
    Type& m_variable;
    Type m_value;
};

} // namespace DOCDRV
