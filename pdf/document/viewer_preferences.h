#pragma once

#include "core/syntax/stream.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace Corvane {

// How viewers should show and print a document.
struct TViewerPreferences {
    uint32_t Flags = 0;  // PDF_VIEWER_...
    uint32_t Values = 0; // PDF_VIEWER_VALUE_...
    int32_t DuplexMode = 0;
    int32_t NumCopies = -1;
    int32_t PickTrayByPDFSize = -1;
    int32_t PrintScaling = 0;
    std::vector<int32_t> PrintRanges; // pairs of the first and the last page
    std::vector<std::string> Enforce; // names of preferences that the user can't change

    // Takes an entry of a file whose value is a name, or true.
    void Set(std::string_view key, std::string_view name);

    friend bool operator==(const TViewerPreferences&, const TViewerPreferences&) = default;

    // Writes the entry of the catalog, if anything is set that it can hold.
    void Write(DOCDRV::CStream& out) const;
};

} // namespace Corvane
