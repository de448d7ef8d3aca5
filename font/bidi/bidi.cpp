#include "font/bidi/bidi.h"

#include "core/text/utf.h"
#include "font/bidi/bidi_classes.h"

#include <algorithm>
#include <numeric>
#include <utility>
#include <vector>

namespace DRV_FONT {
namespace {

using enum BidiClass;
using DOCDRV::IsHighSurrogate;
using DOCDRV::IsLowSurrogate;

constexpr int kMaxEmbeddingLevel = 61;

// Values of a step beside the classes: no class, and the direction of the running level.
constexpr BidiClass kNone{0xFF};
constexpr BidiClass kLevelDirection{0xFE};

// What a character does in a state: it settles the class of the deferred run, the positions before it that
// wait for a later character; it changes its own class; it joins the run.
struct TStep {
    BidiClass run = kNone;
    BidiClass own = kNone;
    bool joins = false;
    uint8_t next = 0;
};

constexpr TStep To(uint8_t next)
{
    return {.next = next};
}
constexpr TStep Own(BidiClass own, uint8_t next)
{
    return {.own = own, .next = next};
}
constexpr TStep Run(BidiClass run, uint8_t next)
{
    return {.run = run, .next = next};
}
constexpr TStep Both(BidiClass run, BidiClass own, uint8_t next)
{
    return {.run = run, .own = own, .next = next};
}
constexpr TStep Join(uint8_t next)
{
    return {.joins = true, .next = next};
}
constexpr TStep Start(BidiClass run, uint8_t next)
{
    return {.run = run, .joins = true, .next = next};
}

// clang-format off

// Rules W1 to W7. The columns are ON, L, R, AN, EN, AL, NSM, CS, ES and ET.
constexpr TStep kWeakSteps[20][10] = {
    // after AL
    {To(3), To(2), To(1), To(8), Own(AN, 8), Own(R, 0), Own(R, 0), Own(ON, 3), Own(ON, 3), Own(ON, 3)},
    // after R, or at the start of an odd level
    {To(4), To(2), To(1), To(9), Own(EN, 10), Own(R, 0), Own(R, 1), Own(ON, 4), Own(ON, 4), Join(6)},
    // after L, or at the start of an even level
    {To(5), To(2), To(1), To(11), Own(L, 12), Own(R, 0), Own(L, 2), Own(ON, 5), Own(ON, 5), Join(7)},
    // a neutral after AL, R, L
    {To(3), To(2), To(1), To(8), Own(AN, 8), Own(R, 0), Own(ON, 3), Own(ON, 3), Own(ON, 3), Own(ON, 3)},
    {To(4), To(2), To(1), To(9), Own(EN, 10), Own(R, 0), Own(ON, 4), Own(ON, 4), Own(ON, 4), Join(6)},
    {To(5), To(2), To(1), To(11), Own(L, 12), Own(R, 0), Own(ON, 5), Own(ON, 5), Own(ON, 5), Join(7)},
    // ET after R, L
    {Run(ON, 4), Run(ON, 2), Run(ON, 1), Run(ON, 9), Both(EN, EN, 10),
     Both(ON, R, 0), Join(6), Both(ON, ON, 4), Both(ON, ON, 4), Join(6)},
    {Run(ON, 5), Run(ON, 2), Run(ON, 1), Run(ON, 11), Both(L, L, 12),
     Both(ON, R, 0), Join(7), Both(ON, ON, 5), Both(ON, ON, 5), Join(7)},
    // a number after AL; AN, EN after R; AN, EN after L
    {To(3), To(2), To(1), To(8), Own(AN, 8), Own(R, 0), Own(AN, 8), Join(13), Own(ON, 3), Own(ON, 3)},
    {To(4), To(2), To(1), To(9), Own(EN, 10), Own(R, 0), Own(AN, 9), Join(14), Own(ON, 4), Join(6)},
    {To(4), To(2), To(1), To(9), Own(EN, 10), Own(R, 0), Own(EN, 10), Join(15), Join(15), Own(EN, 18)},
    {To(5), To(2), To(1), To(11), Own(L, 12), Own(R, 0), Own(AN, 11), Join(16), Own(ON, 5), Join(7)},
    {To(5), To(2), To(1), To(11), Own(L, 12), Own(R, 0), Own(L, 12), Join(17), Join(17), Own(L, 19)},
    // a separator after each of these numbers
    {Run(ON, 3), Run(ON, 2), Run(ON, 1), Run(AN, 8), Both(AN, AN, 8),
     Both(ON, R, 0), Both(ON, ON, 3), Both(ON, ON, 3), Both(ON, ON, 3), Both(ON, ON, 3)},
    {Run(ON, 4), Run(ON, 2), Run(ON, 1), Run(AN, 9), Both(ON, EN, 10),
     Both(ON, R, 0), Both(ON, ON, 4), Both(ON, ON, 4), Both(ON, ON, 4), Start(ON, 6)},
    {Run(ON, 4), Run(ON, 2), Run(ON, 1), Run(ON, 9), Both(EN, EN, 10),
     Both(ON, R, 0), Both(ON, ON, 4), Both(ON, ON, 4), Both(ON, ON, 4), Start(ON, 6)},
    {Run(ON, 5), Run(ON, 2), Run(ON, 1), Run(AN, 11), Both(ON, L, 12),
     Both(ON, R, 0), Both(ON, ON, 5), Both(ON, ON, 5), Both(ON, ON, 5), Start(ON, 7)},
    {Run(ON, 5), Run(ON, 2), Run(ON, 1), Run(ON, 11), Both(L, L, 12),
     Both(ON, R, 0), Both(ON, ON, 5), Both(ON, ON, 5), Both(ON, ON, 5), Start(ON, 7)},
    // ET after EN after R, L
    {To(4), To(2), To(1), To(9), Own(EN, 10), Own(R, 0), Own(EN, 18), Own(ON, 4), Own(ON, 4), Own(EN, 18)},
    {To(5), To(2), To(1), To(11), Own(L, 12), Own(R, 0), Own(L, 19), Own(ON, 5), Own(ON, 5), Own(L, 19)},
};

// Rules N1 and N2. The columns are ON, L, R, AN and EN.
constexpr TStep kNeutralSteps[6][5] = {
    // after R, L, or at the start of an odd, an even level
    {Join(2), To(1), To(0), To(0), To(0)},
    {Join(3), To(1), To(0), To(4), Own(L, 1)},
    // neutrals after R, L
    {Join(2), Run(kLevelDirection, 1), Run(R, 0), Run(R, 0), Run(R, 0)},
    {Join(3), Run(L, 1), Run(kLevelDirection, 0), Run(kLevelDirection, 4), Both(L, L, 1)},
    // AN after L; neutrals after that
    {Join(5), To(1), To(0), To(4), Own(L, 1)},
    {Join(5), Run(kLevelDirection, 1), Run(R, 0), Run(R, 4), Run(kLevelDirection, 1)},
};

// Rules I1 and I2: what L, R, AN and EN add to an even and an odd level.
constexpr uint8_t kImplicitLevels[2][4] = {{0, 1, 2, 2}, {1, 0, 1, 1}};

// clang-format on

bool IsOdd(int level)
{
    return level % 2 != 0;
}
BidiClass DirectionOf(int level)
{
    return IsOdd(level) ? R : L;
}
size_t Column(BidiClass bidiClass)
{
    return static_cast<size_t>(bidiClass);
}

bool IsParagraphEnd(char16_t unit)
{
    return unit == '\r' || unit == '\n';
}

// Finds the levels of one paragraph. Explicit codes stay in it as class BN.
class CBidiParagraph
{
public:
    CBidiParagraph(std::u16string_view text, std::span<BidiClass> classes, std::span<uint8_t> levels, uint8_t level)
        : m_text(text), m_classes(classes), m_levels(levels), m_level(level)
    {}

