#pragma once

#include "core/base/bytes.h"
#include "core/objects/base_object.h"
#include "core/syntax/name_value.h"
#include "core/syntax/pdf_date.h"
#include "core/syntax/stream.h"
#include "core/text/text_string.h"

#include <corvane.h>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

// What the host program holds of a signature.
struct ISignature {};

namespace Corvane {

// What the dictionary of a signature says. One that came from a file is only reported: it doesn't hold for the file
// that is written.
struct CPDFSigFieldCert : ISignature {
    DOCDRV::CString ContactInfo, Location, Reason, Signer;
    DOCDRV::TNameValue Filter, SubFilter, AuthType;
    std::string Time;
    std::vector<int32_t> ByteRange, Changes;
    DOCDRV::Bytes Certificate, Contents;
    int32_t AuthTime = 0, Revision = 0, Version = 0;

    TSigDictRecord Record() const;
};

// The signature that the document is about to get. It's written with a gap, which is filled when the file is complete.
class CPDFNewSignature : public DOCDRV::CBaseObject
{
public:
    CPDFSigFieldCert Texts;
    DOCDRV::TPDFDate Time;

    // A detached signature covers the bytes of the file, another one holds their SHA-1 digest.
    CPDFNewSignature(CPDFSigFieldCert texts, uint32_t size, bool isDetached);

    uint32_t Size() const { return m_size; }
    // Of the gap with its brackets, once it's written.
    uint64_t GapBegin() const { return m_gapBegin; }
    uint64_t GapEnd() const { return m_gapBegin + 2 * uint64_t{m_size} + 2; }

    void Write(CPDFWriter& writer) override;
    // Into the complete file.
    void WriteByteRange(DOCDRV::CStream& file) const;
    void WriteContents(DOCDRV::CStream& file, std::span<const uint8_t> signature) const;

private:
    const uint32_t m_size;
    uint64_t m_gapBegin = 0;
};

} // namespace Corvane
