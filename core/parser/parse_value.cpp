/*
 * Turns the text of one value into a tree by recursive descent and closes what damaged data leaves
 * open. Value() chooses by the first byte, and Array() and Dictionary() call it again for their
 * contents. The contents of all open containers lie on two common stacks: each container notes
 * where its own part begins and takes it off when it ends, so the stacks are level again after
 * each value. The memory budget lasts from one call of Parse() to the next, while the count of
 * values starts anew.
 */
#include "core/parser/parse_value.h"

#include "core/base/saturate.h"
#include "core/errors/error.h"

#include <algorithm>
#include <iterator>
#include <limits>
#include <span>
#include <unordered_map>

namespace DOCDRV {

namespace {

std::string ReadName(Scanner& in)
{
    std::string name = UnescapeName(in.ReadToken());
    // The extra one is for the "/".
    if (name.size() > CValueParser::kMaxNameLength + 1) throw CDrvException(Error::NameTooLong);
    return name;
}

// These keywords end open arrays and dictionaries too, so a missing bracket doesn't swallow what
// follows the object.
bool AtEndOfObject(const Scanner& in)
{
    if (in.AtEnd()) return true;
    return in.Peek() == 'e' ? in.MatchKeyword("endobj") : in.Peek() == 's' && in.MatchKeyword("stream");
}

bool AtEndOfDictionary(const Scanner& in)
{
    return in.Peek() == '>' && in.Peek(1) == '>';
}

// Whether something follows a number that can only be the rest of it, as in "0.5.1" and "12-3".
bool AtRestOfNumber(const Scanner& in)
{
    return in.Peek() == '.' || in.Peek() == '-';
}

TKeptValue ReadNumberOrKeyword(Scanner& in)
{
    // Must come before numbers, or "12 0 R" would be read as 12.
    if (const auto reference = in.ParseReference())
        return reference->Number <= kMaxObjectNumber ? TKeptValue(*reference) : TKeptValue();
    const auto text = in.Rest();
    if (const auto number = in.ParseReal()) {
        // Taken before the rest is dropped, so "12-3" is judged by "12" alone and becomes the
        // integer 12.
        const auto digits = text.first(text.size() - in.Left());
        if (AtRestOfNumber(in)) in.ReadToken();
        using Limits = std::numeric_limits<int32_t>;
        // "5.0" stays a real number because of its point, and 3000000000 because it doesn't fit.
        const bool isInteger =
            std::ranges::find(digits, '.') == digits.end() && *number >= Limits::min() && *number <= Limits::max();
        return isInteger ? TKeptValue(Saturate<int32_t>(*number)) : TKeptValue(*number);
    }
    const std::string_view word = in.ReadToken();
    if (word == "true" || word == "false") return word == "true";
    // Any other word is null, and "null" is too.
    return {};
}

// Empties the values of keys that come again.
void DropRepeated(std::span<TKeptEntry> entries)
{
    constexpr size_t kFew = 24;
    // Comparing all pairs needs no memory and suits short dictionaries; longer ones use a map to
    // avoid quadratic time. Both keep the last value of a key.
    if (entries.size() <= kFew) {
        for (auto entry = entries.begin(); entry != entries.end(); ++entry) {
            if (std::ranges::find(entry + 1, entries.end(), entry->Key, &TKeptEntry::Key) != entries.end())
                entry->Value = {};
        }
        return;
    }
    std::unordered_map<std::string_view, TKeptEntry*> last;
    for (TKeptEntry& entry : entries) {
        if (TKeptEntry* const earlier = std::exchange(last[entry.Key], &entry)) earlier->Value = {};
    }
}

template <class Item>
std::vector<Item> TakeFrom(std::vector<Item>& stack, size_t first)
{
    const auto begin = stack.begin() + static_cast<std::ptrdiff_t>(first);
    std::vector<Item> taken(std::make_move_iterator(begin), std::make_move_iterator(stack.end()));
    stack.erase(begin, stack.end());
    return taken;
}

} // namespace

TKeptValue CValueParser::Parse(Scanner& in)
{
    m_count = 0;
    const WorkBudget before = m_memory;
    try {
        in.SkipSpacesAndComments();
        return AtEndOfObject(in) ? TKeptValue() : Value(in, 0);
    } catch (const CDrvException&) {
        // What was read before the error is thrown away, so it's not charged, and half-filled
        // containers mustn't leak into the next value.
        m_memory = before;
        m_items = {};
        m_entries = {};
        throw;
    }
}

TKeptValue CValueParser::Value(Scanner& in, int depth)
{
    // Counts nested values as well; the first kFewValues of each call are free.
    if (++m_count > kFewValues) m_memory.Spend(Limits::kPriceOfItem);
    const uint8_t first = in.Peek();
    if (first == '/') return TKeptName{ReadName(in)};
    // A single "<" isn't a dictionary and is left to ReadString().
    if (first == '[' || (first == '<' && in.Peek(1) == '<')) {
        if (depth == kMaxDepth) throw CDrvException(Error::RecursionTooDeep);
        in.ReadToken();
        if (first == '[') return Array(in, depth + 1);
        return Dictionary(in, depth + 1);
    }
    if (TKeptString string; in.ReadString(string.Data)) return string;
    return ReadNumberOrKeyword(in);
}

TKeptArray CValueParser::Array(Scanner& in, int depth)
{
    const size_t first = m_items.size();
    for (;;) {
        in.SkipSpacesAndComments();
        // A ">>" ends the array but isn't consumed, so in "<< /A [1 2 >>" it still closes the
        // dictionary.
        if (in.Accept(']') || AtEndOfDictionary(in) || AtEndOfObject(in)) return {TakeFrom(m_items, first)};
        m_items.push_back(Value(in, depth));
    }
}

TKeptDictionary CValueParser::Dictionary(Scanner& in, int depth)
{
    const auto atEnd = [&] {
        in.SkipSpacesAndComments();
        return AtEndOfDictionary(in) || AtEndOfObject(in);
    };
    const size_t first = m_entries.size();
    while (!atEnd()) {
        if (in.Peek() != '/') {
            // Parsed just to get past it; the result is dropped.
            Value(in, depth); // it has no key
            continue;
        }
        std::string key = ReadName(in);
        // A key with nothing behind it is left out.
        if (!atEnd()) m_entries.push_back({std::move(key), Value(in, depth)});
    }
    if (AtEndOfDictionary(in)) in.ReadToken();

    // An entry whose value is null is the same as none.
    const auto entries = std::span(m_entries).subspan(first);
    // Goes before the removal of nulls, so that "/A 1 /A null" ends up without any /A.
    DropRepeated(entries);
    const auto nulls = std::ranges::remove_if(
        entries, [](const TKeptEntry& entry) { return std::holds_alternative<std::monostate>(entry.Value); });
    // Entries of this dictionary are the last on the stack, so shrinking it cuts off just the
    // removed ones.
    m_entries.resize(m_entries.size() - nulls.size());
    return {TakeFrom(m_entries, first)};
}

} // namespace DOCDRV
