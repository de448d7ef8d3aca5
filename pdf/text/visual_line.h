#pragma once

#include "core/text/text_string.h"
#include "core/text/text_view.h"
#include "pdf/text/formatted_line.h"

#include <cstdint>
#include <span>
#include <vector>

namespace Corvane {

// A line of formatted text in the order in which it's seen, with runs that are parts of its own text. The levels are
// those of all characters of the text.
struct TVisualLine {
    DOCDRV::CString Text;
    std::vector<TTextRun> Runs;
};
TVisualLine ToVisualLine(DOCDRV::TextView text, const std::vector<TTextRun>& runs, uint8_t level,
                         std::span<const uint8_t> levels);

} // namespace Corvane
