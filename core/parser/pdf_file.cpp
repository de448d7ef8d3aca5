/*
 * Opens a PDF or FDF file and turns object numbers into parsed values. The constructor begins with
 * the file's own cross-references, and scans the whole file when these, the encryption dictionary
 * or the catalog can't be read. Later, Object asks Cached, which asks Read, which takes the object
 * from its place in the file or from a decoded object stream; a failed read sets m_isDamaged, and
 * in an open file that makes Object call Repair. All of them share m_xref, so whoever replaces its
 * entries or the decryption has to call ForgetObjects, as the caches hold what was read under the
 * old ones.
 */
#include "core/parser/pdf_file.h"

#include "core/base/restore.h"
#include "core/errors/work_limits.h"

#include <algorithm>
#include <unordered_set>
#include <utility>

namespace DOCDRV {

namespace {

constexpr uint64_t kShortestFile = 30;
constexpr uint64_t kLatestHeader = 1024;
constexpr int kMaxIndirections = 32;
constexpr int kFrequent = 8;
constexpr int kFrequentStream = 2; // to decode one again costs more than its memory
constexpr size_t kRecentStreams = 8;

// "1.4" is 14.
int32_t ReadVersion(Scanner in)
{
    // A part that can't be parsed counts as 0. The minor part is cut to 9, so 1.12 gives 19 and
    // doesn't pass for 2.2, which 10 + 12 would give.
    const auto major = in.ParseUInt<uint8_t>().value_or(0);
    const auto minor = in.Accept('.') ? in.ParseUInt<uint8_t>().value_or(0) : 0;
    return major * 10 + std::min<int32_t>(minor, 9);
}

// The raw bytes of one stream, decrypted as they are read. It shares ownership of the source and
// of the decryption, so it needs nothing of the CPDFFile that made it.
class CStoredStream : public TStreamSource
{
public:
    struct TEncryption {
        std::shared_ptr<const CEncrypt> Security;
        TObjectRef Object;
        CFilterChain Filters;
        TStreamKind Kind;
    };

    CStoredStream(std::shared_ptr<CSourceFile> source, uint64_t offset, uint64_t length,
                  std::unique_ptr<TEncryption> encryption)
        : m_source(std::move(source)), m_offset(offset), m_length(length), m_encryption(std::move(encryption))
    {}

