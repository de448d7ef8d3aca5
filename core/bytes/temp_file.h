#pragma once

#include "core/base/bytes.h"

#include <cstdint>
#include <span>
#include <string>

namespace DOCDRV {

// A file without a name, which only this process can read and which is gone with it at the latest.
class CTempFile
{
public:
    // In the system's directory for such files when none is given.
    explicit CTempFile(const std::string& directory = {});
    ~CTempFile();
    CTempFile(const CTempFile&) = delete;
    CTempFile& operator=(const CTempFile&) = delete;

    // Returns where the bytes stand.
    uint64_t Append(std::span<const uint8_t> bytes);
    Bytes Read(uint64_t offset, uint64_t length) const;

private:
    int m_file;
    uint64_t m_length = 0;
};

} // namespace DOCDRV
