#pragma once

#include "core/base_object.h"
#include "core/random.h"

#include <string>
#include <string_view>
#include <utility>

namespace DOCDRV {

// An object that pages and templates list by name in their resources. The name has its "/", or is empty
// as long as the resource has none.
class CBaseResource : public CBaseObject
{
public:
    const std::string& Name() const { return m_name; }
    void SetName(std::string name) { m_name = std::move(name); }

    // A name that no other resource has, with two letters for its kind.
    void SetRandomName(std::string_view kind, NameGenerator& names)
    {
        m_name = '/';
        m_name.append(kind).append(names.Letters());
    }

    // The name for content that refers to the resource, which thereby becomes a part of the file.
    const std::string& UseName()
    {
        SetUsed();
        return m_name;
    }

    void Reset() override
    {
        CBaseObject::Reset();
        m_name.clear();
    }

private:
    std::string m_name;
};

} // namespace DOCDRV