    Bytes Read(uint64_t limit) override
    {
        // With a limit of 100, a plain stream of 5000 bytes costs a read of 100. An encrypted one
        // is read and decrypted in full and cut to 100 afterwards.
        if (!m_encryption) return m_source->Read(m_offset, std::min(limit, m_length));
        Bytes data = m_source->Read(m_offset, m_length); // a cipher may need its end
        const auto& [security, object, filters, kind] = *m_encryption;
        security->DecryptStream(data, object, filters, kind);
        if (data.size() > limit) data.resize(static_cast<size_t>(limit));
        return data;
    }
    // The length in the file. Decryption may change the size, so Read can return fewer bytes than
    // this.
    uint64_t Length() const override { return m_length; }

private:
    const std::shared_ptr<CSourceFile> m_source;
    const uint64_t m_offset;
    const uint64_t m_length;
    const std::unique_ptr<TEncryption> m_encryption; // or null
};

} // namespace

// The members are initialized in the order of their declaration, and it matters here: the header
// is read from m_source, and m_reader needs the offset of the header and the log.
CPDFFile::CPDFFile(std::shared_ptr<CSourceFile> source, const TCredentials& credentials, CErrorLog& log, TFormat format)
    : m_source(std::move(source)),
      m_format(format),
      m_header(ReadHeader(*m_source, format)),
      m_log(log),
      m_reader(*m_source, m_header.Offset, m_log),
      m_copies(Limits::kImportedBytes.For(m_source->Size()))
{
    if (m_header.IsDamaged) m_log.Add(Error::InvalidFileHeader);
    if (auto found = ReadCrossReferences(m_reader)) {
        UseCrossReferences(std::move(*found));
        // Nothing can be said about a password while the dictionary that checks it is lost.
        const bool isEncrypted = m_trailer["/Encrypt"].ObjectNumber() != 0;
        // An /Encrypt that refers to an unreadable object has a number but is no dictionary. Then
        // the scan below gets its chance to find it before Unlock is called.
        if (!isEncrypted || m_trailer["/Encrypt"].IsDictionary()) {
            Unlock(credentials);
            // Until m_isOpen is set, Object doesn't repair anything. An object that can't be read
            // on the way to the catalog shows in m_isDamaged instead, and leads to the scan below.
            m_isOpen = FindCatalog() && !m_isDamaged;
        }
    }
    if (m_isOpen) return;

    // The order counts: object streams may be encrypted, so Unlock comes before they are decoded,
    // and the catalog may be a member of one, so it is looked for last.
    UseScan();
    Unlock(credentials);
    AddCompressedObjects();
    if (!FindCatalog()) throw CDrvException(Error::ErrorReadingXref);
    m_isOpen = true;
}

CPDFFile::THeader CPDFFile::ReadHeader(CSourceFile& source, TFormat format)
{
    if (source.Size() < kShortestFile) throw CDrvException(Error::FileTooShort);
    const Bytes start = source.Read(0, kLatestHeader + kShortestFile);
    const std::string_view whole = format == TFormat::PDF ? "%PDF-" : "%FDF-";
    // Some files lack one of the signs around the letters.
    for (const std::string_view word : {whole, whole.substr(0, 4), whole.substr(1)}) {
        // The full sign is searched for in the whole range first, so a damaged one counts only
        // where there is no full one. "%PDF1.4" is found by the second word, "%PDF", and gives
        // version 14 with IsDamaged set.
        const auto mark = std::ranges::search(start, BytesOf(word));
        const auto offset = static_cast<uint64_t>(mark.begin() - start.begin());
        if (!mark.empty() && offset < kLatestHeader)
            return {offset, ReadVersion(Scanner(std::span(mark.end(), start.end()))), word != whole};
    }
    throw CDrvException(Error::InvalidFileHeader);
}

int32_t CPDFFile::Version() const
{
    // The catalog can raise the version of the header but not lower it: 1.4 in the header and /1.7
    // here give 17, the other way round it is 17 too. The name includes its slash, which is
    // skipped.
    const std::string name = m_catalog["/Version"].Name();
    return std::max(m_header.Version, name.empty() ? 0 : ReadVersion(Scanner(std::string_view(name).substr(1))));
}

const CPageList& CPDFFile::Pages()
{
    if (!m_pages) m_pages.emplace(*this);
    return *m_pages;
}

void CPDFFile::UseCrossReferences(TCrossReferences found)
{
    m_xref = std::move(found);
    ForgetObjects();
    // After opening, a repair changes just the places of the objects. Trailer and catalog stay
    // what the callers already got.
    if (m_isOpen) return;

    TKeptDictionary trailer;
    // For each key the first trailer that has it wins. When the first has /Root and the second
    // /Root and /ID, the result is the /Root of the first with the /ID of the second.
    for (const std::string_view key : {"/Root", "/Info", "/ID", "/Encrypt"}) {
        for (const TKeptDictionary& candidate : m_xref.Trailers) {
            const TKeptValue* const value = FindEntry(candidate.Entries, key);
            if (value && !FindEntry(trailer.Entries, key)) trailer.Entries.push_back({std::string(key), *value});
        }
    }
    // A file that lost its trailer must not pass for a plain one.
    if (m_xref.Trailers.empty() && m_xref.EncryptDictionary != 0)
        trailer.Entries.push_back({"/Encrypt", TObjectRef{m_xref.EncryptDictionary, 0}});
    m_trailer = CFileValue(std::move(trailer), this);
}

void CPDFFile::ForgetObjects()
{
    // The counts must go back together with the cache. Cached takes a count of kFrequent as proof
    // that the object is in m_frequent, and would answer null for an entry that kept it.
    for (const auto& [number, object] : m_frequent) {
        if (TXRefEntry* const entry = m_xref.Entries.Find(number)) entry->ReadCount = 0;
    }
    m_recent = {};
    m_frequent.clear();
    DropObjectStreams();
}

void CPDFFile::DropObjectStreams()
{
    m_objectStreams.clear();
    m_recentStreams.clear();
}

void CPDFFile::BeginDocument()
{
    m_reader.RenewBudget();
    m_copies = WorkBudget(Limits::kImportedBytes.For(Size()));
    m_log.TellAgain();
}

void CPDFFile::Unlock(const TCredentials& credentials)
{
    // An earlier decryption is replaced first, so that the encryption dictionary and /ID are read
    // as they stand in the file.
    m_security = std::make_shared<const CEncrypt>();
    const CFileValue dictionary = m_trailer["/Encrypt"];
    // No /Encrypt at all means a plain file. A reference that leads to nothing still goes on to
    // the call below, so that the file isn't taken for a plain one.
    if (!dictionary && dictionary.ObjectNumber() == 0) return;
    m_security = std::make_shared<const CEncrypt>(DOCDRV::Unlock(dictionary, m_trailer["/ID"], credentials));
    ForgetObjects(); // they were read without decrypting
}

bool CPDFFile::FindCatalog()
{
    // Each trial puts its candidate into m_catalog, and the search stops at the first usable one,
    // which therefore stays there.
    const auto isUsable = [&](const CFileValue& catalog) {
        m_catalog = catalog;
        return catalog[m_format == TFormat::PDF ? "/Pages" : "/FDF"].IsDictionary();
    };
    if (isUsable(m_trailer["/Root"])) return true;
    // Before a scan the search ends here, as the constructor answers a failure with the scan,
    // which brings more candidates.
    if (!m_isRepaired) return false;

    std::vector<CFileValue> candidates;
    for (const TKeptDictionary& trailer : m_xref.Trailers) candidates.push_back(CFileValue(trailer, this)["/Root"]);
    const auto catalogs = ObjectsOfType("/Catalog");
    // After the roots of the trailers come the catalogs from the end of the file to its start, as
    // an update is appended and the last one is the newest.
    candidates.insert(candidates.end(), catalogs.rbegin(), catalogs.rend());
    if (std::ranges::any_of(candidates, isUsable)) return true;

    // Pages can be found without their tree.
    const auto other = std::ranges::find_if(candidates, &CFileValue::IsDictionary);
    // A catalog without a usable /Pages will do for a PDF. Without /FDF an FDF file has nothing to
    // offer, so there the answer is no.
    if (other != candidates.end()) m_catalog = *other;
    return other != candidates.end() && m_format == TFormat::PDF;
}

bool CPDFFile::Repair()
{
    // UseScan sets this flag before it reads anything, so an object that fails during the repair
    // can't start another one.
    if (m_isRepaired) return false;
    UseScan();
    AddCompressedObjects();
    return true;
}

void CPDFFile::UseScan()
{
    if (m_format == TFormat::PDF) m_log.Add(Error::ErrorReadingXref); // FDF files need no table
    m_isRepaired = true;
    // Set aside for AddCompressedObjects, which has to follow and restores the entries that the
    // scan didn't find.
    m_listed = std::exchange(m_xref.Entries, {});
    UseCrossReferences(ScanForObjects(m_reader));
}

void CPDFFile::AddCompressedObjects()
{
    // A number is listed once for each copy of the object stream in the file, but only the copy in
    // the table is decoded, and once is enough.
    const std::unordered_set<int32_t> containers(m_xref.ObjectStreams.begin(), m_xref.ObjectStreams.end());
    std::vector<std::pair<int32_t, TXRefEntry>> cut;
    for (const int32_t container : containers) {
        const uint64_t offset = m_xref.Entries[container].Offset;
        const auto stream = DecodeObjectStream(container);
        if (!stream) continue;
        for (const auto& member : stream->Members()) {
            if (stream->IsCut(member)) {
                cut.emplace_back(member.Number, TXRefEntry{offset, container});
                continue;
            }
            // Such an entry would move an object stream into another one, where Cached refuses to
            // look while it decodes.
            if (containers.contains(member.Number)) continue;
            TXRefEntry& entry = m_xref.Entries[member.Number];
            // CutObject names an object that the scan found broken off. Once a whole member has
            // taken its entry, Container is no longer 0 and the entry counts as whole.
            const bool isWhole = member.Number != m_xref.CutObject || entry.Container != 0;
            if (!isWhole) m_log.AddLoss(Error::ErrorReadingObject, member.Number, static_cast<int64_t>(entry.Offset));
            // The later place wins: a member of the object stream at 900 replaces an object at
            // 500, but not one at 1200. An object that is cut gives way wherever it stands.
            if (!isWhole || entry.Offset < offset) entry = {offset, container};
        }
    }
    // Half an object is worth having only where there is no whole one.
    for (const auto& [number, place] : cut) {
        TXRefEntry& entry = m_xref.Entries[number];
        if (entry.IsFree())
            entry = place;
        else if (entry.Offset < place.Offset)
            m_log.AddLoss(Error::ErrorReadingObject, number);
    }
    // What a table knew of and the scan didn't find is either still there or lost, and never just absent.
    std::exchange(m_listed, {}).ForEach([&](int32_t number, const TXRefEntry& entry) {
        // Should nothing be at the old place, Read logs the loss as soon as somebody asks for the
        // object.
        if (!entry.IsFree() && !m_xref.Entries.Find(number)) m_xref.Entries[number] = {entry.Offset, entry.Container};
    });
    // Objects were read while the entries were still changing, so the caches may hold versions
    // that have been replaced.
    ForgetObjects();
}

std::vector<CFileValue> CPDFFile::ObjectsOfType(std::string_view type)
{
    std::vector<std::pair<uint64_t, int32_t>> places;
    m_xref.Entries.ForEach([&](int32_t number, const TXRefEntry& entry) { places.emplace_back(entry.Offset, number); });
    // After a scan the members of an object stream have its offset, so they follow each other,
    // ordered by number.
    std::ranges::sort(places);
    // What nobody refers to may be damaged.
    const Restore isOpen(m_isOpen), isDamaged(m_isDamaged);
    // With this off, Object can't start a repair in the middle of the loop. The old state of
    // m_isDamaged comes back at the end, so that a failure in here doesn't cause one later either.
    m_isOpen = false;
    std::vector<CFileValue> found;
    for (const auto& [offset, number] : places) {
        if (CFileValue(*this, number)["/Type"].Is(type)) found.emplace_back(*this, number);
    }
    return found;
}

CPDFFile::TObjectPtr CPDFFile::Object(int32_t number)
{
    // Follows a reference to a reference. The limit ends circles, such as 5 that refers to 6 and 6
    // that refers to 5, with null.
    for (int step = 0; step < kMaxIndirections; ++step) {
        TObjectPtr object = Cached(number);
        // The object is looked up again, as the repair may have found it elsewhere. While an
        // object stream is decoded there is no repair: it would clear m_objectStreams, and
        // ObjectStream still holds a reference into it.
        if (!object && m_isDamaged && m_isOpen && !m_isDecodingObjects && Repair()) object = Cached(number);
        const auto reference = object ? std::get_if<TObjectRef>(&object->Value) : nullptr;
        if (!reference) return object;
        number = reference->Number;
    }
    m_log.Add(Error::RecursionTooDeep, number);
    return nullptr;
}

// The object must not be null. Its count and its place in m_frequent are set together, because
// Cached relies on the one for the other.
void CPDFFile::Pin(TObjectPtr object)
{
    const int32_t number = object->Reference.Number;
    TXRefEntry* const entry = m_xref.Entries.Find(number);
    if (!entry) return;
    entry->ReadCount = kFrequent;
    m_frequent[number] = std::move(object);
}

CPDFFile::TObjectPtr CPDFFile::Cached(int32_t number)
{
    TXRefEntry* const entry = m_xref.Entries.Find(number);
    if (!entry || entry->IsFree()) return nullptr;
    // What describes an object stream can't be in one.
    if (entry->Container != 0 && m_isDecodingObjects) return nullptr;
    if (entry->ReadCount == kFrequent) return m_frequent[number];
    // Numbers with the same remainder share a place: 7 and 519 both use place 7 of 512, and the
    // one read last stays. That's why the number is compared before the object is used.
    TObjectPtr& recent = m_recent[static_cast<size_t>(number) % m_recent.size()];
    if (recent && recent->Reference.Number == number) return recent;

    recent = Read(number, *entry);
    // Failed reads count too. Null in m_recent is tried again, but the eighth null goes to
    // m_frequent and is then the answer without another read.
    if (++entry->ReadCount == kFrequent) m_frequent[number] = recent;
    return recent;
}

CPDFFile::TObjectPtr CPDFFile::Read(int32_t number, const TXRefEntry& entry)
{
    if (entry.Container != 0) {
        const auto stream = ObjectStream(entry.Container);
        if (const auto member = stream ? stream->Find(number) : nullptr) {
            // Members have generation 0 by definition. Their strings aren't decrypted, as that was
            // done for the object stream as a whole.
            TParsedObject object{{number, 0}, m_reader.ReadValue(stream->TextOf(*member), number)};
            return std::make_shared<const TParsedObject>(std::move(object));
        }
    } else if (auto object = m_reader.ReadObject(entry.Offset); object && object->Reference.Number == number) {
        if (m_security->IsActive()) DecryptStrings(object->Value, *m_security, object->Reference);
        return std::make_shared<const TParsedObject>(std::move(*object));
    }
    if (m_isRepaired)
        m_log.AddLoss(Error::ErrorReadingObject, number, static_cast<int64_t>(entry.Offset));
    else
        m_log.Add(Error::OffsetDoesNotMatchObject, number, static_cast<int64_t>(entry.Offset));
    // Also reached when another object is at the place, such as 13 where the table promised 12.
    m_isDamaged = true;
    return nullptr;
}

CPDFFile::TObjectStreamPtr CPDFFile::ObjectStream(int32_t number)
{
    TDecoded& decoded = m_objectStreams[number];
    // A stream that failed twice has the full count as well, and its null is returned without a
    // third try.
    if (decoded.Stream || decoded.Count == kFrequentStream) return decoded.Stream;
    decoded.Stream = DecodeObjectStream(number);
    // Only the first decoding puts a stream into the queue. When eight others push it out and it's
    // asked for again, its count reaches 2, it isn't queued, and it stays until DropObjectStreams.
    if (++decoded.Count < kFrequentStream && decoded.Stream) m_recentStreams.push_back(number);
    if (m_recentStreams.size() > kRecentStreams) {
        m_objectStreams[m_recentStreams.front()].Stream = nullptr;
        m_recentStreams.pop_front();
    }
    return decoded.Stream;
}

CPDFFile::TObjectStreamPtr CPDFFile::DecodeObjectStream(int32_t number)
{
    const Restore before(m_isDecodingObjects);
    // Keeps Cached from opening another object stream for the /Length or the filters of this one,
    // which could lead back here without end.
    m_isDecodingObjects = true;
    try {
        const CFileValue stream(*this, number);
        // The decoded size isn't known yet, so one byte tests whether anything is left to spend.
        // The real size is charged below.
        if (!stream.IsStream() || !MayCopy(1, number)) return nullptr;
        auto decoded = std::make_shared<const CObjectStream>(stream);
        if (!MayCopy(decoded->Size(), number)) return nullptr;
        // Without /N the optional is empty, the comparison is false, and nothing is logged.
        if (std::ssize(decoded->Members()) < stream["/N"].Int()) m_log.AddLoss(Error::StreamTooShort, number);
        return decoded;
    } catch (const CDrvException& error) {
        if (!IsDamage(error)) throw;
        m_log.AddLoss(error.Code(), number);
        return nullptr;
    }
}

bool CPDFFile::MayCopy(uint64_t bytes, int32_t objectNumber)
{
    if (m_copies.TrySpend(bytes)) return true;
    m_log.AddLoss(Error::RecursionTooDeep, "What the file lists too often was left out!",
                  objectNumber != 0 ? objectNumber : -1);
    return false;
}

// The object must be a stream, as its DataOffset is used unchecked.
CComprStream CPDFFile::StreamOf(const TParsedObject& object, std::optional<double> length, CFilterChain filters,
                                TStreamKind kind)
{
    using TEncryption = CStoredStream::TEncryption;
    // Takes its copy of the filters while Crypt is still among them, as DecryptStream gets the
    // whole chain. The caller's chain keeps just the filters that decode.
    auto encryption = m_security->IsActive()
                          ? std::make_unique<TEncryption>(TEncryption{m_security, object.Reference, filters, kind})
                          : nullptr;
    std::erase_if(filters, [](const TFilterNode& filter) { return filter.Kind == TFilterKind::Crypt; });
    return {std::make_unique<CStoredStream>(m_source, m_reader.Absolute(*object.DataOffset),
                                            m_reader.StreamLength(object, length), std::move(encryption)),
            std::move(filters)};
}

} // namespace DOCDRV