    void Resolve()
    {
        std::ranges::transform(m_text, m_classes.begin(), BidiResolvingClass);
        ResolveExplicit();
        ResolveWeak();
        ResolveNeutrals();
        ResolveImplicit();
    }

private:
    // Rules X1 to X9.
    void ResolveExplicit()
    {
        struct TEmbedding {
            int level;
            BidiClass override; // kNone without one
            int nesting;        // the open codes, overflowed ones included, when it began
        };
        std::vector<TEmbedding> embeddings{{m_level, kNone, 0}};
        int nesting = 0;
        for (size_t i = 0; i < m_text.size(); i++) {
            const BidiClass code = m_classes[i];
            const TEmbedding current = embeddings.back();
            m_levels[i] = static_cast<uint8_t>(current.level);
            if (code == LRE || code == LRO || code == RLE || code == RLO) {
                nesting++;
                const bool toRight = code == LRE || code == LRO;
                const int level = current.level + (IsOdd(current.level) == toRight ? 1 : 2);
                if (level <= kMaxEmbeddingLevel) {
                    const BidiClass override = code == LRO ? L : code == RLO ? R : kNone;
                    embeddings.push_back({level, override, nesting});
                    m_levels[i] = static_cast<uint8_t>(level);
                }
                m_classes[i] = BN;
            } else if (code == PDF) {
                if (nesting > 0 && nesting == current.nesting) embeddings.pop_back();
                if (nesting > 0) nesting--;
                m_classes[i] = BN;
            } else if (current.override != kNone && code != BN) {
                m_classes[i] = current.override;
            }
        }
    }

