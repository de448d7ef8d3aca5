/*
 * Puts the runs of one line into visual order. It joins their text and bidi levels, has the line
 * reordered, then uses the origin of each character to cut new runs, whose Begin and End count in
 * the returned text, not in the source. There must be at least one run, as the first one's font
 * serves the whole line.
 */
#include "pdf/text/visual_line.h"

#include "font/font_text.h"

#include <string>

namespace Corvane {

using namespace DOCDRV;

TVisualLine ToVisualLine(TextView text, const std::vector<TTextRun>& runs, uint8_t level,
                         std::span<const uint8_t> levels)
{
    std::vector<size_t> runOf; // each character
    std::vector<uint8_t> lineLevels;
    for (const TTextRun& run : runs) {
        const auto part = levels.subspan(run.Begin, run.End - run.Begin);
        lineLevels.insert(lineLevels.end(), part.begin(), part.end());
    }
    const CString line = text.Visit([&](auto units) {
        std::basic_string<typename decltype(units)::value_type> parts;
        for (size_t i = 0; i < runs.size(); ++i) {
            parts += units.substr(runs[i].Begin, runs[i].End - runs[i].Begin);
            runOf.resize(parts.size(), i);
        }
        return CString(parts);
    });

    auto [ordered, origins] =
        DRV_FONT::ToVisualOrder(*runs.front().Style->Font.Font, line, level, std::move(lineLevels));
    TVisualLine visual{std::move(ordered), {}};
    for (size_t i = 0; i < origins.size(); ++i) {
        const size_t run = runOf[origins[i]];
        // A run can come back in pieces: runs of two characters each with origins 0, 3, 2, 1 give
        // three runs, [0, 1), [1, 3) and [3, 4).
        if (i == 0 || run != runOf[origins[i - 1]]) {
            visual.Runs.push_back(runs[run]);
            visual.Runs.back().Begin = i;
        }
        visual.Runs.back().End = i + 1;
    }
    return visual;
}

} // namespace Corvane
