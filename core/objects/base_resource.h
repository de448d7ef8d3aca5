#pragma once

#include "core/objects/base_object.h"

#include <cstdint>
#include <string>
#include <utility>

namespace DOCDRV {

enum class TResourceKind : uint8_t {
    ColorSpace,
    ExtGState,
    Font,
    Pattern,
    Shading,
    Template,
    Image,
    PostScript,
    OptionalContent,
    Properties,
    Unknown, // from a file, and too damaged or unusual for the class of its kind
};

// An object that pages and templates list by name in their resources.
class CBaseResource : public CBaseObject
{
public:
    explicit CBaseResource(TResourceKind kind) : m_kind(kind) {}

    TResourceKind Kind() const { return m_kind; }

    // Begins with "/". Made up at the first call if the resource has none, so that no other has the same. A page where
    // another resource has it nevertheless may know this one by another name.
    const std::string& Name();
    void SetName(std::string name) { m_name = std::move(name); }

private:
    std::string m_name;
    const TResourceKind m_kind;
};

} // namespace DOCDRV
