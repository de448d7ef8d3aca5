/*
 * Turns the text of a calculator function into a flat list of steps and runs them on a stack.
 * ReadWords splits the text and measures the blocks. CParser emits numbers and operators at once,
 * but holds blocks back until an "if" or "ifelse" takes them. Each choice then stands before its
 * two blocks with their lengths, so that Run can skip the one not chosen. Parsing throws on
 * errors, while a run leaves them on the stack as its fault.
 */
#include "pdf/color/calculator.h"

#include "core/errors/error.h"
#include "core/syntax/scanner.h"

#include <array>
#include <cstddef>
#include <optional>
#include <string_view>
#include <utility>

namespace Corvane::Calculator {

namespace {

// There are no loops, so this limits the time of a run as well.
constexpr size_t kMaxWords = 1 << 16;
constexpr size_t kMaxWaitingBlocks = 19;
// Limits the recursion of Parse and thereby that of Run, which goes one level deeper for each
// nested choice.
constexpr int kMaxDepth = 255;

struct TWord {
    std::optional<float> Number;
    std::string_view Text;
    size_t BlockWords = 0; // behind a "{", up to its "}"
};

std::vector<TWord> ReadWords(std::span<const uint8_t> text)
{
    std::vector<TWord> words;
    std::vector<size_t> open; // blocks whose end is still to come
    const auto endBlock = [&] {
        // Closing braces aren't stored, so only the opening one is subtracted: an inner "{ dup mul
        // }" gives 3 - 0 - 1 = 2 words when it stands first.
        words[open.back()].BlockWords = words.size() - open.back() - 1;
        open.pop_back();
    };

    DOCDRV::Scanner in(text);
    bool hasBegun = false;
    for (in.SkipSpacesAndComments(); !in.AtEnd(); in.SkipSpacesAndComments()) {
        if (words.size() == kMaxWords) throw DOCDRV::CDrvException(DOCDRV::Error::InvalidCalculatorFunction);

        const auto number = in.ParseReal();
        const auto word = number ? std::string_view() : in.ReadToken();
        if (word == "}") {
            // With no block open this ends the program, and whatever follows isn't read.
            if (open.empty()) break;
            endBlock();
        } else if (word == "{" && !std::exchange(hasBegun, true)) {
            // The braces around the whole program, which may be missing.
        } else {
            if (word == "{") open.push_back(words.size());
            words.push_back({number, word});
        }
    }
    while (!open.empty()) endBlock();
    return words;
}

// Moves the blocks to the "if" or "ifelse" that takes them. One that nobody takes is ignored with all its errors.
class CParser
{
public:
    void Parse(std::span<const TWord> words)
    {
        if (++m_depth > kMaxDepth) throw DOCDRV::CDrvException(DOCDRV::Error::StackOverflow);
        while (!words.empty()) {
            const TWord& word = words.front();
            words = words.subspan(1);
            if (word.Number) {
                m_program.push_back(*word.Number);
            } else if (word.Text == "{") {
                if (m_waiting.size() == kMaxWaitingBlocks) throw DOCDRV::CDrvException(DOCDRV::Error::StackOverflow);
                // The block is put aside unparsed and skipped as a whole, inner blocks included.
                m_waiting.push_back(words.first(word.BlockWords));
                words = words.subspan(word.BlockWords);
            } else if (word.Text == "if") {
                ParseChoice({TakeBlock(), {}});
            } else if (word.Text == "ifelse") {
                // The block on top is the last one written, so the false branch has to be taken
                // first.
                const auto otherwise = TakeBlock();
                ParseChoice({TakeBlock(), otherwise});
            } else if (const auto operation = FindOperator(word.Text)) {
                m_program.push_back(*operation);
            } else {
                throw DOCDRV::CDrvException(DOCDRV::Error::InvalidCalculatorFunction);
            }
        }
        --m_depth;
    }

    TProgram TakeProgram() { return std::move(m_program); }

private:
    using TBlock = std::span<const TWord>;

    TBlock TakeBlock()
    {
        if (m_waiting.empty()) throw DOCDRV::CDrvException(DOCDRV::Error::StackUnderflow);
        const TBlock block = m_waiting.back();
        m_waiting.pop_back();
        return block;
    }

    void ParseChoice(const std::array<TBlock, 2>& blocks)
    {
        // An index, since a reference would dangle when the program grows. The lengths are known
        // only after both blocks are parsed, so an empty choice holds the place until then. For
        // "{1} {2 neg} ifelse" at step 0, middle is 2 and the size 4, which gives 1 true step and
        // 2 false ones.
        const size_t choice = m_program.size();
        m_program.push_back(TChoice());
        Parse(blocks[0]);
        const size_t middle = m_program.size();
        Parse(blocks[1]);
        m_program[choice] =
            TChoice{static_cast<uint32_t>(middle - choice - 1), static_cast<uint32_t>(m_program.size() - middle)};
    }

    TProgram m_program;
    std::vector<TBlock> m_waiting;
    int m_depth = 0;
};

} // namespace

TProgram Parse(std::span<const uint8_t> text)
{
    // The parser's blocks are spans of these words, which must live until it's done. The finished
    // steps refer to neither words nor text.
    const auto words = ReadWords(text);
    CParser parser;
    parser.Parse(words);
    return parser.TakeProgram();
}

void Run(std::span<const TStep> program, CStack& stack)
{
    while (!program.empty() && stack.Fault() == 0) {
        const TStep& step = program.front();
        program = program.subspan(1);
        if (const auto number = std::get_if<float>(&step)) {
            stack.Push(*number);
        } else if (const auto operation = std::get_if<TOperator>(&step)) {
            (*operation)(stack);
        } else {
            const auto [trueSteps, falseSteps] = std::get<TChoice>(step);
            // On an empty stack this pops 0 and sets the fault, so the inner run ends before its
            // first step.
            const bool condition = stack.Pop().Number != 0;
            Run(condition ? program.first(trueSteps) : program.subspan(trueSteps, falseSteps), stack);
            program = program.subspan(size_t{trueSteps} + falseSteps);
        }
    }
}

} // namespace Corvane::Calculator
