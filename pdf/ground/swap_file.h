#pragma once

#include "core/bytes/temp_file.h"
#include "core/objects/compr_stream.h"
#include "pdf/ground/core.h"

#include <cstdint>
#include <memory>
#include <string>

namespace Corvane {

// Keeps the data of images out of memory until the document is written.
class CPDFSwapFile : public CPDFArea
{
public:
    // Data counts against the limit for as long as its holder keeps this.
    using TShare = std::shared_ptr<const void>;

    explicit CPDFSwapFile(CPDFCore& core) : CPDFArea(core) {}

    // What would take the data in memory beyond the limit goes to a temporary file in the directory, or in the system's
    // when that is empty. A limit of 0 keeps everything in memory.
    void Set(bool use, uint64_t limit, const std::string& directory);

    // Moves the data of a stream, which has its last form, to the file if the memory has no room for it.
    [[nodiscard]] TShare Store(DOCDRV::CComprStream& stream);

    // Streams that lie in the file keep it.
    void Free() noexcept override { m_file.reset(); }

private:
    bool m_use = false;
    uint64_t m_limit = 0;
    std::string m_directory;
    std::shared_ptr<DOCDRV::CTempFile> m_file;
    const std::shared_ptr<uint64_t> m_inMemory = std::make_shared<uint64_t>(0); // bytes
};

} // namespace Corvane
