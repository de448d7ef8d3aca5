/*
 * Parses objects from the bytes of a file and finds out where the data of streams ends. View()
 * keeps one window of the file in memory, and Scan() runs a reading function over ever larger
 * views until it stops well before their end. ReadObject() uses that to read a header, a value and
 * the keyword behind it, which tells a stream from other objects. StreamLength() then tests the
 * claimed length of a stream and searches for its end if the claim fails. Larger scans and
 * searches share one budget, and values that the parser gives up on become null with an entry in
 * the log.
 */
#include "core/parser/object_reader.h"

#include "core/base/bytes.h"
#include "core/base/saturate.h"
#include "core/errors/work_limits.h"

#include <algorithm>

namespace DOCDRV {

namespace {

constexpr uint64_t kFirstLook = 2 * 1024; // enough for most objects
constexpr uint64_t kLeastRead = 8 * 1024;
constexpr size_t kLongestWord = 32; // that the end of a view may cut in two

// Not all programs put a blank behind a keyword.
bool AcceptWord(Scanner& in, std::string_view word)
{
    // Blanks are skipped even if the word isn't there, so another word can be tried next from the
    // same place.
    in.SkipSpacesAndComments();
    if (!TextOf(in.Rest()).starts_with(word)) return false;
    in.Skip(word.size());
    return true;
}

// Whether the data ends within one of the keywords that may come here, or before it.
bool IsBeforeCutWord(const Scanner& in)
{
    // An empty rest is the beginning of both words, which covers data that ends before them.
    const std::string_view rest = TextOf(in.Rest());
    return std::string_view("endobj").starts_with(rest) || std::string_view("stream").starts_with(rest);
}

// Takes "12 0 obj" as number 12 and generation 0. Number 0 is refused, as are numbers above the
// limit.
std::optional<TObjectRef> ReadObjectHeader(Scanner& in)
{
    in.SkipSpacesAndComments();
    const auto number = in.ParseUInt();
    in.SkipSpaces();
    const auto generation = in.ParseUInt<uint16_t>();
    if (!number || !generation || *number == 0 || *number > kMaxObjectNumber || !AcceptWord(in, "obj"))
        return std::nullopt;
    return TObjectRef{static_cast<int32_t>(*number), *generation};
}

void SkipLineEnd(Scanner& in)
{
    // Blanks only count as part of the line end if one follows: " \r\n" is skipped as three bytes,
    // but a blank before other bytes is data and stays.
    size_t blanks = 0;
    while (in.Peek(blanks) == ' ' || in.Peek(blanks) == '\t') ++blanks;
    if (in.Peek(blanks) != '\r' && in.Peek(blanks) != '\n') return;
    in.Skip(blanks);
    in.Accept('\r');
    in.Accept('\n');
}

} // namespace

CObjectReader::CObjectReader(CSourceFile& source, uint64_t headerOffset, CDamageLog& log)
    : m_source(source), m_origin(headerOffset), m_log(log)
{
    RenewBudget();
}

void CObjectReader::RenewBudget()
{
    // The parser is replaced too, because it carries a memory budget of its own. The window and
    // the lengths already found remain.
    m_budget = WorkBudget(Limits::kReadBytes.For(m_source.Size()));
    m_parser = CValueParser(Limits::kImportedBytes.For(m_source.Size()));
}

std::span<const uint8_t> CObjectReader::View(uint64_t offset, uint64_t count)
{
    // Also keeps the subtraction below from wrapping around.
    if (offset >= Size()) return {};
    count = std::min(count, Size() - offset);
    if (offset < m_windowOffset || offset + count > m_windowOffset + m_window.size()) {
        // Reads ahead, so that small objects next to each other need one read. Spans from earlier
        // calls point into the old window and end here.
        m_window = Read(offset, std::max(count, kLeastRead));
        m_windowOffset = offset;
    }
    return std::span(m_window).subspan(static_cast<size_t>(offset - m_windowOffset), static_cast<size_t>(count));
}

void CObjectReader::Scan(uint64_t offset, const std::function<void(Scanner&)>& read)
{
    // Views grow from 2 KB to 8 KB, 32 KB and so on, each read from the start again. So the
    // function must reset its results, and it mustn't call View(), which may replace the bytes
    // under its scanner.
    for (uint64_t count = kFirstLook;; count *= 4) {
        const auto view = View(offset, count);
        Scanner in(view);
        read(in);
        // With more than 32 bytes left no keyword was cut, and a view shorter than requested has
        // reached the end of the file.
        if (in.Left() > kLongestWord || view.size() < count) return;
        // The first view is free; this pays for the next one. When it can't be paid, the results
        // of the last run stand, even if they are cut.
        if (!m_budget.TrySpend(count * 4)) return m_log.AddLoss(Error::RecursionTooDeep, -1, offset);
    }
}

TKeptValue CObjectReader::Parse(Scanner& in, int32_t objectNumber, int64_t offset)
{
    try {
        return m_parser.Parse(in);
    } catch (const CDrvException& error) {
        m_log.AddLoss(error.Code(), objectNumber, offset);
        return {};
    }
}

std::optional<TParsedObject> CObjectReader::ReadObject(uint64_t offset)
{
    std::optional<TParsedObject> object;
    Scan(offset, [&](Scanner& in) {
        // An earlier run may have left an object that was cut by the end of its view.
        object.reset();
        const auto reference = ReadObjectHeader(in);
        if (!reference) return;
        object = {*reference, Parse(in, reference->Number, offset)};
        if (AcceptWord(in, "endobj")) {
            object->End = offset + in.Position();
        } else if (std::holds_alternative<TKeptDictionary>(object->Value) && AcceptWord(in, "stream")) {
            SkipLineEnd(in);
            object->DataOffset = offset + in.Position();
        } else {
            // Only the end of the file makes it cut; elsewhere a missing keyword is mere damage. A
            // file that ends with "5 endo" is cut, as "endo" begins "endobj".
            object->IsCut = offset + in.Position() + in.Left() == Size() && IsBeforeCutWord(in);
        }
    });
    return object;
}

TKeptValue CObjectReader::ReadValue(uint64_t offset)
{
    TKeptValue value;
    Scan(offset, [&](Scanner& in) { value = Parse(in, -1, offset); });
    return value;
}

TKeptValue CObjectReader::ReadValue(std::span<const uint8_t> data, int32_t objectNumber)
{
    Scanner in(data);
    return Parse(in, objectNumber, -1);
}

uint64_t CObjectReader::StreamLength(const TParsedObject& stream, std::optional<double> claimed)
{
    const uint64_t begin = *stream.DataOffset;
    const uint64_t length = Saturate<uint64_t>(claimed.value_or(0));
    // The comparison with the remaining size comes first, since a huge claim could make begin +
    // length wrap around.
    if (claimed && length <= Size() - begin && EndsStream(begin + length)) return length;

    const auto found = FindLength(begin);
    if (!found) {
        m_log.AddLoss(Error::StreamTooShort, stream.Reference.Number, begin);
        // Without an end, the stream gets all the rest of the file, or nothing once the budget
        // can't pay for that.
        const uint64_t rest = Size() - begin;
        return m_budget.TrySpend(rest) ? rest : 0;
    }
    if (claimed) m_log.Add(Error::InvalidStreamLength, stream.Reference.Number, begin);
    return *found;
}

std::optional<uint64_t> CObjectReader::FindLength(uint64_t offset)
{
    // Spares repeated questions the search. Failures aren't kept and are searched for again.
    if (const auto known = m_foundLengths.find(offset); known != m_foundLengths.end()) return known->second;
    const auto end = FindEndOfStream(offset);
    if (!end) return std::nullopt;
    // The line end before the keyword isn't data.
    const uint64_t tailLength = std::min<uint64_t>(*end - offset, 2);
    const std::string_view tail = TextOf(View(*end - tailLength, tailLength));
    // One line end at most is taken off: "AB\r\n" before the keyword has 4 bytes and a length of
    // 2. The tail never reaches back before the data.
    const uint64_t length = *end - offset - (tail == "\r\n" ? 2 : tail.ends_with('\n') || tail.ends_with('\r'));
    return m_foundLengths[offset] = length;
}

bool CObjectReader::EndsStream(uint64_t offset)
{
    // The view has 64 bytes, so up to 55 blanks may stand before the 9 letters of the word.
    Scanner in(View(offset, 2 * kLongestWord));
    in.SkipSpaces();
    return TextOf(in.Rest()).starts_with("endstream");
}

// Where "endstream" is missing, the data mustn't swallow the next object.
std::optional<uint64_t> CObjectReader::FindEndOfStream(uint64_t offset)
{
    for (; const auto found = Find("end", offset, Size()); ++offset) {
        const uint64_t passed = *found - offset;
        offset = *found;
        // Begins one byte early to see whether "endobj" starts a line; within a line it may be
        // data.
        const std::string_view text = TextOf(View(offset - 1, kLongestWord));
        if (text.substr(1).starts_with("endstream") || text.starts_with("\nendobj") || text.starts_with("\rendobj"))
            return offset;
        // Data full of "end" would otherwise cost a look at each without limit.
        if (!m_budget.TrySpend(passed + kLongestWord)) break;
    }
    return std::nullopt;
}

std::optional<uint64_t> CObjectReader::Find(std::string_view word, uint64_t offset, uint64_t end)
{
    while (offset + word.size() <= end) {
        const std::string_view text = TextOf(View(offset, std::min(kFirstLook, end - offset)));
        if (const size_t place = text.find(word); place != text.npos) return offset + place;
        if (text.size() < word.size() || !m_budget.TrySpend(text.size())) break;
        // Steps overlap by one byte less than the word, so that none is missed across two views:
        // for "end", 2048 bytes advance by 2046.
        offset += text.size() - word.size() + 1;
    }
    return std::nullopt;
}

} // namespace DOCDRV
