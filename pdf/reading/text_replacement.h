#pragma once

#include "core/base/bytes.h"
#include "pdf/reading/found_texts.h"

#include <cstddef>
#include <map>
#include <span>

namespace Corvane {

class CContentRewriter;

// What is to stand in the place of a text.
struct TReplacement {
    const TFoundText* Old;
    std::span<const uint8_t> OldCodes;
    IFont* Font;
    DOCDRV::Bytes Codes; // none to delete it
};

// Those of one page or form, by the ordinals of the old texts.
using TReplacements = std::map<size_t, TReplacement>;

// Leaves all other text in its place. Marked content around a replaced text loses the entries that spell that text out
// once more. Throws when one of the old texts isn't there any more.
void ReplaceTexts(CContentRewriter& rewriter, const TReplacements& replacements);

} // namespace Corvane
