#pragma once

#include "core/graphics/packed_color.h"
#include "core/objects/base_object.h"
#include "core/syntax/stream.h"

#include <corvane.h>
#include <cstdint>
#include <functional>
#include <span>
#include <string_view>

namespace DOCDRV {
class CString;
}

namespace Corvane {

// Writes the entries of an object's dictionary, but none that the object has kept from a file. So an imported object
// can have its members filled and is still written as it was read; whoever changes a member removes the kept entry.
class CEntryWriter
{
public:
    CEntryWriter(CPDFWriter& writer, const DOCDRV::CBaseObject& object) : m_writer(writer), m_object(object) {}

    CPDFWriter& Writer() const { return m_writer; }
    const DOCDRV::CBaseObject& Object() const { return m_object; }
    DOCDRV::CStream& Out() const;
    bool IsKept(std::string_view key) const { return !m_isInside && m_object.FindEntry(key); }

    void Boolean(std::string_view key, bool value);
    void Integer(std::string_view key, int64_t value);
    void Real(std::string_view key, double value);
    void Rect(std::string_view key, const TFloatRect& rect);
    void Rect(std::string_view key, const TRect& rect);
    void String(std::string_view key, std::span<const uint8_t> bytes);
    void Value(std::string_view key, const DOCDRV::TKeptValue& value);

    // These write nothing for what is empty, out of range, no colour, or not in the file. Names begin with "/".
    void Text(std::string_view key, const DOCDRV::CString& text);
    void Name(std::string_view key, std::string_view name);
    void Choice(std::string_view key, std::span<const std::string_view> names, int32_t choice);
    void Numbers(std::string_view key, std::span<const float> numbers);
    void Color(std::string_view key, DOCDRV::TPackedColor color);
    void Reference(std::string_view key, const DOCDRV::CBaseObject* object);

    // An array of those objects that are in the file, even if none is.
    void References(std::string_view key, std::span<DOCDRV::CBaseObject* const> objects);
    // A dictionary with the entries that the function writes, and behind them those given.
    void Dictionary(std::string_view key, const std::function<void()>& write,
                    const std::vector<DOCDRV::TKeptEntry>& kept = {});

private:
    bool Begin(std::string_view key);

    CPDFWriter& m_writer;
    const DOCDRV::CBaseObject& m_object;
    bool m_isInside = false;
};

// Whether other objects can refer to it.
inline bool IsInFile(const DOCDRV::CBaseObject* object)
{
    return object && object->IsUsed() && object->IsNumbered();
}

} // namespace Corvane
