#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

namespace DOCDRV {

// What has been learnt about the decisions in one context: the index of a state in the upper bits, and the more
// probable decision in the lowest. It begins as 0.
enum class TMQContext : uint8_t {};
using TMQContexts = std::vector<TMQContext>;

// The arithmetic decoder of T.88, annex E. It's small: a loop that works on a copy can keep it in registers.
class CMQDecoder
{
public:
    struct TState {
        uint16_t Qe;
        uint8_t AfterProbable;
        uint8_t AfterImprobable;
        uint8_t Switches;
    };
    static const std::array<TState, 47> kStates;

    // Zeros follow the data. If it's known to be cut, they mean nothing.
    CMQDecoder(std::span<const uint8_t> data, bool isCut) : m_data(data), m_isCut(isCut), m_c(ByteAt(0) << 16)
    {
        ReadByte();
        m_c <<= 7;
        m_bitsLeft -= 7;
    }

    [[gnu::always_inline]] uint32_t Decode(TMQContext& context)
    {
        const TState& state = StateOf(context);
        const uint32_t probable = static_cast<uint32_t>(context) & 1;
        const uint32_t qe = state.Qe;
        m_a -= qe;
        bool isProbable;
        if (m_c >> 16 >= qe) {
            m_c -= qe << 16;
            if (m_a >= kHalf) return probable;
            isProbable = m_a >= qe;
        } else {
            isProbable = m_a < qe;
            m_a = qe;
        }
        context = static_cast<TMQContext>(isProbable ? state.AfterProbable << 1 | probable
                                                     : state.AfterImprobable << 1 | (probable ^ state.Switches));
        Renormalize();
        return isProbable ? probable : probable ^ 1;
    }

    // Takes so many decisions in one step if they are all 0 and change no state, as is usual on blank paper.
    bool SkipZeros(TMQContext context, uint32_t count)
    {
        const uint32_t sum = count * StateOf(context).Qe;
        if (static_cast<uint32_t>(context) & 1 || m_a < kHalf + sum || m_c >> 16 < sum) return false;
        m_a -= sum;
        m_c -= sum << 16;
        return true;
    }

    // Data that was cut has come to its end.
    bool HasRunDry() const { return m_isCut && m_position >= m_data.size(); }
    // Nothing that an encoder has written can be left.
    bool IsExhausted() const { return HasRunDry() || m_position > m_data.size() + kLongestOmission; }

private:
    static constexpr uint32_t kHalf = 0x8000;
    static constexpr size_t kLongestOmission = 64;

    static const TState& StateOf(TMQContext context) { return kStates[static_cast<size_t>(context) >> 1]; }
    uint32_t ByteAt(size_t position) const { return position < m_data.size() ? m_data[position] : 0; }

    [[gnu::always_inline]] void ReadByte()
    {
        const uint32_t next = ByteAt(m_position + 1);
        const bool isStuffed = ByteAt(m_position) == 0xFF;
        m_bitsLeft = 8;
        if (isStuffed && next > 0x8F) { // a marker ends the data, and ones follow it
            m_c += 0xFF00;
            return;
        }
        ++m_position;
        m_c += next << (isStuffed ? 9 : 8);
        m_bitsLeft -= isStuffed;
    }

    [[gnu::always_inline]] void Renormalize()
    {
        do {
            if (m_bitsLeft == 0) ReadByte();
            m_a <<= 1;
            m_c <<= 1;
            --m_bitsLeft;
        } while (m_a < kHalf);
    }

    std::span<const uint8_t> m_data;
    size_t m_position = 0;
    bool m_isCut;
    uint32_t m_a = kHalf; // the size of the interval
    uint32_t m_c;         // the place of the code in it
    int m_bitsLeft = 0;
};

} // namespace DOCDRV
