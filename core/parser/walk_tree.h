#pragma once

#include "core/parser/file_value.h"

#include <functional>
#include <string_view>

namespace DOCDRV {

// Goes depth first through a dictionary, or an array of them, and all below it that the key lists. Damaged trees may be
// circles or a million deep, so each node is visited once, and without recursion.
void WalkTree(const CFileValue& roots, std::string_view kidsKey, const std::function<void(const CFileValue&)>& visit);

// Visits the entries of a name tree or a number tree, in the order of the file.
void ForEachTreeEntry(const CFileValue& root,
                      const std::function<void(const CFileValue& key, const CFileValue& value)>& visit);

} // namespace DOCDRV
