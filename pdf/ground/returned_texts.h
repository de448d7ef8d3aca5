#pragma once

#include "pdf/ground/core.h"

#include <array>
#include <cstddef>
#include <string>

namespace Corvane {

// Texts that were made for the caller of the library and that nothing else holds. Each stays valid until five more
// UTF-16 texts or one more UTF-32 text were handed out, or until the document is freed.
class CPDFReturnedTexts : public CPDFArea
{
public:
    explicit CPDFReturnedTexts(CPDFCore& core) : CPDFArea(core) {}

    const char16_t* Keep(std::u16string text) const { return m_UTF16.Keep(std::move(text)); }
    const char32_t* Keep(std::u32string text) const { return m_UTF32.Keep(std::move(text)); }

    void Free() noexcept override
    {
        m_UTF16 = {};
        m_UTF32 = {};
    }

private:
    template <class Text, size_t Count>
    struct TRing {
        std::array<Text, Count> Texts;
        size_t Next = 0;

        const typename Text::value_type* Keep(Text text)
        {
            Text& place = Texts[std::exchange(Next, (Next + 1) % Count)];
            place = std::move(text);
            return place.c_str();
        }
    };

    mutable TRing<std::u16string, 6> m_UTF16;
    mutable TRing<std::u32string, 1> m_UTF32;
};

} // namespace Corvane
