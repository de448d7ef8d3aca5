#pragma once

#include "pdf/writer/writer.h"

#include <string_view>

namespace Corvane {

// Writes the entry of a dictionary with those of the objects that are in use.
template <class Objects>
void WriteReferences(DOCDRV::CStream& out, std::string_view key, const Objects& objects)
{
    std::string_view separator = "[";
    for (const auto& object : objects) {
        if (!object->IsUsed() || !object->IsNumbered()) continue;
        if (separator == "[") out.Write(key);
        out.Printf("%s%R", separator, object->Reference());
        separator = " ";
    }
    if (separator != "[") out.Put(']');
}

} // namespace Corvane
