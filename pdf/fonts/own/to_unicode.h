#pragma once

#include "core/base/bytes.h"

#include <cstdint>
#include <map>
#include <string>

namespace Corvane {

// The CMap that tells readers which text each code of a font stands for. Codes have one byte or two.
DOCDRV::Bytes WriteToUnicodeCMap(const std::map<uint16_t, std::u16string>& textOfCode, size_t codeLength);

} // namespace Corvane
