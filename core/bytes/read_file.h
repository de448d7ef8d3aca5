#pragma once

#include "core/base/bytes.h"

#include <string>

namespace DOCDRV {

// Everything that a file holds, at a path in UTF-8. Throws when it can't be opened or read.
Bytes ReadFile(const std::string& path);

} // namespace DOCDRV
