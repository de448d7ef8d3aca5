#pragma once

#include <memory>
#include <utility>

namespace DOCDRV {

// A member that nearly all objects of a class leave empty, and that takes no more than a pointer then.
template <class Type>
class Rare
{
public:
    Rare& operator=(Type value)
    {
        m_value = value == Type() ? nullptr : std::make_unique<Type>(std::move(value));
        return *this;
    }

    const Type& operator*() const
    {
        static const Type empty;
        return m_value ? *m_value : empty;
    }
    const Type* operator->() const { return &**this; }
    // For changing it in its place.
    Type& Edit()
    {
        if (!m_value) m_value = std::make_unique<Type>();
        return *m_value;
    }

private:
    std::unique_ptr<Type> m_value;
};

} // namespace DOCDRV
