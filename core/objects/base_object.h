#pragma once

#include "core/base/bytes.h"
#include "core/syntax/object_ref.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

namespace Corvane {
class CPDFWriter;
}

namespace DOCDRV {

class CBaseObject;
struct TAsRead;
struct TKeptEntry;

// A value of a dictionary that the library doesn't interpret but writes again as it was read.
struct TKeptName {
    std::string Text; // with its "/"
};
struct TKeptString {
    Bytes Data;
};
// Refers to the object that takes a place, which may happen later than the link is made, or never. It leads nowhere
// while the place is empty or its object is gone, and is written as null then.
struct TKeptLink {
    struct TPlace {
        CBaseObject* Object = nullptr;
        int32_t PromisedNumber = 0;   // by a part of the file that was written while the place was empty
        float ScaleX = 1, ScaleY = 1; // of a page, which destinations on it follow
    };
    std::shared_ptr<TPlace> Place = std::make_shared<TPlace>();

    CBaseObject* Object() const { return Place->Object; }
};
struct TKeptArray;
struct TKeptDictionary;
// A TObjectRef is a reference as the parser found it, which means something only together with its file.
using TKeptValue = std::variant<std::monostate, bool, int32_t, double, TKeptName, TKeptString, CBaseObject*, TKeptLink,
                                TObjectRef, TKeptArray, TKeptDictionary>;
struct TKeptArray {
    std::vector<TKeptValue> Items;
};
struct TKeptDictionary {
    std::vector<TKeptEntry> Entries;
};
struct TKeptEntry {
    std::string Key; // with its "/"
    TKeptValue Value;
};

// Base of everything that becomes an object of a PDF file.
//
// Before a document is written, every object in use that the document leads to gets its number; then all
// of them are written, each once. Both walks follow ForEachChild, so what has a number is also written.
class CBaseObject
{
public:
    using Visitor = std::function<void(CBaseObject&)>;

    CBaseObject();
    virtual ~CBaseObject();
    CBaseObject(const CBaseObject&) = delete;
    CBaseObject& operator=(const CBaseObject&) = delete;

    // Visits the objects that this one refers to, in the order in which they are numbered and written.
    // A class with children of its own visits them and then those of its kept entries.
    virtual void ForEachChild(const Visitor& visit) const { VisitKeptObjects(visit); }

    // Writes this object alone, from its header to its end.
    virtual void Write(Corvane::CPDFWriter& writer) = 0;

    // An imported object is written as it was read, in place of what the two methods above say, until whatever changes
    // it drops that form.
    const TAsRead* AsRead() const { return m_asRead.get(); }
    TAsRead* AsRead() { return m_asRead.get(); }
    void SetAsRead(TAsRead asRead);
    void DropAsRead();
    // The children of the form that will be written.
    void ForEachWrittenChild(const Visitor& visit) const;

    // Lets a link, and all that share its place, lead to this object for as long as it lives.
    void TakePlace(const TKeptLink& link);
    int32_t PromisedNumber() const;

    // Whether the rest of the document can still change it, as later pages add characters to a font or become the
    // target of a link. It's then written at the end, even if an object that refers to it is written before.
    virtual bool IsGrowing() const { return false; }

    TObjectRef Reference() const { return m_reference; }
    // Only objects in use are numbered and written.
    bool IsUsed() const { return m_used; }
    void SetUsed(bool used = true) { m_used = used; }
    bool IsNumbered() const { return m_reference.Number != 0; }
    void SetNumber(int32_t number) { m_reference = {number, 0}; }
    bool IsWritten() const { return m_written; }
    void SetWritten() { m_written = true; }
    // Makes it an object that was never written, as an imported one that goes into another document.
    virtual void Reset();

    // Entries of the object's dictionary that came with it from a file.
    std::vector<TKeptEntry>& KeptEntries() { return m_kept; }
    const std::vector<TKeptEntry>& KeptEntries() const { return m_kept; }
    const TKeptValue* FindEntry(std::string_view key) const;
    void SetEntry(std::string_view key, TKeptValue value);
    bool RemoveEntry(std::string_view key);

    // Changes a member that is written under a key. What came from a file for that key gives way to it.
    template <class Member, class Value>
    void Change(Member& member, Value&& value, std::string_view key)
    {
        DropAsRead();
        RemoveEntry(key);
        member = std::forward<Value>(value);
    }

protected:
    void VisitKeptObjects(const Visitor& visit) const;

private:
    void LeavePlaces();

    std::vector<TKeptEntry> m_kept;
    std::unique_ptr<TAsRead> m_asRead;
    std::vector<TKeptLink> m_places;
    TObjectRef m_reference;
    bool m_used = false;
    bool m_written = false;
};

// The object that a value refers to, directly or by a link. Null for all other values.
CBaseObject* ObjectOf(const TKeptValue& value);

// The value of a key, null when there is none.
const TKeptValue* FindEntry(const std::vector<TKeptEntry>& entries, std::string_view key);

// Visits the objects that a value refers to, at whatever depth.
void VisitObjects(const TKeptValue& value, const CBaseObject::Visitor& visit);

} // namespace DOCDRV
