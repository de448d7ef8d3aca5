#pragma once

#include "core/text_string.h"

#include <corvane.h>
#include <string>

// What the host hands over, in the form that the library works with. Twins for 8-bit and UTF-16 text read the same:
//
//     return Succeeded(pdf, "SetDocInfo", [&](CPDFDocInfo& info) { info.Set(type, Text(pdf, value)); });
namespace Corvane {

// A text, empty for null. An 8-bit one is Windows-1252, or UTF-8 when the host has said so.
DOCDRV::CString Text(IPDF* pdf, const char* text);
DOCDRV::CString Text(IPDF* pdf, const char16_t* text);

// A path as the C library takes it, empty for null.
std::string Path(const char* path);
std::string Path(const char16_t* path);

} // namespace Corvane
