#pragma once

#include "core/objects/base_object.h"

#include <vector>

namespace Corvane {

class CPDFCore;

// Every object that the file would have if it were written now, each once.
std::vector<DOCDRV::CBaseObject*> ObjectsOfFile(CPDFCore& core);

// Those of a class.
template <class Class>
std::vector<Class*> ObjectsOfFile(CPDFCore& core)
{
    std::vector<Class*> found;
    for (DOCDRV::CBaseObject* const object : ObjectsOfFile(core)) {
        if (auto* const typed = dynamic_cast<Class*>(object)) found.push_back(typed);
    }
    return found;
}

} // namespace Corvane
