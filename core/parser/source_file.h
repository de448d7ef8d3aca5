#pragma once

#include "core/base/bytes.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace DOCDRV {

class CSourceFile;

// The files that hold a descriptor, the one read last at the end. A document may be made of more files than a process
// can have open. What is open can still be read when the host has deleted the file, as it does with temporary ones.
using TOpenFiles = std::vector<CSourceFile*>;

// The bytes of a file that is read piece by piece, long after it was opened, or of a copy in memory.
class CSourceFile
{
public:
    CSourceFile(const std::string& path, std::shared_ptr<TOpenFiles> openFiles);
    explicit CSourceFile(Bytes data) : m_data(std::move(data)), m_size(m_data.size()) {}
    ~CSourceFile() { Close(); }
    CSourceFile(const CSourceFile&) = delete;
    CSourceFile& operator=(const CSourceFile&) = delete;

    uint64_t Size() const { return m_size; }
    // Fewer bytes at the end. Throws when the file isn't what it was any more.
    Bytes Read(uint64_t offset, uint64_t count);

    // Whether the path leads to this very file.
    bool IsAt(const std::string& path) const;

private:
    struct TIdentity {
        uint64_t Device = 0, Inode = 0, Size = 0;
        int64_t Seconds = 0, Nanoseconds = 0; // of its last change

        friend bool operator==(const TIdentity&, const TIdentity&) = default;
    };

    // Makes it the file that was read last, and tells what the path leads to now.
    TIdentity Open(int32_t failure);
    void OpenDescriptor();
    void Close();

    Bytes m_data;
    uint64_t m_size = 0;
    std::string m_path; // absolute, as the host may change its directory
    std::shared_ptr<TOpenFiles> m_openFiles;
    TIdentity m_identity;
    int m_file = -1;
};

} // namespace DOCDRV
