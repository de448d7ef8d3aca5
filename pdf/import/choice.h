#pragma once

#include "core/parser/file_value.h"

#include <algorithm>
#include <cstdint>
#include <optional>
#include <span>
#include <string_view>

namespace Corvane {

// The place that a name has in a list. Nothing for other names and values.
inline std::optional<int32_t> ReadChoice(const DOCDRV::CFileValue& value, std::span<const std::string_view> names)
{
    const auto name = std::ranges::find_if(names, [&](std::string_view name) { return value.Is(name); });
    return name == names.end() ? std::nullopt : std::optional(static_cast<int32_t>(name - names.begin()));
}

} // namespace Corvane
