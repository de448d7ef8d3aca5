#pragma once

#include "core/base/bytes.h"

#include <cstddef>
#include <cstdint>
#include <cstdio>
#include <memory>
#include <span>
#include <string>

namespace DOCDRV {

// Reads a file from its beginning, as far as it's asked to. Throws when the file can't be opened or read.
class CFileReader
{
public:
    // The path is in UTF-8.
    explicit CFileReader(const std::string& path);

    // What the system says; 0 for what has no size, such as a pipe.
    uint64_t Size() const { return m_size; }
    // The first bytes, at least so many unless the file ends before. Each call ends the view of the last one.
    std::span<const uint8_t> ReadTo(size_t size);
    bool HasEnded() const { return m_hasEnded; }
    // All bytes, at the end.
    Bytes ReadAll() &&;

private:
    std::unique_ptr<std::FILE, int (*)(std::FILE*)> m_file;
    uint64_t m_size = 0;
    Bytes m_data;
    bool m_hasEnded = false;
};

// Everything that a file holds.
inline Bytes ReadFile(const std::string& path)
{
    return CFileReader(path).ReadAll();
}

} // namespace DOCDRV
