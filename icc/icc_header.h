#pragma once

#include "core/graphics/color_space_type.h"
#include "core/text/text_string.h"

#include <cstdint>
#include <span>

namespace DOCDRV::CLR {

// What the library must know of an ICC profile before it embeds or uses it.
struct TICCProfileInfo {
    TColorSpaceType ColorSpace = TColorSpaceType::Gray; // of the data: Gray, RGB, CMYK or Lab
    int32_t MajorVersion = 0;
    CString Description; // by which a profile that is embedded already is recognised
};

// Throws when the data isn't a profile of a device or a colour space.
TICCProfileInfo ReadICCHeader(std::span<const uint8_t> profile);

// Whether it's of an input, display or output device or a colour space. PDF files may have no others.
bool HasSupportedICCClass(std::span<const uint8_t> profile);

// The version alone, whatever kind of profile it is.
int32_t ReadICCMajorVersion(std::span<const uint8_t> profile);

} // namespace DOCDRV::CLR
