#pragma once

#include "core/objects/unknown_obj.h"

#include <span>

namespace Corvane {

// When only some pages of a file were imported, the tags of the others describe nothing: takes those elements out of
// use, and what is left of them out of the elements that stay. The links lead to all pages of the file.
void DropTagsOfMissingPages(std::span<DOCDRV::CUnknownObj* const> elements, std::span<const DOCDRV::TKeptLink> pages);

} // namespace Corvane
