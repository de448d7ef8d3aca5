#include "pdf/operators/operator_reader.h"

#include "core/base/bytes.h"
#include "core/syntax/keyword_table.h"

#include <algorithm>

namespace Corvane {

using namespace DOCDRV;
using TKind = TOperand::TKind;

namespace {

constexpr size_t kMostOperands = 512;
// In bytes, of all before one operator. As values and glyphs they take dozens of times as much.
constexpr size_t kLongestOperands = 4 << 20;

constexpr auto kOperators = MakeKeywordTable<TOperator>({
#define OPERATOR(name, text, operands) {text, TOperator::name},
#include "pdf/operators/operators.inc"
#undef OPERATOR
});

constexpr std::string_view kAnyOperands = "*";
constexpr std::string_view kOperands[] = {
#define OPERATOR(name, text, operands) operands,
#include "pdf/operators/operators.inc"
#undef OPERATOR
    kAnyOperands};

bool BeginsNumber(uint8_t byte)
{
    return (byte >= '0' && byte <= '9') || byte == '-' || byte == '.' || byte == '+';
}

bool IsValue(std::string_view keyword)
{
    return keyword == "true" || keyword == "false" || keyword == "null";
}

} // namespace

const TOperation* COperatorReader::Next()
{
    m_operands.clear();
    m_items.clear();
    m_textCount = 0;
    m_in.SkipSpacesAndComments();
    m_operation = {.Begin = m_in.Position()};
    for (; !m_in.AtEnd(); m_in.SkipSpacesAndComments()) {
        if (HasTooLongOperands()) return Finish(TOperator::Unknown);
        if (m_operands.size() == 2 * kMostOperands)
            m_operands.erase(m_operands.begin(), m_operands.end() - kMostOperands);
        const size_t begin = m_in.Position();
        const bool isArray = m_in.Peek() == '[';
        if (isArray) m_operands.push_back(ReadArray());
        if (isArray || ReadValue(m_operands)) {
            m_operands.back().Begin = begin;
            continue;
        }

        const std::string_view word = m_in.ReadToken();
        const TOperator code = kOperators.Find(word).value_or(TOperator::Unknown);
        if (code == TOperator::Unknown && IsValue(word)) {
            m_operands.push_back({.Kind = TKind::Keyword, .Text = word, .Begin = begin});
            continue;
        }
        m_operation.BeginOfTaken = begin;
        if (code == TOperator::InlineImage) {
            m_image = ReadInlineImage(m_in, m_resources, m_inlineWork);
            if (m_image) m_operation.Image = &*m_image;
        }
        return Finish(code);
    }
    return nullptr;
}

bool COperatorReader::HasTooLongOperands() const
{
    return m_in.Position() - m_operation.Begin > kLongestOperands;
}

const TOperation* COperatorReader::Finish(TOperator code)
{
    const std::string_view kinds = kOperands[static_cast<size_t>(code)];
    const bool takesAny = kinds.starts_with(kAnyOperands.front());
    const size_t count = std::min(m_operands.size(), takesAny ? kMostOperands : kinds.size());
    const auto fits = [](char kind, const TOperand& operand) { return kind == '?' || operand.Is(TKind(kind)); };

    m_operation.Operator = code;
    m_operation.Operands = std::span(m_operands).last(count);
    if (count > 0) m_operation.BeginOfTaken = m_operation.Operands.front().Begin;
    m_operation.HasItsOperands = takesAny || std::ranges::equal(kinds, m_operation.Operands, fits);
    m_operation.HadTooMany = count < m_operands.size();
    m_operation.AllItems = m_items;
    m_operation.End = m_in.Position();
    return &m_operation;
}

// Anything but an array or a keyword.
bool COperatorReader::ReadValue(std::vector<TOperand>& values)
{
    const uint8_t first = m_in.Peek();
    if (BeginsNumber(first))
        values.push_back({TKind::Number, ReadNumber()});
    else if (first == '/')
        values.push_back({TKind::Name, 0, ReadName()});
    else if (first == '<' && m_in.Peek(1) == '<')
        values.push_back({TKind::Dictionary, 0, SkipValue()});
    else if (first == '(' || first == '<')
        values.push_back({TKind::String, 0, ReadString()});
    else
        return false;
    return true;
}

double COperatorReader::ReadNumber()
{
    // Some producers double the sign, and some write nothing but a sign for 0.
    while (m_in.Peek() == '-' && m_in.Peek(1) == '-') m_in.Skip(1);
    if (const auto number = m_in.ParseReal()) return *number;
    m_in.Skip(1);
    return 0;
}

std::string_view COperatorReader::ReadName()
{
    const std::string_view name = m_in.ReadToken();
    if (name.find('#') == name.npos) return name;
    const std::string plain = UnescapeName(name);
    return TextOf(NewText() = Bytes(plain.begin(), plain.end()));
}

std::string_view COperatorReader::ReadString()
{
    if (m_in.Peek() == '(') {
        const auto rest = m_in.Rest().subspan(1);
        const auto end =
            std::ranges::find_if(rest, [](uint8_t byte) { return byte == ')' || byte == '(' || byte == '\\'; });
        if (end != rest.end() && *end == ')') {
            const std::string_view plain = TextOf({rest.begin(), end});
            m_in.Skip(plain.size() + 2);
            return plain;
        }
    }
    Bytes& text = NewText();
    m_in.ReadString(text);
    return TextOf(text);
}

TOperand COperatorReader::ReadArray()
{
    const auto source = m_in.Rest();
    const size_t first = m_items.size();
    m_in.Skip(1);
    for (m_in.SkipSpacesAndComments(); !m_in.AtEnd() && !m_in.Accept(']'); m_in.SkipSpacesAndComments()) {
        if (HasTooLongOperands()) break;
        if (ReadValue(m_items)) continue;
        if (m_in.MatchKeyword("TJ")) break; // the bracket is missing
        if (m_in.Peek() == '[')
            m_items.push_back({TKind::Array, 0, SkipValue()});
        else
            m_items.push_back({TKind::Keyword, 0, m_in.ReadToken()});
    }
    return {TKind::Array, 0, TextOf(source.first(source.size() - m_in.Left())), static_cast<uint32_t>(first),
            static_cast<uint32_t>(m_items.size() - first)};
}

std::string_view COperatorReader::SkipValue()
{
    const auto source = m_in.Rest();
    m_in.SkipValue();
    return TextOf(source.first(source.size() - m_in.Left()));
}

Bytes& COperatorReader::NewText()
{
    if (m_textCount == m_texts.size()) m_texts.emplace_back();
    Bytes& text = m_texts[m_textCount++];
    text.clear();
    return text;
}

} // namespace Corvane
