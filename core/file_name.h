#pragma once

#include <string_view>

namespace DOCDRV {

// What follows the last dot of a file's name, empty when it has none. The dot of a hidden file, such as ".profile",
// begins no extension.
constexpr std::string_view GetFileExtension(std::string_view path)
{
    constexpr std::string_view separators = "./:\\";
    const size_t dot = path.find_last_of(separators);
    if (dot == path.npos || path[dot] != '.' || dot == 0 || separators.find(path[dot - 1]) != path.npos) return {};
    return path.substr(dot + 1);
}

} // namespace DOCDRV
