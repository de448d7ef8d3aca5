#pragma once

#include <string>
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

// The path of a file in a directory. Separators of Windows count too, as files from there name others.
inline std::string JoinPath(std::string_view directory, std::string_view file)
{
    const auto isSeparator = [](char letter) { return letter == '/' || letter == '\\'; };
    const bool joined =
        directory.empty() || isSeparator(directory.back()) || (!file.empty() && isSeparator(file.front()));
    return std::string(directory).append(joined ? "" : "/").append(file);
}

} // namespace DOCDRV
