#pragma once

#include "core/objects/stream_obj.h"

#include <cstdint>
#include <deque>
#include <memory>

namespace DOCDRV {

struct TJB2Store;

// What was decoded last of the globals of a file, as much as there is room for.
class CJB2Cache
{
public:
    void Keep(std::shared_ptr<const TJB2Store> store);

private:
    std::deque<std::shared_ptr<const TJB2Store>> m_stores; // the newest one last
    uint64_t m_bytes = 0;
};

// A /JBIG2Globals stream. All pages of a book may share its symbols, so they stay for a while once they are decoded.
class CJBIG2Globals : public CStreamObj
{
public:
    std::weak_ptr<const TJB2Store> Decoded;
    std::shared_ptr<CJB2Cache> Cache = std::make_shared<CJB2Cache>();
};

} // namespace DOCDRV
