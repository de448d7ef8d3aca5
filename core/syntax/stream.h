#pragma once

#include "core/base/bytes.h"
#include "core/bytes/output_file.h"
#include "core/syntax/format.h"

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <utility>

namespace DOCDRV {

// A sequence of bytes under construction: the document's output, a content stream, the text of an
// object. It grows in memory, or goes to a file through a buffer. Whatever can't be written throws at
// once or, for a file, at Close at the latest: a full disk often shows only there.
class CStream
{
public:
    CStream() = default;
    explicit CStream(Bytes data) : m_buffer(std::move(data)) {}

    // Goes on in a new file at that path (UTF-8), which first gets what was written so far, to memory or to another
    // file. If the new one can't be opened or written, everything stays as it was.
    void MoveToFile(const std::string& path, COutputFile::TReplace replace = COutputFile::TReplace::Now);
    bool IsFile() const { return m_file != nullptr; }

    void Write(std::span<const uint8_t> bytes);
    void Write(std::string_view text) { Write(BytesOf(text)); }
    void Put(uint8_t byte)
    {
        m_buffer.push_back(byte);
        if (m_file) FlushWhenFull();
    }

    // Formatted output; see FormatString for the conversions.
    template <class... Args>
    void Printf(FormatString<std::type_identity_t<Args>...> format, const Args&... args)
    {
        const FormatArg list[] = {FormatArg(args)..., FormatArg(0)};
        FormatTo(m_buffer, format.Text(), std::span(list, sizeof...(Args)));
        if (m_file) FlushWhenFull();
    }

    // How many bytes were written so far, which is the offset of the next one.
    uint64_t Tell() const { return m_flushed + m_buffer.size(); }

    // What stands in memory: everything, unless the stream goes to a file.
    std::span<const uint8_t> Data() const { return m_buffer; }
    std::span<uint8_t> Data() { return m_buffer; }
    std::string_view Text() const { return TextOf(m_buffer); }
    Bytes TakeData() { return std::exchange(m_buffer, {}); }
    // Cuts a stream in memory back to that length.
    void Truncate(size_t length);

    // Of bytes that were written before, wherever they are now.
    void Overwrite(uint64_t offset, std::span<const uint8_t> bytes);
    void ReadBack(uint64_t offset, std::span<uint8_t> bytes);

    // Ends a file and makes sure that all of it was written; a stream in memory keeps its data.
    void Close();

private:
    void FlushWhenFull();
    void Flush();

    Bytes m_buffer;
    std::unique_ptr<COutputFile> m_file;
    uint64_t m_flushed = 0;
};

} // namespace DOCDRV
