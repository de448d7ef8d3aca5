#include "pdf/import/importer.h"

#include "core/base/restore.h"
#include "core/errors/work_limits.h"
#include "core/objects/as_read.h"
#include "core/objects/stream_obj.h"
#include "core/objects/unknown_obj.h"
#include "core/parser/pdf_file.h"
#include "image/jbig2/globals.h"
#include "pdf/color/color_space.h"
#include "pdf/import/classify.h"
#include "pdf/import/colors.h"
#include "pdf/import/destinations.h"

#include <algorithm>
#include <unordered_set>

namespace Corvane {

using namespace DOCDRV;

namespace {

struct TDecodedGlobals {
    std::shared_ptr<CJB2Cache> Cache = std::make_shared<CJB2Cache>();
};

// What the writer says about a stream itself.
bool DescribesData(std::string_view key, TStreamKind kind)
{
    return key == "/Length" || key == "/Filter" || key == "/DecodeParms" ||
           (kind == TStreamKind::Metadata && (key == "/Type" || key == "/Subtype"));
}

// Of a value that is neither an array nor a dictionary, what it takes beside its place.
uint64_t SizeOf(const TKeptValue& value)
{
    const auto* const string = std::get_if<TKeptString>(&value);
    return string ? string->Data.size() : 0;
}

} // namespace

CImporter::CImporter(CPDFCore& core, CPDFFile& file, TObjects& objects) : m_core(core), m_file(file), m_objects(objects)
{}

const CFileValue& CImporter::Catalog() const
{
    return m_file.Catalog();
}

CBaseObject* CImporter::FindObject(const CFileValue& value) const
{
    const TSlot* const slot = m_slots.Find(value.ObjectNumber());
    return slot ? slot->Link.Object() : nullptr;
}

CBaseObject* CImporter::FindLasting(const CFileValue& value) const
{
    const TSlot* const slot = m_slots.Find(value.ObjectNumber());
    return slot && slot->IsLasting ? slot->Link.Object() : nullptr;
}

CBaseObject* CImporter::MakeOnce(const CFileValue& value, const std::type_info& type,
                                 const std::function<CBaseObject*()>& make)
{
    if (value.ObjectNumber() == 0) return TryMake(value, make);
    TSlot& slot = m_slots[value.ObjectNumber()];
    if (slot.IsMaking || slot.FailedAs == &type || (slot.Link.Object() && !slot.IsCarried)) return nullptr;

    const Restore before(slot.IsMaking);
    slot.IsMaking = true;
    CBaseObject* const object = TryMake(value, make);
    if (object)
        RecordLasting(value, *object);
    else
        slot.FailedAs = &type;
    return object;
}

CBaseObject* CImporter::TryMake(const CFileValue& value, const std::function<CBaseObject*()>& make)
{
    if (!value) return nullptr;
    const Restore before(m_depth);
    try {
        const bool isNested = ++m_depth > 1 && value.ObjectNumber() == 0;
        if (m_depth > kMaxDepth || (isNested && ++m_nestedCount > Limits::kNestedValues.For(m_slots.Size())))
            throw CDrvException(Error::RecursionTooDeep);
        CBaseObject* const object = make();
        if (object) object->SetUsed();
        return object;
    } catch (const CStoppedException&) {
        throw;
    } catch (const CDrvException& error) {
        if (!IsDamage(error)) throw;
        Log(error.Code(), value);
        return nullptr;
    }
}

void CImporter::Record(const CFileValue& value, CBaseObject& object)
{
    if (value.ObjectNumber() == 0) return;
    TSlot& slot = m_slots[value.ObjectNumber()];
    object.TakePlace(slot.Link);
    slot.IsCarried = slot.IsLasting = false;
}

void CImporter::RecordLasting(const CFileValue& value, CBaseObject& object)
{
    Record(value, object);
    if (value.ObjectNumber() != 0) m_slots[value.ObjectNumber()].IsLasting = true;
}

void CImporter::RecordCarried(const CFileValue& value, CBaseObject& object)
{
    RecordLasting(value, object);
    if (value.ObjectNumber() != 0) m_slots[value.ObjectNumber()].IsCarried = true;
}

TKeptLink CImporter::Link(const CFileValue& value)
{
    return value.ObjectNumber() == 0 ? TKeptLink() : m_slots[value.ObjectNumber()].Link;
}

TKeptLink CImporter::Follow(int32_t number)
{
    TSlot& slot = m_slots[number];
    if (!std::exchange(slot.IsListed, true)) m_followed.push_back(number);
    return slot.Link;
}

CBaseObject* CImporter::Object(const CFileValue& value)
{
    if (FindObject(value)) return FindLasting(value);
    if (!value || HasOwner(m_file, value)) return nullptr;
    CBaseObject* const object = ImportByOwnClass(*this, value);
    return object ? object : Carry(value);
}

CBaseObject* CImporter::Carry(const CFileValue& value)
{
    if (FindObject(value)) return FindLasting(value);
    if (!value) return nullptr;
    CBaseObject* object = nullptr;
    if (value.IsStream()) {
        auto& stream = Own(std::make_unique<CStreamObj>());
        RecordLasting(value, stream);
        stream.Stream = Stream(value);
        if (value.StreamKind() == TStreamKind::Ordinary)
            stream.KeptEntries() = KeepEntries(value);
        else
            KeepAsRead(stream, value); // only this form knows the kind
        object = &stream;
    } else {
        auto& unknown = Own(std::make_unique<CUnknownObj>());
        RecordLasting(value, unknown);
        unknown.Value = KeepContent(value);
        object = &unknown;
    }
    object->SetUsed();
    if (value.ObjectNumber() != 0) m_slots[value.ObjectNumber()].IsCarried = true;
    return object;
}

TKeptValue CImporter::Keep(const CFileValue& value)
{
    if (value.ObjectNumber() != 0) return Follow(value.ObjectNumber());
    // Its own values may hold another one, so their depths add up on the stack.
    const bool isSpotColor = m_valueDepth < kMaxDepth && IsSpeltOutSpotColor(value);
    CBaseObject* const spotColor = isSpotColor ? ImportColorSpace(*this, value) : nullptr;
    return spotColor ? spotColor : KeepContent(value);
}

bool CImporter::MayMake(uint64_t bytes, const CFileValue& value)
{
    return m_file.MayCopy(bytes, value.ObjectNumber());
}

TKeptValue CImporter::KeepContent(const CFileValue& value)
{
    const Restore before(m_valueDepth);
    ++m_valueDepth;
    if (value.IsDictionary()) return TKeptDictionary{KeepEntries(value)};
    if (!value.IsArray()) return MayMake(SizeOf(value.Raw()), value) ? value.Raw() : TKeptValue();
    if (!MayMake(value.Size() * sizeof(TKeptValue), value)) return {};
    TKeptArray array;
    array.Items.reserve(value.Size());
    for (size_t i = 0; i < value.Size(); ++i) array.Items.push_back(Keep(value[i]));
    return array;
}

std::vector<TKeptEntry> CImporter::KeepEntries(const CFileValue& dictionary, TKeys except)
{
    if (!dictionary.IsDictionary()) return {};
    const auto& entries = std::get<TKeptDictionary>(dictionary.Raw()).Entries;
    const bool isStream = dictionary.IsStream();
    const TStreamKind kind = isStream ? dictionary.StreamKind() : TStreamKind::Ordinary;
    const auto isKept = [&](const TKeptEntry& entry) {
        return std::ranges::find(except, entry.Key) == except.end() && !(isStream && DescribesData(entry.Key, kind));
    };

    std::vector<TKeptEntry> kept;
    if (!MayMake(entries.size() * sizeof(TKeptEntry), dictionary)) return kept;
    kept.reserve(static_cast<size_t>(std::ranges::count_if(entries, isKept)));
    for (const TKeptEntry& entry : entries) {
        if (!isKept(entry)) continue;
        const CFileValue value = dictionary.Part(entry.Value);
        const bool isDestination = entry.Key == "/Dest" || (entry.Key == "/D" && dictionary["/S"].Is("/GoTo"));
        kept.push_back({entry.Key, isDestination ? KeepDestination(*this, value) : Keep(value)});
    }
    return kept;
}

void CImporter::KeepMissingEntries(CBaseObject& object, const CFileValue& dictionary, TKeys except)
{
    std::unordered_set<std::string> present;
    for (const TKeptEntry& entry : object.KeptEntries()) present.insert(entry.Key);
    for (TKeptEntry& entry : KeepEntries(dictionary, except)) {
        if (!present.contains(entry.Key)) object.KeptEntries().push_back(std::move(entry));
    }
}

void CImporter::KeepAsRead(CBaseObject& object, const CFileValue& value)
{
    TAsRead asRead{KeepContent(value)};
    if (value.IsStream()) {
        asRead.Stream = std::make_unique<CComprStream>(Stream(value));
        asRead.Kind = value.StreamKind();
    }
    object.SetAsRead(std::move(asRead));
    object.SetUsed();
}

void CImporter::KeepAsRead(CBaseObject& object, const CFileValue& value, TKeys classKeys)
{
    KeepAsRead(object, value);
    KeepEntries(object, value, classKeys);
}

CComprStream CImporter::Stream(const CFileValue& value)
{
    return value.Stream([&](const CFileValue& parameter, TFilterKind kind) -> CBaseObject* {
        if (kind != TFilterKind::JBIG2) return parameter.IsStream() ? nullptr : Carry(parameter);
        auto* const globals = ImportStream<CJBIG2Globals>(*this, parameter);
        if (globals) globals->Cache = State<TDecodedGlobals>().Cache;
        return globals;
    });
}

void CImporter::Complete()
{
    // What was put off comes first: it knows the classes of many objects that don't tell their own.
    while (!m_later.empty() || !m_followed.empty()) {
        if (m_later.empty()) {
            const CFileValue value(m_file, m_followed.front());
            m_followed.pop_front();
            Object(value);
        } else {
            const auto work = std::move(m_later.front());
            m_later.pop_front();
            work();
        }
    }
}

void CImporter::Log(std::string_view text, const CFileValue& where)
{
    m_file.Log().Add(text, where.ObjectNumber() != 0 ? where.ObjectNumber() : -1);
}

void CImporter::Log(int32_t code, const CFileValue& where)
{
    Log(LogText(code), where);
}

} // namespace Corvane
