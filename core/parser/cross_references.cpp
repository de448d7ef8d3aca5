/*
 * Builds the table of object positions by following the cross-references of a file from the newest
 * section to the oldest. Read starts at the offset after the last "startxref", reads a table or a
 * stream there, keeps its trailer and goes on to /Prev. Both kinds of section end in Add, which
 * lets the first entry for a number stand, so the order of reading decides which one counts.
 * Damage anywhere ends the whole attempt through Fail, and ReadCrossReferences turns it into an
 * empty result.
 */
#include "core/parser/cross_references.h"

#include "core/base/saturate.h"
#include "core/bytes/byte_reader.h"
#include "core/parser/file_value.h"

#include <algorithm>
#include <set>
#include <utility>
#include <vector>

namespace DOCDRV {

namespace {

// A section in its order. Many small ones with high numbers would each fill a table of their own.
using TSection = std::vector<std::pair<uint64_t, TXRefEntry>>;

constexpr uint64_t kTail = 4096; // in which the last table is named
// In bytes: a wider field wouldn't fit into the uint64_t that ReadRows collects it in.
constexpr int32_t kMaxFieldWidth = 8;
constexpr uint32_t kLastGeneration = 65535;

[[noreturn]] void Fail()
{
    throw CDrvException(Error::ErrorReadingXref);
}

// The first that comes for a number is the newest.
void Add(ObjectTable<TXRefEntry>& entries, uint64_t number, TXRefEntry entry)
{
    // A free entry also takes its number, so that an object deleted in a newer section doesn't
    // come back from an older one.
    if (number == 0 || number > kMaxObjectNumber || entries.Find(static_cast<int32_t>(number))) return;
    entries[static_cast<int32_t>(number)] = entry;
}

std::optional<uint64_t> ReadNumber(Scanner& in)
{
    in.SkipSpacesAndComments();
    return in.ParseUInt<uint64_t>();
}

std::optional<uint64_t> OffsetOf(const CFileValue& value)
{
    const auto number = value.Number();
    // An absent number compares as not greater than 0, so absent, zero and negative offsets all
    // end the chain.
    return number > 0 ? std::optional(Saturate<uint64_t>(*number)) : std::nullopt;
}

// Entries are read as tokens: not all programs give them 20 bytes.
bool ReadSubsections(Scanner& in, TSection& section)
{
    // Ends at the first token that isn't a number, which has to be the keyword of the trailer.
    while (auto number = ReadNumber(in)) {
        const auto count = ReadNumber(in);
        if (!count) return false;
        for (uint64_t i = 0; i < *count; ++i) {
            const auto offset = ReadNumber(in);
            const auto generation = ReadNumber(in);
            in.SkipSpaces();
            const bool isFree = in.Accept('f');
            if (!offset || !generation || !(isFree || in.Accept('n'))) return false;
            // Some begin to count at 1.
            if (i == 0 && *number == 1 && isFree && *offset == 0 && *generation == kLastGeneration) number = 0;
            // The first number of a free row is that of the next free object and no offset.
            // Storing 0 makes IsFree true.
            section.push_back({*number + i, {isFree ? 0 : *offset}});
        }
    }
    return in.AcceptKeyword("trailer");
}

// Reads the sections of one file, each at most once.
class CChainReader
{
public:
    explicit CChainReader(CObjectReader& reader) : m_reader(reader) {}

    TCrossReferences Read()
    {
        // An offset that was seen before ends the loop, so sections that refer to each other in a
        // circle are read once.
        for (std::optional offset = LastOffset(); offset && m_seen.insert(*offset).second;) {
            const CFileValue trailer = IsTable(*offset) ? ReadTable(*offset) : ReadStream(*offset);
            m_found.Trailers.push_back(std::get<TKeptDictionary>(trailer.Raw()));
            // A /Prev that isn't a number is damage. Taking it for the end would silently lose the
            // older sections.
            if (FindEntry(m_found.Trailers.back().Entries, "/Prev") && !trailer["/Prev"].Number()) Fail();
            offset = OffsetOf(trailer["/Prev"]);
        }
        return std::move(m_found);
    }

private:
    uint64_t LastOffset()
    {
        constexpr std::string_view keyword = "startxref";
        // A file of 5000 bytes is searched from 904, one shorter than kTail from 0.
        const auto tail = m_reader.View(m_reader.Size() - std::min(m_reader.Size(), kTail), kTail);
        // Takes the last match, since updates append further ones. Without a match the range is
        // empty at the end of the tail, and ReadNumber finds nothing.
        const auto found = std::ranges::find_end(tail, BytesOf(keyword));
        Scanner in(std::span(found.end(), tail.end()));
        const auto offset = ReadNumber(in);
        if (!offset) Fail();
        return *offset;
    }

