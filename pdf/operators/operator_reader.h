#pragma once

#include "core/base/bytes.h"
#include "core/errors/work_limits.h"
#include "core/syntax/scanner.h"
#include "pdf/operators/inline_image.h"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

namespace Corvane {

class CResourceList;

enum class TOperator : uint8_t {
#define OPERATOR(name, text, operands) name,
#include "pdf/operators/operators.inc"
#undef OPERATOR
    Unknown,
};

// Whether it paints a path, or drops it.
constexpr bool EndsPath(TOperator code)
{
    return code >= TOperator::Stroke && code <= TOperator::EndPath;
}

struct TOperand {
    enum class TKind : uint8_t { Number = 'n', Name = '/', String = '(', Array = '[', Dictionary = '<', Keyword = 'k' };

    TKind Kind;
    double Number = 0;
    // A name with its "/" or a string, both without escapes. Of all other kinds but numbers, what the content says.
    std::string_view Text;
    uint32_t FirstItem = 0, ItemCount = 0; // of an array
    size_t Begin = 0;                      // where it stands in the content, unless it's such an item

    bool Is(TKind kind) const { return Kind == kind; }
};

// An operator with its operands. An inline image is one, from "BI" to "EI".
struct TOperation {
    TOperator Operator = TOperator::Unknown;
    // Of too many, the last ones.
    std::span<const TOperand> Operands;
    bool HasItsOperands = false; // as many as it takes, each of the right kind
    bool HadTooMany = false;
    // Where it stands in the content, from its first operand on.
    size_t Begin = 0, End = 0;
    size_t BeginOfTaken = 0; // the same without the operands that are too many
    // Null when it's damaged.
    const TInlineImage* Image = nullptr;
    std::span<const TOperand> AllItems;

    double Number(size_t i) const { return Operands[i].Number; }
    // The items of an array among the operands. Arrays inside it are only there as their text.
    std::span<const TOperand> Items(const TOperand& array) const
    {
        return AllItems.subspan(array.FirstItem, array.ItemCount);
    }
};

// Reads a content stream, and gets over whatever is wrong with it.
//
//     COperatorReader reader(content, resources);
//     while (const TOperation* operation = reader.Next()) ...
class COperatorReader
{
public:
    // The length of an inline image may depend on a colour space among the resources.
    COperatorReader(std::span<const uint8_t> content, const CResourceList& resources)
        : m_in(content), m_resources(resources), m_inlineWork(DOCDRV::Limits::kInlineDataBytes.For(content.size()))
    {}

    // Valid until the next call; null at the end.
    const TOperation* Next();
    // At the end: whether there were operands behind the last operator.
    bool HasOperandsLeft() const { return !m_operands.empty(); }

private:
    bool ReadValue(std::vector<TOperand>& values);
    double ReadNumber();
    std::string_view ReadName();
    std::string_view ReadString();
    TOperand ReadArray();
    std::string_view SkipValue();
    DOCDRV::Bytes& NewText();
    bool HasTooLongOperands() const;
    const TOperation* Finish(TOperator code);

    DOCDRV::Scanner m_in;
    const CResourceList& m_resources;
    DOCDRV::WorkBudget m_inlineWork;
    TOperation m_operation;
    std::vector<TOperand> m_operands;
    std::vector<TOperand> m_items;
    std::vector<DOCDRV::Bytes> m_texts; // of names and strings with escapes; kept for their memory
    size_t m_textCount = 0;
    std::optional<TInlineImage> m_image;
};

} // namespace Corvane
