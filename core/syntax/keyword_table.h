#pragma once

#include <array>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <string_view>

namespace DOCDRV {

template <class Value>
struct Keyword {
    std::string_view text;
    Value value;
};

// What the keys of a dictionary or the operators of a language stand for, built when the program is
// compiled. The keys of dictionaries are written with their slash:
//
//     enum class Param { Colors, Columns };
//     constexpr auto kParams = MakeKeywordTable<Param>({{"/Colors", Param::Colors}, {"/Columns", Param::Columns}});
template <class Value, size_t Count>
class KeywordTable
{
public:
    consteval explicit KeywordTable(const Keyword<Value> (&keywords)[Count]) : m_keywords(std::to_array(keywords))
    {
        for (size_t i = 0; i < Count; ++i) {
            size_t slot = Hash(m_keywords[i].text);
            for (; m_slots[slot] != 0; slot = Next(slot)) {
                if (m_keywords[m_slots[slot] - 1].text == m_keywords[i].text) throw "the same keyword twice";
            }
            m_slots[slot] = static_cast<uint16_t>(i + 1);
        }
    }

    constexpr std::optional<Value> Find(std::string_view text) const
    {
        for (size_t slot = Hash(text); m_slots[slot] != 0; slot = Next(slot)) {
            const auto& keyword = m_keywords[m_slots[slot] - 1];
            if (keyword.text == text) return keyword.value;
        }
        return std::nullopt;
    }

private:
    static constexpr size_t kSlots = std::bit_ceil(Count * 2);

    static constexpr size_t Next(size_t slot) { return (slot + 1) % kSlots; }
    static constexpr size_t Hash(std::string_view text)
    {
        uint32_t hash = 0;
        for (const char letter : text) hash = (hash ^ static_cast<uint8_t>(letter)) * 0x01000193;
        return (hash >> 8) % kSlots;
    }

    std::array<Keyword<Value>, Count> m_keywords;
    std::array<uint16_t, kSlots> m_slots{}; // the keyword's place plus 1, 0 where free
};

template <class Value, size_t Count>
consteval auto MakeKeywordTable(const Keyword<Value> (&keywords)[Count])
{
    return KeywordTable<Value, Count>(keywords);
}

} // namespace DOCDRV
