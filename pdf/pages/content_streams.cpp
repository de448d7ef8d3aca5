#include "pdf/pages/content_streams.h"

#include "core/errors/error.h"

#include <algorithm>
#include <unordered_set>

namespace Corvane {

using namespace DOCDRV;

namespace {

using TPart = CContentStreams::TPart;

constexpr uint64_t kSmallPart = 8 * 1024;
constexpr uint64_t kLargePart = 64 * 1024;
constexpr uint64_t kLargestRun = 1024 * 1024;

TPart NewPart(CComprStream data = {})
{
    auto part = std::make_shared<CStreamObj>();
    part->SetUsed();
    part->Stream = std::move(data);
    return part;
}

// Nobody else has it, and it lies neither in the file that it came from nor in the new one.
bool IsOwn(const TPart& part)
{
    return part.use_count() == 1 && !part->IsNumbered() && !part->Stream.IsInFile();
}

bool TryJoin(const TPart& first, const TPart& second)
{
    const uint64_t limit = first->Stream.Filters().empty() ? kLargestRun : kLargePart;
    if (!IsOwn(first) || !IsOwn(second) || first->Stream.Length() >= limit || second->Stream.Length() >= kLargePart)
        return false;
    try {
        WorkBudget bytesLeft = DecodedBytesFor(second->Stream.Length());
        AppendContent(first->Stream.Edit(), second->Stream, bytesLeft);
        return true;
    } catch (const CDrvException&) { // one of them is damaged
        return false;
    }
}

// A part that stands in the array again brings no further bytes.
WorkBudget DecodedBytesOf(std::span<const CComprStream* const> parts)
{
    uint64_t length = 0;
    for (const CComprStream* const part : std::unordered_set(parts.begin(), parts.end())) length += part->Length();
    return DecodedBytesFor(length);
}

} // namespace

TReadableContent ReadContent(std::span<const CComprStream* const> parts, uint64_t mostBytes)
{
    CStream content;
    WorkBudget bytesLeft(std::min(DecodedBytesOf(parts).Left(), mostBytes));
    int32_t damage = 0;
    for (const CComprStream* const part : parts) {
        try {
            if (!AppendContent(content, *part, bytesLeft)) damage = Error::CannotDecompressStream;
        } catch (const CDrvException& error) {
            if (!IsDamage(error)) throw;
            damage = error.Code();
        }
    }
    return {content.TakeData(), damage};
}

CStream& CContentStreams::Out()
{
    if (!m_open) {
        const bool canGoOn = !m_parts.empty() && IsOwn(m_parts.back()) && m_parts.back()->Stream.Filters().empty() &&
                             m_parts.back()->Stream.Length() <= kSmallPart;
        if (!canGoOn) m_parts.push_back(NewPart());
        m_open = m_parts.back().get();
    }
    return m_open->Stream.Edit();
}

void CContentStreams::End(int32_t compressionLevel, TFlateMemory* memory)
{
    if (m_open) m_open->Stream.Compress(compressionLevel, memory);
    m_open = nullptr;
}

void CContentStreams::Append(TPart part)
{
    m_parts.push_back(std::move(part));
    m_open = nullptr;
    m_isForeign = true;
}

void CContentStreams::Replace(std::span<const uint8_t> content)
{
    Clear();
    if (content.empty()) return;
    Out().Write(content);
    m_isForeign = true;
}

void CContentStreams::Enclose(std::string_view behind)
{
    // Other pages may share the first part, so the "q" gets one of its own.
    m_parts.insert(m_parts.begin(), NewPart(CComprStream(Bytes{'q', '\n'})));
    Out().Write(behind);
    m_isForeign = false;
}

void CContentStreams::Clear()
{
    m_parts = {};
    m_open = nullptr;
    m_isForeign = false;
}

TReadableContent CContentStreams::Read(uint64_t mostBytes) const
{
    std::vector<const CComprStream*> parts;
    for (const auto& part : m_parts) parts.push_back(&part->Stream);
    return ReadContent(parts, mostBytes);
}

bool CContentStreams::IsEmpty() const
{
    return std::ranges::all_of(m_parts, [](const auto& part) { return part->Stream.IsEmpty(); });
}

void CContentStreams::Merge(int32_t compressionLevel)
{
    std::vector<TPart> merged;
    for (TPart& part : m_parts) {
        if (part->Stream.IsEmpty()) continue;
        if (merged.empty() || !TryJoin(merged.back(), part)) merged.push_back(std::move(part));
    }
    for (const TPart& part : merged) part->Stream.Compress(compressionLevel);
    m_parts = std::move(merged);
    m_open = nullptr;
}

const CComprStream& CContentStreams::Join()
{
    if (m_parts.size() != 1) m_parts = {NewPart(CComprStream(Read().Data))};
    return m_parts.front()->Stream;
}

} // namespace Corvane
