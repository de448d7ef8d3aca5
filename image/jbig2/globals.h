#pragma once

#include "core/objects/stream_obj.h"

#include <memory>

namespace DOCDRV {

struct TJB2Store;

// A /JBIG2Globals stream. All pages of a book may share its symbols, so it keeps them once an image has decoded them.
class CJBIG2Globals : public CStreamObj
{
public:
    std::shared_ptr<const TJB2Store> Decoded;
};

} // namespace DOCDRV
