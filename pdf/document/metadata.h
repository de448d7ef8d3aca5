#pragma once

#include "core/crypto/encrypt.h"
#include "core/objects/stream_obj.h"
#include "pdf/writer/writer.h"

namespace Corvane {

// XMP metadata of the document or of one of its objects.
class CPDFMetadata : public DOCDRV::CStreamObj
{
public:
    void Write(CPDFWriter& writer) override
    {
        writer.BeginDictionary(*this);
        writer.EndStream(*this, Stream, DOCDRV::TStreamKind::Metadata);
    }
};

} // namespace Corvane
