#pragma once

#include <memory>

namespace DRV_FONT {
class CCMap;
}

namespace Corvane {

class CCMapNode;

// A CMap that the host has loaded for the document.
struct TCMapPair {
    std::shared_ptr<const DRV_FONT::CCMap> Codes;
    std::shared_ptr<const DRV_FONT::CCMap> ToUnicode; // from its CIDs
    std::shared_ptr<CCMapNode> Embedded;              // when it's to go into the file
};

} // namespace Corvane
