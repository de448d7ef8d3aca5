#pragma once

#include <string>
#include <string_view>
#include <zlib.h>

// zlib as well as it can be used for many streams: one state and one buffer for all.
class CZlibPeer
{
public:
    explicit CZlibPeer(int level = Z_DEFAULT_COMPRESSION) { deflateInit(&m_stream, level); }
    ~CZlibPeer() { deflateEnd(&m_stream); }
    CZlibPeer(const CZlibPeer&) = delete;
    CZlibPeer& operator=(const CZlibPeer&) = delete;

    void Compress(const void* data, size_t size)
    {
        if (m_out.size() < compressBound(size)) m_out.resize(compressBound(size));
        deflateReset(&m_stream);
        m_stream.next_in = static_cast<Bytef*>(const_cast<void*>(data));
        m_stream.avail_in = static_cast<uInt>(size);
        m_stream.next_out = reinterpret_cast<Bytef*>(m_out.data());
        m_stream.avail_out = static_cast<uInt>(m_out.size());
        deflate(&m_stream, Z_FINISH);
    }
    void Compress(std::string_view data) { Compress(data.data(), data.size()); }

private:
    z_stream m_stream{};
    std::string m_out;
};
