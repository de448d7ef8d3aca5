#pragma once

#include "font/cmap/cmap.h"

#include <functional>
#include <string_view>

namespace DRV_FONT {

// How many CMaps may build on each other. Who loads a base keeps to it, since a CMap can name itself.
inline constexpr int kMostUsedCMaps = 8;

struct TCMapOptions {
    // Finds the CMap that "usecmap" names: null when there is none.
    std::function<std::shared_ptr<const CCMap>(std::string_view name)> LoadBase;
    // What the dictionary of an embedded CMap tells. The base counts before the one that is named.
    std::shared_ptr<const CCMap> Base;
    TCMapInfo Defaults;
    bool KeepProgram = false;
    // For those in PDF files: a damaged entry is passed over instead of failing the whole CMap.
    bool IsTolerant = false;
};

std::shared_ptr<const CCMap> ParseCMap(std::span<const uint8_t> program, const TCMapOptions& options = {});

// Reads up to the first codes, for which that many bytes of a file are enough. Throws unless the CMap tells its name
// and its collection.
inline constexpr size_t kCMapHeaderSize = 4096;
TCMapInfo ReadCMapHeader(std::span<const uint8_t> program);

} // namespace DRV_FONT
