#pragma once

#include <string_view>

namespace Corvane {

// The keys of a page's boxes, by the numbers of PDF_BOX_...
inline constexpr std::string_view kBoxKeys[] = {"/ArtBox", "/BleedBox", "/CropBox", "/TrimBox", "/MediaBox"};

} // namespace Corvane
