#pragma once

#include "core/objects/base_object.h"
#include "core/objects/compr_stream.h"

#include <memory>

namespace DOCDRV {

// An object in the form that it had in its file.
struct TAsRead {
    // Of a stream, its dictionary without what the writer says about the data: /Length, /Filter, /DecodeParms, and the
    // /Type and /Subtype of metadata.
    TKeptValue Value;
    std::unique_ptr<CComprStream> Stream; // or null
    TStreamKind Kind = TStreamKind::Ordinary;
};

} // namespace DOCDRV
