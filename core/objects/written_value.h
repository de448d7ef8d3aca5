#pragma once

#include "core/objects/base_object.h"

#include <functional>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

namespace DOCDRV {

class CComprStream;

// Looks at what an object will write without its class interpreting it: all of one that is written as it was read, and
// the kept entries of others. It follows references, and whatever isn't there is an empty value.
//
//     CWrittenValue(font)["/FontDescriptor"]["/FontName"].Name()
class CWrittenValue
{
public:
    CWrittenValue() = default;
    explicit CWrittenValue(const CBaseObject& object);
    explicit CWrittenValue(const TKeptValue& value);

    explicit operator bool() const { return m_entries || (m_value && m_value->index() != 0); }
    bool IsDictionary() const { return m_entries != nullptr; }
    bool IsStream() const { return m_object && StreamOf(*m_object); }

    CWrittenValue operator[](std::string_view key) const;
    std::span<const TKeptEntry> Entries() const;
    // The first item of an array, and of other values the value itself.
    CWrittenValue First() const;
    // With its "/".
    std::string_view Name() const;
    std::span<const uint8_t> String() const;

    // The data of an object that is a plain stream or is written as it was read. Null for all others.
    static const CComprStream* StreamOf(const CBaseObject& object);

private:
    void Take(const TKeptValue& value);

    const CBaseObject* m_object = nullptr;
    const TKeptValue* m_value = nullptr;
    const std::vector<TKeptEntry>* m_entries = nullptr;
};

// Visits the dictionaries of such values of an object, at whatever depth and outer ones first, so that they can change.
void ForEachDictionary(CBaseObject& object, const std::function<void(std::vector<TKeptEntry>&)>& visit);
// Visits all such values.
void ForEachValue(const CBaseObject& object, const std::function<void(const TKeptValue&)>& visit);

} // namespace DOCDRV
