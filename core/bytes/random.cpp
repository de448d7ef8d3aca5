#include "core/bytes/random.h"

#include "core/errors/error.h"

#include <cerrno>
#include <string_view>
#include <sys/random.h>

namespace DOCDRV {

void FillRandom(std::span<uint8_t> bytes)
{
    while (!bytes.empty()) {
        const ssize_t count = getrandom(bytes.data(), bytes.size(), 0);
        if (count >= 0) {
            bytes = bytes.subspan(static_cast<size_t>(count));
        } else if (errno != EINTR) {
            throw CDrvException(Error::UnknownError);
        }
    }
}

NameGenerator::NameGenerator()
{
    FillRandom({reinterpret_cast<uint8_t*>(&m_state), sizeof(m_state)});
}

std::string NameGenerator::Letters(size_t count)
{
    return Draw(count, 51);
}

std::string NameGenerator::Capitals(size_t count)
{
    // Some readers take a font whose name begins with "DF" or "DLC" for one whose glyphs are put together by their
    // hints, and draw it otherwise.
    std::string tag = Draw(count, 25);
    while (tag.starts_with("DF") || tag.starts_with("DLC")) tag = Draw(count, 25);
    return tag;
}

std::string NameGenerator::Draw(size_t count, uint32_t choices)
{
    static constexpr std::string_view kAlphabet = "ABCDEFGHIJKLMNOPQRSTUWXYZabcdefghijklmnopqrstuvwxyz";
    std::string text(count, '\0');
    for (char& letter : text) {
        // A 64-bit linear congruential generator; its upper bits are the good ones.
        m_state = m_state * 6364136223846793005u + 1442695040888963407u;
        letter = kAlphabet[(m_state >> 33) % choices];
    }
    return text;
}

} // namespace DOCDRV
