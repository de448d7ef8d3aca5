#pragma once

#include <string_view>

namespace Corvane {

// The media type that the extension of a file's name tells, "application/octet-stream" when it tells none.
std::string_view LookupMimeType(std::string_view fileName);

} // namespace Corvane
