/*
 * Writes dictionary entries one by one to the writer's stream, leaving out those whose keys the
 * object has kept from a file. Begin writes the key, and its callers add the value only when it
 * returns true; methods that pass the key on to a helper ask IsKept instead. The kept entries
 * themselves aren't written here, except those given to Dictionary.
 */
#include "pdf/writer/entry_writer.h"

#include "core/base/restore.h"
#include "core/crypto/encrypt.h"
#include "pdf/writer/write_array.h"
#include "pdf/writer/writer.h"

#include <iterator>

namespace Corvane {

using namespace DOCDRV;

CStream& CEntryWriter::Out() const
{
    return m_writer.Out();
}

bool CEntryWriter::Begin(std::string_view key)
{
    if (IsKept(key)) return false;
    Out().Printf("%n", key);
    return true;
}

void CEntryWriter::Boolean(std::string_view key, bool value)
{
    if (Begin(key)) Out().Write(value ? " true" : " false");
}

void CEntryWriter::Integer(std::string_view key, int64_t value)
{
    if (Begin(key)) Out().Printf(" %d", value);
}

void CEntryWriter::Real(std::string_view key, double value)
{
    if (Begin(key)) Out().Printf(" %f", value);
}

void CEntryWriter::Rect(std::string_view key, const TFloatRect& rect)
{
    if (Begin(key)) Out().Printf("[%f %f %f %f]", rect.Left, rect.Bottom, rect.Right, rect.Top);
}

void CEntryWriter::Rect(std::string_view key, const TRect& rect)
{
    if (Begin(key)) Out().Printf("[%.9f %.9f %.9f %.9f]", rect.Left, rect.Bottom, rect.Right, rect.Top);
}

void CEntryWriter::String(std::string_view key, std::span<const uint8_t> bytes)
{
    if (Begin(key)) m_writer.Security().WriteString(Out(), bytes, m_object.Reference());
}

void CEntryWriter::Value(std::string_view key, const TKeptValue& value)
{
    if (Begin(key)) m_writer.WriteKeptValue(value, m_object.Reference());
}

void CEntryWriter::Text(std::string_view key, const CString& text)
{
    if (!text.IsEmpty()) String(key, text.PdfBytes());
}

void CEntryWriter::Name(std::string_view key, std::string_view name)
{
    // A lone "/" is an empty name. It's tested before Begin, which would leave a key without a
    // value.
    if (name.size() > 1 && Begin(key)) Out().Printf("%n", name);
}

void CEntryWriter::Choice(std::string_view key, std::span<const std::string_view> names, int32_t choice)
{
    // With three names, 0 to 2 are valid; -1 and 3 write nothing.
    if (choice >= 0 && choice < std::ssize(names)) Name(key, names[static_cast<size_t>(choice)]);
}

void CEntryWriter::Numbers(std::string_view key, std::span<const float> numbers)
{
    // WriteArray gets the key to write, so Begin would put it there twice.
    if (!IsKept(key)) WriteArray(Out(), key, numbers);
}

void CEntryWriter::Color(std::string_view key, TPackedColor color)
{
    if (color != TPackedColor{PDF_NO_COLOR} && !IsKept(key)) WritePackedColorArray(Out(), key, color);
}

void CEntryWriter::Reference(std::string_view key, const CBaseObject* object)
{
    if (!IsKept(key)) m_writer.WriteReference(key, object);
}

void CEntryWriter::References(std::string_view key, std::span<CBaseObject* const> objects)
{
    if (!Begin(key)) return;
    std::string_view separator;
    Out().Put('[');
    for (const CBaseObject* const object : objects) {
        // The separator is empty for the first object that gets here and a blank for later ones,
        // so skipped objects leave no gap.
        if (IsInFile(object)) Out().Printf("%s%R", std::exchange(separator, " "), object->Reference());
    }
    Out().Put(']');
}

void CEntryWriter::Dictionary(std::string_view key, const std::function<void()>& write,
                              const std::vector<TKeptEntry>& kept)
{
    if (!Begin(key)) return;
    // Keys in the inner dictionary aren't the object's own, so IsKept must not look for them
    // there. The old value comes back even if write throws, and stays true when dictionaries are
    // nested.
    const Restore level(m_isInside);
    m_isInside = true;
    Out().Write("<<");
    write();
    m_writer.WriteKeptEntries(kept, m_object.Reference());
    Out().Write(">>");
}

} // namespace Corvane
