#include "pdf/operators/enclosure.h"

#include "core/errors/error.h"
#include "core/syntax/keyword_table.h"
#include "pdf/operators/operator_reader.h"
#include "pdf/pages/content_streams.h"

#include <algorithm>
#include <vector>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr int32_t kMostMarkedNumbers = 1 << 20; // each takes a place in an array, used or not

// -1 when the properties of marked content have none.
int32_t MarkedNumberOf(const TOperand& properties)
{
    static constexpr auto kNumberKey = MakeKeywordTable<bool>({{"/MCID", true}});
    if (!properties.Is(TOperand::TKind::Dictionary)) return -1;
    Scanner in(properties.Text);
    in.ReadToken();
    for (in.SkipSpacesAndComments(); in.Peek() == '/'; in.SkipSpacesAndComments()) {
        if (in.LookupKey(kNumberKey)) return in.ParseInt().value_or(-1);
    }
    return -1;
}

// States, text objects and marked content lie inside each other, and are closed from the innermost on.
class COpenBrackets
{
public:
    enum TKind { State, Text, Marked, kKindCount };

    void Open(TKind kind) { m_opened[kind].push_back(++m_count); }
    bool IsOpen(TKind kind) const { return !m_opened[kind].empty(); }
    bool Close(TKind kind)
    {
        if (!IsOpen(kind)) return false;
        m_opened[kind].pop_back();
        return true;
    }

    std::string CloseAll()
    {
        static constexpr const char* kOperators[kKindCount] = {"Q\n", "ET\n", "EMC\n"};
        const auto latest = [&](TKind kind) { return IsOpen(kind) ? m_opened[kind].back() : 0; };
        std::string operators;
        for (;;) {
            const TKind kind = std::ranges::max({State, Text, Marked}, {}, latest);
            if (!Close(kind)) return operators;
            operators += kOperators[kind];
        }
    }

private:
    std::vector<size_t> m_opened[kKindCount]; // when, by the count of all
    size_t m_count = 0;
};

// Copies content without some parts of it.
class CCuts
{
public:
    explicit CCuts(std::span<const uint8_t> content) : m_content(content) {}

    void Drop(size_t begin, size_t end)
    {
        Append(begin);
        m_copied = end;
        m_hasCuts = true;
    }
    std::optional<Bytes> Result()
    {
        if (!m_hasCuts) return std::nullopt;
        Append(m_content.size());
        return std::move(m_result);
    }

private:
    void Append(size_t end)
    {
        m_result.insert(m_result.end(), m_content.begin() + static_cast<std::ptrdiff_t>(m_copied),
                        m_content.begin() + static_cast<std::ptrdiff_t>(end));
    }

    std::span<const uint8_t> m_content;
    Bytes m_result;
    size_t m_copied = 0;
    bool m_hasCuts = false;
};

// An inline image that the content ends in has no "EI".
bool IsUnfinished(const TOperation& operation, std::span<const uint8_t> content)
{
    return operation.Operator == TOperator::InlineImage && operation.End == content.size() &&
           !TextOf(content).ends_with("EI");
}

} // namespace

TEnclosure FindEnclosure(const CContentStreams& streams, const CResourceList& resources)
{
    using enum TOperator;
    TEnclosure enclosure{"\n"};
    COpenBrackets brackets;
    bool isInPath = false;
    const auto [content, damage] = streams.Read();
    // Some viewers show nothing behind a part that they can't decode, or behind an operator that it cut in two.
    const bool isDamaged = damage != 0 && damage != Error::UnsupportedFilter;
    CCuts cuts(content);
    size_t end = 0;
    COperatorReader reader(content, resources);
    while (const TOperation* const operation = reader.Next()) {
        const TOperator code = operation->Operator;
        end = operation->End;
        if (isDamaged && !operation->HasItsOperands) {
            cuts.Drop(operation->Begin, end);
            continue;
        }
        if (code == MoveTo || code == Rectangle) isInPath = true;
        if (EndsPath(code)) isInPath = false;

        if (code == Save) brackets.Open(COpenBrackets::State);
        const bool restoresTooMuch = code == Restore && !brackets.Close(COpenBrackets::State);
        if (restoresTooMuch || IsUnfinished(*operation, content)) cuts.Drop(operation->Begin, end);
        if (code == BeginText && !brackets.IsOpen(COpenBrackets::Text)) brackets.Open(COpenBrackets::Text);
        if (code == EndText) brackets.Close(COpenBrackets::Text);
        if (code == BeginMarked || code == BeginMarkedWith) brackets.Open(COpenBrackets::Marked);
        if (code == EndMarked) brackets.Close(COpenBrackets::Marked);

        if (code == BeginMarkedWith && operation->HasItsOperands) {
            const int32_t number = MarkedNumberOf(operation->Operands[1]);
            if (number < kMostMarkedNumbers)
                enclosure.NextMarkedNumber = std::max(enclosure.NextMarkedNumber, number + 1);
        }
    }
    if (reader.HasOperandsLeft()) cuts.Drop(end, content.size());
    enclosure.Content = cuts.Result();
    if (!enclosure.Content && isDamaged) enclosure.Content = content;
    if (isInPath) enclosure.Behind += "n\n";
    enclosure.Behind += brackets.CloseAll() + "Q\n";
    return enclosure;
}

} // namespace Corvane
