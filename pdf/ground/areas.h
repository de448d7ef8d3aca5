/*
 * Gives every area of a document a fixed number at compile time, which is the place of its type in
 * TAreas. The classes are only declared here, so the list can be used without their headers. The
 * core frees and destroys the areas from the last to the first, so an area has to stand behind
 * those that it still uses then.
 */
#pragma once

#include <algorithm>
#include <cstddef>
#include <iterator>
#include <type_traits>

namespace Corvane {

template <class... Areas>
struct TAreaList {
    static constexpr size_t kCount = sizeof...(Areas);

    template <class Area>
    static consteval size_t IndexOf()
    {
        // The first true flag gives the index: 1 for CPDFOutput.
        constexpr bool isArea[] = {std::is_same_v<Area, Areas>...};
        static_assert((std::is_same_v<Area, Areas> || ...), "the area is missing in areas.h");
        return static_cast<size_t>(std::ranges::find(isArea, true) - std::begin(isArea));
    }
};

class CPDFCatalog;
class CPDFColors;
class CPDFDestinations;
class CPDFDocInfo;
class CPDFDrawing;
class CPDFExtGStates;
class CPDFFonts;
class CPDFNameTrees;
class CPDFOutput;
class CPDFOutputIntents;
class CPDFPageLabels;
class CPDFPages;
class CPDFPatterns;
class CPDFReturnedTexts;
class CPDFSeparations;
class CPDFShadings;
class CPDFSwapFile;
class CPDFTemplates;
class CPDFText;
class CPDFThreads;

// Every area of a document, in the order in which CPDF makes them.
// clang-format off
using TAreas = TAreaList<
    CPDFReturnedTexts,
    CPDFOutput,
    CPDFSwapFile,
    CPDFColors,
    CPDFFonts,
    CPDFPages,
    CPDFTemplates,
    CPDFExtGStates,
    CPDFShadings,
    CPDFPatterns,
    CPDFDrawing,
    CPDFText,
    CPDFNameTrees,
    CPDFDestinations,
    CPDFPageLabels,
    CPDFThreads,
    CPDFSeparations,
    CPDFOutputIntents,
    CPDFDocInfo,
    CPDFCatalog>;
// clang-format on

} // namespace Corvane
