#pragma once

#include "core/base/bytes.h"

#include <cstdint>
#include <optional>
#include <string>

namespace Corvane {

class CContentStreams;
class CResourceList;

// What it takes to put content behind a "q", so that nothing of its state reaches what follows.
struct TEnclosure {
    std::string Behind;           // closes all that is open, and that "q"
    int32_t NextMarkedNumber = 0; // above those of all its marked content
    // In place of content that would get out of the brackets, or swallow them: without the operators that restore more
    // states than it saves, which viewers pass over, without an unfinished end, and without what can't be decoded.
    std::optional<DOCDRV::Bytes> Content;
};

TEnclosure FindEnclosure(const CContentStreams& streams, const CResourceList& resources);

} // namespace Corvane