    void ResolveWeak()
    {
        int level = m_level;
        size_t state = IsOdd(level) ? 1 : 2;
        for (size_t i = 0; i < m_text.size(); i++) {
            if (m_classes[i] == BN && !EndsLevelRun(i, level)) {
                if (m_deferred > 0) m_deferred++;
                continue;
            }
            state = Take(kWeakSteps[state][Column(m_classes[i])], i, level);
        }
        Take(kWeakSteps[state][Column(DirectionOf(level))], m_text.size(), level);
        m_deferred = 0;
    }

    // A boundary neutral takes the running level. At the end of a level run it stands for the direction
    // between the runs (rule X10), and the running level changes.
    bool EndsLevelRun(size_t i, int& level)
    {
        m_levels[i] = static_cast<uint8_t>(level);
        if (i + 1 == m_text.size()) {
            if (level == m_level) return false;
            m_classes[i] = DirectionOf(level);
            return true;
        }
        const int next = m_levels[i + 1];
        if (next == level || m_classes[i + 1] == BN) return false;
        m_levels[i] = static_cast<uint8_t>(std::max(level, next));
        m_classes[i] = DirectionOf(m_levels[i]);
        level = next;
        return true;
    }

    void ResolveNeutrals()
    {
        int level = m_level;
        size_t state = IsOdd(level) ? 0 : 1;
        for (size_t i = 0; i < m_text.size(); i++) {
            if (m_classes[i] == BN) {
                if (m_deferred > 0) m_deferred++;
                continue;
            }
            state = Take(kNeutralSteps[state][Column(m_classes[i])], i, level);
            level = m_levels[i];
        }
        Take(kNeutralSteps[state][Column(DirectionOf(level))], m_text.size(), level);
        m_deferred = 0;
    }

    // Does a step at a position, or behind the last one, and gives the next state.
    size_t Take(const TStep& step, size_t i, int level)
    {
        if (step.run != kNone) {
            const BidiClass run = step.run == kLevelDirection ? DirectionOf(level) : step.run;
            std::ranges::fill(m_classes.subspan(i - m_deferred, m_deferred), run);
            m_deferred = 0;
        }
        if (step.own != kNone) m_classes[i] = step.own;
        if (step.joins) m_deferred++;
        return step.next;
    }

    void ResolveImplicit()
    {
        for (size_t i = 0; i < m_text.size(); i++) {
            if (m_classes[i] < L || m_classes[i] > EN) continue;
            m_levels[i] += kImplicitLevels[IsOdd(m_levels[i])][Column(m_classes[i]) - Column(L)];
        }
    }

    std::u16string_view m_text;
    std::span<BidiClass> m_classes;
    std::span<uint8_t> m_levels;
    uint8_t m_level;
    size_t m_deferred = 0;
};

// Puts one line, whose levels are known, into visual order.
class CBidiLine
{
public:
    CBidiLine(std::span<char16_t> text, std::span<uint8_t> levels, std::span<uint32_t> origins, uint8_t level)
        : m_text(text), m_levels(levels), m_origins(origins), m_level(level)
    {}

    void Reorder()
    {
        ResolveWhitespace();
        Mirror();
        Reverse();
    }

private:
    // Rule L1: separators, and white space before them or at the end, have the paragraph's level.
    void ResolveWhitespace()
    {
        size_t pending = 0;
        uint8_t previous = m_level;
        const auto settle = [&](size_t end) {
            std::ranges::fill(m_levels.subspan(end - pending, pending), m_level);
            pending = 0;
        };
        for (size_t i = 0; i < m_text.size(); i++) {
            const BidiClass found = BidiFullClass(m_text[i]);
            const bool isCode = found == BN || found >= RLO;
            if (isCode) m_levels[i] = previous;
            if (isCode || found == WS || found == S || found == B) {
                pending++;
                if (found == S || found == B) settle(i + 1);
            } else {
                pending = 0;
            }
            previous = m_levels[i];
        }
        settle(m_text.size());
    }

