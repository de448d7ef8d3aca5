#pragma once

#include "core/base/bytes.h"
#include "pdf/forms/fields/signature.h"
#include "pdf/ground/core.h"

#include <cstdint>
#include <functional>
#include <span>

namespace Corvane {

class CPDFSigField;

// Writes the document with room for a signature that the host makes, and fills that in.
class CPDFSigning : public CPDFArea
{
public:
    struct TRequest {
        uint32_t Size = 0;
        int32_t DigestMode = PDF_DIGEST_CALLER;
        CPDFSigFieldCert Texts;
        std::function<void()> Encrypt; // if it's to be
    };
    // The bytes around the signature, or their digest and nothing. They stay until the signature is filled in.
    struct TSigned {
        std::span<const uint8_t> First, Second;
    };

    explicit CPDFSigning(CPDFCore& core) : CPDFArea(core) {}

    TSigned Begin(TRequest request);
    void Finish(std::span<const uint8_t> signature);

    void Free() noexcept override;

private:
    CPDFSigField* FindField() const;
    CPDFSigField& AddHiddenField();
    TSigned DigestOf(DOCDRV::CStream& file);
    TSigned RangesOf(DOCDRV::CStream& file);

    const CPDFNewSignature* m_signature = nullptr;
    DOCDRV::Bytes m_signed; // what the host gets, unless it lies in the memory of the output
};

} // namespace Corvane
