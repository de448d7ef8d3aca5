#pragma once

#include "core/base/bytes.h"
#include "core/objects/stream_obj.h"

#include <cstdint>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

namespace Corvane {

// Content as far as it can be decoded.
struct TReadableContent {
    DOCDRV::Bytes Data;
    int32_t Damage = 0; // the code of what has kept a part of it away
};

// Viewers pass over a part that they can't decode, and show the others. One that would have more bytes is damaged.
TReadableContent ReadContent(std::span<const DOCDRV::CComprStream* const> parts, uint64_t mostBytes = UINT64_MAX);

// The content of a page or template: one stream, or several that read as one. Imported pages may share some.
class CContentStreams
{
public:
    using TPart = std::shared_ptr<DOCDRV::CStreamObj>;

    // For more content, until End compresses it.
    DOCDRV::CStream& Out();
    void End(int32_t compressionLevel, DOCDRV::TFlateMemory* memory = nullptr);

    void Append(TPart part);
    void Replace(std::span<const uint8_t> content);
    void Clear();

    // Content that came from elsewhere can leave the graphics state as it likes. Once there's a "q" in front of it and
    // a "Q" among the operators behind it, more can follow.
    bool IsForeign() const { return m_isForeign; }
    void Enclose(std::string_view behind);

    TReadableContent Read(uint64_t mostBytes = UINT64_MAX) const;
    bool IsEmpty() const;
    const std::vector<TPart>& Parts() const { return m_parts; }

    // Makes few streams of the many that a page has after it was edited many times, and drops empty ones. Those that
    // others share stay.
    void Merge(int32_t compressionLevel);
    // Makes a single stream of them.
    const DOCDRV::CComprStream& Join();

private:
    std::vector<TPart> m_parts;
    DOCDRV::CStreamObj* m_open = nullptr;
    bool m_isForeign = false;
};

} // namespace Corvane
