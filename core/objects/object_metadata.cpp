/*
 * Finds the stream behind the /Metadata entry of an object and decodes it, with an empty span when
 * the entry is absent or holds no CStreamObj.
 */
#include "core/objects/object_metadata.h"

#include "core/objects/stream_obj.h"

namespace DOCDRV {

std::span<const uint8_t> MetadataOf(const CBaseObject& object)
{
    const TKeptValue* const entry = object.FindEntry("/Metadata");
    auto* const stream = entry ? dynamic_cast<CStreamObj*>(ObjectOf(*entry)) : nullptr;
    return stream ? stream->Stream.Decode() : std::span<const uint8_t>();
}

} // namespace DOCDRV
