#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <unordered_set>
#include <vector>

namespace DRV_FONT {

// The characters that a font was asked for and doesn't have, each once, in the order in which they came.
class CMissingGlyphs
{
public:
    void Add(uint32_t character)
    {
        if (m_characters.size() < kMostCharacters && m_known.insert(character).second)
            m_characters.push_back(character);
    }

    // How many came since the last call, which is when the host is told of them.
    size_t TakeNewMissingGlyphs()
    {
        const size_t count = m_characters.size() - m_reported;
        m_reported = m_characters.size();
        return count;
    }
    // Those that the host was told of, valid until more come.
    std::span<const uint32_t> Reported() const { return std::span(m_characters).first(m_reported); }

private:
    static constexpr size_t kMostCharacters = 65472;

    std::vector<uint32_t> m_characters;
    std::unordered_set<uint32_t> m_known;
    size_t m_reported = 0;
};

} // namespace DRV_FONT
