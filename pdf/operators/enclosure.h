#pragma once

#include <cstdint>
#include <string>

namespace Corvane {

class CContentStreams;
class CResourceList;

// What it takes to put content between brackets, so that nothing of its state reaches what follows.
struct TEnclosure {
    std::string Before;
    std::string Behind;
    int32_t NextMarkedNumber = 0; // above those of all its marked content
};

// The content may restore more states than it saves, and may end in the middle of anything.
TEnclosure FindEnclosure(const CContentStreams& streams, const CResourceList& resources);

} // namespace Corvane
