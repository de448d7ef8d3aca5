#pragma once

#include <algorithm>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <string_view>

namespace DOCDRV {

// Text that a function only looks at, 8-bit or UTF-16, so that it needn't exist once for each. An 8-bit character
// counts as the unit of the same value.
class TextView
{
public:
    template <std::convertible_to<std::string_view> Text>
    TextView(const Text& text) : TextView(std::string_view(text), nullptr)
    {}
    template <std::convertible_to<std::u16string_view> Text>
    TextView(const Text& text) : TextView(std::u16string_view(text), nullptr)
    {}

    size_t size() const { return m_size; }
    bool empty() const { return m_size == 0; }
    char16_t operator[](size_t i) const { return m_units ? m_units[i] : static_cast<uint8_t>(m_bytes[i]); }

    bool IsUTF16() const { return m_units != nullptr; }
    // Calls the function with the text as it is, a std::string_view or a std::u16string_view.
    template <class Function>
    auto Visit(const Function& function) const
    {
        return m_units ? function(std::u16string_view(m_units, m_size)) : function(std::string_view(m_bytes, m_size));
    }
    // The part from a character on, as far as there is one.
    TextView substr(size_t begin, size_t length = std::string_view::npos) const
    {
        return Visit([&](auto text) { return TextView(text.substr(std::min(begin, text.size()), length)); });
    }

private:
    TextView(std::string_view text, std::nullptr_t) : m_bytes(text.data()), m_size(text.size()) {}
    TextView(std::u16string_view text, std::nullptr_t) : m_units(text.data()), m_size(text.size()) {}

    const char* m_bytes = nullptr;
    const char16_t* m_units = nullptr;
    size_t m_size;
};

} // namespace DOCDRV
