#include "pdf/trees/name_tree.h"

#include "core/errors/error.h"
#include "core/text/utf.h"

#include <algorithm>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr size_t kLongestUniqueName = 506; // without its number
constexpr int kMostEqualNames = 65534;

// Whether the text has an 8-bit form that reads the same in every program.
bool IsSimple(const CString& text)
{
    const Bytes bytes = text.ShortestPdfBytes();
    return bytes.size() == text.Length() &&
           std::ranges::all_of(bytes, [](uint8_t byte) { return (byte >= ' ' && byte <= '~') || byte > 0xA0; });
}

CString Numbered(int number, const CString& name)
{
    const std::string digits = std::to_string(number);
    const size_t start = name.Length() - std::min(name.Length(), kLongestUniqueName);
    if (!name.IsUTF16()) return CString(digits + name.Ansi().substr(start));
    const size_t half = IsLowSurrogate(name[start]) ? 1 : 0;
    return CString(std::u16string(digits.begin(), digits.end()) + name.UTF16().substr(start + half));
}

} // namespace

std::optional<size_t> CPDFNameTree::Find(const CString& name) const
{
    for (size_t i = m_places.size(); i < m_objects.size(); ++i) m_places.emplace(m_objects[i]->Name.UTF16(), i);
    const auto [first, last] = m_places.equal_range(name.UTF16());
    if (first == last) return std::nullopt;
    // Renamed objects can have the same name. The one closest to either end of the list counts.
    const auto distance = [&](const auto& place) {
        return std::min(2 * place.second, 2 * (m_objects.size() - place.second) - 1);
    };
    return std::ranges::min_element(first, last, {}, distance)->second;
}

void CPDFNameTree::Add(CString name, CBaseObject& object)
{
    m_objects.push_back(std::make_unique<TListed>(TListed{{std::move(name), &object}}));
}

void CPDFNameTree::AddAsRead(Bytes name, CBaseObject& object)
{
    Add(CString::FromPdf(name), object);
    m_objects.back()->AsRead = std::move(name);
}

void CPDFNameTree::AddUnique(const CString& name, CBaseObject& object)
{
    CString unique = name;
    for (int number = 1; Find(unique); ++number) {
        if (number > kMostEqualNames) throw CDrvException(Error::NoFreeResourceName);
        unique = Numbered(number, name);
    }
    Add(std::move(unique), object);
}

void CPDFNameTree::Rename(size_t index, CString name)
{
    m_objects[index]->Name = std::move(name);
    m_objects[index]->AsRead.reset();
    m_places.clear();
}

void CPDFNameTree::Remove(size_t index)
{
    m_objects.erase(m_objects.begin() + static_cast<std::ptrdiff_t>(index));
    m_places.clear();
}

void CPDFNameTree::Complete()
{
    m_isUTF16 = !std::ranges::all_of(m_objects, [](const auto& entry) { return IsSimple(entry->Name); });
    std::vector<TEntry> entries;
    for (const auto& entry : m_objects)
        entries.push_back({entry->AsRead ? *entry->AsRead : Encoded(entry->Name), entry->Object});
    Build(std::move(entries));
}

Bytes CPDFNameTree::PdfName(const CString& name) const
{
    const auto index = Find(name);
    return index && m_objects[*index]->AsRead ? *m_objects[*index]->AsRead : Encoded(name);
}

Bytes CPDFNameTree::Encoded(const CString& name) const
{
    // Links, also those of other files, name a destination without knowing the others. In other trees some readers miss
    // names of another form than that of their neighbours.
    if (m_key == "/Dests" || !m_isUTF16) return name.ShortestPdfBytes();
    return name.UTF16PdfBytes();
}

} // namespace Corvane
