#pragma once

#include "core/base/bytes.h"
#include "core/objects/stream_obj.h"
#include "core/syntax/name_value.h"

#include <corvane.h>
#include <cstdint>
#include <memory>
#include <string>

namespace Corvane {

// A file inside the document. Whether it's compressed is its own affair, whatever the document's level says.
class CPDFEmbFile : public DOCDRV::CStreamObj
{
public:
    DOCDRV::TNameValue MimeType;
    uint64_t Size = 0;      // without compression, 0 when it's unknown
    DOCDRV::Bytes CheckSum; // MD5
    std::string CreationDate, ModDate;

    CPDFEmbFile() { SetUsed(); }
    CPDFEmbFile(DOCDRV::Bytes data, bool compress);
    // With the dates of the file. Throws when it can't be read or is empty.
    static std::unique_ptr<CPDFEmbFile> Read(const std::string& path, bool compress);

    // Tells the host about it, with the data, which is in memory from then on.
    void FillRecord(TEmbFileInfo& record, bool decompress);

    void Write(CPDFWriter& writer) override;

private:
    bool m_wasDecoded = false; // for the host, so that it's to be compressed again
};

} // namespace Corvane
