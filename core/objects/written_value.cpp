/*
 * Gives a view of the values that an object will write, and walks through them for reading or
 * changing. WholeValueOf decides where they are: in the value as it was read, in that of an
 * unknown object or resource, or, when it returns null, in the kept entries alone. A CWrittenValue
 * holds pointers into that data and copies nothing, so it must not outlive the object or a change
 * of its entries. Each step of a lookup yields another such view, empty if nothing was found.
 */
#include "core/objects/written_value.h"

#include "core/objects/as_read.h"
#include "core/objects/stream_obj.h"
#include "core/objects/unknown_obj.h"

#include <type_traits>

namespace DOCDRV {

namespace {

// The value that is all of an object, null for one that its class writes.
template <class Object>
auto* WholeValueOf(Object& object)
{
    constexpr bool kIsConst = std::is_const_v<Object>;
    // Asked first, because a value as it was read takes precedence over whatever class the object
    // has.
    if (object.AsRead()) return &object.AsRead()->Value;
    if (auto* const unknown = dynamic_cast<std::conditional_t<kIsConst, const CUnknownObj, CUnknownObj>*>(&object))
        return &unknown->Value;
    auto* const resource = dynamic_cast<std::conditional_t<kIsConst, const CUnknownRes, CUnknownRes>*>(&object);
    return resource ? &resource->Value : nullptr;
}

void VisitDictionaries(TKeptValue& value, const std::function<void(std::vector<TKeptEntry>&)>& visit)
{
    if (auto* const array = std::get_if<TKeptArray>(&value)) {
        // Only arrays and dictionaries are descended into. A reference to another object ends the
        // descent, so circles among objects do no harm here.
        for (TKeptValue& item : array->Items) VisitDictionaries(item, visit);
    } else if (auto* const dictionary = std::get_if<TKeptDictionary>(&value)) {
        // The visitor may add or remove entries, so it runs before the loop takes its iterators.
        // Entries that it adds are then visited as well.
        visit(dictionary->Entries);
        for (TKeptEntry& entry : dictionary->Entries) VisitDictionaries(entry.Value, visit);
    }
}

void VisitValues(const TKeptValue& value, const std::function<void(const TKeptValue&)>& visit)
{
    visit(value);
    if (const auto* const array = std::get_if<TKeptArray>(&value)) {
        for (const TKeptValue& item : array->Items) VisitValues(item, visit);
    } else if (const auto* const dictionary = std::get_if<TKeptDictionary>(&value)) {
        for (const TKeptEntry& entry : dictionary->Entries) VisitValues(entry.Value, visit);
    }
}

} // namespace

CWrittenValue::CWrittenValue(const CBaseObject& object) : m_object(&object)
{
    // Without a whole value, m_value stays null and only the kept entries can be looked up.
    if (const TKeptValue* const value = WholeValueOf(object))
        Take(*value);
    else
        m_entries = &object.KeptEntries();
}

CWrittenValue::CWrittenValue(const TKeptValue& value)
{
    // A reference is replaced by a view of its object, which also sets m_object and so lets
    // IsStream work. An object that isn't in use, or a link, leaves the view empty.
    const CBaseObject* const object = ObjectOf(value);
    if (object && object->IsUsed())
        *this = CWrittenValue(*object);
    else if (!object && !std::holds_alternative<TKeptLink>(value))
        Take(value);
}

void CWrittenValue::Take(const TKeptValue& value)
{
    m_value = &value;
    // For other kinds of values m_entries stays null, which makes a lookup by key give an empty
    // view.
    if (const auto* const dictionary = std::get_if<TKeptDictionary>(&value)) m_entries = &dictionary->Entries;
}

CWrittenValue CWrittenValue::operator[](std::string_view key) const
{
    const TKeptValue* const value = m_entries ? FindEntry(*m_entries, key) : nullptr;
    return value ? CWrittenValue(*value) : CWrittenValue();
}

std::span<const TKeptEntry> CWrittenValue::Entries() const
{
    return m_entries ? *m_entries : std::span<const TKeptEntry>();
}

CWrittenValue CWrittenValue::First() const
{
    // For an empty view m_value is null, which std::get_if accepts and answers with null. An empty
    // array gives itself, not an empty view.
    const auto* const array = std::get_if<TKeptArray>(m_value);
    return array && !array->Items.empty() ? CWrittenValue(array->Items.front()) : *this;
}

std::string_view CWrittenValue::Name() const
{
    const auto* const name = std::get_if<TKeptName>(m_value);
    return name ? name->Text : std::string_view();
}

std::span<const uint8_t> CWrittenValue::String() const
{
    const auto* const string = std::get_if<TKeptString>(m_value);
    return string ? string->Data : std::span<const uint8_t>();
}

const CComprStream* CWrittenValue::StreamOf(const CBaseObject& object)
{
    // Null when the object was read without a stream, whatever its class is.
    if (object.AsRead()) return object.AsRead()->Stream.get();
    if (const auto* const stream = dynamic_cast<const CStreamObj*>(&object)) return &stream->Stream;
    const auto* const resource = dynamic_cast<const CStreamRes*>(&object);
    return resource ? &resource->Stream : nullptr;
}

void ForEachDictionary(CBaseObject& object, const std::function<void(std::vector<TKeptEntry>&)>& visit)
{
    if (TKeptValue* const value = WholeValueOf(object)) VisitDictionaries(*value, visit);
    // The kept entries are a dictionary without a TKeptValue around it, so they are passed on
    // separately, even when there are none.
    visit(object.KeptEntries());
    for (TKeptEntry& entry : object.KeptEntries()) VisitDictionaries(entry.Value, visit);
}

void ForEachValue(const CBaseObject& object, const std::function<void(const TKeptValue&)>& visit)
{
    // The kept entries are visited in addition to a whole value, not instead of it.
    if (const TKeptValue* const value = WholeValueOf(object)) VisitValues(*value, visit);
    for (const TKeptEntry& entry : object.KeptEntries()) VisitValues(entry.Value, visit);
}

} // namespace DOCDRV