    // Rule L4. The halves of a surrogate pair change places where the text will be reversed, so that the
    // reversal puts them right again.
    void Mirror()
    {
        for (size_t i = 0; i < m_text.size(); i++) {
            if (!IsOdd(m_levels[i])) continue;
            m_text[i] = BidiMirrored(m_text[i]);
            if (IsHighSurrogate(m_text[i]) && i + 1 < m_text.size() && IsLowSurrogate(m_text[i + 1])) {
                std::swap(m_text[i], m_text[i + 1]);
                std::swap(m_origins[i], m_origins[i + 1]);
                i++;
            }
        }
    }

    // Rule L2.
    void Reverse()
    {
        const int lowest = IsOdd(m_level) ? m_level : m_level + 1;
        for (int level = std::ranges::max(m_levels); level >= lowest; level--) {
            const auto isBelow = [level](uint8_t other) { return other < level; };
            for (auto begin = m_levels.begin(); begin != m_levels.end();) {
                begin = std::find_if_not(begin, m_levels.end(), isBelow);
                const auto end = std::find_if(begin, m_levels.end(), isBelow);
                const auto first = static_cast<size_t>(begin - m_levels.begin());
                const auto count = static_cast<size_t>(end - begin);
                std::ranges::reverse(m_text.subspan(first, count));
                std::ranges::reverse(m_origins.subspan(first, count));
                begin = end;
            }
        }
    }

    std::span<char16_t> m_text;
    std::span<uint8_t> m_levels;
    std::span<uint32_t> m_origins;
    uint8_t m_level;
};

// Calls the function with the begin and the end of each paragraph, without what ends it.
template <class Use>
void ForEachParagraph(std::u16string_view text, const Use& use)
{
    for (auto begin = text.begin(); begin != text.end();) {
        const auto end = std::find_if(begin, text.end(), IsParagraphEnd);
        if (begin != end) use(static_cast<size_t>(begin - text.begin()), static_cast<size_t>(end - text.begin()));
        begin = end == text.end() ? end : end + 1;
    }
}

// Hebrew, Arabic, Syriac and Thaana with their presentation forms, and the codes that set directions.
constexpr struct {
    char16_t First, Last;
} kBidiRanges[] = {{0x0590, 0x074F}, {0x0780, 0x07BF}, {0x200E, 0x200F},
                   {0x202A, 0x202E}, {0xFB1D, 0xFDFF}, {0xFE70, 0xFEFE}};

} // namespace

size_t FindBidiText(std::u16string_view text)
{
    const auto isBidi = [](char16_t unit) {
        return std::ranges::any_of(kBidiRanges,
                                   [=](const auto& range) { return unit >= range.First && unit <= range.Last; });
    };
    const auto found = std::ranges::find_if(text, isBidi);
    return found == text.end() ? text.npos : static_cast<size_t>(found - text.begin());
}

std::vector<uint8_t> BidiLevels(std::u16string_view text, uint8_t paragraphLevel)
{
    std::vector<BidiClass> classes(text.size());
    std::vector<uint8_t> levels(text.size());
    ForEachParagraph(text, [&](size_t begin, size_t end) {
        const size_t size = end - begin;
        CBidiParagraph(text.substr(begin, size), std::span(classes).first(size), std::span(levels).subspan(begin, size),
                       paragraphLevel)
            .Resolve();
    });
    return levels;
}

size_t BidiReorderLines(std::span<char16_t> text, std::vector<uint8_t> levels, uint8_t paragraphLevel,
                        std::span<uint32_t> origins)
{
    std::iota(origins.begin(), origins.end(), 0);
    if (text.size() < 2) return text.size();
    ForEachParagraph({text.data(), text.size()}, [&](size_t begin, size_t end) {
        const size_t size = end - begin;
        CBidiLine(text.subspan(begin, size), std::span(levels).subspan(begin, size), origins.subspan(begin, size),
                  paragraphLevel)
            .Reorder();
    });
    size_t length = 0;
    for (size_t i = 0; i < text.size(); ++i) {
        if (IsBidiCode(text[i])) continue;
        text[length] = text[i];
        origins[length++] = origins[i];
    }
    return length;
}

size_t BidiReorder(std::span<char16_t> text, uint8_t paragraphLevel, std::span<uint32_t> origins)
{
    std::vector<uint32_t> ownOrigins;
    if (origins.empty()) {
        ownOrigins.resize(text.size());
        origins = ownOrigins;
    }
    return BidiReorderLines(text, BidiLevels({text.data(), text.size()}, paragraphLevel), paragraphLevel, origins);
}

} // namespace DRV_FONT
