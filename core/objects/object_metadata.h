#pragma once

#include <cstdint>
#include <span>

namespace DOCDRV {

class CBaseObject;

// The decoded XMP packet that came with an object from its file, or nothing.
std::span<const uint8_t> MetadataOf(const CBaseObject& object);

} // namespace DOCDRV
