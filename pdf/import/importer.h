#pragma once

#include "core/parser/file_value.h"
#include "core/syntax/object_table.h"
#include "pdf/ground/core.h"

#include <any>
#include <cstdint>
#include <deque>
#include <functional>
#include <initializer_list>
#include <memory>
#include <string_view>
#include <typeinfo>
#include <unordered_map>
#include <vector>

namespace Corvane {

using DOCDRV::CFileValue;

// Makes objects of one document from the values of one file, each once however many refer to it.
//
// A class that is written as it was read, and filled only for those who ask about it:
//
//     return importer.Once<CPDFGroup>(value, [&] {
//         auto& group = importer.Own(std::make_unique<CPDFGroup>());
//         group.ColorSpace = ImportColorSpace(importer, value["/CS"]);
//         importer.KeepAsRead(group, value, {"/S", "/CS"});
//         return &group;
//     });
//
// One that the host edits calls KeepEntries instead, and writes the rest itself.
//
// Every reference in a kept value becomes a link to the place that its object has here. What it refers to is imported
// later, from a work list, unless it has an owner: pages, annotations, fields, beads, bookmarks and structure elements
// come only with their owners, or one page would bring in the whole file.
class CImporter
{
public:
    using TKeys = std::initializer_list<std::string_view>;
    using TObjects = std::vector<std::unique_ptr<DOCDRV::CBaseObject>>;

    // The objects that no area takes go into the list.
    CImporter(CPDFCore& core, DOCDRV::CPDFFile& file, TObjects& objects);

    CPDFCore& Core() const { return m_core; }
    template <class Area>
    Area& In() const
    {
        return m_core.In<Area>();
    }
    DOCDRV::CPDFFile& File() const { return m_file; }
    const CFileValue& Catalog() const;

    // The object of a class for a value, made by the function unless there is one already, and in use. It lives as long
    // as the document. The function answers null, or throws a CDrvException for the log, when the class can't take the
    // value. Null too for a value that is null, has become another class, leads to itself, or lies more than 32 such
    // calls deep.
    template <class Class, class Make>
    Class* Once(const CFileValue& value, const Make& make)
    {
        if (auto* const known = dynamic_cast<Class*>(FindLasting(value))) return known;
        return static_cast<Class*>(MakeOnce(value, typeid(Class), [&]() -> DOCDRV::CBaseObject* { return make(); }));
    }
    // The object that was made of a value, if it's of that class and still there.
    template <class Class = DOCDRV::CBaseObject>
    Class* Find(const CFileValue& value) const
    {
        return dynamic_cast<Class*>(FindObject(value));
    }
    // Lets references to a value lead to an object that wasn't made by Once. It may stand for several values. Only
    // links follow it, as it may end before the document; the second is for one that doesn't.
    void Record(const CFileValue& value, DOCDRV::CBaseObject& object);
    void RecordLasting(const CFileValue& value, DOCDRV::CBaseObject& object);
    // The same for one without a class, which gives way to one that has.
    void RecordCarried(const CFileValue& value, DOCDRV::CBaseObject& object);
    // To whatever is made of a value, now or later. It imports nothing.
    DOCDRV::TKeptLink Link(const CFileValue& value);

    // The object for any value, of the class that it says it has or without one. Null for null, for what has an
    // owner and wasn't brought by it, and for what may end before the document, as a page does.
    DOCDRV::CBaseObject* Object(const CFileValue& value);
    // The same without asking for a class or an owner: a CStreamObj or a CUnknownObj, unless it has an object already.
    DOCDRV::CBaseObject* Carry(const CFileValue& value);

    // Takes an object that belongs to no area. It lives as long as the document.
    template <class Class>
    Class& Own(std::unique_ptr<Class> object)
    {
        return static_cast<Class&>(*m_objects.emplace_back(std::move(object)));
    }

