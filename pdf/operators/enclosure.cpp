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

// Who can't decode it isn't put into any state by it either.
Bytes ReadableContent(const CContentStreams& streams)
{
    try {
        return streams.Decoded();
    } catch (const CDrvException& error) {
        if (error.Code() == Error::OutOfMemory) throw;
        return {};
    }
}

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

} // namespace

TEnclosure FindEnclosure(const CContentStreams& streams, const CResourceList& resources)
{
    using enum TOperator;
    TEnclosure enclosure{"q\n", "\n"};
    COpenBrackets brackets;
    bool isInPath = false;
    const Bytes content = ReadableContent(streams);
    COperatorReader reader(content, resources);
    while (const TOperation* const operation = reader.Next()) {
        const TOperator code = operation->Operator;
        if (code == MoveTo || code == Rectangle) isInPath = true;
        if (EndsPath(code)) isInPath = false;

        if (code == Save) brackets.Open(COpenBrackets::State);
        if (code == Restore && !brackets.Close(COpenBrackets::State)) enclosure.Before += "q\n";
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
    if (isInPath) enclosure.Behind += "n\n";
    enclosure.Behind += brackets.CloseAll() + "Q\n";
    return enclosure;
}

} // namespace Corvane
