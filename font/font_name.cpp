#include "font/font_name.h"

#include <algorithm>
#include <string>

namespace DOCDRV {

void CFontName::AddName(const CString& name)
{
    constexpr size_t kMostNames = 256; // a damaged font may have any number
    if (m_names.size() == kMostNames || name.IsEmpty() ||
        std::ranges::find(m_names, name, &TEntry::Name) != m_names.end())
        return;
    m_names.push_back({name, CRC32NameKeys(name)});
}

bool CFontName::HasKey(const TFontKey& key) const
{
    return std::ranges::any_of(m_names,
                               [&](const TEntry& entry) { return entry.Keys[size_t(key.Match)] == key.Value; });
}

bool CFontName::HasCommonName(const CFontName& other) const
{
    const auto exactKey = [](const TEntry& entry) { return entry.Keys[size_t(TextMatch::Exact)]; };
    return std::ranges::find_first_of(m_names, other.m_names, {}, exactKey, exactKey) != m_names.end();
}

void StoreFontName(int32_t language, std::span<const uint8_t> bytes, CString& name)
{
    std::u16string text;
    if (language == 0 && !bytes.empty() && bytes.front() != 0) {
        text.assign(bytes.begin(), bytes.end());
    } else {
        for (size_t i = 0; i + 1 < bytes.size(); i += 2)
            text.push_back(static_cast<char16_t>(bytes[i] << 8 | bytes[i + 1]));
    }
    name = CString(WithoutSubsetTags<char16_t>(text));
}

} // namespace DOCDRV