    // A value as it will be written again. An object of the file stays a reference.
    DOCDRV::TKeptValue Keep(const CFileValue& value);
    // The entries of a dictionary but for some keys, and for those that describe the data of a stream.
    std::vector<DOCDRV::TKeptEntry> KeepEntries(const CFileValue& dictionary, TKeys except = {});
    // Makes them the kept entries of an object whose class writes the other keys.
    void KeepEntries(DOCDRV::CBaseObject& object, const CFileValue& dictionary, TKeys except)
    {
        object.KeptEntries() = KeepEntries(dictionary, except);
    }
    // The same for one that may have kept entries already, which stay.
    void KeepMissingEntries(DOCDRV::CBaseObject& object, const CFileValue& dictionary, TKeys except);
    // Has an object written as the value was read, with its stream, until it's changed.
    void KeepAsRead(DOCDRV::CBaseObject& object, const CFileValue& value);
    // The same, and for the time after that it keeps the entries that its class doesn't write.
    void KeepAsRead(DOCDRV::CBaseObject& object, const CFileValue& value, TKeys classKeys);
    // The data of a stream, which stays in the file.
    DOCDRV::CComprStream Stream(const CFileValue& value);

    // For what is made anew each time that the file lists it: false, and logged, once that takes too much memory.
    bool MayMake(uint64_t bytes, const CFileValue& value);

    // Puts off work that could lead on without end, such as the resources of a form, until Complete.
    void Later(std::function<void()> work) { m_later.push_back(std::move(work)); }
    // Does what was put off, and imports what kept values refer to. Every function of the host ends with it.
    void Complete();

    // Tells the error log of damage, once for each text or code.
    void Log(std::string_view text, const CFileValue& where = {});
    void Log(int32_t code, const CFileValue& where = {});

    // What a part of the import remembers about this file, in a struct of its own that is made at the first call.
    template <class Struct>
    Struct& State()
    {
        std::any& state = m_states[&kStateOf<Struct>];
        if (!state.has_value()) state.emplace<Struct>();
        return std::any_cast<Struct&>(state);
    }

private:
    struct TSlot {
        DOCDRV::TKeptLink Link;
        const std::type_info* FailedAs = nullptr;
        bool IsListed = false;  // on the work list, now or before
        bool IsMaking = false;  // in a call of Once
        bool IsCarried = false; // its object has no class, and gives way to one that has
        bool IsLasting = false; // its object lives as long as the document
    };

    DOCDRV::CBaseObject* FindObject(const CFileValue& value) const;
    DOCDRV::CBaseObject* FindLasting(const CFileValue& value) const;
    DOCDRV::CBaseObject* MakeOnce(const CFileValue& value, const std::type_info& type,
                                  const std::function<DOCDRV::CBaseObject*()>& make);
    DOCDRV::CBaseObject* TryMake(const CFileValue& value, const std::function<DOCDRV::CBaseObject*()>& make);
    DOCDRV::TKeptLink Follow(int32_t number);
    DOCDRV::TKeptValue KeepContent(const CFileValue& value);

    static constexpr int kMaxDepth = 32;
    template <class Struct>
    static constexpr char kStateOf = 0; // whose address tells the structs apart

    CPDFCore& m_core;
    DOCDRV::CPDFFile& m_file;
    TObjects& m_objects;
    DOCDRV::ObjectTable<TSlot> m_slots;
    std::deque<int32_t> m_followed;
    std::deque<std::function<void()>> m_later;
    std::unordered_map<const void*, std::any> m_states;
    int m_depth = 0;      // of calls of Once
    int m_valueDepth = 0; // of the arrays and dictionaries that are being kept
    uint64_t m_nestedCount = 0;
};

// A stream as an object of a class that needs no more than its data.
template <class Class>
Class* ImportStream(CImporter& importer, const CFileValue& value)
{
    return importer.Once<Class>(value, [&]() -> Class* {
        if (!value.IsStream()) return nullptr;
        Class& object = importer.Own(std::make_unique<Class>());
        object.Stream = importer.Stream(value);
        importer.KeepEntries(object, value, {});
        return &object;
    });
}

} // namespace Corvane
