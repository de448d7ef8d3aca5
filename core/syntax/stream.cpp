#include "core/syntax/stream.h"

#include <algorithm>
#include <cassert>

namespace DOCDRV {

namespace {

constexpr size_t kFileBuffer = 256 * 1024;

} // namespace

void CStream::MoveToFile(const std::string& path, COutputFile::TReplace replace)
{
    if (m_file && m_file->IsAt(path)) return; // opening it would empty it
    auto file = std::make_unique<COutputFile>(path, replace);
    if (m_file) file->Copy(*m_file, m_flushed);
    file->Write(m_buffer);
    m_flushed += m_buffer.size();
    m_buffer.clear();
    m_buffer.reserve(kFileBuffer); // or it copies itself while it grows
    m_file = std::move(file);
}

void CStream::Write(std::span<const uint8_t> bytes)
{
    if (m_file && bytes.size() >= kFileBuffer) {
        Flush();
        m_file->Write(bytes);
        m_flushed += bytes.size();
        return;
    }
    m_buffer.insert(m_buffer.end(), bytes.begin(), bytes.end());
    if (m_file) FlushWhenFull();
}

void CStream::Truncate(size_t length)
{
    m_buffer.resize(std::min(length, m_buffer.size()));
}

void CStream::Overwrite(uint64_t offset, std::span<const uint8_t> bytes)
{
    assert(offset + bytes.size() <= Tell());
    if (m_file) {
        Flush();
        m_file->Overwrite(offset, bytes);
    } else {
        std::ranges::copy(bytes, Data().subspan(static_cast<size_t>(offset)).begin());
    }
}

void CStream::ReadBack(uint64_t offset, std::span<uint8_t> bytes)
{
    assert(offset + bytes.size() <= Tell());
    if (m_file) {
        Flush();
        m_file->ReadBack(offset, bytes);
    } else {
        std::ranges::copy(Data().subspan(static_cast<size_t>(offset), bytes.size()), bytes.begin());
    }
}

void CStream::Close()
{
    if (!m_file) return;
    Flush();
    std::exchange(m_file, {})->Close();
}

void CStream::FlushWhenFull()
{
    if (m_buffer.size() >= kFileBuffer) Flush();
}

void CStream::Flush()
{
    m_file->Write(m_buffer);
    m_flushed += m_buffer.size();
    m_buffer.clear();
}

} // namespace DOCDRV
