#pragma once

#include <cstdint>
#include <span>
#include <string>

namespace DOCDRV {

// A file that is being written. Whatever goes wrong throws, at Close at the latest.
class COutputFile
{
public:
    // When an existing file at the path is lost: now, or not before the new one is complete. The first is what any
    // program does; the second lets the new file come from the old one.
    enum class TReplace { Now, WhenComplete };

    explicit COutputFile(const std::string& path, TReplace replace = TReplace::Now);
    ~COutputFile();
    COutputFile(const COutputFile&) = delete;
    COutputFile& operator=(const COutputFile&) = delete;

    void Write(std::span<const uint8_t> bytes);
    // Of bytes that were written before.
    void Overwrite(uint64_t offset, std::span<const uint8_t> bytes);
    void ReadBack(uint64_t offset, std::span<uint8_t> bytes) const;
    // Writes what another file began with.
    void Copy(const COutputFile& other, uint64_t length);
    void Close();

    // Whether the path leads to the very file that is being written.
    bool IsAt(const std::string& path) const;

private:
    std::string m_path;
    std::string m_temporaryPath; // empty unless it takes the other's place at the end
    int m_file = -1;
};

} // namespace DOCDRV