    bool IsTable(uint64_t offset)
    {
        Scanner in(m_reader.View(offset, 64));
        in.SkipSpaces();
        return in.MatchKeyword("xref");
    }

    CFileValue ReadTable(uint64_t offset)
    {
        TSection section;
        std::optional<uint64_t> end;
        m_reader.Scan(offset, [&](Scanner& in) {
            // Starts afresh, so that rows of an earlier run of this callback can't stay in the
            // section.
            section.clear();
            in.SkipSpaces();
            in.AcceptKeyword("xref");
            end = ReadSubsections(in, section) ? std::optional(offset + in.Position()) : std::nullopt;
        });
        if (!end) Fail();
        const CFileValue trailer(m_reader.ReadValue(*end));
        if (!trailer.IsDictionary()) Fail();

        // What a hybrid file hides from old readers is free in its table.
        if (const auto hidden = OffsetOf(trailer["/XRefStm"]); hidden && m_seen.insert(*hidden).second) {
            // The order matters: first the used entries of the table, then the stream, and the
            // free ones last. Were the free ones added earlier, they would block the very objects
            // that the stream supplies.
            for (const auto& [number, entry] : section) {
                if (!entry.IsFree()) Add(m_found.Entries, number, entry);
            }
            // Only the entries of this stream are wanted. The chain goes on with the trailer of
            // the table.
            ReadStream(*hidden);
        }
        // Used entries come by a second time here, and Add ignores them.
        for (const auto& [number, entry] : section) Add(m_found.Entries, number, entry);
        return trailer;
    }

    CFileValue ReadStream(uint64_t offset)
    {
        const auto object = m_reader.ReadObject(offset);
        if (!object || !object->DataOffset) Fail();
        const CFileValue dictionary(object->Value);
        const auto widths = dictionary["/W"].Ints();
        const auto isWidth = [](int32_t width) { return width >= 0 && width <= kMaxFieldWidth; };
        // The second field holds the place of an object and can't be absent. As it takes at least
        // one byte, each row also uses up data.
        if (widths.size() != 3 || !std::ranges::all_of(widths, isWidth) || widths[1] == 0) Fail();

        const uint64_t length = m_reader.StreamLength(*object, dictionary["/Length"].Number());
        const Bytes data = CComprStream(m_reader.Read(*object->DataOffset, length),
                                        ReadFilters(dictionary["/Filter"], dictionary["/DecodeParms"]))
                               .Decoded();
        auto ranges = dictionary["/Index"].Ints();
        // Without /Index there is one range, from 0 up to /Size. Otherwise the numbers are pairs
        // of first and count, and an odd one at the end is ignored.
        if (ranges.empty()) ranges = {0, dictionary["/Size"].Int().value_or(0)};
        ByteReader in(data);
        for (size_t i = 0; i + 1 < ranges.size(); i += 2) ReadRows(in, widths, ranges[i], ranges[i + 1]);
        return dictionary;
    }

    void ReadRows(ByteReader& in, const std::vector<int32_t>& widths, int32_t first, int32_t count)
    {
        enum TType : uint64_t { kPlain = 1, kCompressed = 2 };
        const auto field = [&](int32_t width) {
            uint64_t value = 0;
            // The highest byte comes first: 01 02 gives 1 * 256 + 2 = 258.
            for (int32_t i = 0; i < width; ++i) value = value << 8 | in.U8();
            return value;
        };
        if (first < 0) Fail();
        for (int32_t i = 0; i < count; ++i) {
            // A type field of width 0 means that all rows are of type 1.
            const uint64_t type = widths[0] == 0 ? kPlain : field(widths[0]);
            const uint64_t place = field(widths[1]);
            // The value isn't used, but its bytes must be passed to reach the next row.
            field(widths[2]);
            // Also ends the loop early when the count promises far more rows than there is data.
            if (in.Truncated()) Fail();
            TXRefEntry entry;
            // Rows of other types, and those whose container number is too high, keep the defaults
            // and so count as free.
            if (type == kPlain) entry.Offset = place;
            if (type == kCompressed && place <= kMaxObjectNumber) entry.Container = static_cast<int32_t>(place);
            // Widened before adding, since the sum of two int32_t could overflow.
            Add(m_found.Entries, static_cast<uint64_t>(first) + static_cast<uint64_t>(i), entry);
        }
    }

    CObjectReader& m_reader;
    TCrossReferences m_found;
    std::set<uint64_t> m_seen;
};

} // namespace

std::optional<TCrossReferences> ReadCrossReferences(CObjectReader& reader)
{
    try {
        return CChainReader(reader).Read();
    } catch (const CDrvException& error) {
        // Errors other than damage go on to the caller, who would otherwise take them for a broken
        // file.
        if (!IsDamage(error)) throw;
        return std::nullopt;
    }
}

} // namespace DOCDRV
